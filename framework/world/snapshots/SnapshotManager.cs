using Engine.Jobs;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

public class SnapshotManagerWrapper : ConfigurableComponentWrapper<SnapshotManager>;

/// <summary>
/// Passes worlds on from one scene to the next. Whoever leaves a scene pushes the snapshot for the next one, whose launcher restores its
/// world from the top of the stack. The manager belongs above the scenes.
/// </summary>
public class SnapshotManager : ConfigurableComponent<SnapshotManagerWrapper>, IInitializable, IDestroyable
{
    private Stack<Snapshot> _snapshots = null!;

    public void Initialize() => _snapshots = new(8);

    /// <summary>Pushes a snapshot, which the stack then owns.</summary>
    public void Push(Snapshot snapshot) => _snapshots.Push(snapshot);

    /// <summary>The top snapshot, which stays on the stack and belongs to it.</summary>
    public Snapshot Peek() => _snapshots.TryPeek(out var top) ? top : throw new NullReferenceException("There is no snapshot.");

    /// <summary>Removes the top snapshot, and either disposes it or returns it to the caller, who then owns it.</summary>
    public Snapshot Pop(bool dispose)
    {
        if (!_snapshots.TryPop(out var top))
            throw new NullReferenceException("There is no snapshot.");
        if (!dispose)
            return top;
        top.Dispose();
        return default;
    }

    /// <summary>Disposes all snapshots below the top one.</summary>
    public void DropOlder()
    {
        var top = Pop(dispose: false);
        Clear();
        Push(top);
    }

    public void Clear()
    {
        while (_snapshots.Count > 0)
            Pop(dispose: true);
    }

    public void Destroy()
    {
        // The node may be destroyed before it was initialised.
        if (_snapshots != null)
            Clear();
    }

    /// <summary>
    /// Writes the living entities of a world, so that another world can go on from there. To be called between two ticks: requests for new
    /// entities aren't in it, nor are running skills. No map with entities of its own can be opened with it. The caller owns the snapshot.
    /// </summary>
    public static Snapshot TakeSnapshot(CombatWorld world) => TakeSnapshot(world, EntityClassifyFilter.Any);

    /// <summary>The same with only those entities that the filter accepts, and the singleton.</summary>
    public static Snapshot TakeSnapshot(CombatWorld world, EntityClassifyFilter filter) => new SnapshotTaker(world).Take(filter);

    /// <summary>Replaces the top snapshot, from which the world was started, by the world as it is now.</summary>
    public unsafe void SyncWorldSnap(CombatWorld world)
    {
        if (Peek().InstanceId != world.SingletonNode->Instance)
            throw new InvalidOperationException("Can't Sync world snap!!");
        var now = TakeSnapshot(world);
        Pop(dispose: true);
        Push(now);
    }

    /// <summary>Compares two snapshots by instance ids. The caller must dispose the results.</summary>
    public static void AllocateComparer(Snapshot @base, Snapshot compared, EntityFilterCombination removeFilters,
        EntityFilterCombination addFilters, EntityFilterCombination updateFilters, out UnmanagedBuffer<SnapshotCompareIndex> removes,
        out UnmanagedBuffer<SnapshotCompareIndex> adds, out UnmanagedBuffer<SnapshotCompareIndex> updates, AllocatorKind allocator)
    {
        removes = new(@base.EntityCount, allocator);
        adds = new(compared.EntityCount, allocator);
        updates = new(Math.Min(@base.EntityCount, compared.EntityCount), allocator);
        CompareSnapshot(@base, compared, removes, removeFilters, adds, addFilters, updates, updateFilters);
    }

    /// <summary>Appends the removed, added and common entities to the results, in the order of the snapshots.</summary>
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
        // Workers append in any order, so the results are sorted.
        removes.AsArray().AsSpan().Sort((a, b) => a.Base - b.Base);
        adds.AsArray().AsSpan().Sort((a, b) => a.Compared - b.Compared);
        updates.AsArray().AsSpan().Sort((a, b) => a.Compared - b.Compared);
    }

    /// <summary>Merges two snapshots by the result of their comparison.</summary>
    /// <param name="base">The snapshot that gives the singleton and the unchanged entities.</param>
    /// <param name="compared">The snapshot that gives the added entities and the changed components.</param>
    /// <param name="removes">The removed entities.</param>
    /// <param name="adds">The added entities. They are left out if their parent or group is missing.</param>
    /// <param name="updates">The entities that are in both.</param>
    /// <param name="components">The serialisers of the components that are taken from the compared snapshot.</param>
    /// <param name="removeType">What happens to removed entities.</param>
    /// <param name="allocator">The allocator for the new snapshot.</param>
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
