/*
 * Plays a whole city as a player would and checks what comes of it. A test makes a City, gives it
 * goods, orders work through Build, Upgrade, Repair or city.Main, and lets time pass: Play and
 * PlayUntil while the city runs, ComeBack or Die for an end and a new start. Both ends are joined
 * by the texts in Preferences.Current, which some tests spoil in the action handed to ComeBack,
 * before the next start reads them. Finished work waits as ToBeConfirmed until TakeOver or
 * BuildConstructionOver accepts it. Most tests end by demanding that no errors were reported.
 */
using Engine.Entities;
using Engine.Machine;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

/// <summary>
/// The class is unsafe because buildings and workers are handled as raw EntityNode pointers. A
/// pointer belongs to the run it came from, so after ComeBack or Die the tests ask for buildings
/// and managers again instead of keeping the old ones.
/// </summary>
public sealed unsafe class CityTests
{
    /// <summary>
    /// The ids of items are also part of their keys in the save: the steel is kept under
    /// mayor_L_ItemInfos30003.
    /// </summary>
    private const int Coin = 4001, Steel = 30003, Stone = 30004, BoostTime = 30014, Experience = 30015;
    /// <summary>
    /// An id is the type followed by two digits for the level: 1001001 is type 10010 at level 1,
    /// and 1001002 the same works one level higher. Level 99 is the ruin, so repairing 1001099
    /// gives 1001001, and level 0 is a new building that isn't finished, such as House - 1.
    /// </summary>
    private const int SteelRuin = 1001099, StoneRuin = 1002099, SteelWorks = 1001001, SteelStore = 1005001, StoneStore = 1006001;
    private const int Headquarters = 1007001, House = 1008001, Institute = 1014001, Heap = 1013101;

    /// <summary>What the player studies for his third house.</summary>
    private const int ThirdHouse = 1008;

    /// <summary>The heart, two houses, two stores, three ruins and nine heaps.</summary>
    private const int AtFirst = 17;

    /// <summary>
    /// Ruins are the only work that costs nothing, but each still takes a worker, so two repairs
    /// use up both and the third order has to fail.
    /// </summary>
    [Fact]
    public void A_new_city_has_ruins_and_two_workers_who_repair_them_for_nothing()
    {
        using var city = new City();
        Assert.Equal(AtFirst, city.Buildings.Count);
        Assert.Equal(3, city.Main.DestroyedBuildsCount);
        Assert.Equal(2, city.Workers);
        // The city has nothing to pay with yet. Other tests place the same building on the same
        // tile once they have given steel, stone and coins.
        Assert.False(city.Build(BuildingIds.TypeOf(Institute), new(19, 13)));

        // Taken before the repair, because the ruin gives way to another building. The works must
        // stand in exactly this rectangle afterwards.
        var place = city.Get<TileOccupier>(city[SteelRuin]).Rect;
        Assert.True(city.Repair(SteelRuin));
        Assert.True(city.Repair(StoneRuin));
        // The count falls when a repair begins, not when it ends: 3 - 2 = 1 while both ruins are
        // still being worked on.
        Assert.Equal(1, city.Main.DestroyedBuildsCount);
        // Both workers are busy, and nothing is taken for it.
        city.Give(Stone, 500);
        Assert.False(city.Repair(1003099));
        Assert.False(city.Upgrade(SteelStore));
        Assert.Equal(500, city.Items.GetItemNum(Stone));

        city.Finish();
        Assert.Equal(AtFirst, city.Buildings.Count);
        // Each repaired ruin brings 10 experience.
        Assert.Equal(10 + 10, city.Items.GetItemNum(Experience));
        Assert.Equal($"{place}", $"{city.Get<TileOccupier>(city[SteelWorks]).Rect}");
        Assert.True(city.Repair(1003099));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void Works_fill_their_own_store_and_the_warehouses_take_what_they_have_room_for()
    {
        using var city = new City();
        Repair(city);
        // The works make 8 in a minute. The extra second makes sure that the first minute is over,
        // and the second call of Collect finds nothing new.
        city.Play(61);
        Assert.Equal(8, city.Collect());
        Assert.Equal(0, city.Collect());

        city.ComeBack(TimeSpan.FromHours(3));
        var waiting = city.Get<WarehouseEntity>(city[SteelWorks]).CurrentStorage;
        // Three hours are 180 minutes of 8 each, so 1440. One more portion is allowed, because
        // part of a minute had already passed before the city was left.
        Assert.InRange(waiting, 180 * 8, 181 * 8);
        var before = city.Items.GetItemNum(Steel);
        // Leaves room for exactly 100, as the only steel store holds 1500. Collect then moves
        // those 100, and the rest has to stay in the works.
        city.Give(Steel, 1400 - before);
        Assert.Equal(100, city.Collect());
        Assert.Equal(1500, city.Items.GetItemNum(Steel));
        Assert.Equal(1500, city.Get<WarehouseEntity>(city[SteelStore]).CurrentStorage);
        Assert.Equal(waiting - 100, city.Get<WarehouseEntity>(city[SteelWorks]).CurrentStorage);
        Assert.True(city.Main.IsWareHouseFull(Steel));
        // Whoever takes items, there is room for others then.
        city.Items.RemoveItem(Steel, 1);
        Assert.False(city.Main.IsWareHouseFull(Steel));
        Assert.Equal(1, city.Collect());

        // Rewards are never lost for want of room, and can be spent at once, however they came.
        city.Items.AddItem(Steel, 100, true);
        city.Give(Steel, 200);
        // There are 1500 + 100 + 200 = 1800 now, more than the store holds. Spending 1700 of them
        // only succeeds if the surplus counts as well, and 100 remain.
        Assert.True(city.Main.UseCityResources([new(Steel, 1700)], 1));
        Assert.Equal(100, city.Items.GetItemNum(Steel));
        Assert.Equal(100, city.Get<WarehouseEntity>(city[SteelStore]).CurrentStorage);
        // What was won or spent while the city didn't run lies in them too.
        foreach (var won in (int[])[400, -450, 2000])
        {
            // Starting from 100, the rounds give 500, 50 and 2050. In the last one the store shows
            // 1500 while the player still owns all 2050, so the number of items leads and the
            // store follows it.
            var steel = city.Items.GetItemNum(Steel) + won;
            city.ComeBack(TimeSpan.Zero, () => Preferences.Current.SetString($"mayor_L_ItemInfos{Steel}", $"{new ItemInfo(Steel, steel)}"));
            Assert.Equal(steel, city.Items.GetItemNum(Steel));
            Assert.Equal(Math.Min(steel, 1500), city.Get<WarehouseEntity>(city[SteelStore]).CurrentStorage);
        }
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void Works_rise_also_while_nobody_looks_keep_their_goods_and_pay_once()
    {
        using var city = City.WithOneWorker();
        Repair(city);
        city.Give(Steel, 500);
        city.Give(Stone, 500);
        // Leaves 8 finished goods in the works on purpose. Nobody collects them, so they must turn
        // up in the better works at the end.
        city.Play(61);
        Assert.True(city.Upgrade(SteelWorks));
        city.ComeBack(TimeSpan.FromSeconds(10));
        // Timers count frames, 30 to a second, so after ten seconds away the timer has to stand
        // between ten and twenty seconds.
        Assert.InRange(city.Get<ConstructionTimer>(city[SteelWorks]).Timer, 10 * 30, 20 * 30);
        // FindRobotEntityNode looks for the free worker nearest to a position and gives null when
        // there is none. Here the only worker is still building, also after the return.
        Assert.Equal((nint)0, (nint)city.Main.FindRobotEntityNode(default));

        city.ComeBack(TimeSpan.FromHours(1));
        city.Play(1);
        Assert.NotEqual((nint)0, (nint)city.Main.FindRobotEntityNode(default));
        // The building is confirmed twice before a frame has passed, as by a double tap. The
        // experience below shows that it counted once: 10 for the repair and 15 for the upgrade.
        city.Main.BuildConstructionOver(city[SteelWorks]);
        city.Main.BuildConstructionOver(city[SteelWorks]);
        city.Play(1);
        // The same 8 as before: they moved to the building of the next level, and the hour away
        // added none while the works waited to be confirmed.
        Assert.Equal(8, city.Get<WarehouseEntity>(city[SteelWorks + 1]).CurrentStorage);
        Assert.Equal(10 + 15, city.Items.GetItemNum(Experience));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void Studies_let_the_headquarters_rise_and_bring_a_third_house_and_with_it_a_third_worker()
    {
        const int firstStudy = 1001, secondWorks = 1002, threeHouses = 205;
        using var city = new City();
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Give(Coin, 2000);
        Complete(city, Institute, new(19, 13));
        // Goods and workers are there, so it is the missing study that holds the headquarters
        // back. The same order succeeds once the study has been taken over.
        Assert.False(city.Upgrade(Headquarters));

        Assert.True(city.Study(firstStudy));
        Assert.False(city.Study(secondWorks));
        // The study has to go on across the break: 4 seconds in the city, 3 away and 4 again make
        // 11, and neither stretch alone is meant to be enough.
        city.Play(4);
        city.ComeBack(TimeSpan.FromSeconds(3));
        city.Play(4);
        Assert.True(city.Find<TechnologyDataManager>().GetTechnologyPassInfo(firstStudy));
        // Hands over the finished study. With setNormal the institute is put back to normal by the
        // same call, so the second one finds nothing and answers -1.
        Assert.Equal(firstStudy, city.Main.CheckTechnologyTree(city[Institute], setNormal: true));
        Assert.Equal(-1, city.Main.CheckTechnologyTree(city[Institute], setNormal: true));
        Assert.True(city.Upgrade(Headquarters));

        // The third house is refused until its study is passed. The order after that is the same
        // one, with the same goods.
        Assert.False(city.Build(BuildingIds.TypeOf(House), new(3, 13)));
        city.Find<TechnologyDataManager>().PassTechnology(ThirdHouse);
        Complete(city, House, new(3, 13));
        Assert.Equal(3, city.Workers);
        city.ComeBack(TimeSpan.FromMinutes(1));
        Assert.Equal(3, city.Workers);
        // The institute and the third house have been added.
        Assert.Equal(AtFirst + 2, city.Buildings.Count);
        // The nearest one goes.
        foreach (var robot in city.Main.Robots.AsSpan())
        {
            if (robot.Type != RobotType.Robot)
                continue;
            // Asked from the very place where a worker stands, the search must return that worker,
            // because nobody can be nearer than at distance zero.
            var nearest = city.Main.FindRobotEntityNode(city.World.EntityManager.Get<Translation>(robot.Entity).Value);
            Assert.Equal(robot.Entity, nearest->Entity);
        }
        city.Find<TaskDataManager>().CheckDone(threeHouses);
        Assert.True(city.Find<TaskDataManager>()[threeHouses]!.IsDone);
        Assert.Empty(city.Errors);
    }

    /// <summary>Older cities began with one house, and the second one needed a study.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Everybody_may_have_two_houses_at_once_and_five_in_the_end(bool isOld)
    {
        using var city = isOld ? City.WithOneWorker() : new City();
        BuildHouses();
        Assert.Equal(2, city.Workers);
        // With all studies passed nothing but the final limit of five houses is left to stop the
        // building below.
        foreach (var study in city.Find<TechnologyTreeDBModelGen>().Values)
            city.Find<TechnologyDataManager>().PassTechnology(study.Id);
        BuildHouses();
        Assert.Equal(5, city.Workers);
        Assert.Empty(city.Errors);

        void BuildHouses()
        {
            const int type = (int)BuildTypeId.WorkerHouse;
            // Every round sets down one house, and the loop ends only when Build refuses. The hour
            // away finishes the house of the round before, TakeOver confirms it and so frees the
            // worker, and the new goods rule out that money is the reason for the refusal. In a
            // new city the first call builds nothing, as two houses stand already.
            do
            {
                city.ComeBack(TimeSpan.FromHours(1));
                city.TakeOver();
                foreach (var item in (int[])[Steel, Stone, Coin])
                    city.Give(item, 1000);
            }
            while (city.Build(type, PlainMayor.FindRoom(city, City.SizeOf(type))!.Value));
        }
    }

    [Fact]
    public void Studies_bring_one_house_each_also_where_older_cities_have_counted_all_of_theirs()
    {
        const int type = (int)BuildTypeId.WorkerHouse;
        using var city = new City();
        // The record says that 2 of 2 houses are built, so no further one may be placed until a
        // study raises the limit.
        Load(2);
        Assert.False(city.Find<CityBuildingDataManager>().CheckLimit(type).IsDone);
        Study();
        Assert.True(city.Find<CityBuildingDataManager>().CheckLimit(type).IsDone);
        // Now the record is unreadable. The limit must be found again from the study, which has a
        // record of its own.
        city.ComeBack(TimeSpan.Zero, () => Preferences.Current.SetString($"mayor_CityBuildingData_{type}", "damaged"));
        Assert.True(city.Find<CityBuildingDataManager>().CheckLimit(type).IsDone);

        city.Grow();
        Load(5, "damaged");
        Study();
        // The count leaves out one house: a new city has two of them and a BuildNum of 1. Five
        // houses are therefore 4 of 4, and the 5 of 5 from the older record must neither stay nor
        // grow to 6 with the repeated study.
        Assert.True(city.Find<CityBuildingDataManager>()[type] is { BuildNum: 4, CurBuildLimit: 4 });

        void Study() => city.Find<TechnologyDataManager>().PassTechnology(ThirdHouse);

        // Writes the record between two runs, with the same number as count and as limit. The
        // record of the study is only replaced if a text is given; a damaged one makes the study
        // count as not passed, so that Study can pass it again.
        void Load(int houses, string? study = null) => city.ComeBack(TimeSpan.Zero, () =>
        {
            Preferences.Current.SetString($"mayor_CityBuildingData_{type}", $"{type}|True|{houses}|{houses}|Function|1");
            if (study != null)
                Preferences.Current.SetString($"mayor_L_TechnologyInfos{ThirdHouse}", study);
        });
    }

    [Fact]
    public void A_free_worker_neither_joins_another_one_nor_exceeds_what_was_studied()
    {
        using var city = new City();
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Give(Coin, 1000);
        Assert.True(city.Upgrade(SteelStore));
        // Read after the upgrade has been paid for. The refused orders that follow must leave both
        // numbers as they are.
        var (steel, stone) = (city.Items.GetItemNum(Steel), city.Items.GetItemNum(Stone));

        // One worker is still free, so this and the next two refusals have other reasons: the
        // store is already being worked on, no third house has been studied, and the stone store
        // is at the highest level allowed to it.
        Assert.False(city.Upgrade(SteelStore));
        Assert.False(city.Build(BuildingIds.TypeOf(House), new(19, 13)));
        city.Find<CityBuildingDataManager>().SetBuildLevelLimit(BuildingIds.TypeOf(StoneStore), 1);
        Assert.False(city.Upgrade(StoneStore));
        Assert.Equal((steel, stone), (city.Items.GetItemNum(Steel), city.Items.GetItemNum(Stone)));
        // Confirms that a worker was free all the time, without which the refusals above would
        // prove nothing.
        Assert.NotEqual((nint)0, (nint)city.Main.FindRobotEntityNode(default));
        city.ComeBack(TimeSpan.FromHours(1));
        city.Finish();
        Assert.True(city.Main.SearchDebrisPiles(city[Heap]).IsDone);
        // The second worker is free, but a heap takes only one.
        Assert.False(city.Main.SearchDebrisPiles(city[Heap]).IsDone);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void The_only_worker_is_busy_as_soon_as_a_new_building_is_set_down()
    {
        using var city = City.WithOneWorker();
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Give(Coin, 1000);
        Assert.True(city.Build(BuildingIds.TypeOf(Institute), new(19, 13)));
        // Not a single frame has passed since the order. The worker must be reserved by Build
        // itself, not only when he sets off, or one worker could be given two tasks.
        Assert.False(city.Main.SearchDebrisPiles(city[Heap]).IsDone);
        city.PlayUntil(() => city.WorkerState == CityWorkState.Working, 5);
        city.Finish();
        Assert.True(city.Main.SearchDebrisPiles(city[Heap]).IsDone);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void Tasks_and_the_level_follow_what_the_player_does_and_pay_once()
    {
        using var city = new City();
        var tasks = city.Find<TaskDataManager>();
        Assert.True(tasks[101]!.Unlock);
        Assert.False(tasks[101]!.IsDone);
        Assert.Equal(1, tasks[101]!.Target);
        // Task 101 asks for one repaired building. Doing it makes the task done, but only
        // CompleteTask pays its 200 coins and unlocks task 102.
        Repair(city);
        Assert.True(tasks[101]!.IsDone);
        Assert.False(tasks[102]!.Unlock);
        Assert.True(tasks.CompleteTask(101));
        Assert.False(tasks.CompleteTask(101));
        Assert.Equal(200, city.Items.GetItemNum(Coin));
        Assert.True(tasks[102]!.Unlock);
        Assert.False(tasks[102]!.IsDone);

        // All that the player does counts at once.
        int[] opened = [105, 401, 511, 601];
        // These would open only after others. They are unlocked by hand so that their counts can
        // be read without playing through all the tasks before them.
        foreach (var task in opened)
            tasks[task]!.Unlock = true;
        city.Find<TechnologyDataManager>().PassTechnology(1001);
        city.Find<CardDataManager>().UnlockHeroAll();
        city.Find<LevelDataManger>().PassLevel(LevelDataManger.FirstLevel + 1, []);
        // With the 10 for the works, 200 are enough for two levels, and 50 of the 220 for the third.
        city.Items.AddItem(Experience, 200, true);
        city.Play(0.5f);
        // The city has opened with the first victory.
        Assert.Equal([1, 6, 2, 3], opened.Select(task => tasks[task]!.Current));
        city.ComeBack(TimeSpan.Zero);
        // 210 experience less the 160 for two levels leaves 50. The levels paid 350 and 500 coins
        // on top of the 200 from the task, and coming back must not pay any of it again.
        Assert.Equal(3, city.Find<PlayerCityDataManager>().PlayerLevel);
        Assert.Equal(50, city.Items.GetItemNum(Experience));
        Assert.Equal(200 + 350 + 500, city.Items.GetItemNum(Coin));
        Assert.Equal("101|True|True", $"{city.Find<TaskDataManager>()[101]}");
        // The program has ended before the level could rise.
        city.ComeBack(TimeSpan.Zero,
            () => Preferences.Current.SetString($"mayor_L_ItemInfos{Experience}", $"{new ItemInfo(Experience, 230)}"));
        // The save holds level 3 and 230 experience. The next level costs 220, so the start itself
        // has to raise the player to level 4 and keep 10.
        Assert.Equal((4, 10), (city.Find<PlayerCityDataManager>().PlayerLevel, city.Items.GetItemNum(Experience)));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_killed_program_forgets_nothing_that_the_player_has_reached()
    {
        const int secondWorks = 1002, betterWorks = 1011;
        using var city = new City();
        var technologies = city.Find<TechnologyDataManager>();
        technologies.PassTechnology(ThirdHouse);
        technologies.PassTechnology(betterWorks);
        technologies.StartStudyTechnology(secondWorks);
        Assert.True(city.Find<TaskDataManager>().CompleteTask(101));
        city.Find<PlayerCityDataManager>().PlayerName = "新名";
        city.Find<PlayerCityDataManager>().PlayerIntroduce = "守灯人";
        // Nothing here has asked for a save, so each change has to have been written by the
        // manager that made it.
        city.Die(TimeSpan.Zero);
        var buildings = city.Find<CityBuildingDataManager>();
        // One house isn't counted, so a limit of 2 means three houses. The next line shows the
        // effect of the other study, which allows works up to level 5.
        Assert.Equal(2, buildings[BuildingIds.TypeOf(House)]!.CurBuildLimit);
        Assert.Equal(5, buildings.GetBuildLevelLimit(BuildingIds.TypeOf(SteelWorks)));
        Assert.Equal(secondWorks, city.Find<TechnologyDataManager>().NowTechnologyID);
        // Once paid, the task stays paid after the new start. Otherwise killing the program would
        // be a way to collect it again.
        Assert.False(city.Find<TaskDataManager>().CompleteTask(101));
        Assert.Equal("新名", city.Find<PlayerCityDataManager>().PlayerName);
        Assert.Equal("守灯人", city.Find<PlayerCityDataManager>().PlayerIntroduce);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_task_that_is_completed_away_from_the_city_pays_too()
    {
        using var city = new City();
        var (items, tasks) = (city.Items, city.Find<TaskDataManager>());
        var coins = items.GetItemNum(Coin);
        city.EnterFight(LevelDataManger.FirstLevel);
        // The managers were fetched in the city and still serve in the fight. The coins must be
        // there at once, and again after the city has been loaded anew.
        Assert.True(tasks.CompleteTask(101));
        Assert.Equal(coins + 200, items.GetItemNum(Coin));
        city.LeaveFight();
        Assert.Equal(coins + 200, city.Items.GetItemNum(Coin));
        Assert.Empty(city.Errors);
    }

    /// <summary>Two stores held 40 and 10 when the player left his city.</summary>
    [Theory]
    [InlineData(30, 20, 10)]
    [InlineData(80, 70, 10)]
    [InlineData(2000, 1500, 500)]
    public void What_was_won_or_spent_meanwhile_lies_in_the_first_store_that_has_it_or_room_for_it(int steel, int first, int second)
    {
        // The stores hold 50 together. With 30 owned, the missing 20 are taken from the first,
        // which leaves 20 and 10. With 80, the 30 won go into the first. With 2000, the first is
        // filled up to its 1500 and the second takes the other 500.
        using var city = new City();
        city.Play(1);
        city.ComeBack(TimeSpan.Zero, () =>
        {
            var all = PlayerAll.Read(Preferences.Current.GetString("mayor_playerAll"), out _)!;
            var place = all.Builds.FindIndex(building => building.EntityId == SteelStore);
            // The first store is changed before it is copied. The second entry then needs its own
            // Id, count and place, and since it is added at the end of the list, it is the second
            // one to be filled or emptied.
            all.Builds[place] = all.Builds[place] with { WarehouseCount = 40 };
            // It stands where there is room.
            all.Builds.Add(all.Builds[place] with { Id = 9999, WarehouseCount = 10, TileRectRestoreData = new(new(99, 99), new(99, 99)) });
            Preferences.Current.SetString("mayor_playerAll", all.Write());
            Preferences.Current.SetString($"mayor_L_ItemInfos{Steel}", $"{new ItemInfo(Steel, steel)}");
        });
        city.Play(1);
        // Read back from what the city has saved, so this checks the stored numbers and not only
        // those in the running city.
        var stores = city.Find<PlayerCityDataManager>().Load()!.Builds.FindAll(building => building.EntityId == SteelStore);
        Assert.Equal([first, second], stores.ConvertAll(store => store.WarehouseCount));
        Assert.Equal(steel, city.Items.GetItemNum(Steel));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_building_that_is_moved_is_never_without_a_place()
    {
        using var city = new City();
        var store = city[SteelStore];
        var old = city.Get<TileOccupier>(store).Rect;
        // Lifts the building from the map and hands out its rotation, which is needed to set it
        // back. Its tiles are free from then on, and a building that is already lifted can't be
        // lifted again.
        Assert.True(city.Main.SetOccupierRectEmpty(store, out _, out var rotation));
        Assert.True(city.Main.Map[old.Min]->IsFree(city.World.Time.Frame));
        Assert.False(city.Main.SetOccupierRectEmpty(store, out _, out _));
        // The game ends while the player holds it.
        city.ComeBack(TimeSpan.Zero);
        store = city[SteelStore];
        Assert.Equal(old.Min, city.Get<TileOccupier>(store).Rect.Min);
        Assert.Equal(old.Max, city.Get<TileOccupier>(store).Rect.Max);

        city.Main.SetOccupierRectEmpty(store, out _, out rotation);
        // Turned while it is held and then put back with its first rotation, so the turn must
        // leave no trace in its tiles or its direction.
        city.Main.RotationEntity(store, false, default, isReset: false);
        city.Main.ResetOccupierRect(store, rotation);
        city.Play(0.5f);
        Assert.Equal(old.Min, city.Get<TileOccupier>(store).Rect.Min);
        Assert.Equal(rotation, city.Get<Rotation>(store).Value);
        // The far corner is checked against the building itself. A map that says no more than
        // occupied could mean anything.
        Assert.Equal(store->Entity, city.Main.Map[old.Max]->Occupied);
        Assert.Empty(city.Errors);
    }

    /// <summary>Otherwise the old mark faded away at the place from which the building came back.</summary>
    [Fact]
    public void A_lifted_building_keeps_its_mark_however_it_is_turned()
    {
        using var city = new City();
        // The store may rise from now on, and that is what gives it its mark. The key is the type:
        // 1005001 / 100 = 10050.
        city.Find<CityBuildingDataManager>()[SteelStore / 100]!.LevelLimit = 5;
        city.Play(0.5f);
        var store = city[SteelStore];
        Assert.True(IsMarked());
        city.Main.SetOccupierRectEmpty(store, out _, out var rotation);
        city.Main.RotationEntity(store, false, default, isReset: false);
        city.Play(0.5f);
        Assert.True(IsMarked());
        city.Main.ResetOccupierRect(store, rotation);
        city.Play(0.5f);
        Assert.True(IsMarked());

        bool IsMarked() => city.Get<ActorStatusComponent>(store).HasStatus(ActorStatusType.BuildCanUpgrade1);
    }

    /// <summary>Players who couldn't pay tapped the sign again and again, and then stopped believing in it.</summary>
    [Fact]
    public void A_building_calls_the_player_only_while_he_can_raise_it_at_once()
    {
        // The assets of the two signs. A building that may rise shows the first while the upgrade
        // can be paid and a worker is free, and the second while one of these is missing.
        const string call = "4d4d01c997e946a684db90e6437c1770", quiet = "584f6528b9334bd994924f2e0a634fe8";
        using var city = City.WithOneWorker();
        foreach (var store in new[] { SteelStore, StoneStore })
            city.Find<CityBuildingDataManager>()[BuildingIds.TypeOf(store)]!.LevelLimit = 5;
        city.Play(0.5f);
        Assert.Equal((quiet, quiet), Signs());

        // The steel store is paid for in stone and the stone store in steel, so each gift changes
        // just one of the two signs.
        city.Give(Stone, 100);
        city.Play(0.1f);
        Assert.Equal((call, quiet), Signs());
        city.Give(Steel, 100);
        city.Play(0.1f);
        Assert.Equal((call, call), Signs());

        // The only worker is busy then.
        Assert.True(city.Upgrade(SteelStore));
        city.Play(0.1f);
        // A building under construction shows neither sign. The other one can still be paid for,
        // but falls silent because no worker is left.
        Assert.Equal(("", quiet), Signs());
        city.Finish();
        Assert.Equal((quiet, call), (SignOf(SteelStore + 1), SignOf(StoneStore)));
        Assert.Empty(city.Errors);

        (string, string) Signs() => (SignOf(SteelStore), SignOf(StoneStore));

        // Joins all signs that are found, so a building that showed both at once would match none
        // of the expected texts.
        string SignOf(int building) => string.Concat(new[] { call, quiet }.Where(sign => IsShown(city[building], sign)));

        // A point of a body shows the same effect only once.
        bool IsShown(EntityNode* building, string sign)
        {
            var effects = city.World.GetEcsSystem<FXSystem>()!;
            var body = city.World.GetEcsSystem<ActorBodySystem>()!.FindBody(building->Entity.Index)!;
            // Whether a sign is there is found out by trying to play it a second time at the same
            // point. Null means that it is already shown. If the attempt succeeds, the effect is
            // stopped at once, so that looking leaves no sign behind.
            var second = effects.Play(new(sign), body, body.GetDummy(DummyId.FOOT_L), 1, 1, AppearanceOptions.Position);
            effects.Stop(second?.InstanceId ?? 0);
            return second == null;
        }
    }

    [Fact]
    public void A_worker_goes_with_the_building_that_he_works_on()
    {
        using var city = City.WithOneWorker();
        city.Give(Stone, 500);
        var store = city[SteelStore];
        Assert.True(city.Upgrade(SteelStore));
        // Waits until the worker has arrived and the construction really runs, so that he has to
        // walk again when the building moves.
        city.PlayUntil(() => city.Get<ConstructionTimer>(store).Start, 60);
        var place = new TiledRect(city.Main.Map.Entity, TileDirection.Up, new(20, 15), new(2, 2));
        Assert.True(city.Main.SetOccupierRectEmpty(store, out _, out var rotation));
        city.Play(2);
        // ResetOccupierRect puts a building back to the place kept in OldTileOccupier. With
        // another rectangle written there, putting it back becomes a move.
        city.World.Values->Accessor.Get<OldTileOccupier>(store)->Rect = place;
        city.Main.ResetOccupierRect(store, rotation);
        city.Play(20);
        var worker = city.World.EntityManager.Get<Translation>(city.Get<OccupyWorkEntity>(store).Value).Value;
        // At least 1 and at most 4.3 away: he stands beside the building at its new place, neither
        // inside it nor back where it was.
        Assert.InRange(float3.Distance(worker, city.Get<Translation>(store).Value), 1, 4.3f);
        Assert.Equal(CityWorkState.Working, city.WorkerState);
        Assert.Equal(place.Min, city.Get<TileOccupier>(store).Rect.Min);
        city.Finish();
        Assert.NotEqual((nint)0, (nint)city.Main.FindRobotEntityNode(default));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_free_worker_strolls_until_he_is_needed()
    {
        using var city = new City();
        var worker = city.Main.FindRobotEntityNode(default);
        var home = city.Get<Translation>(worker).Value;
        // He has been given nothing to do, so any distance over 3 from his first position comes
        // from strolling.
        city.PlayUntil(() => float3.Distance(city.Get<Translation>(worker).Value, home) > 3, 60);
    }

    [Fact]
    public void A_worker_goes_around_what_is_put_in_his_way()
    {
        using var city = City.WithOneWorker();
        var map = city.Main.Map;
        var worker = city.Main.FindRobotEntityNode(default);
        var home = city.Get<Translation>(city[House]).Value;
        var heap = city[1013201];
        city.Main.SearchDebrisPiles(heap);
        // Until the worker has taken the task he only stops.
        city.PlayUntil(() => city.WorkerState == CityWorkState.Working, 5);
        var walls = 0;
        // Two states are at work here. The worker counts as Working from the moment he takes the
        // task, while the heap stays in PreWork until he has reached it, so this loop covers
        // exactly his way there.
        foreach (var _ in Waiting.Until("The worker", () => city.Get<DebrisPilesEntity>(heap).State != CityWorkState.PreWork))
        {
            var before = Place();
            city.Play(0.1f);
            // He may never stand on an occupied tile, so a wall put in front of him has to turn
            // him aside before he enters it.
            Assert.True(IsFree(FindTile(Place())));
            // Walls beside his house would shut the worker in.
            if (walls == 3 || Place() == before || float3.Distance(Place(), home) < 5)
                continue;
            // Behind the middle of a tile he is about to enter the next one.
            var ahead = FindTile(Place() + float3.Normalize(Place() - before));
            // Before the middle of a tile, one step ahead is still the same tile, and a wall there
            // would be put on the worker himself. Tiles that are already taken are left alone too.
            if (ahead == FindTile(Place()) || !IsFree(ahead))
                continue;
            map.Occupy(new(map.Entity, TileDirection.Up, ahead, new(1, 1)), city.Main.MainPlayer);
            walls++;
        }
        // Makes sure that his way was really blocked three times. Otherwise the test would pass
        // without having tested anything.
        Assert.Equal(3, walls);
        Assert.Empty(city.Errors);

        float3 Place() => city.Get<Translation>(worker).Value;

        int2 FindTile(float3 place) => map.Local2Index(map.ToLocal(place));

        bool IsFree(int2 tile) => map[tile]->IsFree(city.World.Time.Frame);
    }

    [Fact]
    public void Heaps_are_searched_also_while_nobody_looks()
    {
        using var city = City.WithOneWorker();
        var heaps = city.Buildings.Count(kind => kind == 1013201);
        city.Main.SearchDebrisPiles(city[1013201]);
        // The length of the search is fixed with the order, before the worker arrives.
        Assert.Equal(city.Get<DebrisPilesEntity>(city[1013201]).SearchTime, city.Get<CityTimer>(city[1013201]).End);
        // The worker is still on his way.
        Assert.Equal(CityWorkState.PreWork, city.Get<DebrisPilesEntity>(city[1013201]).State);
        // The first 15 seconds away are enough for him to arrive and begin, and the next 15 bring
        // the search to its end, all without a frame being shown.
        city.ComeBack(TimeSpan.FromSeconds(15));
        Assert.Equal(CityWorkState.Working, city.Get<DebrisPilesEntity>(city[1013201]).State);
        city.ComeBack(TimeSpan.FromSeconds(15));
        // The screen takes what was found, and the heap goes.
        city.PlayUntil(() => city.Buildings.Count(kind => kind == 1013201) == heaps - 1, 30);
        Assert.NotEqual((nint)0, (nint)city.Main.FindRobotEntityNode(default));
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void A_worker_is_busy_until_his_work_is_over_and_free_then()
    {
        using var city = City.WithOneWorker();
        // Goes through all heaps of this kind, so that the worker has to become free again after
        // each one. The number left is also how the end of a search is recognized below.
        for (var heaps = city.Buildings.Count(kind => kind == 1013101); heaps > 0; heaps--)
        {
            city.Main.SearchDebrisPiles(city[1013101]);
            city.PlayUntil(() => city.Get<DebrisPilesEntity>(city[1013101]).State == CityWorkState.Working, 60);
            // Looks ten times within a second, because a state that flickers for a moment would
            // already let the worker be given a second task.
            for (var moment = 0; moment < 10; moment++)
            {
                city.Play(0.1f);
                Assert.Equal(CityWorkState.Working, city.WorkerState);
            }
            city.PlayUntil(() => city.Buildings.Count(kind => kind == 1013101) < heaps, 60);
            city.Play(1);
            Assert.NotEqual((nint)0, (nint)city.Main.FindRobotEntityNode(default));
        }
        Assert.Empty(city.Errors);
    }

    /// <summary>The works make 8 in a minute. The boost lets three times as much happen, and takes its time for it.</summary>
    [Fact]
    public void Time_passes_in_the_city_whatever_the_clock_says()
    {
        using var city = new City();
        Repair(city);
        (double Minutes, int Boost, int Made)[] absences =
        [
            (1, 0, 8), (8 * 60, 0, 1920), (60 * 1440, 0, 1920), (40_000 * 1440.0, 0, 1920),
            (-1440, 0, 0), (2, 0, 16), (10, 162_000, 240), (60, 162_000, 960),
        ];
        // The works hold 1920 at most, so eight hours at 8 a minute, which would be 3840, stop
        // there, as do much longer times. A clock set back by a day makes nothing. With the boost,
        // ten minutes make 10 × 24 = 240. 162 000 of it last 30 minutes, so an hour makes 30 × 24
        // + 30 × 8 = 960.
        foreach (var (minutes, boost, made) in absences)
        {
            // Collect moves only what the store has room for. All steel is therefore spent after
            // each round until nothing is left in the works, so that every absence starts from
            // zero.
            foreach (var _ in Waiting.Until("An empty store", () => city.Collect() == 0, 100))
                city.Main.UseCityResources([new(Steel, city.Items.GetItemNum(Steel))], 1);
            city.Items.Update(new(BoostTime, boost), true);
            // SwitchBoost only toggles, so it is called just when the present state differs from
            // the wanted one.
            if (city.Main.IsStartBoost != boost > 0)
                city.Main.SwitchBoost();
            city.ComeBack(TimeSpan.FromMinutes(minutes));
            Assert.InRange(city.Get<WarehouseEntity>(city[SteelWorks]).CurrentStorage, made, Math.Min(made + 8, 1920));
            Assert.Equal(boost > 0 && minutes < 30, city.Main.IsStartBoost);
            // A minute costs what it does while somebody looks, who has been looking for a moment since.
            var left = (int)Math.Clamp(boost - minutes * 60 * city.World.Tick.Rate * city.Main.AddSpeed, 0, boost);
            Assert.InRange(city.Items.GetItemNum(BoostTime), Math.Max(left - 1000, 0), left);
        }
        city.Sleep(TimeSpan.FromHours(1));
        // The last absence left 960, and an hour asleep without the boost adds 60 × 8 = 480.
        Assert.InRange(city.Get<WarehouseEntity>(city[SteelWorks]).CurrentStorage, 960 + 480, 960 + 488);

        // Nobody pays twice for the boost, neither in a fight of eleven minutes nor in his city.
        city.Items.Update(new(BoostTime, 162_000), true);
        city.Main.SwitchBoost();
        city.Fight(TimeSpan.FromMinutes(8));
        // Eleven minutes at three times the speed make 33 × 8 = 264 on top of the 1440. They cost
        // 11 × 60 × 90 = 59 400 of the 162 000, and the moments around the fight take a little
        // more.
        Assert.InRange(city.Get<WarehouseEntity>(city[SteelWorks]).CurrentStorage, 1440 + 33 * 8, 1440 + 36 * 8);
        Assert.InRange(city.Items.GetItemNum(BoostTime), 98_000, 102_000);
        // Every boosted frame takes one from the boost, so the boost and the frame number together
        // stay the same however many frames pass. A long stall must not upset that, as it would if
        // the time were charged twice.
        var rest = city.Items.GetItemNum(BoostTime) + city.World.Time.Frame;
        city.Stall(310);
        Assert.Equal(rest, city.Items.GetItemNum(BoostTime) + city.World.Time.Frame);
        Assert.Empty(city.Errors);
    }

    /// <summary>Every frame may be the last: what lies on the disk then is a whole city, and all that was paid is in it.</summary>
    [Fact]
    public void Killed_at_any_moment_the_city_is_the_old_or_the_new_one()
    {
        using var city = new City();
        Repair(city);
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Play(1);
        var states = new List<string>();
        Note();
        Assert.True(city.Upgrade(SteelWorks));
        for (var frame = 0; frame < 30; frame++)
            Note();
        city.PlayUntil(() => city.Get<ConstructionState>(city[SteelWorks]).StateType == ConstructionStateType.ToBeConfirmed, 100);
        Note();
        city.Main.BuildConstructionOver(city[SteelWorks]);
        // Stops at the last state of the old works, so that the program dies right between the two
        // buildings.
        foreach (var _ in Waiting.Until("The end of the old works", () => states[^1].StartsWith("17 1001001 5"), 1000))
            Note();
        // The works are just about to give way to the better ones.
        city.Die(TimeSpan.FromMinutes(1));
        city.Play(1);
        Note();
        // Each text holds the number of buildings, the works with their state, the steel and the
        // stone. The upgrade costs 50 steel and 100 stone, so the works may be seen in a new state
        // only together with 950 and 900. Any mixture, such as begun but not paid, would be one
        // more text and fail the comparison.
        string[] paid = ["17 1001001 1 950 900", "17 1001001 3 950 900",
            "17 1001001 4 950 900", "17 1001001 5 950 900", "17 1001002 0 950 900"];
        Assert.Equal(["17 1001001 0 1000 1000", .. paid], states.Distinct());
        Assert.Equal(2, city.Workers);
        Assert.Equal(AtFirst, city.Buildings.Count);
        Assert.Empty(city.Errors);

        void Note()
        {
            city.Play(1 / 30f);
            Preferences.Current.Save();
            // Opens the file afresh instead of asking the running program, because only what is on
            // the disk survives its death.
            var saved = new Preferences(Path.Combine(DataFolder.Path, "preferences.json"));
            var all = PlayerAll.Read(saved.GetString("mayor_playerAll"), out var isDamaged)!;
            Assert.False(isDamaged);
            // Single fails if the works are missing or there twice, which is what a save in the
            // middle of the exchange would show.
            var works = all.Builds.Single(building => building.TypeId == 10010);
            states.Add($"{all.Builds.Count} {works.EntityId} {(int)works.State} {Count(Steel)} {Count(Stone)}");

            int Count(int item) => new ItemInfo(saved.GetString($"mayor_L_ItemInfos{item}")).Num;
        }
    }

    /// <summary>Confirmed works, a new building and a searched heap each take some frames until the city has them.</summary>
    [Fact]
    public void What_is_paid_and_what_is_received_are_saved_together_and_once()
    {
        using var city = new City();
        foreach (var item in (int[])[Steel, Stone, Coin])
            city.Give(item, 1000);
        Assert.True(city.Repair(SteelRuin));
        city.PlayUntil(() => city.Get<ConstructionState>(city[SteelRuin]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        DieInTheMidst(() => city.Main.BuildConstructionOver(city[SteelRuin]),
            building => building is { EntityId: SteelRuin, State: ConstructionStateType.ToBeConfirmed });
        // The new building appears with level 0, so here the number of concerned buildings rises
        // from 0 to 1, while in the case before it falls from 1 to 0.
        DieInTheMidst(() => Assert.True(city.Build(10140, new(19, 13))), building => building.EntityId == Institute - 1);
        Assert.True(city.Find<CityBuildingDataManager>()[BuildingIds.TypeOf(Institute)]!.BuildCurNumOver);
        city.Finish();
        var heaps = city.Buildings.Count(kind => kind == Heap);
        city.Main.SearchDebrisPiles(city[Heap]);
        // The search begins only after the worker has arrived. Until then the timer isn't started,
        // has no count yet or is paused.
        while (city.Get<CityTimer>(city[Heap]) is { Started: false } or { Birth: 0 } or { IsPause: true })
            City.Wait(1);
        // Goes on to just before the end of the search, so that the change on the disk falls into
        // the few frames watched below. That is why the action there is empty.
        while (city.Get<CityTimer>(city[Heap]) is var timer && timer.Birth < timer.End - 2)
            City.Wait(1);
        DieInTheMidst(() => { }, building => building.EntityId == Heap && building.SearchState != CityWorkState.Disposed);
        Assert.Equal(heaps - 1, city.Buildings.Count(kind => kind == Heap));
        Assert.Empty(city.Errors);

        void DieInTheMidst(Action begin, Predicate<PlayerCityData> isConcerned)
        {
            // Notes what the disk holds, begins, and goes on frame by frame until the disk changes
            // for the first time. At that moment the items and the buildings must both have
            // changed; then the program dies, and the next run must find and keep the same state.
            var (items, buildings) = ReadDisk();
            begin();
            var saved = ReadDisk();
            for (var frame = 0; saved == (items, buildings); frame++, saved = ReadDisk())
            {
                // Within 60 frames something has to be saved, or the test would wait forever.
                Assert.True(frame < 60);
                City.Wait(1);
            }
            Assert.True(saved.Items != items && saved.Buildings != buildings, $"Half of it is saved: {saved} after {(items, buildings)}");
            city.Die(TimeSpan.Zero);
            city.TakeOver();
            // Taking over once more after the new start may neither pay nor receive anything
            // again.
            Assert.Equal(saved, ReadDisk());

            (string Items, int Buildings) ReadDisk()
            {
                // The program doesn't write what isn't whole yet.
                if (Preferences.Current.Gather!())
                    Preferences.Current.Save();
                var disk = new Preferences(Path.Combine(DataFolder.Path, "preferences.json"));
                // All kinds of items are joined into one text, so a change of any of them is
                // noticed, not only of those the test expects.
                var counts = city.Find<ItemDBModelGen>().Values.Select(item => disk.GetString($"mayor_L_ItemInfos{item.Id}"));
                var saved = PlayerAll.Read(disk.GetString("mayor_playerAll"), out _)!;
                return (string.Join(' ', counts), saved.Builds.Count(isConcerned.Invoke));
            }
        }
    }

    [Fact]
    public void Lights_hang_over_the_street_while_a_power_plant_faces_the_headquarters()
    {
        const int HeadquartersId = 1007001, PlantId = 1003001;
        using var city = new City();
        var lights = new EntityDataAssetReference("a6b3b5b45c9b48028026daa3afbeff3a").GetAssetIdentity();
        Assert.True(city.Repair(1003099));
        city.Finish();
        Assert.Null(FindLights());
        // The lights hang in the column of the power plant, at 12 first and then at 11 after it
        // has moved.
        Check(new(12, 6), new(12, 8));
        Check(new(11, 6), new(11, 8));
        city.ComeBack(TimeSpan.FromHours(1));
        Assert.Equal(new(11, 8), FindLights());
        // The player has the headquarters in his hand.
        var place = city.Get<TileOccupier>(city[HeadquartersId]).Rect.Min;
        city.Main.SetOccupierRectEmpty(city[HeadquartersId], out _, out _);
        Assert.Equal(new(11, 8), FindLights());
        city.Move(HeadquartersId, new(place.x, place.y));
        city.Move(PlantId, new(19, 9));
        Assert.Null(FindLights());
        Assert.Empty(city.Errors);

        void Check(int2 plant, int2 street)
        {
            city.Move(PlantId, plant);
            Assert.Equal(street, FindLights());
        }

        int2? FindLights()
        {
            // A second is given for the lights to be hung or taken down after a move.
            city.Play(1);
            foreach (EntityNode* child in city[HeadquartersId]->Children)
            {
                // Children that are about to be removed are still in the list. Without leaving
                // them out, the old lights would be found after a move.
                if (child->Id == lights && !child->NeedDispose)
                    return city.Main.Map.Local2Index(city.Main.Map.ToLocal(city.Get<Translation>(child).Value));
            }
            return null;
        }
    }

    [Fact]
    public void A_damaged_save_costs_as_little_as_possible()
    {
        using var city = new City();
        city.Play(1);
        Preferences.Current.Save();
        // One record is cut off, both houses are of an unknown kind, one building stands in another, and one outside the city.
        var parts = Preferences.Current.GetString("mayor_playerAll").Split('|');
        // In the record of a building the numbers 4 to 7 are its rectangle. Those of building 10
        // are given to building 11, which puts one into the other.
        var rect = parts[10].Split(',')[4..8];
        parts[3] = parts[3][..9];
        parts = Array.ConvertAll(parts, part => part.Replace($",{House},", ",1999901,"));
        Move(11, rect);
        Move(12, ["99", "99", "98", "98"]);
        city.ComeBack(TimeSpan.Zero, () => Preferences.Current.SetString("mayor_playerAll", string.Join('|', parts)));
        // Fewer buildings are missing than records were spoiled, and one worker is left, so the
        // player can still go on.
        Assert.Equal(AtFirst - 3, city.Buildings.Count);
        // Somebody has to build another one.
        Assert.Equal(1, city.Workers);
        City.WaitForScreen(UIDefines.CommonConfirmPanel);
        // The same message may come more than once, but no other one may. The next line checks
        // that the spoiled text was kept whole.
        Assert.Equal("The saved city is damaged. What can't be read stays under playerAll_damaged.", city.Errors.Distinct().Single());
        Assert.Equal(string.Join('|', parts), Preferences.Current.GetString("mayor_playerAll_damaged"));

        void Move(int building, string[] place)
        {
            var numbers = parts[building].Split(',');
            place.CopyTo(numbers, 4);
            parts[building] = string.Join(',', numbers);
        }
    }

    /// <summary>A works in the save that makes nothing any more, as after a change of the tables.</summary>
    [Fact]
    public void A_building_that_no_longer_fits_the_tables_costs_no_other()
    {
        using var city = new City();
        Repair(city);
        var works = city.Find<CityBuildingConfigDBModelGen>().GetData(SteelWorks)!;
        // The table is still in use after the city has started again, so the cells are kept and
        // put back even if the start throws. Otherwise the works would make nothing from then on.
        var cells = (works.SpawnData, works.CapacityData);
        (works.SpawnData, works.CapacityData) = ("null", "null");
        try { city.ComeBack(TimeSpan.FromHours(1)); }
        finally { (works.SpawnData, works.CapacityData) = cells; }
        Assert.Equal(AtFirst, city.Buildings.Count);
        Assert.Equal(2, city.Workers);
        // The failure of the one building is reported once, and everything else, including both
        // workers, is there.
        Assert.Contains(nameof(ArgumentNullException), Assert.Single(city.Errors));
    }

    [Fact]
    public void Whoever_quits_before_the_first_save_is_not_locked_out()
    {
        using var city = new City();
        for (var start = 0; start < 3; start++)
        {
            // The save of the buildings is removed before and after each start, while the records
            // with their counts stay. Each round is thus a first start that finds old counts.
            Preferences.Current.DeleteKey("mayor_playerAll");
            city.ComeBack(TimeSpan.Zero);
            Preferences.Current.DeleteKey("mayor_playerAll");
        }
        // After three starts the counts must still be 1. If they added up, the limits would be
        // reached and the player could build nothing.
        Assert.Equal(1, city.Find<CityBuildingDataManager>()[10070]!.BuildNum);
        Assert.Equal(1, city.Find<CityBuildingDataManager>()[10080]!.BuildNum);
        Assert.Equal(AtFirst, city.Buildings.Count);
        Assert.Empty(city.Errors);
    }

    [Fact]
    public void Whoever_leaves_right_after_paying_for_a_building_has_it()
    {
        using var city = new City();
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Give(Coin, 1000);
        city.Find<TechnologyDataManager>().PassTechnology(ThirdHouse);
        Assert.True(city.Build(BuildingIds.TypeOf(House), new(3, 13)));
        city.ComeBack(TimeSpan.Zero);
        Assert.Equal(AtFirst + 1, city.Buildings.Count);
        // The house costs 200 of the 1000 steel. It has been paid for and must stand there as
        // House - 1, though hardly any time passed between the order and the end of the program.
        Assert.Equal(800, city.Items.GetItemNum(Steel));
        Assert.Contains(House - 1, city.Buildings);
        // Nobody lives in it yet.
        Assert.Equal(2, city.Workers);
        Assert.Empty(city.Errors);
    }

    [Theory]
    [InlineData("damaged")]
    [InlineData("1700000000|False||damaged|damaged")]
    public void A_lost_city_can_be_built_anew(string save)
    {
        using var city = new City();
        city.Give(Steel, 1000);
        city.Give(Stone, 1000);
        city.Give(Coin, 1000);
        // Placed before the loss so that its record says one is built. If that count survived the
        // lost city, the same order further down would be refused.
        Assert.True(city.Build(10140, new(19, 13)));
        city.ComeBack(TimeSpan.Zero, () => Preferences.Current.SetString("mayor_playerAll", save));
        Assert.Equal(AtFirst, city.Buildings.Count);
        // The unreadable text is kept under another key, in both cases: when nothing of it can be
        // read and when only its beginning can.
        Assert.Equal(save, Preferences.Current.GetString("mayor_playerAll_damaged"));
        Assert.True(city.Build(10140, new(19, 13)));
        Assert.Equal(1, CountBuilt(10070));
        Assert.Equal(1, CountBuilt(10080));
        Assert.Equal(1, CountBuilt(10140));

        int CountBuilt(int type) => city.Find<CityBuildingDataManager>()[type]!.BuildNum;
    }

    /// <summary>Records are missing after damage, or after an update with more to do.</summary>
    [Fact]
    public void Victories_and_studies_of_the_past_open_what_has_no_record()
    {
        const int firstLevel = LevelDataManger.FirstLevel, firstStudy = 1001;
        using var city = new City();
        city.Find<TechnologyDataManager>().PassTechnology(firstStudy);
        city.Find<LevelDataManger>().PassLevel(firstLevel, []);
        // Two victories with one condition each. They have to add up to [true, true, false], so a
        // later victory must not erase what an earlier one reached.
        city.Find<LevelDataManger>().PassLevel(firstLevel + 3, [true, false, false]);
        city.Find<LevelDataManger>().PassLevel(firstLevel + 3, [false, true, false]);
        city.ComeBack(TimeSpan.Zero, () =>
        {
            // The level and the study right after those passed lose their records. Both must be
            // open again, while what lies further on stays closed, since nothing before it was
            // passed.
            Preferences.Current.DeleteKey($"mayor_L_ChaterLevelInfos{firstLevel + 1}");
            Preferences.Current.SetString($"mayor_L_TechnologyInfos{firstStudy + 1}", "damaged");
        });
        var (levels, technologies) = (city.Find<LevelDataManger>(), city.Find<TechnologyDataManager>());
        Assert.Equal([true, true, false], levels[firstLevel + 3]!.Conditions);
        Assert.True(levels[firstLevel + 1]!.IsUnlock);
        Assert.False(levels[firstLevel + 2]!.IsUnlock);
        Assert.True(technologies[firstStudy + 1]!.IsUnlock);
        Assert.False(technologies[firstStudy + 4]!.IsUnlock);
    }

    [Fact]
    public void Damaged_records_of_buildings_are_made_anew_from_what_was_studied_and_stands()
    {
        using var city = new City();
        city.Grow();
        var types = city.Find<CityBuildBaseInfoDBModelGen>().Values.ConvertAll(type => type.Id);
        // Leaves out the number of buildings and compares what may be built and how high, for all
        // types. Every single record is then damaged, so none can help to restore another.
        var before = Read();
        city.ComeBack(TimeSpan.Zero,
            () => types.ForEach(type => Preferences.Current.SetString($"mayor_CityBuildingData_{type}", "damaged")));
        Assert.Equal(before, Read());

        List<(int, bool, int, int)> Read()
        {
            var buildings = city.Find<CityBuildingDataManager>();
            return types.ConvertAll(type => (type, buildings[type]!.Unlock, buildings[type]!.CurBuildLimit, buildings[type]!.LevelLimit));
        }
    }

    /// <summary>Such levels are left after damage, or after an update with fewer of them.</summary>
    [Fact]
    public void Levels_that_do_not_exist_stop_neither_the_city_nor_a_fight()
    {
        using var city = new City();
        city.ComeBack(TimeSpan.Zero, () =>
        {
            Preferences.Current.SetInt("mayor_playerLevel", 99);
            Preferences.Current.SetString("mayor_key2001", "True-99");
        });
        city.Fight(TimeSpan.Zero);
        // At the last level there is nothing to spend more experience on.
        city.Items.AddItem(Experience, 1_000_000, true);
        city.Play(0.5f);
        var last = city.Find<LevelRewardsDBModelGen>().getLevelData(city.Find<PlayerCityDataManager>().PlayerLevel);
        // The million is cut down to what the last level shows as its goal. That the table has an
        // entry for the player's level also shows that 99 was replaced by one that exists.
        Assert.Equal(last.toNextExp, city.Items.GetItemNum(Experience));
        Assert.Empty(city.Errors);
    }

    /// <summary>Builds a new building, and waits until it stands there.</summary>
    private static void Complete(City city, int building, int2 tile)
    {
        Assert.True(city.Build(BuildingIds.TypeOf(building), tile));
        // A new building takes some frames to appear, so its presence is asked first, and only
        // then its state. It stands under level 0 until TakeOver confirms it.
        city.PlayUntil(() => city.Buildings.Contains(building - 1)
            && city.Get<ConstructionState>(city[building - 1]).StateType == ConstructionStateType.ToBeConfirmed, 200);
        city.TakeOver();
    }

    /// <summary>
    /// Turns the first ruin into steel works: orders the repair, waits until it is ready and
    /// accepts it. It brings 10 experience, which the tests using it have to count in.
    /// </summary>
    private static void Repair(City city)
    {
        Assert.True(city.Repair(SteelRuin));
        city.PlayUntil(() => city.Get<ConstructionState>(city[SteelRuin]).StateType == ConstructionStateType.ToBeConfirmed, 60);
        city.TakeOver();
    }
}
