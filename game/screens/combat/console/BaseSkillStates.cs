/*
 * Drives the skill button through two animator states. The ready state sets a switch and a shader
 * value on entry and resets both on exit, so the glow lasts exactly as long as the state. The use
 * state holds its switch until the animation "Skill" has ended, and then goes to Idle.
 */
using Engine.Drawing;
using Engine.Motion;
using Framework.Services;
using Game.Data;

namespace Game.Screens;

/// <summary>Lets the button of the bastion's skill shine while the skill can be used.</summary>
public sealed class BaseSkillReadyState(AnimatorFSMStateManager context, string name) : FSMAnimatorStateBase(context, name)
{
    private const float Glow = 5;

    private static readonly int Ready = Animator.Id("SkillReady");
    private static readonly int Float0 = ShaderProperty.Id("_Float0");

    public override void Start()
    {
        Show(true);
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.SkillReady, 1);
    }

    public override void Exit() => Show(false);

    private void Show(bool isReady)
    {
        if (Context.Context is not MainCombatConsole console)
            throw new InvalidOperationException("BaseSkillReadyState Context Value Error!");
        Animator.SetBool(Ready, isReady);
        foreach (var material in console.BaseSkillMeshRenderer.Materials)
            material.SetFloat(Float0, isReady ? Glow : 0);
    }
}

/// <summary>Plays the animation of the pressed button.</summary>
public sealed class BaseSkillUseState(AnimatorFSMStateManager context, string name) : AnimatorSwitchState(context, name, "Skill", "Skill")
{
    /// <summary>
    /// While UseSkill is true, the console's SkillReady and SkillCancelReady do nothing, so the
    /// flag is cleared on leaving.
    /// </summary>
    public override void Exit()
    {
        ((MainCombatConsole)Context.Context).UseSkill = false;
        base.Exit();
    }
}
