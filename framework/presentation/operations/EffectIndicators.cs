/*
 * Gives feedback while a player aims an operation, by one effect, an effect between two points, a
 * different effect for each state, or objects of the map that are switched. An indicator goes
 * through Start, then changes of state and visibility, then End. Effects are played on dummies, so
 * OnStateChange moves a playing effect by resetting its dummy instead of starting it again. The
 * number of the playing effect is kept to stop it through System. That number only counts in the
 * system that gave it, so Start stops the old effect before it passes the new system to
 * base.Start.
 */
using System.Collections;
using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>The effect for each state. An empty one shows nothing.</summary>
[Authored]
public class IndicatorStateAsset
{
    public IndicatorStateAssetInfo? CorrectAsset;
    public IndicatorStateAssetInfo? ErrorAsset;
    public IndicatorStateAssetInfo? SucceedAsset;
    public IndicatorStateAssetInfo? FaildAsset;
}

/// <summary>Shows one effect, wherever the player aims.</summary>
public class NormalIndicator : IndicatorBase
{
    public IndicatorStateAssetInfo Asset = new();

    /// <summary>
    /// The number that System needs to stop the effect. It is 0 if none plays, also when Play
    /// returned null.
    /// </summary>
    private int _indicator;

    /// <summary>The playing effect, or null.</summary>
    protected FXBody? IndicatorFX { get; private set; }

    protected StaticDummy FXDummy { get; } = new(DummyId.MAX, default, Quaternion.Identity, default);

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        // An effect that is left from the last operation is stopped. It may be in another world, which uses the same numbers.
        Stop();
        base.Start(system, request);
        // The scale is zero until the first OnStateChange sets the place and the scale of the
        // asset.
        FXDummy.Reset(default, Quaternion.Identity, default);
        if (system != null && Asset.Asset.GetAssetIdentity() != 0)
            IndicatorFX = Play(system);
        _indicator = IndicatorFX?.InstanceId ?? 0;
    }

    public override void SetVisible(bool visible)
    {
        // With StillDisplay, calls to hide and to show are both ignored.
        if (IndicatorFX != null && !Asset.StillDisplay)
            IndicatorFX.Visible = visible;
    }

    /// <summary>
    /// The state and the given scale are not used here: the effect stays the same in each state,
    /// and its size comes from the asset.
    /// </summary>
    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale) =>
        FXDummy.Reset(GetPosByType(Asset.Type, position), GetRotationByType(Asset.RotationType, rotation), new(Asset.Scale));

    public override void End()
    {
        // Without an effect there is nothing to delay. A number other than 0 also means that Start
        // got a system, which StopLater needs.
        if (DelayEndTime > 0 && _indicator != 0)
            StaticRoutine.StartRoutine(StopLater(System!, _indicator));
        else
            Stop();
    }

    public override void CollectAssets(List<AssetReference> assets) => Asset.CollectAssets(assets);

    protected virtual FXBody? Play(FXSystem system) =>
        system.Play(Asset.Asset, null, FXDummy, float.MaxValue, 1, Mask, 0, Asset.Variants);

    private IEnumerator StopLater(FXSystem system, int indicator)
    {
        yield return new WaitForSeconds(DelayEndTime);
        // Another effect may have started by then, or another world.
        if (System == system && _indicator == indicator)
            Stop();
    }

    private void Stop()
    {
        if (_indicator != 0)
            System?.Stop(_indicator);
        // With 0, a second call does nothing, and a StopLater that still waits no longer finds its
        // number.
        _indicator = 0;
        IndicatorFX = null;
    }
}

/// <summary>Shows an effect that reaches from one point to another.</summary>
public class IndicatorLinkBase : NormalIndicator
{
    public IndicatorPointType EndPointType;

    protected StaticDummy FXEndDummy { get; } = new(DummyId.MAX, default, Quaternion.Identity, float3.One);

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        base.OnStateChange(newState, position, rotation, scale);
        // EndPointType selects both the position and the rotation of the end, while the start has
        // a separate type for each.
        FXEndDummy.Reset(GetPosByType(EndPointType, position), GetRotationByType(EndPointType, rotation), new(Asset.Scale));
    }

    protected override FXBody? Play(FXSystem system) => system.PlayLinked(
        Asset.Asset.GetAssetIdentity(), null, FXDummy, FXEndDummy, float.MaxValue, 1, Mask, 0, Asset.Variants);
}

/// <summary>Shows a different effect in each state. The last one stays until the next operation starts.</summary>
public class StateIndicator : IndicatorBase
{
    public IndicatorStateAsset Indicators = new();

    private int IndicatorStateID;
    /// <summary>
    /// The last wish of SetVisible, kept so that an effect that starts while the indicator is
    /// hidden is hidden, too, unless it has StillDisplay.
    /// </summary>
    private bool Visible = true;

    private FXBody? IndicatorStateFX { get; set; }

    private StaticDummy FXStateDummy { get; } = new(DummyId.MAX, default, Quaternion.Identity, default);

    /// <summary>
    /// The entry for the current State. It is null for other states and for entries that are not
    /// set, and OnStateChange then only stops the old effect.
    /// </summary>
    private IndicatorStateAssetInfo? Info => State switch
    {
        IndicatorState.Succeed => Indicators.SucceedAsset,
        IndicatorState.Failed => Indicators.FaildAsset,
        IndicatorState.Correct => Indicators.CorrectAsset,
        IndicatorState.Error => Indicators.ErrorAsset,
        _ => null,
    };

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        StateFXEnd();
        base.Start(system, request);
        FXStateDummy.Reset(default, Quaternion.Identity, default);
    }

    public override void SetVisible(bool visible)
    {
        Visible = visible;
        if (IndicatorStateFX != null && Info is not { StillDisplay: true })
            IndicatorStateFX.Visible = visible;
    }

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        var isNew = newState != State;
        // State must be set before Info is read below, because Info depends on it.
        State = newState;
        // From Correct to Error, the old effect stops and that of ErrorAsset starts. From Correct
        // to Correct, the effect plays on and is only moved.
        if (isNew || Info == null)
            StateFXEnd();
        if (Info is not { } info)
            return;
        // The dummy is placed before Play, so that a new effect begins at the right point.
        FXStateDummy.Reset(GetPosByType(info.Type, position), GetRotationByType(info.RotationType, rotation), new(info.Scale));
        if (isNew)
            Play(info);
    }

    public override void StateFXEnd()
    {
        if (IndicatorStateID != 0)
            System?.Stop(IndicatorStateID);
        IndicatorStateID = 0;
        IndicatorStateFX = null;
    }

    public override void CollectAssets(List<AssetReference> assets)
    {
        Indicators.CorrectAsset?.CollectAssets(assets);
        Indicators.ErrorAsset?.CollectAssets(assets);
        Indicators.SucceedAsset?.CollectAssets(assets);
        Indicators.FaildAsset?.CollectAssets(assets);
    }

    private void Play(IndicatorStateAssetInfo info)
    {
        // OnStateChange has already stopped the previous effect, so a state with an empty asset
        // shows nothing.
        if (info.Asset.GetAssetIdentity() == 0)
            return;
        IndicatorStateFX = System?.Play(info.Asset, null, FXStateDummy, float.MaxValue, 1, Mask, 0, info.Variants);
        IndicatorStateID = IndicatorStateFX?.InstanceId ?? 0;
        if (IndicatorStateFX != null)
            IndicatorStateFX.Visible = Visible || info.StillDisplay;
    }
}

/// <summary>Switches objects of the map's scene on or off while the player aims.</summary>
public class MapIndicator : IndicatorBase
{
    public string Key = "";

    /// <summary>Whether the objects are active while the player aims.</summary>
    public bool Active;

    private MapRoot? _mapRoot;

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        if (system == null)
            return;
        base.Start(system, request);
        // If the scene has no such object or component, this is null and the calls that switch
        // objects do nothing.
        _mapRoot = Scenes.Find("MapRoot")?.GetComponent<MapRoot>();
        _mapRoot?.ActiveObject(Key, Active);
    }

    /// <summary>
    /// If Active is false, the objects are off while the indicator is visible (true == false gives
    /// false) and on while it is hidden (false == false gives true).
    /// </summary>
    public override void SetVisible(bool visible) => _mapRoot?.ActiveObject(Key, visible == Active);

    /// <summary>
    /// The objects end up in the opposite of Active, whatever they were before Start, since their
    /// earlier state is not stored.
    /// </summary>
    public override void End() => _mapRoot?.ActiveObject(Key, !Active);
}
