using Engine.Canvas;
using Engine.Text;
using Silk.NET.OpenGL;
using SkiaSharp;

namespace Engine.Window;

/// <summary>What the window shows before there is a scene: the game's word mark, steel above and stone below one seam.</summary>
public sealed class Splash : IDisposable
{
    // Sizes are units of the canvas.
    private const float FontSize = 72;
    // In font sizes.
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
    private readonly SKTypeface _face = ChineseFace.Find(SKFontStyle.Bold);
    private readonly uint _texture;
    private readonly uint _framebuffer;
    private (int Width, int Height, string Message) _painted;

    public Splash(GameWindow window, string title)
    {
        _window = window;
        _title = title;
        _texture = window.Gl.GenTexture();
        _framebuffer = window.Gl.GenFramebuffer();
    }

    /// <summary>What the player has to know, below the title.</summary>
    public string Message { get; set; } = "";

    /// <summary>Shows the picture, which is painted anew only when the window has another size.</summary>
    public void Draw()
    {
        var size = _window.PixelSize;
        if (size.Width == 0 || size.Height == 0)
            return;
        if ((size.Width, size.Height, Message) != _painted)
        {
            using var picture = new SKBitmap(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
            using (var canvas = new SKCanvas(picture))
                Paint(canvas, size.Width, size.Height);
            Upload(picture);
            _painted = (size.Width, size.Height, Message);
        }
        // The game may have drawn before it failed.
        _window.Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _framebuffer);
        _window.Gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        _window.Gl.Disable(EnableCap.ScissorTest);
        // Pictures start at the top, the window's pixels at the bottom.
        _window.Gl.BlitFramebuffer(0, 0, size.Width, size.Height, 0, size.Height, size.Width, 0,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        _window.Present();
    }

    private void Paint(SKCanvas canvas, int width, int height)
    {
        FillDownwards(canvas, new SKRect(0, 0, width, height), Page);

        var unit = UiCanvas.ScaleFor(width, height);
        var size = FontSize * unit;
        using var font = new SKFont(_face, size) { Subpixel = true, Hinting = SKFontHinting.None };
        using var letters = Letters(font);
        var baseline = MathF.Round(height / 2f + size * BaselineBelowMiddle);
        letters.Transform(SKMatrix.CreateTranslation(MathF.Round(width / 2f - letters.Bounds.MidX), baseline));

        var seam = MathF.Round(baseline - size * SeamAboveBaseline);
        using var message = new SKFont(_face, MessageSize * unit) { Subpixel = true };
        using var ink = new SKPaint { Color = Steel[0], IsAntialias = true };
        canvas.DrawText(Message, width / 2f, height / 2f + MessageBelowMiddle * unit, SKTextAlign.Center, message, ink);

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
            pen += font.Size * (1 + LetterGap);
        }
        return letters.Detach();
    }

    private static void FillDownwards(SKCanvas canvas, SKRect area, SKColor[] colours)
    {
        using var shader = SKShader.CreateLinearGradient(new SKPoint(0, area.Top), new SKPoint(0, area.Bottom), colours, SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader, IsDither = true };
        canvas.DrawRect(area, paint);
    }

    private void Upload(SKBitmap picture)
    {
        var gl = _window.Gl;
        gl.BindTexture(TextureTarget.Texture2D, _texture);
        gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)picture.Width, (uint)picture.Height, 0,
            PixelFormat.Rgba, PixelType.UnsignedByte, picture.GetPixelSpan());
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.ReadFramebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, _texture, 0);
    }

    public void Dispose()
    {
        _window.Gl.DeleteFramebuffer(_framebuffer);
        _window.Gl.DeleteTexture(_texture);
        _face.Dispose();
    }
}
