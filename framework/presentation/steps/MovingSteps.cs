/*
 * Moves, scales, hides or shakes what the viewer sees of a body. In the moving steps, Run takes
 * the progress in Show, passes it through the step's Convert or Move, and writes the result.
 * Subclasses replace that one method, to ease each axis by itself or to shake the camera instead
 * of the body. Values are set afresh and not added to the last ones, so uneven frames don't build
 * up a drift. Offset and size stay as they are at the end unless RestoreWileExit is set, while a
 * shake goes back to zero.
 */
using Engine.Maths;
using Framework.Actions;

namespace Framework.Presentation;

/// <summary>Shifts the visible body without moving its entity.</summary>
public class RpOffset : RpEaseAction
{
    public float3 Offset;

    /// <summary>Whether the body returns at the end.</summary>
    public bool RestoreWileExit;

    public override RpType Type => RpType.Offset;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    /// <summary>The progress along each axis.</summary>
    protected virtual float3 Convert(float part) => new(part);

    private sealed class Run(RpOffset data) : RpAbstractActionRuntime<RpOffset>(data)
    {
        protected override bool Enter(IRpContext context) => true;

        /// <summary>
        /// An Offset of 2 along X and a progress of 0.25 give 0.5.
        /// </summary>
        protected override void Show(IRpContext context, float part) => context.Body.Offset = data.Offset * data.Convert(part);

        protected override void Leave(IRpContext context)
        {
            // Returning means an offset of zero, which is why Enter saves nothing.
            if (data.RestoreWileExit)
                context.Body.Offset = default;
        }
    }
}

/// <summary>Shifts the visible body, with an easing curve for each axis.</summary>
public class RpOffsetAdvance : RpOffset
{
    public TimeEase EaseX, EaseY, EaseZ;

    /// <summary>
    /// The axes may run at different paces, since each has its own curve for the same part.
    /// </summary>
    protected override float3 Convert(float part) => new(EaseX.Convert(part), EaseY.Convert(part), EaseZ.Convert(part));
}

/// <summary>Changes the size of a body.</summary>
public class RpScale : RpEaseAction
{
    public float3 Scale = float3.One;

    /// <summary>Whether the size is restored at the end.</summary>
    public bool RestoreWileExit;

    public override RpType Type => RpType.Scale;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    /// <summary>The progress along each axis.</summary>
    protected virtual float3 Convert(float part) => new(part);

    private sealed class Run(RpScale data) : RpAbstractActionRuntime<RpScale>(data)
    {
        private float3 _from;

        protected override bool Enter(IRpContext context)
        {
            // Serves both as the start of the change and as the size that Leave restores, so it
            // must be read before the first Show.
            _from = context.Body.LocalScale;
            return true;
        }

        /// <summary>
        /// Scale is the size to reach, not a factor: from a size of 2 to a Scale of 3, a progress
        /// of 0.5 gives 2.5.
        /// </summary>
        protected override void Show(IRpContext context, float part) =>
            context.Body.LocalScale = _from + (data.Scale - _from) * data.Convert(part);

        protected override void Leave(IRpContext context)
        {
            if (data.RestoreWileExit)
                context.Body.LocalScale = _from;
        }
    }
}

/// <summary>Changes the size of a body, with an easing curve for each axis.</summary>
public class RpScaleAdvance : RpScale
{
    public TimeEase EaseX, EaseY, EaseZ;

    protected override float3 Convert(float part) => new(EaseX.Convert(part), EaseY.Convert(part), EaseZ.Convert(part));
}

/// <summary>Hides a body and everything that is mounted on it.</summary>
public class RpHide : RpAbstractAction
{
    public override RpType Type => RpType.Invisible;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpHide data) : RpAbstractActionRuntime<RpHide>(data)
    {
        protected override bool Enter(IRpContext context)
        {
            context.Body.Visible = false;
            return true;
        }

        protected override void Leave(IRpContext context) => context.Body.Visible = true;
    }
}

public enum ShakeMode { Random, Sin }

/// <summary>Shakes a body.</summary>
public class RpShakeModel : RpEaseAction
{
    public ShakeMode Mode;
    public float3 Amplitude;

    /// <summary>The amplitude over the duration of a random shake.</summary>
    public AnimationCurve? AmplitudeCurve;

    /// <summary>The frequency of a regular shake along each axis, in hertz.</summary>
    public float3 RateHZ;

    public override RpType Type => RpType.ShakeModel;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    protected virtual void Move(ActorBody body, float3 offset) => body.Offset = offset;

    private sealed class Run(RpShakeModel data) : RpAbstractActionRuntime<RpShakeModel>(data)
    {
        private XorShift _random;

        protected override bool Enter(IRpContext context)
        {
            // The + 1 avoids a seed of 0 at time 0, as a plain xorshift generator can't leave the
            // state 0.
            _random = new((uint)Engine.Machine.GameTime.Time + 1);
            return true;
        }

        protected override void Show(IRpContext context, float part) =>
            data.Move(context.Body, data.Mode == ShakeMode.Sin ? Swing(part) : Jump(part));

        /// <summary>
        /// A shake may stop in mid-swing, so the offset is set back to zero wherever Move writes
        /// it.
        /// </summary>
        protected override void Leave(IRpContext context) => data.Move(context.Body, default);

        private float3 Swing(float part)
        {
            // Duration * part is the time passed, and RateHZ times Tau turns it into an angle: at
            // 2 Hz, 0.125 seconds make a quarter turn, which is the full amplitude. AmplitudeCurve
            // isn't used in this mode.
            var at = data.RateHZ * (Duration * MathF.Tau * part);
            return data.Amplitude * new float3(Mathematics.Sin(at.X), Mathematics.Sin(at.Y), Mathematics.Sin(at.Z));
        }

        private float3 Jump(float part)
        {
            // Maps a number between 0 and 1 to one between -1 and 1, say 0.75 to 0.5, so that the
            // shake goes both ways.
            var x = _random.NextFloat() * 2 - 1;
            var y = _random.NextFloat() * 2 - 1;
            var z = _random.NextFloat() * 2 - 1;
            return data.Amplitude * (data.AmplitudeCurve?.Evaluate(part) ?? 1) * new float3(x, y, z);
        }
    }
}

/// <summary>Shakes the camera.</summary>
public class RpShakeCamera : RpShakeModel
{
    public override RpType Type => RpType.ShakeCamera;

    /// <summary>
    /// Ignores the body and moves the view instead; without a camera manager it does nothing.
    /// </summary>
    protected override void Move(ActorBody body, float3 offset) => CameraManager.Instance?.SetOffset(offset);
}
