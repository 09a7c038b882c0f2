/*
 * Gives the life tests a small system that runs LifeCheckingJob and clears up after it. Each
 * update first unlinks and destroys those disposed of in the tick before, then clears the events,
 * and only then checks the living. The job's lists are copied to Disposed and Resets, which hold
 * the results of the last update until the next one.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Framework.Tests.World;

public class LifeSystemWrapper : CombatSystemWrapper<LifeSystem>;

/// <summary>
/// Does with lives what the entity system does: who was disposed of loses its life at once, and is destroyed in the next tick.
/// </summary>
public unsafe class LifeSystem : CombatSystem
{
    private EntityQuery _living;
    private EntityQuery _disposed;
    private LifeCheckingJob _check;

    public List<Entity> Disposed { get; } = [];
    public List<Entity> Resets { get; } = [];

    protected override void OnCreate()
    {
        // The queue belongs to this system, which disposes of it in OnDestroy.
        World.Values->Events = new(4096);
        _living = this.ActiveQuery();
        _disposed = this.DisposingQuery();
        _check = new(State, 8);
    }

    protected override void OnUpdate()
    {
        // All links are undone before the first node is removed, because a parent or group can be
        // among those that go. With safety, By gives null for one that is no longer there.
        var gone = _disposed.ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < gone.Count; i++)
        {
            var node = Nodes[*gone[i]];
            var parent = node->Parent.By(node, safety: true);
            if (parent != null)
                parent->Remove(node, node->HasOptions(EntityOptions.CachedInventory));
            var group = node->Group.By(node, safety: true);
            if (group != null)
                group->RemoveMember(node, true);
        }
        for (var i = 0; i < gone.Count; i++)
            Nodes.Remove(*gone[i]);
        gone.Dispose();
        State.EntityManager.Destroy(_disposed);
        // Cleared before the check, so that what the job raises can be read until the next update.
        World.Values->Events.Clear();

        State.Dispatch(_check, _living, parallel: false).Complete();
        Disposed.Clear();
        Disposed.AddRange(_check.Disposing.AsArray().AsSpan());
        // Without EntityLived they are no longer among those who live, though the entities exist
        // until the next update.
        State.EntityManager.Remove<EntityLived>(_check.Disposing.AsArray().AsSpan());
        Resets.Clear();
        Resets.AddRange(_check.Resets.AsArray().AsSpan());
        Assert.Equal(Disposed.Select(entity => Nodes[entity]->Instance), _check.DisposingInstance.AsArray().AsSpan().ToArray());
        // The job's lists are used again in each update, and what stayed in them would be reported
        // twice.
        _check.Disposing.Clear();
        _check.DisposingInstance.Clear();
        _check.Resets.Clear();
    }

    protected override void OnDestroy()
    {
        _check.Dispose();
        World.Values->Events.Dispose();
    }
}
