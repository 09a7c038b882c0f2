using Engine.Memory;

namespace Framework.World;

/// <summary>The purpose of an entity's stored bytes.</summary>
public enum EntitySnapType
{
    /// <summary>A request for a new entity.</summary>
    Create,
    Restore,
    /// <summary>A request to dispose the entity.</summary>
    Dispose,
    /// <summary>The singleton of a world.</summary>
    WorldSingleton,
    Error,
}

// The layout of a stored entity, which saves rely on: 4 bytes for the length, 2 for the number of components, 2 for the type, 4 for the
// config id, 4 for the instance id, and then the components. Each component has 2 bytes for the length, 1 for the serialiser, 1 for the
// number of a buffer's elements, and then its body.
/// <summary>
/// An entity as bytes: a header, then its components one after another. It doesn't own the memory: copies point to the same bytes.
/// </summary>
public readonly unsafe struct EntitySnap(byte* pointer)
{
    public const int SnapHead = 16;

    public readonly byte* Pointer = pointer;

    /// <summary>The length of the entity, including the header.</summary>
    public int Bytes { get => *(int*)Pointer; set => *(int*)Pointer = value; }

    public int ComponentCount { get => *(short*)(Pointer + 4); set => *(short*)(Pointer + 4) = checked((short)value); }

    public EntitySnapType Type { get => (EntitySnapType)(*(short*)(Pointer + 6)); set => *(short*)(Pointer + 6) = (short)value; }

    /// <summary>The id of the entity's config.</summary>
    public int Id { get => *(int*)(Pointer + 8); set => *(int*)(Pointer + 8) = value; }

    public int InstanceId { get => *(int*)(Pointer + 12); set => *(int*)(Pointer + 12) = value; }

    /// <summary>Clears the header and removes all components.</summary>
    public void Reset()
    {
        NativeMemory.Clear(Pointer, SnapHead);
        Bytes = SnapHead;
    }

    public void SetData(EntitySnapType type, int id, int instance)
    {
        Type = type;
        Id = id;
        InstanceId = instance;
    }

    public void SetDataBy(EntitySnap other) => SetData(other.Type, other.Id, other.InstanceId);

    public ComponentIterator First() => ComponentCount == 0 ? ComponentIterator.Null : At(0, SnapHead);

    public ComponentIterator Next(ComponentIterator iterator)
    {
        if (iterator.IsNull)
            throw new ArgumentException("There is nothing behind the last component.", nameof(iterator));
        return iterator.Index >= ComponentCount - 1
            ? ComponentIterator.Null
            : At(iterator.Index + 1, iterator.ByteOffset + iterator.Bytes);
    }

    public ComponentSnap Get(ComponentIterator iterator)
    {
        if (iterator.IsNull)
            throw new ArgumentNullException(nameof(iterator));
        return iterator.ByteOffset + iterator.Bytes <= Bytes
            ? new(Pointer + iterator.ByteOffset)
            : throw new IndexOutOfRangeException($"Component {iterator.Index} ends behind the entity's {Bytes} bytes.");
    }

    /// <summary>The first component with this serialiser.</summary>
    public ComponentIterator Find(int type)
    {
        var iterator = First();
        while (!iterator.IsNull && Get(iterator).Type != type)
            iterator = Next(iterator);
        return iterator;
    }

    public bool TryFind(int type, out ComponentSnap component)
    {
        var iterator = Find(type);
        component = iterator.IsNull ? default : Get(iterator);
        return !iterator.IsNull;
    }

    // The append methods need free memory behind the last component. They can't check for it; the writer does.

    /// <summary>Appends a component, or a buffer with this many elements. Nothing is appended if the serialiser writes no bytes.</summary>
    public void Append(ComponentSerializer serializer, EntityInstanceQuery instances, void* data, int count)
    {
        var component = new ComponentSnap(Pointer + Bytes) { Type = serializer.Index, ElementCount = count };
        var written = serializer.Serializer(data, component, instances);
        if (written == 0)
            return;
        component.BodyBytes = written;
        ComponentCount++;
        Bytes += component.Bytes;
    }

    public ComponentSnap AppendRaw(int type, int bodyBytes, void* data, int elementCount)
    {
        var component = new ComponentSnap(Pointer + Bytes) { Type = type, ElementCount = elementCount, BodyBytes = bodyBytes };
        NativeMemory.Copy(data, component.Data, bodyBytes);
        ComponentCount++;
        Bytes += component.Bytes;
        return component;
    }

    public void Append(ComponentSnap component) =>
        AppendRaw(component.Type, component.BodyBytes, component.Data, component.ElementCount);

    /// <summary>Overwrites a component in its place.</summary>
    public void Update(ComponentSerializer serializer, void* data, bool appendIfNotExist)
    {
        if (!TryFind(serializer.Index, out var component))
        {
            if (appendIfNotExist)
                Append(serializer, default, data, 0);
            return;
        }
        // A body of another size would run into the next component.
        if (component.BodyBytes != serializer.LargestBody)
            throw new InvalidOperationException($"{serializer.Type} has {component.BodyBytes} bytes there, not {serializer.LargestBody}.");
        serializer.Serializer(data, component, default);
    }

    /// <summary>Copies a component from another entity, if both have it.</summary>
    public void UpdateComponent(EntitySnap from, int serializerIndex)
    {
        if (!TryFind(serializerIndex, out var component) || !from.TryFind(serializerIndex, out var source))
            return;
        if (component.Bytes != source.Bytes)
            throw new NotImplementedException();
        NativeMemory.Copy(source.Data, component.Data, source.BodyBytes);
    }

    public string Serialize() => Convert.ToBase64String(new ReadOnlySpan<byte>(Pointer, Bytes));

    /// <summary>
    /// Reads an entity from an untrusted text. If it doesn't fit into the memory or isn't a valid entity, an exception names the reason,
    /// and the entity is left empty.
    /// </summary>
    public void DeSerialize(string text, int room, ComponentSerializerManager serializers)
    {
        var isText = Convert.TryFromBase64String(text, new(Pointer, room), out var bytes);
        var fault = isText ? FindFault(bytes, serializers) : $"it is no text of at most {room} bytes";
        if (fault == null)
            return;
        Reset();
        throw new InvalidDataException($"A stored entity can't be read: {fault}.");
    }

    private string? FindFault(int bytes, ComponentSerializerManager serializers)
    {
        if (bytes < SnapHead || Bytes != bytes)
            return $"it has {bytes} bytes, which isn't what it says";
        if (Type is < EntitySnapType.Create or > EntitySnapType.Error)
            return $"its type is {Type}";
        var offset = SnapHead;
        for (var i = 0; i < ComponentCount; i++)
        {
            var component = new ComponentSnap(Pointer + offset);
            if (offset + ComponentSnap.HeadSize > bytes || component.BodyBytes < 0 || offset + component.Bytes > bytes)
                return $"it ends within component {i} of {ComponentCount}";
            if (component.Type >= serializers.Count)
                return $"there is no component {component.Type}";
            var serializer = serializers.GetSerializerByIndex(component.Type);
            if (serializer.FindFault(component) is { } fault)
                return fault;
            // An entity's handle is no longer valid, and may even point outside the storage.
            if (serializer.EntityBytes == sizeof(EntityAbbr) && ((EntitySerialized*)component.Data)->IsEntity)
                return $"its {serializer.Type} names an entity without an instance id";
            offset += component.Bytes;
        }
        return offset == bytes && ComponentCount >= 0 ? null : $"{bytes - offset} bytes follow its {ComponentCount} components";
    }

    private ComponentIterator At(int index, int offset) => new(index, offset, new ComponentSnap(Pointer + offset).Bytes);

    /// <summary>The position of a component among those of its entity.</summary>
    public readonly record struct ComponentIterator(int Index, int ByteOffset, int Bytes)
    {
        public static ComponentIterator Null => new(-1, 0, 0);

        /// <summary>Whether the position is behind the last component.</summary>
        public bool IsNull => Index < 0;
    }
}

/// <summary>A component as bytes, within the bytes of its entity.</summary>
public readonly unsafe struct ComponentSnap(byte* pointer)
{
    public const int HeadSize = 4;

    public readonly byte* Pointer = pointer;

    /// <summary>The length of the component, including the header.</summary>
    public int Bytes { get => *(ushort*)Pointer; set => *(ushort*)Pointer = checked((ushort)value); }

    public int BodyBytes { get => Bytes - HeadSize; set => Bytes = value + HeadSize; }

    /// <summary>The index of the component's serialiser.</summary>
    public int Type { get => Pointer[2]; set => Pointer[2] = checked((byte)value); }

    /// <summary>The number of a buffer's elements; 0 for other components.</summary>
    public int ElementCount { get => Pointer[3]; set => Pointer[3] = checked((byte)value); }

    public bool IsBuffer => ElementCount != 0;

    public byte* Data => Pointer + HeadSize;
}
