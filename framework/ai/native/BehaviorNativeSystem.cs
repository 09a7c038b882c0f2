using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Actions;
using Framework.Assets;
using Framework.Combat;
using Framework.World;

namespace Framework.Ai;

/// <summary>Gives units behaviour trees. Only worlds of the type Normal have the system.</summary>
[RunsBefore(typeof(SkillSystemWrapper))]
public class BehaviorSystemWrapper : UnmanagedCombatSystemWrapper<BehaviorNativeSystem>, ICombatRuntimeTypeFilter
{
    /// <summary>The number of trees that can run at once.</summary>
    public int Capacity = 512;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    /// <summary>Creates the managed system, for derived wrappers that ask for it.</summary>
    public override CombatSystem Create() => new BehaviorMonoSystem { data = this };

    protected override void InitializeParameter() => BehaviorNativeSystemParameter.Capacity = Capacity;
}

/// <summary>Unused: the capacity comes from the behaviour system.</summary>
public class NativeBehaviorManagerWrapper : SettingsOnlyWrapper
{
    public int Capacity = 256;
}

public static class BehaviourSupports
{
    /// <summary>Whether trees can run in worlds.</summary>
    public const bool SupportNative = true;
}

/// <summary>The settings for the next behaviour system that is created.</summary>
public static class BehaviorNativeSystemParameter
{
    public static int Capacity;
}

/// <summary>
/// Runs the trees of entities. An entity gets its own copies in its first tick, runs them from the next tick on, and returns them when it
/// is disposed.
/// </summary>
public unsafe struct BehaviorNativeSystem : IUnmanagedSystem
{
    private UnmanagedPool<NativeBehaviorTree> _running;

    /// <summary>The compiled trees by the ids of their assets.</summary>
    private ParallelHashMap<int, NativeBehaviorTreeStatic> _map;
    private WorldValues* _world;
    private Entity _singleton;
    private EntityQuery _query;
    private EntityQuery _spawnQuery;
    private EntityQuery _disposeQuery;
    private SpawningJob _spawn;
    private UpdateJob _update;
    private DisposingJob _dispose;

    public void OnCreate(ref SystemState state)
    {
        _running = new(BehaviorNativeSystemParameter.Capacity, safety: true);
        _map = new(32, AllocatorKind.Persistent);
        _world = WorldValues.Of(state);
        _singleton = state.GetSingletonEntity<CombatTime>();
        _query = state.Begin().Active().All<EntityBehavior, EntityAbilitySwitch>().Finish(state);
        _spawnQuery = state.Begin().Spawning().All<EntityBehavior>().Finish(state);
        _disposeQuery = state.Begin().Disposing().All<EntityBehavior>().Finish(state);
        _spawn = new(state, _running, _map);
        _update = new(state, _running);
        _dispose = new(state, _running);
    }

    public void OnUpdate(ref SystemState state)
    {
        if (_world->Enabled.IsDisabled(SystemTag.AiSystem))
            return;
        if (!_spawnQuery.IsEmpty)
            _spawnQuery.RunBatches(_spawn);
        _update.Ex = new(_world, _singleton);
        state.Dispatch(_update, _query, parallel: false);
        state.Dispatch(_dispose, _disposeQuery).Complete();
    }

    /// <summary>The running tree of a unit that has one.</summary>
    internal readonly ref readonly NativeBehaviorTree GetTree(in EntityBehavior behavior) => ref *_running[behavior.Instance];

    public void OnDestroy(ref SystemState state)
    {
        for (var i = 0; i < _running.Capacity; i++)
        {
            var tree = _running.Find(i);
            if (tree != null)
                tree->Dispose();
        }
        _running.Dispose();
        foreach (var (_, tree) in _map)
            tree.Dispose();
        _map.Dispose();
    }

    /// <summary>Gives new entities their trees. It compiles trees that are new to the world, and so must run on the main thread.</summary>
    private readonly struct SpawningJob(
        in SystemState state, UnmanagedPool<NativeBehaviorTree> running, ParallelHashMap<int, NativeBehaviorTreeStatic> map) : IBatchJob
    {
        private readonly WorldValues* _world = WorldValues.Of(state);
        private readonly EntityHandle _entities = state.GetEntityHandle();
        private readonly BufferHandle<EntityBehavior> _behaviors = state.GetBufferHandle<EntityBehavior>();

        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(_entities);
            var behaviors = batch.Get(_behaviors);
            for (var i = 0; i < entities.Length; i++)
            {
                foreach (ref var behavior in behaviors[i].AsSpan())
                {
                    // A stored handle may come from another world.
                    behavior.Instance = default;
                    try { behavior.Instance = Start(behavior.Id, entities[i]); }
                    catch (Exception exception)
                    {
                        var text = $"{entities[i]} can't get its tree {behavior.Id}: {exception.Message}";
                        JobSystem.Report(new InvalidOperationException(text, exception), behavior.Id);
                    }
                }
            }
        }

        private VersionedIndex Start(int id, Entity entity)
        {
            if (!map.TryGetValue(id, out var compiled))
            {
                var record = ConfigsManager.Instance.Read<BehaviourAssetData>(id);
                var source = record?.Behavior ?? throw new Exception($"Behavior Is Null {id}");
                compiled = BehaviorConverter.Convert(source, _world->Tick, _world->RuntimeType);
                map.Add(id, compiled);
            }
            // The slot is reserved first: if there is none, no memory is allocated for the tree.
            var instance = running.Add();
            var tree = new NativeBehaviorTree(compiled);
            tree.Context->SetMaster(entity);
            *running[instance] = tree;
            return instance;
        }
    }

    private struct UpdateJob(in SystemState state, UnmanagedPool<NativeBehaviorTree> running) : IBatchJob
    {
        private readonly BufferHandle<EntityBehavior> _behaviors = state.GetBufferHandle<EntityBehavior>(isReadOnly: true);
        private readonly ComponentHandle<EntityLived> _lives = state.GetComponentHandle<EntityLived>(isReadOnly: true);
        private readonly ComponentHandle<EntityAbilitySwitch> _abilities = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);

        public NativeActionEx Ex;

        public void Execute(ChunkView batch, int index)
        {
            var behaviors = batch.Get(_behaviors);
            var lives = batch.Get(_lives);
            var abilities = batch.Get(_abilities);
            fixed (NativeActionEx* context = &Ex)
            {
                for (var i = 0; i < lives.Length; i++)
                {
                    if (!abilities[i].RequireAbility(EntitySwitchableAbility.Behavior))
                        continue;
                    var age = context->Time.Frame - lives[i].Birth;
                    foreach (ref var behavior in behaviors[i].AsSpan())
                    {
                        if (behavior.Instance.NotNull && behavior.IsDue(age))
                            BehaviorDriver.Tick(*running[behavior.Instance], context);
                    }
                }
            }
        }
    }

    private readonly struct DisposingJob(in SystemState state, UnmanagedPool<NativeBehaviorTree> running) : IBatchJob
    {
        private readonly BufferHandle<EntityBehavior> _behaviors = state.GetBufferHandle<EntityBehavior>();

        public void Execute(ChunkView batch, int index)
        {
            var behaviors = batch.Get(_behaviors);
            for (var i = 0; i < behaviors.Count; i++)
            {
                foreach (ref var behavior in behaviors[i].AsSpan())
                {
                    if (!behavior.Instance.NotNull)
                        continue;
                    running[behavior.Instance]->Dispose();
                    running.RemoveAt(behavior.Instance);
                    behavior.Instance = default;
                }
            }
        }
    }
}
