using System.Text;
using Engine.Machine;

namespace Engine.Memory;

/// <summary>
/// An array of fixed length whose length lies before its elements, so that the address of the block is all that others need.
/// The elements are aligned to 4 bytes only, whatever they are: no 64-bit atomic operation may touch them.
/// </summary>
public unsafe struct UnmanagedArray<T> where T : unmanaged
{
    private int* _header;
    private readonly AllocatorKind _allocator;

    public UnmanagedArray(int length, AllocatorKind allocator)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        _allocator = allocator;
        _header = (int*)NativeMemory.AllocateZeroed((long)length * sizeof(T) + sizeof(int), 4, allocator);
        *_header = length;
    }

    /// <summary>Wraps a block that somebody else owns. A negative length keeps the one that stands in the block.</summary>
    public UnmanagedArray(void* pointer, int lenght)
    {
        _allocator = AllocatorKind.Invalid;
        _header = (int*)pointer;
        if (lenght >= 0)
            *_header = lenght;
    }

    public UnmanagedArray(nint pointer, int lenght) : this((void*)pointer, lenght)
    {
    }

    public readonly int Count => *_header;

    public readonly bool IsValidate => _header != null;

    public readonly bool IsNull => _header == null;

    public readonly T* GetArray => (T*)(_header + 1);

    /// <summary>The address of the whole block, to be wrapped again.</summary>
    public readonly nint GetIntPtr => (nint)_header;

    public readonly T* this[int index]
    {
        get
        {
            _CheckIndex(index);
            return GetArray + index;
        }
    }

    public readonly T Get(int index) => *this[index];

    public void Dispose()
    {
        if (_header == null)
            return;
        if (_allocator is AllocatorKind.Invalid or AllocatorKind.None)
            throw new Exception();
        NativeMemory.Free(_header, _allocator);
        _header = null;
    }

    public override readonly string ToString()
    {
        var text = new StringBuilder($"UnmanagedArray{Count}:\r\n");
        for (var i = 0; i < Count; i++)
            text.Append(GetArray[i].ToString()).Append("\r\n");
        return text.ToString();
    }

    private readonly void _CheckIndex(int index)
    {
        if ((uint)index < (uint)Count)
            return;
        var message = $"{index} out of {Count}";
        ConsoleLog.Error(message);
        throw new IndexOutOfRangeException(message);
    }
}
