using Engine.Motion;

namespace Game.Screens;

/// <summary>The triggers for the animations of pressed and released elements.</summary>
internal static class PressTriggers
{
    public static readonly int Enter = Animator.Id("Enter");
    public static readonly int End = Animator.Id("End");

    /// <summary>Sets one of the triggers, and resets the other one if it is still waiting.</summary>
    public static void Play(Animator? animator, int trigger)
    {
        animator?.ResetTrigger(Enter);
        animator?.ResetTrigger(End);
        animator?.SetTrigger(trigger);
    }
}
