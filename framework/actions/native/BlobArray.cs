using System.Runtime.CompilerServices;

namespace Framework.Actions;

/// <summary>A list that lies in the same record, behind its body. It moves with the record and needs no owner.</summary>
public readonly unsafe struct BlobArray<T>(int count, int offset) where T : unmanaged
{
    private readonly int _count = count;
    private readonly int _offset = offset;

    /// <summary>Only for the original: a copy lies somewhere else.</summary>
    public ReadOnlySpan<T> Items => new((byte*)Unsafe.AsPointer(ref Unsafe.AsRef(in this)) + _offset, _count);

    /// <summary>Fills a list, whose items begin at this place.</summary>
    public static void Write(ref BlobArray<T> list, void* place, IReadOnlyList<T> items)
    {
        list = new(items.Count, (int)((byte*)place - (byte*)Unsafe.AsPointer(ref list)));
        for (var i = 0; i < items.Count; i++)
            ((T*)place)[i] = items[i];
    }
}
