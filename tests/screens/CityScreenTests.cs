/*
 * Plays the city screen end to end: a test puts fingers, wheel turns or button touches into the
 * input, lets a running City play on, then checks the view, the city's data or both. World places
 * become screen points through See, buttons are found by key through Part, and Press and Drag turn
 * such points into finger movements that advance time as they go. The tests share one City and one
 * CityMainUIView per instance, and a test that leaves and re-enters the city through a local
 * helper must fetch the view again. Dispose turns errors the city has gathered into a failed test.
 */
using Engine.Canvas;
using Engine.Content;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;
using Framework.Presentation;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Orvek.UIControls;
using Tests.Shared;
using static Game.Tests.City;

namespace Game.Tests;

/// <summary>The city, played with a finger on its screen.</summary>
public sealed unsafe class CityScreenTests : IDisposable
{
    /// <summary>
    /// Seven-digit numbers are single buildings, and dividing one by 100 gives its type: 1005001 /
    /// 100 = 10050. Institute and House are types already, so a building site of theirs is found
    /// under the type times 100, such as 1014000. SecondSteelWorks belongs to neither kind; it is
    /// passed to PassTechnology.
    /// </summary>
    private const int Headquarters = 1007001, Store = 1005001,
        SteelRuin = 1001099, SteelWorks = 1001001, Heap = 1013101, Institute = 10140, House = 10080, SecondSteelWorks = 1002;

    /// <summary>Where nothing can stand.</summary>
    private static readonly float3 Road = new(-12, 0, -3);

    /// <summary>Free ground for the store.</summary>
    private static readonly float3 Field = new(14.5f, 0, -9.5f);

    /// <summary>
    /// xUnit makes a new instance of the class for each test, so no test sees the city of another.
    /// </summary>
    private readonly City _city = new();
    /// <summary>
    /// Not readonly, because coming back to the city is followed by fetching the view anew; part
    /// lookups and touches after that go through this field.
    /// </summary>
    private CityMainUIView _screen;

    /// <summary>
    /// The wait for the screen must come first, since the view can only be fetched once it is
    /// there; two seconds of play lie between the two.
    /// </summary>
    public CityScreenTests()
    {
        WaitForScreen(UIDefines.CityMainUI);
        _city.Play(2);
        _screen = Screen<CityMainUIView>(UIDefines.CityMainUI);
    }

    /// <summary>
    /// The errors are copied before the city is disposed and asserted after it, so a failing
    /// assertion can't keep the city from being disposed. A test without a final assertion still
    /// fails here if the city noted an error.
    /// </summary>
    public void Dispose()
    {
        var errors = _city.Errors.ToArray();
        _city.Dispose();
        Assert.Empty(errors);
    }

    [Fact]
    public void A_mayor_who_has_risen_in_a_fight_hears_of_it_in_his_city()
    {
        // The first level takes 40 and the second 120, so 160 lands exactly on level 3, and one
        // tip has to tell of the whole rise.
        _city.Items.AddItem(ItemIds.PlayerExperience, 40 + 120, true);
        // The city reads everything anew when it is entered.
        _city.Find<PlayerCityDataManager>().GetData();
        Assert.Equal("市长升到3级，获得金币×850、电池×2、通用心得×60", _city.TakeTip());
    }

    /// <summary>With what the first victory brings, and by nothing but touches.</summary>
    [Fact]
    public void A_new_player_repairs_a_ruin_collects_its_goods_and_builds()
    {
        foreach (
            var (item, count) in ((int, int)[])[(ItemIds.Coin, 800), (ItemIds.Energy, 300), (ItemIds.Steel, 320), (ItemIds.Stone, 320)])
            _city.Give(item, count);
        _city.Play(0.1f);
        // The sign is chosen by the record behind it and not by its position in the list, so the
        // order of the ruins doesn't matter.
        Touch(City.Part(Cells(_screen, "DestroyedBuildList")
            .Find(sign => Record<ShowDestroyedBuildListItemData>(sign).Key == SteelRuin)!, "Click"));
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        _city.Play(0.5f);
        Touch(City.Part(info, "UpgradeButton"));
        // Finished work isn't yet a building: the ruin waits in ToBeConfirmed until its badge is
        // pressed, and only then does 1001001 appear in the city.
        _city.PlayUntil(() => _city.Get<ConstructionState>(_city[SteelRuin]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        // The badge grows with the ruin when the player comes near.
        InputQueue.MovePointer(See(_city[SteelRuin]));
        InputQueue.TurnWheel(new(0, 2));
        _city.Play(2);
        // The press goes to the upper rim of the badge, with the default height of 0.4, so it also
        // proves that the touchable area reaches that far up.
        Press(Badge(_city[SteelRuin]), 0);
        _city.PlayUntil(() => _city.Buildings.Contains(SteelWorks), 5);
        Assert.StartsWith("<color=#FF6C00>修复轧钢厂  1/1", TextOf("TaskShortTip1"));

        var steel = _city.Items.GetItemNum(ItemIds.Steel);
        // Steel is read before the works has made anything, and the press follows only when its
        // storage is above zero; otherwise the comparison below could fail for want of goods.
        _city.PlayUntil(() => _city.Get<WarehouseEntity>(_city[SteelWorks]).CurrentStorage > 0, 120);
        Press(See(_city[SteelWorks]), 0);
        Assert.True(_city.Items.GetItemNum(ItemIds.Steel) > steel);

        // With this technology passed, the card must show room for a second works: one stands, two
        // are allowed, hence "1/2".
        _city.Find<TechnologyDataManager>().PassTechnology(SecondSteelWorks);
        Touch(Part("MainBuildTest"));
        var catalogue = _city.Opened<CityBuildPanelView>(UIDefines.CityBuildPanel);
        _city.Play(0.5f);
        // The repaired one counts, as it does in the tasks.
        Assert.Equal("1/2", Text(City.Part(Cells(catalogue, "CityBuildList")[0], "BuildNum")));
        Touch(City.Part(Cells(catalogue, "CityBuildTypeTab")[1], "Mask"));
        _city.Play(0.1f);
        Touch(City.Part(Cells(catalogue, "CityBuildList").Find(card => Record<CityBuildingInfo>(card).Key == Institute)!, "Mask"));
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        _city.Play(0.5f);
        // First the proposal is dragged onto the steel works, where it can't stand. Setting it
        // there must bring up the message panel and leave the proposal open, as the next drag
        // still uses it.
        Drag(See(_screen.SelectionPointer!.ResultPos), See(_city[SteelWorks]));
        Touch(City.Part(tip, "SetButton"));
        City.WaitForScreen(UIDefines.CombatTipInfoPanel);
        Drag(See(_screen.SelectionPointer.ResultPos), See(Field));
        // Taken after the drag, because the proposal's own result is where the building must
        // stand, and that need not be the exact point under the finger.
        var place = _screen.SelectionPointer.ResultPos;
        Touch(City.Part(tip, "SetButton"));
        // The new site is listed under the type times 100, here 1014000, and not under a number
        // ending in 01.
        _city.PlayUntil(() => _city.Buildings.Contains(Institute * 100), 5);
        Assert.Equal(place, PlaceOf(_city[Institute * 100]));
        // One institute must use up what may be built of this type.
        Assert.True(_city.Find<CityBuildingDataManager>()[Institute]!.BuildCurNumOver);
    }

    [Fact]
    public void A_new_building_is_proposed_where_no_other_one_hides_it()
    {
        // The camera's forward direction with its height removed, so that steps along it stay on
        // the ground and lead behind the headquarters as the player sees it.
        var sight = CameraManager.Instance!.Camera.Transform.Forward with { Y = 0 };
        // Five distances, from 3 to 7, are tried, each with a new request at the screen point that
        // belongs to it.
        for (var behind = 3; behind < 8; behind++)
        {
            var point = See(PlaceOf(_city[Headquarters]) + float3.Normalize(sight) * behind);
            Assert.True(_screen.RequestBuildCard(House, point.X, point.Y));
            _city.Play(0.5f);
            var place = _screen.SelectionPointer!.ResultPos;
            Assert.True(_screen.SelectionPointer.Result);
            // The proposal is withdrawn before the pick, so that the pick tells what the city
            // itself has at that point and not what was just proposed there.
            _screen.ResetRect();
            _screen.PointToGetBuild(See(place).X, See(place).Y, out var hit);
            // If the headquarters were hit here, it would cover the proposed place and the player
            // couldn't see what he is about to build.
            Assert.NotEqual(_city[Headquarters]->Entity, hit);
        }
    }

    [Fact]
    public void Goods_that_find_no_store_ask_for_the_one_that_takes_them()
    {
        const int goldWorks = 1004001, goldTank = 1009001;
        // Unlocking works on types, so 1004001 becomes 10040 and 1009001 becomes 10090.
        foreach (var type in (int[])[goldWorks / 100, goldTank / 100])
            _city.Find<CityBuildingDataManager>().UnlockBuild(type);
        foreach (var item in (int[])[ItemIds.Coin, ItemIds.Steel, ItemIds.Stone])
            _city.Items.Update(new(item, 9000), true);
        // FindRoom gives a place that may be missing; the test relies on there being one and would
        // throw here if the city had no room.
        Assert.True(_city.Build(goldWorks / 100, PlainMayor.FindRoom(_city, SizeOf(goldWorks / 100))!.Value));
        _city.Play(1);
        Return(TimeSpan.FromHours(3));
        // Taking over between the two absences puts the gold works into use, so that the following
        // hour can leave goods to collect.
        _city.TakeOver();
        Return(TimeSpan.FromHours(1));
        _screen.MoveCameraCenter(_city[goldWorks], () => { });
        _city.Play(1);
        Touch(City.Part(Cells(_screen, "MainSecondProductionList").Single(), "GetResources"));
        Assert.Equal("先建造金能罐", _city.TakeTip());

        // The amounts are set and not added, so the tank can be paid for whatever the first
        // building has cost.
        foreach (var item in (int[])[ItemIds.Coin, ItemIds.Steel, ItemIds.Stone])
            _city.Items.Update(new(item, 9000), true);
        Assert.True(_city.Build(goldTank / 100, PlainMayor.FindRoom(_city, SizeOf(goldTank / 100))!.Value));
        // This time nothing is taken over after the absence. The tank is built but still
        // untouched, and that is why the second message asks for a tap instead of for a building.
        Return(TimeSpan.FromHours(3));
        _screen.MoveCameraCenter(_city[goldWorks], () => { });
        _city.Play(1);
        Touch(City.Part(Cells(_screen, "MainSecondProductionList").Single(), "GetResources"));
        Assert.Equal("金能罐建好后要点一下才能用", _city.TakeTip());

        // Coming back replaces the screen's view, so the field is set again here; parts of the
        // earlier view must not be used after a call.
        void Return(TimeSpan away)
        {
            _city.ComeBack(away);
            WaitForScreen(UIDefines.CityMainUI);
            _city.Play(2);
            _screen = Screen<CityMainUIView>(UIDefines.CityMainUI);
        }
    }

    [Fact]
    public void The_sign_of_a_ruin_closes_what_hangs_at_another_building()
    {
        Press(See(_city[Headquarters]), 0);
        _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        _city.Play(0.5f);
        Touch(City.Part(Cells(_screen, "DestroyedBuildList")
            .Find(sign => Record<ShowDestroyedBuildListItemData>(sign).Key == SteelRuin)!, "Click"));
        _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        // The repair window hangs at the ruin now, so the one at the headquarters has to be gone
        // and not merely moved out of sight.
        Assert.False(UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildTipMount));
    }

    /// <summary>Whoever has the same number in the next city may have no place at all.</summary>
    [Fact]
    public void Nothing_hangs_at_a_building_whose_city_is_over()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        // The window is left hanging at the steel works while the city sleeps for an hour. Nothing
        // is asserted afterwards: the test fails if the play that follows throws or if Dispose
        // finds errors.
        _screen.ShowCityBuildTipMountView(_city[SteelWorks], CityBuildTipMoutType.Selected, move: true);
        _city.Sleep(TimeSpan.FromHours(1));
        _city.Play(1);
    }

    [Fact]
    public void A_tap_on_a_ruin_itself_opens_its_repair()
    {
        Press(See(_city[SteelRuin]), 0);
        var info = _city.Opened<CityBuildInfoMountView>(UIDefines.CityBuildInfoMount);
        // The repair and other uses share one window, so the mode in its parameter is checked and
        // not only that it opened.
        Assert.Equal(CityBuildInfoMountMode.Repair, ((CityBuildInfoMountViewData)info.Parameter!).Mode);
    }

    /// <summary>
    /// Each case takes up the store, drags it and ends the move in its own way. Only "confirmed"
    /// may change the ground it occupies; the six others must give back the old place.
    /// </summary>
    [Theory]
    [InlineData("confirmed", true)]
    [InlineData("confirmed over another building", false)]
    [InlineData("cancelled", false)]
    [InlineData("tapped elsewhere", false)]
    [InlineData("finger lost", false)]
    [InlineData("other screen", false)]
    [InlineData("new building", false)]
    public void A_building_that_is_moved_stands_where_it_fits_or_where_it_was(string end, bool isMoved)
    {
        var store = _city[Store];
        var before = _city.Get<TileOccupier>(store).Rect;
        // Holding for a second takes the building up, which shows in a Pointer that isn't null; a
        // short press would only choose it.
        Press(See(store), 1);
        Assert.NotNull(_screen.Pointer);

        var goal = end == "confirmed over another building" ? See(_city[Headquarters]) : See(Field);
        Drag(See(store), goal, isLost: end == "finger lost");
        // Kept in a local because the screen lets go of its pointer when the move ends, while the
        // status of this very one is still checked below.
        var pointer = _screen.SelectionPointer!;
        Assert.Equal(end != "confirmed over another building", pointer.Result);
        // While it is held, the building itself must follow the proposal, also over ground that it
        // can't take.
        Assert.True(float3.Distance(PlaceOf(store), pointer.ResultPos) < 2);
        switch (end)
        {
            case "confirmed" or "confirmed over another building":
                // Confirming is tried over the headquarters too, where Result is false; it must
                // then end the move without changing the occupied ground.
                _screen.SetRect();
                break;
            case "tapped elsewhere":
                // The view comes to rest first.
                _city.Play(0.5f);
                Press(See(Road), 0);
                break;
            case "other screen":
                Press(Middle("Group"), 0);
                break;
            case "new building":
                // Asking for a new building has to end the move that is under way. The reset that
                // follows then withdraws only the new proposal.
                Assert.True(_screen.RequestBuildCard(Institute, goal.X, goal.Y));
                _screen.ResetRect();
                break;
            default:
                // Reached by "cancelled" and "finger lost": losing the finger alone doesn't end
                // the move, so it is cancelled here as well.
                _screen.ResetRect();
                break;
        }
        _city.Play(0.5f);

        Assert.Null(_screen.Pointer);
        Assert.Equal(SelectionPointerStatus.None, pointer.Status);
        var after = _city.Get<TileOccupier>(store).Rect;
        Assert.Equal(isMoved, before.Min != after.Min);
        // The tiles and the visible building are kept apart, so both must agree: the building has
        // to stand in the centre of the rectangle that it occupies.
        Assert.Equal(_city.Main.Map.BoundRect(after).Center, PlaceOf(store));
        Assert.False(_city.Get<ActorStatusComponent>(store).HasStatus(ActorStatusType.Invisibility));

        // Who leaves while he holds it finds it there, too.
        if (end == "other screen")
            return;
        Press(See(store), 1);
        Assert.NotNull(_screen.Pointer);
        // The city dies while the store is in the player's hand. The store is then looked up again
        // by number, as the node from before belongs to the city that has ended.
        _city.Die(TimeSpan.Zero);
        Assert.Equal(after.Min, _city.Get<TileOccupier>(_city[Store]).Rect.Min);
    }

    [Fact]
    public void A_finger_beside_the_building_that_is_moved_moves_the_view()
    {
        Press(See(_city[Store]), 1);
        Drag(See(_city[Store]), See(Field));
        _city.Play(1);
        var (place, before) = (_screen.SelectionPointer!.ResultPos, See(Field));
        // A point 400 pixels left of the store, far enough for the finger not to take hold of it.
        var beside = See(place) - new float2(400, 0);
        Drag(beside, beside + new float2(100, 0));
        // The view follows the finger's 100 pixels roughly and not exactly, so from 50 to 150 are
        // accepted; the proposal must keep its place in the world.
        Assert.InRange(See(Field).X - before.X, 50, 150);
        Assert.Equal(place, _screen.SelectionPointer.ResultPos);
        Assert.NotNull(_screen.Pointer);
    }

    [Fact]
    public void A_dot_shows_that_something_can_be_built()
    {
        Assert.True(Part("BuildRedDot").GameObject.IsActiveInHierarchy);
        // Counting one institute is enough to put the dot out, so at the start it can only have
        // been the institute that lit it.
        _city.Find<CityBuildingDataManager>().AddBuildNum(Institute, 1);
        Assert.False(Part("BuildRedDot").GameObject.IsActiveInHierarchy);
    }

    [Fact]
    public void A_ruin_can_not_be_moved()
    {
        // The same long press that takes up the store must leave a ruin where it is.
        Press(See(_city[SteelRuin]), 1);
        Assert.Null(_screen.Pointer);
    }

    [Fact]
    public void What_is_done_stands_first_among_the_tasks_on_the_screen()
    {
        const int repair = 101, secondLevel = 50000001;
        _city.Find<TaskDataManager>().CompleteTask(repair);
        // The tasks are read again by hand here, but not after the level is passed below; there
        // the screen has to follow by itself.
        _screen.GetTaskInfo();
        Assert.Contains("修复石料场", TextOf("TaskShortTip1"));
        Assert.False(Part("TaskRedDot").GameObject.IsActive);
        _city.Find<LevelDataManger>().PassLevel(secondLevel, []);
        Assert.True(Part("TaskRedDot").GameObject.IsActive);
        // The finished task moves to the first line and pushes the unfinished one, at 0/1, down to
        // the second.
        Assert.Contains("通过1-2  1/1", TextOf("TaskShortTip1"));
        Assert.Contains("修复石料场  0/1", TextOf("TaskShortTip2"));
    }

    [Fact]
    public void A_building_that_is_turned_takes_the_ground_that_it_covers()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        Press(See(_city[SteelWorks]), 1);
        Drag(See(_city[SteelWorks]), See(Field));
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        var places = new float3[4];
        var button = City.Part(tip, "RotateButton");
        _city.Play(0.5f);
        // Remembered before the first turn, so that the button can be shown to stay under the
        // finger however the building changes beneath it.
        var finger = button.Position;
        for (var turn = 0; turn < places.Length; turn++)
        {
            // The place is noted before the touch, so places[0] belongs to the unturned building
            // and places[1] to one turn. Entries two turns apart cover the same ground and must be
            // equal.
            places[turn] = _screen.SelectionPointer!.ResultPos;
            Touch(button);
            _city.Play(0.2f);
            Assert.Equal(finger, button.Position);
        }
        Assert.Equal(places[0], places[2]);
        Assert.Equal(places[1], places[3]);
        // Four touches have brought the building back to its first direction. This fifth one
        // leaves it turned once, which is what Check expects with Right and places[1].
        Touch(City.Part(tip, "RotateButton"));
        _city.Play(0.2f);
        Touch(City.Part(tip, "SetButton"));
        _city.Play(1);
        Check();
        // Who turns it and then thinks better of it finds it as it was.
        Press(See(_city[SteelWorks]), 1);
        _screen.Rotate();
        _city.Play(0.2f);
        _screen.ResetRect();
        _city.Play(1);
        Check();
        _city.ComeBack(TimeSpan.Zero);
        Check();

        // The works is looked up anew at each call, because the last call comes after the city was
        // left and entered again. The rectangle, the direction and the visible place are checked
        // together.
        void Check()
        {
            var works = _city[SteelWorks];
            Assert.Equal(new int2(2, 3), _city.Get<TileOccupier>(works).Rect.Size);
            Assert.Equal(CityBuildingRotation.Right, _city.Get<Rotation>(works).Value);
            Assert.Equal(places[1], PlaceOf(works));
        }
    }

    /// <summary>Nothing else happens in the city that would save it.</summary>
    [Fact]
    public void What_the_player_collects_moves_and_turns_is_saved_without_being_asked()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        _city.PlayUntil(() => CountMade() > 0, 120);
        // What the player owns and what lies in the works add up to what he must own after
        // collecting.
        var steel = _city.Items.GetItemNum(ItemIds.Steel) + CountMade();
        // Saving just before the press sets a known state. If the steel is still his after the
        // city dies, collecting itself must have caused a save.
        Preferences.Current.Save();
        Press(See(_city[SteelWorks]), 0);
        DieAndReturn();
        Assert.Equal(steel, _city.Items.GetItemNum(ItemIds.Steel));
        // An empty works matters as much as the steel: if only the player's side were saved, the
        // same goods could be collected twice.
        Assert.Equal(0, CountMade());

        Press(See(_city[Store]), 1);
        Drag(See(_city[Store]), See(Field));
        // Saved while the store is still only held, so that the new place can only have been kept
        // by the touch on SetButton.
        Preferences.Current.Save();
        Touch(City.Part(_city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount), "SetButton"));
        _city.Play(0.5f);
        var place = PlaceOf(_city[Store]);
        DieAndReturn();
        Assert.Equal(place, PlaceOf(_city[Store]));

        Press(See(_city[Store]), 1);
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        _city.Play(0.5f);
        Preferences.Current.Save();
        Touch(City.Part(tip, "RotateButton"));
        Touch(City.Part(tip, "SetButton"));
        _city.Play(0.5f);
        DieAndReturn();
        // The turn must leave the store where the first part put it; only its direction differs
        // after the return.
        Assert.Equal(place, PlaceOf(_city[Store]));
        Assert.Equal(CityBuildingRotation.Right, _city.Get<Rotation>(_city[Store]).Value);

        int CountMade() => _city.Get<WarehouseEntity>(_city[SteelWorks]).CurrentStorage;

        void DieAndReturn()
        {
            _city.Die(TimeSpan.Zero);
            WaitForScreen(UIDefines.CityMainUI);
            _city.Play(2);
            _screen = Screen<CityMainUIView>(UIDefines.CityMainUI);
        }
    }

    [Fact]
    public void A_tap_chooses_a_building_a_drag_only_moves_the_view_and_the_wheel_brings_it_closer()
    {
        var building = _city[Headquarters];
        var place = See(building);
        // The finger goes down on the building and then moves, which must count as a drag: nothing
        // is chosen, and the view goes along by 200 pixels, give or take 20.
        Drag(place, place + new float2(-200, 0));
        Assert.False(IsChosen());
        Assert.Equal(place.X - 200, See(building).X, 20f);

        Press(See(building), 0);
        _city.Play(0.5f);
        Assert.True(IsChosen());
        Press(See(Road), 0);
        Assert.False(IsChosen());

        // The distance on the screen between two buildings that stand still measures how close the
        // view is. The wheel must widen it by at least 10 pixels and at most to double.
        var apart = float2.Distance(See(building), See(_city[Store]));
        InputQueue.MovePointer(See(Road));
        InputQueue.TurnWheel(new(0, 2));
        _city.Play(0.5f);
        Assert.InRange(float2.Distance(See(building), See(_city[Store])), apart + 10, 2 * apart);

        bool IsChosen() => UIHelper.IsShow(_screen.Context!, UIDefines.CityBuildTipMount);
    }

    [Fact]
    public void What_hangs_at_a_building_covers_no_button_however_low_that_stands()
    {
        // The upper edge of the shop button on the screen; what hangs at a building must stay
        // above this height.
        var buttons = ScreenSpace.ToScreen(Part("Shop"), Part("Shop").Rect.Max).Y;
        // Shifts the view so that the store comes to stand 20 pixels above the button. With the
        // edge at 150 and the store at 400, the shift is 150 + 20 - 400 = -230.
        CameraManager.Instance!.MoveView(new(0, buttons + 20 - See(_city[Store]).Y), rangeLimit: true);
        _city.Play(0.1f);
        Press(See(_city[Store]), 0);
        _city.Play(0.5f);
        var tip = _city.Opened<CityBuildTipMountView>(UIDefines.CityBuildTipMount);
        AssertAbove("Box");

        Touch(City.Part(tip, "EditorButton"));
        _city.Play(0.1f);
        Drag(See(_city[Store]), See(_city[Store]) with { Y = buttons });
        _city.Play(0.5f);
        AssertAbove("SetButton");
        // Also while the player looks for another place.
        Drag(See(Road), See(Road) with { Y = buttons });
        AssertAbove("SetButton");

        // Measures the lower edge of the part, so it must clear the buttons as a whole, and keeps
        // that edge within the height of the display.
        void AssertAbove(string key)
        {
            var part = City.Part(tip, key);
            Assert.InRange(ScreenSpace.ToScreen(part, part.Rect.Min).Y, buttons, Engine.Drawing.Display.Height);
        }
    }

    [Fact]
    public void What_was_made_and_found_comes_to_the_player_once()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.PlayUntil(() => _city.Get<ConstructionState>(_city[SteelRuin]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        Press(See(_city[SteelRuin]), 0);
        _city.PlayUntil(() => _city.Buildings.Contains(SteelWorks), 5);
        _city.PlayUntil(() => _city.Get<WarehouseEntity>(_city[SteelWorks]).CurrentStorage >= 8, 120);

        var (steel, made) = (_city.Items.GetItemNum(ItemIds.Steel), _city.Get<WarehouseEntity>(_city[SteelWorks]).CurrentStorage);
        Press(See(_city[SteelWorks]), 0);
        // The second press finds the works emptied by the first and must add nothing, so the sum
        // below counts what was made only once.
        Press(See(_city[SteelWorks]), 0);
        Assert.Equal(steel + made, _city.Items.GetItemNum(ItemIds.Steel));
        Assert.Equal($"{steel + made}/1500", TextOf("SteelProducts"));
        // No building has room for gold energy yet.
        _city.Give(ItemIds.GoldEnergy, 60);
        _city.Play(0.1f);
        Assert.Equal("60", TextOf("GoldEnergy"));
        City.WaitFor("the flight of the goods", IsFlying);
        // The first flight has to end before the heap is searched; otherwise the later check that
        // nothing flies would see this one.
        City.WaitFor("its end", () => !IsFlying());

        // Also what no warehouse has room for.
        _city.Give(ItemIds.Steel, 1500);
        _city.Give(ItemIds.Stone, 1500);
        var owned = CountItems();
        var heaps = _city.Buildings.Count(kind => kind == Heap);
        var heap = _city[Heap];
        _city.Main.SearchDebrisPiles(heap);
        // Nothing flies over the shop.
        UIHelper.Show(_screen.Context!, UIDefines.ShopPanel);
        City.WaitForScreen(UIDefines.ShopPanel);
        _city.PlayUntil(() => City.Shows(UIDefines.CombatTipInfoPanel), 120);
        Assert.False(IsFlying());
        _city.Play(1);
        Assert.Equal(heaps - 1, _city.Buildings.Count(kind => kind == Heap));
        // The total over the items is compared, so it makes no difference which goods the heap
        // holds, only that they reach the player.
        Assert.True(CountItems() > owned);
        Assert.StartsWith("清理时找到", _city.TakeTip());

        bool IsFlying() => UIHelper.IsShow(_screen.Context!, UIDefines.CommonFlyEffectListUI);

        int CountItems() => _city.Items.Controller.Datas.AsSpan().ToArray().Sum(item => item.Num);
    }

    [Fact]
    public void Warehouses_are_called_full_when_none_has_room()
    {
        _city.Find<CityBuildingDataManager>().UnlockBuild(Store / 100);
        _city.Give(ItemIds.Steel, 900);
        _city.Give(ItemIds.Stone, 900);
        Assert.True(_city.Build(Store / 100, PlainMayor.FindRoom(_city, SizeOf(Store / 100))!.Value));
        _city.Play(1);
        _city.Finish();
        // Gives just what is missing to 2000: with 900 in hand it would be 1100. That leaves room
        // in one of the two stores, so no sign may appear yet.
        _city.Give(ItemIds.Steel, 2000 - _city.Items.GetItemNum(ItemIds.Steel));
        _city.Play(1);
        Assert.DoesNotContain(Cells(_screen, "ShowWarehoustipList"), IsShown);
        _city.Give(ItemIds.Steel, 1600);
        _city.Play(1);
        // With 3600 steel neither store has room, and each of the two must carry its sign.
        Assert.Equal(2, Cells(_screen, "ShowWarehoustipList").Count(IsShown));

        static bool IsShown(UiListitem sign) => City.Part(sign, "Panel").GameObject.IsActiveInHierarchy;
    }

    [Fact]
    public void Whoever_collects_goods_or_taps_a_heap_that_is_searched_has_chosen_nothing_any_more()
    {
        Assert.True(_city.Repair(SteelRuin));
        _city.Finish();
        _city.Play(61);
        Assert.True(_city.Main.SearchDebrisPiles(_city[Heap]).IsDone);
        foreach (var building in (int[])[SteelWorks, Heap])
        {
            // The store is chosen again in each round, so that both taps have a choice to clear;
            // the check before the press makes sure of it.
            _screen.LookAt(_city[Store]);
            _city.Play(1);
            Assert.NotEqual(-1, _screen.CurrentSelectIndex);
            Press(See(_city[building]), 0);
            Assert.Equal(-1, _screen.CurrentSelectIndex);
        }
        Assert.True(_city.Items.GetItemNum(ItemIds.Steel) > 0);
    }

    [Fact]
    public void The_time_of_a_study_leaves_the_neighbour_his_star()
    {
        const int firstStudy = 1001, thirdHouse = 1008;
        _city.Find<TechnologyDataManager>().PassTechnology(thirdHouse);
        foreach (var item in (int[])[ItemIds.Coin, ItemIds.Steel, ItemIds.Stone])
            _city.Items.Update(new(item, 9000), true);
        // Fixed tiles instead of FindRoom: the institute at (12, 6) and the house at (11, 7) must
        // be close neighbours, or the timer of the one couldn't come near the badge of the other.
        Assert.True(_city.Build(Institute, new(12, 6)));
        _city.Play(1);
        _city.Finish();
        Assert.True(_city.Build(House, new(11, 7)));
        Assert.True(_city.Study(firstStudy));
        _city.Play(1);
        var site = _city[House * 100];
        _city.PlayUntil(() => _city.Get<ConstructionState>(site).StateType == ConstructionStateType.ToBeConfirmed, 60);
        // Height 0 means the middle of the badge. It must lie outside the timer's panel, so that a
        // tap on it reaches the house.
        Assert.False(ScreenSpace.Contains(City.Part(Cells(_screen, "ShowTimerList").Single(), "Panel"), Badge(site, 0)));
    }

    /// <summary>A frame may last longer than what is left of the work.</summary>
    [Fact]
    public void The_list_of_workers_stays_open_while_their_work_ends()
    {
        _city.Items.Update(new(ItemIds.BoostTime, 10_000), true);
        Assert.True(_city.Repair(SteelRuin));
        Touch(Part("WorkerStateClick"));
        _city.Play(1);
        // How long he will need is told while he is still on his way.
        Assert.All((string[])["ReadyTip", "Coming"],
            text => Assert.True(City.Part(Cells(_screen, "ShowTimeList").Single(), text).GameObject.IsActiveInHierarchy));
        _city.Main.SwitchBoost();
        // Boost is switched on before the worker arrives, and the test goes on only when the timer
        // of the work has started to run.
        _city.PlayUntil(() => _city.Get<ConstructionTimer>(_city[SteelRuin]).Start, 60);
        _city.World.PlaySpeed = _city.Main.AddSpeed;
        City.Wait(60 * 2);
        // The list tells the same as the sign over the building, also when the city doesn't keep up with the clock.
        _city.Stall(5);
        // Both times are read right after the stall, without playing on between them, as a running
        // timer would make them differ by itself.
        Assert.Equal(Read("ShowTimeList", "ReadyTip"), Read("CityWorkerStateList", "Timer"));
        City.Wait(60 * 20);
        Assert.Equal(ConstructionStateType.ToBeConfirmed, _city.Get<ConstructionState>(_city[SteelRuin]).StateType);
        Assert.Equal("2/2", TextOf("WorkerNum"));

        // Keeps only the text before the first '<', so markup that follows the time in one of the
        // lists doesn't count as a difference.
        string Read(string list, string time) => City.Text(City.Part(Cells(_screen, list).Single(), time)).Split('<')[0];
    }

    /// <summary>Whoever holds the button uses one battery after the other, faster and faster.</summary>
    [Theory]
    [InlineData(0.1f, 1)]
    [InlineData(1.5f, 3)]
    public void Batteries_are_used_by_the_tap_or_as_long_as_they_are_held(float seconds, int used)
    {
        _city.Items.Update(new(ItemIds.Battery, 9), true);
        // 0.1 seconds count as a tap and use one battery, leaving 8; 1.5 seconds use three and
        // leave 6.
        Press(Middle("BoostEvent"), seconds);
        _city.Play(1);
        Assert.Equal(9 - used, _city.Items.GetItemNum(ItemIds.Battery));
        Assert.Equal($"{9 - used}", TextOf("BoostEnergyNum"));
        // Each lasts for a minute, in which the city does three times as much.
        Assert.Equal(used * 60 * 3 * 30, _city.Items.GetItemNum(ItemIds.BoostTime));
    }

    [Fact]
    public void A_battery_that_does_not_fit_is_kept_and_the_boost_ends_with_its_time()
    {
        _city.Items.Update(new(ItemIds.Battery, 1), true);
        // One battery is worth 60 * 3 * 30 = 5400. On top of 160,000 that would make 165,400,
        // which is refused as a whole: neither the battery nor the time may change.
        _city.Items.Update(new(ItemIds.BoostTime, 160_000), true);
        Press(Middle("BoostEvent"), 0.1f);
        Assert.Equal("加速时间已满", _city.TakeTip());
        Assert.Equal(1, _city.Items.GetItemNum(ItemIds.Battery));
        Assert.Equal(160_000, _city.Items.GetItemNum(ItemIds.BoostTime));

        _city.Items.Update(new(ItemIds.BoostTime, 90), true);
        _city.Main.SwitchBoost();
        Assert.Equal(3, _city.World.PlaySpeed);
        // Long enough for the 90 that are left to run out; the boost must then switch itself off
        // and the city return to speed 1.
        City.Wait(120);
        Assert.False(_city.Main.IsStartBoost);
        Assert.Equal(1f, _city.World.PlaySpeed);
        Press(Middle("BoostBtn"), 0.1f);
        Assert.Equal("先点电池：一节换一分钟，全城三倍速度", _city.TakeTip());
    }

    [Fact]
    public void A_frame_of_the_screen_leaves_no_garbage()
    {
        _city.Items.Update(new(ItemIds.BoostTime, 10_000), true);
        _city.Main.SwitchBoost();
        // Five seconds are played first, so that what the screen allocates only once is done
        // before the measured part begins.
        _city.Play(5);
        // Only the screen's own two steps are called, a hundred times and with the boost running,
        // so what the rest of the city allocates doesn't blur the result.
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                _screen.Update();
                _screen.LateUpdate();
            }
        });
    }

    [Fact]
    public void What_the_player_has_is_shown_as_soon_as_it_changes()
    {
        var boost = TextOf("BoostTip");
        _city.Find<PlayerCityDataManager>().PlayerName = "新名";
        // The first 40 of the 50 bring level 2, and the remaining 10 stand against the 120 for the
        // next, hence "10/120".
        _city.Items.AddItem(ItemIds.PlayerExperience, 50, true);
        // Steel is set exactly to its limit, so the red colour must already appear when the store
        // is full and not only beyond that.
        _city.Items.Update(new(ItemIds.Steel, _city.Items.GetMax(ItemIds.Steel)), true);
        _city.Items.Update(new(ItemIds.BoostTime, 5400), true);
        _city.Play(0.1f);
        Assert.Equal(["新名", "2", "10/120"], Array.ConvertAll(["PlayerName", "CharacterLevel", "ExpNumText"], TextOf));
        Assert.StartsWith("<color=red>", TextOf("SteelProducts"));
        Assert.NotEqual(boost, TextOf("BoostTip"));
    }

    [Fact]
    public void The_view_stops_under_a_finger_and_comes_back_from_too_far_away()
    {
        _screen.MoveCameraCenter(_city[SteelRuin], () => { });
        // Short enough for the camera to be still on its way when the finger comes down.
        _city.Play(0.05f);
        InputQueue.PutFinger(1, See(Road));
        _city.Play(0.05f);
        var stopped = See(_city[Store]);
        _city.Play(0.3f);
        // Compared without tolerance: a view that is held must not drift at all.
        Assert.Equal(stopped, See(_city[Store]));

        var usual = Distance();
        var road = See(Road);
        InputQueue.PutFinger(2, road + new float2(400, 0));
        for (var i = 0; i <= 10; i++)
        {
            // The second finger closes in on the first from 400 to 100 pixels in steps of 30,
            // which takes the view further away.
            InputQueue.MoveFinger(2, road + new float2(400 - 30 * i, 0));
            _city.Play(0.04f);
        }
        Assert.True(Distance() < usual * 0.95f);
        InputQueue.LiftFinger(2);
        InputQueue.LiftFinger(1);
        _city.Play(2);
        // With both fingers lifted the view must return by itself to within two percent of its
        // usual distance.
        Assert.Equal(usual, Distance(), usual * 0.02f);

        float Distance() => float2.Distance(See(_city[Headquarters]), See(_city[Store]));
    }

    [Fact]
    public void A_building_that_was_taken_by_its_roof_stays_in_the_players_hand()
    {
        var body = CityMainSystem.Instance!.World.GetEcsSystem<ActorBodySystem>()!.FindBody(_city[Headquarters]->Entity.Index)!;
        // Presses at 70 percent of the way from the foot to the top of the building. That point
        // lies well above the ground it stands on, so taking hold must go by the body and not by
        // the tiles below the finger.
        Press(See(float3.Lerp(PlaceOf(_city[Headquarters]), body.GetDummy(DummyId.TOP)!.Position, 0.7f)), 1);
        _city.Play(0.3f);
        Assert.NotNull(_screen.Pointer);
    }

    /// <summary>
    /// Gets the record behind a list entry by the entry's index in the list's data; the cast throws
    /// if the list holds another type.
    /// </summary>
    private static T Record<T>(UiListitem item) => (T)item.Context!.Datacontext![item.Index]!;

    /// <summary>
    /// Reads the place from the entity's translation at the moment of the call, so it also follows
    /// a building that is being moved.
    /// </summary>
    private static float3 PlaceOf(EntityNode* node) => CityMainSystem.Instance!.EntitySystem.Accessor.GetTranslation(node)->Value;

    private static float2 See(EntityNode* node) => See(PlaceOf(node));

    /// <summary>The badge over a building that is finished: its upper rim, or another height above its middle.</summary>
    private static float2 Badge(EntityNode* node, float height = 0.4f)
    {
        var effect = AssetCatalog.Current.Load<Effect>("effect/finished");
        // The load may still be running, so it is completed before the result is read below.
        effect.WaitForCompletion();
        var disc = effect.Result!.Layers[0];
        var body = CityMainSystem.Instance!.World.GetEcsSystem<ActorBodySystem>()!.FindBody(node->Entity.Index)!;
        // Goes up along the camera's own upward direction, so the point moves straight up on the
        // screen however the camera is tilted. A disc of size 2 at height 0.4 gives 0.8 above its
        // middle.
        return See(body.GetDummy(DummyId.TOP)!.Position + disc.At + CameraManager.Instance!.Camera.Transform.Up * (disc.Size[0] * height));
    }

    /// <summary>
    /// The result holds only for the present view; after the camera has moved, the point must be
    /// computed again.
    /// </summary>
    private static float2 See(float3 place)
    {
        var pixel = CameraManager.Instance!.Camera.WorldToScreen(place);
        return new(pixel.X, pixel.Y);
    }

    private RectTransform Part(string key) => City.Part(_screen, key);

    private float2 Middle(string key) => ScreenSpace.ToScreen(Part(key), Part(key).Rect.Center);

    private string TextOf(string key) => Text(Part(key));

    /// <summary>
    /// Even with zero seconds the finger stays down for 0.05, so that the city plays while it is
    /// there; the same time after lifting lets the release take effect. Finger 1 must be free when
    /// this is called.
    /// </summary>
    private void Press(float2 place, float seconds)
    {
        InputQueue.PutFinger(1, place);
        _city.Play(MathF.Max(seconds, 0.05f));
        InputQueue.LiftFinger(1);
        _city.Play(0.05f);
    }

    private void Drag(float2 from, float2 to, bool isLost = false)
    {
        InputQueue.PutFinger(1, from);
        // Eleven positions, the first at the start and the last exactly at the goal: from 100 to
        // 300 that is 100, 120 and so on to 300. Time passes after each, so the screen sees a
        // movement and not a jump.
        for (var step = 0; step <= 10; step++)
        {
            InputQueue.MoveFinger(1, from + (to - from) * step / 10);
            _city.Play(0.04f);
        }
        // A lost finger ends the touch without the player having lifted it, which the screen may
        // treat differently from a release.
        if (isLost)
            InputQueue.LoseFinger(1);
        else
            InputQueue.LiftFinger(1);
        _city.Play(0.1f);
    }
}
