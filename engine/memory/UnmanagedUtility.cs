namespace Engine.Memory;

/// <summary>Raw native blocks, for records that no container holds.</summary>
public static unsafe class UnmanagedUtility
{
    public static byte* New(long byteSize, int alignment, AllocatorKind allocator, bool clear) =>
        clear
            ? (byte*)NativeMemory.AllocateZeroed(byteSize, alignment, allocator)
            : (byte*)NativeMemory.Allocate(byteSize, alignment, allocator);

    public static T* New<T>(AllocatorKind allocator, int arraySize, int alignment, bool clear) where T : unmanaged =>
        (T*)New((long)arraySize * sizeof(T), alignment, allocator, clear);

    /// <summary>Frees the block and clears the caller's pointer to it.</summary>
    public static void Free(ref byte* pointer, AllocatorKind allocator)
    {
        Free(pointer, allocator);
        pointer = null;
    }

    public static void Free(void* pointer, AllocatorKind allocator) => NativeMemory.Free(pointer, allocator);
}
