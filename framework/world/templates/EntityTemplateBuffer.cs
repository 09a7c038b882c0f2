using System.Runtime.CompilerServices;
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// The values with which the entities of a kind begin: this head, and behind it an entry for each component, one after another and not
/// aligned. Of two entries for one component the later one holds. The block that it lies in has room for <see cref="MaxBytes"/>.
/// </summary>
public unsafe struct EntityTemplateBuffer
{
    public const int Head = 4;
    public const int MaxBytes = 4096;

    public ushort Count;

    /// <summary>With the head.</summary>
    public ushort Bytes;

    public void Initialize()
    {
        Count = 0;
        Bytes = Head;
    }

    /// <summary>A type without fields has no value to write.</summary>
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

    /// <summary>The first entry for this component, or null.</summary>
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

/// <summary>The head of a component's value, or of a list's elements, which follow it.</summary>
public unsafe struct EntityTemplateComponentBuffer
{
    public const int Head = 8;

    /// <summary>The number that the running program gives the type.</summary>
    public int ComType;

    /// <summary>Without the head.</summary>
    public ushort Bytes;

    /// <summary>The place of the type in the kind's archetype.</summary>
    public byte IdxInChunk;

    /// <summary>0 where it isn't a list.</summary>
    public byte EleCount;

    public readonly bool IsBuffer => EleCount != 0;

    public byte* Data => (byte*)Unsafe.AsPointer(ref this) + Head;

    internal EntityTemplateComponentBuffer* Next => (EntityTemplateComponentBuffer*)(Data + Bytes);

    /// <summary>The value in its place, which isn't aligned.</summary>
    public T* As<T>() where T : unmanaged => (T*)Data;
}

/// <summary>Where the values of a kind lie.</summary>
public readonly unsafe struct EntityTemplateBufferPtr(void* value)
{
    public readonly EntityTemplateBuffer* Value = (EntityTemplateBuffer*)value;

    public static implicit operator EntityTemplateBuffer*(EntityTemplateBufferPtr pointer) => pointer.Value;
}
