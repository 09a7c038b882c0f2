using Engine.Content;
using Engine.Objects;
using SkiaSharp;

namespace Engine.Drawing;

/// <summary>Pictures from files. Colours are multiplied by their opacity, as shaders expect them.</summary>
internal class PictureKind(string extension) : AssetKind
{
    public override string Extension => extension;
    public override Type AssetType => typeof(Texture2D);
    public override bool CanShare => true;

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        Prepare(source, file);
        return source;
    }

    /// <summary>Makes the whole texture beside the frames: copying a large picture would take longer than one has.</summary>
    public override object Prepare(byte[] packed, string file)
    {
        using var codec = SKCodec.Create(new MemoryStream(packed)) ?? throw new ContentException($"{file}: this is no picture");
        var texture = new Texture2D(codec.Info.Width, codec.Info.Height) { HasSmallerCopies = true, IsOnlyDrawn = true };
        if (!texture.Decode(codec))
            throw new ContentException($"{file}: the picture is damaged");
        texture.MakeCopies();
        return texture;
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) => new Texture2D((Texture2D)prepared);
}

/// <summary>Pictures that screens show as they are, such as those of cards.</summary>
internal sealed class SpriteKind(string extension) : PictureKind(extension)
{
    public override Type AssetType => typeof(Sprite);

    public override EngineObject Create(object prepared, IAssetResolver assets) => new Portrait(new((Texture2D)prepared));

    private sealed class Portrait(Texture2D texture) : Sprite(texture)
    {
        internal override bool IsCut => true;

        protected internal override void OnDestroyed() => Lifetime.Destroy(Texture);
    }
}
