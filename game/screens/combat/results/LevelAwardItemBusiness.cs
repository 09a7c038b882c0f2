/*
 * Binds one won item to its icon and number fields once, then shows it on each refresh.
 */
using Game.Data;

namespace Game.Screens;

/// <summary>An item that the stars of a level bring.</summary>
public class LevelAwardItemBusiness : LevelAwardItemBusinessBase<ItemInfo>
{
    private WonItem _card = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _card = new(Item, m_ItemContainer, m_AwardIcon, m_AwardNum);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // The first item passes one Step, the third three.
        _card.Show(Context!, data, (Index + 1) * WonItem.Step);
    }
}
