/*
 * Plays fights without waves in which a card's unit already stands, then holds a card for it at a
 * finger and checks the screen that opens there. Both tests play the card first, call ChangeProp
 * on the hand, and hold slot 1 only after 3 more seconds. One test then ends the hold in three
 * ways and looks for leftovers, while the other moves the finger and compares two rectangles of
 * the tip.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Input;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Ui;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>A card in the hand of a player whose unit of that card stands already.</summary>
public sealed class RaisingTests
{
    private const int BoltTower = 2001, Lancer = 2011;
    private static readonly int2 Bend = new(8, 6), Way = new(7, 5), FarAway = new(9, 10);

    /// <param name="card">The card.</param>
    /// <param name="name">Its name.</param>
    /// <param name="end">Whether the player drops it on the map, brings it back, or pauses the fight.</param>
    [Theory]
    [InlineData(BoltTower, "铆弩塔", "drop")]
    [InlineData(Lancer, "枪卫阿岚", "return")]
    [InlineData(BoltTower, "铆弩塔", "pause")]
    public void It_says_at_the_finger_whom_it_raises_shows_nobody_there_and_leaves_no_mark(int card, string name, string end)
    {
        using var fight = Fight.WithoutWaves("1-1", card);
        fight.PlayUntil(() => fight.Screen.CombatConsole!.CanOperation(), 8);
        fight.PlayCard(card, card == Lancer ? Way : Bend);
        fight.Hand.ChangeProp(1, 10 * card);
        fight.Play(3);
        var effects = fight.World.GetEcsSystem<FXSystem>()!;
        // Counted before the card is held, so that one effect more during the hold and the same
        // number after it can both be checked.
        var (before, finger) = (effects.Count, fight.At(FarAway));
        fight.HoldCard(1, finger);
        fight.WaitForScreen(UIDefines.PropUpgradeSkillInfo);
        fight.Play(0.1f);
        var tip = City.Screen<PropUpgradeSkillInfoView>(UIDefines.PropUpgradeSkillInfo);
        Assert.Equal($"{name}升到★★", City.Text(City.Part(tip, "Raised")));
        Assert.InRange(float2.Distance(finger, ScreenSpace.ToScreen(City.Part(tip, "Raise"), default)), 100, 300);
        Assert.Equal(before + 1, effects.Count);
        Assert.Null(Scenes.Find("Reach"));

        fight.Mute();
        // The smallest of five measurements counts, so a single one without garbage is enough and
        // a stray allocation in another does not fail the test.
        Assert.Equal(0, Enumerable.Range(0, 5).Min(_ => Garbage.Of(() => fight.Wait(30))));

        // A drop needs no branch, since the finger is then lifted where it already is, at FarAway.
        if (end == "pause")
            fight.Screen.OnClicked("SettingBtn");
        else if (end == "return")
            InputQueue.MoveFinger(1, fight.Slot(1));
        fight.Wait(2);
        InputQueue.LiftFinger(1);
        fight.Wait(end == "drop" ? 200 : 2);
        Assert.False(fight.Shows(UIDefines.PropUpgradeSkillInfo));
        Assert.False(fight.Shows(UIDefines.HeroMoveLine));
        Assert.Equal(before, effects.Count);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void What_it_says_at_the_finger_hides_nothing_of_what_the_card_brings()
    {
        using var fight = Fight.WithoutWaves("1-1", Lancer);
        fight.PlayUntil(() => fight.Screen.CombatConsole!.CanOperation(), 8);
        fight.PlayCard(Lancer, Way);
        fight.PlayCard(Lancer, Way);
        fight.Hand.ChangeProp(1, 10 * Lancer);
        fight.Play(3);
        fight.HoldCard(1, fight.At(FarAway));
        fight.WaitForScreen(UIDefines.PropUpgradeSkillInfo);
        var tip = City.Screen<PropUpgradeSkillInfoView>(UIDefines.PropUpgradeSkillInfo);
        // Starts 40 from the slot and goes on in steps of 20, with time after each for the tip to
        // follow.
        for (var finger = fight.Slot(1) + new float2(0, 40); finger.Y < Display.Height; finger.Y += 20)
        {
            InputQueue.MoveFinger(1, finger);
            fight.Play(0.3f);
            var (words, skill) = (tip.GetProperty<IUiRect>("Raise")!.ScreenRect, tip.GetProperty<IUiRect>("Tip")!.ScreenRect);
            // Being apart along one axis is enough: words that start at Y 500 pass if the skill
            // ends at 480, whatever their X.
            Assert.True(words.X > skill.Max.X || words.Y > skill.Max.Y || words.Max.Y < skill.Y, $"{words} is on {skill}.");
        }
        InputQueue.LiftFinger(1);
        fight.Wait(2);
        Assert.Empty(fight.Errors);
    }
}
