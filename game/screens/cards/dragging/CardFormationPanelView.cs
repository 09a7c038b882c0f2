using System.Globalization;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Lets the player drag cards into the six places of a formation.</summary>
public class CardFormationPanelView : CardFormationPanelViewBase
{
    private readonly List<string> _formationButtonList = ["1", "2", "3"];

    private SortedCards _allTowers = null!;

    public CardDataManager CardDataManager { get; private set; } = null!;

    /// <summary>The tab of the chosen formation.</summary>
    public IUIItemSelector? ItemSelector { get; private set; }

    /// <summary>The parent of the card that follows the finger.</summary>
    internal RectTransform Hand => m_TowerItemTmp.Transform!;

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
        m_AllTowerList.Extra = m_SelectedTowerList.Extra = m_FormationSelectedList.Extra = this;
        // The tab of the saved formation selects itself, which also fills the lists of cards.
        m_FormationSelectedList.Datacontext = _formationButtonList;
        UIEventSystemExtend.AddListener(UIDefines.CardFormationPanel.Name, UpdateTowerFormation);
    }

    public override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener(UIDefines.CardFormationPanel.Name, UpdateTowerFormation);
        base.OnEnd();
    }

    /// <summary>Updates all lists and numbers.</summary>
    public void UpdateTowerFormation()
    {
        m_SelectedTowerList.Datacontext = CardDataManager.GetSelectedFormation(false, this, out _, out var average);
        m_AverageCost.Text = average.ToString("0.0", CultureInfo.InvariantCulture);
        _allTowers.Refresh();
    }

    /// <summary>Selects another formation, which is also used in fights.</summary>
    public void SelectUiItem(int index, IUIItemSelector selector)
    {
        ItemSelector?.SetUISelect(false);
        CardDataManager.DefaultFormationId = index;
        UpdateTowerFormation();
        ItemSelector = selector;
        selector.SetUISelect(true);
    }

    /// <summary>
    /// Replaces a card of the formation with another one. If the replaced card is -1, the new one is added, provided there is room.
    /// </summary>
    public void SwapFormationList(int sourceKey, int targetKey)
    {
        if (targetKey < 0 ? CardDataManager.AddToFormation(sourceKey) : CardDataManager.SwapFormationListData(sourceKey, targetKey))
            UpdateTowerFormation();
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        CardDataManager = Context.Require<CardDataManager>();
        _allTowers = new(
            CardDataManager, new TowerSelectedFilter(),
            CardOrders.Make("按费用递增加", new IsUseInFormationCompare { CardDataManager = CardDataManager }),
            m_AllTowerList, GetProperty<IUiRect>("AllTowerList")!.Transform!.GetComponent<UIListItemChangePos>()!, m_SortTip);
    }

    protected override void OnSortButtonClick() => _allTowers.SortNext();

    protected override void OnBtn_CloseClick() => Handle!.Close(false);
}

/// <summary>The tab of a formation.</summary>
public class FormationSelectedItemBusiness : FormationSelectedItemBusinessBase<string>, IUIItemSelector
{
    private CardFormationPanelView _cardFormationPanelView = null!;
    private bool isFirstRefresh;

    public void SetUISelect(bool select)
    {
        m_Select.Active = select;
        m_UnSelect.Active = !select;
    }

    protected override void OnStart()
    {
        base.OnStart();
        _cardFormationPanelView = GetExtra<CardFormationPanelView>() ?? throw new Exception("备选列表未设置Extra");
        isFirstRefresh = true;
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Txt_FormationName.Text = data!;
        SetUISelect(false);
        if (!isFirstRefresh || Index != _cardFormationPanelView.CardDataManager.DefaultFormationId)
            return;
        isFirstRefresh = false;
        _cardFormationPanelView.SelectUiItem(Index, this);
    }

    protected override void OnUI_ClickClick() => _cardFormationPanelView.SelectUiItem(Index, this);
}
