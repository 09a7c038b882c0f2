/*
 * Plays level 1-1 as a new player who obeys the guide, and checks the guide's step as the game
 * itself stores it. Follow taps dialogs away or plays the card of the current lesson until a step
 * is reached. Win then removes enemies until the fight ends and the completion screen is there.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Services;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The guide of a new player, who does what it says, and much else.</summary>
public sealed class GuideTests
{
    private const int BoltTower = 20010, PulseTower = 20050, Lancer = 20110;

    /// <summary>The step of the way home.</summary>
    private const int Victory = 5;

    /// <summary>
    /// Limit for each PlayUntil that waits for a step or for the end of the fight.
    /// </summary>
    private const float Longest = 120;

    /// <summary>For each step of the fight the card that it is about, and a place for that.</summary>
    private static readonly (int Card, int2 Place)[] Lessons = [(BoltTower, new(8, 6)), (PulseTower, new(8, 5)), (BoltTower, new(8, 6)), (Lancer, new(7, 5))];

    [Fact]
    public void The_first_fight_waits_for_the_first_tower_and_is_over_with_the_way_home()
    {
        using var fight = new Fight("1-1", NewPlayer());
        // No tower stands yet, so even a long wait must bring no enemy.
        fight.Play(30);
        Assert.Empty(fight.Enemies);
        for (var step = 1; step < Victory; step++)
        {
            Follow(fight, step);
            // Follow also stops when the step is already beyond the wanted one; equality shows
            // that none was skipped.
            Assert.Equal(step, Step);
        }
        fight.PlayUntil(() => fight.Enemies.Count > 0, 10);
        Win(fight);
        Assert.Equal(Victory, Step);
        Assert.False(Find("result/next", out _));
        Assert.Empty(fight.Errors);
    }

    private static int Step => PlayerDataManger.Instance.GetInt(NoviceGuideBehaviorManager.GuideStepKey);

    private static Dictionary<string, int> NewPlayer() => [];

    private static bool Find(string key, out RectTransform? area) =>
        UniqueObjectQuery.Instance.GetComponent(key, out area) && area.GameObject.IsActiveInHierarchy;

    /// <summary>Does what the guide says until it is at this step.</summary>
    private static void Follow(Fight fight, int step) => fight.PlayUntil(() =>
    {
        // Step is also the index of the lesson to do now: at step 0 the first card is played, and
        // from step 4 on only dialogs are left.
        if (Step >= step)
            return true;
        if (fight.Shows(UIDefines.DialogPanel))
            fight.TapBeside();
        else if (Step < Lessons.Length)
            Play(fight, Lessons[Step]);
        return false;
    }, Longest);

    private static void Win(Fight fight)
    {
        fight.PlayUntil(() =>
        {
            // Repeated at each poll, because later waves bring new enemies.
            fight.Enemies.ForEach(fight.Remove);
            return fight.Status == CombatStatus.End;
        }, Longest);
        fight.WaitForScreen(UIDefines.CombatComplete);
    }

    private static void Play(Fight fight, (int Card, int2 Place) lesson)
    {
        // Stops at the first card that is accepted. If the card isn't in the hand or is refused,
        // nothing happens and the next poll tries again.
        for (var slot = 0; slot < Hand.SlotCount; slot++)
        {
            if (fight.Hand.Slots[slot]?.Id == lesson.Card && fight.Hand.Play(slot, lesson.Place) == CardPlay.Played)
                return;
        }
    }
}
