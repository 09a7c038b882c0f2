/*
 * Shows records by key in items that already stand in the view, and keeps at most one of them
 * selected. The first read of ItemsDic gathers the items and the provider of their businesses;
 * Initialize then hands the businesses out. Setting Datacontext only marks the map, and
 * OnLateFrame refreshes the items whose keys the records hold. A click or SelectAtKey on a
 * selectable item ends in Choose, which tells the old item, the new one and then OnSelected. Items
 * pass these calls to their business through Tell, so an exception there is logged and the map
 * goes on.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Objects;
using Framework.Base;
using Framework.Services;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Items that stand where the view's author put them. Each shows the record of its key.</summary>
public class UiFixedMap : UiRunnableComponent, IInitializable, IPointerClickHandler
{
    private IUiFixedListitemBusinessProvider? businessType;

    /// <summary>
    /// Built once: changes to Items or to a Key after the first read of ItemsDic don't reach it.
    /// </summary>
    [NonSerialized]
    private Dictionary<string, UiFixedMapitem>? _itemsDic;

    [NonSerialized]
    private UiFixedMapitem? m_SelectedItem;

    [NonSerialized]
    private IDictionary? m_datacontext;

    /// <summary>The items: those below the map, unless an author names others.</summary>
    public List<UiFixedMapitem> Items = [];

    /// <summary>The items by key. Of two with the same key, the later one counts.</summary>
    public Dictionary<string, UiFixedMapitem> ItemsDic => _itemsDic ??= Collect();

    public IDictionary? Datacontext
    {
        get => m_datacontext;
        // Null leaves the items as they are: the mark stays until there are records for
        // OnLateFrame to go through.
        set
        {
            m_datacontext = value;
            VisiabilityDirty = true;
        }
    }

    /// <summary>The key that was asked for last; its item may not be selectable.</summary>
    [field: NonSerialized]
    public string? SelectedKey { get; private set; }

    /// <summary>Called with the selected key, or without one when the selection ends.</summary>
    public Action<UiFixedMap, string?>? OnSelected { get; set; }
    public Action<UiFixedMap, string>? OnClicked { get; set; }

    /// <summary>Whether the items are refreshed at the end of the frame.</summary>
    internal bool VisiabilityDirty { get; set; }

    public void Initialize()
    {
        // Reading ItemsDic runs Collect, which sets businessType before the first Create.
        foreach (var item in ItemsDic.Values)
            item.Initialize(this, businessType?.Create());
    }

    /// <summary>
    /// A null or empty key ends the selection. Any other must be in ItemsDic, whose indexer throws
    /// for a missing key.
    /// </summary>
    public void SelectAtKey(string? key)
    {
        // Stays even if the item can't be selected. With "a" chosen and "b" not selectable, asking
        // for "b" leaves m_SelectedItem at "a", and OnStart sees the difference and asks for "b"
        // again.
        SelectedKey = key;
        if (string.IsNullOrEmpty(key))
            UnScelect();
        else if (ItemsDic[key].Selectable)
            Choose(ItemsDic[key]);
    }

    public void UnScelect()
    {
        if (m_SelectedItem is not { } item)
            return;
        // Cleared before anyone is told, so a handler that chooses another item isn't undone here.
        m_SelectedItem = null;
        SelectedKey = null;
        item.Selected(false);
        OnSelected?.Invoke(this, null);
    }

    public void RefreshImmediate(string key, object? record)
    {
        // The record of a key without an item isn't stored either.
        if (!ItemsDic.TryGetValue(key, out var item))
            return;
        if (m_datacontext != null)
            m_datacontext[key] = record;
        item.Refresh();
    }

    /// <summary>
    /// The first interactable item under the pointer takes the click, even where items overlap. A
    /// click beside them leaves the selection alone.
    /// </summary>
    public void OnPointerClick(PointerEventData data)
    {
        foreach (var item in ItemsDic.Values)
        {
            if (!item.Interactable || !ScreenSpace.Contains(item.RectTransform, data.Position, UiRoot.Instance?.UiCamera))
                continue;
            item.OnClick();
            OnClicked?.Invoke(this, item.Key);
            if (item.Selectable)
                Choose(item);
            return;
        }
    }

    public override void OnStart()
    {
        base.OnStart();
        if (m_SelectedItem != null && m_SelectedItem.Key != SelectedKey)
            SelectAtKey(SelectedKey);
    }

    protected override void OnLateFrame()
    {
        if (!VisiabilityDirty || m_datacontext == null)
            return;
        // Cleared first, so that records set during a refresh mark the map for another pass.
        VisiabilityDirty = false;
        foreach (string key in m_datacontext.Keys)
        {
            if (ItemsDic.TryGetValue(key, out var item))
                item.Refresh();
        }
    }

    /// <summary>
    /// Choosing the selected item again sends it false, then true, and calls OnSelected once more.
    /// </summary>
    private void Choose(UiFixedMapitem item)
    {
        m_SelectedItem?.Selected(false);
        m_SelectedItem = item;
        SelectedKey = item.Key;
        item.Selected(true);
        OnSelected?.Invoke(this, item.Key);
    }

    private Dictionary<string, UiFixedMapitem> Collect()
    {
        var providers = new List<IUiFixedListitemBusinessProvider>();
        GameObject.GetComponents(providers);
        businessType = providers.LastOrDefault();
        // Inactive items count too, so those hidden at first also get their business.
        if (Items.Count == 0)
            GameObject.GetComponentsInChildren(Items, includeInactive: true);
        var items = new Dictionary<string, UiFixedMapitem>(StringComparer.Ordinal);
        foreach (var item in Items)
            items[item.Key] = item;
        return items;
    }
}

/// <summary>One item of a fixed map.</summary>
public class UiFixedMapitem : UiViewComponent
{
    /// <summary>
    /// Kept so that OnDisabled removes the same delegate that OnEnabled added.
    /// </summary>
    private LocalizationChangeHandler? _localize;
    private IUiFixedMapitemBusiness? business;

    public string Key { get; set; } = "";

    /// <summary>Whether it can be clicked, and chosen by that.</summary>
    public bool Interactable { get; set; } = true;
    public bool Selectable { get; set; } = true;

    public GameObject? NormalState { get; set; }
    public GameObject? SelectedState { get; set; }

    [field: NonSerialized]
    public bool IsSelected { get; private set; }

    [field: NonSerialized]
    public bool Initialized { get; private set; }

    [field: NonSerialized]
    public UiFixedMap? Context { get; private set; }

    /// <summary>Sets the business, once.</summary>
    public void Initialize(UiFixedMap map, IUiFixedMapitemBusiness? business)
    {
        // A second call would add the components to the map's context again and replace the
        // business.
        if (Initialized)
            return;
        Initialized = true;
        Context = map;
        foreach (var component in UiComponents)
            map.Context?.AddComponent(component);
        this.business = business;
        this.Tell(static item => item.business?.Initialize(item));
        if (LocalizationManager.Instance != null)
            Localize();
    }

    public void Refresh()
    {
        this.Tell(static item => item.business?.Refresh());
        RefreshState();
    }

    public void Selected(bool selected)
    {
        // Set before the business is told, because the lambda reads the value from the item.
        IsSelected = selected;
        this.Tell(static item => item.business?.Selected(item.IsSelected));
        RefreshState();
    }

    public void OnClick() => this.Tell(static item => item.business?.Click());

    protected virtual void OnLocalizationChanged() { }

    protected override void OnEnabled()
    {
        if (LocalizationManager.Instance != null)
            LocalizationManager.AddChanEvent(_localize ??= Localize);
        this.Tell(static item => item.business?.Show());
    }

    /// <summary>Tells the business that the item is shown. It hears of the first showing twice.</summary>
    protected override void OnStarted() => this.Tell(static item => item.business?.Show());

    protected override void OnDisabled()
    {
        if (_localize != null)
            LocalizationManager.RemoveChanEvent(_localize);
        this.Tell(static item => item.business?.Hide());
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        (business as IDestroyable)?.Destroy();
    }

    private void RefreshState()
    {
        NormalState?.SetActive(!IsSelected);
        SelectedState?.SetActive(IsSelected);
    }

    /// <summary>
    /// Needs a LocalizationManager.Instance, which Initialize and OnEnabled check before they call
    /// or register it.
    /// </summary>
    private void Localize()
    {
        LocalizationManager.Instance!.LocalizationChanged(LocalizationComponentItems);
        if (LocalizationComponentItems.Count > 0)
            OnLocalizationChanged();
    }
}
