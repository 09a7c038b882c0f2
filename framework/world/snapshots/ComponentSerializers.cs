using Engine.Entities;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>Reads and writes one type of component in the stored bytes of its entity.</summary>
public unsafe struct ComponentSerializer
{
    /// <summary>The number under which the component is stored.</summary>
    public int Index;
    public ComponentType Type;

    /// <summary>The size of the component, or of one element of a buffer, in bytes.</summary>
    public int TypeSize;

    /// <summary>The smallest and the largest stored size of a component, or of each element of a buffer.</summary>
    public int SmallestBody;
    public int LargestBody;

    /// <summary>
    /// The size of the entity that the component begins with, an <see cref="EntityAbbr"/> or an <see cref="Entity"/>; 0 for none.
    /// </summary>
    public int EntityBytes;

    /// <summary>Writes the component or buffer, and returns the number of bytes.</summary>
    public delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer;

    /// <summary>
    /// Reads the component, and finds the entities in it by their instance ids. <see cref="Read"/> checks the size first.
    /// </summary>
    public delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer;

    /// <summary>Reads a component, or a buffer that has its length already. Throws if the stored size doesn't fit.</summary>
    public readonly void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        if (FindFault(snap) is { } fault)
            throw new InvalidDataException(fault);
        DeSerializer(component, snap, entities);
    }

    /// <summary>Whether the component refers to somebody without an instance id, and so can't be written.</summary>
    public readonly bool HasStranger(void* component, EntityInstanceQuery instances)
    {
        if (EntityBytes == 0)
            return false;
        var entity = EntityBytes == sizeof(Entity) ? *(Entity*)component : *(EntityAbbr*)component;
        return entity.NotNull && !instances.TryGet(entity, out _);
    }

    /// <summary>The reason why a stored size doesn't fit, or null.</summary>
    public readonly string? FindFault(ComponentSnap snap)
    {
        var isBuffer = ComponentRegistry.IsBuffer(Type.TypeIndex);
        if (isBuffer != snap.IsBuffer)
            return isBuffer ? "Snapshot is not a buffer but component is" : "Snapshot is a buffer but component is not";
        var stride = LargestBody * Math.Max(snap.ElementCount, 1);
        var fits = isBuffer ? snap.BodyBytes == stride : snap.BodyBytes >= SmallestBody && snap.BodyBytes <= stride;
        return fits ? null : $"SnapBytes:{snap.BodyBytes} != stride:{stride} type is {Type}";
    }
}

/// <summary>The indexes of the serialisers that code uses directly.</summary>
public static class ComponentSerializerConstant
{
    public const int EntityParent = 0;
    public const int EntityGroup = 1;
    public const int EntityTarget = 2;
    public const int Classify = 3;
    public const int EntityLived = 4;
    public const int EntityCount = 5;
    public const int CombatTime = 6;
    public const int Translation = 7;
    public const int Rotation = 8;
    public const int Scale = 9;
    public const int Velocity = 10;
    public const int Number = 11;
    public const int Resources = 12;
    public const int CustomData = 14;
}

/// <summary>The registry of components that can be stored, by their storage numbers. Copies share the same memory.</summary>
public struct ComponentSerializerManager : IEntityComponent
{
    public int Count;
    public UnmanagedArray<ComponentSerializer> Serializers;

    /// <summary>The index of each serialiser by the type index of its component.</summary>
    public ParallelHashMap<int, int> Type2Index;

    public ComponentSerializerManager(int capacity, AllocatorKind allocator)
    {
        Serializers = new(capacity, allocator);
        Type2Index = new(capacity, allocator);
        ManuallyInitialize();
    }

    /// <summary>The index of a component's serialiser, or -1 if the component can't be stored.</summary>
    public readonly int GetSerializerIndex<T>() => GetSerializerIndex(ComponentType.ReadWrite<T>());

    public readonly int GetSerializerIndex(ComponentType type) => Type2Index.TryGetValue(type.TypeIndex, out var index) ? index : -1;

    public readonly ComponentSerializer GetSerializerByIndex(int index) => (uint)index < (uint)Count
        ? Serializers.Get(index)
        : throw new IndexOutOfRangeException($"{index} out of {Count}");

    public void AddSerializer<T>() where T : IComponentSerializerProvider, new()
    {
        var provider = new T();
        AddSerializer(provider.Type, provider.CreateSerializer());
    }

    public void AddSerializer(ComponentType type, ComponentSerializer serializer)
    {
        if (Type2Index.ContainsKey(type.TypeIndex))
        {
            Log.Error($"{type} serializer has been added");
            return;
        }
        serializer.Index = Count;
        unsafe { *Serializers[Count] = serializer; }
        Type2Index.Add(type.TypeIndex, Count);
        Count++;
    }

    public void Dispose()
    {
        Serializers.Dispose();
        Type2Index.Dispose();
    }

    /// <summary>
    /// Registers all serialisers. Saves identify components by their index here, so new ones must be added at the end and none may be
    /// removed.
    /// </summary>
    private void ManuallyInitialize()
    {
        _InitFixed();
        AddSerializer<TileOccupierSer>();
        AddSerializer<OutputEntitySer>();
        AddSerializer<MainPlayerComponentSer>();
        AddSerializer<AccessoryAttachmentSer>();
        AddSerializer<GroupFormationOccupierSer>();
        AddSerializer<VertexPathRefComponentSer>();
        AddSerializer<BuildElementSerializer>();
        AddSerializer<CollisionEventSerializerProvider>();
        AddSerializer<InitElementSerializer>();
        AddSerializer<WarehouseEntitySerializerProvider>();
        AddSerializer<ConstructionSer>();
        AddSerializer<ConstructionTimerSerializerProvider>();
        AddSerializer<CityTimerSer>();
        AddSerializer<TechnologyTreeEntitySer>();
        AddSerializer<RobotEntitySer>();
        AddSerializer<OccupyWorkEntitySer>();
        AddSerializer<EntityTimeDataSer>();
        AddSerializer<EntityBlackboardSer>();
        AddSerializer<EntityNumberGainsSer>();
        AddSerializer<AccessoryNumberModiferSer>();
        AddSerializer<HitModiferSer>();
        AddSerializer<HurtModiferSer>();
    }

    /// <summary>Registers the serialisers of <see cref="ComponentSerializerConstant"/>.</summary>
    private void _InitFixed()
    {
        AddSerializer<EntityParentSer>();
        AddSerializer<EntityGroupSer>();
        AddSerializer<EntityTargetSer>();
        AddSerializer<EntityClassifySerializerProvider>();
        AddSerializer<EntityLivedSer>();
        AddSerializer<CountSer>();
        AddSerializer<CombatTimerSer>();
        AddSerializer<TranslationSer>();
        AddSerializer<RotationSer>();
        AddSerializer<ScaleSer>();
        AddSerializer<VelocitySer>();
        AddSerializer<NumberSer>();
        AddSerializer<EntityResourcesSer>();
        AddSerializer<EntityLevelSer>();
        AddSerializer<CustomDataSer>();
    }
}

/// <summary>The registry of serialisers for code that writes entities without a world.</summary>
public sealed class SharedComponentSerializerManager
{
    private const int Capacity = 64;

    private static SharedComponentSerializerManager? _instance;

    public ComponentSerializerManager Value = new(Capacity, AllocatorKind.Persistent);

    public static ComponentSerializerManager Instance => (_instance ??= new()).Value;

    public static void Dispose()
    {
        _instance?.Value.Dispose();
        _instance = null;
    }
}
