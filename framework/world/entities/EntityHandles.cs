using Engine.Entities;

namespace Framework.World;

/// <summary>
/// A reference to an entity in half the size: its index below 1,048,576 and the low 12 bits of its version. It becomes invalid when the
/// entity is destroyed. The default is no entity.
/// </summary>
public readonly unsafe record struct EntityAbbr
{
    private const int IndexBits = 20;
    private const uint _indexMask = (1 << IndexBits) - 1;
    private const uint _versionMask = 0xFFF;

    private readonly uint _value;

    public EntityAbbr(uint value) => _value = value;

    /// <summary>Creates a reference. The index must be below 1,048,576.</summary>
    public EntityAbbr(int index, int version) => _value = (uint)index | ((uint)version << IndexBits);

    public EntityAbbr(Entity entity) : this(entity.Index, entity.Version & (int)_versionMask) { }

    public static EntityAbbr Null => default;

    public uint Value => _value;

    public int Index => (int)(_value & _indexMask);

    public int Version => (int)(_value >> IndexBits);

    public bool IsNull => _value == 0;

    public bool NotNull => _value != 0;

    public static implicit operator EntityAbbr(Entity entity) => new(entity);

    public static unsafe implicit operator EntityAbbr(EntityNode* node) => node == null ? default : new(node->Entity);

    public override string ToString() => $"EntityAbbr({Index},{Version})";

    /// <summary>
    /// The node of this entity, found from any other node of the same world; null for no entity. If the entity was destroyed, the result
    /// is null with <paramref name="safety"/>, and an exception without.
    /// </summary>
    public EntityNode* By(EntityNode* relative, bool safety)
    {
        if (relative == null || IsNull)
            return null;
        var node = relative + (Index - relative->Entity.Index);
        if (this == node->Entity)
            return node;
        return safety ? null : throw new Exception($"{this} doesn't match Node {node->Entity}");
    }
}

/// <summary>
/// A reference to an entity that can be stored. It holds the handle while the entity lives, or else its instance id, which stays the same
/// from one world to the next.
/// </summary>
public readonly record struct EntitySerialized
{
    private const uint DIST_BIT = 0x80000000;
    private const uint DIST_INV = 0x7FFFFFFF;

    private readonly uint _value;

    public EntitySerialized(int instanceId) => _value = instanceId == 0 ? 0 : (uint)instanceId | DIST_BIT;

    /// <summary>Stores a handle. Versions never use the bit that marks instance ids.</summary>
    public EntitySerialized(EntityAbbr entity) => _value = entity.Value & DIST_INV;

    public unsafe EntitySerialized(EntityNode* node) : this((EntityAbbr)node) { }

    public static EntitySerialized Null => default;

    public bool IsNull => _value == 0;

    public bool IsEntity => (int)_value > 0;

    public bool IsInstanceId => (_value & DIST_BIT) != 0;

    public int InstanceId => (int)(_value & DIST_INV);

    /// <summary>The handle, which is valid only if <see cref="IsEntity"/> is true.</summary>
    public EntityAbbr Entity => new(_value);

    public static implicit operator EntitySerialized(int instanceId) => new(instanceId);

    public static implicit operator EntitySerialized(EntityAbbr entity) => new(entity);

    public static implicit operator EntitySerialized(Entity entity) => new((EntityAbbr)entity);

    public static unsafe implicit operator EntitySerialized(EntityNode* node) => new(node);

    public static implicit operator EntityAbbr(EntitySerialized entity) => entity.Entity;

    public override string ToString() => IsEntity ? Entity.ToString() : _value.ToString();
}

/// <summary>The place of an entity's components: the number of its chunk in the accessor's table, and its row in the chunk.</summary>
public readonly record struct AccessorIndex(ushort Chunk, ushort Index)
{
    public static AccessorIndex Null => new(ushort.MaxValue, ushort.MaxValue);

    public bool IsNull => Chunk == ushort.MaxValue;

    public static unsafe implicit operator AccessorIndex(EntityNode* node) => node->Accessor;

    public override string ToString() => $"AccessorIndex({Chunk},[{Index})";
}
