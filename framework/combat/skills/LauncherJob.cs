/*
 * Launches skills for requests and for events that launchers listen to. For each launcher, Execute
 * counts down the cool-down, launches through LaunchByRequest and LaunchByEvent, and stores the
 * outcome of the conditions as a status that counts from the next frame on. Both launch paths end
 * in _Dispatch, which splits the targets into groups and keeps to the instance limit. One target
 * buffer and one condition context on the stack serve the whole chunk, so their contents last only
 * until the next use.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Decides whether the launchers of a chunk launch their skills, and whether they may do so in the next frame. If one throws, the error is
/// logged and the others continue.
/// </summary>
public unsafe struct LauncherJob(in SystemState state, NativeRoutineDispatcher dispatcher) : IBatchJob
{
    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<RoutineLauncher> _launchers = state.GetComponentHandle<RoutineLauncher>();
    private readonly ComponentHandle<LauncherInput> _inputs = state.GetComponentHandle<LauncherInput>(isReadOnly: true);
    private readonly ComponentHandle<EntityEventListener> _listeners = state.GetComponentHandle<EntityEventListener>(isReadOnly: true);
    private readonly ComponentHandle<LauncherCondition> _conditions = state.GetComponentHandle<LauncherCondition>(isReadOnly: true);
    private readonly ComponentHandle<EntityReseting> _resets = state.GetComponentHandle<EntityReseting>(isReadOnly: true);
    private readonly BufferHandle<LaunchedRoutine> _routines = state.GetBufferHandle<LaunchedRoutine>();

    /// <summary>
    /// Both fields must be set before the job runs: Templates is indexed by each launcher's
    /// RoutineIndex, and Ex supplies the hit history and the condition nodes.
    /// </summary>
    public UnmanagedView<SkillTemplate> Templates;
    public NativeActionEx Ex;

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var launchers = batch.Get(_launchers);
        // A processor that is switched off leaves an empty view, which the IsEmpty tests in the
        // loop take as nothing to do.
        var inputs = _world->Enabled.IsEnabled(SystemTag.SkillInputProcessor) ? batch.Get(_inputs) : default;
        var listeners = _world->Enabled.IsEnabled(SystemTag.SkillPassiveProcessor) ? batch.Get(_listeners) : default;
        var conditions = batch.Get(_conditions);
        var routines = batch.Get(_routines);
        // Asked once for the chunk, so the answer applies to all launchers in it.
        var isReset = batch.Has(_resets);

        // The conditions of all launchers in the chunk share this context.
        var context = default(NativeRoutineContext);
        var track = default(NativeTrackRuntime);
        // The track receives the address of the local context, so neither may be used after
        // Execute returns.
        track.Initialize(&context, 0);
        // Allocated outside the loop, since stack memory is freed only when the method returns and
        // would otherwise grow with each launcher.
        var targets = stackalloc EntityNode*[LauncherEvents.MAX_TARGET];
        for (var i = 0; i < entities.Length; i++)
        {
            ref var launcher = ref launchers[i];
            // Counted down before Active is read, so a cool-down of 1 is already 0 when this
            // frame's launch is decided. It stops at 0.
            if (launcher.CoolingDown > 0)
                launcher.CoolingDown--;
            var hasConditions = conditions[i].Index.Count > 0;
            // Some events come only in the first frame.
            var isNew = hasConditions && !launcher.HasStatus(RoutineLauncherStatus.Checked);
            // A launcher first seen in frame 10 is checked before it launches in frame 10. In
            // frame 11 it launches by that result and is checked afterwards, for frame 12.
            if (isNew)
                Check(ref launcher, conditions[i], _world->Nodes[entities[i]], &track);
            if (launcher.Active)
            {
                var launch = new Launch(_world->Nodes[entities[i]], Templates.Pointer + launcher.RoutineIndex, routines[i], targets);
                // Requests go before events, so their instances use up the limit first when both
                // happen in one frame.
                if (!inputs.IsEmpty && inputs[i].HasInput(_world->Time.Frame))
                    LaunchByRequest(launch, inputs[i]);
                if (!listeners.IsEmpty)
                    LaunchByEvent(launch, listeners[i], isReset);
            }
            // Outside the Active block on purpose: a launcher disabled by its conditions must
            // still be checked, or it could never be enabled again.
            if (hasConditions && !isNew)
                Check(ref launcher, conditions[i], _world->Nodes[entities[i]], &track);
        }
    }

    private void Check(ref RoutineLauncher launcher, LauncherCondition conditions, EntityNode* node, NativeTrackRuntime* track)
    {
        launcher.SetStatus(RoutineLauncherStatus.Disabled, !Holds(conditions, node, track));
        launcher.SetStatus(RoutineLauncherStatus.Checked, true);
    }

    private readonly void LaunchByRequest(in Launch launch, in LauncherInput input)
    {
        try
        {
            var master = input.Master.By(launch.Launcher, safety: false);
            // Thrown only to reach the catch below, which reports it and lets the loop go on.
            if (master == null)
                throw new NullReferenceException("The request names no master.");
            var status = _world->Accessor.GetStatus(master, safety: true);
            // A master without a status component isn't held back. This test applies to requests;
            // launches by events don't go through it.
            if (status != null && status->HasStatus(ActorStatusType.CannotAttack)
                && !launch.Skill->Static.HasOptions(RoutineOptions.IgnoreCannotAttack))
                return;
            for (var i = 0; i < input.Count; i++)
                launch.Targets[i] = _world->Nodes[input[i]];
            _Dispatch(launch, master, input.Count, input.InputVector);
        }
        catch (Exception exception) { Report(launch.Launcher, exception); }
    }

    private readonly void LaunchByEvent(in Launch launch, in EntityEventListener listener, bool isReset)
    {
        try
        {
            var events = new LauncherEvents(_world, launch.Launcher, listener, Ex.HitHistory, launch.Targets);
            if (listener.Listen == EventSourcesType.System)
            {
                // System events always bring an entity, so only targets are counted. The executor
                // may be null here and is passed on as it is.
                events.HearSystem();
                if (events.TargetCount > 0)
                    _Dispatch(launch, events.FindExecutor(), events.TargetCount, default);
                return;
            }
            events.HearEntity(isReset);
            if (events.TargetCount == 0 && events.InstanceCount == 0)
                return;
            // Fetched only once something was heard, because GetExecutor throws if the executor is
            // gone and would otherwise report an error in quiet frames too.
            var master = events.GetExecutor();
            if (events.TargetCount > 0)
                _Dispatch(launch, master, events.TargetCount, default);
            // Events without an entity get a launch of their own without targets. Three of them in
            // one frame still make one launch.
            if (events.InstanceCount > 0)
                _Dispatch(launch, master, 0, default);
        }
        catch (Exception exception) { Report(launch.Launcher, exception); }
    }

    /// <summary>Launches the skill once for each eight targets, or once without any, up to its limit of instances.</summary>
    private readonly void _Dispatch(in Launch launch, EntityNode* master, int count, float4 vector)
    {
        ref var skill = ref launch.Skill->Static;
        var solo = skill.SoloPriority > 0 && master != null ? _world->Accessor.GetSolo(master) : null;
        var first = 0;
        // The body runs at least once, so a count of 0 still launches. A count of 20 gives groups
        // of 8, 8 and 4.
        do
        {
            // Instances already running count too. With a limit of 2 and none running, those 20
            // targets get two launches and the last 4 are dropped.
            if (launch.Running.Length >= skill.MaxInstance)
                return;
            var group = Math.Min(count - first, NativeRoutineContext.MAX_TARGET);
            var routine = dispatcher.Dispatch(
                _world->Time.Frame, skill, master, solo, launch.Targets + first, group, launch.Launcher, vector, LaunchIntent.Normal);
            // The dispatcher may return no routine. That group then takes no place in the limit,
            // and the next one is still tried.
            if (routine.NotNull)
            {
                dispatcher.Routines[routine]->Id = launch.Skill->Id != 0 ? launch.Skill->Id : launch.Launcher->Id;
                // Keeps the length tested above up to date within this loop and for a second
                // launch in the same frame.
                launch.Running.Add(new(routine));
            }
            first += NativeRoutineContext.MAX_TARGET;
        }
        while (first < count);
    }

    /// <summary>Whether all conditions are met. One that throws isn't.</summary>
    private bool Holds(LauncherCondition condition, EntityNode* launcher, NativeTrackRuntime* track)
    {
        try
        {
            track->Root->SetTargets(LauncherEvents.Find(_world->Nodes, launcher, condition.Checker), launcher, null, 0);
            // Ex is a field of this struct, so it has to be pinned before its address can be
            // passed on.
            fixed (NativeActionEx* context = &Ex)
            {
                // Count is in slots, not conditions, as nodes differ in size. With sizes 3 and 2
                // the loop visits slots 0 and 3 and ends at 5.
                for (var slot = 0; slot < condition.Index.Count;)
                {
                    var action = context->Actions.Array + condition.Index.Index + slot;
                    // Any result but Succeed counts as not met, and the remaining conditions
                    // aren't run.
                    if (NativeActionEx.Invoke(action, track, context, NativeActionUpdateIntent.Update) != NativeActionNodeReturn.Succeed)
                        return false;
                    slot += action->Header.NodeMemory;
                }
            }
            return true;
        }
        catch (Exception exception)
        {
            Report(launcher, exception);
            return false;
        }
    }

    private static void Report(EntityNode* launcher, Exception exception)
    {
        var text = $"The skill {launcher->Id} of {launcher->Parent}: {exception.Message}";
        // The exception is wrapped to name the skill and its parent, and the first one is kept
        // inside it with its stack trace.
        JobSystem.Report(new InvalidOperationException(text, exception), launcher->Instance);
    }

    /// <summary>A skill that is about to be launched.</summary>
    private readonly ref struct Launch(
        EntityNode* launcher, SkillTemplate* skill, DynamicBuffer<LaunchedRoutine> running, EntityNode** targets)
    {
        public readonly EntityNode* Launcher = launcher;
        public readonly SkillTemplate* Skill = skill;
        public readonly DynamicBuffer<LaunchedRoutine> Running = running;

        /// <summary>The buffer for the targets.</summary>
        public readonly EntityNode** Targets = targets;
    }
}
