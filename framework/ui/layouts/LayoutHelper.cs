using Engine.Canvas;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ui;

/// <summary>Sizes and places by the upper left corner of the parent. Reading them moves the anchors there, too.</summary>
public static class LayoutHelper
{
    private static readonly float2 UpperLeft = new(0, 1);

    public static float GetMinSize(ILayoutElement element, int axis) => axis == 0 ? element.minWidth : element.minHeight;

    /// <summary>Never below the least size.</summary>
    public static float GetPreferredSize(ILayoutElement element, int axis) =>
        MathF.Max(axis == 0 ? element.preferredWidth : element.preferredHeight, GetMinSize(element, axis));

    public static float GetFlexibleSize(ILayoutElement element, int axis) => axis == 0 ? element.flexibleWidth : element.flexibleHeight;

    public static float2 GetLayoutSize(RectTransform transform)
    {
        Anchor(transform);
        return transform.SizeDelta;
    }

    public static void SetLayoutSize(RectTransform transform, float2 size)
    {
        Anchor(transform);
        transform.SizeDelta = size;
    }

    public static float2 GetLayoutPosition(RectTransform transform)
    {
        Anchor(transform);
        return transform.AnchoredPosition;
    }

    public static void SetLayoutPosition(RectTransform transform, float2 position)
    {
        Anchor(transform);
        transform.AnchoredPosition = position;
    }

    public static float2 GetLayoutPrvot(RectTransform transform) => transform.Pivot;

    public static void SetLayoutPivot(RectTransform transform, float2 pivot) => transform.Pivot = pivot;

    public static float2 GetLayoutScale(Transform transform) => transform.LocalScale.xy();

    /// <summary>Sets the scale and flattens the depth, which the interface doesn't have.</summary>
    public static void SetLayoutScale(Transform transform, float2 scale) => transform.LocalScale = new(scale, 0);

    /// <summary>Notes that a driver decides over some of an element's properties.</summary>
    public static void AddTrack(DrivenPropertiesTracker tracker, EngineObject? driver, ILayoutElement element, DrivenProperties properties)
    {
        if (driver != null && (element as Component)?.Transform is RectTransform transform)
            tracker.Add(driver, transform, properties);
    }

    /// <summary>The layout element that counts on this object: the first one of the highest priority.</summary>
    public static ILayoutElement? GetMaxpriority(Transform transform)
    {
        var components = ListPool<Component>.Get();
        transform.GameObject.GetComponents(components);
        var found = GetMaxpriority(components);
        ListPool<Component>.Recycle(components);
        return found;
    }

    public static ILayoutElement? GetMaxpriority(List<Component> components)
    {
        ILayoutElement? best = null;
        foreach (var component in components)
        {
            if (component is ILayoutElement { ignoreLayout: false } element and Behaviour { Enabled: true }
                && (best == null || element.layoutPriority > best.layoutPriority))
                best = element;
        }
        return best;
    }

    private static void Anchor(RectTransform transform) => transform.AnchorMin = transform.AnchorMax = UpperLeft;
}

/// <summary>What of an area somebody else decides over.</summary>
[Flags]
public enum DrivenProperties { None = 0, Position = 1, Size = 2, Anchors = 4, Pivot = 8, Scale = 16, All = 31 }

/// <summary>Who decides over which areas, for tools that keep authors from setting what would be overwritten.</summary>
public class DrivenPropertiesTracker
{
    private readonly List<(EngineObject Driver, RectTransform Driven, DrivenProperties Properties)> _entries = [];

    public void Add(EngineObject driver, RectTransform driven, DrivenProperties properties) => _entries.Add((driver, driven, properties));

    public DrivenProperties Find(RectTransform driven)
    {
        var properties = DrivenProperties.None;
        foreach (var entry in _entries)
            properties |= entry.Driven == driven ? entry.Properties : DrivenProperties.None;
        return properties;
    }

    public void Clear() => _entries.Clear();
}
