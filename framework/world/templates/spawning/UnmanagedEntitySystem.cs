using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>
/// Manages the lives of a world's entities. In each tick it destroys those that were disposed in the last one, advances the others, and
/// creates the requested ones. It completes all its jobs, so that later systems find everything settled. No other code creates or destroys
/// entities.
/// </summary>
public unsafe partial struct UnmanagedEntitySystem : IUnmanagedSystem
{
    private const int FewestNodes = 64;

    /// <summary>The instance id of the singleton.</summary>
    private const int SingletonInstance = 1;

    private WorldValues* _world;
    private Entity _singletonEntity;

    private EntityQuery _spawningQuery;
    private EntityQuery _birthQuery;
    private EntityQuery _resetQuery;
    private EntityQuery _disposingQuery;
    private EntityQuery _notSpawningAndDisposing;
    private EntityQuery _entityQuery;
    private EntityQuery _everything;

    private LifeCheckingJob _lifeCheck;
    private RestoreStaticJob _restore;
    private InitializeBirthJob _birth;
    private UnmanagedArray<int> _accessorTypeCaches;

    /// <summary>The writer for the requests of children.</summary>
    private EntitySnapWriter _writer;
    private bool _structChanged;

    /// <summary>
    /// The number of entities that can still be created in this tick, without those that are reserved for earlier requests.
    /// </summary>
    private int _free;

    /// <summary>The number of children that have reserved room, but no request yet.</summary>
    private int _promised;

    public void OnCreate(ref SystemState state)
    {
        var capacity = EntitySystemParameter.Capacity;
        _world = WorldValues.Of(state);
        _world->Events = new(capacity);
        _world->Nodes = new(Math.Max(EntitySystemParameter.MaxCount, FewestNodes));
        _world->Accessor = new(capacity / 2);
        _world->Spawner = new(capacity, AllocatorKind.Persistent, _world->Serializers, new(EntitySpawner.FirstInstance));
        _singletonEntity = state.GetSingletonEntity<CombatTime>();
        _world->Nodes.Create(_singletonEntity, 0, SingletonInstance, null, null, null);
        state.SetSingleton(_world->Nodes);
        state.SetSingleton(_world->Accessor);
        state.SetSingleton(_world->Spawner);
        state.SetSingleton(_world->Events);

        _spawningQuery = state.Begin().All<EntitySpawning>().Finish(state);
        _birthQuery = state.Begin().Spawning().Finish(state);
        _resetQuery = state.Begin().Active().All<EntityReseting>().Finish(state);
        _disposingQuery = state.Begin().Disposing().Finish(state);
        _notSpawningAndDisposing = state.Begin().Active().Finish(state);
        _entityQuery = state.Begin().All<EntityInstanceId>().Finish(state);
        _everything = state.Begin().Finish(state);

        _lifeCheck = new(state, capacity);
        _restore = new(state);
        _birth = new(state);
        _writer = new(EntitySnapWriter.IdealSize, AllocatorKind.Persistent, _world->Serializers);
        _accessorTypeCaches = new((int)FastAccessorIndex.MAX_NONE, AllocatorKind.Persistent);
        FastAccessorIndexInitializer.InitFastAccessorIndexArray(_accessorTypeCaches);
        // The singleton must be accessible before the first tick.
        RefreshAccessor(ref state);
    }

    public void OnUpdate(ref SystemState state)
    {
        _structChanged = false;
        DestroyDisposed(state.EntityManager);
        _world->Events.Clear();
        if (!_spawningQuery.IsEmpty)
        {
            SetStructChanged();
            state.EntityManager.Remove<EntitySpawning>(_spawningQuery);
        }
        if (!_resetQuery.IsEmpty)
        {
            SetStructChanged();
            state.EntityManager.Remove<EntityReseting>(_resetQuery);
        }
        CheckLives(ref state);
        if (_world->Spawner.Snaps.SnapCount != 0)
            Spawn(ref state);
        if (_structChanged)
            RefreshAccessor(ref state);
    }

    public void OnDestroy(ref SystemState state)
    {
        _world->Nodes.Dispose();
        _world->Events.Dispose();
        _world->Spawner.TaskIdentityGetter.Dispose();
        _world->Spawner.Dispose();
        _lifeCheck.Dispose();
        _writer.Dispose();
        _accessorTypeCaches.Dispose();
        _world->Accessor.Dispose();
    }

    /// <summary>Makes this update refresh the accessor at its end.</summary>
    public void SetStructChanged() => _structChanged = true;

    private void DestroyDisposed(EntityManager entities)
    {
        if (_disposingQuery.IsEmpty)
            return;
        SetStructChanged();
        _disposingQuery.RunBatches(new DisposingJob(_world->Nodes));
        _disposingQuery.RunBatches(new DisposingClearJob(_world->Nodes));
        entities.Destroy(_disposingQuery);
    }

    private void CheckLives(ref SystemState state)
    {
        state.Dispatch(_lifeCheck, _notSpawningAndDisposing, parallel: false).Complete();
        if (_lifeCheck.Disposing.Count != 0)
        {
            SetStructChanged();
            state.EntityManager.Remove<EntityLived>(_lifeCheck.Disposing.AsArray().AsSpan());
            _lifeCheck.Disposing.Clear();
            _lifeCheck.DisposingInstance.Clear();
        }
        if (_lifeCheck.Resets.Count != 0)
        {
            SetStructChanged();
            state.EntityManager.Add<EntityReseting>(_lifeCheck.Resets.AsArray().AsSpan());
            _lifeCheck.Resets.Clear();
        }
    }

    private void Spawn(ref SystemState state)
    {
        // The requests are cleared even after an error, so that none is answered twice.
        try
        {
            if (!_ApplySpawner(state.EntityManager))
                return;
            SetStructChanged();
            state.Dispatch(_restore, _spawningQuery);
            state.Dispatch(_birth, _birthQuery).Complete();
            // A restored world continues its own count of ticks.
            state.SetSingleton(_world->Time);
        }
        finally { _world->Spawner.Clear(); }
    }

    private void RefreshAccessor(ref SystemState state)
    {
        _world->Accessor.Chunks.Clear();
        _world->Accessor.Version = _world->Time.Frame;
        var job = new RandomAccessorJob { TypeIndices = _accessorTypeCaches, Accessor = _world->Accessor, Nodes = _world->Nodes };
        state.Dispatch(job, _entityQuery).Complete();
    }
}
