using Engine.Machine;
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

    internal enum Step { Setup, Configure, Execute, CameraCleanup, StackFinished, FrameCleanup }

    /// <summary>Runs the passes from one point up to, but not including, another.</summary>
    internal void RunPasses(InjectionPoint from, InjectionPoint to)
    {
        foreach (var pass in _passes)
        {
            if (pass.Event < from || pass.Event >= to)
                continue;
            Call(Step.Configure, pass);
            Pipeline.Runner.SetTarget(pass.ColourTarget.IsNone ? ColourTarget : pass.ColourTarget, pass.DepthTarget);
            if (pass.Clears != ClearFlags.None)
                Pipeline.Runner.Clear(pass.Clears, pass.ClearColour);
            Call(Step.Execute, pass);
        }
    }

    internal void CallPasses(Step step)
    {
        foreach (var pass in _passes)
            Call(step, pass);
    }

    /// <summary>Runs one step of a pass. If it throws, what it had asked for until then is carried out.</summary>
    private void Call(Step step, RenderPass pass)
    {
        var commands = CommandList.Take("Pass");
        try
        {
            switch (step)
            {
                case Step.Setup:
                    pass.Reset();
                    pass.OnCameraSetup(commands, this);
                    break;
                case Step.Configure:
                    pass.Configure(commands, this);
                    break;
                case Step.Execute:
                    pass.Execute(this);
                    break;
                case Step.CameraCleanup:
                    pass.OnCameraCleanup(commands);
                    break;
                case Step.StackFinished:
                    pass.OnFinishCameraStack(commands);
                    break;
                case Step.FrameCleanup:
                    pass.FrameCleanup(commands);
                    break;
            }
        }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
        Submit(commands);
        commands.Return();
    }
}
