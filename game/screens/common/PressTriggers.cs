using Engine.Motion;

namespace Game.Screens;

/// <summary>The triggers of animators that show whether their things are pressed.</summary>
internal static class PressTriggers
{
    public static readonly int Enter = Animator.Id("Enter");
    public static readonly int End = Animator.Id("End");

    /// <summary>Sets one of the triggers in place of whichever still waits.</summary>
    public static void Play(Animator? animator, int trigger)
    {
        animator?.ResetTrigger(Enter);
        animator?.ResetTrigger(End);
        animator?.SetTrigger(trigger);
    }
}
