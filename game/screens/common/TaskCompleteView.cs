using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows the items that the player has just received, until it is tapped.</summary>
public class TaskCompleteView : TaskCompleteViewBase
{
    private List<ItemInfo> _awards = [];

    public override object MakeExample(RunnableNode context) => new List<ItemInfo> { new(4001, 500), new(32006, 1), new(30002, 20) };

    public override void OnStart()
    {
        base.OnStart();
        _awards = Parameter as List<ItemInfo> ?? [];
        m_TaskAwardList.Datacontext = _awards;
    }

    protected override void OnTapClick() => Handle!.Close();
}

/// <summary>One of the received items. They flip in one after another.</summary>
public class TaskAwardItemBusiness : TaskAwardItemBusinessBase<ItemInfo>
{
    // The times are in seconds.
    private const float Step = 0.2f;
    private const float FlipTime = 0.2f;

    private WonItem _card = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _card = new(m_ItemContainer, m_AwardIcon, m_AwardNum, m_AwardFrame, m_ItemEffect);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (_card.Show(Context!, data, (Index + 1) * Step, FlipTime).ItemType == (int)ItemType.HeroUnlock)
            m_AwardNum.Text = "新卡牌";
    }

    protected override void OnEnd()
    {
        _card.Stop();
        base.OnEnd();
    }
}
