using Engine.Entities;
using Engine.Memory;
using Framework.Assets;

namespace Framework.World;

/// <summary>The settings that an entity has from its template, and the indexes by which the template is found.</summary>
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

/// <summary>A child that is created with each entity of a template.</summary>
public readonly struct EntityFixedSubNode(EntityFixedSubNodeSpawnOption option, EntityFixedSubNodeBelongs parent,
    EntityFixedSubNodeBelongs group, int count, int id)
{
    private readonly byte _00 = (byte)option;
    private readonly byte _01 = (byte)parent;
    private readonly byte _02 = (byte)group;
    private readonly byte _count = (byte)count;

    /// <summary>The id of the child's config.</summary>
    public readonly int Id = id;

    public EntityFixedSubNodeSpawnOption Spawn => (EntityFixedSubNodeSpawnOption)_00;
    public EntityFixedSubNodeBelongs Parent => (EntityFixedSubNodeBelongs)_01;
    public EntityFixedSubNodeBelongs Group => (EntityFixedSubNodeBelongs)_02;
    public int Count => _count;
}

/// <summary>All that is needed to create entities from one config.</summary>
public unsafe struct EntityTemplate
{
    public int Index;
    public int Id;
    public int TypeId;
    public EntitySetting Setting;
    public int ArchetypeSerializerIndex;
    public EntityArchetype Archetype;
    public EntityClassify TemplateClassify;

    /// <summary>The template's children, as a range in the list of all templates' children.</summary>
    public IndexScope Subs;

    /// <summary>The bytes of the components, which the template owns.</summary>
    public EntityTemplateBufferPtr StaticDataBuffer;

    /// <summary>Frees the initial values, and lets the kind's wrappers release their resources.</summary>
    public void Destroy()
    {
        NativeMemory.Free(StaticDataBuffer.Value, AllocatorKind.Persistent);
        StaticDataBuffer = default;
        // The content may be unloaded before the world.
        foreach (var wrapper in ConfigsManager.Instance?.Read<EntityData>(Id)?.components ?? [])
        {
            if (wrapper is { Enabled: true })
                wrapper.DestroyTemplate(default);
        }
    }
}
