using System.Runtime.CompilerServices;
using Engine.Jobs;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>Entities and the systems that work on them. It never runs by itself: its owner updates its groups.</summary>
public sealed unsafe class EntityWorld : IDisposable
{
    /// <summary>The living worlds by number. A number is never used again, and 0 is none.</summary>
    private static readonly List<EntityWorld?> Worlds = [null];

    private readonly List<WorldSystem> _systems = [];
    private SystemState* _state;
    private bool _isEnding;

    public EntityWorld(string name)
    {
        Name = name;
        Number = Worlds.Count;
        Worlds.Add(this);
        EntityManager = new(this);
        _state = NativeMemory.AllocateZeroed<SystemState>(1, AllocatorKind.Persistent);
        *_state = new(Number);
    }

    public string Name { get; }

    public EntityManager EntityManager { get; }

    public ref SystemState State
    {
        get
        {
            ObjectDisposedException.ThrowIf(_state == null, this);
            return ref *_state;
        }
    }

    /// <summary>A version that grows with every update of a system.</summary>
    public uint Version { get; internal set; }

    internal int Number { get; }

    internal JobHandle Dependency { get; set; }

    /// <summary>The log of what systems and their jobs throw.</summary>
    internal FailureLog Failures { get; } = new();

    /// <summary>How many unmanaged systems are in the midst of an update.</summary>
    internal int UnmanagedUpdates { get; set; }

    /// <summary>Runs the system's create step. Nothing but a group, or the owner, updates it.</summary>
    public SystemHandle Add(WorldSystem system)
    {
        ObjectDisposedException.ThrowIf(_state == null || _isEnding, this);
        system.Create(this);
        _systems.Add(system);
        return new(_systems.Count, Number);
    }

    /// <summary>Makes a zeroed system and runs its create step.</summary>
    public SystemHandle Add<T>() where T : unmanaged, IUnmanagedSystem => Add(new UnmanagedSystem<T>());

    /// <summary>The record of an unmanaged system, for as long as the world lives.</summary>
    public ref T Get<T>(SystemHandle system) where T : unmanaged, IUnmanagedSystem => ref ((UnmanagedSystem<T>)Find(system)).Value;

    /// <summary>The record of the first system of this type, or null.</summary>
    public T* Find<T>() where T : unmanaged, IUnmanagedSystem
    {
        foreach (var system in _systems)
        {
            if (system is UnmanagedSystem<T> found)
                return (T*)Unsafe.AsPointer(ref found.Value);
        }
        return null;
    }

    /// <summary>
    /// Does something for the world outside its systems' updates, with the same care: what it and its jobs throw is logged once, and then
    /// only counted.
    /// </summary>
    public void Guard<T>(T subject, Action<T> action)
    {
        var outer = JobSystem.Failures;
        JobSystem.Failures = Failures;
        try { action(subject); }
        catch (Exception exception) { Failures.Add(exception); }
        finally { JobSystem.Failures = outer; }
    }

    /// <summary>
    /// Destroys the systems, the last first and with the entities still there, and then everything else. A managed system may end its
    /// own world; a job and an unmanaged system may not.
    /// </summary>
    public void Dispose()
    {
        if (_state == null || _isEnding)
            return;
        EntityManager.BeginChange();
        if (UnmanagedUpdates != 0)
            throw new InvalidOperationException("An unmanaged system can't end its own world: it lies in that world's memory.");
        _isEnding = true;
        for (var i = _systems.Count - 1; i >= 0; i--)
            _systems[i].Destroy();
        JobSystem.CompleteAll();
        EntityManager.Dispose();
        Worlds[Number] = null;
        NativeMemory.Free(_state, AllocatorKind.Persistent);
        _state = null;
    }

    internal static EntityWorld At(int number) => Worlds[number]
        ?? throw new ObjectDisposedException(nameof(EntityWorld), "This belongs to a world that has ended, or it was never made.");

    internal WorldSystem Find(SystemHandle system)
    {
        ObjectDisposedException.ThrowIf(_state == null, this);
        return system.World == Number
            ? _systems[system.Number - 1]
            : throw new ArgumentException("The system belongs to another world, or the handle was never made.", nameof(system));
    }
}
