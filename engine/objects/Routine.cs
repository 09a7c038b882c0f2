using System.Collections;

namespace Engine.Objects;

/// <summary>Something that a routine can wait for by yielding it.</summary>
public interface IWaitable
{
    bool IsDone { get; }
}

/// <summary>
/// Steps that are resumed once a frame. What a step yields decides when the next one runs: null in the next frame,
/// another routine or an <see cref="IWaitable"/> once that is done, the waits below at their time.
/// </summary>
public sealed class Routine : IWaitable
{
    internal Routine(IEnumerator steps) => Steps = steps;

    internal IEnumerator Steps { get; }

    public bool IsDone { get; internal set; }
}

/// <summary>Waits in game time.</summary>
public sealed record WaitForSeconds(float Seconds);

/// <summary>Waits until this frame has been drawn.</summary>
public sealed class WaitForEndOfFrame
{
    public static readonly WaitForEndOfFrame Instance = new();
}
