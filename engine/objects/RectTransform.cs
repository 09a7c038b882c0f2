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
/// upper right (1, 1), and the pivot is the point of its own area that position, turn and size refer to.
/// </summary>
public sealed class RectTransform : Transform
{
    public float2 AnchorMin { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public float2 AnchorMax { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public float2 Pivot { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>From the pivot's place between the anchors to the pivot.</summary>
    public float2 AnchoredPosition { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>How much larger the area is than the space between the anchors.</summary>
    public float2 SizeDelta { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>From the lower left anchor to the lower left corner.</summary>
    public float2 OffsetMin { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>From the upper right anchor to the upper right corner.</summary>
    public float2 OffsetMax { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    /// <summary>The area in its own space: it begins at -pivot × size.</summary>
    public Rect Rect => throw new NotImplementedException();

    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void GetWorldCorners(Span<float3> corners) => throw new NotImplementedException();

    /// <summary>Sets the size on one axis (0 across, 1 up) whatever the anchors are.</summary>
    public void SetSize(int axis, float size) => throw new NotImplementedException();
}
