using System.Runtime.InteropServices;
using Engine.Entities;

namespace Framework.World;

/// <summary>The formation of a group. In a template the same bytes say how many seats it will have and how they are given.</summary>
[StructLayout(LayoutKind.Explicit, Size = 8)]
public struct GroupFormationComponent : IEntityComponent
{
    [FieldOffset(0)] public GroupFormation Formation;
    [FieldOffset(0)] private int Capacity;
    [FieldOffset(4)] private GroupFormationOptions Options;

    public static GroupFormationComponent CreateTemplate(int capacity, GroupFormationOptions options) =>
        new() { Capacity = capacity, Options = options };

    public void Create() => Formation = new(Capacity, Options);

    public void Dispose() => Formation.Dispose();
}

/// <summary>The seat of an entity in its group's formation.</summary>
public struct GroupFormationOccupier : IEntityComponent
{
    /// <summary>-1 for none. It goes stale when others move up; <see cref="GroupFormation.Verify"/> corrects it.</summary>
    public int Index;
    public int Priority;
    public GroupFormation Group;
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
