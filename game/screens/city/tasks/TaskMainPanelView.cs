using System.Collections;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Lists the open tasks, with buttons that take the rewards of finished ones and lead to the others.</summary>
public class TaskMainPanelView : TaskMainPanelViewBase
{
    /// <summary>The seconds after opening in which new cells appear without an animation.</summary>
    private const float SettleTime = 0.3f;

    private static readonly DatacompareSequence<TaskInfo> _order = new([default(IsTaskDoneCompare), default(TaskIdCompare)]);

    private readonly List<TaskInfo> _shown = [];
    private TaskDataManager _tasks = null!;
    private TaskMainDBModelGen _rows = null!;
    private TaskUnlockFilter _filter = null!;
    private Coroutine? _settling;

    /// <summary>The city's screen; null if this screen is shown alone.</summary>
    private CityMainUIView? _city;

    public bool IsShow { get; private set; }

    public override object? MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        var tasks = context.Require<TaskDataManager>();
        foreach (var id in new[] { 101, 102, 103, 104, 107 })
            tasks.CompleteTask(id);
        context.Require<TechnologyDataManager>().PassTechnology(1001);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _tasks = Context.Require<TaskDataManager>();
        _rows = Context.Require<TaskMainDBModelGen>();
        _filter = new(_tasks.CardDataManager, _rows);
        _city = Parameter as CityMainUIView;
        m_TaskInfoList.Extra = this;
        UIEventSystemExtend.AddListener<float2>(UIDefines.TaskComplete.Name, TakeNext);
        SetTaskList();
        // Wherever he left the list the last time, what is done stands at the top.
        if (m_TaskInfoList.ScrollView is { } view)
            view.NormalizedPosition = new(0, 1);
    }

    public override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener<float2>(UIDefines.TaskComplete.Name, TakeNext);
        RoutineManager.Stop(ref _settling);
        base.OnEnd();
    }

    /// <summary>Gives the player the reward of a finished task, once.</summary>
    public void Complete(TaskInfo task)
    {
        if (!default(DoneFilter).Pass(task) || !_tasks.CompleteTask(task.Key))
            return;
        UIHelper.Show(Context, UIDefines.TaskComplete, _rows.GetData(task.Key)!.GetRewardList());
        SetTaskList();
        GetTaskInfo();
    }

    /// <summary>Leads to where a task can be done.</summary>
    public void Goto(int taskId)
    {
        Handle!.Close();
        if (_city != null && _rows.GetData(taskId) is { } row)
            new TaskJump(_city, _tasks).Go((TaskType)row.TaskType, row.GetTaskParam());
    }

    public void GetTaskInfo() => _city?.GetTaskInfo();

    protected override void OnCloseClick() => Handle!.Close(fade: true);

    protected override void OnClose1Click() => Handle!.Close(fade: true);

    /// <summary>The tap that puts one reward away takes the next one, if it lies on its button.</summary>
    private void TakeNext(float2 place)
    {
        if (!m_ScrollViewRect.ScreenRect.Contains(place))
            return;
        var items = new List<UiListitem>();
        m_ScrollViewRect.Transform!.GameObject.GetComponentsInChildren(items);
        items.Exists(item => item.business is TaskInfoItemBusiness task && task.TakeReward(place));
    }

    private void SetTaskList()
    {
        RoutineManager.Stop(ref _settling);
        _settling = RoutineManager.Instance.Start(Settle());
        _tasks.Select(_filter, _order, _shown);
        m_NoneTip.Active = _shown.Count == 0;
        m_ScrollViewRect.Active = _shown.Count > 0;
        if (_shown.Count > 0)
            m_TaskInfoList.Datacontext = _shown;
    }

    private IEnumerator Settle()
    {
        IsShow = false;
        yield return new WaitForSeconds(SettleTime);
        IsShow = true;
    }
}

/// <summary>Selects finished tasks whose reward hasn't been taken yet.</summary>
public struct DoneFilter : IDataFilter<TaskInfo>
{
    public readonly bool Pass(TaskInfo data) => data.HasReward;
}

/// <summary>Sorts finished tasks to the top.</summary>
public struct IsTaskDoneCompare : IDatacompare<TaskInfo>
{
    public readonly int Compare(TaskInfo a, TaskInfo b) => b.IsDone.CompareTo(a.IsDone);
}

public struct TaskIdCompare : IDatacompare<TaskInfo>
{
    public readonly int Compare(TaskInfo a, TaskInfo b) => a.Key.CompareTo(b.Key);
}
