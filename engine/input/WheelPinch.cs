/*
 * Plays the mouse wheel as a two-finger pinch. Turn only adds to _ahead, the pixels by which the
 * fingers' distance still has to change, positive for apart. Advance runs once a frame, after the
 * queue is read: it begins the pinch, and in later frames Move works _ahead off.
 */
using Engine.Drawing;
using Engine.Machine;

namespace Engine.Input;

/// <summary>Two fingers that the mouse wheel moves apart and together, on both sides of the pointer.</summary>
internal static class WheelPinch
{
    private const float PixelsPerNotch = 80;
    private const float SecondsPerNotch = 0.1f;

    /// <summary>Seconds without a notch after which the wheel's pinch ends.</summary>
    private const float SecondsOfRest = 0.2f;

    private const float LongestFrame = 0.1f;
    private const float Closest = 40;

    private static bool _runs;
    private static float _ahead;
    private static float _distance;
    private static float _rested;
    private static double _lastFrame;

    private static float Widest => MathF.Max(Display.Width * 0.9f, 2 * Closest);

    public static void Turn(float notches) => _ahead += notches * PixelsPerNotch;

    /// <summary>Ends it, because a real touch wants to begin. False where there was none.</summary>
    public static bool GiveWay()
    {
        _ahead = 0;
        var ran = _runs;
        End();
        // True makes InputQueue hold the real touch back for a frame, so that the pinch is seen to
        // end first.
        return ran;
    }

    public static void Advance()
    {
        var now = GameTime.Clock.Seconds;
        // The cap keeps a single long frame from using up SecondsOfRest.
        var passed = Math.Clamp((float)(now - _lastFrame), 0, LongestFrame);
        _lastFrame = now;
        if (_runs)
            Move(passed);
        else if (_ahead != 0 && Touches.Count == 0 && Touches.MultiTouchEnabled)
            Begin();
        else
            _ahead = 0;
    }

    private static void Begin()
    {
        _runs = true;
        _rested = 0;
        _distance = _ahead > 0 ? Closest : Widest;
        var (left, right) = Place();
        Touches.Begin(Touches.WheelLeft, left);
        Touches.Begin(Touches.WheelRight, right);
    }

    private static void Move(float passed)
    {
        _rested = _ahead == 0 ? _rested + passed : 0;
        // The pace never falls below that of one notch, so a small remainder runs out instead of
        // creeping. In a frame of 0.02 s, 80 pixels ahead give 16, and 240 give 48.
        var length = MathF.Min(MathF.Abs(_ahead), MathF.Max(MathF.Abs(_ahead), PixelsPerNotch) * passed / SecondsPerNotch);
        var step = MathF.CopySign(length, _ahead);
        var room = (_ahead > 0 ? Widest : Closest) - _distance;
        if (length > MathF.Abs(room))
            step = room;
        // Fingers that can go no further are put down anew.
        if (_rested > SecondsOfRest || !Touches.MultiTouchEnabled || length > 0 && step == 0)
        {
            // _ahead is kept: after a stop at the limit, the next Advance can begin again from the
            // opposite limit and go on.
            End();
            return;
        }
        _ahead -= step;
        _distance += step;
        var (left, right) = Place();
        Touches.Move(Touches.WheelLeft, left);
        Touches.Move(Touches.WheelRight, right);
    }

    private static void End()
    {
        _runs = false;
        Touches.End(Touches.WheelLeft);
        Touches.End(Touches.WheelRight);
    }

    private static (float2 Left, float2 Right) Place()
    {
        var half = new float2(_distance / 2, 0);
        // Keeps both fingers on the screen: with a width of 1000, a distance of 200 and the
        // pointer at 30, the centre is 100. The inner Max matters in narrow windows, as Clamp
        // throws when its bounds cross.
        var centre = new float2(Math.Clamp(Pointer.Position.X, half.X, MathF.Max(half.X, Display.Width - 1 - half.X)), Pointer.Position.Y);
        return (centre - half, centre + half);
    }
}
