using System.Runtime.CompilerServices;

namespace Framework.Actions;

/// <summary>An array that lies behind the body of the record that contains it. It is copied with the record and needs no owner.</summary>
public readonly unsafe struct BlobArray<T>(int count, int offset) where T : unmanaged
{
    private readonly int _count = count;
    private readonly int _offset = offset;

    /// <summary>The items. Only the original can read them, not a copy of this struct.</summary>
    public ReadOnlySpan<T> Items => new((byte*)Unsafe.AsPointer(ref Unsafe.AsRef(in this)) + _offset, _count);

    /// <summary>Writes the items to a place in the record.</summary>
    public static void Write(ref BlobArray<T> list, void* place, IReadOnlyList<T> items)
    {
        list = new(items.Count, (int)((byte*)place - (byte*)Unsafe.AsPointer(ref list)));
        for (var i = 0; i < items.Count; i++)
            ((T*)place)[i] = items[i];
    }
}
