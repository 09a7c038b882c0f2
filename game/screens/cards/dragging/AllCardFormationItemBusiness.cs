using Engine.Canvas;
using Engine.Input;
using Engine.Motion;
using Engine.Objects;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// A card of the list of all cards. A tap opens its screen, and a drag scrolls the list. After a long press, a card that isn't in the
/// formation yet follows the finger.
/// </summary>
public class AllCardFormationItemBusiness : AllCardFormationItemBusinessBase<PlayerCardInfo>
{
    /// <summary>The name of the area behind the places of the formation.</summary>
    private const string FormationGround = "TowerSelectedFormationList";

    private const float PressSeconds = 0.075f;

    private static readonly float2 BarWidth = new(35, 250);
    private static readonly float3 _scale = new(0.9f);

    /// <summary>The distance between the finger and the card, which would otherwise be covered.</summary>
    private static readonly float2 _offset = new(0, 50);

    private CardFormationPanelView _cardFormationPanelView = null!;
    private CardFace _face = null!;
    private float2 _pressedAt;

    /// <summary>Whether the last press was a long one, whose click doesn't count.</summary>
    private bool isLongPress;

    /// <summary>Whether the card follows the finger.</summary>
    private bool _isHeld;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _face = new(m_Image_Icon, m_Bg_Quality, m_Cost_Quality, m_Txt_Cost, m_Text_Cost2, m_Txt_Level, m_Name,
            new(m_Data, m_UpgradeData, m_ExpBar, m_ExpTip, BarWidth));
    }

    protected override void OnEnd()
    {
        PutDown();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _cardFormationPanelView = GetExtra<CardFormationPanelView>() ?? throw new Exception("技能列表未设置Extra");
        _face.Show(Context!, data!);
        m_AlreadyMask.Active = m_AlreadyTip.Active = _cardFormationPanelView.CardDataManager.CheckCardIsInFormation(data!.Key);
    }

    protected override void OnBtn_ClickPointer(UiPointerEventType type, PointerEventData? data)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                isLongPress = false;
                _pressedAt = data!.Position;
                break;
            case UiPointerEventType.LongPress:
                isLongPress = true;
                PickUp();
                var panel = m_Panel.Transform!;
                panel.TweenScale(_scale, PressSeconds).OnComplete(() => panel.TweenScale(1, PressSeconds));
                break;
            case UiPointerEventType.BeginDrag when _isHeld:
                data!.Use();
                break;
            case UiPointerEventType.Dragging when _isHeld:
                Follow(data!.Position);
                break;
            case UiPointerEventType.Up when _isHeld:
                Drop(data!);
                break;
            case UiPointerEventType.Click when !isLongPress:
                UIHelper.Show(Context!, UIDefines.CardDescriptionPanel, this.data);
                break;
        }
    }

    private void PickUp()
    {
        var cards = _cardFormationPanelView.CardDataManager;
        if (!data!.PlayerData.HaveCard || cards.CheckCardIsInFormation(data.Key) || Touches.Count != 1)
            return;
        _isHeld = m_AlreadyMask.Active = true;
        Follow(_pressedAt);
        var card = data.CardBaseInfo;
        UIHelper.Show(_cardFormationPanelView.Context, UIDefines.CardItemTmp, new CardItemTmpData(card.SmallIconAssets, card.Quality));
        if (cards.IsCurrentFormationListFull)
            UIEventSystemExtend.Broadcast(SelectedCardFormationItemBusiness.ExchangeImageShowEvent, true);
    }

    private void Follow(float2 finger)
    {
        var hand = _cardFormationPanelView.Hand;
        hand.LocalPosition = new(ScreenSpace.ToLocal((RectTransform)hand.Parent!, finger) + _offset, 0);
    }

    /// <summary>
    /// Puts the card where the finger was lifted. If a second finger joined or the system ended the touch, nothing changes.
    /// </summary>
    private void Drop(PointerEventData finger)
    {
        PutDown();
        if (finger.Hit is not { } hit || Touches.Count != 1)
            return;
        if (hit.GetComponentInParent<UiListitem>()?.business is SelectedCardFormationItemBusiness place)
            _cardFormationPanelView.SwapFormationList(data!.Key, place.CardKey);
        else if (hit.Name == FormationGround)
            _cardFormationPanelView.SwapFormationList(data!.Key, SelectedCardFormationItemBusiness.NoCard);
    }

    private void PutDown()
    {
        if (!_isHeld)
            return;
        _isHeld = m_AlreadyMask.Active = false;
        UIHelper.Hide(_cardFormationPanelView.Context, UIDefines.CardItemTmp);
        UIEventSystemExtend.Broadcast(SelectedCardFormationItemBusiness.ExchangeImageShowEvent, false);
    }
}
