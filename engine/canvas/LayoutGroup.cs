using Engine.Objects;

namespace Engine.Canvas;

/// <summary>The room that a layout leaves free at its edges.</summary>
public readonly record struct Padding(float Left, float Right, float Top, float Bottom)
{
    public Padding(float all) : this(all, all, all, all) { }

    public float Horizontal => Left + Right;
    public float Vertical => Top + Bottom;
}

/// <summary>Places the active children of its object, but for those that ignore it.</summary>
public abstract class LayoutGroup : UiBehaviour, ILayoutElement, ILayoutController
{
    [NonSerialized]
    private readonly List<RectTransform> _children = [];

    private Padding _padding;
    private TextAnchor _childAlignment;

    [NonSerialized]
    private float2 _laidOutSize = new(float.NaN);

    [NonSerialized]
    private int _treeVersion = -1;

    public Padding Padding { get => _padding; set => Change(ref _padding, value); }

    /// <summary>Where the children stand in the room that is left over.</summary>
    public TextAnchor ChildAlignment { get => _childAlignment; set => Change(ref _childAlignment, value); }

    public virtual float minWidth => -1;
    public virtual float preferredWidth => -1;
    public virtual float flexibleWidth => -1;
    public virtual float minHeight => -1;
    public virtual float preferredHeight => -1;
    public virtual float flexibleHeight => -1;
    public virtual int layoutPriority => 0;

    /// <summary>The children that the group places, in their order. They are looked up before the widths are asked for.</summary>
    protected List<RectTransform> Children => _children;

    public virtual void CalculateLayoutInputHorizontal()
    {
        _children.Clear();
        Collect(_children);
    }

    public abstract void CalculateLayoutInputVertical();
    public abstract void SetLayoutHorizontal();
    public abstract void SetLayoutVertical();

    /// <summary>Puts a child at a distance from the left (axis 0) or upper (axis 1) edge, with this size or its own.</summary>
    protected static void Place(RectTransform child, int axis, float distance, float? size = null)
    {
        var (min, max, position) = (child.AnchorMin, child.AnchorMax, child.AnchoredPosition);
        var length = size ?? child.Rect.Size[axis];
        min[axis] = max[axis] = axis;
        child.AnchorMin = min;
        child.AnchorMax = max;
        child.SetSize(axis, length);
        position[axis] = axis == 0 ? distance + length * child.Pivot.X : -distance - length * (1 - child.Pivot.Y);
        child.AnchoredPosition = position;
    }

    /// <summary>The part of the free room before the children: 0, a half or 1.</summary>
    protected float AlignmentOn(int axis) => (axis == 0 ? (int)_childAlignment % 3 : (int)_childAlignment / 3) * 0.5f;

    protected float PaddingOn(int axis) => axis == 0 ? _padding.Horizontal : _padding.Vertical;

    protected float PaddingBefore(int axis) => axis == 0 ? _padding.Left : _padding.Top;

    protected void Change<T>(ref T field, T value) where T : struct
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _laidOutSize = new(float.NaN);
    }

    /// <summary>Asks for a new layout if the area or the children have changed since the last one.</summary>
    internal void MarkWhenChanged()
    {
        var size = RectTransform.Rect.Size;
        if (size == _laidOutSize && !HasOtherChildren())
            return;
        _laidOutSize = size;
        LayoutPass.Mark(RectTransform);
    }

    protected override void OnEnabled()
    {
        _laidOutSize = new(float.NaN);
        LayoutPass.Add(this);
    }

    protected override void OnDisabled() => LayoutPass.Remove(this);

    private bool HasOtherChildren()
    {
        if (_treeVersion == RectTransform.TreeVersion)
            return false;
        _treeVersion = RectTransform.TreeVersion;
        var count = 0;
        foreach (var child in RectTransform.Children)
        {
            if (!BelongsToLayout(child))
                continue;
            if (count == _children.Count || _children[count] != child)
                return true;
            count++;
        }
        return count != _children.Count;
    }

    private void Collect(List<RectTransform> into)
    {
        foreach (var child in RectTransform.Children)
        {
            if (BelongsToLayout(child))
                into.Add((RectTransform)child);
        }
    }

    private static bool BelongsToLayout(Transform child) =>
        child is RectTransform rect && child.GameObject.IsActive && !LayoutSizes.IgnoresLayout(rect);
}
