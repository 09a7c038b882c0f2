/*
 * Each state except idle turns one animator switch on when entered and off when left, while idle
 * clears a whole set. Press and lag go back to Idle once their animations have ended.
 */
using Engine.Motion;

namespace Game.Screens;

// The states of the button that draws new cards, for consoles that have one.

public sealed class BuildRefreshIdleState(AnimatorFSMStateManager context, string name) : FSMAnimatorStateBase(context, name)
{
    private static readonly int[] Switches =
        [.. new[] { "place", "press", "down", "exit", "lag", "lag2", "lagbefore" }.Select(Animator.Id)];

    public override void Start() => Clear(Switches);
}

public sealed class BuildRefreshPressState(AnimatorFSMStateManager context, string name)
    : AnimatorSwitchState(context, name, "press", "Press")
{
    private static readonly int[] Others = [.. new[] { "lag2", "lagbefore" }.Select(Animator.Id)];

    public override void Start()
    {
        base.Start();
        Clear(Others);
    }
}

/// <summary>
/// Continues with the state registered as "Lag2" instead of Idle once "Lag_Before" has ended, so
/// that name must match the registration.
/// </summary>
public sealed class BuildRefreshLagBeforeState(AnimatorFSMStateManager context, string name)
    : AnimatorSwitchState(context, name, "lagbefore", "Lag_Before", "Lag2");

public sealed class BuildRefreshLagState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "lag", "Lag")
{
    private static readonly int[] Others = [.. new[] { "press", "lag2", "lagbefore" }.Select(Animator.Id)];

    public override void Start()
    {
        base.Start();
        Clear(Others);
    }
}

/// <summary>
/// Names no animation, so its Update never leaves the state; a ChangeState call from elsewhere has
/// to.
/// </summary>
public sealed class BuildRefreshLagTwoState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "lag2");
