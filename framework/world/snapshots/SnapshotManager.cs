using Engine.Jobs;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

public class SnapshotManagerWrapper : ConfigurableComponentWrapper<SnapshotManager>;

/// <summary>
/// Carries worlds from one scene to the next: who leaves a scene pushes the snapshot with which the next one begins, and the launcher
/// there restores its world from the top. It belongs above the scenes.
/// </summary>
public class SnapshotManager : ConfigurableComponent<SnapshotManagerWrapper>, IInitializable, IDestroyable
{
    private Stack<Snapshot> _snapshots = null!;

    public void Initialize() => _snapshots = new(8);

    /// <summary>From now on the snapshot belongs to the stack.</summary>
    public void Push(Snapshot snapshot) => _snapshots.Push(snapshot);

    /// <summary>Lends the top one: it stays here.</summary>
    public Snapshot Peek() => _snapshots.TryPeek(out var top) ? top : throw new NullReferenceException("There is no snapshot.");

    /// <summary>Hands the top one to the caller, or disposes it.</summary>
    public Snapshot Pop(bool dispose)
    {
        if (!_snapshots.TryPop(out var top))
            throw new NullReferenceException("There is no snapshot.");
        if (!dispose)
            return top;
        top.Dispose();
        return default;
    }

    public void Clear()
    {
        while (_snapshots.Count > 0)
            Pop(dispose: true);
    }

    public void Destroy()
    {
        // Its node may go before it was initialised.
        if (_snapshots != null)
            Clear();
    }

    /// <summary>Compares two snapshots by instance ids. The caller disposes the results.</summary>
    public static void AllocateComparer(Snapshot @base, Snapshot compared, EntityFilterCombination removeFilters,
        EntityFilterCombination addFilters, EntityFilterCombination updateFilters, out UnmanagedBuffer<SnapshotCompareIndex> removes,
        out UnmanagedBuffer<SnapshotCompareIndex> adds, out UnmanagedBuffer<SnapshotCompareIndex> updates, AllocatorKind allocator)
    {
        removes = new(@base.EntityCount, allocator);
        adds = new(compared.EntityCount, allocator);
        updates = new(Math.Min(@base.EntityCount, compared.EntityCount), allocator);
        CompareSnapshot(@base, compared, removes, removeFilters, adds, addFilters, updates, updateFilters);
    }

    /// <summary>Appends what was lost, what is new and what is in both, in the order of the snapshots.</summary>
    public static void CompareSnapshot(Snapshot @base, Snapshot compared,
        UnmanagedBuffer<SnapshotCompareIndex> removes, EntityFilterCombination removeFilters,
        UnmanagedBuffer<SnapshotCompareIndex> adds, EntityFilterCombination addFilters,
        UnmanagedBuffer<SnapshotCompareIndex> updates, EntityFilterCombination updateFilters)
    {
        var losing = new SnapshotCompareLoseJob { Base = @base, Compare = compared, Loses = removes, Filters = removeFilters };
        var adding = new SnapshotCompareAddJob { Base = @base, Compare = compared, Adds = adds, Filters = addFilters };
        var updating = new SnapshotCompareUpdateJob { Base = @base, Compare = compared, Updates = updates, Filters = updateFilters };
        var lost = JobSystem.ScheduleParallelFor(losing, @base.EntityCount, 1);
        var added = JobSystem.ScheduleParallelFor(adding, compared.EntityCount, 1);
        JobSystem.ScheduleParallelFor(updating, compared.EntityCount, 1).Complete();
        lost.Complete();
        added.Complete();
        // Workers append in any order.
        removes.AsArray().AsSpan().Sort((a, b) => a.Base - b.Base);
        adds.AsArray().AsSpan().Sort((a, b) => a.Compared - b.Compared);
        updates.AsArray().AsSpan().Sort((a, b) => a.Compared - b.Compared);
    }

    /// <summary>Makes a snapshot of one world with what a comparison has found.</summary>
    /// <param name="base">The world itself comes from here.</param>
    /// <param name="compared">New entities and changed components come from here.</param>
    /// <param name="removes">What was lost.</param>
    /// <param name="adds">What is new. It is left out where its parent or its group is missing.</param>
    /// <param name="updates">What is in both.</param>
    /// <param name="components">The serialisers of the components that are taken over.</param>
    /// <param name="removeType">What becomes of what was lost.</param>
    /// <param name="allocator">For the new snapshot.</param>
    public static Snapshot AllocateSnapshot(Snapshot @base, Snapshot compared, UnmanagedBuffer<SnapshotCompareIndex> removes,
        UnmanagedBuffer<SnapshotCompareIndex> adds, UnmanagedBuffer<SnapshotCompareIndex> updates, UnmanagedArray<int> components,
        SnapshotRemovesApplyType removeType, AllocatorKind allocator)
    {
        var output = new Snapshot(@base.EntityCount + adds.Count, allocator);
        output.WriteWorld(@base.World);
        JobSystem.Schedule(new AllocateSnapshotByComparerJob
        {
            Base = @base,
            Compared = compared,
            Loses = removes,
            Adds = adds,
            Updates = updates,
            UpdateComponents = components,
            Output = output,
            RemoveType = removeType,
        }).Complete();
        return output;
    }
}
