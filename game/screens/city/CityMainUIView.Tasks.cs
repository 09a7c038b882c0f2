/*
 * Keeps a sorted list of the player's tasks, shows its first two in the summary and sets the red
 * dots for tasks and building. BeginTasks creates the filter, registers the observers and loads
 * the list through GetTaskInfo; EndTasks removes the observers. Later changes arrive in
 * NofityDATA, and both ways end in UpdateTaskInfo, which redraws the summary.
 */
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

// The summary of the tasks, and the red dots of buttons.
public partial class CityMainUIView : IDataObserver<TaskInfo>, IDataObserver<CityBuildingInfo>
{
    private readonly List<TaskInfo> taskInfos = new(32);
    private TaskUnlockFilter _filter = null!;

    public bool CanNotify(TaskInfo data) => true;

    /// <summary>Updates a task in the summary. If it is done, it moves to the top.</summary>
    public void NofityDATA(TaskInfo data)
    {
        // A completed task, or one that isn't in the list, leaves the summary as it is.
        var place = data.IsComplete ? -1 : taskInfos.FindIndex(task => task.Key == data.Key);
        if (place < 0)
            return;
        taskInfos[place] = data;
        // Mere progress keeps the order, so the lines don't change places.
        UpdateTaskInfo(sort: data.IsDone);
    }

    public bool CanNotify(CityBuildingInfo data) => true;

    public void NofityDATA(CityBuildingInfo data) => ShowBuildRedDot();

    /// <summary>Reloads the summary of the tasks.</summary>
    public void GetTaskInfo()
    {
        taskInfos.Clear();
        _taskDataManager.Select(_filter, null, taskInfos);
        UpdateTaskInfo(sort: true);
    }

    private static int TaskSort(TaskInfo a, TaskInfo b)
    {
        // Swapping a and b puts true first: unlocked tasks lead, then those not completed, then
        // those done. The lower key decides the rest, so of two open tasks a done 12 precedes an
        // unfinished 5.
        var order = b.Unlock.CompareTo(a.Unlock);
        if (order == 0)
            order = a.IsComplete.CompareTo(b.IsComplete);
        if (order == 0)
            order = b.IsDone.CompareTo(a.IsDone);
        return order == 0 ? a.Key.CompareTo(b.Key) : order;
    }

    private static bool IsOpen(TaskInfo? task) => task is { Unlock: true, IsComplete: false };

    private void BeginTasks()
    {
        // GetTaskInfo selects with this filter, so it must exist before the load below.
        _filter = new(_cardDataManager, _taskMainDBModelGen);
        _taskDataManager.AddElementObserver(this);
        _cityBuildingDataManager.AddElementObserver(this);
        GetTaskInfo();
    }

    private void EndTasks()
    {
        _taskDataManager.RemoveElementObserver(this);
        _cityBuildingDataManager.RemoveElementObserver(this);
    }

    private void ShowBuildRedDot() =>
        m_BuildRedDot.Active = Has(CityOperationFunctionStatus.BuildFunction) && _cityBuildingDataManager.CanBuild();

    private void UpdateTaskInfo(bool sort)
    {
        if (sort)
            taskInfos.Sort(TaskSort);
        // Looks at the whole list, so a reward beyond the two visible lines also lights the dot.
        m_TaskRedDot.Active = taskInfos.Exists(task => task.HasReward);
        m_TaskContainerBg.Active = taskInfos.Count > 0;
        // Past the end of the list this gives null, and ShowTask then hides the line and its dot.
        ShowTask(taskInfos.ElementAtOrDefault(0), m_TaskShortTip1, m_Dot1);
        ShowTask(taskInfos.ElementAtOrDefault(1), m_TaskShortTip2, m_Dot2);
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
