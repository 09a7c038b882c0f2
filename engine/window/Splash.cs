/*
 * Paints the title, and a message below it, over the whole window. Draw hands Paint to the
 * WindowPicture, which calls it only when the size or Message has changed, and then presents the
 * frame. GameLoop draws it in each round once the start has failed, while Explain keeps a loop of
 * its own until the window closes. The face is looked up once, by whichever of Draw and Explain
 * comes first, and kept until Dispose.
 */
using Engine.Canvas;
using Engine.Text;
using SkiaSharp;

namespace Engine.Window;

/// <summary>What the window shows before there is a scene: the game's word mark, steel above and stone below one seam.</summary>
public sealed class Splash : IDisposable
{
    // The font size is in units of the canvas. The distances in and around the word mark are parts of it.
    private const float FontSize = 72;
    private const float LetterGap = 0.06f;
    private const float BaselineBelowMiddle = 0.38f;
    private const float SeamAboveBaseline = 0.281f;
    private const float SeamHeight = 0.03f;

    private static readonly SKColor[] Page = [new(0xFF22313C), new(0xFF121C25)];
    private static readonly SKColor[] Steel = [new(0xFFF4F1E8), new(0xFFC3D2DC)];
    private static readonly SKColor[] Stone = [new(0xFFD9C5A6), new(0xFFB8A07E)];

    private const float MessageSize = 28;
    private const float MessageBelowMiddle = 240;

    private readonly GameWindow _window;
    private readonly string _title;
    private readonly WindowPicture _picture;
    private SKTypeface? _face;

    public Splash(GameWindow window, string title)
    {
        _window = window;
        _title = title;
        _picture = new(window.Gl);
    }

    /// <summary>What the player has to know, below the title.</summary>
    public string Message { get; set; } = "";

    public void Draw()
    {
        _face ??= ChineseFace.Find(SKFontStyle.Bold);
        var (width, height) = _window.PixelSize;
        if (width == 0 || height == 0)
            return;
        _picture.Draw(width, height, Message, Paint);
        _window.Present();
    }

    /// <summary>Tells the player why there is no game, until the window is closed.</summary>
    public void Explain(PlatformException problem)
    {
        _face ??= ChineseFace.FindOrSpare(SKFontStyle.Bold);
        Message = problem.Message;
        do
            Draw();
        while (_window.WaitForEvents());
    }

    private void Paint(SKCanvas canvas, int width, int height)
    {
        FillDownwards(canvas, new SKRect(0, 0, width, height), Page);

        var unit = UiCanvas.ScaleFor(width, height);
        var size = FontSize * unit;
        using var font = new SKFont(_face, size) { Subpixel = true, Hinting = SKFontHinting.None };
        using var letters = Letters(font);
        // At a height of 1080 and a unit of 1, the size is 72 and the baseline 540 + 27.36,
        // rounded to 567. The seam then starts at 547 and is 2 pixels high, so steel fills 495 to
        // 547 and stone 549 to 581.4.
        var baseline = MathF.Round(height / 2f + size * BaselineBelowMiddle);
        letters.Transform(SKMatrix.CreateTranslation(MathF.Round(width / 2f - letters.Bounds.MidX), baseline));

        var seam = MathF.Round(baseline - size * SeamAboveBaseline);
        using var message = new SKFont(_face, MessageSize * unit) { Subpixel = true };
        using var ink = new SKPaint { Color = Steel[0], IsAntialias = true };
        var below = height / 2f + MessageBelowMiddle * unit;
        foreach (var line in Message.Split('\n'))
        {
            canvas.DrawText(line, width / 2f, below, SKTextAlign.Center, message, ink);
            below += message.Spacing;
        }

        // From here on only the letters take colour, so the page and the message have to be drawn
        // before. The gap between the two fills lets the page show through as the seam.
        canvas.ClipPath(letters, antialias: true);
        FillDownwards(canvas, new SKRect(0, baseline - size, width, seam), Steel);
        FillDownwards(canvas, new SKRect(0, seam + MathF.Max(1, MathF.Round(size * SeamHeight)), width, baseline + size * 0.2f), Stone);
    }

    private SKPath Letters(SKFont font)
    {
        using var letters = new SKPathBuilder();
        var pen = 0f;
        foreach (var letter in _title)
        {
            using var glyph = font.GetTextPath(letter.ToString(), new SKPoint(pen, 0));
            letters.AddPath(glyph);
            // The step is the same whatever the letter's own width: 76.32 pixels at size 72. The
            // gap after the last letter doesn't matter, since Paint centres the path by its
            // bounds.
            pen += font.Size * (1 + LetterGap);
        }
        return letters.Detach();
    }

    private static void FillDownwards(SKCanvas canvas, SKRect area, SKColor[] colours)
    {
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, area.Top),
            new SKPoint(0, area.Bottom), colours, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        canvas.DrawRect(area, paint);
    }

    /// <summary>
    /// Has to run before the window is disposed, since the picture's texture and framebuffer are
    /// deleted through the window's OpenGL context.
    /// </summary>
    public void Dispose()
    {
        _picture.Dispose();
        _face?.Dispose();
    }
}
