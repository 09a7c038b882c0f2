using System.Xml.Linq;
using Engine.Objects;

namespace Engine.Canvas.Screens;

/// <summary>
/// Where an element stands in its parent, as authors write it: by the distances of its edges and its size. Two edges stretch it, one holds
/// it there; without any it stands in the middle, x to the right and y down from there; and without a size it fills the parent.
/// </summary>
internal sealed class Placement
{
    public static readonly string[] Names = ["left", "right", "top", "bottom", "width", "height", "x", "y", "mid", "pivot"];

    private readonly Dictionary<string, XAttribute> _given = [];

    public static bool IsPart(string attribute) => Array.IndexOf(Names, attribute) >= 0;

    /// <summary>
    /// Takes over what a look says. Where it says how the element is held on an axis, what more general looks said of that is forgotten.
    /// </summary>
    public void Add(XElement look)
    {
        Forget(look, "width", "left", "right", "x");
        Forget(look, "height", "top", "bottom", "y", "mid");
        foreach (var attribute in look.Attributes())
        {
            if (IsPart(attribute.Name.LocalName))
                _given[attribute.Name.LocalName] = attribute;
        }
    }

    public bool Has(string name) => _given.ContainsKey(name);

    public float? Find(string name) => _given.TryGetValue(name, out var attribute) ? attribute.Number() : null;

    /// <param name="rect">What is placed.</param>
    /// <param name="usualHeight">The height of a line of text that names none.</param>
    public void Apply(RectTransform rect, float usualHeight)
    {
        if (_given.TryGetValue("pivot", out var pivot))
        {
            var parts = pivot.Value.Split(' ');
            rect.Pivot = parts.Length == 2
                ? new(pivot.Number(parts[0]), pivot.Number(parts[1]))
                : throw pivot.Error("a pivot has two numbers");
        }
        var height = Find("height");
        if (height == null && usualHeight > 0 && (Has("top") != Has("bottom") || Has("mid") || Has("y")))
            height = usualHeight;
        var top = Find("mid") is { } middle ? middle - (height ?? 0) / 2 : Find("top");
        if (Has("left") && Has("right") && Has("width") || Has("top") && Has("bottom") && Has("height"))
            throw _given.Values.First().Error("an element that is held at both edges has no size of its own");
        var (minX, maxX, left, right) = Solve(Find("left"), Find("right"), Find("width"), Find("x"));
        // Authors count down from the upper edge, the canvas up from the lower one.
        var (minY, maxY, bottom, upper) = Solve(Find("bottom"), top, height, -Find("y"));
        rect.AnchorMin = new(minX, minY);
        rect.AnchorMax = new(maxX, maxY);
        rect.OffsetMin = new(left, bottom);
        rect.OffsetMax = new(right, upper);
    }

    private void Forget(XElement look, string size, params ReadOnlySpan<string> holds)
    {
        var count = 0;
        foreach (var hold in holds)
            count += look.Attribute(hold) != null ? 1 : 0;
        if (count == 0)
            return;
        foreach (var hold in holds)
            _given.Remove(hold);
        if (count > 1)
            _given.Remove(size);
    }

    /// <summary>The anchors on one axis, and the offsets of the edges from them.</summary>
    private static (float Min, float Max, float Low, float High) Solve(float? low, float? high, float? size, float? middle)
    {
        if (low != null && high != null || low == null && high == null && size == null && middle == null)
            return (0, 1, low ?? 0, -(high ?? 0));
        var length = size ?? 0;
        if (low != null)
            return (0, 0, low.Value, low.Value + length);
        if (high != null)
            return (1, 1, -high.Value - length, -high.Value);
        return (0.5f, 0.5f, (middle ?? 0) - length / 2, (middle ?? 0) + length / 2);
    }
}
