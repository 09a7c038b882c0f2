using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// An entity's dynamic buffer, reached through its address, which is valid until the next structural change of the world. Only methods
/// named "Safety" may be called by several jobs at once.
/// </summary>
public readonly unsafe struct DynamicReader<T>(BufferHeader* header, int internalCapacity) where T : unmanaged, IEntityBufferElement
{
    private const int Alignment = 8;

    private readonly BufferHeader* _header = header;
    private readonly int m_InternalCapacity = internalCapacity;

    public static implicit operator DynamicReader<T>(DynamicBuffer<T> buffer) => new(buffer.Header, buffer.InlineCapacity);

    /// <summary>Whether the buffer is missing or empty.</summary>
    public bool IsNull => Length == 0;

    public int Length => _header == null ? 0 : _header->Length;

    public T* Pointer => (T*)BufferHeader.GetElementPointer(Existing);

    /// <summary>All elements. The span is valid until the buffer grows.</summary>
    public Span<T> AsSpan() => _header == null ? default : new(Pointer, _header->Length);

    public T* this[int index]
    {
        get
        {
            _CheckIndex(index);
            return Pointer + index;
        }
    }

    /// <summary>Appends an element and returns its index.</summary>
    public int Add(T element)
    {
        var index = Length;
        ResizeUninitialized(index + 1);
        Pointer[index] = element;
        return index;
    }

    public void EnsureCapacity(int length) =>
        BufferHeader.EnsureCapacity(Existing, length, sizeof(T), Alignment, TrashMode.RetainOldData);

    /// <summary>Changes the length. New elements are uninitialised.</summary>
    public void ResizeUninitialized(int length)
    {
        EnsureCapacity(length);
        _header->Length = length;
    }

    /// <summary>
    /// Appends an element, while other jobs append theirs. The buffer can't move meanwhile, so it takes only what fits beside the entity.
    /// Anything more is logged, and the result is false.
    /// </summary>
    public bool AddSafety(T element)
    {
        ref var length = ref Existing->Length;
        while (true)
        {
            var slot = Volatile.Read(ref length);
            if (slot >= m_InternalCapacity)
            {
                Log.Error($"Index out of memory {slot}/{m_InternalCapacity}");
                return false;
            }
            if (Interlocked.CompareExchange(ref length, slot + 1, slot) != slot)
                continue;
            Pointer[slot] = element;
            return true;
        }
    }

    /// <summary>Removes an element and moves the last one into its place, while other jobs remove others.</summary>
    public void RemoveAtSafety(int index)
    {
        if ((uint)index >= (uint)Existing->Length)
            throw new IndexOutOfRangeException();
        var last = Interlocked.Decrement(ref _header->Length);
        if (index < last)
            Pointer[index] = Pointer[last];
    }

    private BufferHeader* Existing =>
        _header != null ? _header : throw new NullReferenceException($"The entity has no list of {typeof(T).Name}.");

    private void _CheckIndex(int index)
    {
        if ((uint)index < (uint)Length)
            return;
        var message = $"{index} Out of {Length}";
        Log.Error(message);
        throw new IndexOutOfRangeException(message);
    }
}
