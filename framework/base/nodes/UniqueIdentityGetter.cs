using Engine.Memory;

namespace Framework.Base;

/// <summary>
/// Draws ids that no other draw gives, from any thread and in jobs. Copies draw from the same counter; who made it disposes it once.
/// </summary>
public unsafe struct UniqueIdentityGetter : IDisposable
{
    private const int Increment = 32;

    private int* _shared;

    public UniqueIdentityGetter(int start)
    {
        _shared = (int*)NativeMemory.Allocate(sizeof(int), sizeof(int), AllocatorKind.Persistent);
        *_shared = start;
    }

    public readonly int Get() => Interlocked.Add(ref *_shared, Increment);

    /// <summary>
    /// Keeps an id that is in use already, from a save perhaps, from being drawn again. One that this getter never gives changes nothing.
    /// Not while others draw.
    /// </summary>
    public readonly void Pass(int id)
    {
        if (id > *_shared && (id - *_shared) % Increment == 0)
            *_shared = id;
    }

    public void Dispose()
    {
        NativeMemory.Free(_shared, AllocatorKind.Persistent);
        _shared = null;
    }
}
