using System.Text;
using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Tests.World;

/// <summary>The kinds of entities that a test needs, as if their assets were loaded. References name them by their numbers.</summary>
public sealed class EntityKinds : IDisposable
{
    private readonly ConfigsManager _configs = new();

    public EntityKinds() => ConfigAssetIds.Find = int.Parse;

    public static EntityDataAssetReference Reference(int id) => new(id.ToString());

    public EntityData Add(int id, params IComponentWrapper[] wrappers) => Add(new EntityData(), id, wrappers);

    public EntityDataTemplate AddTemplate(int id, params IComponentWrapper[] wrappers) => Add(new EntityDataTemplate(), id, wrappers);

    /// <summary>Takes a record as it is authored, with those that it has inside. References in it are numbers too.</summary>
    public void Read(string json)
    {
        ContentAssembly.Register(typeof(EntityData).Assembly);
        ContentAssembly.Register(typeof(EntityKinds).Assembly);
        var authored = AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "kind.json");
        var asset = (ScriptableAsset)new RecordReader(new NoAssets()).ReadAsset(authored);
        ((IConfigAsset)asset).Data.SetKey(int.Parse(authored["$id"]!.Text));
        Take(asset);
    }

    public void Dispose()
    {
        _configs.Destroy();
        ConfigAssetIds.Find = null;
    }

    private void Take(ScriptableAsset asset)
    {
        var record = ((IConfigAsset)asset).Data;
        if (record.Key == 0)
            record.SetKey(asset.InstanceId);
        _configs.Update(record, false);
        var nested = new List<ScriptableAsset>();
        (record as INestedAssetCollector)?.CollectNestedAsset(nested);
        nested.ForEach(Take);
    }

    private T Add<T>(T data, int id, IComponentWrapper[] wrappers) where T : ComponentsData
    {
        data.Id = id;
        data.Name = $"Kind {id}";
        foreach (var wrapper in wrappers)
            data.components.Add(wrapper);
        _configs.Update(data, false);
        return data;
    }
}
