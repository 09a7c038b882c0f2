using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// What an object asks for on an axis (0 across, 1 up), whichever of its layout elements says so. One without any is as large as it was
/// made, and stays so.
/// </summary>
public static class LayoutSizes
{
    private enum Kind { Min, Preferred, Flexible }

    public static float Min(RectTransform rect, int axis) => HasFixedSize(rect) ? rect.Rect.Size[axis] : Find(rect, axis, Kind.Min);

    /// <summary>The size that the object prefers, never below its least size.</summary>
    public static float Preferred(RectTransform rect, int axis) =>
        HasFixedSize(rect) ? rect.Rect.Size[axis] : MathF.Max(Find(rect, axis, Kind.Min), Find(rect, axis, Kind.Preferred));

    public static float Flexible(RectTransform rect, int axis) => Find(rect, axis, Kind.Flexible);

    /// <summary>Whether an author has said how large the object is, so that it must not be stretched.</summary>
    public static bool HasOwnSize(RectTransform rect, int axis) =>
        HasFixedSize(rect) || rect.GameObject.GetComponent<LayoutElement>() is { } element && element.Preferred[axis] >= 0;

    private static bool HasFixedSize(RectTransform rect)
    {
        foreach (var component in rect.GameObject.Components)
        {
            if (component is ILayoutElement and not Behaviour { Enabled: false })
                return false;
        }
        return true;
    }

    public static bool IgnoresLayout(RectTransform rect)
    {
        foreach (var component in rect.GameObject.Components)
        {
            if (component is ILayoutElement { ignoreLayout: true } and not Behaviour { Enabled: false })
                return true;
        }
        return false;
    }

    private static float Find(RectTransform rect, int axis, Kind kind)
    {
        var (found, priority) = (0f, int.MinValue);
        foreach (var component in rect.GameObject.Components)
        {
            if (component is not ILayoutElement element || component is Behaviour { Enabled: false } || element.layoutPriority < priority)
                continue;
            var size = Read(element, axis, kind);
            if (size < 0 || (element.layoutPriority == priority && size <= found))
                continue;
            found = size;
            priority = element.layoutPriority;
        }
        return found;
    }

    private static float Read(ILayoutElement element, int axis, Kind kind) => (kind, axis) switch
    {
        (Kind.Min, 0) => element.minWidth,
        (Kind.Min, _) => element.minHeight,
        (Kind.Preferred, 0) => element.preferredWidth,
        (Kind.Preferred, _) => element.preferredHeight,
        (_, 0) => element.flexibleWidth,
        _ => element.flexibleHeight,
    };
}
