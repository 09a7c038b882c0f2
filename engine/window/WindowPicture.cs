using Engine.Drawing.OpenGl;
using Silk.NET.OpenGL;
using SkiaSharp;

namespace Engine.Window;

/// <summary>A painted picture that covers the window from its lower edge up, whatever was drawn there.</summary>
internal sealed class WindowPicture : IDisposable
{
    private readonly GL _gl;
    private readonly uint _texture;
    private readonly uint _framebuffer;
    private (int Width, int Height, string Text) _painted;

    public WindowPicture(GL gl)
    {
        _gl = gl;
        _texture = gl.GenTexture();
        _framebuffer = gl.GenFramebuffer();
    }

    /// <summary>Draws the picture, and paints it again only if its size or its text has changed.</summary>
    public void Draw(int width, int height, string text, Action<SKCanvas, int, int> paint)
    {
        if ((width, height, text) != _painted)
        {
            using var picture = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
            using (var canvas = new SKCanvas(picture))
                paint(canvas, width, height);
            Upload(picture);
            _painted = (width, height, text);
        }
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _framebuffer);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        // Pictures start at the top, the window's pixels at the bottom.
        _gl.BlitFramebuffer(0, 0, width, height, 0, height, width, 0, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
    }

    public void Dispose()
    {
        _gl.DeleteFramebuffer(_framebuffer);
        _gl.DeleteTexture(_texture);
    }

    private void Upload(SKBitmap picture)
    {
        // The game's own textures stay bound.
        _gl.ActiveTexture(OpenGlDevice.SpareUnit);
        _gl.BindTexture(TextureTarget.Texture2D, _texture);
        _gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        _gl.TexImage2D<byte>(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)picture.Width, (uint)picture.Height, 0,
            PixelFormat.Rgba, PixelType.UnsignedByte, picture.GetPixelSpan());
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _framebuffer);
        _gl.FramebufferTexture2D(FramebufferTarget.ReadFramebuffer,
            FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, _texture, 0);
    }
}
