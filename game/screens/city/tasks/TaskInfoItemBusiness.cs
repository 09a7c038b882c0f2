using Engine.Canvas;
using Engine.Motion;
using Framework.Assets;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A task with its progress and reward, and a button that takes the reward or leads to where the task can be done.</summary>
public class TaskInfoItemBusiness : TaskInfoItemBusinessBase<TaskInfo>
{
    private static readonly int ShowTrigger = Animator.Id("Show");

    private ClickFilter _clicks;

    private TaskMainPanelView Screen => GetExtra<TaskMainPanelView>()!;

    /// <summary>Takes the reward if there is one, and its button at this place of the screen.</summary>
    public bool TakeReward(float2 place)
    {
        if (data is not { HasReward: true } || !m_Complete.ScreenRect.Contains(place))
            return false;
        Screen.Complete(data);
        return true;
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var rows = Context!.Require<TaskMainDBModelGen>();
        var row = rows.GetData(data!.Key)!;
        m_DoingBg.Active = m_TaskProcessBg.Active = !data.IsDone;
        m_DoneBg.Active = m_GetReward.Active = m_Complete.Active = data.IsDone;
        m_Goto.Active = !data.IsDone && rows.CanGoto(data.Key);
        m_Desc.Text = row.Des;
        m_TaskRewardList.Datacontext = row.GetRewardList();
        m_ProcessTip.Text = $"{data.Current}/{data.Target}";
        m_Process.Progress = Math.Min((float)data.Current / data.Target, 1);
        if (Screen.IsShow)
            m_Panel.Transform!.GetComponent<Animator>()!.SetTrigger(ShowTrigger);
    }

    protected override void OnCompleteButtonPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (_clicks.IsClick(type))
            Screen.Complete(data!);
    }

    protected override void OnGotoButtonPointer(UiPointerEventType type, PointerEventData? pointer)
    {
        if (_clicks.IsClick(type))
            Screen.Goto(data!.Key);
    }
}

/// <summary>An item of a task's reward. A tap opens its description.</summary>
public class TaskRewardItemBusiness : TaskRewardItemBusinessBase<ItemInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var item = Context!.Require<ItemDataManager>().GetItemInfo(data.Key)!;
        m_Icon.Asset = item.Icon.AssetGuid();
        m_Bg.Asset = WonItem.FindFrame(Context, item);
        m_Count.Text = Digits.Of(data.Num);
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, m_Mask, data.Key);
}
