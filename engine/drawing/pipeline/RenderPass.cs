namespace Engine.Drawing;

/// <summary>Where in a camera's frame a pass runs. Passes at one point run in the order in which they were added.</summary>
public enum InjectionPoint
{
    BeforePrePasses = 150,
    BeforeOpaques = 250,
    AfterOpaques = 300,
    BeforeTransparents = 450,
    AfterTransparents = 500,
    BeforePostProcessing = 550,
    /// <summary>After post-processing, on the finished picture as the screen shows it.</summary>
    AfterPostProcessing = 600,
}

/// <summary>A step of a camera's frame. Unless it chooses a target of its own, it draws into the camera's.</summary>
public abstract class RenderPass
{
    public InjectionPoint Event { get; set; } = InjectionPoint.AfterOpaques;

    internal TargetId ColourTarget { get; private set; }
    internal TargetId DepthTarget { get; private set; }
    internal ClearFlags Clears { get; private set; }
    internal float4 ClearColour { get; private set; }

    /// <summary>Called before anything of this camera is drawn. The commands are carried out at once.</summary>
    public virtual void OnCameraSetup(CommandList commands, CameraFrame frame) { }

    /// <summary>Called right before the pass is carried out, to choose its target.</summary>
    public virtual void Configure(CommandList commands, CameraFrame frame) { }

    /// <summary>Called after everything of this camera has been drawn.</summary>
    public virtual void OnCameraCleanup(CommandList commands) { }

    /// <summary>Called after all passes have cleaned up.</summary>
    public virtual void OnFinishCameraStack(CommandList commands) { }

    public abstract void Execute(CameraFrame frame);

    public virtual void FrameCleanup(CommandList commands) { }

    protected void ConfigureTarget(TargetId colour, TargetId depth = default) => (ColourTarget, DepthTarget) = (colour, depth);

    protected void ConfigureClear(ClearFlags what, float4 colour) => (Clears, ClearColour) = (what, colour);

    internal void Reset()
    {
        ConfigureTarget(default);
        ConfigureClear(ClearFlags.None, default);
    }
}

/// <summary>What the pipeline draws besides objects. It makes its passes once and adds them for each camera of each frame.</summary>
public abstract class RendererFeature
{
    /// <summary>The cameras that draw it.</summary>
    public CameraRole Cameras { get; set; } = CameraRole.World;

    /// <summary>Layers whose objects are left out of the scene, because the feature draws them.</summary>
    public uint OwnLayers { get; protected set; }

    /// <summary>Whether the world has to be drawn even where the interface hides it, because the picture is used elsewhere.</summary>
    public virtual bool IsPictureWanted => false;

    /// <summary>Called once, when the pipeline takes the feature.</summary>
    public abstract void Create();

    public abstract void AddPasses(CameraFrame frame);
}
