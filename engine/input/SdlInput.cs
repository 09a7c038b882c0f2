/*
 * Turns SDL events into entries of the input queue, and tells SDL in return what the text fields
 * need. Hand takes one event and only queues it, so the game's input state changes later, when a
 * frame begins and the queue is read. Positions become pixels from the bottom left on the way, and
 * buttons and keys the engine's own. ServeTextFields compares TextInput with what SDL was last
 * told and passes on only the differences.
 */
using Engine.Objects;
using SDL;
using static SDL.SDL3;

namespace Engine.Input;

/// <summary>Hands the window's news to the queue, in the terms of the game.</summary>
internal static unsafe class SdlInput
{
    private static bool _entersText;
    private static Rect _caret;

    public static void Hand(in SDL_Event news, SDL_Window* window)
    {
        switch (news.Type)
        {
            // A finger is told twice, the second time as a mouse.
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION when news.motion.which != SDL_TOUCH_MOUSEID:
                InputQueue.MovePointer(FromWindow(window, news.motion.x, news.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when news.button.which != SDL_TOUCH_MOUSEID:
                // Other buttons give null and are dropped whole, their position too.
                if (ButtonOf(news.button.Button) is { } pressed)
                {
                    // The queue begins the left button's touch at Pointer.Position, so the place
                    // of the press has to go in first; otherwise the touch would begin where the
                    // last motion left the pointer.
                    InputQueue.MovePointer(FromWindow(window, news.button.x, news.button.y));
                    InputQueue.Press(pressed);
                }
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when news.button.which != SDL_TOUCH_MOUSEID:
                if (ButtonOf(news.button.Button) is { } released)
                {
                    // Comes before the release, so that the touch gets its last position while it
                    // still goes on.
                    InputQueue.MovePointer(FromWindow(window, news.button.x, news.button.y));
                    InputQueue.Release(released);
                }
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                InputQueue.TurnWheel(new(news.wheel.x, news.wheel.y));
                break;

            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                InputQueue.PutFinger((ulong)news.tfinger.fingerID, FromShares(window, news.tfinger.x, news.tfinger.y));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                InputQueue.MoveFinger((ulong)news.tfinger.fingerID, FromShares(window, news.tfinger.x, news.tfinger.y));
                break;
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                InputQueue.LiftFinger((ulong)news.tfinger.fingerID);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                InputQueue.LoseFinger((ulong)news.tfinger.fingerID);
                break;

            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                // A held key sends this event repeatedly. The repeats pass as strokes, and Keys
                // tells from its held state that they are no new press.
                if (KeyOf(news.key.key) is not Key.None and var down)
                    InputQueue.Press(down);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                if (KeyOf(news.key.key) is not Key.None and var up)
                    InputQueue.Release(up);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                InputQueue.Type(news.text.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                // A negative start counts as 0; TextInput.Compose later limits the caret to the
                // text's length.
                InputQueue.Compose(news.edit.GetText() ?? "", Math.Max(0, news.edit.start));
                break;

            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                InputQueue.Resize(news.window.data1, news.window.data2);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                InputQueue.LoseFocus();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                InputQueue.Minimise();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED:
                InputQueue.Restore();
                break;
        }
    }

    /// <summary>Opens and closes the input method as the text fields ask, and keeps it beside the caret.</summary>
    public static void ServeTextFields(SDL_Window* window)
    {
        if (TextInput.Caret != _caret)
        {
            _caret = TextInput.Caret;
            var density = SDL_GetWindowPixelDensity(window);
            // Turns pixels above the bottom edge into window units below the top edge, where y is
            // the upper side of the box. With density 2, height 1200, Y 200 and Height 40, y is
            // (1200 - 200 - 40) / 2 = 480 and h is 20. Fractions are cut off.
            var area = new SDL_Rect
            {
                x = (int)(_caret.X / density),
                y = (int)((PixelHeight(window) - _caret.Y - _caret.Height) / density),
                w = (int)(_caret.Width / density),
                h = (int)(_caret.Height / density),
            };
            SDL_SetTextInputArea(window, &area, 0);
        }
        if (TextInput.IsActive == _entersText)
            return;
        _entersText = TextInput.IsActive;
        if (_entersText)
            SDL_StartTextInput(window);
        else
            SDL_StopTextInput(window);
    }

    /// <summary>The window counts in its own units from the top, which on dense screens are several pixels.</summary>
    private static float2 FromWindow(SDL_Window* window, float x, float y)
    {
        var density = SDL_GetWindowPixelDensity(window);
        // The top row of pixels is height - 1, as rows count from 0. With density 2 and height
        // 1200, the point (100, 10) becomes (200, 1179).
        return new(x * density, PixelHeight(window) - 1 - y * density);
    }

    private static int PixelHeight(SDL_Window* window)
    {
        int height;
        SDL_GetWindowSizeInPixels(window, null, &height);
        return height;
    }

    /// <summary>
    /// Fingers come as shares of the window from 0 to 1, with y from the top. Scaling by the size
    /// less one puts a share of 1 on the last pixel: in a width of 1000, x = 1 gives 999.
    /// </summary>
    private static float2 FromShares(SDL_Window* window, float x, float y)
    {
        int width, height;
        SDL_GetWindowSizeInPixels(window, &width, &height);
        return new(x * (width - 1), (1 - y) * (height - 1));
    }

    private static PointerButton? ButtonOf(SDLButton button) => button switch
    {
        SDLButton.SDL_BUTTON_LEFT => PointerButton.Left,
        SDLButton.SDL_BUTTON_MIDDLE => PointerButton.Middle,
        SDLButton.SDL_BUTTON_RIGHT => PointerButton.Right,
        _ => null,
    };

    /// <summary>
    /// Letters, digits and function keys are mapped by their distance from the first of their
    /// range, so Key must list them in order without gaps: SDLK_C lies 2 after SDLK_A and gives
    /// Key.C. Left and right modifiers share one key. What isn't listed gives None, which Hand
    /// drops.
    /// </summary>
    private static Key KeyOf(SDL_Keycode key) => key switch
    {
        >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z => Key.A + (int)(key - SDL_Keycode.SDLK_A),
        >= SDL_Keycode.SDLK_0 and <= SDL_Keycode.SDLK_9 => Key.Digit0 + (int)(key - SDL_Keycode.SDLK_0),
        >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(key - SDL_Keycode.SDLK_F1),
        SDL_Keycode.SDLK_LEFT => Key.Left,
        SDL_Keycode.SDLK_RIGHT => Key.Right,
        SDL_Keycode.SDLK_UP => Key.Up,
        SDL_Keycode.SDLK_DOWN => Key.Down,
        SDL_Keycode.SDLK_HOME => Key.Home,
        SDL_Keycode.SDLK_END => Key.End,
        SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
        SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
        SDL_Keycode.SDLK_SPACE => Key.Space,
        SDL_Keycode.SDLK_RETURN or SDL_Keycode.SDLK_KP_ENTER => Key.Enter,
        SDL_Keycode.SDLK_ESCAPE => Key.Escape,
        SDL_Keycode.SDLK_TAB => Key.Tab,
        SDL_Keycode.SDLK_BACKSPACE => Key.Backspace,
        SDL_Keycode.SDLK_DELETE => Key.Delete,
        SDL_Keycode.SDLK_INSERT => Key.Insert,
        SDL_Keycode.SDLK_LSHIFT or SDL_Keycode.SDLK_RSHIFT => Key.Shift,
        SDL_Keycode.SDLK_LCTRL or SDL_Keycode.SDLK_RCTRL => Key.Control,
        SDL_Keycode.SDLK_LALT or SDL_Keycode.SDLK_RALT => Key.Alt,
        _ => Key.None,
    };
}
