using Engine.Machine;
using SDL;
using static SDL.SDL3;

namespace Engine.Input;

/// <summary>The system's clipboard. Without a window it is one of the program's own.</summary>
public static class Clipboard
{
    private static string _own = "";

    private static bool HasWindow => (SDL_WasInit(SDL_InitFlags.SDL_INIT_VIDEO) & SDL_InitFlags.SDL_INIT_VIDEO) != 0;

    public static string Text
    {
        get => HasWindow ? SDL_GetClipboardText() ?? "" : _own;
        set
        {
            _own = value;
            if (HasWindow && !SDL_SetClipboardText(value))
                ConsoleLog.Error($"The text could not be copied: {SDL_GetError()}.");
        }
    }
}
