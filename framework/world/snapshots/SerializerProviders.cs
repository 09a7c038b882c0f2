/*
 * Turns live components into the bytes of a snapshot and back. A provider holds no data: it names
 * the accepted sizes and two static functions, which CreateSerializer packs into a
 * ComponentSerializer. The writing function fills the body from the component and returns its
 * length; the reading function works on a component that may already hold values, and several keep
 * part of them, so what the template sets must be there first. References to entities become
 * instance ids on writing, and Find turns them back on reading, so the map must already know the
 * entities referred to. The short classes at the end bind component types to these strategies.
 */
using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>Creates the serialiser for a type of component.</summary>
public interface IComponentSerializerProvider
{
    /// <summary>
    /// EntitySnapWriter.WriteLiving looks up the component in a chunk by the index of this type,
    /// and treats it as a buffer if the registry says so.
    /// </summary>
    ComponentType Type { get; }

    ComponentSerializer CreateSerializer();
}

/// <summary>The base of all providers. It combines two static functions and the accepted sizes into a serialiser.</summary>
public abstract unsafe class AbstractComponentSerializerProvider<T> : IComponentSerializerProvider where T : unmanaged
{
    public ComponentType Type => ComponentType.ReadWrite<T>();

    /// <summary>The stored size of a component, or of an element of a buffer.</summary>
    protected virtual int BodyBytes => sizeof(T);

    /// <summary>The smallest accepted size. Shorter bodies leave the end of the component unchanged.</summary>
    protected virtual int SmallestBody => BodyBytes;

    /// <inheritdoc cref="ComponentSerializer.EntityBytes"/>
    protected virtual int EntityBytes => 0;

    /// <summary>
    /// Takes the component, or the first element of a buffer, writes to the snap's Data and returns
    /// the number of bytes written. EntitySnapWriter reserves only sizeof(T) for each element
    /// beforehand, so a function must not write more than that. Its Write and WriteBuffer methods
    /// pass a default query.
    /// </summary>
    protected abstract delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer { get; }

    /// <summary>
    /// Takes the component to fill, the stored body and the map from instance ids to entities. What
    /// the function does not assign keeps its present value, which is how values from the template
    /// survive.
    /// </summary>
    protected abstract delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer { get; }

    /// <summary>
    /// TypeSize is the size in memory and LargestBody the stored one. They differ where a provider
    /// overrides BodyBytes: a component of 24 bytes that stores only its first 8 gets 24 and 8.
    /// </summary>
    public ComponentSerializer CreateSerializer() => new()
    {
        Type = Type,
        TypeSize = sizeof(T),
        SmallestBody = SmallestBody,
        LargestBody = BodyBytes,
        EntityBytes = EntityBytes,
        Serializer = Serializer,
        DeSerializer = DeSerializer,
    };

    /// <summary>The entity with this instance id, or none for 0.</summary>
    protected static Entity Find(ParallelHashMap<int, Entity> entities, int instance)
    {
        // 0 can stand for no entity because EntitySnapWriter.Spawn refuses it as an instance id.
        if (instance == 0)
            return Entity.Null;
        // An unknown id stops the reading instead of leaving a silent null, so entities must be
        // entered in the map before components that refer to them are read.
        return entities.TryGetValue(instance, out var entity)
            ? entity
            : throw new InvalidDataException($"Can't find entity by instance {instance}");
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that the caller's own throw statement ends
    /// its branch. It is generic because callers hold either an Entity or an EntityAbbr.
    /// </summary>
    protected static Exception WithoutInstance<TEntity>(TEntity entity) =>
        new InvalidOperationException($"Can't find {entity}'s InstanceId");
}

/// <summary>Stores a component byte by byte.</summary>
public unsafe class ComponentSerializerProvider<T> : AbstractComponentSerializerProvider<T> where T : unmanaged
{
    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        *(T*)snap.Data = *(T*)component;
        return sizeof(T);
    }

    /// <summary>
    /// Reads a full T from the body. This relies on SmallestBody being equal to sizeof(T) here; a
    /// provider that accepts shorter bodies must copy by BodyBytes instead, as
    /// EntityAbbrSerializerProvider does.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        *(T*)component = *(T*)snap.Data;
}

/// <summary>Stores the first 8 bytes of a component.</summary>
public unsafe class ComponentSerializerProvider8<T> : AbstractComponentSerializerProvider<T> where T : unmanaged
{
    /// <summary>
    /// T must have at least 8 bytes, since both functions access a whole long. Anything behind them
    /// is neither stored nor changed on reading.
    /// </summary>
    protected override int BodyBytes => sizeof(long);

    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        *(long*)snap.Data = *(long*)component;
        return sizeof(long);
    }

    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        *(long*)component = *(long*)snap.Data;
}

/// <summary>Stores a component that consists of integers. Reading skips negative ones.</summary>
public unsafe class IntsSerializerProviderIgnoreNegativeValue<T> : ComponentSerializerProvider<T> where T : unmanaged
{
    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        // Goes through the component as an array of 4-byte integers. With 1, 2, 3 in the component
        // and 5, -1, 0 in the body, the result is 5, 2, 0: zero counts as a value, and only
        // negative numbers keep the old one.
        for (var i = 0; i < sizeof(T) / sizeof(int); i++)
        {
            if (((int*)snap.Data)[i] >= 0)
                ((int*)component)[i] = ((int*)snap.Data)[i];
        }
    }
}

/// <summary>Stores a buffer byte by byte. An empty one is skipped.</summary>
public unsafe class BufferSerializerProvider<T> : AbstractComponentSerializerProvider<T> where T : unmanaged, IEntityBufferElement
{
    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        // The element count must be set in the snap before this call, as it alone decides the
        // length: 3 elements of 16 bytes give 48, and none gives 0.
        var bytes = snap.ElementCount * sizeof(T);
        NativeMemory.Copy(component, snap.Data, bytes);
        return bytes;
    }

    /// <summary>
    /// Here the component is the first element, not the buffer's header, and there must be room for
    /// the whole body behind it. The length of the buffer is not set here.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        NativeMemory.Copy(snap.Data, component, snap.BodyBytes);
}

/// <summary>
/// Stores a component that begins with an <see cref="EntityAbbr"/>, which is converted to an <see cref="EntitySerialized"/>.
/// </summary>
public unsafe class EntityAbbrSerializerProvider<T> : AbstractComponentSerializerProvider<T> where T : unmanaged
{
    /// <summary>
    /// Accepts a body that holds nothing but the reference, such as EntitySnapWriter.Spawn appends
    /// for a parent or a group. The other fields then keep their values.
    /// </summary>
    protected override int SmallestBody => sizeof(EntityAbbr);

    protected override int EntityBytes => sizeof(EntityAbbr);

    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    protected static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        var entity = *(EntityAbbr*)component;
        // A null entity has no instance id either, but is valid. Only a real entity without an id
        // is an error, because the reference could not be restored.
        if (!instances.TryGet(entity, out var instance) && entity.NotNull)
            throw WithoutInstance(entity);
        *(T*)snap.Data = *(T*)component;
        *(EntitySerialized*)snap.Data = instance;
        return sizeof(T);
    }

    /// <summary>
    /// Accepts both forms of a reference: an instance id is looked up in the map, and an entity
    /// stored directly is taken as it is.
    /// </summary>
    protected static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        var stored = *(EntitySerialized*)snap.Data;
        var entity = stored.IsInstanceId ? Find(entities, stored.InstanceId) : stored.Entity;
        // Copies only as many bytes as the body has, then puts the entity over the start. In the
        // opposite order, the copy would overwrite the found entity with its stored form.
        NativeMemory.Copy(snap.Data, component, snap.BodyBytes);
        *(EntityAbbr*)component = entity;
    }
}

/// <summary>Stores a component that is an <see cref="Entity"/> as its instance id.</summary>
public unsafe class EntitySerializerProvider<T> : AbstractComponentSerializerProvider<T> where T : unmanaged
{
    /// <summary>
    /// The body is just the 4-byte instance id. Fields that T may have behind the entity are not
    /// stored, and reading leaves them alone.
    /// </summary>
    protected override int BodyBytes => sizeof(int);

    /// <summary>
    /// The size of the reference in the live component, as opposed to the id in the body.
    /// </summary>
    protected override int EntityBytes => sizeof(Entity);

    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        var entity = *(Entity*)component;
        if (!instances.TryGet(entity, out var instance) && entity != Entity.Null)
            throw WithoutInstance(entity);
        *(int*)snap.Data = instance;
        return sizeof(int);
    }

    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        *(Entity*)component = Find(entities, *(int*)snap.Data);
}

/// <summary>Stores an entity's classification. Reading replaces the camp and keeps what the template has set.</summary>
public unsafe class EntityClassifySerializerProvider : ComponentSerializerProvider<EntityClassify>
{
    /// <summary>
    /// Clears the highest 4 bits, which hold the camp, and keeps the lower 28.
    /// </summary>
    private const uint WithoutCamp = 0x0FFFFFFF;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    /// <summary>
    /// The camp comes from the body alone, while the lower bits of both sides are united. With
    /// 0x10000005 in the component and 0x20000003 in the body, the result is 0x20000007. A lower
    /// bit that the template has set can therefore not be cleared by a save.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        *(uint*)component = (*(uint*)component & WithoutCamp) | *(uint*)snap.Data;
}

/// <summary>Stores the remaining time of a construction. Its length comes from the template.</summary>
public unsafe class ConstructionTimerSerializerProvider : ComponentSerializerProvider<ConstructionTimer>
{
    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    /// <summary>
    /// The inherited Write stores the whole component, but only Timer is taken back, so a changed
    /// length in the template also applies to older saves.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        ((ConstructionTimer*)component)->Timer = ((ConstructionTimer*)snap.Data)->Timer;
}

/// <summary>Stores the amount in a store. The item and the capacity come from the template.</summary>
public unsafe class WarehouseEntitySerializerProvider : ComponentSerializerProvider<WarehouseEntity>
{
    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities) =>
        ((WarehouseEntity*)component)->CurrentStorage = ((WarehouseEntity*)snap.Data)->CurrentStorage;
}

/// <summary>Stores the contacts with entities that have an instance id. Others are dropped.</summary>
public unsafe class CollisionEventSerializerProvider : AbstractComponentSerializerProvider<CollisionEvent>
{
    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        // The span takes the number of contacts before the count is reset, since the loop below
        // uses the same count as its index for writing.
        var events = new ReadOnlySpan<CollisionEvent>(component, snap.ElementCount);
        var stored = (Stored*)snap.Data;
        snap.ElementCount = 0;
        foreach (var contact in events)
        {
            // Kept contacts move up without gaps. If the second of three has no instance id, the
            // count ends at 2 and the body has 24 bytes.
            if (instances.TryGet(contact.To, out var instance))
                stored[snap.ElementCount++] = new(contact.Enter, contact.Exit, instance);
        }
        return snap.ElementCount * sizeof(Stored);
    }

    /// <summary>
    /// Expands each stored contact, with its id turned back into an entity, so the component needs
    /// room for ElementCount full events. An id that is missing in the map throws.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        for (var i = 0; i < snap.ElementCount; i++)
        {
            var (enter, exit, instance) = ((Stored*)snap.Data)[i];
            ((CollisionEvent*)component)[i] = new() { Enter = enter, Exit = exit, To = Find(entities, instance) };
        }
    }

    /// <summary>
    /// The stored form of a contact: three integers, 12 bytes. Their order and size are the format
    /// of the body, so a change here makes existing bodies unreadable.
    /// </summary>
    private readonly record struct Stored(int Enter, int Exit, int Instance);
}

/// <summary>
/// Stores the data of attachments without their functions, whose addresses change with every start. A save must not decide which code is
/// run, so the functions come from the template.
/// </summary>
public unsafe class AccessoryAttachmentSer : BufferSerializerProvider<AccessoryAttachment>
{
    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &Write;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &Read;

    private static int Write(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        var stored = (AccessoryAttachment*)snap.Data;
        for (var i = 0; i < snap.ElementCount; i++)
        {
            // The element is copied first and its three functions are cleared in the copy only;
            // the living attachment keeps its own.
            stored[i] = ((AccessoryAttachment*)component)[i];
            stored[i].OnReset = stored[i].OnAttach = stored[i].OnDetach = null;
        }
        return snap.ElementCount * sizeof(AccessoryAttachment);
    }

    /// <summary>
    /// Pairs stored and present elements by position. The buffer must already hold the template's
    /// attachments, because their functions and the check of IsShown are read from it.
    /// </summary>
    private static void Read(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        for (var i = 0; i < snap.ElementCount; i++)
        {
            var attachment = (AccessoryAttachment*)component + i;
            // Saved before the element is overwritten, as the stored one brings only null
            // functions.
            var ofKind = *attachment;
            var stored = (AccessoryAttachment*)snap.Data + i;
            if (attachment->Read<AccessoryPresentationAttachment>()->IsShown)
            {
                // Steps get new numbers in every map.
                attachment->Instance = stored->Instance;
                // The rest of a shown attachment, including its functions, stays as the template
                // has made it.
                continue;
            }
            *attachment = *stored;
            attachment->OnReset = ofKind.OnReset;
            // OnAttach and OnDetach are never left null, whereas OnReset is taken over even if it
            // is null.
            attachment->OnAttach = ofKind.OnAttach == null ? &DoNothing : ofKind.OnAttach;
            attachment->OnDetach = ofKind.OnDetach == null ? &DoNothing : ofKind.OnDetach;
        }
    }

    /// <summary>Replaces the functions of an attachment that the template no longer has.</summary>
    private static void DoNothing(AccessoryAttachment* attachment, EntityNode* accessory, EntityNode* parent, EntityAccessor* accessor) { }
}

/// <summary>Stores an entity's progress on its path, without the address of the path.</summary>
public unsafe class VertexPathRefComponentSer : EntityAbbrSerializerProvider<VertexPathRefComponent>
{
    protected override delegate*<void*, ComponentSnap, EntityInstanceQuery, int> Serializer => &WriteWithoutPath;

    protected override delegate*<void*, ComponentSnap, ParallelHashMap<int, Entity>, void> DeSerializer => &ReadWithoutPath;

    private static int WriteWithoutPath(void* component, ComponentSnap snap, EntityInstanceQuery instances)
    {
        // Must come first, since it copies the whole component, path included. The length stays
        // the same because the cleared parts remain in the body as zeros.
        var bytes = Write(component, snap, instances);
        var stored = (VertexPathRefComponent*)snap.Data;
        // Clears everything from the start of Ref up to Iterator, so Ref must lie before Iterator
        // and after the leading entity. A field placed between the two would be lost in saves.
        Clear(&stored->Ref, &stored->Iterator);
        // Clears from the end of Remain to the end of the component, which requires Remain to be
        // the last field. If it ended at byte 36 of 40, bytes 36 to 39 would become zero.
        Clear(&stored->Remain + 1, stored + 1);
        return bytes;

        // Assigning default would leave what lies between the fields, and behind them: saves would hold stray memory.
        static void Clear(void* from, void* to) => new Span<byte>(from, (int)((byte*)to - (byte*)from)).Clear();
    }

    private static void ReadWithoutPath(void* component, ComponentSnap snap, ParallelHashMap<int, Entity> entities)
    {
        // Copies the body over the component, Ref included, so the vertices can only be reset
        // afterwards. This also covers a short body, which leaves the old Ref in place.
        Read(component, snap, entities);
        ((VertexPathRefComponent*)component)->Ref.Vertices = default;
    }
}

/// <summary>
/// These components must begin with an EntityAbbr, since the base class converts their first bytes
/// without checking the type. The fields behind it are stored as they are.
/// </summary>
public class EntityParentSer : EntityAbbrSerializerProvider<EntityParent>;
public class EntityGroupSer : EntityAbbrSerializerProvider<EntityGroup>;
public class EntityTargetSer : EntityAbbrSerializerProvider<EntityTarget>;
public class TileOccupierSer : EntityAbbrSerializerProvider<TileOccupier>;

/// <summary>
/// These components must begin with an Entity, and nothing else in them is saved.
/// </summary>
public class MainPlayerComponentSer : EntitySerializerProvider<MainPlayerComponent>;
public class OccupyWorkEntitySer : EntitySerializerProvider<OccupyWorkEntity>;

/// <summary>
/// The bytes of these components are stored unconverted, so a field added to one of them that holds
/// an entity or an address would not be translated on reading. Such a component needs another base
/// class.
/// </summary>
public class EntityLivedSer : ComponentSerializerProvider<EntityLived>;
public class CountSer : ComponentSerializerProvider<EntityCount>;
public class CombatTimerSer : ComponentSerializerProvider<CombatTime>;
public class TranslationSer : ComponentSerializerProvider<Translation>;
public class RotationSer : ComponentSerializerProvider<Rotation>;
public class ScaleSer : ComponentSerializerProvider<Scale>;
public class VelocitySer : ComponentSerializerProvider<Velocity>;
public class NumberSer : ComponentSerializerProvider<EntityNumber>;

public class EntityNumberGainsSer : ComponentSerializerProvider<EntityNumberGains>;
public class EntityResourcesSer : ComponentSerializerProvider<EntityResources>;
public class EntityLevelSer : ComponentSerializerProvider<EntityLevel>;
public class ConstructionSer : ComponentSerializerProvider<ConstructionState>;
public class CityTimerSer : ComponentSerializerProvider<CityTimer>;
public class TechnologyTreeEntitySer : ComponentSerializerProvider<TechnologyTreeEntity>;
public class RobotEntitySer : ComponentSerializerProvider<RobotEntity>;
public class EntityBlackboardSer : ComponentSerializerProvider<EntityBlackboard>;
/// <summary>
/// A field beyond the first 8 bytes of this component would not be saved.
/// </summary>
public class GroupFormationOccupierSer : ComponentSerializerProvider8<GroupFormationOccupier>;
public class EntityTimeDataSer : IntsSerializerProviderIgnoreNegativeValue<EntityTimeData>;

/// <summary>
/// Elements of these buffers are copied unconverted as well. One that gains a function pointer or
/// an entity needs its own pair of functions, as AccessoryAttachmentSer and
/// CollisionEventSerializerProvider have.
/// </summary>
public class AccessoryNumberModiferSer : BufferSerializerProvider<AccessoryNumberModifer>;
public class HitModiferSer : BufferSerializerProvider<HitModifer>;
public class HurtModiferSer : BufferSerializerProvider<HurtModifer>;
public class CustomDataSer : BufferSerializerProvider<EntityCustomData>;
public class OutputEntitySer : BufferSerializerProvider<WeightedSpawnEntityElement>;
public class BuildElementSerializer : BufferSerializerProvider<BuildElement>;
public class InitElementSerializer : BufferSerializerProvider<InitElement>;
