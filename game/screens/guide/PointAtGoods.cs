using Framework.Ai;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

/// <summary>
/// Names what the player lacks for something, and points at what brings it: works where it lies ready, the reward of a task, the shop, a
/// heap, or the way to the next fight. Fails if he lacks nothing.
/// </summary>
public unsafe class PointAtGoods : PointAtPlace
{
    private const string Tasks = "city/tasks", Shop = "city/shop", WayToFights = "city/map";

    public GuideWish For = new();

    protected override TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info) =>
        call.World?.GetEcsSystem<CityMainSystem>() is { } city && For.FindMissing(call.SceneNode!) is { Num: > 0 } missing
            ? AimAtSource(city, missing, info)
            : TaskReturn.Failure;

    private TaskReturn AimAtSource(CityMainSystem city, ItemInfo missing, UiNoviceMaskInfo info)
    {
        var scene = RequireContext().SceneNode!;
        var supply = city.FindSupply(missing);
        var (words, element) = supply != null && city.HasGoods(supply) ? (TipIds.FindAtWorks, "")
            : IsUniqueUIActive.IsActive(Tasks) && scene.Require<TaskDataManager>().HasReward(missing.Key) ? (TipIds.FindInTasks, Tasks)
            : IsUniqueUIActive.IsActive(Shop) && For.CanBuy(scene, missing) ? (TipIds.FindInShop, Shop)
            : IsWonNext(scene, missing) ? (TipIds.FindInFight, WayToFights)
            : supply != null ? (TipIds.FindInHeap, "")
            : (TipIds.FindPerhapsInFight, WayToFights);
        if (element == WayToFights && FindMissingForFight(scene) is { Num: > 0 } entry)
            return missing.Key == entry.Key ? TaskReturn.Failure : AimAtSource(city, entry, info);
        info.Notice = string.Format(
            scene.Require<CommonTipManger>().Get(words), scene.Require<ItemDataManager>().GetItemInfo(missing.Key)!.Name);
        info.Flags |= UiNoviceMaskFlags.ShowNotice;
        return element.Length > 0 ? AimAt(element, info) : AimAt(city.Accessor.GetTranslation(supply)->Value, info);
    }

    /// <summary>Whether the fight that the map shows first surely brings enough of an item. A heap may hold something else.</summary>
    private static bool IsWonNext(RunnableNode scene, ItemInfo missing)
    {
        var levels = scene.Require<LevelDataManger>();
        var next = levels.GetNewerLevel()!;
        var won = new List<ItemInfo>();
        if (!next.IsPass)
            scene.Require<AwardDBModelGen>().GetData(levels.GetChapterSectionLevelConfigInfo(next.Key)!.AwardId)?.GetFirstAward(won);
        return won.Exists(item => item.Key == missing.Key && item.Num >= missing.Num);
    }

    /// <summary>What the player lacks for the fight that the map shows first.</summary>
    private static ItemInfo FindMissingForFight(RunnableNode scene)
    {
        var levels = scene.Require<LevelDataManger>();
        var price = levels.GetEnterResourceNeed(levels.GetNewerLevel()!.Key);
        return price with { Num = price.Num - scene.Require<ItemDataManager>().GetItemNum(price.Key) };
    }
}

/// <summary>Points at a building where goods lie ready. Fails if there is none.</summary>
public unsafe class PointAtReadyGoods : PointAtPlace
{
    protected override TaskReturn Aim(in BehaviorCall call, UiNoviceMaskInfo info)
    {
        var city = call.World?.GetEcsSystem<CityMainSystem>();
        var goods = city == null ? null : city.FindGoods();
        return goods == null ? TaskReturn.Failure : AimAt(city!.Accessor.GetTranslation(goods)->Value, info);
    }
}
