using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas;

/// <summary>
/// A picture without pixels of its own: it is drawn into the glyph atlas for the very size at which it is shown, and so is sharp in any
/// window. Elsewhere than on a canvas it is a white area.
/// </summary>
public abstract class DrawnSprite(float2 size) : Sprite(Graphic.WhiteTexture, new(0, 0, size.X, size.Y))
{
    /// <summary>Adds the triangles for an area; false while the atlas can't hold them yet.</summary>
    internal abstract bool Draw(CanvasMesh mesh, Rect area, float pixelsPerUnit, float4 colour);
}

/// <summary>A mesh that is filled from cells of the atlas. Here lengths are pixels, from the lower left corner of the area up.</summary>
internal readonly ref struct AtlasBrush(CanvasMesh mesh, Rect area, float pixelsPerUnit)
{
    private readonly float _unitsPerPixel = 1 / pixelsPerUnit;
    private readonly GlyphAtlas _atlas = GlyphAtlas.Shared;

    public int Width { get; } = (int)MathF.Round(area.Width * pixelsPerUnit);
    public int Height { get; } = (int)MathF.Round(area.Height * pixelsPerUnit);

    /// <summary>Adds a cell of the atlas at its own size.</summary>
    public void Add(in AtlasCell cell, float x, float y, float4 colour)
    {
        if (cell.Width == 0)
            return;
        mesh.SetTexture(_atlas.Texture);
        var (width, height) = (cell.Width * _unitsPerPixel, cell.Height * _unitsPerPixel);
        var place = new Rect(area.X + x * _unitsPerPixel, area.Y + y * _unitsPerPixel, width, height);
        var texel = 1f / _atlas.Texture.Width;
        mesh.AddQuad(place, new(cell.X * texel, cell.Y * texel, cell.Width * texel, cell.Height * texel), colour, colour);
    }

    /// <summary>
    /// Stretches a cell that was drawn for a small box over a larger one: all that grows are the row and the column in the middle.
    /// The colours are those of the box's upper and lower edge.
    /// </summary>
    public void AddSliced(in AtlasCell cell, int2 drawnFor, Box box, float4 top, float4 bottom, bool isHollow)
    {
        mesh.SetTexture(_atlas.Texture);
        Span<(float Place, float Texel)> across = stackalloc (float, float)[4];
        Span<(float Place, float Texel)> up = stackalloc (float, float)[4];
        Slice(across, box.X, box.Width, drawnFor.x, cell.Left, cell.X, cell.Width);
        Slice(up, box.Y, box.Height, drawnFor.y, drawnFor.y + cell.Bottom, cell.Y, cell.Height);
        var first = mesh.VertexCount;
        var texel = 1f / _atlas.Texture.Width;
        foreach (var (y, v) in up)
        {
            var colour = bottom + (top - bottom) * Math.Clamp((y - box.Y) / box.Height, 0, 1);
            foreach (var (x, u) in across)
                mesh.AddVertex(new(area.X + x * _unitsPerPixel, area.Y + y * _unitsPerPixel), colour, new(u * texel, v * texel));
        }
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
            {
                var isEmpty = across[column].Place == across[column + 1].Place || up[row].Place == up[row + 1].Place;
                if (isEmpty || isHollow && row == 1 && column == 1)
                    continue;
                var corner = first + row * 4 + column;
                mesh.AddTriangle(corner, corner + 4, corner + 5);
                mesh.AddTriangle(corner + 5, corner + 1, corner);
            }
        }
    }

    private static void Slice(
        Span<(float Place, float Texel)> cuts, int start, int length, int drawnFor, int cellStart, int texel, int cellLength)
    {
        var middle = drawnFor / 2;
        var growth = length - drawnFor;
        cuts[0] = (start + cellStart, texel);
        cuts[1] = (start + middle, texel + middle - cellStart);
        cuts[2] = (start + middle + 1 + growth, texel + middle + 1 - cellStart);
        cuts[3] = (start + cellStart + cellLength + growth, texel + cellLength);
    }
}

/// <summary>A rectangle of whole pixels inside the area.</summary>
internal readonly record struct Box(int X, int Y, int Width, int Height);
