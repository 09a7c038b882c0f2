using System.Runtime.InteropServices;
using Engine.Input;
using Engine.Machine;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Window;

/// <summary>The native desktop window with its OpenGL context. Lives on the main thread.</summary>
public sealed unsafe class GameWindow : IDisposable
{
    private readonly SDL_Window* _window;
    private readonly SDL_GLContextState* _context;
    private readonly Notice? _notice;

    /// <summary>The signals that ask the program to end; a terminal that is closed sends one too.</summary>
    private readonly PosixSignalRegistration[] _signals = Array.ConvertAll(
        [PosixSignal.SIGHUP, PosixSignal.SIGINT, PosixSignal.SIGQUIT, PosixSignal.SIGTERM],
        signal => PosixSignalRegistration.Create(signal, CloseLikeThePlayer));

    public GameWindow(string title, int width, int height)
    {
        try
        {
            HearWindowSystemErrors();
            // Text fields show by themselves what is being composed; the system shows only the candidates.
            SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition");
            // Wayland's library writes errors of its own where its desktop doesn't run.
            if (OperatingSystem.IsLinux() && string.IsNullOrEmpty(Environment.GetEnvironmentVariable("WAYLAND_DISPLAY")))
                SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11");
            if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
                throw new PlatformException($"No window can be opened, since there is no display: {SDL_GetError()}.");
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
            (width, height) = Fit(width, height);
            _window = SDL_CreateWindow(title, width, height,
                SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
            if (_window is not null)
                _context = SDL_GL_CreateContext(_window);
            if (_context is null)
                throw new PlatformException($"The graphics driver lacks OpenGL 4.3: {SDL_GetError()}.");
            // Pictures change between two of the screen's own frames. Where the driver can't do that, they are torn and as good.
            SDL_GL_SetSwapInterval(1);
            Gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));
            _notice = new(this);
            InputQueue.Resize(PixelSize.Width, PixelSize.Height);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>Called when the display has gone, and the window with it. The program ends as soon as it returns.</summary>
    public static Action? Lost { get; set; }

    /// <summary>Some trouble that the player has to know of while the game goes on.</summary>
    public string Notice { set => _notice!.Text = value; }

    internal GL Gl { get; } = null!;

    /// <summary>The drawing area in pixels, which on dense screens are more than the window's own units.</summary>
    public (int Width, int Height) PixelSize
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(_window, &width, &height);
            return (width, height);
        }
    }

    /// <summary>Hands the player's input to the next frame. False once the player has closed the window.</summary>
    public bool TakeEvents()
    {
        SdlInput.ServeTextFields(_window);
        KeepAwake();
        SDL_Event news;
        while (SDL_PollEvent(&news))
        {
            if (news.Type == SDL_EventType.SDL_EVENT_QUIT)
                return false;
            SdlInput.Hand(news, _window);
        }
        return true;
    }

    /// <summary>Sleeps until the window has news, and takes it all. False once the player has closed the window.</summary>
    public bool WaitForEvents()
    {
        SDL_WaitEvent(null);
        return TakeEvents();
    }

    /// <summary>Asks for another size, in the window's own units, and waits until it has it.</summary>
    public void Resize(int width, int height)
    {
        SDL_SetWindowSize(_window, width, height);
        SDL_SyncWindow(_window);
    }

    /// <summary>On a smaller display, what lies at the edges of the window couldn't be reached.</summary>
    private static (int Width, int Height) Fit(int width, int height)
    {
        SDL_Rect room;
        return SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &room)
            ? (Math.Min(width, room.w), Math.Min(height, room.h))
            : (width, height);
    }

    private static void KeepAwake()
    {
        if (SDL_ScreenSaverEnabled() != Machine.Screen.NeverSleeps)
            return;
        _ = Machine.Screen.NeverSleeps ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }

    /// <summary>
    /// Where graphics drivers are missing, X ends the program before anything can be said about it, unless somebody else listens. Where
    /// the display itself has gone, it ends the program anyway, but not before the listener is done.
    /// </summary>
    private static void HearWindowSystemErrors()
    {
        if (!OperatingSystem.IsLinux() || !NativeLibrary.TryLoad("libX11.so.6", out var library))
            return;
        ((delegate* unmanaged<nint, nint>)NativeLibrary.GetExport(library, "XSetErrorHandler"))(
            (nint)(delegate* unmanaged<nint, nint, int>)&Ignore);
        ((delegate* unmanaged<nint, nint>)NativeLibrary.GetExport(library, "XSetIOErrorHandler"))(
            (nint)(delegate* unmanaged<nint, int>)&Lose);

        [UnmanagedCallersOnly]
        static int Ignore(nint display, nint error) => 0;

        [UnmanagedCallersOnly]
        static int Lose(nint display)
        {
            ConsoleLog.Error("The display has gone.");
            try { Lost?.Invoke(); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
            return 0;
        }
    }

    private static void CloseLikeThePlayer(PosixSignalContext request)
    {
        var close = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_QUIT };
        // Where no window takes the event yet, the signal ends the program as usual.
        request.Cancel = SDL_PushEvent(&close);
    }

    internal void Present()
    {
        _notice!.Draw();
        SDL_GL_SwapWindow(_window);
    }

    public void Dispose()
    {
        Array.ForEach(_signals, signal => signal.Dispose());
        _notice?.Dispose();
        if (_context is not null)
            SDL_GL_DestroyContext(_context);
        if (_window is not null)
            SDL_DestroyWindow(_window);
        SDL_Quit();
    }
}
