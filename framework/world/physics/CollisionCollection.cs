using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>A body at its place, with its entity and velocity.</summary>
public struct CollisionNode
{
    public EntityAbbr Entity;
    public EntityClassify Classify;
    public CollisionBody Body;
    public Velocity Velocity;
}

/// <summary>
/// All bodies of a world in this frame, and lists of indexes for those with a certain feature. The version of a list grows when one of its
/// bodies moves. Copies share the same memory.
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

    /// <summary>A sum over the positions of each list at the last check.</summary>
    public int* History;
    public int* Versions;

    /// <summary>Creates the lists. Each has room for all bodies, since any number of them may have a feature.</summary>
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

    /// <summary>One of the lists, by its <see cref="IndicesBufferIndex"/>.</summary>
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

    /// <summary>Removes all bodies and keeps the versions.</summary>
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
