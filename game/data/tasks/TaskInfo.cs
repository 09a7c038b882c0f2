using System.Globalization;
using Framework.Base;

namespace Game.Data;

/// <summary>How far the player is with a task.</summary>
public class TaskInfo : IDataElement<int>
{
    /// <summary>The task's id.</summary>
    public int Key { get; set; }

    /// <summary>Whether it is open.</summary>
    public bool Unlock;

    /// <summary>Whether the player has its reward.</summary>
    public bool IsComplete;

    /// <summary>Whether its goal is reached.</summary>
    public bool IsDone;

    public int Current;
    public int Target;

    /// <summary>Null where the text was never written by <see cref="ToString"/>.</summary>
    public static TaskInfo? Read(string text) =>
        text.Split('|') is [var key, var unlock, var complete, ..] && Cells.TryRead(key, out int id)
            && bool.TryParse(unlock, out var isOpen) && bool.TryParse(complete, out var isComplete)
            ? new() { Key = id, Unlock = isOpen, IsComplete = isComplete }
            : null;

    /// <summary>As it is saved.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Key}|{Unlock}|{IsComplete}");
}

public class TaskNotUnlockFilter : IDataFilter<TaskInfo>
{
    public bool Pass(TaskInfo data) => !data.Unlock;
}

/// <summary>The open tasks.</summary>
public class TaskUnCompleteFilter : IDataFilter<TaskInfo>
{
    public bool Pass(TaskInfo data) => data is { Unlock: true, IsComplete: false };
}

/// <summary>The open tasks of some types.</summary>
public class TaskTypeFilter(TaskMainDBModelGen tasks) : IDataFilter<TaskInfo>
{
    public List<TaskType> Ids = [];

    public bool Pass(TaskInfo data) =>
        data is { Unlock: true, IsComplete: false } && tasks.GetData(data.Key) is { } row && Ids.Contains((TaskType)row.TaskType);
}
