using System.Collections;
using Engine.Jobs;
using Engine.Memory;
using Engine.Objects;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.App;

public enum CombatSimulationStatus
{
    /// <summary>The simulation's content is still loading.</summary>
    Launching,
    Running,
    Stop,
}

/// <summary>A world that runs ahead of another one, which waits for it.</summary>
public class CombatSimulation(CombatWorld parent, Snapshot snapshot, Action? callback)
{
    public CombatWorld Parent { get; } = parent;

    /// <summary>The simulation's own copy of what it begins with.</summary>
    public Snapshot Snapshot { get; } = new(snapshot.Array, AllocatorKind.Persistent);

    /// <summary>Called when the simulation has ended.</summary>
    public Action? Callback { get; } = callback;

    public CombatSimulationStatus Status { get; set; }

    /// <summary>The simulation's map, from its start on.</summary>
    public MapNode? Map { get; set; }

    public CombatWorld? World { get; set; }
}

public class SimulationLauncherWrapper : ConfigurableComponentWrapper<SimulationLauncher>
{
    /// <summary>How many times as fast as a fight a simulation is played.</summary>
    public float SimulateSpeed = 10;
}

/// <summary>Lets simulations run beside the worlds that ask for them, and hands over what has come of them.</summary>
public class SimulationLauncher : WorldLauncher<SimulationLauncherWrapper>, IUpdate, IDestroyable
{
    /// <summary>How far the ids of a simulation's new entities may lie apart, which is enough for 65,536 of them.</summary>
    private const int RoomForIds = 1 << 21;

    private readonly List<CombatSimulation> _simulations = new(4);
    private int _launching;

    /// <summary>Simulates what lies on top of the snapshots. The parent stands still until the simulation is stopped.</summary>
    public void StartSimulation(CombatWorld parent, Action? callback)
    {
        var snapshot = _snapMgr.Peek();
        var simulation = new CombatSimulation(parent, snapshot, callback);
        _simulations.Add(simulation);
        Load(snapshot);
        _launching++;
        parent.Pause(simulation);
        Log.Info("Launch Simulation Combat count = {0} \r\n {1}", _launching, snapshot);
    }

    /// <summary>Ends a simulation. Its new entities join the parent; what else it has changed can't be taken over.</summary>
    /// <param name="world">That of the simulation.</param>
    /// <param name="compared">What the simulation has come to.</param>
    /// <param name="loses">What it has lost.</param>
    /// <param name="adds">What is new in it.</param>
    /// <param name="updates">What was there before.</param>
    /// <param name="components">The serialisers of the components that the parent is to take over.</param>
    /// <param name="excludes">Nothing reads it.</param>
    public void StopSimulation(CombatWorld world, Snapshot compared, UnmanagedBuffer<SnapshotCompareIndex> loses,
        UnmanagedBuffer<SnapshotCompareIndex> adds, UnmanagedBuffer<SnapshotCompareIndex> updates, int[] components, int[] excludes)
    {
        var simulation = _simulations.Find(one => one.World == world)
            ?? throw new InvalidOperationException($"{world} is no running simulation.");
        Remove(simulation);
        RoutineManager.Instance.Start(Exit(simulation));
        if (loses.Count > 0 || (updates.Count > 0 && components.Length > 0))
            throw new NotImplementedException("Only the new entities of a simulation can join its parent.");
        var job = new AppendNewJob { Spawner = simulation.Parent.EntitySystem.Spawner, Compared = compared, Appends = adds };
        JobSystem.ScheduleParallelFor(job, adds.Count, 1).Complete();
    }

    public void Update()
    {
        if (_launching == 0 || !_loader.Finished)
            return;
        foreach (var simulation in _simulations.FindAll(one => one.Status == CombatSimulationStatus.Launching))
        {
            try { Begin(simulation); }
            catch (Exception exception)
            {
                Log.Exception(exception);
                Remove(simulation);
            }
            _launching--;
        }
    }

    public void Destroy()
    {
        while (_simulations.Count > 0)
            Remove(_simulations[^1]);
    }

    private void Remove(CombatSimulation simulation)
    {
        _simulations.Remove(simulation);
        simulation.Parent.Resume(simulation);
        simulation.Snapshot.Dispose();
    }

    private void Begin(CombatSimulation simulation)
    {
        Log.Info("Simulation Combat Loaded count = {0} simulation={1}", _launching, simulation.Snapshot);
        simulation.Status = CombatSimulationStatus.Running;
        (simulation.Map, simulation.World) = Open(simulation.Snapshot, CombatRuntimeType.Simulation);
        simulation.World.PlaySpeed = data.SimulateSpeed;
        // What is new in it may join the parent, where no other may have its id: not even out of a second simulation.
        var ids = simulation.Parent.EntitySystem.Spawner.TaskIdentityGetter;
        var first = ids.Get();
        simulation.World.EntitySystem.Spawner.TaskIdentityGetter.Pass(first);
        ids.Pass(first + RoomForIds);
    }

    private static IEnumerator Exit(CombatSimulation simulation)
    {
        yield return WaitForEndOfFrame.Instance;
        try { simulation.Callback?.Invoke(); }
        finally { Close(simulation.Map!); }
    }

    private struct AppendNewJob : IJobFor
    {
        public EntitySpawner Spawner;
        public Snapshot Compared;
        public UnmanagedBuffer<SnapshotCompareIndex> Appends;

        public readonly void Execute(int index) => Spawner.AddSnap(Compared[Appends.Get(index).Compared], EntitySnapType.Create);
    }
}
