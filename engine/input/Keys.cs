using System.Runtime.InteropServices;

namespace Engine.Input;

/// <summary>The keys that something listens to, by what is printed on them.</summary>
public enum Key
{
    None,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Left, Right, Up, Down, Home, End, PageUp, PageDown,
    Space, Enter, Escape, Tab, Backspace, Delete, Insert,
    Shift, Control, Alt,
}

/// <summary>One stroke of a key, also of one that repeats while held. Entered text is a stroke too, without a key.</summary>
public readonly record struct KeyStroke(Key Key, bool Shift, bool Control, string? Text = null);

/// <summary>The keyboard in this frame.</summary>
public static class Keys
{
    private const int Count = (int)Key.Alt + 1;

    private static readonly bool[] Held = new bool[Count];
    private static readonly bool[] Pressed = new bool[Count];
    private static readonly bool[] Released = new bool[Count];
    private static readonly List<KeyStroke> StrokeList = [];

    public static bool IsHeld(Key key) => Held[(int)key];

    /// <summary>Whether it went down since the last frame.</summary>
    public static bool WasPressed(Key key) => Pressed[(int)key];

    public static bool WasReleased(Key key) => Released[(int)key];

    /// <summary>Keys and text since the last frame in the order in which they came: what a text field reads.</summary>
    public static ReadOnlySpan<KeyStroke> Strokes => CollectionsMarshal.AsSpan(StrokeList);

    internal static void BeginFrame()
    {
        Array.Clear(Pressed);
        Array.Clear(Released);
        StrokeList.Clear();
    }

    internal static void Press(Key key)
    {
        Pressed[(int)key] |= !Held[(int)key];
        Held[(int)key] = true;
        StrokeList.Add(new(key, IsHeld(Key.Shift), IsHeld(Key.Control)));
    }

    internal static void Release(Key key)
    {
        Released[(int)key] |= Held[(int)key];
        Held[(int)key] = false;
    }

    internal static void Type(string text) => StrokeList.Add(new(Key.None, false, false, text));

    internal static void ReleaseAll()
    {
        for (var key = Key.None; (int)key < Count; key++)
            Release(key);
    }
}
