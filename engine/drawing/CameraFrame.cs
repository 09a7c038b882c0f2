using Engine.Maths;

namespace Engine.Drawing;

/// <summary>One camera drawing one frame: what passes need to know, and how they hand in their commands.</summary>
public sealed class CameraFrame
{
    private readonly List<RenderPass> _passes = [];

    internal CameraFrame() { }

    public Camera Camera { get; private set; } = null!;
    public int Width => ColourTarget.Width;
    public int Height => ColourTarget.Height;

    /// <summary>The picture that the camera draws, with its depth.</summary>
    public RenderTexture ColourTarget { get; internal set; } = null!;

    /// <summary>Whether the picture is in linear light. After post-processing it no longer is.</summary>
    public bool IsHdr { get; internal set; }

    /// <summary>What the camera sees. Interface cameras see no scene.</summary>
    public Culling Seen { get; } = new();

    /// <summary>What casts shadows here and may move, and the view through which the sun sees it.</summary>
    public (Culling Casters, float4x4 Sun)? MovingShadows { get; set; }

    /// <summary>Whether the shadows of what stands still have changed since the last frame.</summary>
    public bool HasNewShadows { get; set; }

    internal List<RenderPass> Passes => _passes;

    /// <summary>Adds a pass for this frame. It runs at its point, after those that were added before.</summary>
    public void Add(RenderPass pass)
    {
        var place = _passes.Count;
        while (place > 0 && _passes[place - 1].Event > pass.Event)
            place--;
        _passes.Insert(place, pass);
    }

    public void Submit(CommandList commands) => Pipeline.Runner.Run(commands);

    /// <summary>Looks for what another view sees, say that of a light.</summary>
    public void Collect(Culling into, in float4x4 view, in float4x4 projection, uint layerMask) =>
        into.Collect(projection * view, layerMask, Camera);

    internal void Begin(Camera camera, RenderTexture picture, bool isHdr)
    {
        Camera = camera;
        ColourTarget = picture;
        IsHdr = isHdr;
        MovingShadows = null;
        HasNewShadows = false;
        _passes.Clear();
    }
}
