using System.Collections;
using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;
using Framework.Ui;
using ClickEvent = Engine.Canvas.UiEvent<int>;

namespace Orvek.UIControls;

/// <summary>
/// Shows records. It stands on the content of a scroll view, beside a layout that places its cells, one for each record. Only the cells
/// that can be seen hold an item, which their template makes and takes back.
/// </summary>
public partial class UiList : UiRunnableComponent, IUiDepthElement, IUiDepthContainer, IPointerClickHandler
{
    /// <summary>
    /// Units by which rounding may shift the viewport's edges, wherever its page stands. Cells without a size may lie on them.
    /// </summary>
    private const float Tolerance = 0.01f;

    private static readonly Transform Child = GameObject.CreateTemplate("Child").Transform;

    [NonSerialized]
    private readonly List<UiListcell> m_Cells = [];

    [NonSerialized]
    private readonly List<int> m_SelectedIndexs = [];

    [NonSerialized]
    private readonly List<IUiDepthElement> _elements = [];

    private RectTransform? m_ViewPort;
    private int maxSelection;

    [NonSerialized]
    private ScrollView? _scroll;

    [NonSerialized]
    private IList? _records;

    /// <summary>The viewport in the list's own space: its lower left and upper right corners.</summary>
    [NonSerialized]
    private float4 _view;

    [NonSerialized]
    private float3 _lastPosition;

    /// <summary>Whether the cells are set as soon as the list can do that, which may be at its next start.</summary>
    [NonSerialized]
    private bool bDirty;

    /// <summary>Whether items are ending. Records that one of them sets have to wait until all have ended.</summary>
    [NonSerialized]
    private bool _isEnding;

    [NonSerialized]
    private bool _firstInit, _hasDirtyCells;

    /// <summary>Whether some cells that are seen get their items in the next frames.</summary>
    [NonSerialized]
    private bool _lacksItems;

    /// <summary>A number that changes whenever the cells are set.</summary>
    [NonSerialized]
    private int _changes;

    public OutOfMaxSelection outOfMax;
    public ClickAnAlreadySelected clickAnAlreadySelected;

    /// <summary>Whether a click beside all items clears the selection.</summary>
    public bool BlankCancelSelect;

    /// <summary>The object that is shown while the first item is out of sight.</summary>
    public GameObject? minIndicator;
    public GameObject? maxIndicator;

    public ClickEvent OnItemClicked { get; } = new();

    /// <summary>Where items are seen. Without one the list takes that of the scroll view around it, and else shows them all.</summary>
    public RectTransform? ViewPort
    {
        get => m_ViewPort;
        set
        {
            m_ViewPort = value;
            VisiabilityDirty = true;
        }
    }

    /// <summary>How many records may be chosen at once; 0 for none.</summary>
    public int MaxSelection
    {
        get => maxSelection;
        set
        {
            maxSelection = Math.Max(0, value);
            while (m_SelectedIndexs.Count > maxSelection)
                _UnSelectFromSelected(m_SelectedIndexs.Count - 1);
            AllowChoices();
        }
    }

    public IList? Datacontext { get => _records; set => SetRecords(value); }

    /// <summary>How many records there are. Setting it shows so many items without records.</summary>
    public int Count
    {
        get => _Count;
        set
        {
            _records = null;
            _Count = value;
            ApplyCount();
        }
    }

    /// <summary>The scroll view around the list, if any.</summary>
    public ScrollView? ScrollView => _scroll ?? FindScroll();

    /// <summary>Any object for the items' businesses, as a rule the screen.</summary>
    public object? Extra { get; set; }

    /// <summary>Called once, in the first frame after a start in which it is clear which items are seen.</summary>
    public Action? InitCallBack { get; set; }

    /// <summary>The indices of the chosen records, the oldest choice first.</summary>
    public List<int> SelectedIndices => m_SelectedIndexs;

    /// <summary>Works for the items in place of what their templates say.</summary>
    public IUiListitemBusinessProvider? ItemBusinessProvider { get; set; }

    [field: NonSerialized]
    public List<IUiListitemTemplate> Templates { get; } = [];

    public Action<UiList, int>? OnSelected { get; set; }
    public Action<UiList, int>? OnUnSelected { get; set; }
    public Action<UiList, int>? OnClicked { get; set; }

    /// <summary>How fast the list moves in its parent, in units a second.</summary>
    [field: NonSerialized]
    public float3 Speed { get; private set; }

    /// <summary>Game time at which the cells were last set.</summary>
    [field: NonSerialized]
    public float SetCountTime { get; private set; }

    public List<IUiDepthElement> DepthElements => _elements;
    public int Depth { get; set; }
    public int Priority { get; set; }
    public IUiDepthContainer? DepthParent { get; set; }

    /// <summary>Whether all cells have to look whether they are seen.</summary>
    internal bool VisiabilityDirty { get; set; } = true;

    internal bool DepthElementsDirty { get; set; }

    /// <summary>The number of cells in use, which are the first ones.</summary>
    protected int _CellNum { get; private set; }

    protected int _Count { get; private set; }

    public void AddDepthElement(IUiDepthElement? element) => this.Add(element);

    public void RemoveDepthElement(IUiDepthElement? element) => this.Remove(element);

    public void SetViewPortDirty() => VisiabilityDirty = true;

    public void OnViewPortChange() => VisiabilityDirty = true;

    /// <summary>Updates the items as soon as the view has scrolled. In the next frame there would be a gap.</summary>
    public void OnViewPortChange(float2 position)
    {
        VisiabilityDirty = true;
        if (_firstInit && IsActiveAndEnabled)
            CheckCells();
    }

    public bool IsVisiable(UiListcell cell)
    {
        if (!cell.Layouted)
            return false;
        var area = cell.Area;
        return area.X <= _view.Z && area.X + area.Width >= _view.X && area.Y <= _view.W && area.Y + area.Height >= _view.Y;
    }

    public bool IsPointIn(UiListcell cell, float2 screenPoint) =>
        ScreenSpace.Contains(cell.RectTransform, screenPoint, UiRoot.Instance?.UiCamera);

    /// <summary>The template for a record: the last one that serves it.</summary>
    public IUiListitemTemplate? GetItemtemplate(int index)
    {
        for (var i = Templates.Count - 1; i >= 0; i--)
        {
            if (Templates[i].Select(this, index))
                return Templates[i];
        }
        return null;
    }

    /// <summary>Brings an item into the middle, as far as the ends of the list allow.</summary>
    public void ScrollTo(int index, float seconds = 0)
    {
        if (index < 0 || index >= _CellNum)
            return;
        // New records have no places yet.
        LayoutPass.RebuildNow(RectTransform);
        ScrollView?.ScrollTo(m_Cells[index].RectTransform, seconds);
    }

    /// <summary>
    /// Follows records that have changed their order in the list itself: each item goes to the cell where its record now stands, and is
    /// still seen at its old place. Only what comes into view is bound anew.
    /// </summary>
    /// <param name="targets">For each old index the new one.</param>
    /// <returns>False where these aren't all records, each of them once. Then nothing has moved.</returns>
    public bool MoveItems(IReadOnlyList<int> targets)
    {
        if (!IsActiveAndEnabled || targets.Count != _CellNum || targets.Distinct().Count() != _CellNum)
            return false;
        for (var i = 0; i < _CellNum; i++)
        {
            if (targets[i] < 0 || targets[i] >= _CellNum || m_Cells[i].itemTemplate != m_Cells[targets[i]].itemTemplate)
                return false;
        }
        var change = _changes;
        UnSelectAll();
        // Who hears of that may have set other records, and so may what shows itself below.
        if (change != _changes || !IsActiveAndEnabled)
            return false;
        var items = m_Cells.ConvertAll(cell => cell.Release());
        for (var i = 0; i < _CellNum; i++)
            m_Cells[targets[i]].Take(items[i]);
        for (var i = 0; i < _CellNum && change == _changes; i++)
            m_Cells[i].Complete();
        return true;
    }

    public void OnPointerClick(PointerEventData data)
    {
        for (var i = 0; i < _CellNum; i++)
        {
            var cell = m_Cells[i];
            if (!cell.Visiable || !cell.Interactable || !IsPointIn(cell, data.Position))
                continue;
            cell.OnClick();
            OnClicked?.Invoke(this, i);
            OnItemClicked.Invoke(i);
            if (i < _CellNum && m_Cells[i].Interactable)
                SelectAtIndex(i);
            return;
        }
        if (BlankCancelSelect)
            UnSelectAll();
    }

    public override void OnStart()
    {
        base.OnStart();
        VisiabilityDirty = true;
        _firstInit = false;
        Speed = default;
        _lastPosition = Transform.LocalPosition;
        if (!bDirty)
            return;
        bDirty = false;
        ApplyCount();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        m_SelectedIndexs.Clear();
        _isEnding = true;
        for (var i = 0; i < _CellNum; i++)
        {
            m_Cells[i].OnSelected(false);
            if (m_Cells[i].Visiable)
                m_Cells[i].Hide();
            m_Cells[i].OverrideInteractable = true;
        }
        _isEnding = false;
    }

    internal void NoteDirtyCell() => _hasDirtyCells = true;

    /// <summary>Shows other records from now on.</summary>
    protected virtual void SetRecords(IList? records)
    {
        _records = records;
        _Count = records?.Count ?? 0;
        m_SelectedIndexs.Clear();
        ApplyCount();
    }

    /// <summary>Keeps what the first cells show, and binds the others anew.</summary>
    protected void SetRecords(IList records, int kept)
    {
        _records = records;
        _Count = records.Count;
        m_SelectedIndexs.Clear();
        ApplyCount(kept);
    }

    protected override void OnCreated()
    {
        GameObject.GetComponents(Templates);
        for (var i = 0; i < Transform.ChildCount; i++)
            Transform.GetChild(i).GameObject.GetComponents(Templates);
        RefreshIndicators();
    }

    protected override void OnEnabled()
    {
        _scroll = FindScroll();
        _scroll?.ValueChanged.Add(OnViewPortChange);
        m_ViewPort ??= _scroll?.Viewport ?? _scroll?.RectTransform;
        base.OnEnabled();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        _scroll?.ValueChanged.Remove(OnViewPortChange);
    }

    protected override void OnFrame()
    {
        if (VisiabilityDirty || _hasDirtyCells)
            CheckCells();
        if (DepthElementsDirty)
            CollectDepthElements();
        var position = Transform.LocalPosition;
        Speed = GameTime.Delta > 0 ? (position - _lastPosition) / GameTime.Delta : default;
        _lastPosition = position;
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        foreach (var template in Templates)
            template.Release();
        m_SelectedIndexs.Clear();
        m_Cells.Clear();
    }

    /// <summary>Finds the scroll view around the list, but not beyond an item of another list.</summary>
    private ScrollView? FindScroll()
    {
        for (var above = Transform; above != null && above.GetComponent<UiListcell>() == null; above = above.Parent)
        {
            if (above.GetComponent<ScrollView>() is { } scroll)
                return scroll;
        }
        return null;
    }

    private void ApplyCount(int kept = 0)
    {
        if (!IsActiveAndEnabled || _isEnding)
        {
            bDirty = true;
            return;
        }
        SetCountTime = GameTime.Time;
        SetCells(_Count, kept);
    }

    private void SetCells(int count, int kept)
    {
        for (var i = m_Cells.Count; i < count; i++)
            m_Cells.Add(MakeCell(i));
        _isEnding = true;
        for (var i = kept; i < _CellNum; i++)
            m_Cells[i].Clear();
        _isEnding = false;
        if (bDirty)
        {
            bDirty = false;
            SetCells(_Count, 0);
            return;
        }
        _CellNum = count;
        UpdateView();
        var change = ++_changes;
        for (var i = 0; i < count; i++)
        {
            // What shows itself may have set other records.
            if (change != _changes)
                return;
            var cell = m_Cells[i];
            // Where that happened, the rest of the cells has nothing to keep.
            if (i >= kept || cell.Context == null)
            {
                cell.SetContext(this, i, GetItemtemplate(i));
                Check(cell);
                continue;
            }
            cell.OnSelected(false);
            cell.OverrideInteractable = true;
            cell.Listitem?.Refresh();
        }
        for (var i = m_SelectedIndexs.Count - 1; i >= 0; i--)
        {
            if (m_SelectedIndexs[i] < count)
                m_Cells[m_SelectedIndexs[i]].OnSelected(true);
            else
                m_SelectedIndexs.RemoveAt(i);
        }
        RefreshIndicators();
    }

    private UiListcell MakeCell(int index)
    {
        var thing = GameObject.CreateTemplate(index.ToString());
        thing.SetActive(false);
        thing.AddComponent<RectTransform>();
        var cell = thing.AddComponent<UiListcell>();
        // An object makes room for children with its first one: better now than while the list scrolls.
        Child.SetParent(thing.Transform, keepWorldPlace: false);
        Child.SetParent(null, keepWorldPlace: false);
        thing.Transform.SetParent(Transform, keepWorldPlace: false);
        return cell;
    }

    private void CheckCells()
    {
        UpdateView();
        _lacksItems = false;
        for (var i = 0; i < _CellNum; i++)
        {
            if (VisiabilityDirty || m_Cells[i].VisibilityDirty)
                Check(m_Cells[i]);
        }
        VisiabilityDirty = false;
        _hasDirtyCells = _lacksItems;
        if (_CellNum == 0)
            return;
        RefreshIndicators();
        if (_firstInit || _lacksItems || !m_Cells[0].Layouted)
            return;
        _firstInit = true;
        var callBack = InitCallBack;
        InitCallBack = null;
        callBack?.Invoke();
    }

    private void Check(UiListcell cell)
    {
        cell.VisibilityDirty = false;
        if (IsVisiable(cell) == cell.Visiable)
            return;
        if (!cell.Visiable && cell.itemTemplate is UiListitemTemplate { HasTime: false })
        {
            cell.VisibilityDirty = _hasDirtyCells = _lacksItems = true;
            return;
        }
        if (cell.Visiable)
            cell.Hide();
        else
            cell.Show();
    }

    /// <summary>Finds the viewport in the list's own space.</summary>
    private void UpdateView()
    {
        if (Lifetime.IsMissing(m_ViewPort))
        {
            _view = new(float.NegativeInfinity, float.NegativeInfinity, float.PositiveInfinity, float.PositiveInfinity);
            return;
        }
        Span<float3> corners = stackalloc float3[4];
        m_ViewPort.GetWorldCorners(corners);
        var (low, high) = (Transform.ToLocal(corners[0]), Transform.ToLocal(corners[2]));
        _view = new(low.X - Tolerance, low.Y - Tolerance, high.X + Tolerance, high.Y + Tolerance);
    }

    private void RefreshIndicators()
    {
        var isShown = _CellNum > 0 && IsActiveAndEnabled;
        minIndicator?.SetActive(isShown && !m_Cells[0].Visiable);
        maxIndicator?.SetActive(isShown && !m_Cells[_CellNum - 1].Visiable);
    }

    private void CollectDepthElements()
    {
        DepthElementsDirty = false;
        for (var i = _elements.Count - 1; i >= 0; i--)
            RemoveDepthElement(_elements[i]);
        for (var i = 0; i < _CellNum; i++)
        {
            if (m_Cells[i].Listitem is not { } item)
                continue;
            foreach (var element in item.UiDepthElements)
                AddDepthElement(element as IUiDepthElement);
        }
    }
}
