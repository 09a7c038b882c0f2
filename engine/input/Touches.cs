namespace Engine.Input;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,

    /// <summary>Taken away by the system or by switching multi-touch off: nothing was chosen.</summary>
    Cancelled,
}

/// <summary>One finger on the screen, or what stands for one.</summary>
/// <param name="Id">The lowest number that was free when it began: the held mouse button alone is touch 0.</param>
/// <param name="Phase">What it has done since the last frame.</param>
/// <param name="Position">Pixels from the bottom left.</param>
/// <param name="Delta">Pixels since the last frame.</param>
/// <param name="IsWheel">One of the two that the mouse wheel moves. They zoom, and press nothing that lies under them.</param>
public readonly record struct Touch(int Id, TouchPhase Phase, float2 Position, float2 Delta, bool IsWheel = false)
{
    /// <summary>The point that the touch is meant for. The two touches of the wheel mean what the mouse rests on.</summary>
    public float2 Aim => IsWheel ? Pointer.Position : Position;

    public bool IsOver => Phase is TouchPhase.Ended or TouchPhase.Cancelled;
}

/// <summary>
/// The touches of this frame, in the order in which they began. The held left mouse button is one, and the wheel moves two. Each is
/// seen in at least two frames: the one in which it began and the one in which it is over.
/// </summary>
public static class Touches
{
    private const int Most = 10;

    /// <summary>Where a touch comes from: the number that the system gives the finger, or one of these.</summary>
    internal const ulong Mouse = ulong.MaxValue;
    internal const ulong WheelLeft = ulong.MaxValue - 1;
    internal const ulong WheelRight = ulong.MaxValue - 2;

    private static readonly Touch[] Now = new Touch[Most];
    private static readonly ulong[] Sources = new ulong[Most];

    public static int Count { get; private set; }

    public static ReadOnlySpan<Touch> All => Now.AsSpan(0, Count);

    /// <summary>While off, only the first finger counts, and the wheel does nothing.</summary>
    public static bool MultiTouchEnabled { get; set; } = true;

    internal static void BeginFrame()
    {
        var kept = 0;
        for (var i = 0; i < Count; i++)
        {
            if (Now[i].IsOver)
                continue;
            var surplus = kept > 0 && !MultiTouchEnabled;
            Now[kept] = Now[i] with { Phase = surplus ? TouchPhase.Cancelled : TouchPhase.Stationary, Delta = default };
            Sources[kept++] = Sources[i];
        }
        Count = kept;
    }

    /// <summary>Whether the touch of this source still has to show this frame's phase before it can go on.</summary>
    internal static bool IsBusy(ulong source) =>
        Find(source) is var i and >= 0 && Now[i].Phase is not (TouchPhase.Moved or TouchPhase.Stationary);

    internal static void Begin(ulong source, float2 position)
    {
        if (Count == Most || (Count > 0 && !MultiTouchEnabled) || Find(source) >= 0)
            return;
        Sources[Count] = source;
        Now[Count] = new(FreeId(), TouchPhase.Began, position, default, source is WheelLeft or WheelRight);
        Count++;
    }

    /// <summary>A finger that is not seen, because it was one too many, moves and ends unseen.</summary>
    internal static void Move(ulong source, float2 position)
    {
        if (Find(source) is var i and >= 0 && position != Now[i].Position)
            Now[i] = Now[i] with { Phase = TouchPhase.Moved, Position = position, Delta = Now[i].Delta + position - Now[i].Position };
    }

    internal static void End(ulong source, TouchPhase how = TouchPhase.Ended)
    {
        if (Find(source) is var i and >= 0)
            Now[i] = Now[i] with { Phase = how };
    }

    internal static void CancelAll()
    {
        foreach (ref var touch in Now.AsSpan(0, Count))
            touch = touch with { Phase = TouchPhase.Cancelled };
    }

    private static int Find(ulong source) => Sources.AsSpan(0, Count).IndexOf(source);

    private static int FreeId()
    {
        var id = 0;
        for (var i = 0; i < Count; i++)
        {
            if (Now[i].Id == id)
            {
                id++;
                i = -1;
            }
        }
        return id;
    }
}
