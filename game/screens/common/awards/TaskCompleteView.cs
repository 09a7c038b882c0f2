using Engine.Canvas;
using Engine.Machine;
using Framework.Base;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Shows the items that the player has just received, until it is tapped.</summary>
public class TaskCompleteView : TaskCompleteViewBase
{
    /// <summary>The seconds for which the items are shown at least.</summary>
    private const double ShortestTime = 0.4;

    private List<ItemInfo> _awards = [];
    private double _openedAt;

    public override object MakeExample(RunnableNode context) =>
        new List<ItemInfo> { new(ItemIds.Coin, 500), new(32006, 1), new(ItemIds.Diamond, 20) };

    public override void OnStart()
    {
        base.OnStart();
        _openedAt = GameTime.Clock.Seconds;
        _awards = Parameter as List<ItemInfo> ?? [];
        m_TaskAwardList.Datacontext = _awards;
    }

    /// <summary>
    /// A second tap on the button that brought the items isn't meant for them. The screen below hears where they are tapped away.
    /// </summary>
    protected override void OnTapPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (type != UiPointerEventType.Click || GameTime.Clock.Seconds - _openedAt < ShortestTime)
            return;
        Handle!.Close();
        UIEventSystemExtend.Broadcast(UIDefines.TaskComplete.Name, data!.Position);
    }
}

/// <summary>One of the received items. They flip in one after another.</summary>
public class TaskAwardItemBusiness : TaskAwardItemBusinessBase<ItemInfo>
{
    private WonItem _card = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _card = new(Item, m_ItemContainer, m_AwardIcon, m_AwardNum, m_AwardFrame, m_ItemEffect, m_AwardPicture);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (_card.Show(Context!, data, (Index + 1) * WonItem.Step, WonItem.FlipTime).ItemType == (int)ItemType.HeroUnlock)
            m_AwardNum.Text = "新卡牌";
    }
}
