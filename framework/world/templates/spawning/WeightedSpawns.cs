using Engine.Entities;

namespace Framework.World;

/// <summary>A number of entities that a spawner may create at once, with its weight and the sum of the weights so far.</summary>
public record struct WeightedSpawnCountElement(int Count, int Weight, int Total) : IEntityBufferElement;

/// <summary>A kind of entity that a spawner may create, with its weight and the sum of the weights so far.</summary>
public record struct WeightedSpawnEntityElement(int Id, int Weight, int Total) : IEntityBufferElement;
