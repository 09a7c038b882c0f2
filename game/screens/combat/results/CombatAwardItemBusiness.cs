using Game.Data;

namespace Game.Screens;

/// <summary>An item won in a fight. The items flip in one after another, and a tap opens a description.</summary>
public class CombatAwardItemBusiness : CombatAwardItemBusinessBase<ItemInfo>
{
    // The times are in seconds.
    private const float Step = 0.5f;
    private const float FlipTime = 0.5f;

    private WonItem _card = null!;
    private ItemEntityGen _item = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _card = new(Item, m_ItemContainer, m_AwardIcon, m_AwardNum, m_AwardFrame, m_ItemEffect, m_AwardPicture);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _item = _card.Show(Context!, data, (Index + 1) * Step, FlipTime);
        m_New.Active = _item.ItemType == (int)ItemType.HeroUnlock;
        m_AwardNum.Active = !m_New.Active;
    }

    protected override void OnMaskClick() => CommonIntroducePanelView.ShowItem(Context!, m_Mask, _item.Id);
}
