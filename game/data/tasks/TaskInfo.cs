using System.Globalization;
using Framework.Base;

namespace Game.Data;

/// <summary>The player's progress in a task.</summary>
public class TaskInfo : ISavedRecord<TaskInfo>
{
    /// <summary>The task's id.</summary>
    public int Key { get; set; }

    /// <summary>Whether the task is unlocked.</summary>
    public bool Unlock;

    /// <summary>Whether the player has received the reward.</summary>
    public bool IsComplete;

    /// <summary>Whether the goal is reached.</summary>
    public bool IsDone;

    /// <summary>Whether the player can take the reward now.</summary>
    public bool HasReward => Unlock && IsDone && !IsComplete;

    public int Current;
    public int Target;

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text.</summary>
    public static TaskInfo? Read(string text) =>
        text.Split('|') is [var key, var unlock, var complete, ..] && Cells.TryRead(key, out int id)
            && bool.TryParse(unlock, out var isOpen) && bool.TryParse(complete, out var isComplete)
            ? new() { Key = id, Unlock = isOpen, IsComplete = isComplete }
            : null;

    /// <summary>The text form for saves.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Key}|{Unlock}|{IsComplete}");
}

public class TaskNotUnlockFilter : IDataFilter<TaskInfo>
{
    public bool Pass(TaskInfo data) => !data.Unlock;
}

/// <summary>Selects the unlocked tasks whose reward wasn't received yet.</summary>
public class TaskUnCompleteFilter : IDataFilter<TaskInfo>
{
    public bool Pass(TaskInfo data) => data is { Unlock: true, IsComplete: false };
}

/// <summary>Selects the unlocked tasks of certain types whose reward wasn't received yet.</summary>
public class TaskTypeFilter(TaskMainDBModelGen tasks) : IDataFilter<TaskInfo>
{
    public List<TaskType> Ids = [];

    public bool Pass(TaskInfo data) =>
        data is { Unlock: true, IsComplete: false } && tasks.GetData(data.Key) is { } row && Ids.Contains((TaskType)row.TaskType);
}
