using Engine.Drawing;

namespace Game.Places;

/// <summary>The textures of painted grounds.</summary>
public static class GroundPicture
{
    /// <summary>The size of a tile, and the width of the lines along its edges, in pixels.</summary>
    private const int Pixels = 64, Line = 1;

    /// <summary>The brightness of the grid lines on paving and on wild land.</summary>
    private const float PavedLine = 0.82f, WildLine = 0.94f;

    private static Texture2D? _tiles, _soft;

    /// <summary>The positions of the two tiles in the texture, their size, and a position in a plain part.</summary>
    public static readonly float2 Paved = new(0, 0), Wild = new(0.5f, 0), TileSize = new(0.5f, 1), Plain = new(0.25f, 0.5f);

    /// <summary>By how much both lines are darker in the first smaller copy, which quick pictures work out by themselves.</summary>
    public static float4 LineShades => new((1 - Colour.ToScreen(PavedLine)) / 2, (1 - Colour.ToScreen(WildLine)) / 2, 0, 0);

    /// <summary>The texture of the tiles with the grid lines, which fade in the distance.</summary>
    public static Texture2D Tiles => _tiles ??= Make("Tiles", Pixels * 2, Pixels, (x, y) =>
    {
        var isLine = x % Pixels is < Line or >= Pixels - Line || y is < Line or >= Pixels - Line;
        return !isLine ? 1 : x < Pixels ? PavedLine : WildLine;
    });

    /// <summary>The texture of a soft round spot of light.</summary>
    public static Texture2D Soft => _soft ??= Make("Soft", Pixels, Pixels, (x, y) =>
    {
        var away = new float2(x + 0.5f, y + 0.5f) * (2f / Pixels) - float2.One;
        var part = MathF.Max(0, 1 - away.LengthSquared());
        return part * part;
    });

    private static Texture2D Make(string name, int width, int height, Func<int, int, float> light)
    {
        var picture = new Texture2D(width, height) { Name = name, HasSmallerCopies = true };
        var pixels = new byte[width * height * 4];
        for (var i = 0; i < width * height; i++)
        {
            pixels.AsSpan(i * 4, 3).Fill((byte)MathF.Round(Colour.ToScreen(light(i % width, i / width)) * 255));
            pixels[i * 4 + 3] = 255;
        }
        picture.SetPixels(pixels);
        return picture;
    }
}
