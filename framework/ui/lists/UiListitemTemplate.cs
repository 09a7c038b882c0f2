using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;

namespace Orvek.UIControls;

/// <summary>Makes the items for some of a list's records, and sizes their cells.</summary>
public interface IUiListitemTemplate : ILayoutElement
{
    /// <summary>Whether it makes the item of this record.</summary>
    bool Select(UiList list, int index);

    UiListitem? Create(UiListcell cell);
    void Recyle(UiListitem item);
    void Release();

    /// <summary>Whether each item has a size of its own.</summary>
    bool IsDynamicLayout { get; }

    Rect Rect { get; }
}

public interface IUiListitemTemplateCondition
{
    bool Condition(UiList list, int index);
}

/// <summary>
/// Stands on a list or on a direct child of it. What it copies is its first child with an item, or another object that it names. Without
/// conditions beside it, it serves all records.
/// </summary>
public class UiListitemTemplate : UiBehaviour, IUiListitemTemplate
{
    /// <summary>The parent of new copies, outside all scenes, until they have been initialised.</summary>
    private static readonly GameObject Nursery = GameObject.CreateTemplate(nameof(Nursery));

    /// <summary>
    /// The number of new objects after which a frame makes no more items, for all lists: a screen full of them would hold up the picture in
    /// which it opens.
    /// </summary>
    private const int MostInFrame = 400;

    private static int _frame, _made;

    [NonSerialized]
    private readonly List<IUiListitemTemplateCondition> _conditions = [];

    /// <summary>The items that wait for reuse, the longest waiting first.</summary>
    [NonSerialized]
    private readonly List<UiListitem> caches = [];

    [NonSerialized]
    private GameObject? _overrideTemplate;

    /// <summary>The number of objects in each item.</summary>
    [NonSerialized]
    private int _size;

    [NonSerialized]
    private bool _isPrepared;

    public GameObject? Template { get; set; }

    /// <summary>Makes what works for the items. A provider on the same object takes its place.</summary>
    public IUiListitemBusinessProvider? businessType { get; set; }

    /// <summary>Whether the next item can be had in this frame.</summary>
    internal bool HasTime => caches.Count > 0 || _made < MostInFrame || _frame != GameTime.Frame;

    public GameObject? ActiveTemplate => _overrideTemplate ?? Template;

    public bool IsDynamicLayout { get; private set; }
    public Rect Rect => (ActiveTemplate?.Transform as RectTransform)?.Rect ?? default;

    public float minWidth { get; private set; }
    public float preferredWidth { get; private set; }
    public float flexibleWidth { get; private set; }
    public float minHeight { get; private set; }
    public float preferredHeight { get; private set; }
    public float flexibleHeight { get; private set; }
    public int layoutPriority => 0;
    public bool ignoreLayout => true;

    public void CalculateLayoutInputHorizontal() { }

    public void CalculateLayoutInputVertical() { }

    public bool Select(UiList list, int index)
    {
        Prepare();
        foreach (var condition in _conditions)
        {
            if (!condition.Condition(list, index))
                return false;
        }
        return true;
    }

    public UiListitem? Create(UiListcell cell)
    {
        if ((TakeWaiting(cell) ?? Make()) is not { } item)
            return null;
        if (!item.Initialized)
            item.Initialize(cell.Context!, CreateBusiness(cell.Context!));
        item.Transform.SetParent(cell.Transform, keepWorldPlace: false);
        // Screens that move items find them there; one that waits may still lie in the cell.
        item.Transform.SiblingIndex = 0;
        item.Transform.LocalPosition = default;
        item.Transform.LocalScale = new(1);
        return item;
    }

    public void Recyle(UiListitem item) => caches.Add(item);

    public void Release()
    {
        foreach (var item in caches)
        {
            (item.business as IDestroyable)?.Destroy();
            Lifetime.Destroy(item.GameObject);
        }
        caches.Clear();
    }

    protected override void OnCreated() => Prepare();

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Release();
    }

    private IUiListitemBusiness? CreateBusiness(UiList list) => (list.ItemBusinessProvider ?? businessType)?.Create();

    /// <summary>
    /// The item that the cell had last, since a finger may lie on it while the list is filled anew; else the one that waits longest.
    /// </summary>
    private UiListitem? TakeWaiting(UiListcell cell)
    {
        var at = caches.Count - 1;
        while (at > 0 && caches[at].Transform.Parent != cell.Transform)
            at--;
        if (at < 0)
            return null;
        var item = caches[at];
        caches.RemoveAt(at);
        return item;
    }

    private UiListitem? Make()
    {
        if (ActiveTemplate is not { } template)
            return null;
        if (_size == 0)
        {
            var parts = new List<Transform>();
            template.GetComponentsInChildren(parts, includeInactive: true);
            _size = parts.Count;
        }
        _made = _frame == GameTime.Frame ? _made + _size : _size;
        _frame = GameTime.Frame;
        var copy = Lifetime.Instantiate(template, Nursery.Transform);
        copy.SetActive(false);
        if (copy.GetComponent<UiListitem>() is { } item)
            return item;
        Log.Error("The template {0} of {1} has no {2} on its root", template, this, nameof(UiListitem));
        Lifetime.Destroy(copy);
        return null;
    }

    private void Prepare()
    {
        if (_isPrepared)
            return;
        _isPrepared = true;
        GameObject.GetComponents(_conditions);
        var providers = new List<IUiListitemBusinessProvider>();
        GameObject.GetComponents(providers);
        businessType = providers.LastOrDefault() ?? businessType;
        for (var i = 0; i < Transform.ChildCount && _overrideTemplate == null; i++)
            _overrideTemplate = Transform.GetChild(i).GetComponent<UiListitem>()?.GameObject;
        TakeSizes();
        // On the list's own object it hides nothing but itself.
        if (GetComponent<UiList>() == null)
            GameObject.SetActive(false);
    }

    private void TakeSizes()
    {
        var area = ActiveTemplate?.Transform as RectTransform;
        var from = area == null ? null : LayoutHelper.GetMaxpriority(area);
        IsDynamicLayout = from != null;
        if (from == null)
        {
            preferredWidth = Rect.Width;
            preferredHeight = Rect.Height;
            return;
        }
        LayoutPass.RebuildNow(area!);
        minWidth = from.minWidth;
        preferredWidth = from.preferredWidth;
        flexibleWidth = from.flexibleWidth;
        minHeight = from.minHeight;
        preferredHeight = from.preferredHeight;
        flexibleHeight = from.flexibleHeight;
    }
}

/// <summary>How the number of a record, or with M its rest after a division, stands to the parameter.</summary>
public enum UIListitemSelectorStrategy { INDEX_EQUAL, INDEX_GRATER, INDEX_LESS, INDEX_M_EUAL, INDEX_M_GRATER, INDEX_M_LESS }

/// <summary>Lets the template beside it serve only records with certain numbers.</summary>
public class UiListitemTemplateConditionByIndex : UiBehaviour, IUiListitemTemplateCondition
{
    public UIListitemSelectorStrategy Strategy;
    public int Parameter;

    /// <summary>The divisor; 0 divides by nothing.</summary>
    public int modulus;

    public bool Condition(UiList list, int index)
    {
        var value = Strategy >= UIListitemSelectorStrategy.INDEX_M_EUAL && modulus != 0 ? index % modulus : index;
        return Strategy switch
        {
            UIListitemSelectorStrategy.INDEX_EQUAL or UIListitemSelectorStrategy.INDEX_M_EUAL => value == Parameter,
            UIListitemSelectorStrategy.INDEX_GRATER or UIListitemSelectorStrategy.INDEX_M_GRATER => value > Parameter,
            UIListitemSelectorStrategy.INDEX_LESS or UIListitemSelectorStrategy.INDEX_M_LESS => value < Parameter,
            _ => false,
        };
    }
}
