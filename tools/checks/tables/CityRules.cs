/*
 * Checks the tables behind the city: items, shop, buildings and their levels, tasks, rewards and
 * heaps. Check first asks for the rows that have to exist by number, and then goes through the
 * tables one by one, handing the larger ones to a method per row. Each method notes its problems
 * in the shared TableRows and goes on. Goods ties several rules together: those items alone are
 * stored in warehouses, made by buildings and kept out of building rewards.
 */
using Engine.Content;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Building = Game.Data.CityBuildBaseInfoEntityGen;
using BuildingLevel = Game.Data.CityBuildingConfigEntityGen;
using Tab = Game.Data.ItemSubClassificationEntityGen;
using Task = Game.Data.TaskMainEntityGen;

namespace Tools;

/// <summary>Items, buildings, tasks and whatever else the city lives on.</summary>
internal static class CityRules
{
    /// <summary>Energy, steel, stone and gold energy.</summary>
    private static readonly int[] Goods = [ItemIds.Energy, ItemIds.Steel, ItemIds.Stone, ItemIds.GoldEnergy];

    /// <summary>Coins, drawings, diamonds, shared experience, parts, batteries and their time, and the player's experience.</summary>
    private static readonly int[] OtherItems =
    [
        ItemIds.Coin, 10002, 10003, 10004, ItemIds.Diamond, ItemIds.SharedExperience, 30011, 30012,
        ItemIds.Battery, ItemIds.BoostTime, ItemIds.PlayerExperience,
    ];

    /// <summary>
    /// These numbers are among OtherItems too, so each is needed twice: as an item and as a
    /// Printer3DAward row.
    /// </summary>
    private static readonly int[] Drawings = [10002, 10003, 10004];

    /// <summary>Tasks that ask for a number of something alone.</summary>
    private static readonly TaskType[] Counted =
        [TaskType.UnlockCardCount, TaskType.PassGateCount, TaskType.StudyTechnologyCount, TaskType.BaseCardLevel];

    public static void Check(TableRows tables)
    {
        tables.Need<ItemEntityGen>([.. Goods, .. OtherItems]);
        // Each value of the enum needs a building with the same number, so a new BuildTypeId also
        // needs a new row.
        tables.Need<Building>(Enum.GetValues<BuildTypeId>().Select(type => (int)type));
        tables.Need<Printer3DAwardEntityGen>(Drawings);
        foreach (var item in tables.All<ItemEntityGen>())
            CheckItem(tables, item);
        foreach (var tab in tables.All<Tab>())
            tables.Refer<ItemClassificationEntityGen>(tab, tab.MasterClassificationId);
        foreach (var building in tables.All<Building>())
            CheckBuilding(tables, building);
        foreach (var level in tables.All<BuildingLevel>())
            CheckBuildingLevel(tables, level);
        foreach (var task in tables.All<Task>())
            CheckTask(tables, task);
        foreach (var ware in tables.All<ShopEntityGen>())
        {
            tables.Refer<ShopTypeEntityGen>(ware, ware.Type);
            tables.Refer<ItemEntityGen>(ware, ware.BuyItemId);
            tables.ReferItems(ware, ware.Reward);
            tables.Hold(ware.BuyItemCount > 0, ware, ware.BuyItemCount, "without a price players would take any number");
        }
        foreach (var level in tables.All<LevelRewardsEntityGen>())
        {
            tables.ReferItems(level, level.toNextReward);
            // Levels form a chain from key 1. With the keys 1, 2 and 4, level 4 is refused because
            // 3 is missing.
            var isReached = level.Key == 1 || tables.Find<LevelRewardsEntityGen>(level.Key - 1) != null;
            tables.Hold(isReached, level, level.Key, $"without {level.Key - 1} before it, nobody gets there");
        }
        foreach (var heap in tables.All<DebrisPilesAwardEntityGen>())
        {
            var found = tables.ReferDashed(heap, heap.AwardList, 3);
            tables.Hold(found.Count > 0, heap, heap.AwardList, "something is found there");
        }
        foreach (var drawing in tables.All<Printer3DAwardEntityGen>())
        {
            tables.Refer<ItemEntityGen>(drawing, drawing.Id);
            var printed = tables.ReferDashed(drawing, drawing.AwardList);
            tables.Hold(printed.Count > 0, drawing, drawing.AwardList, "something is printed from it");
        }
        // The first row is accepted as it is, and each one after it is refused.
        foreach (var settings in tables.All<ConstSettingArgEntityGen>().Skip(1))
            tables.Refuse(settings, nameof(settings.MaxIntroduce), "there is only one row of settings");
    }

    /// <summary>
    /// Checks the two classes of an item against each other, and its type against the list of
    /// goods.
    /// </summary>
    private static void CheckItem(TableRows tables, ItemEntityGen item)
    {
        tables.Refer<ItemClassificationEntityGen>(item, item.classification);
        tables.Refer<Tab>(item, item.subClassification);
        var tab = tables.Find<Tab>(item.subClassification);
        // A missing tab passes here, since the reference to it is checked above.
        var fits = tab == null || tab.MasterClassificationId == item.classification;
        tables.Hold(fits, item, item.subClassification, "this one belongs to another class");
        tables.ReferDashed(item, item.Synthesis);
        var isStored = item.ItemType == (int)ItemType.WarehouseStorage;
        var isGood = Goods.Contains(item.Id);
        // The rule holds both ways: one of the goods with another type is refused, and so is any
        // other item with the type of goods.
        tables.Hold(isStored == isGood, item, item.ItemType, "energy, steel, stone and gold energy are of type 9, and nothing else");
        tables.Hold(item.MaxStackNum > 0, item, item.MaxStackNum, "nobody could have one");
    }

    /// <summary>
    /// Checks that the levels of a building are complete and can all be reached, that it can be
    /// unlocked and built, and that its screens exist.
    /// </summary>
    private static void CheckBuilding(TableRows tables, Building building)
    {
        // The limit that holds at the start has to be a level that exists.
        var highest = BuildingIds.At(building.Id, building.InitBuildLevelLimit);
        tables.Refer<BuildingLevel>(building, highest, nameof(building.InitBuildLevelLimit));
        var levels = tables.All<BuildingLevel>()
            .Where(level => BuildingIds.TypeOf(level.Id) == building.Id && !BuildingIds.IsRuin(level.Id));
        // Heaps lie there from the start: they have no site.
        var first = BuildingIds.At(building.Id, building.Type == 0 ? 1 : 0);
        // Without any level the first one is still asked for. Otherwise all numbers up to the
        // highest are: rows for the levels 0, 1 and 3 make level 2 a missing one.
        var last = levels.Select(level => level.Id).DefaultIfEmpty(first).Max();
        tables.ReferSeries<BuildingLevel>(building, Enumerable.Range(first, last - first + 1), nameof(building.Id));
        // The highest level allowed is the largest of the starting limit and what technologies
        // open. With a limit of 3 and a technology for 5, a building whose last level is 6 is
        // refused, and the message asks for level 6.
        var open = tables.All<TechnologyTreeEntityGen>()
            .Where(technology => technology.Upgrade && technology.UpgradeHouseID == building.Id)
            .Select(technology => technology.UnlockLevel).Append(building.InitBuildLevelLimit).Max();
        tables.Hold(BuildingIds.LevelOf(last) <= open, building, building.InitBuildLevelLimit,
            $"no technology opens level {open + 1} by its UpgradeHouseID and UnlockLevel");
        tables.Hold(building.BuildLimitNum > 0, building, building.BuildLimitNum, "nobody could build one");
        // Three cases pass: buildings in BuildTypeId, those without a row for level 0, and those
        // that a technology names as its new house.
        var isUnlocked = Enum.IsDefined((BuildTypeId)building.Id) || tables.Find<BuildingLevel>(BuildingIds.At(building.Id, 0)) == null
            || tables.All<TechnologyTreeEntityGen>().Any(technology => technology.NewHouse && technology.NewHouseId == building.Id);
        tables.Hold(isUnlocked, building, building.Id, "no technology unlocks this building by its NewHouseId");
        CheckScreen(tables, building, building.UpgradeTargetUIName, nameof(building.UpgradeTargetUIName));
        CheckScreen(tables, building, building.FunctionalTargetUIName, nameof(building.FunctionalTargetUIName));
        // Only the config of level 1 is asked what the building does. If it or its component is
        // missing, the comparison below is false and the building passes.
        var kind = tables.FindConfig<EntityData>(BuildingIds.At(building.Id, 1))?.Read<CityBuildingInfoComponentWrapper>();
        var opensNothing = kind?.Info.FunctionOperation == FunctionBuildingOperation.GoToUI && building.FunctionalTargetUIName.Length == 0;
        tables.Hold(!opensNothing, building, building.FunctionalTargetUIName, "the building opens a screen, but none is named here");
    }

    /// <summary>
    /// Refuses a name that no screen with a view has. An empty name means that there is no screen,
    /// and passes.
    /// </summary>
    private static void CheckScreen(TableRows tables, GenDataTableEntityBase row, string name, string column)
    {
        // The views are set up before HasView is asked about them.
        UIDefines.Init();
        var screens = UIKey.All.Where(UIDefines.HasView).Select(key => key.Name).ToList();
        var isThere = name.Length == 0 || screens.Contains(name);
        tables.Hold(isThere, row, name, $"there is no screen {name}{Spelling.Suggest(name, screens)}", column);
    }

    /// <summary>
    /// Checks one level of a building: its config and name, the price of the next step, its
    /// rewards, what it makes and the room for that.
    /// </summary>
    private static void CheckBuildingLevel(TableRows tables, BuildingLevel level)
    {
        tables.ReferConfig(level, level.Id);
        tables.Refer<Building>(level, BuildingIds.TypeOf(level.Id), nameof(level.Id));
        var name = tables.Find<Building>(BuildingIds.TypeOf(level.Id))?.Name ?? "";
        tables.Hold(level.Name.Contains(name), level, level.Name, $"this is a level of {name}");
        var price = tables.ReferItems(level, level.BuildNeedResources);
        // Price and time belong to the step that leads on from this level, so the last level needs
        // neither, and ruins don't either.
        if (!BuildingIds.IsRuin(level.Id) && tables.Find<BuildingLevel>(level.Id + 1) != null)
        {
            tables.Hold(price.Count > 0, level, level.BuildNeedResources, "the step to the next level has a price");
            tables.Hold(level.BuildTime > 0, level, level.BuildTime, "the step to the next level takes some time");
        }
        // Only configs with a heap component refer to a row of finds, and the number of that row
        // comes from the config, not from this table.
        if (tables.FindConfig<EntityData>(level.Id)?.Read<DebrisPilesEntityWrapper>() is { } heap)
            tables.Refer<DebrisPilesAwardEntityGen>(level, heap.RewardIndex, nameof(level.Id));
        var rewards = tables.ReferItems(level, level.BuildOverReward);
        // The first number of each reward is the item. One of the goods among them is enough to
        // refuse the level.
        var isForWarehouses = rewards.Exists(item => Goods.Contains(item[0]));
        tables.Hold(!isForWarehouses, level, level.BuildOverReward, "what warehouses store can't be a reward for building");
        // Each entry has three numbers: the item, its count and the seconds that it takes.
        var made = tables.ReadLists(level, level.SpawnData, ";", ',', 3);
        // Without a config or its component the type has no flags, so the test for Production
        // below fails and "null" is accepted.
        var kind = tables.FindConfig<EntityData>(level.Id)?.Read<CityBuildingInfoComponentWrapper>()?.Info.BuildingType ?? 0;
        // Exactly one entry is right for any building. None at all is only right if the cell says
        // "null" and the building isn't a producer, so two entries are refused as well.
        var isClear = made.Count == 1 || (level.SpawnData == "null" && !kind.HasFlag(CityBuildingTypeFilter.Production));
        tables.Hold(isClear, level, level.SpawnData,
            "this is one item with its count and seconds, or null where no Production is among the Kinds");
        foreach (var item in made)
        {
            tables.Hold(Goods.Contains(item[0]), level, level.SpawnData, $"no warehouse takes {item[0]}, so nobody could collect it");
            tables.Hold(item[1] > 0 && item[2] > 0, level, level.SpawnData, "nothing is made with a count or a time of 0 or less");
        }
        // Each entry pairs an item with the amount that fits.
        var room = tables.ReadLists(level, level.CapacityData, ";|", ',', 2);
        // If something is made, one entry with an amount above 0 is enough, whichever item it
        // names.
        var hasRoom = made.Count == 0 || room.Exists(item => item[1] > 0);
        tables.Hold(hasRoom, level, level.CapacityData, "there is no room for what the building makes");
        foreach (var item in room)
        {
            // The item -1 isn't looked up, because it means whatever the building makes. That
            // leaves it without a meaning where nothing is made.
            if (item[0] == -1)
                tables.Hold(made.Count > 0, level, level.CapacityData, "-1 stands for what is made, but nothing is");
            else
                tables.Refer<ItemEntityGen>(level, item[0], nameof(level.CapacityData));
        }
    }

    /// <summary>How many there are of what a task asks a number of, as far as that is known.</summary>
    private static int CountGoal(TableRows tables, TaskType type, int which) => type switch
    {
        // One house of a new city doesn't count towards the limit.
        TaskType.BuildCount => tables.Find<Building>(which)?.BuildLimitNum + (which == (int)BuildTypeId.WorkerHouse ? 1 : 0) ?? int.MaxValue,
        TaskType.UnlockCardCount => tables.All<CardBaseInfoEntityGen>().Count(card => card.Formation != 0),
        TaskType.UnlockCardCountWithQuality => tables.All<CardBaseInfoEntityGen>().Count(card => card.Quality == which),
        TaskType.CardUpgradeLevelWithCount =>
            tables.All<CardBaseInfoEntityGen>().Count(card => tables.Find<CardNumberEntityGen>(UnitNumberIds.At(card.Id, which)) != null),
        TaskType.StudyTechnologyCount => tables.All<TechnologyTreeEntityGen>().Count(),
        _ => int.MaxValue,
    };

    /// <summary>All tasks that must be done before this one.</summary>
    private static List<Task> FindBefore(TableRows tables, Task task)
    {
        var before = tables.FindAll<Task>(task.PrevTask);
        // The list grows while the loop runs, so tasks found on the way are followed in turn: if 3
        // waits for 2 and 2 for 1, it goes from [2] to [2, 1]. Tasks already in it aren't added
        // again, which ends the loop even where they wait in a circle.
        for (var i = 0; i < before.Count; i++)
            before.AddRange(tables.FindAll<Task>(before[i].PrevTask).Except(before).ToList());
        return before;
    }

    /// <summary>
    /// Checks the order, reward and type of a task, and then whether its goal exists and is within
    /// reach.
    /// </summary>
    private static void CheckTask(TableRows tables, Task task)
    {
        tables.ReferAll<Task>(task, task.PrevTask);
        // A task can only be among those before it if the chain of PrevTask leads back to it.
        tables.Hold(!FindBefore(tables, task).Contains(task), task, task.PrevTask, "tasks that wait for each other in a circle never come");
        tables.ReferDashed(task, task.Reward);
        var type = (TaskType)task.TaskType;
        tables.Hold(Enum.IsDefined(type), task, task.TaskType, $"there is no type {task.TaskType} of tasks");
        var parameters = tables.ReadLists(task, task.TaskParam, "|", ' ', 1).ConvertAll(number => number[0]);
        var isCounted = Array.IndexOf(Counted, type) >= 0;
        // The lines below take the first and second number without asking, so a wrong count has to
        // end the check here.
        if (parameters.Count != (isCounted ? 1 : 2))
        {
            tables.Refuse(task, nameof(task.TaskParam), $"this type of task has {(isCounted ? "one number" : "two numbers")}");
            return;
        }
        // For types with one number this argument is the goal itself, and CountGoal doesn't use it
        // for them. For the others it names what is counted.
        var most = CountGoal(tables, type, parameters[0]);
        // The last number is the goal in both forms. Where no limit is known, the most is
        // int.MaxValue and each goal passes. A building with a BuildLimitNum of 4 allows a goal of
        // 4, but not 5, unless it is the WorkerHouse, which gets one more.
        tables.Hold(parameters[^1] <= most, task, task.TaskParam, $"nobody can do this, since the most is {most}");
        // Only these types name a row by their numbers. The level types join both numbers into the
        // key of one row, while the others use the first alone.
        switch (type)
        {
            case TaskType.BuildUpgradeLevel:
                tables.Refer<BuildingLevel>(task, BuildingIds.At(parameters[0], parameters[1]), nameof(task.TaskParam));
                break;
            case TaskType.BuildCount:
                tables.Refer<Building>(task, parameters[0], nameof(task.TaskParam));
                break;
            case TaskType.CardUpgradeLevel:
                tables.Refer<CardNumberEntityGen>(task, UnitNumberIds.At(parameters[0], parameters[1]), nameof(task.TaskParam));
                break;
            case TaskType.PassGateWithId:
                tables.Refer<ChapterSectionLevelEntityGen>(task, parameters[0], nameof(task.TaskParam));
                break;
            case TaskType.StudyTechnologyWithId:
                tables.Refer<TechnologyTreeEntityGen>(task, parameters[0], nameof(task.TaskParam));
                break;
        }
    }
}
