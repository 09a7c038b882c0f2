using Engine.Objects;

namespace Engine.Canvas;

/// <summary>How an area is held in its parent.</summary>
public readonly record struct RectPlace(float2 AnchorMin, float2 AnchorMax, float2 Pivot, float2 OffsetMin, float2 OffsetMax)
{
    public static RectPlace Of(RectTransform rect) => new(rect.AnchorMin, rect.AnchorMax, rect.Pivot, rect.OffsetMin, rect.OffsetMax);

    public void Apply(RectTransform rect)
    {
        rect.AnchorMin = AnchorMin;
        rect.AnchorMax = AnchorMax;
        rect.Pivot = Pivot;
        rect.OffsetMin = OffsetMin;
        rect.OffsetMax = OffsetMax;
    }
}

/// <summary>Gives its object another place while the window is narrow.</summary>
public sealed class NarrowPlace : UiBehaviour
{
    /// <summary>The width of the canvas below which the window counts as narrow.</summary>
    private const float Limit = 1600;

    private static readonly List<NarrowPlace> Places = [];

    private bool _isNarrow;

    public RectPlace Narrow { get; set; }
    public RectPlace Wide { get; set; }

    internal static void Update()
    {
        foreach (var place in Places)
            place.Choose();
    }

    protected override void OnEnabled()
    {
        Places.Add(this);
        Choose();
    }

    protected override void OnDisabled() => Places.Remove(this);

    private void Choose()
    {
        var isNarrow = GameObject.GetComponentInParent<UiCanvas>() is { } canvas && canvas.Root.RectTransform.Rect.Width < Limit;
        if (isNarrow == _isNarrow)
            return;
        _isNarrow = isNarrow;
        (isNarrow ? Narrow : Wide).Apply(RectTransform);
    }
}
