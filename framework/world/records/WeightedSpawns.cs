using Engine.Entities;

namespace Framework.World;

/// <summary>A number of entities that may be spawned at once, its weight, and the sum of the weights up to here.</summary>
public record struct WeightedSpawnCountElement(int Count, int Weight, int Total) : IEntityBufferElement;

/// <summary>A kind of entity that may be spawned, its weight, and the sum of the weights up to here.</summary>
public record struct WeightedSpawnEntityElement(int Id, int Weight, int Total) : IEntityBufferElement;
