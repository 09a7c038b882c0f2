using Engine.Content;
using Engine.Entities;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>Gives a kind paths that others can follow.</summary>
public abstract class VertexPathOwnerWrapper : EmptyComponentWrapper<VertexPathComponent>
{
    protected static VertexPathComponent CreatePath(VertexPathType type, VertexPathData? path) =>
        new() { Type = type, Value = path?.Native ?? throw new InvalidOperationException("One of the kind's paths isn't there.") };
}

/// <summary>Gives a kind paths that have files of their own.</summary>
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

/// <summary>Gives a kind paths that are authored in their places.</summary>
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

/// <summary>Lets a kind walk along the path that each of its entities is given.</summary>
public class VertexPathPatrolWrapper : ComponentWrapper, ICombatRuntimeTypeFilter
{
    public VertexPathPatrolOptions Options;

    /// <summary>In units per second; below 0 it walks backwards.</summary>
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

/// <summary>What the units of a kind do from their first tick on, until something tells them otherwise.</summary>
public class AiStateWrapper : SettingsComponentWrapper<AiStateComponent>
{
    public AiStateType State = AiStateType.Patrol;

    protected override AiStateComponent Create(CombatTick tick) => new(State);
}
