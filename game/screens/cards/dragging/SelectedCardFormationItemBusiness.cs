using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A place in the formation. A tap opens the screen of its card, or replaces the card while the player exchanges one.</summary>
public class SelectedCardFormationItemBusiness : SelectedCardFormationItemBusinessBase<SelectListItem>
{
    public const int NoCard = -1;

    /// <summary>The event that tells all places whether to show that their cards can be replaced.</summary>
    public static readonly string ExchangeImageShowEvent = "SelectedTowerFormationItemBusiness_Exchange";

    public int CardKey => data?.info?.Key ?? NoCard;

    protected override void OnStart()
    {
        base.OnStart();
        UIEventSystemExtend.AddListener<bool>(ExchangeImageShowEvent, ShowExchange);
    }

    protected override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener<bool>(ExchangeImageShowEvent, ShowExchange);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var card = data?.info?.CardBaseInfo;
        m_Image_Cost.Active = card != null;
        m_Txt_Cost.Text = card == null ? "" : Digits.Of(card.Cost);
        m_Image_Icon.Asset = card?.SmallIconAssets ?? "";
        m_Image_Quality.Asset = card == null ? "" : CardFace.FindSmallFrame(Context!, card.Quality);
        ShowExchange(false);
    }

    protected override void OnBtn_ClickClick()
    {
        if (data?.info == null)
            return;
        if (!data.isChangeTeam)
            UIHelper.Show(Context!, UIDefines.CardDescriptionPanel, data.info);
        else if (data.View is RoleReplaceMountView mount)
            mount.Replace(CardKey);
    }

    private void ShowExchange(bool isShown) => m_ExchangeTip.Active = isShown || data is { isChangeTeam: true };
}
