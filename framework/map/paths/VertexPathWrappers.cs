using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>Gives a kind of entity paths that others can follow.</summary>
public abstract class VertexPathOwnerWrapper : EmptyComponentWrapper<VertexPathComponent>
{
    protected static VertexPathComponent CreatePath(VertexPathType type, VertexPathData? path) =>
        new() { Type = type, Value = path?.Native ?? throw new InvalidOperationException("One of the kind's paths isn't there.") };
}

/// <summary>Gives a kind of entity paths from files of their own.</summary>
public class VertexPathComponentWrapper : VertexPathOwnerWrapper, IAssetCollector
{
    public PathItem[] Items = [];

    public override void BuildTemplate(EntityTemplateBuildEssential build) =>
        build.AddBuffer<VertexPathComponent>(Array.ConvertAll(
            Items, item => CreatePath(item.Type, ConfigsManager.Instance.Read<VertexPathData>(item.Path.GetAssetIdentity()))));

    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, Array.ConvertAll(Items, item => item.Path));

    public struct PathItem
    {
        public VertexPathType Type;
        public VertexPathAssetReference? Path;
    }
}

/// <summary>Gives a kind of entity paths that are authored in place.</summary>
public class VertexPathInternalComponentWrapper : VertexPathOwnerWrapper, IDestroyable
{
    public PathItem[] Items = [];

    public override void BuildTemplate(EntityTemplateBuildEssential build) =>
        build.AddBuffer<VertexPathComponent>(Array.ConvertAll(Items, item => CreatePath(item.Type, item.Path)));

    public void Destroy()
    {
        foreach (var item in Items)
            item.Path?.Destroy();
    }

    public struct PathItem
    {
        public VertexPathType Type;
        public VertexPathData? Path;
    }
}

/// <summary>Lets a kind of entity walk along the path that each entity is given when it is spawned.</summary>
public class VertexPathPatrolWrapper : ComponentWrapper, ICombatRuntimeTypeFilter
{
    public VertexPathPatrolOptions Options;

    /// <summary>The speed in units per second. Below 0 the entity walks backwards.</summary>
    public float Speed = 4;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.RoleTest;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<AiStateComponent>();
        types.Attach<VertexPathRefComponent>();
        types.Attach<VertexPathPatrol>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        build.AddComponent(new VertexPathRefComponent { RefIndex = -1 });
        build.AddComponent(new VertexPathPatrol { Options = Options, Speed = Speed });
    }
}

/// <summary>Sets the initial state of the units of a kind.</summary>
public class AiStateWrapper : SettingsComponentWrapper<AiStateComponent>
{
    public AiStateType State = AiStateType.Patrol;

    protected override AiStateComponent Create(CombatTick tick) => new(State);
}
