using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// The initial values of a kind's components: this header, then an entry for each component, unaligned. If a component has two entries,
/// the later one counts. The memory block has <see cref="MaxBytes"/> bytes.
/// </summary>
public unsafe struct EntityTemplateBuffer
{
    public const int Head = 4;
    public const int MaxBytes = 4096;

    public ushort Count;

    /// <summary>The length, including the header.</summary>
    public ushort Bytes;

    public void Initialize()
    {
        Count = 0;
        Bytes = Head;
    }

    /// <summary>Adds the value of a component. Types without fields have none.</summary>
    public void AddComponent<T>(Archetype* archetype, T value) where T : unmanaged, IEntityComponent
    {
        if (ComponentRegistry.SizeOf(ComponentRegistry.IndexOf<T>()) != 0)
            Add<T>(archetype, &value, sizeof(T), 0);
    }

    public void AddBuffer<T>(Archetype* archetype, T* elements, int count) where T : unmanaged, IEntityBufferElement
    {
        if (elements == null || count == 0)
            return;
        if (count > byte.MaxValue)
            throw new ArgumentException($"A template has room for {byte.MaxValue} {typeof(T).Name}, not for {count}.");
        Add<T>(archetype, elements, sizeof(T) * count, count);
    }

    /// <summary>The first entry for a component, or null.</summary>
    public EntityTemplateComponentBuffer* Find<T>()
    {
        var entry = First;
        for (var i = 0; i < Count; i++, entry = entry->Next)
        {
            if (entry->ComType == ComponentRegistry.IndexOf<T>())
                return entry;
        }
        return null;
    }

    internal EntityTemplateComponentBuffer* First => (EntityTemplateComponentBuffer*)(Address + Head);

    private byte* Address => (byte*)Unsafe.AsPointer(ref this);

    private void Add<T>(Archetype* archetype, void* data, int bytes, int elements)
    {
        var place = _findTypeInChunk(archetype, ComponentRegistry.IndexOf<T>());
        if (Bytes + EntityTemplateComponentBuffer.Head + bytes > MaxBytes)
            throw new OutOfMemoryException($"No room for {typeof(T).Name}: a template has {MaxBytes} bytes, and {Bytes} are taken.");
        var entry = (EntityTemplateComponentBuffer*)(Address + Bytes);
        *entry = new()
        {
            ComType = ComponentRegistry.IndexOf<T>(),
            Bytes = (ushort)bytes,
            IdxInChunk = (byte)place,
            EleCount = (byte)elements,
        };
        NativeMemory.Copy(data, entry->Data, bytes);
        Bytes += (ushort)(EntityTemplateComponentBuffer.Head + bytes);
        Count++;
    }

    private static int _findTypeInChunk(Archetype* archetype, int type)
    {
        var place = new ReadOnlySpan<int>(archetype->Types, archetype->TypesCount).IndexOf(type);
        return place >= 0 ? place : throw new Exception($"Can't find type {type} in  archetype");
    }
}

/// <summary>The header of an entry, which is followed by the component's value or the buffer's elements.</summary>
public unsafe struct EntityTemplateComponentBuffer
{
    public const int Head = 8;

    /// <summary>The type index of the component.</summary>
    public int ComType;

    /// <summary>The length without the header.</summary>
    public ushort Bytes;

    /// <summary>The place of the type in the archetype.</summary>
    public byte IdxInChunk;

    /// <summary>The number of a buffer's elements; 0 for other components.</summary>
    public byte EleCount;

    public readonly bool IsBuffer => EleCount != 0;

    public byte* Data => (byte*)Unsafe.AsPointer(ref this) + Head;

    internal EntityTemplateComponentBuffer* Next => (EntityTemplateComponentBuffer*)(Data + Bytes);

    /// <summary>The address of the value, which is unaligned.</summary>
    public T* As<T>() where T : unmanaged => (T*)Data;
}

/// <summary>The address of a kind's initial values.</summary>
public readonly unsafe struct EntityTemplateBufferPtr(void* value)
{
    public readonly EntityTemplateBuffer* Value = (EntityTemplateBuffer*)value;

    public static implicit operator EntityTemplateBuffer*(EntityTemplateBufferPtr pointer) => pointer.Value;
}
