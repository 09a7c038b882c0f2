using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Engine.Objects;
using Engine.Text;
using SkiaSharp;

namespace Engine.Canvas;

/// <summary>A picture of outlines, read from SVG: an icon, or a small part of a box such as its arrow.</summary>
public sealed class PathSprite : DrawnSprite
{
    private readonly List<Part> _parts;

    private PathSprite(float2 size, List<Part> parts) : base(size) => _parts = parts;

    /// <summary>What is drawn in one colour; null stands for white.</summary>
    private readonly record struct Part(PathShape Shape, float4? Colour);

    /// <summary>Reads the paths of a file with their fills and strokes. What is in "currentColor" takes the given colour.</summary>
    public static PathSprite Read(string file, Stream svg, float4? currentColour = null)
    {
        try
        {
            var root = XDocument.Load(svg).Root!;
            var view = Array.ConvertAll(Required(root, "viewBox").Split(' '), Number);
            var parts = new List<Part>();
            foreach (var element in root.Elements())
            {
                if (element.Name.LocalName != "path")
                    throw new FormatException($"<{element.Name.LocalName}> can't be drawn, only <path> can");
                using var path = SKPath.ParseSvgPathData(Required(element, "d")) ?? throw new FormatException("A path can't be read");
                if ((string?)element.Attribute("fill") is not "none" and var fill)
                    Add(parts, path.Simplify(), Colour(fill, currentColour));
                if ((string?)element.Attribute("stroke") is not (null or "none") and var stroke)
                    Add(parts, Widen(path, element), Colour(stroke, currentColour));
            }
            return new(new(view[2], view[3]), parts);
        }
        catch (Exception error) when (error is XmlException or FormatException or IndexOutOfRangeException)
        {
            throw new FormatException($"{file}: {error.Message}.", error);
        }
    }

    internal override bool Draw(CanvasMesh mesh, Rect area, float pixelsPerUnit, float4 colour)
    {
        var brush = new AtlasBrush(mesh, area, pixelsPerUnit);
        // The picture keeps its proportions and stands in the middle.
        var scale = MathF.Min(brush.Width / Rect.Width, brush.Height / Rect.Height);
        var x = MathF.Round((brush.Width - Rect.Width * scale) / 2);
        var top = MathF.Round((brush.Height + Rect.Height * scale) / 2);
        var isComplete = true;
        foreach (var (shape, own) in _parts)
        {
            isComplete &= GlyphAtlas.Shared.TryGet(new(shape, 0, scale), out var cell);
            brush.Add(cell, x + cell.Left, top + cell.Bottom, own is { } tint ? tint * colour : colour);
        }
        return isComplete;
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
            StrokeWidth = Number((string?)element.Attribute("stroke-width") ?? "1"),
            StrokeCap = (string?)element.Attribute("stroke-linecap") == "round" ? SKStrokeCap.Round : SKStrokeCap.Butt,
            StrokeJoin = (string?)element.Attribute("stroke-linejoin") == "round" ? SKStrokeJoin.Round : SKStrokeJoin.Miter,
        };
        using var outline = pen.GetFillPath(path);
        return outline.Simplify();
    }

    private static float4? Colour(string? value, float4? currentColour) => value switch
    {
        "currentColor" => currentColour,
        null => Drawing.Colour.Black,
        _ => Drawing.Colour.FromHex(value),
    };

    private static string Required(XElement element, string name) =>
        (string?)element.Attribute(name) ?? throw new FormatException($"<{element.Name.LocalName}> lacks '{name}'");

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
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

    public override AtlasOutline Trace(in AtlasKey key)
    {
        var scaled = new SKPath();
        _path.Transform(SKMatrix.CreateScale(key.A, key.A), scaled);
        return new(scaled);
    }
}
