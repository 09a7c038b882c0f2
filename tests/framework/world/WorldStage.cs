using Engine.Content;
using Engine.Entities;
using Engine.Jobs;
using Engine.Machine;
using Engine.Memory;
using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Tests.World;

/// <summary>
/// A running world with the systems that a test names, in their order. It ticks when the test says so. Whatever was logged as an error
/// and not read fails the test at its end.
/// </summary>
/// <example><code>
/// using var stage = new WorldStage(new AgingSystemWrapper { Step = 2 });
/// var entity = stage.Create(new EntityLevel(5));
/// stage.Tick();
/// Assert.Equal(7, stage.Get&lt;EntityLevel&gt;(entity).Value);
/// </code></example>
public sealed unsafe class WorldStage : IClock, IDisposable
{
    private readonly IClock _clockBefore = GameTime.Clock;
    private readonly Root _root = new();
    private readonly bool _ownsNodes;
    private UnmanagedArray<int> _accessedTypes;
    private EntityArchetype _living;
    private int _instances = 100;

    public WorldStage(params ICombatSystemWrapper[] systems) : this(CombatRuntimeType.Normal, Data(systems)) { }

    public WorldStage(CombatRuntimeType type, CombatWorldData data)
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        ContentAssembly.Register(typeof(WorldStage).Assembly);
        ConsoleLog.Written += Logged;
        Notes.Read(); // Those of another test.
        GameTime.Clock = this;
        FrameLoop.Run();

        World = new(1, data, type);
        _root.AddComponent(World);
        _root.Initialize();
        // Without the entity system there are nodes and access all the same.
        _ownsNodes = !World.Values->Nodes.IsCreated;
        if (_ownsNodes)
        {
            World.Values->Nodes = new(1024);
            World.Values->Accessor = new(128);
            _accessedTypes = new((int)FastAccessorIndex.MAX_NONE, AllocatorKind.Persistent);
            FastAccessorIndexInitializer.InitFastAccessorIndexArray(_accessedTypes);
        }
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
    }

    public CombatWorld World { get; }

    public EntityManager Entities => World.EntityManager;

    /// <summary>The jobs run here, in order, unless there are workers.</summary>
    public int Workers { init => JobSystem.WorkerCount = value; }

    public double Seconds { get; private set; }
    public DateTime UtcNow => DateTime.UnixEpoch.AddSeconds(Seconds);

    /// <summary>The first lines of what was logged as an error.</summary>
    public List<string> Errors { get; } = [];

    /// <summary>Frames that last as long as a tick at full speed.</summary>
    public void Tick(int count = 1)
    {
        for (var i = 0; i < count; i++)
            RunFrame(1.0 / World.Tick.Rate);
    }

    public void RunFrame(double seconds)
    {
        Wind(seconds);
        Refresh();
        World.Update();
    }

    /// <summary>Lets the accessor find all entities where they are now, as before every frame.</summary>
    public void Refresh()
    {
        if (!_ownsNodes)
            return;
        ref var state = ref World.World.State;
        var query = state.Begin().All<EntityNodeComponent, EntityInstanceId>().Finish(state);
        var accessor = World.Values->Accessor;
        accessor.Chunks.Clear();
        state.Dispatch(new RandomAccessorJob { TypeIndices = _accessedTypes, Accessor = accessor, Nodes = World.Values->Nodes }, query)
            .Complete();
    }

    /// <summary>Begins a frame, in which the world hasn't been updated yet.</summary>
    public void Wind(double seconds)
    {
        Seconds += seconds;
        FrameLoop.Run();
    }

    /// <summary>Takes the world away, as its map does.</summary>
    public void End()
    {
        if (_root.bDestroyed)
            return;
        if (_ownsNodes)
        {
            World.Values->Nodes.Dispose();
            World.Values->Accessor.Dispose();
            _accessedTypes.Dispose();
        }
        _root.runner.Active = false;
        _root.Destroy();
    }

    /// <summary>A living entity with a node, as it is from its second tick on, and with nothing else.</summary>
    public Entity Create(int id = 0, Entity parent = default, Entity group = default)
    {
        if (_living == default)
        {
            _living = Entities.CreateArchetype([
                CombatSystem.RW<EntityNodeComponent>(), CombatSystem.RW<EntityLived>(), CombatSystem.RW<EntityId>(),
                CombatSystem.RW<EntityInstanceId>(), CombatSystem.RW<EntityClassify>(), CombatSystem.RW<EntitySetting>(),
                CombatSystem.RW<EntityTimeData>(), CombatSystem.RW<EntityAbilitySwitch>(), CombatSystem.RW<EntityCount>(),
            ]);
        }
        var entity = Entities.Create(_living);
        var nodes = World.Values->Nodes;
        var node = nodes.Create(entity, id, ++_instances, null, null, null);
        if (parent != Entity.Null)
            nodes[parent]->Add(node, true);
        if (group != Entity.Null)
            nodes[group]->AddMember(node, true);
        Set(entity, new EntityId(id));
        Set(entity, new EntityInstanceId(_instances));
        Set(entity, new EntityCount(1));
        Set(entity, new EntityTimeData(int.MaxValue, 0, 0));
        var lived = default(EntityLived);
        lived.Born(World.Time.Frame, int.MaxValue);
        Set(entity, lived);
        return entity;
    }

    /// <summary>The same with a component.</summary>
    public Entity Create<T>(T component) where T : unmanaged, IEntityComponent
    {
        var entity = Create();
        Set(entity, component);
        return entity;
    }

    public EntityNode* Node(Entity entity) => World.Values->Nodes[entity];

    public T Get<T>(Entity entity) where T : unmanaged, IEntityComponent => Entities.Get<T>(entity);

    /// <summary>Adds the component if the entity lacks it.</summary>
    public void Set<T>(Entity entity, T value) where T : unmanaged, IEntityComponent => Entities.Add(entity, value);

    /// <summary>The one error since the last look.</summary>
    public string ReadError()
    {
        var error = Assert.Single(Errors);
        Errors.Clear();
        return error;
    }

    public void Dispose()
    {
        End();
        JobSystem.WorkerCount = 0;
        GameTime.Clock = _clockBefore;
        ConsoleLog.Written -= Logged;
        Assert.Empty(Errors);
    }

    private static CombatWorldData Data(ICombatSystemWrapper[] systems)
    {
        var group = new CombatSimulationGroupWrapper();
        foreach (var system in systems)
            group.systems.Add(system);
        return new() { Name = "Stage", groups = { group } };
    }

    private void Logged(LogLevel level, string text)
    {
        if (level < LogLevel.Error)
            return;
        lock (Errors)
            Errors.Add(text.Split('\n')[0]);
    }

    private sealed class Root : RunnableNode, IRootNode;
}
