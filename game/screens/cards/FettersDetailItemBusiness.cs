/*
 * Fills the description of a bond and the cells of its cards. FettersDetailItemBusiness turns each
 * pair of the bond's map, a card id and whether it counts, into a FettersCardItemData, and hands
 * the list to m_FettersCardList. FettersCardItemBusiness takes one such record and looks the card
 * up by its id.
 */
using Framework.Assets;
using Game.Data;

namespace Game.Screens;

/// <summary>A card of a bond, and whether it counts for the bond now.</summary>
public record FettersCardItemData(int CardId, bool IsActive);

/// <summary>Describes a bond, and shows the cards that it needs.</summary>
public class FettersDetailItemBusiness : FettersDetailItemBusinessBase<FettersInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            return;
        var bond = data.Info;
        var isActive = data.IsActive;
        // One of the two nodes is active, and only the three texts of that state are written; the
        // others keep their old content.
        m_Acitve.Active = isActive;
        m_UnAcitve.Active = !isActive;
        (isActive ? m_Name : m_Name_UnActive).Text = bond.Name;
        (isActive ? m_Desc : m_Desc_UnActive).Text = bond.GetDesc(isActive);
        (isActive ? m_Condition : m_Condition_UnActive).Text = bond.Condition;
        m_Icon.Asset = (isActive ? bond.SmallIconLight : bond.SmallIconDark).AssetGuid();
        m_FettersCardList.Datacontext = data.AciveMap.Select(card => new FettersCardItemData(card.Key, card.Value)).ToList();
    }
}

public class FettersCardItemBusiness : FettersCardItemBusinessBase<FettersCardItemData>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        // Without data, a manager or a card for the id, the cell keeps what it showed before.
        if (data == null || Context?.FindComponent<CardDataManager>(true)?.GetCardInfo(data.CardId) is not { } card)
            return;
        m_Mask.Active = !data.IsActive;
        m_Icon.Asset = card.CardBaseInfo.SmallIconAssets;
        m_FettersCardBg.Asset = CardFace.FindSmallFrame(Context, card.CardBaseInfo.Quality);
    }
}
