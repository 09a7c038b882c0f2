using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>
/// Draws the interface below its object, and hides it while it is off. The highest canvas covers the whole picture of its camera: it is
/// 1080 units high, and as wide as the window asks for. A canvas below another is drawn in its place there, or by its own order among all
/// canvases.
/// </summary>
public sealed class UiCanvas : UiBehaviour
{
    public const float ReferenceHeight = 1080;

    /// <summary>
    /// The narrowest width that screens are made for, 4:3. In an upright window the canvas keeps it and grows in height, so that nothing
    /// hangs over the edges.
    /// </summary>
    public const float LeastWidth = 1440;

    /// <summary>The distance of the interface from its camera, with room for models before and behind it.</summary>
    private const float Distance = 100;

    /// <summary>The interface camera that sees the highest canvas. Canvases below take over theirs.</summary>
    public Camera? Camera { get; set; }

    /// <summary>Whether the canvas is sorted by its own order. A root canvas always is.</summary>
    public bool HasOwnSorting { get; set; }

    /// <summary>
    /// The place among canvases: higher ones cover lower ones. Those of the same order are drawn as they stand in the tree.
    /// </summary>
    public int SortingOrder { get; set; }

    /// <summary>Whether masks above the canvas leave it whole, as for a list that opens over its surroundings.</summary>
    public bool IgnoresMasks { get; set; }

    public int PixelWidth => Root.Camera?.PixelWidth ?? Display.Width;
    public int PixelHeight => Root.Camera?.PixelHeight ?? Display.Height;

    /// <summary>How many pixels high and wide a unit of the canvas is.</summary>
    public float PixelsPerUnit => ScaleFor(PixelWidth, PixelHeight);

    /// <summary>The highest canvas above this one, or itself.</summary>
    public UiCanvas Root
    {
        get
        {
            var root = this;
            while (root.Transform.Parent?.GameObject.GetComponentInParent<UiCanvas>() is { } above)
                root = above;
            return root;
        }
    }

    /// <summary>How many pixels a unit has in a window of this size.</summary>
    public static float ScaleFor(int width, int height) => MathF.Min(height / ReferenceHeight, width / LeastWidth);

    /// <summary>Fits the highest canvas into what its camera sees now.</summary>
    internal void FitCamera()
    {
        RectTransform.Pivot = new(0.5f);
        RectTransform.SizeDelta = new float2(PixelWidth, PixelHeight) / PixelsPerUnit;
        if (Lifetime.IsMissing(Camera))
            return;
        RectTransform.LocalScale = new(Camera.OrthographicSize * 2 / RectTransform.SizeDelta.Y);
        RectTransform.Position = Camera.Transform.Position + Camera.Transform.Forward * Distance;
        RectTransform.Rotation = Camera.Transform.Rotation;
    }

    protected override void OnEnabled() => CanvasLoop.Add(this);

    protected override void OnDisabled() => CanvasLoop.Remove(this);
}

/// <summary>Lets touches reach the graphics of the canvas on its object.</summary>
public sealed class CanvasRaycaster : UiBehaviour;
