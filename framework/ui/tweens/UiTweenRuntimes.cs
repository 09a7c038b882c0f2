/*
 * Carries out the steps of a tween through the runtime objects that the authored steps create. The
 * sequence runtime first checks that its target still exists; its steps then see that target as an
 * IUiTweenContext. When an eased step is entered, Begin fixes what the step needs, such as its two
 * ends, from the authored data and from the target as it stands. Execute then hands the eased part
 * of the way to Move, which writes to the target. The ends live in fields between these calls, so
 * Begin has to come before Move, and a runtime can serve only one target at a time.
 */
using Engine.Maths;
using Engine.Objects;
using Framework.Actions;

namespace Framework.Ui;

/// <summary>What a step can change: one target of a tween.</summary>
public interface IUiTweenContext
{
    Transform Transform { get; }
    float4 Color { get; set; }
    float Alpha { get; set; }
    bool Active { get; set; }
}

/// <summary>Runs the steps of one target, or none if the target is missing.</summary>
public class UiTweenActionSequenceRuntime(UiTweenActionSequence data) : ActionSequenceRuntime<UiTweenActionSequence>(data)
{
    /// <summary>
    /// A missing target counts as success, so its track ends instead of reaching steps that use the
    /// Transform without a null check.
    /// </summary>
    public override ActionExecuteResult Update(IActionContext? context, ActionTime local) =>
        context is UiTweenActionSequenceContext { IsMissing: true } ? ActionExecuteResult.Succeed : base.Update(context, local);
}

public abstract class UiTweenInstantRuntime<TAction>(TAction data) : ActionInstantRuntime<TAction, IUiTweenContext>(data)
    where TAction : UiTweenInstant;

/// <summary>The base of running steps, which always succeed.</summary>
public abstract class UiTweenIntervalRuntime<TAction>(TAction data) : ActionEaseRuntime<TAction, IUiTweenContext>(data)
    where TAction : UiTweenInterval
{
    /// <summary>Fixes the values between which the step moves.</summary>
    protected virtual void Begin(IUiTweenContext target, float direction) { }

    /// <summary>Moves the target to a part of the way. The step's curve may leave the range from 0 to 1.</summary>
    protected abstract void Move(IUiTweenContext target, float part);

    protected override bool OnEnter(IUiTweenContext? context, ActionTime local)
    {
        // Begin comes before the base enters the step, so that relative ends are taken from the
        // target as the step found it. The sign is 1 forwards, -1 backwards and 0 at no speed.
        Begin(context!, Math.Sign(local.scale));
        return base.OnEnter(context, local);
    }

    protected override bool Execute(IUiTweenContext? context, ActionTime local, float raw01, float curve01)
    {
        // Only the eased part is used here. A step that also needs the raw one overrides Execute,
        // as UiTweenMoveByRuntime does.
        Move(context!, curve01);
        return true;
    }

    /// <summary>
    /// Nothing is reset on leaving: the target keeps what the last write gave it.
    /// </summary>
    protected override bool OnExit(IUiTweenContext? context) => true;
}

/// <summary>Moves a value that a context has: a step only says which.</summary>
public abstract class UiTweenIntervalRuntime<TAction, TValue>(TAction data) : UiTweenIntervalRuntime<TAction>(data)
    where TAction : UiTweenInterval<TValue>
{
    /// <summary>
    /// The ends for the current entry, with relative amounts already added. The authored data stays
    /// as it is, so the next entry can work them out afresh.
    /// </summary>
    private TValue _from = default!;
    private TValue _to = default!;

    protected abstract TValue GetValue(IUiTweenContext context);
    protected abstract void SetValue(IUiTweenContext context, TValue value);
    protected abstract TValue Add(TValue a, TValue b);
    protected abstract TValue Mix(TValue from, TValue to, float part);

    protected override void Begin(IUiTweenContext target, float direction)
    {
        // Both ends are worked out before the step writes anything, so two relative ends build on
        // the same value. At an alpha of 0.5, a relative -0.5 and a relative 0 lead from 0 to 0.5.
        // Reference has no case here and counts as Absolute.
        _from = data.fromValue;
        _to = data.toValue;
        if (data.fromRelative == PropertyValueType.Relative)
            _from = Add(_from, GetValue(target));
        if (data.toRelative == PropertyValueType.Relative)
            _to = Add(_to, GetValue(target));
    }

    protected override void Move(IUiTweenContext target, float part) => SetValue(target, Mix(_from, _to, part));
}

public abstract class UiTweenIntervalRuntimeFloat<TAction>(TAction data) : UiTweenIntervalRuntime<TAction, float>(data)
    where TAction : UiTweenInterval<float>
{
    protected override float Add(float a, float b) => a + b;
    /// <summary>
    /// The part isn't clamped, so an overshooting curve shows: from 0 to 10, a part of 1.1 gives
    /// 11.
    /// </summary>
    protected override float Mix(float from, float to, float part) => from + (to - from) * part;
}

public abstract class UiTweenIntervalRuntimeFloat3<TAction>(TAction data) : UiTweenIntervalRuntime<TAction, float3>(data)
    where TAction : UiTweenInterval<float3>
{
    protected override float3 Add(float3 a, float3 b) => a + b;
    protected override float3 Mix(float3 from, float3 to, float part) => from + (to - from) * part;
}

/// <summary>Moves a colour, which always stays between the two, whatever the curve does.</summary>
public abstract class UiTweenIntervalRuntimeColor<TAction>(TAction data) : UiTweenIntervalRuntime<TAction, float4>(data)
    where TAction : UiTweenInterval<float4>
{
    protected override float4 Add(float4 a, float4 b) => a + b;
    /// <summary>
    /// A part of 1.2 counts as 1, and one of -0.1 as 0. The ends themselves aren't limited, so a
    /// relative sum may still exceed 1.
    /// </summary>
    protected override float4 Mix(float4 from, float4 to, float part) => from + (to - from) * Math.Clamp(part, 0, 1);
}

/// <summary>Moves a value between two that are converted to the target's own space first.</summary>
public abstract class UiTweenSpaceRuntime<TAction, TValue>(TAction data) : UiTweenIntervalRuntime<TAction>(data)
    where TAction : UiTweenSpaceInterval
{
    private TValue _from = default!;
    private TValue _to = default!;

    /// <summary>
    /// Turns one authored end into a value that Move can write as a local one.
    /// </summary>
    protected abstract TValue Find(Transform target, TweenSpace space, PropertyValueType relative, float3 value);
    protected abstract void Move(Transform target, TValue from, TValue to, float part);

    protected override void Begin(IUiTweenContext target, float direction)
    {
        // The conversion is done once, at entry. A parent that turns or changes its scale during
        // the step doesn't alter the ends.
        _from = Find(target.Transform, data.fromSpace, data.fromRelative, data.fromValue);
        _to = Find(target.Transform, data.toSpace, data.toRelative, data.toValue);
    }

    protected override void Move(IUiTweenContext target, float part) => Move(target.Transform, _from, _to, part);
}

public class UiTweenActiveRuntime(UiTweenActive data) : UiTweenInstantRuntime<UiTweenActive>(data)
{
    protected override bool Execute(IUiTweenContext? context)
    {
        // Switching off the object that plays the tween stops the tween within this very call,
        // through OnDisabled of UiTweenComponent. The tween's context therefore compares its count
        // of ended plays after each update.
        context!.Active = data.Active;
        return true;
    }
}

public class UiTweenAlphaRuntime(UiTweenAlpha data) : UiTweenIntervalRuntimeFloat<UiTweenAlpha>(data)
{
    /// <summary>
    /// A target without a CanvasGroup reads as 1, and the first write adds the group.
    /// </summary>
    protected override float GetValue(IUiTweenContext context) => context.Alpha;
    protected override void SetValue(IUiTweenContext context, float value) => context.Alpha = value;
}

public class UiTweenColorRuntime(UiTweenColor data) : UiTweenIntervalRuntimeColor<UiTweenColor>(data)
{
    /// <summary>
    /// A target without a graphic reads as white and ignores the write, so the step then runs
    /// without a visible effect.
    /// </summary>
    protected override float4 GetValue(IUiTweenContext context) => context.Color;
    protected override void SetValue(IUiTweenContext context, float4 value) => context.Color = value;
}

public class UiTweenAlphaByRuntime(UiTweenAlphaBy data) : UiTweenIntervalRuntime<UiTweenAlphaBy>(data)
{
    /// <summary>
    /// The numbers are the alpha itself; the target's own alpha is neither read nor added.
    /// </summary>
    protected override void Move(IUiTweenContext target, float part) => target.Alpha = data.from + (data.to - data.from) * part;
}

/// <summary>
/// Adds its distance to wherever the target stands, since a window that changes its size meanwhile moves the target too. Stopped before
/// the end it leaves nothing behind, or a screen that is closed while it comes in would begin further away each time.
/// </summary>
public class UiTweenMoveByRuntime(UiTweenMoveBy data) : UiTweenIntervalRuntime<UiTweenMoveBy>(data)
{
    private float _direction;
    /// <summary>
    /// The offset that the target's position already contains because of this step. It is zeroed on
    /// entry, so what an earlier play left in place counts as the target's own position.
    /// </summary>
    private float3 _moved;

    protected override void Begin(IUiTweenContext target, float direction) => (_direction, _moved) = (direction, default);

    protected override bool Execute(IUiTweenContext? context, ActionTime local, float raw01, float curve01)
    {
        var isStopped = raw01 < 0;
        if (!isStopped)
            return base.Execute(context, local, raw01, curve01);
        Place(context!, default);
        return true;
    }

    protected override void Move(IUiTweenContext target, float part) =>
        Place(target, (data.BeginOffset + (data.EndOffset - data.BeginOffset) * part) * _direction);

    private void Place(IUiTweenContext target, float3 offset)
    {
        // Only the difference to the last offset is added. Going from an offset of 25 to one of 50
        // adds 25, and if something else has moved the target by 10 meanwhile, those 10 remain. An
        // offset of zero takes back exactly what this step has added.
        target.Transform.LocalPosition += offset - _moved;
        _moved = offset;
    }
}

public class UiTweenPositionRuntime(UiTweenPosition data) : UiTweenIntervalRuntime<UiTweenPosition>(data)
{
    private float3 _from;
    private float3 _to;

    protected override void Begin(IUiTweenContext target, float direction)
    {
        // Both ends are read before the first write, so relative ends share one starting position.
        _from = Find(target.Transform, data.fromSpace, data.fromRelative, data.fromValue, data.fromRef);
        _to = Find(target.Transform, data.toSpace, data.toRelative, data.toValue, data.toRef);
    }

    /// <summary>
    /// Overwrites the position on each update, so a move from elsewhere during the step is lost,
    /// unlike with UiTweenMoveByRuntime.
    /// </summary>
    protected override void Move(IUiTweenContext target, float part) => target.Transform.LocalPosition = _from + (_to - _from) * part;

    /// <summary>
    /// Adds the base position in the authored space first and converts the sum afterwards, so a
    /// relative distance is measured in that space. A local, relative 10 for a target at 50 gives
    /// 60. If no object is found for the reference key, the value is used as if it were absolute.
    /// </summary>
    private static float3 Find(Transform target, TweenPositionSpace space, PropertyValueType relative, float3 value, string reference)
    {
        // The authored Z has no effect in screen space: the root canvas supplies it. Such steps
        // need a UiRoot instance.
        if (space == TweenPositionSpace.Screen)
            value.Z = UiRoot.Instance!.RootCanvas.Transform.Position.Z;
        if (relative == PropertyValueType.Relative)
            value += Read(target, space);
        else if (relative == PropertyValueType.Reference && UniqueObjectQuery.Instance.Get(reference, out var other))
            value += Read(other.Transform, space);
        // Into the target's own space, and not its parent's: whoever authors steps in another space reckons with that.
        return space switch
        {
            TweenPositionSpace.World => target.ToLocal(value),
            TweenPositionSpace.Screen => target.ToLocal(UiRoot.Instance!.UiCamera.ScreenToWorld(value)),
            _ => value,
        };
    }

    /// <summary>
    /// Gives a position in the same space as the authored value, so that the two can be added. A
    /// local one is relative to that object's own parent, also when the object is a reference.
    /// </summary>
    private static float3 Read(Transform of, TweenPositionSpace space) => space switch
    {
        TweenPositionSpace.World => of.Position,
        TweenPositionSpace.Screen => UiRoot.Instance!.UiCamera.WorldToScreen(of.Position),
        _ => of.LocalPosition,
    };
}

public class UiTweenRotationRuntime(UiTweenRotation data) : UiTweenSpaceRuntime<UiTweenRotation, Quaternion>(data)
{
    /// <summary>
    /// Takes the way between two orientations, so whole turns are lost: 0 to 360 degrees ends as it
    /// began. UiTweenRotateByRuntime can make such a turn.
    /// </summary>
    protected override void Move(Transform target, Quaternion from, Quaternion to, float part) =>
        target.LocalRotation = Mathematics.Slerp(from, to, part);

    protected override Quaternion Find(Transform target, TweenSpace space, PropertyValueType relative, float3 degrees)
    {
        var rotation = Mathematics.FromEuler(degrees);
        // The order of the factors matters: the authored turn is applied about the target's own,
        // already turned axes.
        if (relative == PropertyValueType.Relative)
            rotation = Mathematics.Multiply(space == TweenSpace.World ? target.Rotation : target.LocalRotation, rotation);
        // A world rotation is expressed relative to the target's rotation at entry. If that is 30
        // degrees about Z, an absolute 90 about Z becomes 60.
        return space == TweenSpace.World ? Mathematics.Multiply(Mathematics.Inverse(target.Rotation), rotation) : rotation;
    }
}

public class UiTweenRotateByRuntime(UiTweenRotateBy data) : UiTweenIntervalRuntime<UiTweenRotateBy>(data)
{
    /// <summary>
    /// Mixes the angles as plain numbers before it converts them, so 0 to 360 passes through 180
    /// and makes a full turn. The result replaces the target's rotation and isn't added to it.
    /// </summary>
    protected override void Move(IUiTweenContext target, float part) =>
        target.Transform.LocalRotation = Mathematics.FromEuler(data.from + (data.to - data.from) * part);
}

public class UiTweenScaleRuntime(UiTweenScale data) : UiTweenSpaceRuntime<UiTweenScale, float3>(data)
{
    protected override void Move(Transform target, float3 from, float3 to, float part) => target.LocalScale = from + (to - from) * part;

    protected override float3 Find(Transform target, TweenSpace space, PropertyValueType relative, float3 value)
    {
        // The sum is made in the authored space, before the division below turns a world scale
        // into a factor.
        if (relative == PropertyValueType.Relative)
            value += space == TweenSpace.World ? target.LossyScale : target.LocalScale;
        if (space == TweenSpace.Local)
            return value;
        // Divides by the target's whole scale, its own included: a world value of 2 at a scale of
        // 4 gives 0.5.
        var world = target.LossyScale;
        return new(Divide(value.X, world.X), Divide(value.Y, world.Y), Divide(value.Z, world.Z));

        // An axis that is scaled to 0 gives 0, since a division would put infinity or NaN into the
        // scale.
        static float Divide(float value, float scale) => scale == 0 ? 0 : value / scale;
    }
}

/// <summary>
/// Sets the scale from the step's own numbers and never reads the one that the target had.
/// </summary>
public class UiTweenScaleByRuntime(UiTweenScaleBy data) : UiTweenIntervalRuntime<UiTweenScaleBy>(data)
{
    private float _direction;

    protected override void Begin(IUiTweenContext target, float direction) => _direction = direction;

    protected override void Move(IUiTweenContext target, float part) =>
        target.Transform.LocalScale = (data.from + (data.to - data.from) * part) * _direction;
}
