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
            _configs.Update(record, false);
        }
    }

    public void Dispose()
    {
        _configs.Destroy();
        ConfigAssetIds.Find = null;
    }
}
