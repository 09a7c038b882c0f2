using System.Globalization;
using Engine.Canvas;
using Engine.Motion;
using Engine.Objects;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Game.Modes;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// The screen of the player's three formations, of which the selected one fights. Cards join and leave by their menus or by drags. The
/// heroes in the city change with the formation.
/// </summary>
public class NewCardFormationPanelView : NewCardFormationPanelViewBase
{
    /// <summary>The height of a card with its menu, and the margin below it.</summary>
    private const float ItemH = 450, ActionH = 15;

    private const float ScrollSeconds = 0.3f;

    private readonly List<string> _formationButtonList = ["1", "2", "3"];
    private readonly List<FettersInfo> _ccurrentFetters = new(8);
    private readonly PressAnimation _bondPress = new(SmallFettersItemBusiness.Reset, SmallFettersItemBusiness.Set);

    private List<PlayerCardInfo> _selectedCardList = new(8);
    private SortedCards _unSelectedCards = null!;
    private UIListItemChangePos _unSelectedListChangedPos = null!, _selectedListChangedPos = null!;
    private RectTransform Content = null!;
    private Tween? _scrolling;

    public CardDataManager CardDataManager { get; private set; } = null!;

    public ScrollView AllCardScrollView { get; private set; } = null!;

    /// <summary>The event that closes the menus of all cards.</summary>
    public Action? CloseDetailMenu { get; set; }

    /// <summary>Whether the player is choosing which card of a full formation is replaced.</summary>
    public bool IsReplaceMode { get; private set; }

    /// <summary>The card that replaces another one; -1 if there is none.</summary>
    public int CurSelectedKey { get; private set; } = -1;

    /// <summary>The tab of the chosen formation.</summary>
    public IUIItemSelector? ItemSelector { get; private set; }

    /// <summary>The parent of the card that follows the finger.</summary>
    internal RectTransform Hand => m_Hand.Transform!;

    public override object? MakeExample(RunnableNode context)
    {
        FormationExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        CardDataManager.GetHaveCardInfo(out var have, out var all);
        m_CountTip.Text = $"{have}/{all}";
        m_SelectedList.Extra = m_OtherList.Extra = m_FormationIdList.Extra = m_SmallFettersList.Extra = this;
        m_ReplaceTop.Active = m_Fetters.Active = false;
        m_SelectedTop.Active = true;
        ExitReplaceMode();
        // The tab of the saved formation selects itself, which also fills the lists of cards.
        m_FormationIdList.Datacontext = _formationButtonList;
    }

    /// <summary>Updates all lists and numbers.</summary>
    public void UpdateTowerFormation()
    {
        m_AverageCost.Text = CardDataManager.GetSelectedFormationAverageCost().ToString("0.0", CultureInfo.InvariantCulture);
        // List items are found by the card's id, so a card must leave one list before the other one shows it.
        m_SelectedList.Datacontext = null;
        _unSelectedCards.Refresh();
        _selectedCardList = CardDataManager.GetSelectedFormation();
        m_SelectedList.Datacontext = _selectedCardList;
        CardDataManager.GetCurrentListFettersInfos(_ccurrentFetters);
        m_SmallFettersList.Datacontext = _ccurrentFetters;
    }

    /// <summary>Selects another formation, which is also used in fights.</summary>
    /// <param name="index">The index of the formation.</param>
    /// <param name="selector">The tab of the formation.</param>
    /// <param name="isInit">Whether the screen is being opened, so that the formation hasn't changed.</param>
    public void SelectUiItem(int index, IUIItemSelector selector, bool isInit)
    {
        ItemSelector?.SetUISelect(false);
        if (!isInit)
            SendHeroes(CardDataManager.GetSelectedFormationIds(), CardDataManager.GetFormationIds(index));
        CardDataManager.DefaultFormationId = index;
        UpdateTowerFormation();
        ItemSelector = selector;
        selector.SetUISelect(true);
    }

    /// <summary>Adds a card to the formation. If that is full, the player chooses which card is replaced.</summary>
    public void Use(PlayerCardInfo card)
    {
        if (CardDataManager.IsCurrentFormationListFull)
            EnterReplaceMode(card);
        else if (Change(() => CardDataManager.AddToFormation(card.Key)))
            ResetScrollRect();
    }

    public bool Remove(PlayerCardInfo card) => Change(() => CardDataManager.RemoveFromFormation(card.Key));

    public void EnterReplaceMode(PlayerCardInfo info)
    {
        var place = _unSelectedListChangedPos.GetItemWorldPosition(_unSelectedCards.Shown.FindIndex(card => card.Key == info.Key));
        IsReplaceMode = true;
        CurSelectedKey = info.Key;
        m_ReplaceTop.Active = true;
        m_SelectedTop.Active = m_OtherList.Active = m_SmallFettersList.Active = false;
        ResetScrollRect();
        UIHelper.Show(Context, UIDefines.NewCardItemMount, new NewCardItemMountViewData(info, place));
    }

    public void ExitReplaceMode()
    {
        if (!IsReplaceMode)
            return;
        IsReplaceMode = false;
        CurSelectedKey = -1;
        m_ReplaceTop.Active = false;
        m_SelectedTop.Active = m_OtherList.Active = m_SmallFettersList.Active = true;
        UIHelper.Hide(Context, UIDefines.NewCardItemMount);
    }

    /// <summary>Replaces a card of the formation with the waiting one. The replaced card moves back to the others.</summary>
    /// <returns>False if this isn't possible. Then nothing has changed.</returns>
    public bool Replace(PlayerCardInfo target, float3 targetPos)
    {
        if (!Change(() => CardDataManager.SwapFormationListData(CurSelectedKey, target.Key)))
            return false;
        SetItemMove(target.Key, targetPos);
        return true;
    }

    /// <summary>Ends the choice, and moves both cards to their new places.</summary>
    public void SetItemMove(int target, float3 targetPos)
    {
        var waiting = CurSelectedKey;
        ExitReplaceMode();
        MoveCard(target, targetPos);
        MoveCard(waiting, m_Mount.Transform!.Position);
    }

    /// <summary>Drops a card that was dragged. If it can't stay there, it moves back.</summary>
    /// <param name="card">The dragged card.</param>
    /// <param name="point">The position of the finger in pixels; null if the drag was cancelled.</param>
    /// <param name="from">The current position of the card's panel.</param>
    internal void Drop(PlayerCardInfo card, float2? point, float3 from)
    {
        var isRefused = point is { } place && !TryPlace(card, place);
        AudioManager.Instance?.PlayUIByEvent(isRefused ? SoundEvents.CardRefused : SoundEvents.CardDropped, 1);
        MoveCard(card.Key, from);
    }

    /// <summary>Whether a point of the screen lies in the row of the formation.</summary>
    internal bool IsInFormation(float2 point) => ScreenSpace.Contains(m_CardListRect.Transform!, point);

    /// <summary>Scrolls until a card is visible together with its menu.</summary>
    public void ShowAllItem(float3 target)
    {
        var view = (RectTransform)Content.Parent!;
        AllCardScrollView.Velocity = default;
        var height = view.Rect.Height;
        var y = view.ToLocal(target).Y - view.Rect.Min.Y;
        var now = Content.LocalPosition.Y;
        var below = y - ItemH / 2 - ActionH;
        var above = y + ItemH / 2 - height;
        if (below >= 0 && above <= 0)
            return;
        var goal = below < 0 ? MathF.Min(now - below, Content.Rect.Height - height / 2) : now - above;
        _scrolling = Content.TweenLocalY(MathF.Max(goal, height / 2), ScrollSeconds);
    }

    /// <summary>Closes the menus of all cards, and the description of bonds.</summary>
    public void CallCloseMenuAction()
    {
        _scrolling?.Kill();
        m_Fetters.Active = false;
        CloseDetailMenu?.Invoke();
    }

    public void ResetScrollRect() => AllCardScrollView.NormalizedPosition = new(0, 1);

    public void CloseWindow()
    {
        ResetScrollRect();
        Handle!.Close(false);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _unSelectedListChangedPos = GetProperty<IUiRect>("OtherList")!.Transform!.GetComponent<UIListItemChangePos>()!;
        _selectedListChangedPos = GetProperty<IUiRect>("SelectedList")!.Transform!.GetComponent<UIListItemChangePos>()!;
        AllCardScrollView = m_ScrollRect.Transform!.GetComponent<ScrollView>()!;
        Content = m_Content.Transform!;
        CardDataManager = Context.Require<CardDataManager>();
        var filter = new CardUnSelectedFilter { CardDataManager = CardDataManager };
        var formationLast = new IsUseInFormationCompare { CardDataManager = CardDataManager };
        var orders = CardOrders.Make("按费用递增", default(IsHaveTowerCompare), formationLast);
        _unSelectedCards = new(CardDataManager, filter, orders, m_OtherList, _unSelectedListChangedPos, m_SortTip);
    }

    protected override void OnSortButtonClick()
    {
        CallCloseMenuAction();
        _unSelectedCards.SortNext();
    }

    protected override void OnCloseClick()
    {
        CallCloseMenuAction();
        CloseWindow();
    }

    protected override void OnHomeClick()
    {
        CallCloseMenuAction();
        UIHelper.GetWindow(Context, false)!.ToRoot();
    }

    protected override void OnCloseMenuPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (type != UiPointerEventType.Down)
            return;
        CallCloseMenuAction();
        ExitReplaceMode();
    }

    /// <summary>Handles touches beside the cards. The scroll view handles drags by itself.</summary>
    protected override void OnSVEventPointer(UiPointerEventType type, PointerEventData? data)
    {
        if (type == UiPointerEventType.Down)
            ExitReplaceMode();
        else if (type is UiPointerEventType.Click or UiPointerEventType.BeginDrag)
            CallCloseMenuAction();
    }

    protected override void OnSmallFettersListEventPointer(UiPointerEventType type, PointerEventData? data)
    {
        _bondPress.Follow(type);
        if (type != UiPointerEventType.Click)
            return;
        CloseDetailMenu?.Invoke();
        m_Fetters.Active = !m_Fetters.Active && _ccurrentFetters.Count > 0;
        if (m_Fetters.Active)
            m_FettersDetailListNode.Datacontext = _ccurrentFetters;
    }

    /// <summary>Removes the heroes who have left the formation from the city, and adds those who have joined.</summary>
    private void SendHeroes(List<int> before, List<int> after)
    {
        // There is none on the world map.
        if (SystemHelper.GetSystem<CityDataSelectSystem>(Context) is not { } city)
            return;
        foreach (var card in before.Except(after))
            city.SetHeroActive(card, false);
        foreach (var card in after.Except(before))
            city.SetHeroActive(card, true);
    }

    /// <summary>Changes the formation, and updates the heroes in the city and the screen. False if the change wasn't possible.</summary>
    private bool Change(Func<bool> change)
    {
        var before = CardDataManager.GetSelectedFormationIds();
        if (!change())
            return false;
        SendHeroes(before, CardDataManager.GetSelectedFormationIds());
        UpdateTowerFormation();
        return true;
    }

    /// <summary>Changes the formation after a card was dropped, unless that was beside it. False if the change isn't possible.</summary>
    private bool TryPlace(PlayerCardInfo card, float2 point)
    {
        var isInRow = IsInFormation(point);
        if (CardDataManager.CheckCardIsInFormation(card.Key))
            return isInRow || !ScreenSpace.Contains(m_ScrollRect.Transform!, point) || Remove(card);
        if (!isInRow)
            return true;
        var row = m_CardListRect.Transform!;
        var slot = (int)((ScreenSpace.ToLocal(row, point).X - row.Rect.Min.X) / row.Rect.Width * CardDataManager.MAXSELECTED);
        if (slot >= _selectedCardList.Count || !CardDataManager.IsCurrentFormationListFull)
            return Change(() => CardDataManager.AddToFormation(card.Key));
        var target = _selectedCardList[slot].Key;
        var place = _selectedListChangedPos.GetItemWorldPosition(slot);
        if (!Change(() => CardDataManager.SwapFormationListData(card.Key, target)))
            return false;
        MoveCard(target, place);
        return true;
    }

    /// <summary>Moves a card from a position to its place in the list that contains it now.</summary>
    private void MoveCard(int key, float3 from)
    {
        _selectedListChangedPos.SetMove(_selectedCardList.FindIndex(card => card.Key == key), from);
        _unSelectedListChangedPos.SetMove(_unSelectedCards.Shown.FindIndex(card => card.Key == key), from);
    }

    /// <summary>Passes the cards that can join the current formation, even those that the player doesn't have yet.</summary>
    private struct CardUnSelectedFilter : IDataFilter<PlayerCardInfo>
    {
        public CardDataManager CardDataManager;

        public readonly bool Pass(PlayerCardInfo data) => data.UseInFormation != 0 && !CardDataManager.CheckCardIsInFormation(data.Key);
    }
}
