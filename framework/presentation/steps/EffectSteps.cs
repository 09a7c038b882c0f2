using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Presentation;

/// <summary>An effect and its place on a body.</summary>
[Authored]
public class FXPlayInfo : IAssetCollector
{
    public AppearanceAssetReference Asset = new();
    public DummyId Mount;

    /// <summary>The values of its point that the effect follows.</summary>
    public AppearanceOptions Mask = AppearanceOptions.FX;
    public AppearanceVariants Variants = [];

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Asset.NotNull())
            assets.Add(Asset);
        foreach (var variant in Variants)
            (variant as IAssetCollector)?.CollectAssets(assets);
    }
}

public abstract class RpEffect : RpAbstractAction, IAssetCollector
{
    public FXPlayInfo Info = new();

    public override RpType Type => RpType.FX;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public void CollectAssets(List<AssetReference> assets) => Info.CollectAssets(assets);

    public override IActionRuntime Runtime() => new Run(this);

    public override string ToString()
    {
        var effect = ConfigsManager.Instance.Read<AppearanceAsset>(Info.Asset.GetAssetIdentity());
        return $"{GetType().Name} {effect?.Name ?? Info.Asset.Guid} at {Info.Mount}";
    }

    /// <summary>Whether the effect ends with the step.</summary>
    protected virtual bool Ends => true;

    /// <summary>Plays the effect; null if it can't be shown.</summary>
    protected abstract FXBody? Play(IRpContext context, FXSystem effects, float duration);

    /// <summary>A point of a body. If its model lacks the point, this is logged, and the body itself takes its place.</summary>
    protected IDummy FindPoint(IRpContext context, ActorBody body, DummyId id)
    {
        var point = body.GetDummy(id) ?? body;
        if (point.DummyId != id)
            context.System.RpRegister?.NoteUnseen(this, body, "it has no such point");
        return point;
    }

    /// <summary>Whether the step continues if the effect can't be shown.</summary>
    protected virtual bool GoesOn(IRpContext context) => true;

    private sealed class Run(RpEffect data) : RpAbstractActionRuntime<RpEffect>(data)
    {
        private int _fxInstance;

        protected override bool Enter(IRpContext context)
        {
            _fxInstance = context.System.FX is { } effects ? data.Play(context, effects, Duration)?.InstanceId ?? 0 : 0;
            return _fxInstance != 0 || data.GoesOn(context);
        }

        protected override void Leave(IRpContext context)
        {
            if (data.Ends)
                context.System.FX?.Stop(_fxInstance);
            _fxInstance = 0;
        }
    }
}

/// <summary>Plays an effect on a body. Steps with the same renewable effect share it, and the last of them ends it.</summary>
public class RpPlayFX : RpEffect
{
    protected override FXBody? Play(IRpContext context, FXSystem effects, float duration)
    {
        var point = FindPoint(context, context.Body, Info.Mount);
        return effects.Share(Info.Asset, context.Body, point, duration, Info.Mask)
            ?? effects.Play(Info.Asset, context.Body, point, duration, context.PlaySpeed, Info.Mask, 0, Info.Variants);
    }

    protected override bool GoesOn(IRpContext context) => false;
}

/// <summary>Plays an effect at the current position of a body, which it doesn't follow.</summary>
public class RpPlayFXMap : RpEffect
{
    /// <summary>Whether the effect ends with the step. If not, it plays to its own end.</summary>
    public bool IsExit;

    protected override bool Ends => IsExit;

    protected override FXBody? Play(IRpContext context, FXSystem effects, float duration)
    {
        var place = FindPoint(context, context.Body, Info.Mount);
        // A model may be mirrored by a negative scale, which must not mirror the particles.
        return effects.PlayMap(
            Info.Asset, place.Position, place.Rotation, float3.Abs(place.Scale), duration, context.PlaySpeed, Info.Mask, 0, Info.Variants);
    }
}

/// <summary>Plays an effect from a body to its target.</summary>
public class RpPlayFXLinked : RpEffect
{
    /// <summary>The point of the target.</summary>
    public DummyId Link;

    public override RpType Type => RpType.FXLink;

    public override string ToString() => $"{base.ToString()}, {Link}";

    protected override FXBody? Play(IRpContext context, FXSystem effects, float duration)
    {
        if (context.System.FindBody(context.Target) is { } target)
        {
            return effects.PlayLinked(Info.Asset.GetAssetIdentity(), context.Body,
                FindPoint(context, context.Body, Info.Mount), FindPoint(context, target, Link),
                duration, context.PlaySpeed, Info.Mask, 0, Info.Variants, target);
        }
        // Often somebody else was faster, and the target has just gone.
        if (IsThere(context))
            Log.Error("Play FX link but target body is null");
        return null;
    }

    private static unsafe bool IsThere(IRpContext context)
    {
        var nodes = context.System.World.Values->Nodes;
        return (uint)context.Target < (uint)nodes.Max && nodes.TryIterate(context.Target, out _, EntityRequireLevel.NotDispose);
    }

    protected override bool GoesOn(IRpContext context) => context.System.FindBody(context.Target) != null;
}
