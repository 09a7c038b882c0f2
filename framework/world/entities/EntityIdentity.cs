using Engine.Entities;

namespace Framework.World;

/// <summary>An entity's own number, which it keeps from one world to the next; 0 for none.</summary>
public record struct EntityInstanceId(int Value) : IEntityComponent;

/// <summary>The id of an entity's config.</summary>
public record struct EntityId(int Value) : IEntityComponent;

/// <summary>The number by which content groups entity configs.</summary>
public record struct EntityTypeId(int Value) : IEntityComponent;

/// <summary>How many equal things an entity stands for, such as coins.</summary>
public record struct EntityCount(int Value) : IEntityComponent;

public record struct EntityLevel(int Value) : IEntityComponent;

public record struct EntityParent(EntityAbbr Value) : IEntityComponent;

public record struct EntityGroup(EntityAbbr Value) : IEntityComponent;

/// <summary>The entity that another one aims at or follows.</summary>
public record struct EntityTarget(EntityAbbr Value) : IEntityComponent;

/// <summary>A number that skills store on an entity, for themselves or for others.</summary>
[InlineCapacity(32)]
public record struct EntityCustomData(int Value) : IEntityBufferElement;
