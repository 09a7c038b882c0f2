using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Drawing;
using Engine.Drawing.OpenGl;
using Engine.Machine;
using Engine.Objects;
using Engine.Window;
using Play.Tests;
using Silk.NET.OpenGL;

namespace Gallery.Tests;

/// <summary>
/// A real window on a virtual display. A test puts a small scene up, runs it for some frames and compares what the window shows with a
/// stored picture. Time passes only as frames do, and nothing may be logged as an error.
/// </summary>
public sealed partial class Gallery : IClock, IDisposable
{
    public const double FrameSeconds = 1.0 / 60;

    /// <summary>The window is kept from test to test, since a context and its shaders take long to make.</summary>
    private static readonly Lazy<(GameWindow Window, RecordingDevice Device)> Open = new(OpenWindow);

    private readonly IClock _clockBefore = GameTime.Clock;
    private readonly List<string> _errors = [];

    public Gallery(int width = 960, int height = 540)
    {
        GameTime.Clock = this;
        ConsoleLog.Written += Logged;
        Resize(width, height);
        Pipeline.Start(Device);
        Device.Forget();
        ShaderGlobals.Set(ShaderProperty.Id("_GlobalTime"), float4.Zero);
    }

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    /// <summary>What OpenGL was asked.</summary>
    public static RecordingDevice Device => Open.Value.Device;

    public static void Resize(int width, int height) => Open.Value.Window.Resize(width, height);

    public void Run(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            Open.Value.Window.TakeEvents();
            Seconds += FrameSeconds;
            FrameLoop.Run();
        }
    }

    /// <summary>Lets frames pass without drawing them: that costs far more than all else, and only what is seen at last is looked at.</summary>
    public static void LookAway(Action frames)
    {
        Pipeline.Stop();
        frames();
        Pipeline.Start(Device);
    }

    /// <summary>How many corners and pixels the shaders work out for a frame.</summary>
    public static (long Corners, long Pixels) CountShaded(Action frame)
    {
        var gl = Open.Value.Window.Gl;
        // Of the pipeline's statistics, which the bindings don't name.
        QueryTarget[] kinds = [(QueryTarget)0x82F0, (QueryTarget)0x82F4];
        var queries = kinds.Select(_ => gl.GenQuery()).ToArray();
        for (var i = 0; i < kinds.Length; i++)
            gl.BeginQuery(kinds[i], queries[i]);
        frame();
        foreach (var kind in kinds)
            gl.EndQuery(kind);
        var counts = queries.Select(query => gl.GetQueryObject(query, QueryObjectParameterName.Result)).ToArray();
        gl.DeleteQueries(queries);
        return (counts[0], counts[1]);
    }

    /// <summary>What the window shows now.</summary>
    public static Picture Look()
    {
        var screen = Pipeline.Screen ?? throw new InvalidOperationException("No frame has been drawn yet.");
        var pixels = new byte[screen.Width * screen.Height * 4];
        Device.Read(screen, pixels);
        return new(screen.Width, screen.Height, pixels);
    }

    /// <summary>Nothing has been logged as an error so far.</summary>
    public void ShouldBeSound() => Assert.Empty(_errors);

    /// <summary>
    /// Compares the window with pictures/NAME.png beside the test's file. Where they differ, or there is none yet, the new picture and one
    /// of the differences are in artifacts/gallery.
    /// </summary>
    public void ShouldLookLike(string name, [CallerFilePath] string test = "")
    {
        ShouldBeSound();
        var stored = Path.Combine(Path.GetDirectoryName(test)!, "pictures", name + ".png");
        Look().ShouldEqual(stored, Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../gallery", name + ".png")));
    }

    public void Dispose()
    {
        Pipeline.Stop();
        // The next test begins with what it expects, also if this one has failed.
        Pipeline.IsQuick = false;
        Pipeline.WorldScale = 1;
        Device.IsRecording = true;
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
        ConsoleLog.Written -= Logged;
        GameTime.Clock = _clockBefore;
    }

    private void Logged(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _errors.Add(text);
    }

    private static (GameWindow, RecordingDevice) OpenWindow()
    {
        var display = new VirtualDisplay(1920, 1080);
        AppDomain.CurrentDomain.ProcessExit += (_, _) => display.Dispose();
        // The window system reads the environment of the process, which the runtime's own functions don't change.
        _ = SetVariable("DISPLAY", display.Name, 1);
        _ = SetVariable("SDL_VIDEO_DRIVER", "x11", 1);
        var window = new GameWindow("Gallery", 960, 540);
        return (window, new(new OpenGlDevice(window)));
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}
