/*
 * Drives the formation screen with simulated fingers and compares the stored formation with what
 * the screen shows. Each test unlocks three cards beside the four that already stand in the
 * formation, opens the screen into _screen, and only then uses the helpers, which depend on it.
 * Middle scrolls a card into view and yields its point, Place yields the point of one of six
 * places, and Drag joins the two by a long press. Check holds the rules that must be true however
 * a drag ended.
 */
using Engine.Input;
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The formation into which held cards are dragged.</summary>
public sealed class CardDragTests : ScreenJourney
{
    private const int BoltTower = 2001, Mortar = 2002, ArcTower = 2003, PulseTower = 2005, Bulwark = 2006, Lancer = 2011, Mason = 2012;

    /// <summary>The frames after which a press is a long one.</summary>
    private const int LongPress = 40;

    private CardFormationPanelView _screen = null!;

    [Fact]
    public void A_held_card_goes_where_the_finger_lets_it_go()
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason]);
        _screen = Open<CardFormationPanelView>(UIDefines.CardFormationPanel);
        Drag(ArcTower, Place(5));
        Drag(Bulwark, Place(0));
        // Two places were still free, so both cards fill them in order, wherever they were
        // dropped: ArcTower lands at index 4 though dropped on 5, and Bulwark at index 5 though
        // dropped on 0.
        Assert.Equal([BoltTower, Mortar, PulseTower, Lancer, ArcTower, Bulwark], Cards.GetSelectedFormationIds());
        Drag(Mason, Place(1));
        // Now that the formation is full, the drop at index 1 replaces Mortar.
        Assert.Equal([BoltTower, Mason, PulseTower, Lancer, ArcTower, Bulwark], Cards.GetSelectedFormationIds());
        Check();

        // One in the formation, one that isn't the player's, and one that is dropped beside it.
        Drag(PulseTower, Place(0));
        Drag(2010, Place(0));
        Drag(Mortar, ScreenOf(Find(_screen, "SortButton")).Center);
        Assert.Equal([BoltTower, Mason, PulseTower, Lancer, ArcTower, Bulwark], Cards.GetSelectedFormationIds());
        Check();

        Touch(Middle(Mortar));
        WaitFor("the screen of the card", () => IsOpen(UIDefines.CardDescriptionPanel));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Nothing_is_lost_or_left_hanging_wherever_a_drag_ends()
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason]);
        _screen = Open<CardFormationPanelView>(UIDefines.CardFormationPanel);
        // The fixed seed repeats the same choices in each run, so a failure can be reproduced.
        var random = new Random(3);
        var window = ScreenOf(Find(_screen, "AllTowerList")).Max;
        for (var round = 0; round < 40; round++)
        {
            var card = Shown[random.Next(Shown.Count)].Key;
            InputQueue.PutFinger(1, Middle(card));
            // The finger rests for 2 frames or for 42, so both short touches and long presses can
            // occur.
            Run(random.Next(2) * LongPress + 2);
            // Next(4) gives 0 to 3, which makes one to four moves.
            for (var step = random.Next(4); step >= 0; step--)
            {
                InputQueue.MoveFinger(1, new float2(random.NextSingle(), random.NextSingle()) * window);
                RunFrame();
            }
            if (round % 3 == 0)
                InputQueue.MoveFinger(1, Place(random.Next(6)));
            RunFrame();
            if (round % 5 == 0)
                InputQueue.PutFinger(2, Place(0));
            if (round % 7 == 0)
                _screen.OnClicked("SortButton");
            // Round 0 meets every condition at once: a place as the goal, a second finger, a sort
            // and a lost finger.
            if (round % 11 == 0)
                InputQueue.LoseFinger(1);
            else
                InputQueue.LiftFinger(1);
            InputQueue.LiftFinger(2);
            Run(20);
            // What was only tapped has opened.
            if (IsOpen(UIDefines.CardDescriptionPanel))
                UIHelper.Hide(Scene, UIDefines.CardDescriptionPanel);
            Check();
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_card_replaces_the_one_that_is_tapped()
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason]);
        Cards.AddToFormation(ArcTower);
        Cards.AddToFormation(Bulwark);
        _screen = Open<CardFormationPanelView>(UIDefines.CardFormationPanel);
        var key = UIDefines.RoleReplaceMount;
        UIHelper.Show(_screen.Context, key, new SelectListItem { info = Cards.GetCardInfo(Mason) });
        UiNode? inner = null;
        WaitFor("the question", () => ((UiNode)_screen.Handle!).HasName(key.Name, out inner) && inner.runner.Started);
        Run(10);
        var places = Find((RoleReplaceMountView)inner!.VM!, "FormationList");
        Touch(ScreenOf(Find(places, 3, "Btn_Click")).Center);
        // The first tap has settled the question, so this one, sent before the wait for its end,
        // must not replace Mortar as well.
        Touch(ScreenOf(Find(places, 1, "Btn_Click")).Center);
        Assert.Equal([BoltTower, Mortar, PulseTower, Mason, ArcTower, Bulwark], Cards.GetSelectedFormationIds());
        WaitFor("the end", () => !UIHelper.IsShow(_screen.Context, key));
        Check();
        Assert.Empty(Errors);
    }

    private List<PlayerCardInfo> Shown => [.. _screen.GetProperty<IUiList>("AllTowerList")!.Datacontext!.Cast<PlayerCardInfo>()];

    private float2 Place(int index) => ScreenOf(Find(Find(_screen, "SelectedTowerList"), index, "Btn_Click")).Center;

    /// <summary>Scrolls the card into view first.</summary>
    private float2 Middle(int card)
    {
        var index = Shown.FindIndex(info => info.Key == card);
        _screen.GetProperty<IUiList>("AllTowerList")!.ScrollTo(index);
        Run(2);
        return ScreenOf(Find(Find(_screen, "AllTowerList"), index, "Btn_Click")).Center;
    }

    private void Drag(int card, float2 to)
    {
        Touch(LongPress, [Middle(card), to]);
        Run(20);
    }

    /// <summary>Every place shows its card, no card is twice there, and no finger holds one.</summary>
    private void Check()
    {
        var formation = Cards.GetSelectedFormationIds();
        Assert.Equal(formation.Distinct(), formation);
        var places = _screen.GetProperty<IUiList>("SelectedTowerList")!.Datacontext!.Cast<SelectListItem?>().ToList();
        // Empty places are null in the list, so there are six even when fewer cards stand.
        Assert.Equal(6, places.Count);
        // OfType drops the nulls, and the order has to match too.
        Assert.Equal(formation, places.OfType<SelectListItem>().Select(place => place.info!.Key));
        // Cards that the player lacks are listed too, which is why 2010 can be dragged.
        Assert.Equal(16, Shown.DistinctBy(card => card.Key).Count());
        Assert.False(UIHelper.IsShow(_screen.Context, UIDefines.CardItemTmp));
        for (var i = 0; i < places.Count; i++)
            Assert.False(Find(Find(_screen, "SelectedTowerList"), i, "ExchangeTip").GameObject.IsActive);
    }
}
