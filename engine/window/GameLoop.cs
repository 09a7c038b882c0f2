using System.Diagnostics;
using Engine.Drawing;
using Engine.Drawing.OpenGl;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Window;

/// <summary>Runs frame after frame until the player closes the window. Before there is anything to see it shows the splash.</summary>
public static class GameLoop
{
    /// <summary>The frames in a second before there is anything to draw: what loads in several steps takes one for each.</summary>
    private const int LoadingRate = 250;

    /// <summary>What collecting new garbage usually takes.</summary>
    private static readonly TimeSpan TimeToCollect = TimeSpan.FromMilliseconds(4);

    /// <summary>Puts something before the graphics device that sees what is asked of it, such as a stopwatch.</summary>
    public static Func<IDrawingDevice, IDrawingDevice> Watch { private get; set; } = device => device;

    public static void Run(GameWindow window, Splash splash)
    {
        GameWindow.Lost = End;
        var frameStart = Stopwatch.GetTimestamp();
        DrawingPace? pace = null; // The pipeline takes over from the splash with the first camera.
        while (window.TakeEvents())
        {
            FrameLoop.Run();
            Preferences.Current.SaveWhenDue();
            window.Notice = Preferences.Current.Trouble;
            Device.WatchMemory();
            if (StartFailure.Text != null)
            {
                Pipeline.Stop();
                splash.Message = StartFailure.Text;
                splash.Draw();
            }
            else if (pace is not null)
                pace.Note(Stopwatch.GetElapsedTime(frameStart).TotalSeconds);
            else if (Camera.All.Count > 0)
            {
                var device = Watch(new OpenGlDevice(window));
                pace = new(device);
                Pipeline.Start(device);
            }
            var isLoading = pace is null && StartFailure.Text is null;
            Wait(ref frameStart, isLoading ? LoadingRate : Machine.Screen.TargetFrameRate);
        }
        End();
    }

    private static void End()
    {
        GameWindow.Lost = null;
        FrameLoop.Quit();
        Preferences.Current.Save();
    }

    /// <summary>Waits for what is left of the frame's time. A late frame doesn't hurry the next.</summary>
    private static void Wait(ref long frameStart, int rate)
    {
        var length = TimeSpan.FromSeconds(1.0 / rate);
        // Garbage that is almost due would else hold up a picture.
        if (length - Stopwatch.GetElapsedTime(frameStart) > TimeToCollect)
            GC.Collect(0, GCCollectionMode.Optimized);
        FrameLoop.WaitFor(length - Stopwatch.GetElapsedTime(frameStart));
        frameStart = Stopwatch.GetTimestamp();
    }
}
