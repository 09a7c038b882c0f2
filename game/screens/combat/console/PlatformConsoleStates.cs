using Engine.Motion;

namespace Game.Screens;

/// <summary>Selects a platform, and becomes idle when the animation has ended. Only some consoles have this state.</summary>
public sealed class PlatformConsoleChangeState(AnimatorFSMStateManager context, string name, int index)
    : FSMAnimatorStateBase(context, name)
{
    private static readonly int Change = Animator.Id("change");
    private static readonly int Down = Animator.Id("down");

    public int Index { get; } = index;

    public override void Start()
    {
        Animator.SetInt(Change, Index + 1);
        Animator.SetInt(Down, 0);
    }

    public override void Update()
    {
        if (Animator.Now.NormalisedTime >= 1)
            Context.ChangeState("Idle");
    }

    public override void Exit() => Animator.SetInt(Change, 0);
}

/// <summary>Lowers a platform, for consoles that can do so.</summary>
public sealed class PlatformConsoleChangeDownState(AnimatorFSMStateManager context, string name, int index)
    : FSMAnimatorStateBase(context, name)
{
    private static readonly int Change = Animator.Id("change");
    private static readonly int Down = Animator.Id("down");

    public int Index { get; } = index;

    public override void Start()
    {
        Animator.SetInt(Down, Index + 1);
        Animator.SetInt(Change, 0);
    }
}
