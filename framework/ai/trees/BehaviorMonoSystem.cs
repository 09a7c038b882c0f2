/*
 * Starts, updates and stops the main-thread trees listed in the EntityBehavior buffer of each
 * unit. OnUpdate visits spawning, active and disposing units in this order.
 * BehaviorMonoRuntimeManager holds the runs, while the buffer keeps only their handles. Run gives
 * a tree its own context and three objects that all trees of this system share. OnCreate must come
 * first, since it finds the manager and fills two of these objects.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Runs the trees of units on the main thread, with tasks that compiled trees can't have. No content uses it yet.</summary>
public sealed unsafe class BehaviorMonoSystem : CombatSystem<BehaviorSystemWrapper>
{
    /// <summary>
    /// All runs get this same object, so the single write in OnUpdate reaches every tree.
    /// </summary>
    private readonly SharedBehaviorEx _global = new();
    private readonly SharedBuildBehaviorContext _builder = new();
    private readonly SharedRunnableNode _scene = new();
    private BehaviorMonoRuntimeManager _manager = null!;
    private EntityQuery _query;
    private EntityQuery _spawnQuery;
    private EntityQuery _disposeQuery;

    /// <summary>Starts a tree in this world.</summary>
    public bool Run(int id, out VersionedIndex handle, out BehaviorMono run)
    {
        handle = _manager.StartBehavior(id);
        run = _manager[handle];
        // Setting the variables after the start is early enough, because StartBehavior only marks
        // the tree as running. Its first task starts in the first tick.
        run.Tree.SetVariable(SharedBehaviorHelper.ContextKey, run.Master);
        run.Tree.SetVariable(SharedBehaviorHelper.ExKey, _global);
        run.Tree.SetVariable(SharedBehaviorHelper.BuilderKey, _builder);
        run.Tree.SetVariable(SharedBehaviorHelper.SceneKey, _scene);
        return true;
    }

    protected override void OnCreate()
    {
        _manager = World.FindComponent<BehaviorMonoRuntimeManager>(true)
            ?? throw new InvalidOperationException($"Neither the world {World.Info.Name} nor a node above it runs trees.");
        _builder.World = World;
        _scene.Context = _manager.Context;
        _query = this.ActiveQueryRO<EntityBehavior, EntityAbilitySwitch>();
        _spawnQuery = this.SpawningQueryRO<EntityBehavior>();
        _disposeQuery = this.DisposingQueryRO<EntityBehavior>();
    }

    protected override void OnUpdate()
    {
        if (World.Values->Enabled.IsDisabled(SystemTag.AiSystem))
            return;
        *_global.Data = new(World.Values, World.Singleton);
        Visit(_spawnQuery, static (system, entity) => system.Begin(entity));
        Visit(_query, static (system, entity) => system.Think(entity));
        Visit(_disposeQuery, static (system, entity) => system.End(entity));
    }

    private void Visit(EntityQuery query, Action<BehaviorMonoSystem, Entity> visit)
    {
        var entities = query.ToArray(AllocatorKind.Temporary);
        for (var i = 0; i < entities.Count; i++)
            visit(this, entities.GetArray[i]);
        entities.Dispose();
    }

    private void Begin(Entity entity)
    {
        foreach (ref var behavior in World.EntityManager.GetBuffer<EntityBehavior>(entity).AsSpan())
        {
            // If the start throws, as it does for an id without a tree, the handle keeps this
            // default instead of an older value.
            behavior.Instance = default;
            try
            {
                Run(behavior.Id, out behavior.Instance, out var run);
                run.Master.SetMaster(entity);
            }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }

    private void Think(Entity entity)
    {
        if (!World.EntityManager.Get<EntityAbilitySwitch>(entity).RequireAbility(EntitySwitchableAbility.Behavior))
            return;
        // The age counts from the unit's birth: born in frame 100, it is 20 in frame 120. Units
        // born in different frames thus have different ages in the same frame.
        var age = Time.Frame - World.EntityManager.Get<EntityLived>(entity).Birth;
        foreach (ref var behavior in World.EntityManager.GetBuffer<EntityBehavior>(entity).AsSpan())
        {
            // The manager ignores a handle whose run has ended, so a finished tree can stay in the
            // buffer and isn't started again.
            if (behavior.IsDue(age))
                _manager.Tick(behavior.Instance);
        }
    }

    private void End(Entity entity)
    {
        foreach (ref var behavior in World.EntityManager.GetBuffer<EntityBehavior>(entity).AsSpan())
            _manager.Stop(behavior.Instance);
    }
}
