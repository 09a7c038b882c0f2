using Engine.Drawing;

namespace Game.Places;

/// <summary>The pictures that grounds are painted with.</summary>
public static class GroundPicture
{
    /// <summary>Pixels of a tile, and of the line along each of its edges.</summary>
    private const int Pixels = 64, Line = 1;

    /// <summary>How dark the lines of the grid are on paving and on grass.</summary>
    private const float PavedLine = 0.82f, WildLine = 0.94f;

    private static Texture2D? _tiles, _soft;

    /// <summary>Where in the picture of the tiles the two are, how large, and where it is plain.</summary>
    public static readonly float2 Paved = new(0, 0), Wild = new(0.5f, 0), TileSize = new(0.5f, 1), Plain = new(0.25f, 0.5f);

    /// <summary>Tiles with the lines of the grid. Far away they run into the ground by themselves.</summary>
    public static Texture2D Tiles => _tiles ??= Make("Tiles", Pixels * 2, Pixels, (x, y) =>
    {
        var isLine = x % Pixels is < Line or >= Pixels - Line || y is < Line or >= Pixels - Line;
        return !isLine ? 1 : x < Pixels ? PavedLine : WildLine;
    });

    /// <summary>A round spot of light.</summary>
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
