/*
 * Plays the real city through its main screen: the tests touch parts of panels and then read
 * labels, stocks and the state of buildings. The constructor opens the screen and lets it settle,
 * and Dispose fails any test during which the city has reported errors. Most tests set the stocks
 * with Give, open the small panel of a building with Select and let time pass with Play or
 * PlayUntil before they look. Touch, Part, Cells and Text come from City. Re-entering the city
 * brings a new main screen, so references to the old one must not be used after that.
 */
using Engine.Canvas;
using Engine.Entities;
using Engine.Input;
using Engine.Objects;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;
using Orvek.UIControls;
using Tests.Shared;
using static Game.Tests.City;

namespace Game.Tests;

/// <summary>What the player sees of the buildings in the real city, and does with them by touches.</summary>
public sealed unsafe class CityBuildingScreenTests : IDisposable
{
    private const int SteelRuin = 1001099, StoneRuin = 1002099;
    /// <summary>
    /// The first two are ids of buildings, the last is a type. A type times 100 is the id of its
    /// new site, 10140 becoming 1014000, and an upgrade adds 1, 1007001 becoming 1007002. Dividing
    /// an id by 100 gives its type.
    /// </summary>
    private const int Headquarters = 1007001, SteelWorks = 1001001, Institute = 10140;

    /// <summary>The study that lets the headquarters rise.</summary>
    private const int FirstStudy = 1001;

    private readonly City _city = new();
    /// <summary>
    /// Not readonly, because ComeBack replaces it.
    /// </summary>
    private CityMainUIView _screen;

    public CityBuildingScreenTests()
    {
        _screen = _city.Opened<CityMainUIView>(UIDefines.CityMainUI);
        _city.Play(2);
    }

    private (int Steel, int Stone, int Coins) Stock =>
        (_city.Items.GetItemNum(ItemIds.Steel), _city.Items.GetItemNum(ItemIds.Stone), _city.Items.GetItemNum(ItemIds.Coin));

    public void Dispose()
    {
        // Part of every test: errors that the city has collected make it fail even if all its own
        // assertions held.
        Assert.Empty(_city.Errors);
        _city.Dispose();
    }

    [Fact]
    public void The_catalogue_says_why_something_cant_be_built_and_leads_to_a_place_for_what_can()
    {
        // Opens the small panel first, so that it can be seen below that the catalogue closes it.
        Select(Headquarters);
        Touch(Part(_screen, "MainBuildTest"));
        var catalogue = _city.Opened<CityBuildPanelView>(UIDefines.CityBuildPanel);
        _city.Play(0.5f);
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildTipMount));
        // Refused because a study is missing, and the tip names that study.
        Assert.Equal("先在研发中心研究“第二座轧钢厂”", Choose(10010));

        Touch(Part(Cells(catalogue, "CityBuildTypeTab")[1], "Mask"));
        Assert.Equal(CityBuildType.Function, catalogue.CurType);
        Assert.Equal("研究“第三间工人屋”后可以继续建造", Choose((int)BuildTypeId.WorkerHouse));
        Assert.Equal("已达到建造数量上限", Choose((int)BuildTypeId.Headquarters));
        // One coin short of the 200 that are needed, so the building is refused and its price is
        // red.
        Give(150, 150, 199);
        Assert.Equal("资源不足", Choose(Institute));
        Assert.Contains("red", Text(Part(Find(Institute), "CoinNum")));

        Give(150, 150, 200);
        // Exactly enough is enough: the price has lost its colour markup and is the bare number.
        Assert.Equal("200", Text(Part(Find(Institute), "CoinNum")));
        // Goods come in while the finger is down.
        var card = Part(Find(Institute), "Mask");
        InputQueue.PutFinger(1, ScreenSpace.ToScreen(card, card.Rect.Center));
        _city.Play(0.05f);
        // Changes the stocks between putting down and lifting the finger. The list must not lose
        // the touch when it is refreshed.
        Give(160, 150, 200);
        InputQueue.LiftFinger(1);
        _city.Play(0.05f);
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildPanel));
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        _city.Play(0.5f);
        // Touched twice, but only one building may be paid: 160 - 150 leaves 10 steel, and stone
        // and coins come out at 0.
        Touch(Part(tip, "SetButton"), times: 2);
        _city.Play(1);
        Assert.Equal((10, 0, 0), Stock);
        Assert.Contains(Institute * 100, _city.Buildings);

        // Searches the list anew at each call, by the type in the record behind the cell, so the
        // order of the cells doesn't matter.
        UiListitem Find(int type) => Cells(catalogue, "CityBuildList").Find(item => Record<CityBuildingInfo>(item).Key == type)!;
        // Touches the card and returns the tip that this brings up.
        string Choose(int type)
        {
            Touch(Part(Find(type), "Mask"));
            return _city.TakeTip();
        }
    }

    /// <summary>
    /// The two cases differ only near the end, in the tab that is touched when the work is over.
    /// Either one must close the page and complete the building.
    /// </summary>
    [Theory]
    [InlineData("UpgradePanelButton")]
    [InlineData("FunctionPanelButton")]
    public void An_upgrade_begins_when_everything_is_there_and_is_paid_once(string tab)
    {
        _city.Find<TechnologyDataManager>().PassTechnology(FirstStudy);
        // Steel and coins suffice, but 30 stone are missing, which is why exactly one need is red
        // below.
        Give(330, 300, 370);
        Touch(Part(Select(Headquarters), "UpgradeButton"));
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.5f);
        Assert.Single(Cells(info, "NeedResList"), need => Text(Part(need, "NeedCount")).Contains("red"));
        Touch(Part(info, "UpgradeButton"));
        Assert.Equal("资源不足", _city.TakeTip());
        // A refused upgrade takes nothing, not even the goods that were there in full.
        Assert.Equal((330, 300, 370), Stock);

        // What was missing comes in while the player looks.
        Give(330, 330, 370);
        _city.Play(0.1f);
        // The second touch must not pay again. The stocks were exactly the price, so they are 0
        // afterwards.
        Touch(Part(info, "UpgradeButton"), times: 2);
        Assert.Equal((0, 0, 0), Stock);
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildInfoMount));

        // During the work every one of these buttons answers with the same tip and opens nothing.
        foreach (var button in new[] { "UpgradeButton", "EditorButton", "FunctionButton" })
        {
            Touch(Part(Select(Headquarters), button));
            Assert.Equal("建筑正在施工中", _city.TakeTip());
            Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildInfoMount));
        }
        // The description may still be opened during the work, but its upgrade tab gives the same
        // refusal and shows no price.
        Touch(Part(Select(Headquarters), "InfoButton"));
        info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.5f);
        Touch(Part(info, "UpgradePanelButton"));
        Assert.Equal("建筑正在施工中", _city.TakeTip());
        Assert.False(Part(info, "UpgradeNeed").GameObject.IsActiveInHierarchy);
        // The work ends while the page is open.
        _city.PlayUntil(() => State(Headquarters) == ConstructionStateType.ToBeConfirmed, 100);
        Touch(Part(info, tab));
        _city.Play(1);
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildInfoMount));
        Assert.Contains(Headquarters + 1, _city.Buildings);
    }

    [Fact]
    public void A_building_that_may_rise_no_further_offers_no_upgrade()
    {
        // FirstStudy isn't passed here, so the headquarters can't rise yet. Both the small panel
        // and the description have to hide the way to an upgrade.
        var tip = Select(Headquarters);
        Assert.False(Part(tip, "UpgradeButton").GameObject.IsActiveInHierarchy);
        Touch(Part(tip, "InfoButton"));
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.1f);
        Assert.False(Part(info, "UpgradePanelButton").GameObject.IsActiveInHierarchy);
        Assert.Equal("1200", Text(Part(Cells(info, "FunctionList")[0], "FuntionInfo")));
    }

    /// <summary>The ruins of the first city cost nothing. Here one does.</summary>
    [Fact]
    public void A_ruin_is_repaired_from_its_sign_and_what_still_shows_it_closes_when_it_is_gone()
    {
        // Pairs of item and amount, here 60 steel and 40 stone. The table is changed behind the
        // back of the screen, so the city has to be entered again before the signs show it.
        _city.Find<CityBuildingConfigDBModelGen>().GetData(SteelRuin)!.BuildNeedResources = "30003,60;30004,40";
        ComeBack();
        // Looked up after the return, since the cells of the earlier screen are gone with it.
        var sign = Cells(_screen, "DestroyedBuildList").Find(item => Record<ShowDestroyedBuildListItemData>(item).Key == SteelRuin)!;
        Assert.Equal(["<color=red>0/60</color>", "<color=red>0/40</color>"], ReadPrice());
        Give(200, 200, 0);
        _city.Play(0.1f);
        // The sign follows the stocks while it is seen: what suffices turns from red to green.
        Assert.Equal(["<color=#69db12>200/60</color>", "<color=#69db12>200/40</color>"], ReadPrice());
        Touch(Part(sign, "Click"));
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.5f);
        Touch(Part(info, "UpgradeButton"));
        // 200 - 60 steel and 200 - 40 stone: paid once.
        Assert.Equal((140, 160, 0), Stock);
        // Of the three ruins, the one under repair hides its sign.
        Assert.Equal(2, Cells(_screen, "DestroyedBuildList").Count(item => Part(item, "Panel").GameObject.IsActive));

        var ruin = _screen.GetBuildingSelectedItem(_city[SteelRuin]);
        // Opens the description of the ruin once more and then its small panel, so that two views
        // hold on to a building that is about to vanish.
        UIHelper.Show(_screen.Context!, UIDefines.CityBuildInfoMount,
            new CityBuildInfoMountViewData { Mode = CityBuildInfoMountMode.Repair, Build = ruin });
        var chosen = Select(SteelRuin);
        _city.PlayUntil(() => State(SteelRuin) == ConstructionStateType.ToBeConfirmed, 60);
        _city.Play(0.1f);
        // The end of the work closes the small panel and clears the choice, but the description
        // stays. It goes only when the building is taken over and the ruin is replaced by the
        // works.
        Assert.False(chosen.Handle!.Visible);
        Assert.Equal(-1, _screen.CurrentSelectIndex);
        Assert.True(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildInfoMount));
        _city.TakeOver();
        Assert.Contains(SteelWorks, _city.Buildings);
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildInfoMount));

        IEnumerable<string> ReadPrice()
        {
            var labels = new List<Label>();
            Part(sign, "ItemList").GameObject.GetComponentsInChildren(labels);
            return labels.ConvertAll(label => label.Text);
        }
    }

    /// <summary>
    /// Opens the description of each ruin in turn. The right edge of its sign has to lie within the
    /// window and left of the upgrade button, so the panel doesn't cover the ruin. The stocks are
    /// hidden as a whole meanwhile and return when it is closed.
    /// </summary>
    [Fact]
    public void The_description_of_a_ruin_covers_neither_it_nor_a_part_of_the_stocks()
    {
        var signs = Cells(_screen, "DestroyedBuildList");
        Assert.Equal(3, signs.Count);
        foreach (var sign in signs)
        {
            Touch(Part(sign, "Click"));
            var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
            // A full second, so that the view and the panel have come to rest before places are
            // compared.
            _city.Play(1);
            var (ruin, button) = (Part(sign, "Panel"), Part(info, "UpgradeButton"));
            Assert.InRange(ScreenSpace.ToScreen(ruin, ruin.Rect.Max).X, 0, ScreenSpace.ToScreen(button, button.Rect.Min).X);
            Assert.False(Part(_screen, "PlayerResources").GameObject.IsActiveInHierarchy);
            Touch(Part(info, "CloseButton"));
            _city.Play(1);
            Assert.True(Part(_screen, "PlayerResources").GameObject.IsActiveInHierarchy);
        }
    }

    [Fact]
    public void What_stands_over_buildings_follows_them_and_goes_while_another_one_is_chosen()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.PlayUntil(() => State(SteelRuin) == ConstructionStateType.ToBeConfirmed, 60);
        _city.TakeOver();
        Assert.True(_city.Repair(StoneRuin));
        // The works needs time until it has goods. Their sign appears only then.
        _city.PlayUntil(() => Cells(_screen, "MainSecondProductionList").Count == 1, 200);
        _city.Play(1);
        var goods = Part(Cells(_screen, "MainSecondProductionList")[0], "Panel");
        Assert.Equal(1, goods.LocalScale.X, 0.1f);

        var place = goods.Parent!.LocalPosition;
        // Moves just the view. The parent of the sign has to change its place on the canvas to
        // stay over the building.
        CameraManager.Instance!.MoveView(new(100, 0), rangeLimit: false);
        _city.Play(0.1f);
        Assert.NotEqual(place, goods.Parent.LocalPosition);

        Select(Headquarters);
        _city.Play(1);
        // Signs are hidden by shrinking them to 0 and return to 1 when nothing is chosen any more.
        // The tolerance allows for the end of the movement.
        Assert.Equal(0, goods.LocalScale.X, 0.01f);
        _screen.SetPointerEmpty();
        _city.Play(1);
        Assert.Equal(1, goods.LocalScale.X, 0.1f);

        var steel = Stock.Steel;
        Touch(Part(Cells(_screen, "MainSecondProductionList")[0], "GetResources"));
        Assert.True(Stock.Steel > steel);

        // A store without room shows it.
        var store = _city.World.Values->Accessor.Get<WarehouseEntity>(_city[SteelWorks]);
        // Written straight into the component, since filling the store by waiting would take long.
        store->CurrentStorage = store->MaxStorageCapacity;
        _city.Play(0.2f);
        Assert.True(Part(Cells(_screen, "MainSecondProductionList")[0], "Full").GameObject.IsActiveInHierarchy);
    }

    [Fact]
    public void Whoever_collects_from_one_works_collects_from_all_of_its_kind()
    {
        // The study that permits another steel works. Without it the number of them is limited to
        // what the ruin gives.
        const int secondWorks = 1002;
        Give(1000, 1000, 1000);
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        _city.Find<TechnologyDataManager>().PassTechnology(secondWorks);
        Assert.True(_city.Build(SteelWorks / 100, PlainMayor.FindRoom(_city, SizeOf(SteelWorks / 100))!.Value));
        _city.Play(1);
        // Completes all work of the city. This is the method of City, not the Finish with a
        // building's id further down.
        _city.Finish();
        var works = new List<Entity>();
        foreach (EntityNode* building in _city.World.Values->Nodes[_city.Main.MainPlayer]->Children)
        {
            if (building->Id != SteelWorks)
                continue;
            works.Add(building->Entity);
            // Both stores get 50, so that an emptied one can be told from one that never had
            // anything.
            _city.World.Values->Accessor.Get<WarehouseEntity>(building)->CurrentStorage = 50;
        }
        Assert.Equal(2, works.Count);
        // Only one of the two is named, and yet both have to be empty afterwards.
        Assert.True(_screen.GetSecondResources(_city[SteelWorks]));
        Assert.All(works, one => Assert.Equal(0, _city.World.EntityManager.Get<WarehouseEntity>(one).CurrentStorage));
    }

    [Fact]
    public void A_works_tells_when_its_next_goods_are_ready_and_how_many_wait_when_it_has_no_room()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        Touch(Part(Select(SteelWorks), "FunctionButton"));
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.5f);
        Assert.Equal("Producing", Text(Part(info, "ProduceButtonTip")));
        Assert.Contains("秒", Text(Part(info, "ProductionTimer")));

        var store = _city.World.Values->Accessor.Get<WarehouseEntity>(_city[SteelWorks]);
        // Fills the store up and remembers the amount, which the button then has to show. With no
        // room left nothing more is made, so the timer has to be empty.
        var room = store->CurrentStorage = store->MaxStorageCapacity;
        _city.PlayUntil(() => Text(Part(info, "ProduceButtonTip")) == $"Receive {room}", 100);
        Assert.Equal("", Text(Part(info, "ProductionTimer")));
    }

    [Fact]
    public void Goods_that_nobody_has_to_collect_show_how_far_they_are_until_there_is_no_room()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        var parts = _city.World.Values->Accessor;
        // Turns the works by hand into one whose goods go to the stocks by themselves, and tells
        // it which goods they are.
        parts.Get<CityBubbleEffect>(_city[SteelWorks])->Type = CityBubbleEffectType.ShowProducing;
        parts.Get<WarehouseEntity>(_city[SteelWorks])->ItemKey = ItemIds.Steel;
        var steel = Stock.Steel;
        _city.Play(1);
        var sign = Assert.Single(Cells(_screen, "ShowProductionTimeList"));
        Assert.True(Part(sign, "TimerNode").GameObject.IsActiveInHierarchy);
        // No touch is needed for the steel to rise.
        _city.PlayUntil(() => Stock.Steel > steel, 100);

        // Steel at its maximum leaves no room, so the countdown gives way to the words that the
        // store is full.
        Give(_city.Items.GetMax(ItemIds.Steel), 0, 0);
        _city.Play(0.1f);
        Assert.False(Part(sign, "TimerNode").GameObject.IsActiveInHierarchy);
        Assert.Equal("钢材仓库已满", Text(Part(sign, "FullTip")));
    }

    [Fact]
    public void A_full_warehouse_says_so_until_there_is_room_again()
    {
        _city.Give(ItemIds.Energy, _city.Items.GetMax(ItemIds.Energy));
        _city.Play(1);
        var sign = Part(Assert.Single(Cells(_screen, "ShowWarehoustipList")), "Panel");
        Assert.True(sign.GameObject.IsActiveInHierarchy);
        Assert.Equal(1, sign.GetComponent<CanvasGroup>()!.Alpha);
        // The sign hangs at the top of the headquarters, wherever that is on the canvas.
        Assert.Equal(_screen.TransformEntityDummyToUIPos(_city[Headquarters]->Entity.Index, DummyId.TOP, null),
            sign.Parent!.LocalPosition);

        // Taking a single unit is already enough to make the sign go.
        Assert.True(_city.Main.UseCityResources([new(ItemIds.Energy, 1)], 1));
        _city.Play(1);
        Assert.False(sign.GameObject.IsActiveInHierarchy);
    }

    [Fact]
    public void Buildings_that_can_rise_have_a_sign()
    {
        var signs = CountEffects();
        _city.Find<TechnologyDataManager>().PassTechnology(FirstStudy);
        _city.Play(4);
        // One more effect, since the study lets only the headquarters rise.
        Assert.Equal(signs + 1, CountEffects());
    }

    [Fact]
    public void A_new_building_comes_before_the_eyes_but_one_of_the_past_just_stands_there()
    {
        Give(150, 150, 200);
        // Counted before building, so that the effects of the city itself don't matter.
        var before = CountEffects();
        Assert.True(_city.Build(Institute, new(19, 13)));
        _city.Play(0.5f);
        Assert.Equal(before + 1, CountEffects());
        var site = _city[Institute * 100];
        _city.PlayUntil(() => _city.Get<ConstructionState>(site).StateType == ConstructionStateType.ToBeConfirmed, 60);
        _city.Main.BuildConstructionOver(site);
        Assert.Equal(1, CountPassing());
        // A return at once, with no time gone by. The finished building is there from the start
        // and must not appear again with its effect.
        _city.ComeBack(TimeSpan.Zero);
        Assert.Equal(0, CountPassing());

        // Counts the effects that are there after a second but gone 5 seconds later: 9 and then 8
        // make 1. Lasting effects cancel out.
        int CountPassing()
        {
            _city.Play(1);
            var shown = CountEffects();
            _city.Play(5);
            return shown - CountEffects();
        }
    }

    [Fact]
    public void Following_buildings_leaves_no_garbage()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Play(3);
        Assert.Single(Cells(_screen, "ShowTimeList"));
        // Runs the same updates once without counting, so that what is made only the first time
        // isn't taken for garbage of each frame.
        for (var i = 0; i < 100; i++)
            _screen.LateUpdate();
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 100; i++)
                _screen.LateUpdate();
        });
    }

    [Fact]
    public void Who_works_stands_before_his_work_and_no_time_covers_another_sign()
    {
        const int thirdHouse = 1008, heap = 1013101;
        Give(1000, 1000, 1000);
        _city.Find<TechnologyDataManager>().PassTechnology(thirdHouse);
        // The new house stands between two ruins.
        Assert.True(_city.Build((int)BuildTypeId.WorkerHouse, new(18, 8)));
        _city.Play(1);
        var left = Part(Cells(_screen, "ShowTimeList").Single(), "Panel");
        Assert.DoesNotContain(Cells(_screen, "DestroyedBuildList"), ruin => Covers(left, Part(ruin, "Click")));
        // The crane turns from the beginning.
        Assert.True(IsMoving(_city[(int)BuildTypeId.WorkerHouse * 100]));
        _city.PlayUntil(() => State((int)BuildTypeId.WorkerHouse * 100) == ConstructionStateType.ToBeConfirmed, 90);
        _city.TakeOver();
        _city.Play(0.1f);
        Assert.Empty(Cells(_screen, "ShowTimeList"));

        var neighbours = new List<Entity>();
        foreach (EntityNode* building in _city.World.Values->Nodes[_city.Main.MainPlayer]->Children)
        {
            // Picks the two heaps at one corner of the city that lie next to each other. The count
            // below fails if the map no longer has them there.
            if (building->Id == heap && _city.Get<TileOccupier>(building).Rect.Min is { x: > 18, y: < 6 })
                neighbours.Add(building->Entity);
        }
        Assert.Equal(2, neighbours.Count);
        neighbours.ForEach(pile => _city.Main.SearchDebrisPiles(_city.World.Values->Nodes[pile]));
        // The workers have to walk there first. Only when both are at work do both times show.
        _city.PlayUntil(() => neighbours.TrueForAll(IsSearched), 30);
        _city.Play(0.5f);
        var times = Cells(_screen, "ShowTimerList").ConvertAll(time => Part(time, "Panel"));
        Assert.Equal(2, times.Count);
        var away = times[0].Parent!.LocalPosition - times[1].Parent!.LocalPosition;
        // Two signs of the same size don't overlap if they are a whole width apart or a whole
        // height. One of the two is enough.
        Assert.True(Math.Abs(away.X) >= times[0].Rect.Width || Math.Abs(away.Y) >= times[0].Rect.Height, $"{away}");
        foreach (var pile in neighbours)
        {
            var worker = _city.World.EntityManager.Get<OccupyWorkEntity>(pile).Value;
            // Where the worker stands as seen from his pile. Between 1 and 3 less in Z is in front
            // of it, on the side of the viewer.
            var place = _city.World.EntityManager.Get<Translation>(worker).Value - _city.World.EntityManager.Get<Translation>(pile).Value;
            Assert.InRange(place.Z, -3, -1);
        }

        bool IsSearched(Entity pile) => _city.World.EntityManager.Get<DebrisPilesEntity>(pile).State == CityWorkState.Working;
    }

    [Fact]
    public void The_time_of_a_search_is_told_before_and_lies_under_no_panel()
    {
        const int heap = 1013101;
        var heaps = new List<(float X, Entity Pile)>();
        foreach (EntityNode* building in _city.World.Values->Nodes[_city.Main.MainPlayer]->Children)
        {
            if (building->Id == heap)
                heaps.Add((_screen.TransformEntityPosToUIPos(true, _city.Get<Translation>(building).Value).X, building->Entity));
        }
        // It stands below the panels at the left edge.
        var pile = _city.World.Values->Nodes[heaps.MinBy(place => place.X).Pile];
        _screen.ShowCityBuildTipMountView(pile, CityBuildTipMoutType.Selected, move: false);
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        // The panel names the 20 seconds before the search has begun.
        Assert.Equal("20<size=20>秒</size>", Text(Part(tip, "Level")));
        Touch(Part(tip, "FunctionButton"));
        _city.PlayUntil(() => Cells(_screen, "ShowTimerList").Count > 0, 30);
        _city.Play(0.5f);
        var time = Part(Cells(_screen, "ShowTimerList").Single(), "Panel");
        Assert.False(Covers(time, Part(_screen, "WorkerContainer")));

        // Above the uppermost panel there is no room.
        foreach (var key in (string[])["TaskContainerBg", "MyInfoBtn"])
        {
            var panel = Part(_screen, key);
            var seen = CameraManager.Instance!.Camera.WorldToScreen(_city.Get<Translation>(pile).Value);
            // Shifts the view by the way from the pile to the lower left corner of the panel,
            // which brings the pile right under it. The time then has to give way without leaving
            // the window at the top.
            CameraManager.Instance.MoveView(ScreenSpace.ToScreen(panel, panel.Rect.Min) - new float2(seen.X, seen.Y), rangeLimit: false);
            _city.Play(0.1f);
            Assert.False(Covers(time, panel));
            Assert.InRange(ScreenSpace.ToScreen(time, time.Rect.Max).Y, 0, Engine.Drawing.Display.Height);
        }
    }

    /// <summary>
    /// Moves the view over the city in steps and checks at each stop every sign that is active. A
    /// sign has to lie wholly within the window and clear of all open panels, or be hidden. The
    /// second case adds the box of the open catalogue to those panels.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Signs_over_buildings_are_seen_whole_or_not_at_all_wherever_the_view_is(bool isCatalogueOpen)
    {
        // One works with goods, one ruin under repair and one left alone: so each of the three
        // lists below has a sign.
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        _city.PlayUntil(() => Cells(_screen, "MainSecondProductionList").Count == 1, 200);
        Assert.True(_city.Repair(StoneRuin));
        var panels = new List<string> { "MyInfoBtn", "TaskContainerBg", "WorkerContainer", "BoostContainer", "PlayerResources", "Ways" }
            .ConvertAll(key => Part(_screen, key));
        if (isCatalogueOpen)
        {
            Touch(Part(_screen, "MainBuildTest"));
            panels.Add(Part(_city.Opened<CityBuildPanelView>(UIDefines.CityBuildPanel), "Box"));
            _city.Play(1);
        }
        var window = new Rect(0, 0, Engine.Drawing.Display.Width, Engine.Drawing.Display.Height);
        // For each list, the part of its cells that the player has to see whole.
        var lists = new Dictionary<string, string>
        {
            ["ShowTimeList"] = "Panel",
            ["MainSecondProductionList"] = "GetResources",
            ["DestroyedBuildList"] = "Click",
        };
        var seen = lists.Keys.ToDictionary(list => list, _ => 0);
        var building = CameraManager.Instance!.Camera.WorldToScreen(_city.Get<Translation>(_city[SteelWorks]).Value);
        // Begins with the steel works in the corner of the window at (0, 0), from where the steps
        // lead across it.
        CameraManager.Instance.MoveView(new(-building.X, -building.Y), rangeLimit: false);
        for (var row = 0; row < 12; row++)
        {
            for (var column = 0; column < 20; column++)
            {
                _city.Play(0.05f);
                foreach (var (list, key) in lists)
                {
                    foreach (var sign in Cells(_screen, list).ConvertAll(item => Part(item, key)).Where(sign => sign.GameObject.IsActiveInHierarchy))
                    {
                        var (low, high) = (ScreenSpace.ToScreen(sign, sign.Rect.Min), ScreenSpace.ToScreen(sign, sign.Rect.Max));
                        // Lies wholly outside, which is as good as hidden. Only a sign that is
                        // partly in the window has to be whole.
                        if (high.X <= 0 || high.Y <= 0 || low.X >= window.Width || low.Y >= window.Height)
                            continue;
                        seen[list]++;
                        Assert.True(window.Contains(low) && window.Contains(high), $"A sign of {list} is cut: {low} to {high}.");
                        Assert.DoesNotContain(panels, panel => panel.GameObject.IsActiveInHierarchy && Covers(sign, panel));
                    }
                }
                // Even rows go one way and odd rows back, 20 steps of 100 each, so the view never
                // has to jump. Twelve rows make 240 stops.
                CameraManager.Instance.MoveView(new(row % 2 == 0 ? 100 : -100, 0), rangeLimit: false);
            }
            CameraManager.Instance.MoveView(new(0, 100), rangeLimit: false);
        }
        // Signs that were always hidden would pass every check above, so each list must have been
        // seen often enough.
        Assert.All(seen.Values, count => Assert.True(count > 30));
    }

    [Fact]
    public void The_printer_is_seen_working_when_the_player_has_printed_something()
    {
        const int hall = 1010001, sketch = 10002, fineDrawing = 10003;
        // The hall has to stand first. This re-enters the city, so the panels below are taken from
        // the city and not from _screen.
        Finish(hall);
        _city.Items.Update(new(sketch, 1), true);
        _city.Items.Update(new(fineDrawing, 1), true);
        Assert.False(IsMoving(_city[hall]));
        Touch(Part(Select(hall), "FunctionButton"));
        var printer = _city.Opened<PrinterUIViewView>(UIDefines.PrinterUIView);
        printer.OnClicked("Quality2");
        // One of each was there. This button uses up the fine drawing and leaves the sketch.
        Assert.Equal((1, 0), (_city.Items.GetItemNum(sketch), _city.Items.GetItemNum(fineDrawing)));
        printer.OnClicked("Close1");
        _city.Play(1);
        Assert.True(IsMoving(_city[hall]));
        // Long enough for the round to end. The printer moves for what was printed, not all the
        // time.
        _city.Play(20);
        Assert.False(IsMoving(_city[hall]));
    }

    /// <summary>Leaves the city and enters it again.</summary>
    private void ComeBack()
    {
        _city.ComeBack(TimeSpan.Zero);
        // The earlier screen belongs to the city that was left, so the field has to be filled
        // again.
        _screen = _city.Opened<CityMainUIView>(UIDefines.CityMainUI);
        _city.Play(2);
    }

    /// <summary>Brings a building that a new city doesn't know yet, and waits until it stands.</summary>
    private void Finish(int building)
    {
        Give(1000, 1000, 1000);
        // The city refuses to build what isn't unlocked, so this has to come before Build, which
        // takes the type: 1010001 / 100 = 10100.
        _city.Find<CityBuildingDataManager>().UnlockBuild(building / 100);
        Assert.True(_city.Build(building / 100, PlainMayor.FindRoom(_city, SizeOf(building / 100))!.Value));
        _city.Play(5);
        // Twenty minutes away are enough for the work to end, and TakeOver then completes it.
        // _screen isn't renewed here, so callers have to ask the city for the screen, as Select
        // does.
        _city.ComeBack(TimeSpan.FromMinutes(20));
        _city.TakeOver();
        _city.Play(1);
    }

    /// <summary>Whether a round of a building's work has begun that isn't over yet.</summary>
    private bool IsMoving(EntityNode* building)
    {
        foreach (EntityNode* skill in building->Children)
        {
            // The skills of a building are its children. One that is still cooling down has been
            // launched, and one is enough.
            if (_city.Get<RoutineLauncher>(skill).CoolingDown > 0)
                return true;
        }
        return false;
    }

    /// <summary>
    /// Two upright rectangles overlap if their middles are closer than half of both sizes together,
    /// in X and in Y. Widths of 100 and 60 cover each other below 80. Mere touching doesn't count.
    /// Sizes are in canvas units and are brought to pixels first, as the middles are.
    /// </summary>
    private static bool Covers(RectTransform one, RectTransform other)
    {
        var away = ScreenSpace.ToScreen(one, one.Rect.Center) - ScreenSpace.ToScreen(other, other.Rect.Center);
        var room = (one.Rect.Size + other.Rect.Size) / 2 * UiRoot.Instance!.RootCanvas.PixelsPerUnit;
        return Math.Abs(away.X) < room.X && Math.Abs(away.Y) < room.Y;
    }

    /// <summary>
    /// A cell knows only its index. The record is in the data of the list it belongs to, and a
    /// wrong type throws.
    /// </summary>
    private static T Record<T>(UiListitem item) => (T)item.Context!.Datacontext![item.Index]!;

    private ConstructionStateType State(int building) => _city.Get<ConstructionState>(_city[building]).StateType;

    /// <summary>The effects that are shown all the time. Those of steps are gone between two of them.</summary>
    private int CountEffects()
    {
        var effects = _city.World.GetEcsSystem<FXSystem>()!;
        var least = effects.Count;
        // Twelve frames of 1/30 make 0.4 seconds. The smallest count is the one without short
        // effects: 8, 9, 8 gives 8.
        for (var frame = 0; frame < 12; frame++)
        {
            _city.Play(1 / 30f);
            least = Math.Min(least, effects.Count);
        }
        return least;
    }

    /// <summary>
    /// Sets the stocks to these amounts rather than adding to them, so a 0 takes away what was
    /// there. The short play lets open panels follow.
    /// </summary>
    private void Give(int steel, int stone, int coins)
    {
        _city.Items.Update(new(ItemIds.Steel, steel), true);
        _city.Items.Update(new(ItemIds.Stone, stone), true);
        _city.Items.Update(new(ItemIds.Coin, coins), true);
        _city.Play(0.1f);
    }

    [Fact]
    public void The_gate_leads_into_the_breach()
    {
        const int gate = 1012001;
        Finish(gate);
        Touch(Part(Select(gate), "FunctionButton"));
        _city.Opened<RogueView>(UIDefines.Rogue);
    }

    private CityBuildTipMountView Select(int building)
    {
        // Asks the city for the main screen instead of using the field, which is out of date after
        // Finish. The short play then gives the panel time to open.
        _city.Opened<CityMainUIView>(UIDefines.CityMainUI)
            .ShowCityBuildTipMountView(_city[building], CityBuildTipMoutType.Selected, move: true);
        _city.Play(0.1f);
        return _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
    }
}
