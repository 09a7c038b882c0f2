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

    private static readonly List<RendererFeature> Added = [];
    private static readonly CameraFrame Frame = new();
    private static readonly CommandList Commands = new("Pipeline");
    private static readonly StillGround Ground = new();

    /// <summary>When the frame's drawing began.</summary>
    private static long _start;

    private static bool _isQuick;

    // What belongs to the device, and ends with it.
    private static IDrawingDevice? _device;
    private static CommandRunner? _runner;
    private static WorldPicture? _world;
    private static InterfaceCover? _cover;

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

    /// <summary>
    /// The samples for each pixel of a picture with smooth edges. Where edges are smoothed afterwards, more would only take memory: a new
    /// picture of 20 MB holds up the frame in which a screen opens.
    /// </summary>
    public static int Samples => IsQuick ? 1 : 4;

    /// <summary>The size of the world's picture as a part of the window's. The interface is always as sharp as the window.</summary>
    public static float WorldScale { get; set; } = 1;

    /// <summary>Whether the last frame went without the world, because the interface hid it.</summary>
    internal static bool IsWorldHidden => _cover?.HidesWorld == true;

    internal static bool IsStarted => _device is not null;

    /// <summary>What the window shows after this frame's drawing.</summary>
    public static RenderTexture? Screen { get; private set; }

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
        _world = new(device);
        _cover = new();
        SceneLight.PublishLast();
        FrameLoop.Draw += Render;
    }

    public static void Stop()
    {
        if (_device is null)
            return;
        FrameLoop.Draw -= Render;
        ShaderWarmer.Forget();
        Ground.Forget();
        FreePictures();
        _device = null;
        _runner = null;
        _world = null;
        _cover = null;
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
        var world = _world!;
        var cover = _cover!;
        var (width, height) = device.WindowSize;
        Display.Resize(width, height);
        if (Display.IsVisible)
        {
            var samples = Samples;
            if (Screen?.Width != width || Screen.Height != height || Screen.Samples != samples)
            {
                FreePictures();
                Screen = new(new(width, height, TextureFormat.Rgba8, DepthBits, Samples: samples));
            }
            SortingGroup.Gather();
            var cameras = Camera.Sort();
            cover.BeginFrame(cameras, Added);
            // A pass may switch cameras off.
            for (var i = 0; i < cameras.Count; i++)
            {
                Viewer = cameras[i];
                if (Viewer.Target is { IsDestroyed: true } || cover.HidesWorld && Viewer.Role == CameraRole.World)
                    continue;
                Viewer.Light?.Publish();
                try { Render(Viewer, Viewer.Target ?? Screen, world, cover); }
                catch (Exception exception) { ConsoleLog.Exception(exception); }
                if (Viewer.Light != null)
                    SceneLight.PublishLast();
            }
            Viewer = null;
            cover.EndFrame();
            device.Present(Screen);
            ShaderWarmer.Continue(_runner!, cover.WasWorldSeen ? world.Texture : null);
        }
        DrawRequests.Clear();
        // The world needs its textures again as soon as it is seen, and new ones would hold that frame up.
        if (!cover.HidesWorld)
            RenderTexture.TrimPool(device);
    }

    private static void FreePictures()
    {
        if (Screen is not null)
            _device!.Free(Screen);
        Screen = null;
        _world!.Free();
    }

    private static void Render(Camera camera, RenderTexture target, WorldPicture world, InterfaceCover cover)
    {
        // A camera that keeps what is there draws over a finished picture.
        var isWorld = camera.Role == CameraRole.World && (camera.Clears & ClearFlags.Colour) != 0;
        var isHdr = isWorld && !IsQuick;
        var picture = isWorld ? world.Take(target) : target;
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

        Frame.CallPasses(CameraFrame.Step.Setup);
        SetView(camera);
        Runner.SetTarget(picture, default);
        Runner.Clear(camera.Clears, picture.Format == TextureFormat.RgbaHalf ? camera.ClearColour : Colour.ToScreen(camera.ClearColour));

        Frame.RunPasses(0, InjectionPoint.AfterOpaques);
        if (!camera.IsInterface)
            DrawOpaques(isWorld && IsQuick);
        Frame.RunPasses(InjectionPoint.AfterOpaques, InjectionPoint.AfterTransparents);
        if (camera.IsInterface)
            DrawSorted(camera);
        else
        {
            var transparent = (Culling.LastOpaqueQueue + 1, int.MaxValue);
            DrawScene(new() { LayerMask = _sceneLayers, Queues = transparent, Order = DrawOrder.BackToFront });
        }
        // The first picture that a player waits for comes before all that is shown later.
        if (isWorld)
            cover.NoteWorld();
        var isWatched = !cover.IsWhole || !cover.WasWorldSeen;
        if (isWorld && !isWatched)
            ShaderWarmer.DrawExpected(Runner, picture, _start);
        Frame.RunPasses(InjectionPoint.AfterTransparents, InjectionPoint.AfterPostProcessing);
        if (isWorld)
        {
            world.Finish(Runner, target, isWatched);
            Frame.ColourTarget = target;
            Frame.IsHdr = false;
            SetView(camera);
        }
        Frame.RunPasses(InjectionPoint.AfterPostProcessing, (InjectionPoint)int.MaxValue);
        TellDrawn(camera);

        Frame.CallPasses(CameraFrame.Step.CameraCleanup);
        Frame.CallPasses(CameraFrame.Step.StackFinished);
        Frame.CallPasses(CameraFrame.Step.FrameCleanup);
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
}
