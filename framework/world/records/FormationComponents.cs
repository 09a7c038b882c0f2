using System.Runtime.InteropServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>
/// The formation of a group. In a template, and until it has been made, the same bytes say how many seats it will have and how they are
/// given.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = 8)]
public struct GroupFormationComponent : IEntityComponent
{
    public const int MaxCapacity = 100;
    private const GroupFormationOptions All = GroupFormationOptions.KeepNullSeat | GroupFormationOptions.Ordered;

    [FieldOffset(0)] private GroupFormation _formation;
    [FieldOffset(0)] private int Capacity;
    [FieldOffset(4)] private GroupFormationOptions Options;

    /// <summary>Null until it has been made, which never happens in a world without the system for it.</summary>
    public readonly GroupFormation Formation => IsTemplate ? default : _formation;

    /// <summary>No formation lies at an address that reads as one.</summary>
    private readonly bool IsTemplate => (uint)Capacity <= MaxCapacity && (Options & ~All) == 0;

    public static GroupFormationComponent CreateTemplate(int capacity, GroupFormationOptions options)
    {
        if (capacity is < 0 or > MaxCapacity)
            throw new ArgumentOutOfRangeException(nameof(capacity), $"A formation has from 0 to {MaxCapacity} seats, not {capacity}.");
        return new() { Capacity = capacity, Options = options & All };
    }

    public void Create()
    {
        if (IsTemplate)
            _formation = new(Capacity, Options);
    }

    /// <summary>What remains is no formation.</summary>
    public void Dispose()
    {
        if (!IsTemplate)
            _formation.Dispose();
        this = default;
    }
}

/// <summary>The seat of an entity in its group's formation.</summary>
public struct GroupFormationOccupier : IEntityComponent
{
    /// <summary>-1 for none. It goes stale when others move up; <see cref="GroupFormation.Verify"/> corrects it.</summary>
    public int Index;
    public int Priority;
    public GroupFormation Group;

    public void Leave()
    {
        Index = -1;
        Group = default;
    }
}

/// <summary>How an entity gets to its seat.</summary>
public enum FollowType
{
    NaturalFollow,
    /// <summary>The same as the first.</summary>
    Predict,
    Instant,
}

public record struct GroupFormationFollower(FollowType Type) : IEntityComponent;

/// <summary>What a formation's place is measured from.</summary>
public enum FormationCoordinate { World, Local }

/// <summary>Where the seats of a group are.</summary>
public struct CommonFormation : IEntityComponent
{
    public FormationCoordinate Coordinate;

    /// <summary>In the world, or from the group's place without turning with it.</summary>
    public float3 Position;
    public Quaternion Rotation;
}

/// <summary>A seat's place within the formation.</summary>
public record struct CommonFormationSeat(float3 Offset, Quaternion Rotated) : IEntityBufferElement;
