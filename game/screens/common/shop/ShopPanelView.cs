using Engine.Canvas;
using Engine.Objects;
using Framework.Base;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

public record ShopTypeGoods(int GoodsType, List<ShopEntityGen> GoodsList);

/// <summary>The shop. The goods of all tabs lie side by side, and the tab of the visible goods is selected.</summary>
public class ShopPanelView : ShopPanelViewBase
{
    private const float ScrollSeconds = 0.25f;

    private readonly List<ShopTypeGoods> _groups = [];

    private ItemDataManager _items = null!;
    private ScrollView _scroll = null!;
    private Action<int>? _tabChanged;

    /// <summary>Whether the view is scrolling to the goods of a tab. Tabs that it passes aren't selected.</summary>
    private bool _isScrolling;

    /// <summary>The tab whose goods are visible; 0 before the first one is selected.</summary>
    public int CurShopType
    {
        get;
        private set
        {
            if (value == field)
                return;
            field = value;
            _tabChanged?.Invoke(value);
        }
    }

    /// <summary>The sounds for asking, refusing and buying.</summary>
    public UiAudioUseList? Sounds => m_ShopPanel.Transform!.GetComponent<UiAudioUseList>();

    public override object? MakeExample(RunnableNode context)
    {
        CardExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _items = Context.Require<ItemDataManager>();
        m_AllGoodsList.Extra = m_GoodsTypeBtnList.Extra = this;
        OnItemNumChange(ItemIds.Coin);
        OnItemNumChange(ItemIds.Diamond);
        _items.AddChangedListen(OnItemNumChange);

        _groups.Clear();
        _groups.AddRange(Context.Require<ShopDBModelGen>().Values
            .GroupBy(goods => goods.Type).Select(group => new ShopTypeGoods(group.Key, [.. group])));
        var types = Context.Require<ShopTypeDBModelGen>();
        var tabs = _groups.ConvertAll(group => types.GetData(group.GoodsType));
        if (tabs.Contains(null))
        {
            Log.Error("Goods Type Not Found Or None Goods");
            return;
        }
        m_AllGoodsList.Datacontext = _groups;
        m_GoodsTypeBtnList.Datacontext = tabs;
        _scroll.ValueChanged.Add(OnScrollViewHorizontalPositionChange);
    }

    public override void OnEnd()
    {
        _items.RemoveChangedListen(OnItemNumChange);
        _scroll.ValueChanged.Remove(OnScrollViewHorizontalPositionChange);
        base.OnEnd();
    }

    /// <summary>Adds a listener that is called when another tab is selected.</summary>
    public void AddListener(Action<int> listener) => _tabChanged += listener;

    public void RemoveListener(Action<int> listener) => _tabChanged -= listener;

    /// <summary>Selects a tab, and scrolls to its goods.</summary>
    public void ScrollToTypePos(int type)
    {
        var index = _groups.FindIndex(group => group.GoodsType == type);
        if (index < 0)
            return;
        CurShopType = type;
        _isScrolling = true;
        m_AllGoodsList.ScrollTo(index, ScrollSeconds);
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _scroll = m_AllGoodsListScrollViewRect.Transform!.GetComponent<ScrollView>()!;
    }

    protected override void OnBackBtnClick() => Handle!.Close(false);

    protected override void OnHomeBtnClick() => Handle!.Close(false);

    protected override void OnCoinBgClick() => CommonIntroducePanelView.ShowItem(Context, m_CoinBg, ItemIds.Coin);

    protected override void OnDiamondBgClick() => CommonIntroducePanelView.ShowItem(Context, m_DiamondBg, ItemIds.Diamond);

    /// <summary>Selects the tab whose goods are nearest to the centre, or the first one of two.</summary>
    private void OnScrollViewHorizontalPositionChange(float2 position)
    {
        if (_isScrolling)
        {
            // The event of the last step comes after the scrolling has ended.
            _isScrolling = _scroll.IsScrolling;
            return;
        }
        CurShopType = _groups[Enumerable.Range(0, _groups.Count).MinBy(index => MathF.Abs(FindPosition(index) - position.X))].GoodsType;
    }

    /// <summary>
    /// The position of the view when it shows a group. The content contains the template of the list, and then a cell for each group.
    /// </summary>
    private float FindPosition(int group) => _scroll.FindPosition((RectTransform)_scroll.Content!.GetChild(group + 1)).X;

    private void OnItemNumChange(int id)
    {
        if (id == ItemIds.Coin)
            m_CoinNum.Text = Digits.Of(_items.GetItemNum(id));
        else if (id == ItemIds.Diamond)
            m_DiamondNum.Text = Digits.Of(_items.GetItemNum(id));
    }
}

/// <summary>A tab of the shop.</summary>
public class GoodsTypeBtnItemBusiness : GoodsTypeBtnItemBusinessBase<ShopTypeEntityGen>
{
    private ShopPanelView _shop = null!;

    protected override void OnStart()
    {
        base.OnStart();
        _shop = GetExtra<ShopPanelView>() ?? throw new Exception("GoodsTypeBtnItemBusiness Extra Not Set");
        _shop.AddListener(ShowChoice);
    }

    protected override void OnEnd()
    {
        _shop.RemoveListener(ShowChoice);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("GoodsTypeBtnItemBusiness Data Is Null");
        m_GoodsTypeName.Text = m_GoodsTypeName_selected.Text = data.Name;
        ShowChoice(_shop.CurShopType);
    }

    protected override void OnGoodsTypeBtnClick() => _shop.ScrollToTypePos(data!.Id);

    private void ShowChoice(int type)
    {
        m_Selected.Active = type == data!.Id;
        m_GoodsTypeName.Active = type != data.Id;
    }
}

/// <summary>The goods of one tab, below the tab's name.</summary>
public class ShopTypeItemListItemBusiness : ShopTypeItemListItemBusinessBase<ShopTypeGoods>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("ShopTypeItemListItemBusiness Data Is Null");
        m_TypeGoodsList.Extra = GetExtra<ShopPanelView>() ?? throw new Exception("ShopTypeItemListItemBusiness Extra Not Set");
        m_TypeText.Text = Context!.Require<ShopTypeDBModelGen>().GetData(data.GoodsType)!.Name;
        m_TypeGoodsList.Datacontext = data.GoodsList;
    }
}
