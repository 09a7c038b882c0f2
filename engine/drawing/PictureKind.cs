/*
 * Turns picture files into textures or sprites: Prepare decodes the bytes into a bitmap, and
 * Create uses that bitmap up to make the engine object. SpriteKind goes the same way and wraps the
 * texture at the end.
 */
using Engine.Content;
using Engine.Objects;
using SkiaSharp;

namespace Engine.Drawing;

/// <summary>Pictures from files. Colours are multiplied by their opacity, as shaders expect them.</summary>
internal class PictureKind(string extension) : AssetKind
{
    public override string Extension => extension;
    public override Type AssetType => typeof(Texture2D);

    /// <summary>
    /// Decodes the picture only as a test, so that an unreadable file fails here; the bytes
    /// themselves stay as they were.
    /// </summary>
    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        ((SKBitmap)Prepare(source, file)).Dispose();
        return source;
    }

    public override object Prepare(byte[] packed, string file)
    {
        using var codec = SKCodec.Create(new MemoryStream(packed)) ?? throw new ContentException($"{file}: this is no picture");
        // Premul makes the decoder multiply: a red of 200 at opacity 128 is stored as about 100.
        var bitmap = new SKBitmap(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        // A file that breaks off early is refused too, even if some rows were decoded.
        if (codec.GetPixels(bitmap.Info, bitmap.GetPixels()) == SKCodecResult.Success)
            return bitmap;
        bitmap.Dispose();
        throw new ContentException($"{file}: the picture is damaged");
    }

    public override EngineObject Create(object prepared, IAssetResolver assets)
    {
        // Disposes the bitmap at the end, so each prepared one serves a single call.
        using var bitmap = (SKBitmap)prepared;
        var texture = new Texture2D(bitmap.Width, bitmap.Height) { HasSmallerCopies = true };
        texture.SetPixels(bitmap);
        return texture;
    }
}

/// <summary>Pictures that screens show as they are, such as those of cards.</summary>
internal sealed class SpriteKind(string extension) : PictureKind(extension)
{
    public override Type AssetType => typeof(Sprite);

    public override EngineObject Create(object prepared, IAssetResolver assets) => new Portrait((Texture2D)base.Create(prepared, assets));

    private sealed class Portrait(Texture2D texture) : Sprite(texture)
    {
        internal override bool IsCut => true;

        /// <summary>
        /// The texture was made for this sprite alone and therefore goes with it.
        /// </summary>
        protected internal override void OnDestroyed() => Lifetime.Destroy(Texture);
    }
}
