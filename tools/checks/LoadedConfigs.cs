/*
 * Registers the record of each config asset, and those nested in it, with a ConfigsManager, and
 * lets ConfigAssetIds find ids by guid. That hook is static, so whoever reads configs keeps this
 * object until he is done and then disposes of it.
 */
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Tools;

/// <summary>The records of all config assets, as if they were loaded. Some read those of other files.</summary>
public sealed class LoadedConfigs : IDisposable
{
    private readonly ConfigsManager _configs = new();

    public LoadedConfigs(ContentFolder content)
    {
        var ids = content.Assets.Where(source => source.Id != null).ToDictionary(source => source.Guid, source => source.Id!.Value);
        ConfigAssetIds.Find = ids.GetValueOrDefault;
        foreach (var source in content.Assets)
        {
            if (source.Id is not { } id || source.Asset is not IConfigAsset { Data: { } record })
                continue;
            record.SetKey(id);
            Add(record);
        }
    }

    private void Add(IIdentityData record)
    {
        _configs.Update(record, false);
        var nested = new List<ScriptableAsset>();
        (record as INestedAssetCollector)?.CollectNestedAsset(nested);
        // Nested records can hold others, so Add calls itself for each. One that already has a key
        // keeps it.
        foreach (var asset in nested)
        {
            if (asset is not IConfigAsset { Data: { } inner })
                continue;
            if (inner.Key == 0)
                inner.SetKey(asset.InstanceId);
            Add(inner);
        }
    }

    public void Dispose()
    {
        _configs.Destroy();
        ConfigAssetIds.Find = null;
    }
}
