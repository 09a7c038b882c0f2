namespace Engine.Objects;

public record struct Rect(float X, float Y, float Width, float Height)
{
    public readonly float2 Min => new(X, Y);
    public readonly float2 Max => new(X + Width, Y + Height);
    public readonly float2 Size => new(Width, Height);
    public readonly float2 Center => new(X + Width / 2, Y + Height / 2);

    /// <summary>The lower edges belong to the rectangle, the upper ones don't.</summary>
    public readonly bool Contains(float2 point) => point.X >= X && point.Y >= Y && point.X < X + Width && point.Y < Y + Height;
}

/// <summary>
/// A transform with an area, laid out against its parent's area: the anchors are parts of it from the lower left (0, 0) to the
/// upper right (1, 1), and the pivot is the point of its own area that position, turn and size refer to. Without such a parent the
/// anchors lie on the parent's origin, and the size delta is the size.
/// </summary>
public sealed class RectTransform : Transform
{
    /// <summary>
    /// A number that changes whenever something below a rectangle came, went, was switched or changed its place in the order. Canvases
    /// keep what they know of their trees until then.
    /// </summary>
    internal static int TreeVersion { get; private set; }

    private float2 _anchorMin = new(0.5f);
    private float2 _anchorMax = new(0.5f);
    private float2 _pivot = new(0.5f);
    private float2 _anchoredPosition;
    private float2 _sizeDelta = new(100);
    private float _depth;
    private Rect _rect;
    private float2 _anchor;
    private uint _layoutVersion;

    public float2 AnchorMin { get => _anchorMin; set => Set(ref _anchorMin, value); }
    public float2 AnchorMax { get => _anchorMax; set => Set(ref _anchorMax, value); }
    public float2 Pivot { get => _pivot; set => Set(ref _pivot, value); }

    /// <summary>The way from the pivot's place between the anchors to the pivot.</summary>
    public float2 AnchoredPosition { get => _anchoredPosition; set => Set(ref _anchoredPosition, value); }

    /// <summary>How much larger the area is than the space between the anchors.</summary>
    public float2 SizeDelta { get => _sizeDelta; set => Set(ref _sizeDelta, value); }

    /// <summary>The way from the lower left anchor to the lower left corner.</summary>
    public float2 OffsetMin
    {
        get => _anchoredPosition - _sizeDelta * _pivot;
        set => SetOffsets(value, OffsetMax);
    }

    /// <summary>The way from the upper right anchor to the upper right corner.</summary>
    public float2 OffsetMax
    {
        get => _anchoredPosition + _sizeDelta * (float2.One - _pivot);
        set => SetOffsets(OffsetMin, value);
    }

    public override float3 LocalPosition
    {
        get
        {
            ComputeLayout();
            return new(_anchor + _anchoredPosition, _depth);
        }
        set
        {
            ComputeLayout();
            AnchoredPosition = new float2(value.X, value.Y) - _anchor;
            if (value.Z == _depth)
                return;
            _depth = value.Z;
            Invalidate();
        }
    }

    /// <summary>The area in its own space: it begins at -pivot × size.</summary>
    public Rect Rect
    {
        get
        {
            ComputeLayout();
            return _rect;
        }
    }

    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void GetWorldCorners(Span<float3> corners)
    {
        var (rect, matrix) = (Rect, LocalToWorld);
        corners[0] = matrix.Point(new(rect.Min, 0));
        corners[1] = matrix.Point(new(rect.Min.X, rect.Max.Y, 0));
        corners[2] = matrix.Point(new(rect.Max, 0));
        corners[3] = matrix.Point(new(rect.Max.X, rect.Min.Y, 0));
    }

    /// <summary>Sets the size on one axis (0 across, 1 up) whatever the anchors are.</summary>
    public void SetSize(int axis, float size)
    {
        var delta = _sizeDelta;
        delta[axis] = size - ParentRect.Size[axis] * (_anchorMax[axis] - _anchorMin[axis]);
        SizeDelta = delta;
    }

    internal static void MarkTree() => TreeVersion++;

    internal static void MarkTree(Transform changed)
    {
        if (changed is RectTransform)
            MarkTree();
    }

    internal override void CopyPlace(Transform from)
    {
        base.CopyPlace(from);
        _depth = from.LocalPosition.Z;
        if (from is not RectTransform rect)
        {
            _anchoredPosition = new(from.LocalPosition.X, from.LocalPosition.Y);
            return;
        }
        _anchorMin = rect._anchorMin;
        _anchorMax = rect._anchorMax;
        _pivot = rect._pivot;
        _anchoredPosition = rect._anchoredPosition;
        _sizeDelta = rect._sizeDelta;
    }

    private Rect ParentRect => Parent is RectTransform parent ? parent.Rect : default;

    private void Set(ref float2 field, float2 value)
    {
        if (value == field)
            return;
        field = value;
        Invalidate();
    }

    private void SetOffsets(float2 min, float2 max)
    {
        SizeDelta = max - min;
        AnchoredPosition = min + _sizeDelta * _pivot;
    }

    private void ComputeLayout()
    {
        var version = Version;
        if (_layoutVersion == version)
            return;
        _layoutVersion = version;
        var parent = ParentRect;
        var size = parent.Size * (_anchorMax - _anchorMin) + _sizeDelta;
        _rect = new(-_pivot.X * size.X, -_pivot.Y * size.Y, size.X, size.Y);
        _anchor = parent.Min + parent.Size * (_anchorMin + (_anchorMax - _anchorMin) * _pivot);
    }
}
