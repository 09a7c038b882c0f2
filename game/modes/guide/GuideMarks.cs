using Framework.Base;
using Framework.Ui;

namespace Game.Modes;

/// <summary>The side guides that screens know, and what they open.</summary>
public static class GuideMarks
{
    /// <summary>The way out of fights: pause, restart, the next level and the map are there from step 2 on.</summary>
    public const int Buttons = 12;

    /// <summary>What can be done after a victory; told at step 2.</summary>
    public const int Victory = 13;

    /// <summary>The second storey of the research institute.</summary>
    public const int Institute = 14;

    /// <summary>What people say before and after some levels. It stands at 0 as long as the game lasts.</summary>
    public const int Talks = 15;

    /// <summary>The step at which the buttons are there.</summary>
    public const int Open = 2;

    /// <summary>Whether the player can pause and leave fights. Where there is no guide, nothing is kept from him.</summary>
    public static bool HasButtons(RunnableNode screen) => Find(screen) is not { } guide || guide.GetGuideStep(Buttons) == Open;

    /// <summary>Lets the guide tell what can be done after a victory, once.</summary>
    public static void TellOfVictory(RunnableNode screen)
    {
        if (Find(screen) is { } guide && guide.GetGuideStep(Victory) < Open)
            guide.RecordStep(Victory, Open);
    }

    private static NoviceGuideBehaviorManager? Find(RunnableNode screen) =>
        NoviceGuideBehaviorManagerWrapper.DisableNoviceGuide ? null : screen.FindComponent<NoviceGuideBehaviorManager>(true);
}
