using Engine.Motion;

namespace Game.Screens;

/// <summary>
/// Keeps a switch of the animator on. A state that names an animation is followed by another state when the animation has ended.
/// </summary>
public abstract class AnimatorSwitchState(
    AnimatorFSMStateManager context, string name, string parameter, string? animation = null, string next = "Idle")
    : FSMAnimatorStateBase(context, name)
{
    private readonly int _parameter = Animator.Id(parameter);

    public override void Start() => Animator.SetBool(_parameter, true);

    public override void Update()
    {
        if (animation != null && Animator.Now is var now && now.Name == animation && now.NormalisedTime >= 1)
            Context.ChangeState(next);
    }

    public override void Exit() => Animator.SetBool(_parameter, false);
}

public sealed class CommonIdleState(AnimatorFSMStateManager context, string name) : FSMAnimatorStateBase(context, name);

public sealed class CommonPlaceState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "place", "Place");

public sealed class CommonConsumeState(AnimatorFSMStateManager context, string name)
    : AnimatorSwitchState(context, name, "consume", "Consume");

public sealed class CommonLagState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "lag", "Lag");

/// <summary>Shows that the tank of build energy is full.</summary>
public sealed class BuildEnergyFullState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "full");
