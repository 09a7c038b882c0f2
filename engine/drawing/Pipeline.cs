using System.Diagnostics;
using System.Runtime;
using Engine.Drawing.OpenGl;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// Draws every frame: cameras in their order, each with its passes. A camera that shows the world in the window draws in linear light, and
/// its picture is finished after the last pass before post-processing. All others draw at once as the screen shows it.
/// </summary>
public static class Pipeline
{
    private const int DepthBits = 24;

    /// <summary>The number of samples for each pixel when edges are smoothed.</summary>
    private const int SmoothSamples = 4;

    /// <summary>
    /// A new scene gets ready behind what covers it for so many seconds. After them the world isn't drawn while nobody can see it.
    /// </summary>
    private const float GettingReady = 1;

    private static readonly List<RendererFeature> Added = [];
    private static readonly CameraFrame Frame = new();
    private static readonly CommandList Commands = new("Pipeline");
    private static readonly StillGround Ground = new();

    /// <summary>When the frame's drawing began.</summary>
    private static long _start;

    private static bool _isQuick;
    private static IDrawingDevice? _device;
    private static CommandRunner? _runner;
    private static Finisher? _finisher;
    private static Material? _enlarge;
    /// <summary>What the window shows, and the world before it is finished: in linear light, or smaller than the window.</summary>
    private static RenderTexture? _screen, _world;
    /// <summary>Whether the interface hides the world, and whether anybody has seen a world yet.</summary>
    private static bool _isCovered, _wasSeen;
    /// <summary>The last scene in the latest frame.</summary>
    private static Scene? _drawnScene;
    /// <summary>Whether the driver can enlarge the world already, which begins as soon as drawing takes too long.</summary>
    private static bool _canEnlarge;
    /// <summary>The layers that no renderer feature keeps for itself.</summary>
    private static uint _sceneLayers;

    public static IReadOnlyList<RendererFeature> Features => Added;

    /// <summary>
    /// For machines without a graphics card: edges are smoothed afterwards, nothing has a halo, and shadows have hard edges. The same in a
    /// fraction of the time.
    /// </summary>
    public static bool IsQuick
    {
        get => _isQuick;
        set
        {
            _isQuick = value;
            ShaderGlobals.SetKeyword("QUICK", value);
        }
    }

    /// <summary>The size of the world's picture as a part of the window's. The interface is always as sharp as the window.</summary>
    public static float WorldScale { get; set; } = 1;

    /// <summary>Whether the last frame went without the world, because the interface hid it.</summary>
    internal static bool IsWorldHidden { get; private set; }

    internal static bool IsStarted => _device is not null;

    /// <summary>What the window shows after this frame's drawing.</summary>
    public static RenderTexture? Screen => _screen;

    /// <summary>The camera that is drawing.</summary>
    internal static Camera? Viewer { get; private set; }

    internal static CommandRunner Runner =>
        _runner ?? throw new InvalidOperationException("Nothing can be drawn before the pipeline has started.");

    /// <summary>Draws on this device from now on, once in each frame.</summary>
    public static void Start(IDrawingDevice device)
    {
        Stop();
        _device = device;
        _runner = new(device);
        _finisher = new();
        SceneLight.PublishLast();
        FrameLoop.Draw += Render;
    }

    public static void Stop()
    {
        if (_device is null)
            return;
        FrameLoop.Draw -= Render;
        IsWorldHidden = false;
        _wasSeen = false;
        _drawnScene = null;
        _canEnlarge = false;
        ShaderWarmer.Forget();
        Ground.Forget();
        FreeScreen(_device);
        _device = null;
        _runner = null;
        _finisher = null;
    }

    public static void Add(RendererFeature feature)
    {
        feature.Create();
        Added.Add(feature);
    }

    public static void Remove(RendererFeature feature) => Added.Remove(feature);

    /// <summary>
    /// Gives back the memory that the last place has left behind. It takes a tenth of a second, so something has to cover the picture.
    /// </summary>
    public static void ReleaseMemory()
    {
        if (!IsStarted)
            return;
        GCSettings.LargeObjectHeapCompactionMode = GCLargeObjectHeapCompactionMode.CompactOnce;
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        DriverMemory.Release();
    }

    public static bool CanDrawInto(TextureFormat format) => _device?.CanDrawInto(format) ?? true;

    internal static void Free(EngineObject resource) => _device?.Free(resource);

    private static void Render()
    {
        _start = Stopwatch.GetTimestamp();
        var device = _device!;
        var (width, height) = device.WindowSize;
        Display.Resize(width, height);
        if (Display.IsVisible)
        {
            var samples = IsQuick ? 1 : SmoothSamples;
            if (_screen?.Width != width || _screen.Height != height || _screen.Samples != samples)
            {
                FreeScreen(device);
                _screen = new(new(width, height, TextureFormat.Rgba8, DepthBits, Samples: samples));
            }
            SortingGroup.Gather();
            var cameras = Camera.Sort();
            _isCovered = IsCovered(cameras);
            // Nothing may hold up the first world that a player sees, so that one frame of it has to do.
            var isReady = _wasSeen ? GameTime.SinceSceneLoad > GettingReady : Scenes.Loaded[^1] == _drawnScene;
            IsWorldHidden = _isCovered && isReady
                && !(_wasSeen && ShaderWarmer.IsExpecting) && !Added.Exists(feature => feature.IsPictureWanted);
            // A pass may switch cameras off.
            for (var i = 0; i < cameras.Count; i++)
            {
                Viewer = cameras[i];
                if (Viewer.Target is { IsDestroyed: true } || IsWorldHidden && Viewer.Role == CameraRole.World)
                    continue;
                Viewer.Light?.Publish();
                try { Render(device, Viewer, Viewer.Target ?? _screen); }
                catch (Exception exception) { ConsoleLog.Exception(exception); }
                if (Viewer.Light != null)
                    SceneLight.PublishLast();
            }
            Viewer = null;
            _drawnScene = Scenes.Loaded[^1];
            device.Present(_screen);
            ShaderWarmer.Continue(_runner!, _wasSeen ? _world : null);
        }
        DrawRequests.Clear();
        RenderTexture.TrimPool(device);
    }

    /// <summary>Whether the interface hides all that lies behind it.</summary>
    private static bool IsCovered(List<Camera> cameras)
    {
        foreach (var camera in cameras)
        {
            if (camera.Role != CameraRole.Interface)
                continue;
            foreach (var draw in SortedDraws.Sort())
            {
                if ((camera.LayerMask >> draw.Layer & 1) != 0 && draw.CoversPicture)
                    return true;
            }
        }
        return false;
    }

    private static RenderTexture TakeWorld(IDrawingDevice device, RenderTexture screen)
    {
        var description = screen.Description with
        {
            Width = Math.Max(1, (int)(screen.Width * WorldScale)),
            Height = Math.Max(1, (int)(screen.Height * WorldScale)),
            Format = IsQuick ? TextureFormat.Rgba8 : TextureFormat.RgbaHalf,
        };
        if (_world?.Description == description)
            return _world;
        FreeWorld(device);
        return _world = new(description) { Glow = IsQuick ? null : new(description with { DepthBits = 0 }) };
    }

    private static void FreeScreen(IDrawingDevice device)
    {
        if (_screen is not null)
            device.Free(_screen);
        _screen = null;
        FreeWorld(device);
    }

    private static void FreeWorld(IDrawingDevice device)
    {
        if (_world?.Glow is { } glow)
            device.Free(glow);
        if (_world is not null)
            device.Free(_world);
        _world = null;
    }

    private static void Render(IDrawingDevice device, Camera camera, RenderTexture target)
    {
        // A camera that keeps what is there draws over a finished picture.
        var isWorld = camera.Role == CameraRole.World && (camera.Clears & ClearFlags.Colour) != 0;
        var isHdr = isWorld && !IsQuick;
        var picture = isWorld ? TakeWorld(device, target) : target;
        Frame.Begin(camera, picture, isHdr);
        _sceneLayers = uint.MaxValue;
        foreach (var feature in Added)
        {
            _sceneLayers &= ~feature.OwnLayers;
            if ((feature.Cameras & camera.Role) == 0)
                continue;
            try { feature.AddPasses(Frame); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
        if (!camera.IsInterface)
            Frame.Seen.Collect(camera.Projection * camera.View, camera.LayerMask, camera);

        Call(Step.Setup);
        SetView(camera);
        Runner.SetTarget(picture, default);
        Runner.Clear(camera.Clears, picture.Format == TextureFormat.RgbaHalf ? camera.ClearColour : Colour.ToScreen(camera.ClearColour));

        RunPasses(0, InjectionPoint.AfterOpaques);
        if (!camera.IsInterface)
            DrawOpaques(isWorld && IsQuick);
        RunPasses(InjectionPoint.AfterOpaques, InjectionPoint.AfterTransparents);
        if (camera.IsInterface)
            DrawSorted(camera);
        else
        {
            var transparent = (Culling.LastOpaqueQueue + 1, int.MaxValue);
            DrawScene(new() { LayerMask = _sceneLayers, Queues = transparent, Order = DrawOrder.BackToFront });
        }
        // The first picture that a player waits for comes before all that is shown later.
        _wasSeen |= isWorld && !_isCovered;
        if (isWorld && _isCovered && _wasSeen)
            ShaderWarmer.DrawExpected(Runner, picture, _start);
        RunPasses(InjectionPoint.AfterTransparents, InjectionPoint.AfterPostProcessing);
        if (picture != target)
        {
            if (isHdr)
                _finisher!.Finish(Runner, picture, target);
            else
            {
                Commands.Clear();
                _enlarge ??= new(Shader.Get("Enlarge"));
                if (!_canEnlarge && _isCovered && _wasSeen)
                {
                    Commands.Blit(picture, target, _enlarge, 0);
                    _canEnlarge = true;
                }
                Commands.Blit(picture, target, _enlarge, WorldScale < 1 ? 0 : 1);
                Runner.Run(Commands);
            }
            Frame.ColourTarget = target;
            Frame.IsHdr = false;
            SetView(camera);
        }
        RunPasses(InjectionPoint.AfterPostProcessing, (InjectionPoint)int.MaxValue);
        TellDrawn(camera);

        Call(Step.CameraCleanup);
        Call(Step.StackFinished);
        Call(Step.FrameCleanup);
        Runner.ReleaseTemporaries();
    }

    private static void TellDrawn(Camera camera)
    {
        foreach (var component in camera.GameObject.Components)
        {
            if (component is not (Behaviour { IsLive: true } and ICameraDrawnHandler handler))
                continue;
            Runner.SetTarget(Frame.ColourTarget, default);
            try { handler.OnCameraDrawn(Frame); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }

    private static void SetView(Camera camera) =>
        Runner.SetView(new(camera.View, camera.Projection, Frame.Width, Frame.Height, Frame.ColourTarget.Format != TextureFormat.RgbaHalf,
            camera.Role == CameraRole.World));

    private static void DrawOpaques(bool canKeepGround)
    {
        var settings = new DrawSettings { LayerMask = _sceneLayers, Queues = (0, Culling.LastOpaqueQueue) };
        if (canKeepGround && Ground.Show(Frame, Runner, settings))
            Runner.Ground = Ground;
        DrawScene(settings);
        Runner.Ground = null;
    }

    private static void DrawScene(in DrawSettings settings)
    {
        Runner.SetTarget(Frame.ColourTarget, default);
        Commands.Clear();
        Commands.DrawRenderers(Frame.Seen, settings);
        Runner.Run(Commands);
    }

    private static void DrawSorted(Camera camera)
    {
        Runner.SetTarget(Frame.ColourTarget, default);
        Commands.Clear();
        foreach (var draw in SortedDraws.Sort())
        {
            if ((camera.LayerMask >> draw.Layer & 1) == 0)
                continue;
            try { draw.Record(Commands); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
        Runner.Run(Commands);
    }

    /// <summary>Runs the passes from one point up to, but not including, another.</summary>
    private static void RunPasses(InjectionPoint from, InjectionPoint to)
    {
        foreach (var pass in Frame.Passes)
        {
            if (pass.Event < from || pass.Event >= to)
                continue;
            Call(Step.Configure, pass);
            Runner.SetTarget(pass.ColourTarget.IsNone ? Frame.ColourTarget : pass.ColourTarget, pass.DepthTarget);
            if (pass.Clears != ClearFlags.None)
                Runner.Clear(pass.Clears, pass.ClearColour);
            Call(Step.Execute, pass);
        }
    }

    private enum Step { Setup, Configure, Execute, CameraCleanup, StackFinished, FrameCleanup }

    private static void Call(Step step)
    {
        foreach (var pass in Frame.Passes)
            Call(step, pass);
    }

    /// <summary>Runs one step of a pass. If it throws, what it had asked for until then is carried out.</summary>
    private static void Call(Step step, RenderPass pass)
    {
        var commands = CommandList.Take("Pass");
        try
        {
            switch (step)
            {
                case Step.Setup:
                    pass.Reset();
                    pass.OnCameraSetup(commands, Frame);
                    break;
                case Step.Configure:
                    pass.Configure(commands, Frame);
                    break;
                case Step.Execute:
                    pass.Execute(Frame);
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
        Runner.Run(commands);
        commands.Return();
    }
}
