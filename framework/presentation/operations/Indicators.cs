using Engine.Content;
using Engine.Entities;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>How it stands with what the player aims.</summary>
public enum IndicatorState
{
    None,
    /// <summary>He has let go, and it happens.</summary>
    Succeed,
    /// <summary>He has let go, and nothing happens.</summary>
    Failed,
    /// <summary>He could let go here.</summary>
    Correct,
    Error,
}

/// <summary>Shows the player what he is about to do.</summary>
[Authored]
public interface IIndicator : IAssetCollector
{
    FXSystem? System { get; }
    EntitySystemBusinessHelper? EntitySystem { get; }
    Entity Master { get; }
    Entity Target { get; }
    IndicatorState State { get; }

    /// <summary>Without a system nothing is shown.</summary>
    void Start(FXSystem? system, OperationInputRequest request);

    void SetVisible(bool visible);

    /// <summary>For parts that are screens.</summary>
    void SetUIVisible(bool visible);

    void End();

    /// <summary>Takes away what still shows how it went.</summary>
    void StateFXEnd();

    void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale);
}

/// <summary>All of them, in their order.</summary>
public class IndicatorList : PolySerializedList<IIndicator>;

/// <summary>What is shown while the player aims something. As he aims one thing at a time, one record serves them all.</summary>
public class IndicatorContainer : IdentityData, IAssetCollector
{
    public IndicatorList Indicators = [];

    public void Start(FXSystem? system, OperationInputRequest request)
    {
        foreach (var indicator in Indicators)
            indicator.Start(system, request);
    }

    public void SetVisible(bool visible)
    {
        foreach (var indicator in Indicators)
            indicator.SetVisible(visible);
    }

    public void UIIndicatorDisplay(bool display)
    {
        foreach (var indicator in Indicators)
            indicator.SetUIVisible(display);
    }

    public void End()
    {
        foreach (var indicator in Indicators)
            indicator.End();
    }

    public void StateFXEnd()
    {
        foreach (var indicator in Indicators)
            indicator.StateFXEnd();
    }

    public void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        foreach (var indicator in Indicators)
            indicator.OnStateChange(newState, position, rotation, scale);
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var indicator in Indicators)
            indicator.CollectAssets(assets);
    }
}

public class IndicatorContainerAsset : ConfigAsset<IndicatorContainer>;

public class IndicatorContainerAssetReference(string guid = "") : ConfigAssetReference<IndicatorContainerAsset>(guid);

/// <inheritdoc/>
public abstract unsafe class IndicatorBase : IIndicator
{
    /// <summary>What of its place an effect follows.</summary>
    public AppearanceOptions Mask = AppearanceOptions.FX;

    /// <summary>Seconds for which it stays when it is over.</summary>
    public float DelayEndTime;

    public FXSystem? System { get; private set; }
    public EntitySystemBusinessHelper? EntitySystem { get; private set; }
    public Entity Master { get; private set; }
    public Entity Target { get; private set; }
    public IndicatorState State { get; protected set; }

    public virtual void Start(FXSystem? system, OperationInputRequest request)
    {
        System = system;
        EntitySystem = system?.World.EntitySystem;
        Master = request.Master;
        Target = request.Target;
        State = IndicatorState.None;
    }

    public virtual void SetVisible(bool visible) { }

    public virtual void SetUIVisible(bool visible) { }

    public virtual void End() { }

    public virtual void StateFXEnd() { }

    public virtual void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale) { }

    public virtual void CollectAssets(List<AssetReference> assets) { }

    protected float3 GetPosByType(IndicatorPointType type, float3 pos) =>
        FindNode(type) is var node && node != null ? EntitySystem!.Accessor.GetTranslation(node->Accessor)->Value : pos;

    protected Quaternion GetRotationByType(IndicatorPointType type, Quaternion rotation) =>
        FindNode(type) is var node && node != null ? EntitySystem!.Accessor.Get<Rotation>(node)->Value : rotation;

    /// <summary>The master stands in for whoever isn't there. Null for the place where the player points, and once the master is gone.</summary>
    private EntityNode* FindNode(IndicatorPointType type)
    {
        if (type == IndicatorPointType.Mouse || EntitySystem is not { } entities
            || !entities.Nodes.TryGet(Master, out var master, EntityRequireLevel.NotDispose))
            return null;
        var found = type switch
        {
            IndicatorPointType.Parent => entities.Nodes.TryGet(master->Parent, out var parent, EntityRequireLevel.NotDispose) ? parent : null,
            IndicatorPointType.Group => entities.Nodes.TryGet(master->Group, out var group, EntityRequireLevel.NotDispose) ? group : null,
            IndicatorPointType.Target => entities.Nodes.TryGet(Target, out var target, EntityRequireLevel.NotDispose) ? target : null,
            _ => null,
        };
        return found == null ? master : found;
    }
}
