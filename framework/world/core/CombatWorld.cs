using Engine.Entities;
using Engine.Jobs;
using Engine.Machine;
using Engine.Memory;
using Framework.Base;

namespace Framework.World;

/// <summary>
/// Owns a world of entities and runs it: in each frame first the input systems, then the ticks that are due, and at last the render
/// systems. All that lives in the world counts its time in ticks.
/// </summary>
public sealed unsafe class CombatWorld(int uid, CombatWorldData info, CombatRuntimeType type)
    : ConfigurableNode<CombatWorldData>(uid, info), IUpdate
{
    /// <summary>The most real time in seconds that a frame may count.</summary>
    private const float LongestFrame = 0.1f;

    private static int _lastVersion = 99;

    private readonly CombatTimer _timer = new(info.TickRate, 1, LongestFrame);
    private readonly Dictionary<Type, CombatSystem> _managed = [];
    private readonly List<SysItem> _systems = [];
    private readonly List<CombatSystemGroup> _groups = [];
    private readonly List<IInputUpdate> _inputs = [];
    private readonly List<IRenderUpdate> _renders = [];

    /// <summary>The entity storage, which exists from the initialisation on.</summary>
    public EntityWorld World { get; private set; } = null!;

    public EntityManager EntityManager => World.EntityManager;

    /// <summary>The values that all systems read. They are freed with the world.</summary>
    public WorldValues* Values { get; private set; }

    public CombatRuntimeType RuntimeType { get; } = type;

    public CombatTick Tick { get; } = new(info.TickRate);

    public CombatTime Time { get; private set; }

    /// <summary>The world's own entity, which is created first.</summary>
    public Entity Singleton { get; private set; }

    /// <summary>Access to entities for code outside systems. Only worlds with an entity system have it.</summary>
    public EntitySystemBusinessHelper EntitySystem { get; private set; } = null!;

    public EntityNode* SingletonNode => Values->Nodes[Singleton];

    /// <summary>A number that is unique among the worlds of this run.</summary>
    public int Version { get; } = ++_lastVersion;

    /// <inheritdoc cref="CombatTimer.PlaySpeed"/>
    public float PlaySpeed { get => _timer.PlaySpeed; set => _timer.PlaySpeed = value; }

    /// <inheritdoc cref="CombatTimer.fTime"/>
    public float fTime => _timer.fTime;

    /// <summary>The game time of the last frame in which the world ran, in seconds.</summary>
    public float Delta => _timer.fDelta;

    /// <summary>The real time of the last frame in seconds.</summary>
    public float RealDelta => _timer.fUnlimitedDelta;

    /// <inheritdoc cref="CombatTimer.Interpolate"/>
    public float Interpolate => (float)_timer.Interpolate;

    /// <summary>Whether ticks come. Otherwise the world stands still, whatever the reason.</summary>
    public bool IsRunning => _timer.IsRunning && _timer.PlaySpeed > 0;

    /// <inheritdoc cref="CombatTimer.Pause"/>
    public void Pause(object holder) => _timer.Pause(holder);

    /// <inheritdoc cref="CombatTimer.Freeze"/>
    public void Freeze(object holder) => _timer.Freeze(holder);

    /// <inheritdoc cref="CombatTimer.Stop"/>
    public void Stop(object holder) => _timer.Stop(holder);

    /// <inheritdoc cref="CombatTimer.Start"/>
    public void Resume(object holder) => _timer.Start(holder);

    public T GetSingleton<T>() where T : unmanaged, IEntityComponent => EntityManager.Get<T>(Singleton);

    public void SetSingleton<T>(T value) where T : unmanaged, IEntityComponent
    {
        EntityManager.Set(Singleton, value);
        if (typeof(T) == typeof(SystemEnabledComponent))
            Values->Enabled = *(SystemEnabledComponent*)&value;
        if (typeof(T) == typeof(SpeedNumberComponent))
            Values->SpeedNumber = *(SpeedNumberComponent*)&value;
        if (typeof(T) == typeof(NavVersion))
            Values->NavVersion = *(NavVersion*)&value;
    }

    /// <summary>The managed system of exactly this type.</summary>
    public T? GetEcsSystem<T>() where T : CombatSystem => _managed.GetValueOrDefault(typeof(T)) as T;

    /// <summary>The first managed system of type T, in the order of updates.</summary>
    public T? FindSystem<T>() where T : class
    {
        foreach (var item in _systems)
        {
            if (item.System is T found)
                return found;
        }
        return null;
    }

    public void SetSystemsEnabled(SystemTagMask mask, bool enabled)
    {
        var value = Values->Enabled;
        value.SetSystemsEnabled(mask, enabled);
        SetSingleton(value);
    }

    /// <summary>
    /// Starts the world with the entities of a snapshot, which exist from the first tick on, and continues its counters. To be called
    /// before that tick.
    /// </summary>
    public void Restore(Snapshot snapshot)
    {
        var requests = Values->Spawner.Snaps;
        var world = snapshot.World;
        if (world.InstanceId == 0)
        {
            Log.Error("world instance Id shouldn't be Zero");
            world.InstanceId = Values->Spawner.TaskIdentityGetter.Get();
        }
        // Parts of a map that were ready at once have already requested their entities.
        var asked = new EntitySnapsStream(requests, AllocatorKind.Temporary);
        requests.CopyFrom(snapshot.Array);
        // Some snapshots store the singleton as a common request.
        var singleton = requests[0];
        singleton.Type = EntitySnapType.WorldSingleton;
        for (var i = 0; i < asked.SnapCount; i++)
            requests.AddSnap(asked[i]);
        asked.Dispose();
        for (var i = 0; i < snapshot.TotalCount; i++)
            Values->Spawner.TaskIdentityGetter.Pass(requests[i].InstanceId);

        SetSingleton(new EntityId(world.Id));
        if (world.TryFind(ComponentSerializerConstant.CombatTime, out var time))
            SetTime(*(int*)time.Data);
    }

    public override void OnStart()
    {
        base.OnStart();
        _timer.Start(this);
    }

    public override void OnEnd()
    {
        base.OnEnd();
        _timer.Stop(this);
    }

    public void Update()
    {
        if (GameTime.Delta > 0 && _timer.IsRunning)
        {
            var due = _timer.Tick();
            for (var i = 0; i < _inputs.Count; i++)
                World.Guard(_inputs[i], static system => system.InputUpdate());
            JobSystem.StartScheduled();
            for (; due > 0 && _timer.IsRunning; due--)
                _NewFrame();
        }
        for (var i = 0; i < _renders.Count; i++)
            World.Guard(_renders[i], static system => system.RenderUpdate());
    }

    protected override IConfigurableComponent? CreateComponent(IConfigurableComponentWrapper? wrapper) =>
        wrapper is not ICombatRuntimeTypeFilter filter || filter.CanRun(RuntimeType) ? base.CreateComponent(wrapper) : null;

    protected override void OnAfterInitialized()
    {
        base.OnAfterInitialized();
        // It stands until the node starts, even if somebody else holds it and lets go before that.
        _timer.Pause(this);
        World = new(Info.Name);
        Values = NativeMemory.AllocateZeroed<WorldValues>(1, AllocatorKind.Persistent);
        Values->Tick = Tick;
        Values->RuntimeType = RuntimeType;
        Values->Enabled = new(SystemEnabledComponent.All);
        foreach (var wrapper in Info.groups)
        {
            if (wrapper is not { Enabled: true } || wrapper.Create() is not { } group)
                continue;
            _groups.Add(group);
            World.Add(group);
            group.GenerateSystems(_systems, RuntimeType);
        }
        CreateSingleton();
        // Systems look each other up in their create steps, so all of them are made first.
        foreach (var item in _systems)
        {
            if (!item.Wrapper.Unmanaged)
                Register(item);
        }
        foreach (var item in _systems)
        {
            if (item.Wrapper.Unmanaged)
                item.Group.Add(((UnmanagedCombatSystemWrapper)item.Wrapper).CreateUnmanaged(World));
            else if (item.System != null)
                item.Group.Add(World.Add(item.System));
        }
        if (Values->Nodes.IsCreated)
            EntitySystem = new(this);
    }

    protected override void OnDestroy()
    {
        // A system may end its own world. The rest of that frame is then skipped.
        _timer.Stop(this);
        _inputs.Clear();
        _renders.Clear();
        _groups.Clear();
        World?.Dispose();
        NativeMemory.Free(Values, AllocatorKind.Persistent);
        Values = null;
        base.OnDestroy();
    }

    private void CreateSingleton()
    {
        var types = new List<ComponentType>();
        types.Attach<EntitySetting>();
        types.Attach<EntityId>();
        types.Attach<EntityInstanceId>();
        types.Attach<CombatTime>();
        types.Attach<CombatTick>();
        types.Attach<EntityBlackboard>();
        types.Attach<CombatType>();
        types.Attach<SystemEnabledComponent>();
        types.Attach<WorldNodeContext>();
        types.Attach<WorldValuesAddress>();
        foreach (var item in _systems)
            (item.Wrapper as ISingletonArchetypeBuilder)?.BuildArchetype(types);

        Singleton = EntityManager.Create(EntityManager.CreateArchetype([.. types]));
        SetSingleton(new EntitySetting(0, EntityExclusion.Independent, -1, 0));
        SetSingleton(Tick);
        SetSingleton(new CombatType(RuntimeType));
        SetSingleton(Values->Enabled);
        SetSingleton(new WorldValuesAddress(Values));
        EntityManager.SetManaged(Singleton, new WorldNodeContext(this));
    }

    private void Register(SysItem item)
    {
        if (item.Wrapper.Create() is not { } system)
            return;
        _managed.Add(system.GetType(), system);
        system.World = this;
        item.System = system;
        if (system is IInputUpdate input)
            _inputs.Add(input);
        if (system is IRenderUpdate render)
            _renders.Add(render);
    }

    /// <summary>Runs one tick at once, even if the world is stopped.</summary>
    public void _NewFrame()
    {
        SetTime(Time.Frame + 1);
        for (var i = 0; i < _groups.Count; i++)
            _groups[i].Update();
    }

    private void SetTime(int frame)
    {
        Time = new(frame);
        Values->Time = Time;
        SetSingleton(Time);
    }
}
