using System.Xml.Linq;
using Engine.Canvas.Screens;
using Engine.Drawing;
using Engine.Objects;
using Engine.Text;
using SkiaSharp;

namespace Engine.Canvas;

/// <summary>A picture of outlines, read from SVG: an icon, or a small part of a box such as its arrow.</summary>
public sealed class PathSprite : DrawnSprite
{
    /// <summary>The height of the icon's picture when it is shown in the world, where there is no canvas.</summary>
    private const int PixelsHigh = 128;

    private readonly List<Part> _parts;
    private readonly float4? _ownColour;
    private Sprite? _inPixels;

    private PathSprite(float2 size, List<Part> parts, float4? ownColour) : base(size) => (_parts, _ownColour) = (parts, ownColour);

    /// <summary>What is drawn in one colour; null is that of the graphic.</summary>
    private readonly record struct Part(PathShape Shape, float4? Colour);

    /// <summary>
    /// Reads paths with their fills and strokes. What is in "currentColor" is drawn in the graphic's colour; while that is white, in the
    /// root's "color", if there is one.
    /// </summary>
    internal static PathSprite Read(XElement root)
    {
        if (root.Required("viewBox").Split(' ') is not [_, _, var width, var height])
            throw root.Error("the viewBox needs four numbers");
        var parts = new List<Part>();
        foreach (var element in root.Elements())
        {
            if (element.Name.LocalName != "path")
                throw element.Error($"<{element.Name.LocalName}> can't be drawn, only <path> can");
            using var path = SKPath.ParseSvgPathData(element.Required("d")) ?? throw element.Error("the path can't be read");
            if ((string?)element.Attribute("fill") != "none")
                Add(parts, path.Simplify(), element.Attribute("fill") is { } fill ? Colour(fill) : Drawing.Colour.Black);
            if (element.Attribute("stroke") is { Value: not "none" } stroke)
                Add(parts, Widen(path, element), Colour(stroke));
        }
        return new(new(root.Number(width), root.Number(height)), parts, root.Attribute("color") is { } own ? Colour(own) : null);
    }

    internal override bool Draw(CanvasMesh mesh, Rect area, float pixelsPerUnit, float4 colour)
    {
        var brush = new AtlasBrush(mesh, area, pixelsPerUnit);
        // The picture keeps its proportions and stands in the middle.
        var scale = MathF.Min(brush.Width / Rect.Width, brush.Height / Rect.Height);
        var x = MathF.Round((brush.Width - Rect.Width * scale) / 2);
        var top = MathF.Round((brush.Height + Rect.Height * scale) / 2);
        var isComplete = true;
        var current = _ownColour is { } own && colour with { W = 1 } == Drawing.Colour.White ? own with { W = own.W * colour.W } : colour;
        foreach (var (shape, tint) in _parts)
        {
            isComplete &= GlyphAtlas.Shared.TryGet(new(shape, 0, scale), out var cell);
            brush.Add(cell, x + cell.Left, top + cell.Bottom, tint * colour ?? current);
        }
        return isComplete;
    }

    internal override Sprite InPixels => _inPixels ??= Paint();

    protected internal override void OnDestroyed()
    {
        Lifetime.Destroy(_inPixels?.Texture);
        Lifetime.Destroy(_inPixels);
    }

    private Sprite Paint()
    {
        var scale = PixelsHigh / Rect.Height;
        using var bitmap = new SKBitmap((int)MathF.Ceiling(Rect.Width * scale), PixelsHigh, SKColorType.Rgba8888, SKAlphaType.Premul);
        using (var canvas = new SKCanvas(bitmap))
        {
            canvas.Scale(scale);
            foreach (var (shape, tint) in _parts)
                shape.Fill(canvas, Drawing.Colour.ToScreen(tint ?? _ownColour ?? Drawing.Colour.White));
        }
        var texture = new Texture2D(bitmap.Width, bitmap.Height) { Name = "Icon", HasSmallerCopies = true, IsOnlyDrawn = true };
        texture.SetPixels(bitmap);
        return new(texture) { Pivot = Pivot };
    }

    /// <summary>Neighbours of one colour become one shape, so that a translucent icon shows no seams.</summary>
    private static void Add(List<Part> parts, SKPath path, float4? colour)
    {
        if (parts.Count > 0 && parts[^1].Colour == colour)
        {
            using var _ = path;
            parts[^1].Shape.Join(path);
        }
        else
            parts.Add(new(new(path), colour));
    }

    private static SKPath Widen(SKPath path, XElement element)
    {
        using var pen = new SKPaint
        {
            Style = SKPaintStyle.Stroke,
            StrokeWidth = element.Attribute("stroke-width")?.Number() ?? 1,
            StrokeCap = (string?)element.Attribute("stroke-linecap") == "round" ? SKStrokeCap.Round : SKStrokeCap.Butt,
            StrokeJoin = (string?)element.Attribute("stroke-linejoin") == "round" ? SKStrokeJoin.Round : SKStrokeJoin.Miter,
        };
        using var outline = pen.GetFillPath(path);
        return outline?.Simplify() ?? throw element.Error("its outline can't be drawn");
    }

    private static float4? Colour(XAttribute colour)
    {
        if (colour.Value == "currentColor")
            return null;
        try { return Drawing.Colour.FromHex(colour.Value); }
        catch (FormatException exception) { throw colour.Error(exception.Message); }
    }
}

/// <summary>An outline at any scale, with y down from the upper edge of its picture.</summary>
internal sealed class PathShape(SKPath path) : AtlasShape
{
    private SKPath _path = path;

    public void Join(SKPath other)
    {
        using var old = _path;
        _path = old.Op(other, SKPathOp.Union);
    }

    public void Fill(SKCanvas canvas, float4 colour)
    {
        using var paint = new SKPaint { IsAntialias = true, ColorF = new(colour.X, colour.Y, colour.Z, colour.W) };
        canvas.DrawPath(_path, paint);
    }

    public override AtlasOutline Trace(in AtlasKey key)
    {
        var scaled = new SKPath();
        _path.Transform(SKMatrix.CreateScale(key.A, key.A), scaled);
        return new(scaled);
    }
}
