using Engine.Motion;
using Framework.Actions;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>Plays an animation clip.</summary>
public class RpAnimator : RpAbstractAction, IInitializable
{
    private const string StopSuffix = "_Stop";

    /// <summary>The trigger of the clip, such as Attack.</summary>
    public string trigger = "";

    /// <summary>Whether the clip ends with the step. This doesn't affect clips that end on their own.</summary>
    public bool bExitStop = true;

    public override RpType Type => RpType.AnimatorTrigger;
    public override RpOverlapType Overlap => RpOverlapType.Replace;
    internal int Trigger { get; private set; }
    internal int StopTrigger { get; private set; }

    public void Initialize() => (Trigger, StopTrigger) = (Animator.Id(trigger), Animator.Id(trigger + StopSuffix));

    public override IActionRuntime Runtime() => new Run(this);

    public override string ToString() => $"{nameof(RpAnimator)} {trigger}";

    private sealed class Run(RpAnimator data) : RpAbstractActionRuntime<RpAnimator>(data)
    {
        protected override bool Enter(IRpContext context)
        {
            // A step inside another record may not have been initialised.
            if (data.Trigger == 0)
                data.Initialize();
            if (context.Body.Animator is not { } animator || !animator.HasTrigger(data.Trigger))
            {
                context.System.RpRegister?.NoteUnseen(data, context.Body, "it has no such clip");
                return false;
            }
            if (data.bExitStop)
                animator.ResetTrigger(data.StopTrigger);
            animator.ResetTrigger(data.Trigger);
            animator.SetTrigger(data.Trigger);
            context.Body.SetPlaySpeed(context.PlaySpeed);
            return true;
        }

        protected override void Leave(IRpContext context)
        {
            if (data.bExitStop && context.Body.Animator is { } animator)
            {
                animator.ResetTrigger(data.Trigger);
                animator.ResetTrigger(data.StopTrigger);
                animator.SetTrigger(data.StopTrigger);
            }
            context.Body.SetPlaySpeed(1);
        }
    }
}

/// <summary>Sets a bool parameter of the animator. It has no effect on instanced models.</summary>
public class RpAnimatorState : RpAbstractAction
{
    public string m_Key = "";
    public bool m_Value = true;

    /// <summary>Whether the parameter is reset at the end.</summary>
    public bool bExitStop = true;

    public override RpType Type => RpType.AnimatorStatus;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpAnimatorState data) : RpAbstractActionRuntime<RpAnimatorState>(data)
    {
        private readonly int _key = Animator.Id(data.m_Key);

        protected override bool Enter(IRpContext context)
        {
            context.Body.Animator?.SetBool(_key, data.m_Value);
            return context.Body.SupportAnimator;
        }

        protected override void Leave(IRpContext context)
        {
            if (data.bExitStop)
                context.Body.Animator?.SetBool(_key, !data.m_Value);
        }
    }
}

/// <summary>Sets a float parameter of the animator. It has no effect on instanced models.</summary>
public class RpAnimatorFloat : RpAbstractAction
{
    public string m_Key = "";
    public float m_Value;

    /// <summary>Whether the parameter is reset at the end.</summary>
    public bool bExitStop = true;

    public override RpType Type => RpType.AnimatorFloat;
    public override RpOverlapType Overlap => RpOverlapType.ValueAccumulation;

    public override IActionRuntime Runtime() => new Run(this);

    private sealed class Run(RpAnimatorFloat data) : RpAbstractActionRuntime<RpAnimatorFloat>(data)
    {
        private readonly int _key = Animator.Id(data.m_Key);
        private float _origin;

        protected override bool Enter(IRpContext context)
        {
            if (context.Body.Animator is not { } animator)
                return false;
            _origin = animator.GetFloat(_key);
            animator.SetFloat(_key, data.m_Value);
            return true;
        }

        protected override void Leave(IRpContext context)
        {
            if (data.bExitStop)
                context.Body.Animator?.SetFloat(_key, _origin);
        }
    }
}
