using Engine.Jobs;
using Engine.Memory;

namespace Engine.Entities;

/// <summary>Entities and the systems that work on them. It never runs by itself: its owner updates its groups.</summary>
public sealed unsafe class EntityWorld : IDisposable
{
    /// <summary>By number, those that live. No number is used again, and 0 is none.</summary>
    private static readonly List<EntityWorld?> Worlds = [null];

    private readonly List<WorldSystem> _systems = [];
    private SystemState* _state;

    public EntityWorld(string name)
    {
        Name = name;
        EntityManager = new(this);
        Number = Worlds.Count;
        Worlds.Add(this);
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

    /// <summary>Rises with every update of a system.</summary>
    public uint Version { get; internal set; }

    internal int Number { get; }

    internal JobHandle Dependency { get; set; }

    /// <summary>Runs the system's create step. Nothing but a group, or the owner, updates it.</summary>
    public SystemHandle Add(WorldSystem system)
    {
        system.Create(this);
        _systems.Add(system);
        return new(_systems.Count);
    }

    /// <summary>Makes a zeroed system and runs its create step.</summary>
    public SystemHandle Add<T>() where T : unmanaged, IUnmanagedSystem => Add(new UnmanagedSystem<T>());

    public ref T Get<T>(SystemHandle system) where T : unmanaged, IUnmanagedSystem => ref *((UnmanagedSystem<T>)Find(system)).Value;

    /// <summary>Destroys the systems, the last first and with the entities still there, and then everything else.</summary>
    public void Dispose()
    {
        if (_state == null)
            return;
        JobSystem.CompleteAll();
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

    internal WorldSystem Find(SystemHandle system) => _systems[system.Number - 1];
}
