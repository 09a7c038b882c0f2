using Engine.Entities;
using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

public class EntityVertexPathInitializeSystemWrapper : UnmanagedCombatSystemWrapper<EntityVertexPathInitializeSystem>,
    ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.RoleTest;
}

/// <summary>
/// Places the local paths of new entities in the world, and connects new walkers with the path that they refer to. Such a path is disposed
/// with its owner, after all walkers were disconnected.
/// </summary>
public unsafe struct EntityVertexPathInitializeSystem : IUnmanagedSystem
{
    private WorldValues* _world;
    private int _lastFrame;
    private EntityQuery _newOwners;
    private EntityQuery _newWalkers;
    private EntityQuery _leavingOwners;
    private EntityQuery _walkers;
    private InitializePathJob _initializePaths;
    private InitializeRefJob _initializeRefs;
    private ForgetPathJob _forget;
    private DisposePathJob _dispose;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        _newOwners = state.Begin().Spawning().All<VertexPathComponent>().Finish(state);
        _newWalkers = state.Begin().Spawning().All<VertexPathRefComponent>().Finish(state);
        _leavingOwners = state.Begin().Disposing().All<VertexPathComponent>().Finish(state);
        _walkers = state.Begin().All<VertexPathRefComponent>().Finish(state);
        _initializePaths = new(state);
        _initializeRefs = new(state);
        _forget = new(state);
        _dispose = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        _lastFrame = _world->Time.Frame;
        state.Dispatch(_initializePaths, _newOwners);
        state.Dispatch(_initializeRefs, _newWalkers);
        if (_leavingOwners.IsEmpty)
            return;
        state.Dispatch(_forget, _walkers);
        state.Dispatch(_dispose, _leavingOwners);
    }

    public void OnDestroy(ref SystemState state)
    {
        var owners = state.Begin().All<VertexPathComponent>();
        // Owners that have been spawned since the last update still have the authored paths.
        if (_lastFrame != _world->Time.Frame)
            owners.None(ComponentType.ReadOnly<EntitySpawning>());
        owners.Finish(state).RunBatches(_dispose);
    }
}

/// <summary>Replaces the local paths of new owners by copies that are moved, rotated and scaled with them.</summary>
public readonly struct InitializePathJob(in SystemState state) : IBatchJob
{
    private readonly BufferHandle<VertexPathComponent> _paths = state.GetBufferHandle<VertexPathComponent>();
    private readonly PlacementHandles _placement = new(state);

    public void Execute(ChunkView batch, int index)
    {
        var paths = batch.Get(_paths);
        var placements = new Placements(batch, _placement);
        for (var i = 0; i < paths.Count; i++)
        {
            var rotation = placements.GetRotation(i);
            var place = float4x4.Transformation(placements.GetPosition(i), rotation, new(placements.GetScale(i)));
            foreach (ref var path in paths[i].AsSpan())
            {
                if (!path.IsOwned)
                    continue;
                path.Value = path.Value.Clone();
                path.Value.Transform(place, rotation);
            }
        }
    }
}

/// <summary>
/// Connects new walkers with their paths, or with that of the walker to whom they refer, even if its owner has gone. Restored ones keep
/// their progress.
/// </summary>
public readonly unsafe struct InitializeRefJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<VertexPathRefComponent> _references = state.GetComponentHandle<VertexPathRefComponent>();

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var references = batch.Get(_references);
        // A stored address is invalid, whatever happens below.
        foreach (ref var reference in references)
            reference.Ref = default;
        for (var i = 0; i < references.Length; i++)
        {
            if (references[i].RefEntity.NotNull)
                Bind(entities[i], ref references[i]);
        }
    }

    private void Bind(Entity entity, ref VertexPathRefComponent reference)
    {
        var isThere = _world->Nodes.TryGet(reference.RefEntity, out var owner, EntityRequireLevel.NotDispose);
        // Whoever was sent out in an owner's last tick has nowhere to go.
        if (!isThere && _world->Nodes.TryGet(reference.RefEntity, out _, EntityRequireLevel.NotNull))
            return;
        var paths = isThere ? _world->Accessor.GetBuffer<VertexPathComponent>(owner, safety: true) : default;
        if (paths.IsNull)
        {
            var leader = isThere
                ? _world->Accessor.Get<VertexPathRefComponent>(owner, FastAccessorIndex.VertexPathRef, safety: true) : null;
            if (leader == null)
                Log.Error($"{entity} Ref {reference.RefEntity} doesn't exit or have none path component!");
            else
                reference = *leader with { Iterator = default };
            return;
        }
        var index = reference.RefIndex < 0
            ? DeterministicRandom.RandomInt(_world->Time.Frame, _world->Nodes[entity]->Instance, 0, 0, paths.Length)
            : Math.Min(reference.RefIndex, paths.Length);
        if (index == paths.Length)
        {
            Log.Error($"Entity {entity} Ref Path Path {reference.RefEntity} Index{index} out of count = {paths.Length}");
            index--;
        }
        reference.RefIndex = index;
        reference.Ref = paths[index]->Value;
        if (!reference.Ref.Has(reference.Iterator))
            reference.Iterator = default;
    }
}

/// <summary>Disconnects walkers from paths that are disposed with their owners.</summary>
public readonly unsafe struct ForgetPathJob(in SystemState state) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<VertexPathRefComponent> _references = state.GetComponentHandle<VertexPathRefComponent>();

    public void Execute(ChunkView batch, int index)
    {
        foreach (ref var reference in batch.Get(_references))
        {
            if (reference.Ref.IsNull || !_world->Nodes.TryGet(reference.RefEntity, out var owner, EntityRequireLevel.NotNull))
                continue;
            if (owner->Disposed && _world->Accessor.GetBuffer<VertexPathComponent>(owner)[reference.RefIndex]->IsOwned)
                reference.Ref = default;
        }
    }
}

/// <summary>Disposes the copied paths of owners.</summary>
public readonly struct DisposePathJob(in SystemState state) : IBatchJob
{
    private readonly BufferHandle<VertexPathComponent> _paths = state.GetBufferHandle<VertexPathComponent>();

    public void Execute(ChunkView batch, int index)
    {
        var paths = batch.Get(_paths);
        for (var i = 0; i < paths.Count; i++)
        {
            foreach (ref var path in paths[i].AsSpan())
            {
                if (path.IsOwned)
                    path.Value.Dispose();
            }
        }
    }
}
