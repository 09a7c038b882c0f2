namespace Game.Data;

/// <summary>The type of a task's goal.</summary>
public enum TaskType
{
    BuildUpgradeLevel = 1000,
    BuildUpgradeLevelWithCount = 1001,
    BuildCount = 1002,
    CardUpgradeLevel = 2000,
    CardUpgradeLevelWithCount = 2001,
    UnlockCardCount = 2002,
    UnlockCardCountWithQuality = 2003,
    CardSkillLevelWithCount = 2004,
    PassGateWithId = 3000,
    PassGateCount = 3001,
    StudyTechnologyWithId = 4000,
    StudyTechnologyCount = 4001,
    BaseCardLevel = 5000,
}

public partial class TaskMainEntityGen
{
    /// <summary>The ids of the tasks that must be completed before this one.</summary>
    public List<int> GetUnlockNeedIds() => Cells.ReadNumbers(PrevTask);

    public List<int> GetTaskParam() => Cells.ReadNumbers(TaskParam);

    /// <summary>The rewards. An invalid entry becomes an item with the id -1.</summary>
    public List<ItemInfo> GetRewardList() => Reward.Length == 0 ? [] : [.. Reward.Split('|').Select(item => new ItemInfo(item))];
}

public partial class TaskMainDBModelGen
{
    /// <summary>Whether the task has a place to which the player can be led.</summary>
    public bool CanGoto(int taskId) => GetData(taskId) is { } task && task.TaskType != (int)TaskType.BaseCardLevel;
}
