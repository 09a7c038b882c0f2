using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>A body in its place.</summary>
public struct CollisionNode
{
    public EntityAbbr Entity;
    public EntityClassify Classify;
    public CollisionBody Body;
    public Velocity Velocity;
}

/// <summary>
/// All bodies of a world in this frame, and lists of those with some feature, by their places. Each list has a version that grows when a
/// body of it moves. Copies are the same collection.
/// </summary>
public unsafe struct CollisionCollection : IEntityComponent
{
    public const int IndicesNum = 6;
    public const int VersionsByte = IndicesNum * sizeof(int);
    public const int HistoryByte = IndicesNum * sizeof(int);

    public UnmanagedBuffer<CollisionNode> Bodies;
    public UnmanagedBuffer<ushort> ReflectionIndices;
    public UnmanagedBuffer<ushort> ObstacleIndices;
    public UnmanagedBuffer<ushort> VisibleIndices;
    public UnmanagedBuffer<ushort> SelectableIndices;
    public UnmanagedBuffer<ushort> StaticIndices;
    public UnmanagedBuffer<ushort> Detectable;

    /// <summary>What the places of each list added up to when they were last looked at.</summary>
    public int* History;
    public int* Versions;

    /// <summary>Any number of the bodies may have any feature, so every list has room for all.</summary>
    public CollisionCollection(int capacity)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(capacity, ushort.MaxValue + 1);
        Bodies = new(capacity, AllocatorKind.Persistent);
        ReflectionIndices = new(capacity, AllocatorKind.Persistent);
        ObstacleIndices = new(capacity, AllocatorKind.Persistent);
        VisibleIndices = new(capacity, AllocatorKind.Persistent);
        SelectableIndices = new(capacity, AllocatorKind.Persistent);
        StaticIndices = new(capacity, AllocatorKind.Persistent);
        Detectable = new(capacity, AllocatorKind.Persistent);
        History = (int*)NativeMemory.AllocateZeroed(HistoryByte, sizeof(int), AllocatorKind.Persistent);
        Versions = (int*)NativeMemory.AllocateZeroed(VersionsByte, sizeof(int), AllocatorKind.Persistent);
    }

    /// <summary>The lists by number.</summary>
    public readonly UnmanagedBuffer<ushort> this[int index] => index switch
    {
        IndicesBufferIndex.Reflection => ReflectionIndices,
        IndicesBufferIndex.Obstacle => ObstacleIndices,
        IndicesBufferIndex.Visible => VisibleIndices,
        IndicesBufferIndex.Selectable => SelectableIndices,
        IndicesBufferIndex.Static => StaticIndices,
        IndicesNum - 1 => Detectable,
        _ => throw new IndexOutOfRangeException(),
    };

    /// <summary>Takes the bodies out. Versions go on.</summary>
    public readonly void Clear()
    {
        Bodies.Clear();
        for (var i = 0; i < IndicesNum; i++)
            this[i].Clear();
    }

    public void Dispose()
    {
        Bodies.Dispose();
        ReflectionIndices.Dispose();
        ObstacleIndices.Dispose();
        VisibleIndices.Dispose();
        SelectableIndices.Dispose();
        StaticIndices.Dispose();
        Detectable.Dispose();
        NativeMemory.Free(History, AllocatorKind.Persistent);
        NativeMemory.Free(Versions, AllocatorKind.Persistent);
        this = default;
    }

    public static class IndicesBufferIndex
    {
        public const int Reflection = 0;
        public const int Obstacle = 1;
        public const int Visible = 2;
        public const int Selectable = 3;
        public const int Static = 4;
    }
}
