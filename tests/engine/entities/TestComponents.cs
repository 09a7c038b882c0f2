using Engine.Entities;

namespace Engine.Tests.Entities;

public struct Velocity : IEntityComponent
{
    public float3 Value;
}

public struct Health : IEntityComponent
{
    public int Value;
}

/// <summary>A component so large that a few entities fill a chunk.</summary>
public unsafe struct Ballast : IEntityComponent
{
    public const int EntitiesInChunk = 16;

    public int Value;
    public fixed byte Rest[4000];
}

/// <summary>A component of a size that no word has.</summary>
public unsafe struct Badge : IEntityComponent
{
    public const int Length = 23;

    public fixed byte Letters[Length];
}

/// <summary>Leaves no room for anything else.</summary>
public unsafe struct Boulder : IEntityComponent
{
    public fixed byte Value[63_000];
}

public struct Marked : IEntityComponent;

[InlineCapacity(2)]
public struct Item : IEntityBufferElement
{
    public int Id;
    public short Count;
}

public record struct Look(string Mesh, int Shadow) : ISharedEntityComponent
{
    public readonly bool Equals(Look other) => Mesh == other.Mesh;

    public override readonly int GetHashCode() => Mesh.GetHashCode();
}

public sealed class Owner : IManagedEntityComponent
{
    public string Name = "";
}
