/*
 * Runs 250 copies of one compiled routine and measures a tick of them all. SetUp builds the
 * context, gives it a node for each routine's owner, compiles the routine and launches it; Tick
 * then advances the frame and updates each running routine. Dispatcher, data and context belong
 * together: routines are dispatched from the data and updated with the dispatcher's tracks and the
 * context, so these must live until CleanUp.
 */
using BenchmarkDotNet.Attributes;
using Engine.Entities;
using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Benchmarks;

/// <summary>What the skills of a fight cost while they run: each calculates in every frame, waits, and has something ahead.</summary>
public unsafe class RoutineBenchmarks
{
    private const int Routines = 250;

    /// <summary>The frames after which all routines begin anew.</summary>
    private const int Frames = 10_000;

    private readonly List<VersionedIndex> _running = [];
    private NativeRoutineDispatcher _dispatcher;
    private NativeRoutineData _data;
    private NativeActionEx* _context;

    [GlobalSetup]
    public void SetUp()
    {
        _dispatcher = new(Routines);
        // Lives outside the garbage-collected heap, because it is passed on as a pointer. It comes
        // zeroed, so the frame starts at 0.
        _context = (NativeActionEx*)NativeMemory.AllocateZeroed(sizeof(NativeActionEx), 8, AllocatorKind.Persistent);
        _context->Tick = new(30);
        _context->Nodes = new(1024);
        _context->Actions = new(16, AllocatorKind.Persistent);
        // Launch looks the nodes up by the same pairs, from (1, 1) to (250, 1).
        for (var i = 1; i <= Routines; i++)
            _context->Nodes.Create(new Entity(i, 1), 1, i, null, null, null);
        var calculate = new SkillCalculateFloatAction { A = 1, B = 2, Write = new(RoutineScope.Track, 0) };
        var later = new DebugActionWrapper { Time = 900 };
        var routine = new Routine
        {
            Action =
            {
                Actions =
                [
                    Track(new NativeLoopContainer { m_Duration = 1000, Loop = 30_000, Actions = [calculate, calculate] }),
                    Track(new SkillWaitingActionWrapper { Value = 1000, options = SkillConditionOptions.WaitingLocally }),
                    Track(new NativeLoopContainer { m_Duration = 1000, Loop = 1, Actions = [calculate, later] }),
                    Track(calculate, later),
                ],
            },
        };
        // Compiled once, into the context's own actions; all 250 routines are dispatched from this
        // data. It has to precede Launch, which reads it.
        _data = routine.Compile(_context->Actions, _context->Tick, CombatRuntimeType.Normal);
        Launch();
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        _dispatcher.Dispose();
        _context->Nodes.Dispose();
        _context->Actions.Dispose();
        // Comes last, since the nodes and actions above are reached through this pointer.
        NativeMemory.Free(_context, AllocatorKind.Persistent);
    }

    [Benchmark]
    [Bound("a tick of 250 routines with four tracks each", Nanoseconds = 100_000)]
    public void Tick()
    {
        // Counts up first, so the first tick is frame 1 and frame 10,000 launches anew before it
        // updates. That launch falls into the measured time, but into one tick of 10,000.
        if (++_context->Time.Frame % Frames == 0)
            Launch();
        foreach (var index in _running)
            _dispatcher.Routines[index]->Update(_dispatcher.Tracks, _context);
    }

    private static NativeActionSequence Track(params IAction[] actions) => new() { Actions = [.. actions] };

    private void Launch()
    {
        // Gives the old routines back before their indices are forgotten. At the first launch the
        // list is empty, and nothing is released.
        foreach (var index in _running)
            _dispatcher.Release(index);
        _running.Clear();
        for (var i = 1; i <= Routines; i++)
        {
            // The routine's owner is passed in two places of the dispatch.
            var master = _context->Nodes[new Entity(i, 1)];
            _running.Add(_dispatcher.Dispatch(_context->Time.Frame, _data, master, null, null, 0, master, default, LaunchIntent.Normal));
        }
    }
}
