namespace Engine.Input;

public enum PointerButton
{
    Left,
    Middle,
    Right,
}

/// <summary>The mouse, for what a finger can't do: resting over something, its other buttons and its wheel.</summary>
public static class Pointer
{
    private static int _held;

    /// <summary>The position in pixels from the lower left corner.</summary>
    public static float2 Position { get; private set; }

    /// <summary>The movement in pixels since the last frame.</summary>
    public static float2 Delta { get; private set; }

    /// <summary>Notches of the wheel since the last frame; forwards, and to the right, is positive.</summary>
    public static float2 Wheel { get; private set; }

    /// <summary>Whether the wheel pinches. Off while the pointer rests on something that the wheel scrolls instead.</summary>
    public static bool WheelPinches { get; set; } = true;

    public static bool IsHeld(PointerButton button) => (_held & (1 << (int)button)) != 0;

    internal static void BeginFrame()
    {
        Delta = default;
        Wheel = default;
    }

    internal static void Move(float2 position)
    {
        Delta += position - Position;
        Position = position;
    }

    internal static void Press(PointerButton button) => _held |= 1 << (int)button;
    internal static void Release(PointerButton button) => _held &= ~(1 << (int)button);
    internal static void ReleaseAll() => _held = 0;
    internal static void Turn(float2 notches) => Wheel += notches;
}
