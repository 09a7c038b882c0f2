using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>What an entity has of its template: how its life is handled, and by which numbers the template is found.</summary>
public struct EntitySetting(EntityOptions options, EntityExclusion exclusion, int template, int archetype) : IEntityComponent
{
    private readonly ushort _00_options = (ushort)options;
    private readonly ushort _01_exclusion = (ushort)exclusion;
    public short Template = (short)template;
    public short Archetype = (short)archetype;

    public readonly EntityOptions Options => (EntityOptions)_00_options;

    public readonly EntityExclusion Exclusion => (EntityExclusion)_01_exclusion;

    public readonly bool HasOptions(EntityOptions options) => (Options & options) != 0;
}

public enum EntityFixedSubNodeSpawnOption { OnlySpawn, SpawnAndRestore }

public enum EntityFixedSubNodeBelongs { Null, Self, Parent, Group }

/// <summary>A child that comes with each entity of a kind.</summary>
public readonly struct EntityFixedSubNode(EntityFixedSubNodeSpawnOption option, EntityFixedSubNodeBelongs parent,
    EntityFixedSubNodeBelongs group, int count, int id)
{
    private readonly byte _00 = (byte)option;
    private readonly byte _01 = (byte)parent;
    private readonly byte _02 = (byte)group;
    private readonly byte _count = (byte)count;

    /// <summary>The child's kind.</summary>
    public readonly int Id = id;

    public EntityFixedSubNodeSpawnOption Spawn => (EntityFixedSubNodeSpawnOption)_00;
    public EntityFixedSubNodeBelongs Parent => (EntityFixedSubNodeBelongs)_01;
    public EntityFixedSubNodeBelongs Group => (EntityFixedSubNodeBelongs)_02;
    public int Count => _count;
}

/// <summary>All that is needed to make entities of one kind.</summary>
public partial struct EntityTemplate
{
    public int Index;
    public int Id;
    public int TypeId;
    public EntitySetting Setting;
    public int ArchetypeSerializerIndex;
    public EntityArchetype Archetype;
    public EntityClassify TemplateClassify;

    /// <summary>Its children, among those of all templates.</summary>
    public IndexScope Subs;

    /// <summary>The bytes of its components, which belong to it.</summary>
    public EntityTemplateBufferPtr StaticDataBuffer;
}
