using Engine.Motion;

namespace Game.Screens;

/// <summary>For consoles that have selected a platform as soon as its animation is over.</summary>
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

/// <summary>For consoles whose platforms can be lowered.</summary>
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
