using Engine.Canvas;
using Engine.Input;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// A card that can join formations. A tap opens its menu. A drag across the list's direction takes the card along, and so does a drag that
/// reaches the formation; other drags scroll the list.
/// </summary>
public class NewAllCardFormationItemBusiness : NewAllCardFormationItemBusinessBase<PlayerCardInfo>
{
    private const float PressSeconds = 0.075f;

    private static readonly float3 _scale = new(0.9f);

    private NewCardFormationPanelView _cardFormationPanelView = null!;
    private RectTransform _panel = null!;
    private Transform _home = null!;
    private UiCanvas _menu = null!;
    private bool _isDrage;

    /// <summary>The position of the dragged panel relative to the finger; null if the panel isn't dragged.</summary>
    private float2? _grip;

    /// <summary>The scroll view around the list; null for the cards in the formation.</summary>
    private ScrollView? Scroll => List.ScrollView;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _panel = m_Panel.Transform!;
        _home = _panel.Parent!;
        _menu = m_SelectedMenu.Transform!.GetComponent<UiCanvas>()!;
    }

    protected override void OnStart()
    {
        base.OnStart();
        _cardFormationPanelView = GetExtra<NewCardFormationPanelView>() ?? throw new Exception("技能列表未设置Extra");
        _cardFormationPanelView.CloseDetailMenu += CloseMenu;
        CloseMenu();
        ResetPanel();
    }

    protected override void OnEnd()
    {
        _cardFormationPanelView.CloseDetailMenu -= CloseMenu;
        ReturnPanel();
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var cards = _cardFormationPanelView.CardDataManager;
        var icons = Context!.Require<CommonResManger>();
        var card = data!.CardBaseInfo;
        var isMine = data.PlayerData.HaveCard;
        m_Txt_Cost.Text = Digits.Of(card.Cost);
        m_Image_Icon.Asset = card.IconAssets;
        m_Img_QualityLine.Asset = icons.Get("TowerFormationPanel", $"big_bg_quality_line{card.Quality}");
        m_Bg_Quality.Asset = CardFace.FindFrame(Context, card.Quality);
        m_Cost_Quality.Asset = icons.Get("TowerFormationPanel", $"cost_quality{(card.Quality < 3 ? 1 : 3)}");
        m_Name.Text = card.Name;
        m_Unlock1.Active = m_Unlock2.Active = !isMine;
        m_Data.Active = m_Level.Active = m_FeatureNode.Active = isMine;
        m_UpgradeTip.Active = isMine && cards.CardSkillCanUpgrade(data.Key);
        m_UpgradeData.Active = m_GateTip.Active = false;
        if (isMine)
            ShowLevel(cards);
        else
            ShowSource(cards);
    }

    protected override void OnBtn_ClickPointer(UiPointerEventType type, PointerEventData? data)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                if (!m_SelectedMenu.Active)
                    _cardFormationPanelView.CallCloseMenuAction();
                _isDrage = false;
                break;
            case UiPointerEventType.BeginDrag:
                _isDrage = true;
                // The card passes drags on to the scroll view itself, so that it can still be taken along later in the drag.
                data!.Use();
                if (Scroll is { } scroll && Scrolls(scroll, data))
                    scroll.OnBeginDrag(data);
                else
                    Lift(data);
                break;
            case UiPointerEventType.Dragging:
                Drag(data!);
                break;
            case UiPointerEventType.EndDrag:
                EndDrag(data!);
                break;
            case UiPointerEventType.Click when !_isDrage && this.data!.PlayerData.HaveCard:
                Tap();
                break;
        }
    }

    protected override void OnBtn_DetailClick()
    {
        _cardFormationPanelView.CallCloseMenuAction();
        UIHelper.Show(Context!, UIDefines.CardDescriptionPanel, data);
    }

    protected override void OnBtn_UpgradeClick() => OnBtn_DetailClick();

    protected override void OnBtn_UseClick()
    {
        _cardFormationPanelView.CallCloseMenuAction();
        _cardFormationPanelView.Use(data!);
    }

    protected override void OnBt_RemoveClick()
    {
        _cardFormationPanelView.CallCloseMenuAction();
        _cardFormationPanelView.Remove(data!);
    }

    private void ShowLevel(CardDataManager cards)
    {
        m_Txt_Level.Text = string.Format(m_Txt_Level.Format, data!.PlayerData.CardLevel);
        m_Feature.Asset = cards.GetFeature(data.CardBaseInfo.Feature)?.IconAssets.AssetGuid() ?? "";
        var part = m_ExpBar.Progress = cards.GetCurrentExpScale(data.Key);
        if (cards.GetCardNumber(data.Key, data.PlayerData.CardLevel + 1) is not { } next)
        {
            m_ExpTip.Text = "MAX";
            return;
        }
        m_ExpTip.Text = $"{Context!.Require<ItemDataManager>().GetItemNum(data.CardBaseInfo.ExpID)}/{next.ExpCount}";
        m_UpgradeData.Active = part >= 1;
        m_Data.Active = !m_UpgradeData.Active;
    }

    private void ShowSource(CardDataManager cards)
    {
        var level = cards.GetUnlockChapterId(data!.Key);
        m_GateTip.Active = level != -1;
        m_GateTip.Text = string.Format(m_GateTip.Format, Context!.Require<ChapterSectionLevelDBModelGen>().GetData(level)?.Name);
    }

    private void Tap()
    {
        var isInFormation = _cardFormationPanelView.CardDataManager.CheckCardIsInFormation(data!.Key);
        if (isInFormation && _cardFormationPanelView.IsReplaceMode)
        {
            if (_cardFormationPanelView.Replace(data, _panel.Position))
                Audio?.PlayUIByEvent(SoundEvents.CardReplaced, 1);
            return;
        }
        Audio?.PlayUIByEvent(SoundEvents.CardTapped, 1);
        _panel.TweenScale(_scale, PressSeconds).OnComplete(() => _panel.TweenScale(1, PressSeconds));
        if (m_SelectedMenu.Active)
        {
            CloseMenu();
            return;
        }
        _cardFormationPanelView.CallCloseMenuAction();
        if (Scroll != null)
            _cardFormationPanelView.ShowAllItem(_panel.Position);
        _menu.SortingOrder = List.GameObject.GetComponentInParent<UiCanvas>()!.SortingOrder + 1;
        m_SelectedMenu.Active = m_Btn_Detail.Active = true;
        m_Btn_Upgrade.Active = false;
        m_Btn_Use.Active = !isInFormation;
        m_Bt_Remove.Active = isInFormation;
    }

    private void CloseMenu() => m_SelectedMenu.Active = false;

    /// <summary>
    /// Whether a drag moves the list, and not the card. Where all cards can be seen, only the room for the menu of the last ones makes the
    /// list longer than its view, and whoever drags a card upwards wants it in the formation.
    /// </summary>
    private bool Scrolls(ScrollView scroll, PointerEventData pointer)
    {
        var menu = _panel.Rect.Height - m_Btn_Click.Transform!.Rect.Height;
        var isWhole = scroll.Content!.Rect.Height - menu <= scroll.RectTransform.Rect.Height;
        return scroll.Follows(pointer) && !(isWhole && pointer.Position.Y > pointer.PressPosition.Y);
    }

    private void Drag(PointerEventData pointer)
    {
        if (_grip == null && (Scroll == null || _cardFormationPanelView.IsInFormation(pointer.Position)))
            Lift(pointer);
        if (_grip is { } grip)
            _panel.LocalPosition = new(ScreenSpace.ToLocal(_cardFormationPanelView.Hand, pointer.Position) + grip, 0);
        else
            Scroll?.OnDrag(pointer);
    }

    /// <summary>
    /// Puts the card where the finger was lifted. If a second finger joined or the system ended the touch, nothing changes.
    /// </summary>
    private void EndDrag(PointerEventData pointer)
    {
        if (_grip == null)
        {
            Scroll?.OnEndDrag(pointer);
            return;
        }
        var from = _panel.Position;
        ReturnPanel();
        _cardFormationPanelView.Drop(data!, pointer.Hit != null && Touches.Count == 1 ? pointer.Position : null, from);
    }

    /// <summary>Takes the card out of its list, if it belongs to the player and isn't moving to its place any more.</summary>
    private void Lift(PointerEventData pointer)
    {
        if (!data!.PlayerData.HaveCard || _cardFormationPanelView.IsReplaceMode || _panel.LocalPosition != default)
            return;
        _cardFormationPanelView.CallCloseMenuAction();
        if (Scroll is { } scroll)
        {
            scroll.OnEndDrag(pointer);
            scroll.Velocity = default;
        }
        var hand = _cardFormationPanelView.Hand;
        _panel.SetParent(hand);
        _grip = new float2(_panel.LocalPosition.X, _panel.LocalPosition.Y) - ScreenSpace.ToLocal(hand, pointer.Position);
        Audio?.PlayUIByEvent(SoundEvents.CardTaken, 1);
    }

    private void ResetPanel()
    {
        _panel.LocalPosition = default;
        _panel.LocalScale = new(1);
    }

    private void ReturnPanel()
    {
        if (_grip == null)
            return;
        _grip = null;
        _panel.SetParent(_home, keepWorldPlace: false);
        _panel.SiblingIndex = 0;
        ResetPanel();
    }
}
