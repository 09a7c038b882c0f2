using Engine.Drawing;
using Framework.Rendering;

namespace Framework.Presentation;

/// <summary>Draws footprints when a camera asks for them.</summary>
public interface IFootprintExecution
{
    /// <summary>Returns the number of footprints that there are to draw.</summary>
    int OnCameraSetup(CommandList commands);
    void Execute(CommandList commands);
    void OnCameraCleanup(CommandList commands);
}

/// <summary>Draws footprints into the relief of the ground, which is there before the ground itself is drawn.</summary>
public sealed class FootprintFeature : CustomRendererFeature
{
    private FootprintRenderPass m_ScriptablePass = null!;

    public override void Create() => m_ScriptablePass = new() { Event = InjectionPoint.BeforeOpaques, Require = Require };

    public override void AddPasses(CameraFrame frame) => frame.Add(m_ScriptablePass);
}

public sealed class FootprintRenderPass : CustomRenderPass
{
    /// <summary>Lets the ground read the relief.</summary>
    private const string HasRelief = "_FOOTPRINTS";

    private static readonly int Relief = ShaderProperty.Id("_SSBump");
    private static readonly float4 Flat = new(0.5f);

    private static FootprintRenderPass? _instance;

    private bool _needExecution;

    public FootprintRenderPass() => _instance = this;

    public IFootprintExecution? Execution { get; private set; }
    public Camera? ExecutionCamera { get; private set; }

    /// <summary>The factor by which the relief is narrower and lower than the screen.</summary>
    public int DownSample { get; private set; } = 1;

    /// <summary>Sets who draws footprints, and for which camera. Without a pass nothing happens.</summary>
    internal static void SetExecution(IFootprintExecution? execution, Camera? camera, int downSample)
    {
        if (_instance is not { } pass)
            return;
        pass.Execution = execution;
        pass.ExecutionCamera = camera;
        pass.DownSample = downSample;
    }

    public override void OnCameraSetup(CommandList commands, CameraFrame frame)
    {
        _needExecution = CanExecution(frame) && Execution!.OnCameraSetup(commands) > 0;
        if (_needExecution)
            ShaderGlobals.SetKeyword(HasRelief, true);
    }

    public override void Configure(CommandList commands, CameraFrame frame)
    {
        if (!_needExecution)
            return;
        commands.GetTemporary(Relief, new(Math.Max(1, frame.Width / DownSample), Math.Max(1, frame.Height / DownSample)));
        ConfigureTarget(TargetId.Temporary(Relief));
        ConfigureClear(ClearFlags.Colour, Flat);
    }

    public override void Execute(CameraFrame frame)
    {
        if (!_needExecution)
            return;
        var commands = CommandList.Take("Footprint");
        Execution!.Execute(commands);
        frame.Submit(commands);
        commands.Return();
    }

    public override void OnCameraCleanup(CommandList commands)
    {
        if (!_needExecution)
            return;
        Execution!.OnCameraCleanup(commands);
        // No other camera has the relief, nor has this one when nobody leaves footprints any more.
        ShaderGlobals.SetKeyword(HasRelief, false);
    }

    private bool CanExecution(CameraFrame frame) => CanRun() && Execution != null && ExecutionCamera == frame.Camera;
}

/// <summary>Connects those who keep footprints with the pass that draws them.</summary>
public static class FootprintRenderManager
{
    /// <inheritdoc cref="FootprintRenderPass.SetExecution"/>
    public static void SetExecution(IFootprintExecution? execution, Camera? camera, int downSample) =>
        FootprintRenderPass.SetExecution(execution, camera, downSample);
}
