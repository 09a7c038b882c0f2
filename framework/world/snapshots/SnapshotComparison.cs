using Engine.Jobs;
using Engine.Memory;

namespace Framework.World;

/// <summary>The index of an entity in each of two snapshots, or -1 if it is missing there.</summary>
public record struct SnapshotCompareIndex(int Instance, int Base, int Compared)
{
    public override readonly string ToString() => $"({Instance},{Base},({Compared})";
}

/// <summary>Finds the entities that are missing in the compared snapshot.</summary>
public struct SnapshotCompareLoseJob : IJobFor
{
    public Snapshot Base;
    public Snapshot Compare;
    public UnmanagedBuffer<SnapshotCompareIndex> Loses;
    public EntityFilterCombination Filters;

    public readonly void Execute(int index)
    {
        var entity = Base[index];
        if (Filters.Accept(entity) && Compare.FindEntity(entity.InstanceId) < 0)
            Loses.Add(new SnapshotCompareIndex(entity.InstanceId, index, -1));
    }
}

/// <summary>Finds the entities that exist only in the compared snapshot.</summary>
public struct SnapshotCompareAddJob : IJobFor
{
    public Snapshot Base;
    public Snapshot Compare;
    public UnmanagedBuffer<SnapshotCompareIndex> Adds;
    public EntityFilterCombination Filters;

    public readonly void Execute(int index)
    {
        var entity = Compare[index];
        if (Filters.Accept(entity) && Base.FindEntity(entity.InstanceId) < 0)
            Adds.Add(new SnapshotCompareIndex(entity.InstanceId, -1, index));
    }
}

/// <summary>Finds the entities that exist in both snapshots, changed or not.</summary>
public struct SnapshotCompareUpdateJob : IJobFor
{
    public Snapshot Base;
    public Snapshot Compare;
    public UnmanagedBuffer<SnapshotCompareIndex> Updates;
    public EntityFilterCombination Filters;

    public readonly void Execute(int index)
    {
        var entity = Compare[index];
        if (Filters.Accept(entity) && Base.FindEntity(entity.InstanceId) is >= 0 and var found)
            Updates.Add(new SnapshotCompareIndex(entity.InstanceId, found, index));
    }
}

internal static unsafe class SnapshotFilter
{
    /// <summary>Whether a stored entity passes the filter, as a neutral observer sees it.</summary>
    public static bool Accept(this in EntityFilterCombination filters, EntitySnap entity) => filters.Count == 0
        || filters.Pass_Simple(ReadClassify(entity, ComponentSerializerConstant.Classify), entity.Id, 0, EntityCamp.Neutral);

    public static uint ReadClassify(EntitySnap entity, int serializer) => *(uint*)entity.Get(entity.Find(serializer)).Data;
}
