using Engine.Drawing;

namespace Framework.Rendering;

/// <summary>Runs the full-screen effects of one queue, in the order in which they were first asked for.</summary>
public sealed class BlitScreenFeature : CustomRendererFeature
{
    private BlitScreenRenderer _renderer = null!;

    public InjectionPoint Event = InjectionPoint.AfterOpaques;
    public BlitQueue BlitQueue;

    public override bool IsPictureWanted => _renderer.CanExecute();

    public override void Create()
    {
        Cameras = BlitQueue == BlitQueue.AfterAll ? CameraRole.Interface : CameraRole.World;
        _renderer = new($"BlitScreen_{Event}") { Event = Event, Require = Require };
    }

    public override void AddPasses(CameraFrame frame)
    {
        // Drawn by several cameras, an effect would be applied to its own result, and miss what the later ones draw.
        if (!IsLast(frame.Camera))
            return;
        frame.Add(_renderer);
        BlitScreenManager.Instance.Add(_renderer, BlitQueue);
    }

    private bool IsLast(Camera camera)
    {
        var all = Camera.All;
        var at = all.Count - 1;
        while ((all[at].Role & Cameras) == 0)
            at--;
        return all[at] == camera;
    }

    public sealed class BlitScreenRenderer(string m_ProfilerTag) : CustomRenderPass, IScreenBlitRenderer
    {
        private readonly List<IBlitScreenSubPass> subpasses = [];
        private bool _isSetUp;

        public TargetId Sources { get; private set; }
        public TargetId Destination { get; private set; }
        public CommandList? Execution { get; private set; }
        public CommandList? System { get; private set; }

        /// <summary>Finds the effect of this type, or makes it for the first who asks.</summary>
        public T AddSingleton<T>() where T : class, IBlitScreenSubPass, new()
        {
            foreach (var known in subpasses)
            {
                if (known is not T shared)
                    continue;
                shared.Reference++;
                return shared;
            }
            var made = new T { Reference = 1 };
            AddPass(made);
            return made;
        }

        public void AddPass(IBlitScreenSubPass pass)
        {
            pass.OnCreate();
            subpasses.Add(pass);
        }

        /// <summary>Releases the effect, which ends with the last who wanted it.</summary>
        public void RemovePass(IBlitScreenSubPass pass)
        {
            if (--pass.Reference < 1 && subpasses.Remove(pass))
                pass.OnDestroy();
        }

        public bool CanExecute() => CanRun() && subpasses.Count > 0;

        public void Blit(TargetId source, TargetId destination, Material? material = null, int passIndex = 0) =>
            Execution!.Blit(source, destination, material, passIndex);

        public override void OnCameraSetup(CommandList commands, CameraFrame frame)
        {
            if (!CanExecute())
                return;
            System = commands;
            Sources = Destination = frame.ColourTarget;
            foreach (var pass in subpasses)
                pass.OnCameraSetup(this);
            System = null;
            _isSetUp = true;
        }

        public override void Execute(CameraFrame frame)
        {
            if (!CanExecute())
                return;
            // The finished picture is another than the one that the camera began with.
            Sources = Destination = frame.ColourTarget;
            Execution = CommandList.Take(m_ProfilerTag);
            try
            {
                foreach (var pass in subpasses)
                    pass.OnExecute(this);
                frame.Submit(Execution);
            }
            finally
            {
                Execution.Return();
                Execution = null;
            }
        }

        public override void FrameCleanup(CommandList commands)
        {
            if (!_isSetUp)
                return;
            _isSetUp = false;
            System = commands;
            foreach (var pass in subpasses)
                pass.OnCleanup(this);
            System = null;
        }
    }
}

/// <summary>Lends full-screen effects to game code.</summary>
public sealed class BlitScreenManager
{
    private static BlitScreenManager? _instance;

    private readonly BlitScreenFeature.BlitScreenRenderer?[] _renderers = new BlitScreenFeature.BlitScreenRenderer?[3];

    public static BlitScreenManager Instance => _instance ??= new();

    public void Add(BlitScreenFeature.BlitScreenRenderer renderer, BlitQueue queue) => _renderers[(int)queue] = renderer;

    /// <summary>
    /// Finds or makes an effect, which has to be removed again; null where nothing serves the queue, or nothing has been drawn yet.
    /// </summary>
    public T? AddSingleton<T>(BlitQueue queue) where T : class, IBlitScreenSubPass, new()
    {
        var pass = _renderers[(int)queue]?.AddSingleton<T>();
        if (pass is not null)
            pass.Queue = (int)queue;
        return pass;
    }

    public void RemovePass(IBlitScreenSubPass pass) => _renderers[pass.Queue]?.RemovePass(pass);
}
