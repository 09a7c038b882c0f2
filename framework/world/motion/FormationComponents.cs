using System.Runtime.InteropServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>
/// The formation of a group. In templates, and until the formation is created, the same bytes hold its capacity and options.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = 8)]
public struct GroupFormationComponent : IEntityComponent
{
    public const int MaxCapacity = 100;
    private const GroupFormationOptions All = GroupFormationOptions.KeepNullSeat | GroupFormationOptions.Ordered;

    [FieldOffset(0)] private GroupFormation _formation;
    [FieldOffset(0)] private int Capacity;
    [FieldOffset(4)] private GroupFormationOptions Options;

    /// <summary>The formation; null until it is created, which needs the formation system.</summary>
    public readonly GroupFormation Formation => IsTemplate ? default : _formation;

    /// <summary>Whether the component holds only settings. The address of a formation never looks like settings.</summary>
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

    /// <summary>Disposes the formation. Afterwards the component is an empty template.</summary>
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
    /// <summary>
    /// The index of the seat; -1 for none. It may be outdated when others have moved up. <see cref="GroupFormation.Verify"/> corrects it.
    /// </summary>
    public int Index;
    public int Priority;
    public GroupFormation Group;

    public void Leave()
    {
        Index = -1;
        Group = default;
    }
}

/// <summary>How an entity moves to its seat.</summary>
public enum FollowType
{
    NaturalFollow,
    /// <summary>The same as <see cref="NaturalFollow"/>.</summary>
    Predict,
    Instant,
}

public record struct GroupFormationFollower(FollowType Type) : IEntityComponent;

/// <summary>What the position of a formation is relative to.</summary>
public enum FormationCoordinate { World, Local }

/// <summary>The positions of a group's seats.</summary>
public struct CommonFormation : IEntityComponent
{
    public FormationCoordinate Coordinate;

    /// <summary>A position in the world, or an offset from the group that ignores its rotation.</summary>
    public float3 Position;
    public Quaternion Rotation;
}

/// <summary>The position and rotation of a seat within the formation.</summary>
public record struct CommonFormationSeat(float3 Offset, Quaternion Rotated) : IEntityBufferElement;
