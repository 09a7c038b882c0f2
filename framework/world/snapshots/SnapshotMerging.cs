using System.Runtime.CompilerServices;
using Engine.Jobs;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>What happens to removed entities when two snapshots are merged.</summary>
public enum SnapshotRemovesApplyType
{
    RemoveEntitySnap,
    /// <summary>The entities are kept as requests to dispose them.</summary>
    SetEntityDisposed,
}

/// <summary>Writes the entities of one snapshot with the changes from another one.</summary>
public unsafe struct AllocateSnapshotByComparerJob : IJob
{
    private const int Lost = -1;
    private const int Unchanged = -2;

    public Snapshot Base;
    public Snapshot Compared;
    public UnmanagedBuffer<SnapshotCompareIndex> Loses;
    public UnmanagedBuffer<SnapshotCompareIndex> Adds;
    public UnmanagedBuffer<SnapshotCompareIndex> Updates;

    /// <summary>
    /// The serialisers of the components that are taken from the compared snapshot. If it is empty, common entities stay unchanged.
    /// </summary>
    public UnmanagedArray<int> UpdateComponents;
    public Snapshot Output;
    public SnapshotRemovesApplyType RemoveType;

    public readonly void Execute()
    {
        var codes = new ParallelHashMap<int, int>(Math.Max(Loses.Count + Updates.Count, 1), AllocatorKind.Temporary);
        foreach (var lost in Loses.AsArray())
            codes.Add(lost.Instance, Lost);
        for (var i = 0; UpdateComponents is { IsNull: false, Count: > 0 } && i < Updates.Count; i++)
            codes.Add(Updates.Get(i).Instance, i);
        for (var i = 0; i < Base.EntityCount; i++)
            Write(Base[i], codes.TryGetValue(Base[i].InstanceId, out var code) ? code : Unchanged);
        codes.Dispose();
        foreach (var add in Adds.AsArray())
        {
            var entity = Compared[add.Compared];
            if (HasOwner(entity, ComponentSerializerConstant.EntityParent) && HasOwner(entity, ComponentSerializerConstant.EntityGroup))
                Output.AddEntity(entity);
        }
    }

    private readonly void Write(EntitySnap entity, int code)
    {
        if (code == Lost && RemoveType == SnapshotRemovesApplyType.RemoveEntitySnap)
            return;
        Output.AddEntity(entity);
        var copy = Output[Output.EntityCount - 1];
        if (code == Lost)
        {
            if (copy.TryFind(ComponentSerializerConstant.EntityLived, out var lived))
                ((EntityLived*)lived.Data)->Kill(0);
            copy.Type = EntitySnapType.Dispose;
        }
        for (var i = 0; code >= 0 && i < UpdateComponents.Count; i++)
            copy.UpdateComponent(Compared[Updates.Get(code).Compared], UpdateComponents.Get(i));
    }

    /// <summary>Whether the parent or group of an entity exists in the output. True if the entity has none.</summary>
    private readonly bool HasOwner(EntitySnap entity, int serializer)
    {
        if (!entity.TryFind(serializer, out var owner))
            return true;
        var instance = ((EntitySerialized*)owner.Data)->InstanceId;
        return instance == 0 || instance == Output.InstanceId || Output.FindEntity(instance) >= 0;
    }
}

/// <summary>Finds some root entities and all their descendants.</summary>
public unsafe struct SnapshotFilterByRootsJob : IJob
{
    public const int Added = 1;
    public const int Dropped = -1;

    /// <summary>The instance ids of the roots.</summary>
    public UnmanagedArray<int> Roots;
    public Snapshot WorldSnapshot;

    /// <summary>The indexes of the entities that were found.</summary>
    public UnmanagedBuffer<int> Outputs;

    /// <summary>
    /// The serialiser of the component that refers to the owner of an entity. If its first reference is empty, the second one counts.
    /// </summary>
    public int NodeIndex;

    /// <summary>The serialiser of the component with the entity's classification.</summary>
    public int UnitIndex;
    public ClassifyFilterCombination Filters;

    public readonly void Execute()
    {
        var decisions = new UnmanagedArray<int>(WorldSnapshot.EntityCount, AllocatorKind.Temporary);
        for (var i = 0; i < WorldSnapshot.EntityCount; i++)
        {
            if (Decide(i, decisions.GetArray) == Added)
                Outputs.Add(i);
        }
        decisions.Dispose();
    }

    private readonly int Decide(int index, int* decisions)
    {
        if (decisions[index] != 0)
            return decisions[index];
        RuntimeHelpers.EnsureSufficientExecutionStack();
        // Entities in a circle have no root above them.
        decisions[index] = Dropped;
        var entity = WorldSnapshot[index];
        if (Filters.Count != 0 && !Filters.Pass(SnapshotFilter.ReadClassify(entity, UnitIndex)))
            return Dropped;
        var above = FindAbove(entity);
        if (above == 0)
            return decisions[index] = new ReadOnlySpan<int>(Roots.GetArray, Roots.Count).Contains(entity.InstanceId) ? Added : Dropped;
        var place = WorldSnapshot.FindEntity(above);
        return decisions[index] = place < 0 ? Dropped : Decide(place, decisions);
    }

    private readonly int FindAbove(EntitySnap entity)
    {
        if (!entity.TryFind(NodeIndex, out var links))
            return 0;
        var words = (EntitySerialized*)links.Data;
        return words[0].IsNull && links.BodyBytes >= 2 * sizeof(EntitySerialized) ? words[1].InstanceId : words[0].InstanceId;
    }
}
