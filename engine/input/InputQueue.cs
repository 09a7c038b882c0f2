using Engine.Drawing;
using Engine.Objects;

namespace Engine.Input;

/// <summary>
/// What the player does, in order. The window fills it, and so does a test; each frame begins by taking out what is new. Positions are
/// pixels from the bottom left.
/// </summary>
public static class InputQueue
{
    private static readonly Queue<Entry> Waiting = new();

    static InputQueue() => FrameLoop.Began += BeginFrame;

    private enum Kind
    {
        PointerMoved, ButtonPressed, ButtonReleased, WheelTurned,
        FingerPut, FingerMoved, FingerLifted, FingerLost,
        KeyPressed, KeyReleased, Typed, Composed,
        FocusLost, Resized, Minimised, Restored,
    }

    public static void MovePointer(float2 position) => Add(new(Kind.PointerMoved, Place: position));
    public static void Press(PointerButton button) => Add(new(Kind.ButtonPressed, (ulong)button));
    public static void Release(PointerButton button) => Add(new(Kind.ButtonReleased, (ulong)button));

    /// <summary>Turns the mouse wheel. Forwards and to the right is positive.</summary>
    public static void TurnWheel(float2 notches) => Add(new(Kind.WheelTurned, Place: notches));

    /// <summary>Puts a finger on the screen. Its number differs from that of every other finger there.</summary>
    public static void PutFinger(ulong finger, float2 position) => Add(new(Kind.FingerPut, finger, position));
    public static void MoveFinger(ulong finger, float2 position) => Add(new(Kind.FingerMoved, finger, position));
    public static void LiftFinger(ulong finger) => Add(new(Kind.FingerLifted, finger));

    /// <summary>Ends a finger's touch because the system has taken it for a gesture of its own.</summary>
    public static void LoseFinger(ulong finger) => Add(new(Kind.FingerLost, finger));

    /// <summary>Presses a key. One that is held already repeats.</summary>
    public static void Press(Key key) => Add(new(Kind.KeyPressed, (ulong)key));
    public static void Release(Key key) => Add(new(Kind.KeyReleased, (ulong)key));

    public static void Type(string text) => Add(new(Kind.Typed, Text: text));
    public static void Compose(string text, int caret) => Add(new(Kind.Composed, (ulong)caret, Text: text));

    /// <summary>Releases everything that is held, because another window has the focus.</summary>
    public static void LoseFocus() => Add(new(Kind.FocusLost));

    public static void Resize(int width, int height) => Add(new(Kind.Resized, Place: new(width, height)));
    public static void Minimise() => Add(new(Kind.Minimised));
    public static void Restore() => Add(new(Kind.Restored));

    private static void Add(Entry entry) => Waiting.Enqueue(entry);

    private static void BeginFrame()
    {
        Touches.BeginFrame();
        Pointer.BeginFrame();
        Keys.BeginFrame();
        // What can't happen in this frame holds back all that follows, so that the order stays true.
        while (Waiting.TryPeek(out var next) && !MustWait(next))
            Take(Waiting.Dequeue());
        WheelPinch.Advance();
    }

    private static bool MustWait(Entry next) => next.Kind switch
    {
        Kind.PointerMoved => Touches.IsBusy(Touches.Mouse),
        Kind.ButtonPressed => next.Id == (int)PointerButton.Left && (Touches.IsBusy(Touches.Mouse) || WheelPinch.GiveWay()),
        Kind.ButtonReleased => next.Id == (int)PointerButton.Left && Touches.IsBusy(Touches.Mouse),
        Kind.FingerPut => Touches.IsBusy(next.Id) || WheelPinch.GiveWay(),
        Kind.FingerMoved or Kind.FingerLifted or Kind.FingerLost => Touches.IsBusy(next.Id),
        _ => false,
    };

    private static void Take(Entry entry)
    {
        switch (entry.Kind)
        {
            case Kind.PointerMoved:
                Pointer.Move(entry.Place);
                Touches.Move(Touches.Mouse, entry.Place);
                break;
            case Kind.ButtonPressed:
                Pointer.Press((PointerButton)entry.Id);
                if (entry.Id == (int)PointerButton.Left)
                    Touches.Begin(Touches.Mouse, Pointer.Position);
                break;
            case Kind.ButtonReleased:
                Pointer.Release((PointerButton)entry.Id);
                if (entry.Id == (int)PointerButton.Left)
                    Touches.End(Touches.Mouse);
                break;
            case Kind.WheelTurned:
                Pointer.Turn(entry.Place);
                if (Pointer.WheelPinches)
                    WheelPinch.Turn(entry.Place.Y);
                break;
            case Kind.FingerPut:
                Touches.Begin(entry.Id, entry.Place);
                break;
            case Kind.FingerMoved:
                Touches.Move(entry.Id, entry.Place);
                break;
            case Kind.FingerLifted:
                Touches.End(entry.Id);
                break;
            case Kind.FingerLost:
                Touches.End(entry.Id, TouchPhase.Cancelled);
                break;
            case Kind.KeyPressed:
                Keys.Press((Key)entry.Id);
                break;
            case Kind.KeyReleased:
                Keys.Release((Key)entry.Id);
                break;
            case Kind.Typed:
                TextInput.Compose("", 0);
                Keys.Type(entry.Text!);
                break;
            case Kind.Composed:
                TextInput.Compose(entry.Text!, (int)entry.Id);
                break;
            case Kind.FocusLost:
                LetGo();
                break;
            case Kind.Resized:
                Display.Resize((int)entry.Place.X, (int)entry.Place.Y);
                break;
            case Kind.Minimised:
                LetGo();
                FrameLoop.SetPaused(true);
                break;
            case Kind.Restored:
                FrameLoop.SetPaused(false);
                break;
        }
    }

    private static void LetGo()
    {
        WheelPinch.GiveWay();
        Touches.CancelAll();
        Pointer.ReleaseAll();
        Keys.ReleaseAll();
    }

    private readonly record struct Entry(Kind Kind, ulong Id = 0, float2 Place = default, string? Text = null);
}
