using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>The first tasks of the player on the screen of the city. What is done stands first.</summary>
internal sealed class TaskSummary(RunnableNode context)
{
    private readonly TaskDataManager _taskDataManager = context.Require<TaskDataManager>();
    private readonly TaskMainDBModelGen _taskMainDBModelGen = context.Require<TaskMainDBModelGen>();
    private readonly TaskUnlockFilter _filter = new(context.Require<CardDataManager>(), context.Require<TaskMainDBModelGen>());
    private readonly List<TaskInfo> taskInfos = new(32);

    /// <summary>What is hidden without a task.</summary>
    public required IUiRect Box { get; init; }

    /// <summary>What is shown while a reward is waiting.</summary>
    public required IUiRect RedDot { get; init; }

    /// <summary>The text of each task that has room, and the dot before it.</summary>
    public required (IUiText Tip, IUiRect Dot)[] Lines { get; init; }

    /// <summary>Finds all tasks anew.</summary>
    public void Find()
    {
        taskInfos.Clear();
        _taskDataManager.Select(_filter, null, taskInfos);
        UpdateTaskInfo(sort: true);
    }

    /// <summary>Updates a task. If it is done, it moves to the top.</summary>
    public void Update(TaskInfo data)
    {
        var place = data.IsComplete ? -1 : taskInfos.FindIndex(task => task.Key == data.Key);
        if (place < 0)
            return;
        taskInfos[place] = data;
        UpdateTaskInfo(sort: data.IsDone);
    }

    private static int TaskSort(TaskInfo a, TaskInfo b)
    {
        var order = b.Unlock.CompareTo(a.Unlock);
        if (order == 0)
            order = a.IsComplete.CompareTo(b.IsComplete);
        if (order == 0)
            order = b.IsDone.CompareTo(a.IsDone);
        return order == 0 ? a.Key.CompareTo(b.Key) : order;
    }

    private static bool IsOpen(TaskInfo? task) => task is { Unlock: true, IsComplete: false };

    private void UpdateTaskInfo(bool sort)
    {
        if (sort)
            taskInfos.Sort(TaskSort);
        RedDot.Active = taskInfos.Exists(task => task.HasReward);
        Box.Active = taskInfos.Count > 0;
        for (var i = 0; i < Lines.Length; i++)
            ShowTask(taskInfos.ElementAtOrDefault(i), Lines[i].Tip, Lines[i].Dot);
    }

    private void ShowTask(TaskInfo? task, IUiText tip, IUiRect dot)
    {
        dot.Active = IsOpen(task);
        tip.Active = task != null;
        if (task == null)
            return;
        var colour = task.IsDone ? "#FF6C00" : "white";
        tip.Text = $"<color={colour}>{_taskMainDBModelGen.GetData(task.Key)!.DesShort}  {task.Current}/{task.Target}</color>";
    }
}
