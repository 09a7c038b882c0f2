using Framework.Ai;
using Framework.App;
using Framework.Map;
using Framework.World;
using Game.Data;

namespace Game.Modes;

// The tasks with which stories read the player's progress.

/// <summary>A task that uses a manager above the scene of its tree.</summary>
public abstract class ManagerTask<T> : MonoBehaviorNode where T : class
{
    protected sealed override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        Ask(call.SceneNode?.FindComponent<T>(true)
            ?? throw new NullReferenceException($"{GetType().Name} finds no {typeof(T).Name} from the scene of its tree."));

    protected abstract TaskReturn Ask(T manager);
}

/// <summary>Reads the id of the current level, or of the last one.</summary>
public class GetCurCombatLevel : ManagerTask<LevelDataManger>
{
    public SharedInt LevelId = new();

    protected override TaskReturn Ask(LevelDataManger manager)
    {
        LevelId.Value = manager.NowChapterLevelID;
        return TaskReturn.Success;
    }
}

/// <summary>Succeeds if a level was won.</summary>
public class IsLevelPass : ManagerTask<LevelDataManger>
{
    public int LevelId;

    protected override TaskReturn Ask(LevelDataManger manager) =>
        manager.GetLevelPassInfo(LevelId) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Reads the level of a card. Fails if there is no such card.</summary>
public class GetHeroLevel : ManagerTask<CardDataManager>
{
    public SharedInt CardID = new();
    public SharedInt CardLevel = new();

    protected override TaskReturn Ask(CardDataManager manager)
    {
        if (manager.GetCardInfo(CardID.Value) is not { } card)
            return TaskReturn.Failure;
        CardLevel.Value = card.PlayerData.CardLevel;
        return TaskReturn.Success;
    }
}

public class GetHeroSkillLevel : ManagerTask<CardDataManager>
{
    public SharedInt CardID = new();
    public SharedInt SkillID = new();
    public SharedInt SkillLevel = new();

    protected override TaskReturn Ask(CardDataManager manager)
    {
        var card = manager.GetCardInfo(CardID.Value) ?? throw new InvalidOperationException("没有该卡片信息是否是配置错误？");
        if (!card.PlayerData.SkillLevel.TryGetValue(SkillID.Value, out var level))
            throw new InvalidOperationException("没有该技能，是否是配置错误？");
        SkillLevel.Value = level;
        return TaskReturn.Success;
    }
}

public class GetItemNumber : ManagerTask<ItemDataManager>
{
    public SharedInt ItemID = new();
    public SharedInt ItemNum = new();

    protected override TaskReturn Ask(ItemDataManager manager)
    {
        ItemNum.Value = manager.GetItemNum(ItemID.Value);
        return TaskReturn.Success;
    }
}

/// <summary>Sets the numbers of a card in the visible fight.</summary>
public class SetRoleNumberById : MonoBehaviorNode
{
    public int RoleId;

    public override TaskReturn OnUpdate()
    {
        var world = SceneManager.Instance!.FocusScene!.FindComponent<MapNode>(false)!.FindComponent<CombatWorld>(false)!;
        world.Require<OriginalNumberInitManager>().SetRoleNumberById(RoleId);
        return TaskReturn.Success;
    }
}

/// <summary>Succeeds when a card belongs to the formation that the player has chosen.</summary>
public class IsInFormation : ManagerTask<CardDataManager>
{
    public int CardId;

    protected override TaskReturn Ask(CardDataManager manager) =>
        manager.CheckCardIsInFormation(CardId) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Lets the catalogue open at a type of buildings when it opens next.</summary>
public class OfferCityBuild : ManagerTask<TaskDataManager>
{
    public int BuildType;

    protected override TaskReturn Ask(TaskDataManager manager)
    {
        manager.TaskGoto[TaskType.BuildCount] = [BuildType];
        return TaskReturn.Success;
    }
}
