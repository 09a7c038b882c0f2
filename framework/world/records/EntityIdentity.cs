using Engine.Entities;

namespace Framework.World;

/// <summary>The number of an entity that it keeps from one world to the next; 0 for none.</summary>
public record struct EntityInstanceId(int Value) : IEntityComponent;

/// <summary>The kind of an entity: the id of its config.</summary>
public record struct EntityId(int Value) : IEntityComponent;

/// <summary>The number by which content groups kinds of entities.</summary>
public record struct EntityTypeId(int Value) : IEntityComponent;

/// <summary>How many equal things an entity stands for.</summary>
public record struct EntityCount(int Value) : IEntityComponent;

public record struct EntityLevel(int Value) : IEntityComponent;

public record struct EntityParent(EntityAbbr Value) : IEntityComponent;

public record struct EntityGroup(EntityAbbr Value) : IEntityComponent;

/// <summary>Whom an entity aims at or follows.</summary>
public record struct EntityTarget(EntityAbbr Value) : IEntityComponent;

/// <summary>A number that skills leave with an entity, for themselves or for others.</summary>
[InlineCapacity(32)]
public record struct EntityCustomData(int Value) : IEntityBufferElement;
