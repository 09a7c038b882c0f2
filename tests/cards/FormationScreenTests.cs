/*
 * Drives the formation screen with touches and checks that its two lists agree with the saved
 * formations. A test first changes the player's cards, then calls Open, which sets the screen that
 * the lookup helpers need, and then taps, drags or scrolls. Check lets the frames settle, loads
 * the saved data again and compares it with the records and the drawn cells. Cards are addressed
 * by list and id, and their places on the screen are worked out anew for each touch, as they move
 * when the lists change.
 */
using Engine.Canvas;
using Engine.Input;
using Engine.Objects;
using Framework.Ui;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;

namespace Game.Tests;

/// <summary>The screen of formations, over the city. The player has four cards, and all of them are in the formation.</summary>
public sealed class FormationScreenTests : ScreenJourney
{
    /// <summary>
    /// Each name leads both to the list's element on the screen and to its records.
    /// </summary>
    private const string Formation = "SelectedList", Others = "OtherList";
    private const int BoltTower = 2001, Mortar = 2002, ArcTower = 2003,
        PulseTower = 2005, Bulwark = 2006, Lancer = 2011, Mason = 2012, Welder = 2013;

    /// <summary>
    /// Null until Open has run, so Find, Records, Middle and Check can only be used after it.
    /// </summary>
    private NewCardFormationPanelView _screen = null!;

    [Theory]
    [InlineData(16)]
    [InlineData(500)]
    public void No_card_is_lost_or_doubled_however_they_are_sorted_scrolled_and_dragged(int count)
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason, Welder]);
        // Fills the collection up to the wanted count. Sixteen rows serve as templates, so id 9000
        // takes row 2009, and since 9000 is divisible by 3 the player doesn't have that card,
        // while he has 9001.
        for (var id = 9000; Cards.Count < count; id++)
        {
            var row = Scene.FindComponent<CardBaseInfoDBModelGen>(true)!.GetData(BoltTower + id % 16)!;
            Cards.Update(new()
            {
                Key = id,
                CardBaseInfo = new(row) { Name = $"{id}" },
                UseInFormation = 1,
                PlayerData = new() { HaveCard = id % 3 > 0, CardLevel = 1 + id % 7 },
            }, false);
        }
        Open();
        Check();
        // The fixed seed makes each run play the same gestures, so a failure can be repeated.
        var random = new Random(1);
        var names = new List<string>();
        var window = ScreenOf(Find("CloseMenu")).Size;
        for (var round = 0; round < 60; round++)
        {
            if (round % 4 == 0)
            {
                _screen.OnClicked("SortButton");
                names.Add(_screen.GetProperty<IUiText>("SortTip")!.Text);
            }
            if (round % 5 == 0)
                _screen.AllCardScrollView.NormalizedPosition = new(0, random.NextSingle());
            // Sorting may still go on.
            Run(random.Next(4));
            var way = new float2[random.Next(2, 6)];
            for (var i = 0; i < way.Length; i++)
                way[i] = new float2(random.NextSingle(), random.NextSingle()) * window;
            // Every third gesture ends on the formation, since random points alone would seldom
            // drop a card there.
            if (round % 3 == 0)
                way[^1] = ScreenOf(Find("CardListRect")).Center;
            // The menu of a card, the screen of a card or another formation may be hit by chance.
            Touch(way);
            Run(random.Next(3));
            // Check runs 30 frames. Leaving it out in odd rounds lets the next gesture begin while
            // lists are still moving.
            if (round % 2 == 0)
                Check();
        }
        Check();
        // There are five orders, and the sixth press comes back to the first.
        Assert.Equal(["按稀有度递增", "按费用递减", "按费用递增", "按等级递减", "按稀有度递减", "按稀有度递增"], names.Take(6));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Cards_are_dragged_in_and_out_and_bonds_come_and_go_with_them()
    {
        Cards.UnlockHero([ArcTower, Mason]);
        Open();
        Assert.False(HasBond(1));
        var heard = Listen();
        Touch(Middle(Others, ArcTower), ScreenOf(Find("CardListRect")).Center);
        // One start and one drop, and no error among the sounds that count.
        Assert.Equal(["drag_start", "drop"], heard.Where(sound => sound is "drag_start" or "drop" or "error"));
        Assert.Equal([BoltTower, Mortar, PulseTower, Lancer, ArcTower], Cards.GetSelectedFormationIds());
        Assert.True(HasBond(1));
        Check();

        // Dropped on another card while there is room, the mason is added at the end and the bolt
        // tower stays. Only a full formation replaces somebody.
        Touch(Middle(Others, Mason), Middle(Formation, BoltTower));
        Touch(Middle(Formation, PulseTower), ScreenOf(Find("ScrollRect")).Center);
        Touch(Middle(Formation, Lancer), ScreenOf(Find("ScrollRect")).Center);
        Assert.Equal([BoltTower, Mortar, ArcTower, Mason], Cards.GetSelectedFormationIds());
        Check();
        Assert.False(HasBond(1));

        // A card that is dropped beside both lists changes nothing.
        Touch(Middle(Formation, Mason), ScreenOf(Find("Home")).Center);
        Assert.Equal(4, Cards.GetSelectedFormationIds().Count);
        Check();

        // The heroes in the city change with the formation.
        WaitFor("the mason in the city", () => HeroesInCity is [2102]);
        // The second formation is still as it was in the beginning.
        Touch(ScreenOf(Find("FormationIdList", 1).RectTransform).Center);
        // Switching must bring back the untouched second formation in both the lists and the saved
        // data.
        Check();
        Assert.Equal(1, Cards.DefaultFormationId);
        Assert.Equal([BoltTower, Mortar, PulseTower, Lancer], Cards.GetSelectedFormationIds());
        WaitFor("the lancer in the city", () => HeroesInCity is [2101]);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_card_that_is_dragged_straight_up_follows_at_once_while_all_cards_can_be_seen()
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason, Welder]);
        Open();
        var place = Middle(Others, Welder);
        InputQueue.PutFinger(1, place);
        RunFrame();
        // The first 20 upwards begin the drag. The card's place is measured only after that, so a
        // jump at the start doesn't count, and the way from 20 to 50 must move it by 30.
        InputQueue.MoveFinger(1, place + new float2(0, 20));
        RunFrame();
        var card = (RectTransform)Find("Hand").GetChild(0);
        var before = ScreenOf(card).Center.Y;
        InputQueue.MoveFinger(1, place + new float2(0, 50));
        RunFrame();
        Assert.Equal(before + 30, ScreenOf(card).Center.Y, 1f);
        // The finger has to be lifted before Check, which wants the hand to be empty.
        InputQueue.LiftFinger(1);
        Check();
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_card_that_the_player_does_not_have_stays_out()
    {
        Open();
        var before = Cards.GetSelectedFormationIds();
        // Neither dragging nor tapping may work: the formation stays the same and the tapped card
        // opens no menu.
        Touch(Middle(Others, ArcTower), Middle(Formation, BoltTower));
        Touch(Middle(Others, ArcTower));
        Assert.False(Part(Others, ArcTower, "SelectedMenu").GameObject.IsActive);
        Assert.Equal(before, Cards.GetSelectedFormationIds());
        Check();
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_full_formation_asks_whom_a_card_replaces()
    {
        Cards.UnlockHero([ArcTower, Bulwark, Mason]);
        // The four cards of the beginning and these two make six, which fills the formation.
        Cards.AddToFormation(ArcTower);
        Cards.AddToFormation(Bulwark);
        Open();
        Touch(Middle(Others, Mason));
        Run(30);
        Touch(ScreenOf(Part(Others, Mason, "Btn_Use")).Center);
        WaitFor("the waiting card", () => UIHelper.IsShow(_screen.Context!, UIDefines.NewCardItemMount));
        Assert.True(_screen.IsReplaceMode);

        // Who thinks better of it, touches anything else.
        Touch(ScreenOf(Find("ScrollRect")).Center);
        Assert.False(_screen.IsReplaceMode || UIHelper.IsShow(_screen.Context!, UIDefines.NewCardItemMount));
        Check();

        // Starts the replacement directly, without the menu that was tried above.
        _screen.Use(Cards.GetCardInfo(Mason)!);
        Run(30);
        Touch(Middle(Formation, Lancer));
        // The mason takes the lancer's fourth place, and the order of the others stays.
        Assert.Equal([BoltTower, Mortar, PulseTower, Mason, ArcTower, Bulwark], Cards.GetSelectedFormationIds());
        Check();
        Assert.False(_screen.IsReplaceMode);
        Assert.Empty(Errors);
    }

    private static List<int> HeroesInCity => [.. CityMainSystem.Instance!.CityDataSelectSystem.HeroIdEntities.Keys];

    private RectTransform Find(string key) => Find(_screen, key);

    /// <summary>
    /// The cell of record i is child i + 1, as the first child isn't a cell of a record.
    /// </summary>
    private UiListcell Find(string list, int index) => Find(list).GetChild(index + 1).GetComponent<UiListcell>()!;

    /// <summary>
    /// Includes records whose cells are out of view and not drawn.
    /// </summary>
    private List<PlayerCardInfo> Records(string list) => [.. _screen.GetProperty<IUiList>(list)!.Datacontext!.Cast<PlayerCardInfo>()];

    /// <summary>
    /// The card must be in that list, for otherwise FindIndex gives -1 and no proper cell is found.
    /// </summary>
    private RectTransform Part(string list, int card, string key) =>
        Find(Find(list), Records(list).FindIndex(info => info.Key == card), key);

    private float2 Middle(string list, int card) => ScreenOf(Part(list, card, "Btn_Click")).Center;

    private bool HasBond(int id) =>
        _screen.GetProperty<IUiList>("SmallFettersList")!.Datacontext!.Cast<FettersInfo>()
            .Any(bond => bond.Info.Id == id && bond.IsActive);

    /// <summary>Every card lies in one of the lists, once, and is seen in its place.</summary>
    private void Check()
    {
        Run(30);
        // Only what is saved counts.
        Cards.FormationInitData();
        var formation = Cards.GetSelectedFormationIds();
        var all = new List<PlayerCardInfo>();
        Cards.Select(new TowerSelectedFilter(), null, all);
        Assert.Equal(formation, Records(Formation).Select(card => card.Key));
        // Both sides are sorted, so only the content counts: a lost card makes the second sequence
        // shorter, a doubled one longer.
        Assert.Equal(all.Select(card => card.Key).Order(), Records(Others).Select(card => card.Key).Concat(formation).Order());
        var own = Records(Others).ConvertAll(card => card.PlayerData.HaveCard);
        // True sorts before false here, so cards that the player has must come before those he
        // lacks, whatever the chosen order.
        Assert.Equal(own.OrderDescending(), own);
        Assert.Equal(0, Find("Hand").ChildCount);
        foreach (var list in new[] { Formation, Others })
        {
            var records = Records(list);
            for (var i = 0; i < records.Count; i++)
            {
                var cell = Find(list, i);
                // Only visible cells have an item, and a cell that is out of view must have given
                // its item back.
                Assert.Equal(cell.Visiable, cell.Listitem != null);
                if (cell.Listitem is not { } item)
                    continue;
                // A dragged panel leaves its item for the hand. Afterwards it has to be back under
                // the item, without an offset and at full size, or the card would be drawn in the
                // wrong place.
                var panel = item.elements.Find("Panel")!.Element!.RectTransform;
                Assert.Equal(records[i].CardBaseInfo.Name, ((Label)item.elements.Find("Name")!.Element!).Text);
                Assert.Equal(cell.Transform, item.Transform.Parent);
                Assert.Equal(item.Transform, panel.Parent);
                Assert.Equal(default, item.Transform.LocalPosition);
                Assert.Equal(default, panel.LocalPosition);
                Assert.Equal(float3.One, panel.LocalScale);
            }
        }
    }

    private void Open() => _screen = Open<NewCardFormationPanelView>(UIDefines.NewCardFormationPanel);
}
