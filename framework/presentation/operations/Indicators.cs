using Engine.Content;
using Engine.Entities;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The state of what the player is aiming.</summary>
public enum IndicatorState
{
    None,
    /// <summary>The player has let go, and the operation has started.</summary>
    Succeed,
    /// <summary>The player has let go, but the operation can't start.</summary>
    Failed,
    /// <summary>The operation could start here.</summary>
    Correct,
    Error,
}

/// <summary>Shows the player what an operation will do.</summary>
[Authored]
public interface IIndicator : IAssetCollector
{
    FXSystem? System { get; }
    EntitySystemBusinessHelper? EntitySystem { get; }
    Entity Master { get; }
    Entity Target { get; }
    IndicatorState State { get; }

    /// <summary>Starts the indicator. Without an effect system it shows nothing.</summary>
    void Start(FXSystem? system, OperationInputRequest request);

    void SetVisible(bool visible);

    /// <summary>Shows or hides the parts that are screens.</summary>
    void SetUIVisible(bool visible);

    void End();

    /// <summary>Removes what still shows the result of the last operation.</summary>
    void StateFXEnd();

    void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale);
}

public class IndicatorList : PolySerializedList<IIndicator>;

/// <summary>
/// The indicators that are shown while the player aims. All uses share the record, since only one thing is aimed at a time. What runs in
/// every frame goes through them by index, since the list's enumerator is an object.
/// </summary>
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
        for (var i = 0; i < Indicators.Count; i++)
            Indicators[i].SetVisible(visible);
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
        for (var i = 0; i < Indicators.Count; i++)
            Indicators[i].OnStateChange(newState, position, rotation, scale);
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
    /// <summary>The values of its point that an effect follows.</summary>
    public AppearanceOptions Mask = AppearanceOptions.FX;

    /// <summary>The seconds for which the indicator stays after the end.</summary>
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

    /// <summary>
    /// The node from which an indicator takes its position. If the intended entity doesn't exist, it is that of the master. Null for the
    /// pointer's position, and if the master is gone.
    /// </summary>
    private EntityNode* FindNode(IndicatorPointType type)
    {
        if (type == IndicatorPointType.Mouse || EntitySystem is not { } entities
            || !entities.Nodes.TryGet(Master, out var master, EntityRequireLevel.NotDispose))
            return null;
        var found = type switch
        {
            IndicatorPointType.Parent => master->Parent,
            IndicatorPointType.Group => master->Group,
            IndicatorPointType.Target => Target,
            _ => default(EntityAbbr),
        };
        return entities.Nodes.TryGet(found, out var node, EntityRequireLevel.NotDispose) ? node : master;
    }
}
