using Engine.Memory;

namespace Engine.Entities;

/// <summary>A list of one entity, for one thread at a time. It is valid until the next structural change of the world.</summary>
public readonly unsafe struct DynamicBuffer<T> where T : unmanaged, IEntityBufferElement
{
    public readonly BufferHeader* Header;
    /// <summary>How many elements lie beside the entity.</summary>
    public readonly int InlineCapacity;

    internal DynamicBuffer(BufferHeader* header, int inlineCapacity)
    {
        Header = header;
        InlineCapacity = inlineCapacity;
    }

    public int Length => Header->Length;

    public ref T this[int index] => ref AsSpan()[index];

    public Span<T> AsSpan() => new(BufferHeader.GetElementPointer(Header), Header->Length);

    public void Add(T element)
    {
        Resize(Length + 1);
        this[Length - 1] = element;
    }

    /// <summary>Removes an element and keeps the order of the others.</summary>
    public void RemoveAt(int index)
    {
        var elements = AsSpan();
        elements[(index + 1)..].CopyTo(elements[index..]);
        Header->Length--;
    }

    public void Clear() => Header->Length = 0;

    /// <summary>New elements are zeroed.</summary>
    public void Resize(int length) => new DynamicBuffer(Header, sizeof(T)).Resize(length);
}

/// <summary>A list of one entity whose element type is known by its size only.</summary>
public readonly unsafe struct DynamicBuffer
{
    public readonly BufferHeader* Header;
    public readonly int ElementSize;

    internal DynamicBuffer(BufferHeader* header, int elementSize)
    {
        Header = header;
        ElementSize = elementSize;
    }

    public int Length => Header->Length;

    public Span<byte> AsBytes() => new(BufferHeader.GetElementPointer(Header), Header->Length * ElementSize);

    /// <summary>New elements are zeroed.</summary>
    public void Resize(int length)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        BufferHeader.EnsureCapacity(Header, length, ElementSize, 8, TrashMode.RetainOldData);
        if (length > Header->Length)
        {
            var added = BufferHeader.GetElementPointer(Header) + (long)Header->Length * ElementSize;
            NativeMemory.Clear(added, (long)(length - Header->Length) * ElementSize);
        }
        Header->Length = length;
    }
}
