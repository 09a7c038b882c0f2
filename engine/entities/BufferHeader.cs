using System.Runtime.InteropServices;
using Engine.Memory;
using NativeMemory = Engine.Memory.NativeMemory;

namespace Engine.Entities;

/// <summary>What happens to the elements when a buffer gets new room.</summary>
public enum TrashMode { TrashOldData, RetainOldData }

/// <summary>
/// Stands before the elements of an entity's buffer. They follow it until they outgrow the room there and move to a block of
/// persistent memory. Others change buffers through this layout, so it is fixed.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = 16)]
public unsafe struct BufferHeader
{
    public const int SmallestGrowth = 8;

    [FieldOffset(0)] public byte* Pointer;
    [FieldOffset(8)] public int Length;
    [FieldOffset(12)] public int Capacity;

    public static void Initialize(BufferHeader* header, int inlineCapacity) =>
        *header = new() { Capacity = inlineCapacity };

    public static byte* GetElementPointer(BufferHeader* header) =>
        header->Pointer != null ? header->Pointer : (byte*)(header + 1);

    public static void EnsureCapacity(BufferHeader* header, int count, int elementSize, int alignment, TrashMode mode)
    {
        if (header->Capacity >= count)
            return;
        var doubled = (int)Math.Min(header->Capacity * 2L, int.MaxValue);
        SetCapacity(header, Math.Max(Math.Max(SmallestGrowth, doubled), count), elementSize, alignment, mode, 0);
    }

    /// <summary>Makes room for exactly so many elements, beside the entity if they fit there. The length stays as it is.</summary>
    public static void SetCapacity(BufferHeader* header, int count, int elementSize, int alignment, TrashMode mode, int inlineCapacity)
    {
        if (count == header->Capacity)
            return;
        var old = GetElementPointer(header);
        var block = count <= inlineCapacity
            ? null
            : (byte*)NativeMemory.Allocate((long)count * elementSize, alignment, AllocatorKind.Persistent);
        var elements = block != null ? block : (byte*)(header + 1);
        if (elements != old)
        {
            if (mode == TrashMode.RetainOldData)
                NativeMemory.Copy(old, elements, (long)Math.Min(header->Capacity, count) * elementSize);
            NativeMemory.Free(header->Pointer, AllocatorKind.Persistent);
        }
        header->Pointer = block;
        header->Capacity = count;
    }

    public static void Destroy(BufferHeader* header)
    {
        NativeMemory.Free(header->Pointer, AllocatorKind.Persistent);
        *header = default;
    }
}
