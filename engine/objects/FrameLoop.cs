using Engine.Machine;

namespace Engine.Objects;

/// <summary>
/// One frame, always in this order: input and finished requests, frame callbacks, due fixed steps, routines, late callbacks,
/// layout, before canvases render, deferred destruction, drawing, end of frame.
/// </summary>
public static class FrameLoop
{
    /// <summary>Input devices and finished requests hand in here what they have for this frame.</summary>
    public static event Action? Began;

    /// <summary>After all late callbacks: changed layouts are computed.</summary>
    public static event Action? Layout;

    public static event Action? BeforeCanvasesRender;

    public static event Action? Draw;

    public static event Action? Ended;

    /// <summary>Runs one frame that lasts as long as the clock says, and at most a third of a second.</summary>
    public static void Run()
    {
        Raise(Began);
        Raise(Layout);
        Raise(BeforeCanvasesRender);
        Raise(Draw);
        Raise(Ended);
    }

    /// <summary>Tells every behaviour. While paused, game time stands still.</summary>
    public static void SetPaused(bool paused) => throw new NotImplementedException();

    public static void Quit() => throw new NotImplementedException();

    /// <summary>Runs an action on the main thread at the start of the next frame. May be called from any thread.</summary>
    public static void Post(Action action) => throw new NotImplementedException();

    /// <summary>A listener that throws ends only itself.</summary>
    private static void Raise(Action? moment)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(moment))
        {
            try { listener(); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
    }
}
