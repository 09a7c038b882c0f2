/*
 * Steps the skill routines of a combat world once per tick. The wrapper hands its capacity through
 * a static field to OnCreate, which builds one routine dispatcher, shared by the three jobs, and a
 * template store that other code reaches as a singleton. OnUpdate gives the jobs a context for the
 * current frame, then dispatches launching, updating and disposing in that order. Routines live in
 * the dispatcher, while a launcher's LaunchedRoutine buffer holds only indices into it, so a
 * slot's release and the removal of its entry belong together.
 */
using Engine.Entities;
using Framework.Actions;
using Framework.Map;
using Framework.World;

namespace Framework.Combat;

[RunsBehind(
    typeof(TiledMapInitializeSystemWrapper), typeof(TiledPatternMatchingSystemWrapper),
    typeof(CollisionSystemWrapper), typeof(TargetTriggerSystemWrapper))]
public class SkillSystemWrapper : UnmanagedCombatSystemWrapper<SkillSystem>, ISingletonArchetypeBuilder
{
    /// <summary>The number of routines that can run at once. There is room for four times as many tracks.</summary>
    public int Capacity = 256;

    public void BuildArchetype(List<ComponentType> types) => types.Attach<SkillTemplateManager>();

    /// <summary>
    /// OnCreate reads this static field, so this must run first; otherwise the system would get the
    /// value left by an earlier one, or 0.
    /// </summary>
    protected override void InitializeParameter() => SkillSystemParameter.Capacity = Capacity;
}

/// <summary>Unused: the capacity comes from the skill system.</summary>
public class SkillTemplateManagerWrapper : SettingsOnlyWrapper
{
    public int Capacity = 128;
}

/// <summary>The settings for the next skill system that is created.</summary>
public static class SkillSystemParameter
{
    public static int Capacity;
}

/// <summary>
/// Runs the skills of a world. In every tick it launches those that were requested or have received an event, continues the running ones,
/// and ends those of disposed launchers.
/// </summary>
public unsafe struct SkillSystem : IUnmanagedSystem
{
    public NativeRoutineDispatcher Dispatcher;

    private SkillTemplateManager _skillTemplates;
    private WorldValues* _world;
    private Entity _singleton;
    private EntityQuery _query;
    private EntityQuery _disposeQuery;
    private LauncherJob _launch;
    private RoutineUpdateJob _update;
    private DisposingJob _dispose;

    public void OnCreate(ref SystemState state)
    {
        var capacity = SkillSystemParameter.Capacity;
        Dispatcher = new(capacity);
        _skillTemplates = new(capacity);
        state.SetSingleton(_skillTemplates);
        _world = WorldValues.Of(state);
        _singleton = state.GetSingletonEntity<CombatTime>();
        _query = state.Begin().Active().All<RoutineLauncher>().Finish(state);
        _disposeQuery = state.Begin().Disposing().All<RoutineLauncher>().Finish(state);
        // The jobs are built once with their buffer handles; OnUpdate replaces only the fields
        // that change between ticks.
        _launch = new(state, Dispatcher);
        _update = new(state, Dispatcher);
        _dispose = new(state, Dispatcher);
    }

    public void OnUpdate(ref SystemState state)
    {
        var frame = _world->Time.Frame;
        // The hit writer and history are looked up by frame, so a context kept from an earlier
        // tick would point to the wrong frame's hits.
        var context = new NativeActionEx(_world, _singleton)
        {
            Actions = _skillTemplates.Actions,
            HitWriter = _world->Hits.GetHits(frame),
            HitHistory = _world->Hits.GetHistories(frame),
        };
        // Read again in each tick, because GetTemplate adds to the store whenever a routine is
        // first requested.
        _launch.Templates = _skillTemplates.NativeArray;
        _launch.Ex = context;
        _update.Ex = context;
        _dispose.Ex = context;
        state.Dispatch(_launch, _query, parallel: false);
        state.Dispatch(_update, _query, parallel: false);
        state.Dispatch(_dispose, _disposeQuery).Complete();
    }

    public void OnDestroy(ref SystemState state)
    {
        Dispatcher.Dispose();
        _skillTemplates.Destroy();
    }
}

/// <summary>Updates the running routines of a chunk's launchers, the newest first.</summary>
public unsafe struct RoutineUpdateJob(in SystemState state, NativeRoutineDispatcher dispatcher) : IBatchJob
{
    private readonly BufferHandle<LaunchedRoutine> _routines = state.GetBufferHandle<LaunchedRoutine>();

    public NativeActionEx Ex;

    public void Execute(ChunkView batch, int index)
    {
        var launched = batch.Get(_routines);
        fixed (NativeActionEx* context = &Ex)
        {
            for (var i = 0; i < launched.Count; i++)
            {
                var routines = launched[i];
                // Going backwards keeps k valid after RemoveAt: with three entries, removing entry
                // 1 moves entry 2 into its place, but that one has been visited and the loop goes
                // on to 0.
                for (var k = routines.Length - 1; k >= 0; k--)
                {
                    var routine = dispatcher.Routines[routines[k].Index];
                    // An ended routine still counts in the frame after its end.
                    if (routine->HasCode(NativeActionCode.Disposed))
                    {
                        // The release must come before RemoveAt, since the slot's index is read
                        // from the entry that is about to go.
                        dispatcher.Release(routines[k].Index);
                        routines.RemoveAt(k);
                        continue;
                    }
                    if (IsInterrupted(routine, context))
                    {
                        // The entry and its slot stay for now; they are freed only in a tick that
                        // finds the Disposed code on the routine.
                        routine->Interrupt();
                        routine->Close(dispatcher.Tracks, context);
                    }
                    else
                        routine->Update(dispatcher.Tracks, context);
                }
            }
        }
    }

    /// <summary>Whether the master has started another solo routine, or can't run any.</summary>
    private static bool IsInterrupted(NativeRoutine* routine, NativeActionEx* context)
    {
        // A routine whose Solo leads to no entity that passes this check is never interrupted here
        // and simply goes on updating.
        if (!context->Nodes.TryGet(routine->Solo, out var master, EntityRequireLevel.NotDispose))
            return false;
        if (!context->Accessor.GetSolo(master)->IsExecuting(routine->InstanceId))
            return true;
        var status = context->Accessor.GetStatus(master, safety: true);
        // The status is optional: a master without one can't block the routine this way.
        return status != null && status->HasStatus(ActorStatusType.InterruptSkill);
    }
}

/// <summary>Ends all routines of disposed launchers.</summary>
public unsafe struct DisposingJob(in SystemState state, NativeRoutineDispatcher dispatcher) : IBatchJob
{
    private readonly BufferHandle<LaunchedRoutine> _routines = state.GetBufferHandle<LaunchedRoutine>();

    public NativeActionEx Ex;

    public void Execute(ChunkView batch, int index)
    {
        var launched = batch.Get(_routines);
        fixed (NativeActionEx* context = &Ex)
        {
            for (var i = 0; i < launched.Count; i++)
            {
                var routines = launched[i];
                for (var k = routines.Length - 1; k >= 0; k--)
                {
                    var routine = dispatcher.Routines[routines[k].Index];
                    routine->OnExit();
                    routine->Close(dispatcher.Tracks, context);
                    dispatcher.Release(routines[k].Index);
                }
                // Clearing after the loop keeps the indices readable until each slot is released,
                // and a launcher that is met again has nothing left to release twice.
                routines.Clear();
            }
        }
    }
}
