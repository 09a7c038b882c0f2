/*
 * Flattens the objects below a root canvas into layers, groups and masks, where groups and masks
 * name their parent by its index. Collect walks the hierarchy depth first and hands each active
 * graphic to the current layer with its group and mask numbers. Update then works out matrices,
 * alphas and clip areas before the layers refresh, since they read these back by number. Collect
 * has to run before Update, which relies on entry 0 of both lists.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// A highest canvas with everything below it: its layers, and the numbered groups and masks of its graphics. 0 is the canvas itself.
/// </summary>
internal sealed class CanvasTree(UiCanvas canvas) : IDisposable
{
    private readonly List<CanvasLayer> _layers = [];
    private readonly List<Group> _groups = [];
    private readonly List<Mask> _masks = [];
    /// <summary>
    /// While collecting, layers below this index are claimed in this pass, and those from it on are
    /// left from the last one.
    /// </summary>
    private int _layerCount;
    private uint _version;
    private float4x4 _worldToPixels;

    /// <summary>
    /// Above is smaller than the group's own index, as parents are added before what lies below
    /// them. One pass forwards therefore finds each parent's alpha ready.
    /// </summary>
    private record struct Group(CanvasGroup? Behaviour, int Above, float Alpha);

    /// <summary>A mask, the number of the one around it, and its area: left, bottom, right and top in pixels.</summary>
    private record struct Mask(RectMask? Behaviour, int Above, float4 Area);

    public UiCanvas Canvas { get; } = canvas;

    public float PixelsPerUnit { get; private set; }

    public float4x4 PixelsToWorld { get; private set; }

    public float AlphaOf(int group) => _groups[group].Alpha;

    public float4 AreaOf(int mask) => _masks[mask].Area;

    /// <summary>Whether a touch gets through to the members of this group.</summary>
    public bool TakesTouches(int group)
    {
        // Stops at group 0, which has no behaviour to ask. One group on the way up that lets
        // touches through is enough.
        for (; group > 0; group = _groups[group].Above)
        {
            if (!_groups[group].Behaviour!.BlocksRaycasts)
                return false;
        }
        return true;
    }

    /// <summary>The matrix from the space of a rectangle to pixels, without the depth.</summary>
    public Matrix3x2 ToPixels(RectTransform rect)
    {
        // Columns 0 and 1 hold the axes and column 3 the shift; column 2 would only matter for
        // depth.
        var place = _worldToPixels * rect.LocalToWorld;
        return new(place.c0.X, place.c0.Y, place.c1.X, place.c1.Y, place.c3.X, place.c3.Y);
    }

    /// <summary>Looks up what belongs to the canvas after something came, went or was switched.</summary>
    public void Collect()
    {
        _groups.Clear();
        _groups.Add(new(null, 0, 1));
        _masks.Clear();
        _masks.Add(default);
        _layerCount = 0;
        // The null layer is replaced when the walk meets the root's own active canvas component,
        // before the graphics of that object are collected.
        Collect(Canvas.GameObject, null!, 0, 0);
        // Layers that no canvas claimed in this walk are disposed of here.
        for (var i = _layers.Count - 1; i >= 0; i--)
        {
            if (i < _layerCount)
            {
                _layers[i].EndCollecting();
                continue;
            }
            _layers[i].Dispose();
            _layers.RemoveAt(i);
        }
    }

    public void Update()
    {
        var isResized = UpdatePlace();
        // Alphas multiply downwards: 0.5 inside 0.5 gives 0.25.
        foreach (ref var group in CollectionsMarshal.AsSpan(_groups)[1..])
            group.Alpha = group.Behaviour!.Alpha * _groups[group.Above].Alpha;
        CollectionsMarshal.AsSpan(_masks)[0].Area = new(0, 0, Canvas.PixelWidth, Canvas.PixelHeight);
        foreach (ref var mask in CollectionsMarshal.AsSpan(_masks)[1..])
            mask.Area = Intersect(FindArea(mask.Behaviour!), _masks[mask.Above].Area);
        foreach (var layer in _layers)
            layer.Update(isResized);
    }

    public void Dispose()
    {
        foreach (var layer in _layers)
            layer.Dispose();
    }

    private void Collect(GameObject thing, CanvasLayer layer, int group, int mask)
    {
        if (thing.GetComponent<UiCanvas>() is { Enabled: false })
            return;
        // A mask cuts what lies below it, and not its own ground.
        var maskBelow = mask;
        // Layer, group and mask are settled in a first pass, so that a graphic gets those of its
        // own object even if its component comes earlier.
        foreach (var component in thing.Components)
        {
            if (component is not UiBehaviour { IsActiveAndEnabled: true })
                continue;
            switch (component)
            {
                case UiCanvas canvas when canvas.HasOwnSorting || canvas == Canvas:
                    layer = NextLayer(canvas);
                    mask = maskBelow = canvas.IgnoresMasks ? 0 : mask;
                    break;
                case CanvasGroup behaviour:
                    _groups.Add(new(behaviour, group, 1));
                    group = _groups.Count - 1;
                    break;
                case RectMask behaviour:
                    _masks.Add(new(behaviour, mask, default));
                    maskBelow = _masks.Count - 1;
                    break;
            }
        }
        foreach (var component in thing.Components)
        {
            if (component is Graphic { IsActiveAndEnabled: true } graphic)
                layer.Collect(graphic, mask, group);
        }
        foreach (var child in thing.Transform.Children)
        {
            if (child.GameObject.IsActive)
                Collect(child.GameObject, layer, group, maskBelow);
        }
    }

    private CanvasLayer NextLayer(UiCanvas canvas)
    {
        // Takes up the layer this canvas had before, so its mesh and known items survive, and
        // moves it to its place in the walk. With A claimed in A, B, C, asking for C gives A, C,
        // B.
        var at = _layerCount;
        while (at < _layers.Count && _layers[at].Canvas != canvas)
            at++;
        var layer = at == _layers.Count ? new(this, canvas) : _layers[at];
        if (at < _layers.Count)
            _layers.RemoveAt(at);
        _layers.Insert(_layerCount, layer);
        layer.BeginCollecting(_layerCount++);
        return layer;
    }

    /// <summary>Whether the canvas has another size on the screen.</summary>
    private bool UpdatePlace()
    {
        var rect = Canvas.RectTransform;
        var scale = Canvas.PixelsPerUnit;
        // A canvas that only moved gets new matrices below, but does not count as resized.
        if (rect.Version == _version && scale == PixelsPerUnit)
            return false;
        _version = rect.Version;
        var corner = rect.Rect.Min;
        // Pixel 0 lies on the rectangle's minimum corner: at a scale of 2, pixel 10 is 5 units
        // from it.
        var toUnits = new float4x4(new(1 / scale, 0, 0, 0), new(0, 1 / scale, 0, 0), new(0, 0, 1, 0), new(corner, 0, 1));
        PixelsToWorld = rect.LocalToWorld * toUnits;
        _worldToPixels = PixelsToWorld.Inverse();
        var isResized = scale != PixelsPerUnit;
        PixelsPerUnit = scale;
        return isResized;
    }

    private float4 FindArea(RectMask mask)
    {
        var (rect, toPixels) = (mask.RectTransform.Rect, ToPixels(mask.RectTransform));
        var (a, b) = (Vector2.Transform(rect.Min, toPixels), Vector2.Transform(rect.Max, toPixels));
        // Sorts the corners, which change places when the mask is mirrored.
        var (min, max) = (Vector2.Min(a, b), Vector2.Max(a, b));
        return new(CanvasLayer.Round(min.X), CanvasLayer.Round(min.Y), CanvasLayer.Round(max.X), CanvasLayer.Round(max.Y));
    }

    /// <summary>
    /// Areas that do not meet give a left edge beyond the right one: 0 to 100 and 150 to 200 become
    /// 150 to 100, which the layers skip when drawing.
    /// </summary>
    private static float4 Intersect(float4 a, float4 b) =>
        new(MathF.Max(a.X, b.X), MathF.Max(a.Y, b.Y), MathF.Min(a.Z, b.Z), MathF.Min(a.W, b.W));
}
