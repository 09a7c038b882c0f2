using Engine.Maths;
using Engine.Objects;
using Engine.Text;
using SkiaSharp;

namespace Engine.Canvas;

/// <summary>One layer of a box. Lengths are units of the canvas, and the insets are left, bottom, right and top.</summary>
public readonly record struct BoxLayer()
{
    public float4 Colour { get; init; } = Drawing.Colour.White;

    /// <summary>The colour at the lower edge, if the box runs from one colour to another.</summary>
    public float4? BottomColour { get; init; }

    public float Corner { get; init; }
    public float4 Inset { get; init; }

    /// <summary>The width of a line along the inside of the edge; 0 fills the whole box.</summary>
    public float Line { get; init; }

    /// <summary>How far a shadow fades out. It lies only outside the box, so that a translucent one keeps its colour.</summary>
    public float Blur { get; init; }

    /// <summary>How far the shadow falls.</summary>
    public float Drop { get; init; }
}

/// <summary>A box of the interface: its shadow, ground, edges and lines, one over the other.</summary>
public sealed class BoxSprite(params BoxLayer[] layers) : DrawnSprite(float2.One)
{
    /// <summary>A plain white area: what an image without a picture shows.</summary>
    internal static readonly BoxSprite Plain = new(new BoxLayer());

    public IReadOnlyList<BoxLayer> Layers { get; } = layers;

    internal bool IsOpaque { get; } = Array.Exists(layers, layer =>
        layer is { Corner: 0, Line: 0, Blur: 0, Colour.W: >= 1 } && layer.Inset == default && (layer.BottomColour ?? layer.Colour).W >= 1);

    internal override bool Draw(CanvasMesh mesh, Rect area, float pixelsPerUnit, float4 colour)
    {
        var brush = new AtlasBrush(mesh, area, pixelsPerUnit);
        var isComplete = true;
        foreach (var layer in layers)
            isComplete &= Draw(brush, layer, pixelsPerUnit, colour);
        return isComplete;
    }

    private static bool Draw(AtlasBrush brush, in BoxLayer layer, float scale, float4 colour)
    {
        int Pixels(float units) => (int)MathF.Round(units * scale);
        var (left, bottom) = (Pixels(layer.Inset.X), Pixels(layer.Inset.Y));
        var box = new Box(left, bottom, brush.Width - left - Pixels(layer.Inset.Z), brush.Height - bottom - Pixels(layer.Inset.W));
        if (box.Width <= 0 || box.Height <= 0)
            return true;

        var corner = MathF.Min(layer.Corner * scale, MathF.Min(box.Width, box.Height) / 2f);
        var line = layer.Line > 0 ? Math.Max(1, Pixels(layer.Line)) : 0;
        var (blur, drop) = (layer.Blur * scale / 2, Pixels(layer.Drop));
        // Beyond this distance from the edges nothing changes any more, so that larger boxes are stretched ones.
        var reach = (int)MathF.Ceiling(MathF.Max(corner, line) + blur * 3) + 1;
        var drawnFor = new int2(Math.Min(box.Width, reach * 2 + 1), Math.Min(box.Height, (reach + drop) * 2 + 1));
        var key = new AtlasKey(BoxShape.Instance, drawnFor.x << 16 | drawnFor.y, corner, line, blur, drop);
        if (!GlyphAtlas.Shared.TryGet(key, out var cell))
            return false;
        var top = layer.Colour * colour;
        brush.AddSliced(cell, drawnFor, box, top, layer.BottomColour is { } end ? end * colour : top, isHollow: line > 0 || blur > 0);
        return true;
    }
}

internal sealed class BoxShape : AtlasShape
{
    public static readonly BoxShape Instance = new();

    public override AtlasOutline Trace(in AtlasKey key)
    {
        var box = new SKRect(0, 0, key.Id >> 16, key.Id & 0xFFFF);
        var (corner, line, blur, drop) = (key.A, key.B, key.C, key.D);
        using var path = new SKPathBuilder();
        if (blur > 0)
        {
            using var hole = new SKPathBuilder();
            hole.AddRoundRect(new SKRoundRect(box, corner));
            box.Offset(0, drop);
            path.AddRoundRect(new SKRoundRect(box, corner));
            return new(path.Detach(), Blur: blur, Without: hole.Detach());
        }
        path.AddRoundRect(new SKRoundRect(box, corner));
        if (line > 0)
        {
            path.FillType = SKPathFillType.EvenOdd;
            box.Inflate(-line, -line);
            path.AddRoundRect(new SKRoundRect(box, MathF.Max(0, corner - line)));
        }
        return new(path.Detach());
    }
}
