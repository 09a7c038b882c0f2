/*
 * Keeps a texture of the driver in step with one of the engine, and owns the render buffers that a
 * target needs besides. The constructor reserves storage of fixed size and format and sends no
 * pixels; Refresh sends the changed region and the sampling settings later. For a RenderTexture it
 * may also make a surface with several samples and one for depth, and Smooth replaces the former
 * when the count changes. Delete frees these names.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>The device's copy of a texture, and the surfaces that are drawn into where it is a target.</summary>
internal sealed class GlTexture
{
    private readonly GL _gl;
    private readonly Texture _texture;
    /// <summary>
    /// Settled in the constructor, because the number of levels can't change once storage is
    /// reserved.
    /// </summary>
    private readonly bool _hasSmallerCopies;
    /// <summary>
    /// The settings last sent. Null at first, so the first Refresh sends them.
    /// </summary>
    private (TextureFilter, TextureWrap)? _sampling;

    public GlTexture(GL gl, Texture texture)
    {
        _gl = gl;
        _texture = texture;
        Name = gl.GenTexture();
        gl.BindTexture(TextureTarget.Texture2D, Name);
        _hasSmallerCopies = texture is Texture2D { HasSmallerCopies: true };
        // Enough levels to halve the longer side down to 1: for 256 by 64 that is 1 + 8 = 9.
        var levels = _hasSmallerCopies ? 1 + BitOperations.Log2((uint)Math.Max(texture.Width, texture.Height)) : 1;
        gl.TexStorage2D(TextureTarget.Texture2D, (uint)levels, Sized(texture.Format), (uint)texture.Width, (uint)texture.Height);
        // Coverage reads as white of that opacity, like any other picture of the interface.
        if (texture.Format == TextureFormat.R8)
        {
            const int red = (int)GLEnum.Red;
            gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureSwizzleRgba, [red, red, red, red]);
        }
        if (texture is not RenderTexture target)
            return;
        if (target.Samples > 1)
            Smooth(target.Samples);
        if (target.DepthBits > 0)
            Depth = NewBuffer(target.Samples, InternalFormat.Depth24Stencil8);
    }

    public uint Name { get; }

    /// <summary>The surface with several samples for each pixel, or 0. It is merged into the texture before that is read.</summary>
    public uint Samples { get; private set; }
    /// <summary>
    /// Starts at 1, so that Smooth(1) on a target without samples does nothing.
    /// </summary>
    public int SampleCount { get; private set; } = 1;
    public uint Depth { get; }

    /// <summary>Whether nothing has been drawn into the depth since it was cleared, so that it needn't be cleared again.</summary>
    public bool IsDepthClear { get; set; }

    /// <summary>Whether the samples hold something that the texture doesn't show yet.</summary>
    public bool IsUnmerged { get; set; }

    /// <summary>
    /// The format in which the driver stores pixels. It has to agree with Layout, which describes
    /// the same pixels as they lie in memory; a new format needs a case in both, or it is treated
    /// as four bytes.
    /// </summary>
    public static SizedInternalFormat Sized(TextureFormat format) => format switch
    {
        TextureFormat.R8 => SizedInternalFormat.R8,
        TextureFormat.RgbaHalf => SizedInternalFormat.Rgba16f,
        TextureFormat.RgbaFloat => SizedInternalFormat.Rgba32f,
        TextureFormat.R16 => SizedInternalFormat.R16,
        TextureFormat.Rg16 => SizedInternalFormat.RG16,
        TextureFormat.Rg16Signed => SizedInternalFormat.RG16SNorm,
        _ => SizedInternalFormat.Rgba8,
    };

    public static (PixelFormat Format, PixelType Type) Layout(TextureFormat format) => format switch
    {
        TextureFormat.R8 => (PixelFormat.Red, PixelType.UnsignedByte),
        TextureFormat.RgbaHalf => (PixelFormat.Rgba, PixelType.HalfFloat),
        TextureFormat.RgbaFloat => (PixelFormat.Rgba, PixelType.Float),
        TextureFormat.R16 => (PixelFormat.Red, PixelType.UnsignedShort),
        TextureFormat.Rg16 => (PixelFormat.RG, PixelType.UnsignedShort),
        TextureFormat.Rg16Signed => (PixelFormat.RG, PixelType.Short),
        _ => (PixelFormat.Rgba, PixelType.UnsignedByte),
    };

    /// <summary>Gives a target as many samples as the depth has that it is drawn with.</summary>
    public void Smooth(int samples)
    {
        if (SampleCount == samples)
            return;
        if (Samples != 0)
            _gl.DeleteRenderbuffer(Samples);
        // The samples have the texture's own format, since they are merged into it. At one sample
        // there is no extra surface, and Samples is 0.
        Samples = samples > 1 ? NewBuffer(samples, (InternalFormat)Sized(_texture.Format)) : 0;
        SampleCount = samples;
    }

    /// <summary>Sends changed pixels and settings. The texture has to be bound.</summary>
    public void Refresh()
    {
        if (_texture is Texture2D { Changed: var (from, to) } pixels && from != to)
        {
            var size = Texture.BytesPerPixel(pixels.Format);
            var (format, type) = Layout(pixels.Format);
            // Rows follow one another without padding. The driver's default of 4 would misread an
            // R8 picture whose width isn't a multiple of 4.
            _gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
            // The region may be narrower than the picture, so the driver has to know how far apart
            // the rows are. The pixels begin at its first corner: at (8, 2) in a picture 64 wide
            // with 4 bytes per pixel, that is byte (2 * 64 + 8) * 4 = 544.
            _gl.PixelStore(PixelStoreParameter.UnpackRowLength, pixels.Width);
            _gl.TexSubImage2D(TextureTarget.Texture2D, 0, from.x, from.y, (uint)(to.x - from.x), (uint)(to.y - from.y), format, type,
                pixels.Pixels[((from.y * pixels.Width + from.x) * size)..]);
            // Smaller copies are either made by the engine and sent, or left to the driver, which
            // derives them from the level just sent. Either way they follow the full picture, so
            // that they don't show old pixels.
            if (SmallerCopies.Serve(pixels))
                SendSmallerCopies(pixels);
            else if (_hasSmallerCopies)
                _gl.GenerateMipmap(TextureTarget.Texture2D);
            pixels.MarkSeen();
        }
        if (_sampling == (_texture.Filter, _texture.Wrap))
            return;
        _sampling = (_texture.Filter, _texture.Wrap);
        var filter = _texture.Filter == TextureFilter.Point ? GLEnum.Nearest : GLEnum.Linear;
        var wrap = _texture.Wrap == TextureWrap.Repeat ? GLEnum.Repeat : GLEnum.ClampToEdge;
        // Smaller copies are used with linear filtering only; with Point the full picture is read
        // at any distance. Enlarging has no use for them, so the next call takes the plain filter.
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter,
            (int)(_hasSmallerCopies && filter == GLEnum.Linear ? GLEnum.LinearMipmapLinear : filter));
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)filter);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)wrap);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)wrap);
    }

    /// <summary>
    /// The driver ignores the name 0, so missing samples or depth need no check.
    /// </summary>
    public void Delete()
    {
        _gl.DeleteTexture(Name);
        _gl.DeleteRenderbuffer(Samples);
        _gl.DeleteRenderbuffer(Depth);
    }

    private void SendSmallerCopies(Texture2D picture)
    {
        // Each copy is packed by its own width, so the row length of the full picture must not
        // apply any longer; 0 means the width that is sent.
        _gl.PixelStore(PixelStoreParameter.UnpackRowLength, 0);
        var copies = picture.Copies ?? SmallerCopies.Make(picture);
        for (var level = 1; level <= copies.Length; level++)
        {
            // Halves with each level but stops at 1: for 256 by 64, level 7 is 2 by 1. Level 0 is
            // the picture itself, so the copy for a level lies one place earlier in the array.
            var (width, height) = ((uint)Math.Max(1, picture.Width >> level), (uint)Math.Max(1, picture.Height >> level));
            _gl.TexSubImage2D<byte>(TextureTarget.Texture2D, level, 0, 0, width, height, PixelFormat.Rgba, PixelType.UnsignedByte,
                copies[level - 1]);
        }
    }

    private uint NewBuffer(int samples, InternalFormat format)
    {
        var buffer = _gl.GenRenderbuffer();
        _gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, buffer);
        // A count of 0 asks for ordinary storage without multisampling, which is what depth gets
        // on a target with one sample.
        _gl.RenderbufferStorageMultisample(RenderbufferTarget.Renderbuffer, samples > 1 ? (uint)samples : 0, format,
            (uint)_texture.Width, (uint)_texture.Height);
        return buffer;
    }
}
