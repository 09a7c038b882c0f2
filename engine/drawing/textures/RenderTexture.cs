namespace Engine.Drawing;

/// <summary>What a target is made of; see <see cref="RenderTexture"/>.</summary>
public readonly record struct TargetDescription(
    int Width, int Height, TextureFormat Format = TextureFormat.Rgba8, int DepthBits = 0,
    TextureFilter Filter = TextureFilter.Bilinear, int Samples = 1, bool RandomWrite = false);

/// <summary>A texture that cameras and passes draw into.</summary>
public sealed class RenderTexture : Texture
{
    /// <summary>Frames after which a temporary texture that nobody takes is freed.</summary>
    private const int KeptFrames = 30;

    private static readonly List<(RenderTexture Texture, int IdleFrames)> Idle = [];

    public RenderTexture(in TargetDescription description) : base(description.Width, description.Height, description.Format)
    {
        Description = description;
        Filter = description.Filter;
    }

    public RenderTexture(int width, int height, TextureFormat format = TextureFormat.Rgba8, int depthBits = 0)
        : this(new TargetDescription(width, height, format, depthBits)) { }

    public TargetDescription Description { get; }

    /// <summary>The bits of the depth buffer; 0 for none. With depth there are also 8 bits of stencil.</summary>
    public int DepthBits => Description.DepthBits;

    /// <summary>The number of samples for each pixel. More than one smooths edges; shaders read their mean.</summary>
    public int Samples => Description.Samples;

    /// <summary>Whether compute shaders may write into it.</summary>
    public bool RandomWrite => Description.RandomWrite;

    /// <summary>Where shaders write the part of the light that glows.</summary>
    internal RenderTexture? Glow { get; init; }

    /// <summary>Takes a texture from the pool. What it shows is undefined until it is cleared or drawn over.</summary>
    public static RenderTexture TakeTemporary(in TargetDescription description)
    {
        for (var i = Idle.Count - 1; i >= 0; i--)
        {
            var (texture, _) = Idle[i];
            if (texture.Description != description)
                continue;
            Idle.RemoveAt(i);
            texture.Filter = description.Filter;
            return texture;
        }
        return new(description);
    }

    public static void ReturnTemporary(RenderTexture texture) => Idle.Add((texture, 0));

    /// <summary>Frees pooled textures that nobody has taken for a while.</summary>
    internal static void TrimPool(IDrawingDevice device)
    {
        for (var i = Idle.Count - 1; i >= 0; i--)
        {
            var (texture, frames) = Idle[i];
            Idle[i] = (texture, frames + 1);
            if (frames < KeptFrames)
                continue;
            device.Free(texture);
            Idle.RemoveAt(i);
        }
    }
}
