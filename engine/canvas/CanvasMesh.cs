using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Objects;

namespace Engine.Canvas;

internal record struct CanvasVertex(float2 Position, float2 Uv, float4 Colour);

/// <summary>Indices in a row that are drawn from one texture.</summary>
internal record struct CanvasPart(Texture? Texture, int FirstIndex, int IndexCount);

/// <summary>The triangles of one graphic, in the graphic's own space.</summary>
public sealed class CanvasMesh
{
    private readonly List<CanvasVertex> _vertices = [];
    private readonly List<int> _indices = [];
    private readonly List<CanvasPart> _parts = [];

    public int VertexCount => _vertices.Count;

    internal Span<CanvasVertex> Vertices => CollectionsMarshal.AsSpan(_vertices);
    internal ReadOnlySpan<int> Indices => CollectionsMarshal.AsSpan(_indices);
    internal ReadOnlySpan<CanvasPart> Parts => CollectionsMarshal.AsSpan(_parts);

    /// <summary>Sets the texture of the triangles that follow. One that stores coverage only takes the colours of the vertices.</summary>
    public void SetTexture(Texture? texture)
    {
        if (_parts.Count > 0 && (_parts[^1].Texture == texture || _parts[^1].IndexCount == 0))
            _parts[^1] = _parts[^1] with { Texture = texture };
        else
            _parts.Add(new(texture, _indices.Count, 0));
    }

    public void AddVertex(float2 position, float4 colour, float2 uv) => _vertices.Add(new(position, uv, colour));

    public void AddTriangle(int a, int b, int c)
    {
        _indices.Add(a);
        _indices.Add(b);
        _indices.Add(c);
        _parts[^1] = _parts[^1] with { IndexCount = _parts[^1].IndexCount + 3 };
    }

    /// <summary>An upright rectangle with one colour at its upper edge and one at its lower.</summary>
    public void AddQuad(Rect area, Rect uv, float4 top, float4 bottom)
    {
        var first = VertexCount;
        AddVertex(area.Min, bottom, uv.Min);
        AddVertex(new(area.X, area.Y + area.Height), top, new(uv.X, uv.Y + uv.Height));
        AddVertex(area.Max, top, uv.Max);
        AddVertex(new(area.X + area.Width, area.Y), bottom, new(uv.X + uv.Width, uv.Y));
        AddTriangle(first, first + 1, first + 2);
        AddTriangle(first + 2, first + 3, first);
    }

    /// <summary>Removes all triangles. The next ones are drawn from this texture.</summary>
    public void Clear(Texture? texture)
    {
        _vertices.Clear();
        _indices.Clear();
        _parts.Clear();
        SetTexture(texture);
    }
}
