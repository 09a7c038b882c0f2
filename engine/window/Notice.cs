/*
 * Paints a line of trouble text with Skia and copies it over the finished frame:
 * GameWindow.Present calls Draw just before it swaps, and WindowPicture calls Paint back only when
 * the size or Text has changed.
 */
using Engine.Canvas;
using Engine.Text;
using SkiaSharp;

namespace Engine.Window;

/// <summary>A line along the window's lower edge that tells the player of some trouble, over whatever the game shows.</summary>
internal sealed class Notice(GameWindow window) : IDisposable
{
    // Sizes are units of the canvas.
    private const float Height = 48;
    private const float FontSize = 26;
    private const float BaselineAboveEdge = 15;

    private static readonly SKColor Ground = new(0xFF7A2E22);
    private static readonly SKColor Ink = new(0xFFF4F1E8);

    private readonly WindowPicture _picture = new(window.Gl);

    public string Text { get; set; } = "";

    public void Draw()
    {
        var (width, height) = window.PixelSize;
        if (Text.Length > 0 && width > 0 && height > 0)
            _picture.Draw(width, (int)MathF.Ceiling(Height * UiCanvas.ScaleFor(width, height)), Text, Paint);
    }

    public void Dispose() => _picture.Dispose();

    private void Paint(SKCanvas canvas, int width, int height)
    {
        // Works the scale back out of the rounded-up height, so that the text fits the strip
        // exactly: at a scale of 1.3 the 48 units become 63 pixels, and the unit is 1.3125.
        var unit = height / Height;
        using var face = ChineseFace.Find(SKFontStyle.Normal);
        using var font = new SKFont(face, FontSize * unit) { Subpixel = true };
        using var ink = new SKPaint { Color = Ink, IsAntialias = true };
        canvas.Clear(Ground);
        canvas.DrawText(Text, width / 2f, height - BaselineAboveEdge * unit, SKTextAlign.Center, font, ink);
    }
}
