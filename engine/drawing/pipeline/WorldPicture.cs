namespace Engine.Drawing;

/// <summary>
/// The world's own picture, until it is finished into the one that the interface is drawn on. It is in linear light or, on machines
/// without a graphics card, as the screen shows it and perhaps smaller.
/// </summary>
internal sealed class WorldPicture(IDrawingDevice device)
{
    private readonly CommandList _commands = new("World");
    private readonly Finisher _finisher = new();
    private Material? _enlarge;

    /// <summary>Whether the driver can enlarge the picture already, which begins as soon as drawing takes too long.</summary>
    private bool _canEnlarge;

    /// <summary>What the world was last drawn into; null before the first time.</summary>
    public RenderTexture? Texture { get; private set; }

    /// <summary>The texture to draw the world into. It is made anew where the last one doesn't fit this target any more.</summary>
    public RenderTexture Take(RenderTexture target)
    {
        var description = target.Description with
        {
            Width = Math.Max(1, (int)(target.Width * Pipeline.WorldScale)),
            Height = Math.Max(1, (int)(target.Height * Pipeline.WorldScale)),
            Format = Pipeline.IsQuick ? TextureFormat.Rgba8 : TextureFormat.RgbaHalf,
        };
        if (Texture?.Description == description)
            return Texture;
        Free();
        return Texture = new(description) { Glow = Pipeline.IsQuick ? null : new(description with { DepthBits = 0 }) };
    }

    /// <param name="runner">Draws it.</param>
    /// <param name="target">The picture that gets the world.</param>
    /// <param name="isWatched">Whether the player sees it, so that nothing may hold the frame up.</param>
    public void Finish(CommandRunner runner, RenderTexture target, bool isWatched)
    {
        if (!Pipeline.IsQuick)
        {
            _finisher.Finish(runner, Texture!, target);
            return;
        }
        _commands.Clear();
        _enlarge ??= new(Shader.Get("Enlarge"));
        if (!_canEnlarge && !isWatched)
        {
            _commands.Blit(Texture, target, _enlarge, 0);
            _canEnlarge = true;
        }
        _commands.Blit(Texture, target, _enlarge, Pipeline.WorldScale < 1 ? 0 : 1);
        runner.Run(_commands);
    }

    public void Free()
    {
        if (Texture?.Glow is { } glow)
            device.Free(glow);
        if (Texture is not null)
            device.Free(Texture);
        Texture = null;
    }
}
