/*
 * Drives the panel that turns shared experience into the experience item of one card, checking
 * item counts, the cards on offer and a debug key. Tests prepare the stock or card first, then
 * call the local Open, which hands the panel 60 shared items as its data. Where counts matter, Run
 * lets frames pass before they are read.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Objects;
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>Items that become the experience of a card.</summary>
public sealed class ExperienceChangeTests : ScreenJourney
{
    private const int BoltTower = 2001, BoltExperience = 31001, Most = 99_999_999;

    /// <summary>
    /// At most 60 move, all or nothing if the stock is short: 200 leaves 140 and 10 becomes 70,
    /// while 59 stays 59. The card's cap also limits it: at Most - 25 only 25 move, leaving 175.
    /// </summary>
    [Theory]
    [InlineData(200, 10, 140, 70)]
    [InlineData(60, 0, 0, 60)]
    [InlineData(59, 0, 59, 0)]
    [InlineData(200, Most - 25, 175, Most)]
    [InlineData(200, Most, 200, Most)]
    public void No_experience_is_lost_or_doubled(int shared, int own, int sharedLeft, int ownThen)
    {
        Give(new(ItemIds.SharedExperience, shared), new(BoltExperience, own));
        var screen = Open();
        // Whoever cancels has chosen nothing.
        screen.ShowConfirmPart(BoltTower);
        screen.OnClicked("Cancel");
        screen.OnClicked("OK");
        screen.ShowConfirmPart(BoltTower);
        screen.OnClicked("OK");
        // Repeated on purpose: a second exchange would leave 80 of 200 instead of 140.
        screen.OnClicked("OK");
        Run(20);
        Assert.Equal(sharedLeft, Items.GetItemNum(ItemIds.SharedExperience));
        Assert.Equal(ownThen, Items.GetItemNum(BoltExperience));
        // The panel closes only after an exchange; unchanged stock means it must still be open.
        Assert.Equal(shared == sharedLeft, IsOpen(UIDefines.CommonExpChangePanel));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Cards_at_their_last_level_take_none()
    {
        Cards.GetCardInfo(BoltTower)!.PlayerData.CardLevel = 15;
        var cards = Open().GetProperty<IUiList>("ExpChangeTargetList")!.Datacontext!.Cast<PlayerCardInfo>().ToList();
        Assert.DoesNotContain(cards, card => card.Key == BoltTower);
        Assert.Equal(cards.Select(card => card.CardBaseInfo.Quality).OrderDescending(), cards.Select(card => card.CardBaseInfo.Quality));
        Assert.Empty(Errors);
    }

    /// <summary>The setting helps to try the screen out.</summary>
    [Theory]
    [InlineData(null, false, 0)]
    [InlineData("true", true, 0)]
    [InlineData("true", false, 100)]
    public void The_key_that_gives_items_needs_the_setting_and_nobody_who_writes(string? setting, bool writes, int given)
    {
        Give(new ItemInfo(ItemIds.SharedExperience, 0));
        Environment.SetEnvironmentVariable("CITY_Debug", setting);
        try
        {
            Open();
            if (writes)
                new GameObject("Field").AddComponent<InputField>().Focus();
            InputQueue.Press(Key.C);
            InputQueue.Release(Key.C);
            Run(2);
            Assert.Equal(given, Items.GetItemNum(ItemIds.SharedExperience));
        }
        finally
        {
            // Focus and the environment variable are shared by the whole process, so both are
            // reset even when an assertion fails.
            InputField.Focused?.Leave();
            Environment.SetEnvironmentVariable("CITY_Debug", null);
        }
    }

    private static CommonExpChangePanelView Open()
    {
        var shared = new CommonExpChangeData { Id = ItemIds.SharedExperience, Count = 60 };
        return Open<CommonExpChangePanelView>(UIDefines.CommonExpChangePanel, shared);
    }
}
