global using UiTabEvent = Engine.Canvas.UiEvent<(int Index, string Key)>;

using Engine.Canvas;
using Engine.Objects;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Tabs, which are its direct children, and the one of them that is chosen.</summary>
public class UiTab : UiBehaviour, IPointerClickHandler
{
    [NonSerialized]
    private readonly List<UiTabItem> items = [];

    private readonly UiTabEvent m_OnValueChanged = new();
    private int m_selectedIndex = -1;
    private bool m_CanNonSelect;

    /// <summary>Whether the tabs have been looked up. Until then an author's choice is only noted.</summary>
    [NonSerialized]
    private bool _hasItems;

    /// <summary>The index of the chosen tab; -1 for none. Authors set the first one.</summary>
    public int SelectedIndex
    {
        get => m_selectedIndex;
        set => SetSelectedIndex(value);
    }

    /// <summary>Whether the strip may have none, and a second click takes the choice back.</summary>
    public bool CanNonSelect { get => m_CanNonSelect; set => m_CanNonSelect = value; }

    /// <summary>Raised with the index and the key of the chosen tab.</summary>
    public UiTabEvent OnValueChanged => m_OnValueChanged;

    /// <summary>The key of the chosen tab; empty for none. Setting an unknown key changes nothing.</summary>
    public string SelectedKey
    {
        get => Selected?.Key ?? "";
        set
        {
            if (items.FindIndex(item => item.Key == value) is >= 0 and var index)
                SetSelectedIndex(index);
        }
    }

    private UiTabItem? Selected => m_selectedIndex >= 0 && m_selectedIndex < items.Count ? items[m_selectedIndex] : null;

    public void SetSelectedIndex(int index)
    {
        if (index == m_selectedIndex)
            return;
        if (!_hasItems)
        {
            m_selectedIndex = index;
            return;
        }
        var isTab = index >= 0 && index < items.Count;
        if (!isTab && !CanNonSelect)
            return;
        if (Selected is { } old)
            old.Selected = false;
        m_selectedIndex = isTab ? index : -1;
        if (Selected is { } chosen)
            chosen.Selected = true;
        OnValueChanged.Invoke((m_selectedIndex, SelectedKey));
    }

    public void RebuildItems()
    {
        _hasItems = true;
        items.Clear();
        for (var i = 0; i < Transform.ChildCount; i++)
        {
            if (Transform.GetChild(i).GetComponent<UiTabItem>() is not { } item)
                continue;
            item.Index = items.Count;
            item.Selected = item.Index == m_selectedIndex;
            items.Add(item);
        }
    }

    public void OnPointerClick(PointerEventData data)
    {
        var hit = items.Find(item => item is { Interactable: true, IsActiveAndEnabled: true }
            && ScreenSpace.Contains(item.RectTransform, data.Position, UiRoot.Instance?.UiCamera));
        if (hit == null)
            return;
        hit.OnClicked();
        SetSelectedIndex(hit.Index == m_selectedIndex && CanNonSelect ? -1 : hit.Index);
    }

    protected override void OnEnabled() => RebuildItems();

    protected override void OnChildrenChanged() => RebuildItems();
}

/// <summary>One tab. It shows a state object for each of its states.</summary>
public class UiTabItem : UiBehaviour
{
    private bool m_Interactable = true;

    [NonSerialized]
    private bool m_selected;

    public string Key { get; set; } = "";

    public GameObject? NotInteractableState { get; set; }
    public GameObject? NormalState { get; set; }
    public GameObject? SelectedState { get; set; }

    public bool Interactable
    {
        get => m_Interactable;
        set
        {
            m_Interactable = value;
            RefreshState();
        }
    }

    /// <summary>The tab's place in the strip.</summary>
    [field: NonSerialized]
    public int Index { get; internal set; }

    public bool Selected
    {
        get => m_selected;
        internal set
        {
            m_selected = value;
            RefreshState();
        }
    }

    public virtual void OnClicked() { }

    public void RefreshState()
    {
        NotInteractableState?.SetActive(!m_Interactable && !m_selected);
        NormalState?.SetActive(m_Interactable && !m_selected);
        SelectedState?.SetActive(m_selected);
    }
}
