using Engine.Jobs;
using Engine.Machine;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>A system that is an object: it runs on the main thread and may hand jobs to the workers.</summary>
public abstract class WorldSystem
{
    private EntityWorld? _world;
    private bool _isRunning;

    /// <summary>Available from the create step on.</summary>
    public ref SystemState State => ref (_world ?? throw new InvalidOperationException($"{this} isn't in a world.")).State;

    public void Update()
    {
        var world = State.World;
        world.Version++;
        var outer = JobSystem.Failures;
        JobSystem.Failures = world.Failures;
        try
        {
            if (!_isRunning)
            {
                _isRunning = true;
                OnStartRunning();
            }
            OnUpdate();
        }
        finally { JobSystem.Failures = outer; }
    }

    protected virtual void OnCreate() { }

    /// <summary>Called before the first update.</summary>
    protected virtual void OnStartRunning() { }

    /// <summary>Called before the system is destroyed, if it has ever been updated.</summary>
    protected virtual void OnStopRunning() { }

    protected virtual void OnDestroy() { }

    protected abstract void OnUpdate();

    internal void Create(EntityWorld world)
    {
        _world = world;
        OnCreate();
    }

    internal void Destroy()
    {
        try
        {
            if (_isRunning)
                OnStopRunning();
        }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
        try { OnDestroy(); }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
    }
}

/// <summary>A system that is a value in native memory, at an address that stays.</summary>
public interface IUnmanagedSystem
{
    void OnCreate(ref SystemState state);
    void OnUpdate(ref SystemState state);
    void OnDestroy(ref SystemState state) { }
}

internal sealed unsafe class UnmanagedSystem<T> : WorldSystem where T : unmanaged, IUnmanagedSystem
{
    private T* _value;

    public ref T Value
    {
        get
        {
            if (_value == null)
                throw new ObjectDisposedException(typeof(T).Name);
            return ref *_value;
        }
    }

    protected override void OnCreate()
    {
        _value = NativeMemory.AllocateZeroed<T>(1, AllocatorKind.Persistent);
        try { Value.OnCreate(ref State); }
        catch
        {
            Free();
            throw;
        }
    }

    protected override void OnUpdate()
    {
        var world = State.World;
        world.UnmanagedUpdates++;
        try { Value.OnUpdate(ref State); }
        finally { world.UnmanagedUpdates--; }
    }

    protected override void OnDestroy()
    {
        try { Value.OnDestroy(ref State); }
        finally { Free(); }
    }

    private void Free()
    {
        NativeMemory.Free(_value, AllocatorKind.Persistent);
        _value = null;
    }
}

/// <summary>Names a system of a world, whatever its kind.</summary>
public readonly record struct SystemHandle
{
    /// <summary>The system's number, from 1 on, so that the empty handle names no system.</summary>
    internal readonly int Number;
    internal readonly int World;

    internal SystemHandle(int number, int world)
    {
        Number = number;
        World = world;
    }
}

/// <summary>
/// Updates its systems in the order in which they were added, and ends with all their jobs done. A system that throws is logged, and
/// the next one goes on.
/// </summary>
public class SystemGroup : WorldSystem
{
    private readonly List<WorldSystem> _systems = [];

    public void Add(WorldSystem system) => _systems.Add(system);

    public void Add(SystemHandle system) => Add(State.World.Find(system));

    /// <summary>A system may end its world: then the rest of the group isn't there any more.</summary>
    protected override void OnDestroy() => _systems.Clear();

    protected override void OnUpdate()
    {
        var failures = State.World.Failures;
        for (var i = 0; i < _systems.Count; i++)
        {
            try { _systems[i].Update(); }
            catch (Exception exception) { failures.Add(exception); }
        }
        JobSystem.CompleteAll();
    }
}
