using System.Text;
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Actions;

/// <summary>
/// Runs routines on a few entities. A second has one frame, so that authored times are frames. What is released and still there at the end
/// fails the test.
/// </summary>
public sealed unsafe class RoutineStage : IDisposable
{
    public static readonly CombatTick Tick = new(1);

    private readonly UnmanagedList<NativeAction> _actions = new(4, AllocatorKind.Persistent);
    private readonly List<VersionedIndex> _running = [];
    private readonly EntityBlackboard* _system =
        (EntityBlackboard*)NativeMemory.AllocateZeroed(NativeBlackboard.Bytes, 8, AllocatorKind.Persistent);
    private NativeActionEx _context;

    /// <param name="capacity">The most routines.</param>
    /// <param name="systems">Those of the world, which see what the routines have done when it ticks.</param>
    public RoutineStage(int capacity = 16, params ICombatSystemWrapper[] systems) : this(capacity, new WorldStage(systems))
    {
        Master = World.Create(new EntityBlackboard());
        Launcher = World.Create(parent: Master);
        World.Set(Launcher, new EntityBlackboard());
        foreach (var entity in new[] { Master, Launcher })
        {
            World.Set(entity, new EntityNumber());
            World.Set(entity, new SoloTaskComponent());
        }
    }

    /// <summary>Runs them in a world with systems of its own.</summary>
    public RoutineStage(WorldStage world, Entity master, Entity launcher) : this(16, world)
    {
        Master = master;
        Launcher = launcher;
    }

    private RoutineStage(int capacity, WorldStage world)
    {
        Dispatcher = new(capacity);
        World = world;
        Frame = 1000;
    }

    public WorldStage World { get; }
    public NativeRoutineDispatcher Dispatcher { get; }
    public Entity Master { get; }
    public Entity Launcher { get; }
    public Entity[] Targets { get; set; } = [];
    public int Frame { get; private set; }
    public ref EntityBlackboard System => ref *_system;

    /// <summary>A track on the master.</summary>
    public static NativeActionSequence Track(params IAction[] actions) => new() { Actions = [.. actions] };

    /// <summary>A routine with one track on the master, as content has it.</summary>
    public static Routine Read(string actions)
    {
        ContentAssembly.Register(typeof(Routine).Assembly);
        var json = $$"""
            { "$type": "RoutineAsset", "data": { "Name": "Strike", "Action": { "_Actions": [
                { "$type": "NativeActionSequence", "Apply2": "Master", "_Actions": [{{actions}}] }] } } }
            """;
        return ((RoutineAsset)new RecordReader(new NoAssets())
            .ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(json), "strike.json"))).data;
    }

    public VersionedIndex Launch(Routine routine, LaunchIntent intent = LaunchIntent.Normal)
    {
        var data = routine.Compile(_actions, Tick, CombatRuntimeType.Normal);
        var targets = stackalloc EntityNode*[Targets.Length];
        for (var i = 0; i < Targets.Length; i++)
            targets[i] = World.Node(Targets[i]);
        Refresh();
        var solo = data.SoloPriority > 0 ? _context.Accessor.Get<SoloTaskComponent>(World.Node(Master)) : null;
        var index = Dispatcher.Dispatch(
            Frame, data, World.Node(Master), solo, targets, Targets.Length, World.Node(Launcher), new(1, 2, 3, 4), intent);
        if (index.NotNull)
            _running.Add(index);
        return index;
    }

    public VersionedIndex Launch(params NativeActionSequence[] tracks) => Launch(new Routine { Action = { Actions = [.. tracks] } });

    public NativeRoutine* Get(VersionedIndex routine) => Dispatcher.Routines[routine];

    public NativeTrackRuntime* GetTrack(VersionedIndex routine, int index) => Dispatcher.Tracks[Get(routine)->GetTrack(index)];

    /// <summary>Runs all routines for one frame of the world, and releases those that ended in the one before.</summary>
    public void Run(int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            Refresh();
            foreach (var index in _running.FindAll(index => Get(index)->HasCode(NativeActionCode.Disposed)))
            {
                Dispatcher.Release(index);
                _running.Remove(index);
            }
            RunOnly(1);
        }
    }

    /// <summary>The same without looking for entities that have moved, and for routines that have ended.</summary>
    public void RunOnly(int frames)
    {
        fixed (NativeActionEx* context = &_context)
        {
            for (var i = 0; i < frames; i++)
            {
                context->Time = new(Frame);
                foreach (var index in _running)
                    Get(index)->Update(Dispatcher.Tracks, context);
                Frame++;
            }
        }
    }

    /// <summary>Calls one action on the first track of a routine.</summary>
    public NativeActionNodeReturn Call(INativeActionWrapper action, VersionedIndex routine, int frame = 0)
    {
        var first = _actions.Count;
        NativeActionHelper.Append(_actions, action, Tick, CombatRuntimeType.Normal);
        Refresh();
        fixed (NativeActionEx* context = &_context)
            return NativeActionEx.TickAction(_actions.Array + first, GetTrack(routine, 0), context, frame);
    }

    public void Dispose()
    {
        foreach (var index in _running)
            Dispatcher.Release(index);
        Dispatcher.Dispose();
        _actions.Dispose();
        NativeMemory.Free(_system, AllocatorKind.Persistent);
        World.Dispose();
    }

    private void Refresh()
    {
        World.Refresh();
        _context = new()
        {
            SystemBlackboard = _system,
            Time = new(Frame),
            Tick = Tick,
            Nodes = World.World.Values->Nodes,
            Accessor = World.World.Values->Accessor,
            Spawner = World.World.Values->Spawner,
            Actions = _actions,
            HitWriter = World.World.Values->Hits.GetHits(World.World.Time.Frame + 1),
        };
    }
}
