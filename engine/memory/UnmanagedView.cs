namespace Engine.Memory;

/// <summary>Elements that lie in somebody else's native memory, valid as long as that memory. It is never disposed.</summary>
public readonly unsafe struct UnmanagedView<T>(T* pointer, int length, AllocatorKind allocator) where T : unmanaged
{
    public readonly T* Pointer = pointer;
    public readonly int Length = length;
    /// <summary>The kind of the block behind it, or none where the owner keeps that to itself.</summary>
    public readonly AllocatorKind Allocator = allocator;

    public ref T this[int index]
    {
        get
        {
            if ((uint)index >= (uint)Length)
                throw new IndexOutOfRangeException();
            return ref Pointer[index];
        }
    }

    public Span<T> AsSpan() => new(Pointer, Length);

    public Span<T>.Enumerator GetEnumerator() => AsSpan().GetEnumerator();
}
