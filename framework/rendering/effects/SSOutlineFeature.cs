using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>
/// Outlines round marked objects: some full-screen draws write into "_SSAlpha" what is marked, others draw over the picture where that
/// is. Scenes switch the draws by their names.
/// </summary>
public sealed class SSOutlineFeature : CustomRendererFeature
{
    private ToTemporaryPass _tempPass = null!;
    private ApplyPass _applyPass = null!;

    public TextureFormat TempBufferFormat = TextureFormat.Rgba8;

    /// <summary>What is marked: by default all that was drawn with the stencil bit <see cref="StencilMask.Outline"/>.</summary>
    public BlitTask?[]? Blit2Temps = [new() { Name = "BlitNormal", Enabled = false, Material = new(Shader.Find("Outline/Mask")!) }];

    /// <summary>What is drawn round the marks and over them.</summary>
    public BlitTask?[]? Applys = [
        new() { Name = "ApplyNormalColor", Enabled = false, Material = new(Shader.Find("Outline/Inner")!) },
        new() { Name = "ApplyNormal", Enabled = false, Material = new(Shader.Find("Outline/Line")!) },
    ];

    public InjectionPoint Event = InjectionPoint.BeforeTransparents;

    /// <summary>The feature that was created last.</summary>
    public static SSOutlineFeature? Instance { get; private set; }

    /// <summary>Finds the first draw of this name.</summary>
    public BlitTask? GetTask(string name) => Find(Blit2Temps, name) ?? Find(Applys, name);

    public override void Create()
    {
        Instance = this;
        _tempPass = new(Blit2Temps, TempBufferFormat) { Event = Event, Require = Require };
        _applyPass = new(Applys) { Event = Event, Require = Require };
    }

    public override void AddPasses(CameraFrame frame)
    {
        frame.Add(_tempPass);
        frame.Add(_applyPass);
    }

    private static BlitTask? Find(BlitTask?[]? tasks, string name) => tasks is null ? null : Array.Find(tasks, task => task?.Name == name);

    /// <summary>A full-screen draw.</summary>
    [Authored]
    public sealed class BlitTask
    {
        public string Name = "";
        public bool Enabled = true;
        public Material? Material;

        internal bool IsReady => Enabled && !Lifetime.IsMissing(Material);
    }

    private abstract class TaskPass(BlitTask?[]? Tasks) : CustomRenderPass
    {
        private bool Enabled => CanRun() && Tasks is not null && Array.Exists(Tasks, task => task is { IsReady: true });

        protected bool Runs(CameraFrame frame) => RenderingUtility.IsGameCamera(frame) && Enabled;

        protected void Draw(CommandList commands)
        {
            foreach (var task in Tasks!)
            {
                if (task is { IsReady: true })
                    commands.DrawMesh(Mesh.Quad, float4x4.Identity, task.Material!);
            }
        }
    }

    private sealed class ToTemporaryPass(BlitTask?[]? tasks, TextureFormat Format) : TaskPass(tasks)
    {
        public static readonly int _targetId = ShaderProperty.Id("_SSAlpha");

        private readonly TargetId _target = TargetId.Temporary(_targetId);

        public override void OnCameraSetup(CommandList commands, CameraFrame frame)
        {
            if (!Runs(frame))
                return;
            commands.GetTemporary(_targetId, new(frame.Width, frame.Height, Format, Filter: TextureFilter.Point));
            ConfigureTarget(_target, frame.ColourTarget);
            ConfigureClear(ClearFlags.Colour, Colour.Black);
        }

        public override void Execute(CameraFrame frame)
        {
            if (!Runs(frame))
                return;
            var commands = CommandList.Take("SSBlit");
            Draw(commands);
            frame.Submit(commands);
            commands.Return();
        }
    }

    private sealed class ApplyPass(BlitTask?[]? tasks) : TaskPass(tasks)
    {
        /// <summary>
        /// The scale of the world's picture, by which lines are as many pixels of the window wide however small that is.
        /// </summary>
        private static readonly int WorldScale = ShaderProperty.Id("_WorldScale");

        private readonly int _sourceId = ToTemporaryPass._targetId;
        private readonly TargetId _sources = TargetId.Temporary(ToTemporaryPass._targetId);

        public override void Execute(CameraFrame frame)
        {
            if (!Runs(frame))
                return;
            var commands = CommandList.Take("SS Outline");
            commands.SetGlobal(_sourceId, _sources);
            commands.SetGlobal(WorldScale, new float4(Pipeline.WorldScale));
            Draw(commands);
            frame.Submit(commands);
            commands.Return();
        }

        public override void OnCameraCleanup(CommandList commands) => commands.ReleaseTemporary(_sourceId);
    }
}

/// <summary>Switches the outlines on while it is active, and says how they look.</summary>
public sealed class SSOutlineSetter : Behaviour
{
    private static readonly int ThicknessKey = ShaderProperty.Id("_Thickness");
    private static readonly int ColorKey = ShaderProperty.Id("_Color");

    public string BlitStencilKey = "BlitNormal";
    public string ApplyOutlineKey = "ApplyNormal";
    public string ApplyInnerKey = "ApplyNormalColor";

    /// <summary>The thickness of the line in pixels.</summary>
    public float Thickness = 5;
    public float4 OutlineColor = Colour.Black;
    /// <summary>Tints the outlined things themselves.</summary>
    public float4 InnerColor;

    protected override void OnCreated() => Apply();

    protected override void OnEnabled() => Apply();

    protected override void OnDisabled() => Apply();

    private void Apply()
    {
        if (SSOutlineFeature.Instance is not { } feature)
            return;
        if (feature.GetTask(BlitStencilKey) is { } stencil)
            stencil.Enabled = IsActiveAndEnabled;
        if (feature.GetTask(ApplyOutlineKey) is { Material: { } line } outline)
        {
            outline.Enabled = IsActiveAndEnabled;
            line.SetFloat(ThicknessKey, Thickness);
            line.SetColour(ColorKey, OutlineColor);
        }
        if (feature.GetTask(ApplyInnerKey) is { Material: { } tint } inner)
        {
            tint.Colour = InnerColor;
            inner.Enabled = IsActiveAndEnabled;
        }
    }
}
