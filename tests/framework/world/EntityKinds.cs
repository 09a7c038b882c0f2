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

    public void Dispose()
    {
        _configs.Destroy();
        ConfigAssetIds.Find = null;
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
