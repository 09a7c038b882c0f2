/*
 * Checks the lifetime of worlds and systems: the order of callbacks, who may end a world and when,
 * what handles of dead or foreign worlds do, and how failures are logged. The test systems write
 * their callbacks into the static list Steps, which the tests compare with the expected sequence.
 * Managed takes an action to run within its update, while Ender, Failing and the jobs each act out
 * one special case. As in the manager's tests, the count of persistent blocks must be the same
 * after the world's end as before its start.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Machine;
using Engine.Memory;

namespace Engine.Tests.Entities;

public sealed unsafe class EntityWorldTests : IDisposable
{
    /// <summary>
    /// Static so that the unmanaged system, which is created without arguments, reaches it too. The
    /// constructor empties it, as it outlasts a single test.
    /// </summary>
    private static readonly List<string> Steps = [];

    /// <summary>
    /// Stands before the world because initializers run in the order of the text; the other way
    /// round the world's own blocks would be counted.
    /// </summary>
    private readonly int _liveBlocks = NativeMemory.CountLive(AllocatorKind.Persistent);
    private readonly EntityWorld _world = new("test");

    public EntityWorldTests()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        Steps.Clear();
    }

    public void Dispose()
    {
        // Some tests have disposed the world by now, so a second call must do nothing.
        _world.Dispose();
        Assert.Equal(_liveBlocks, NativeMemory.CountLive(AllocatorKind.Persistent));
    }

    [Fact]
    public void A_group_updates_both_kinds_of_systems_in_order_and_the_world_destroys_them_in_reverse_before_its_entities()
    {
        _world.EntityManager.Create(_world.EntityManager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        var group = new SystemGroup();
        _world.Add(group);
        group.Add(_world.Add(new Managed("a")));
        var unmanaged = _world.Add<Unmanaged>();
        // Get returns a reference into the world's memory, so this sets the field of the system
        // that will run, after its creation and before its first update.
        _world.Get<Unmanaged>(unmanaged).Step = 5;
        group.Add(unmanaged);
        var last = new Managed("c");
        _world.Add(last);
        group.Add(last);

        group.Update();
        group.Update();
        _world.Dispose();

        // Creation follows the adding to the world, updating the adding to the group. A start
        // comes just before the first update alone. The sum of b goes 5, 10, so its fields last
        // between updates. The 1 behind "destroy" counts the entities with health, which are still
        // there when the systems end.
        Assert.Equal(
            [
                "a create", "b create", "c create",
                "a start", "a update", "b update 5", "c start", "c update",
                "a update", "b update 10", "c update",
                "c stop", "c destroy 1", "b destroy 1", "a stop", "a destroy 1",
            ],
            Steps);
    }

    [Fact]
    public void Who_still_holds_something_of_a_dead_world_is_refused_and_never_reaches_the_next_one()
    {
        var old = new EntityWorld("old");
        var manager = old.EntityManager;
        var archetype = manager.CreateArchetype(ComponentType.ReadWrite<Health>());
        var entity = manager.Create(archetype);
        var query = manager.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Health>()));
        manager.SetSingleton(new Health { Value = 1 });
        old.Dispose();
        // These creations may take over what the dead world gave back, and they use the same
        // indices and versions, so a stale access would hit something that looks valid.
        for (var i = 0; i < 100; i++)
            _world.EntityManager.Create(_world.EntityManager.CreateArchetype(ComponentType.ReadWrite<Health>()));

        // Asking for existence answers no, and setting a component reports a bad entity; the other
        // calls report the disposed world.
        Assert.False(manager.Exists(entity));
        Assert.Throws<ArgumentException>(() => manager.Set(entity, new Health { Value = 2 }));
        Assert.Throws<ObjectDisposedException>(() => manager.GetSingleton<Health>());
        Assert.Throws<ObjectDisposedException>(() => manager.CreateArchetype());
        Assert.Throws<ObjectDisposedException>(() => manager.Create(archetype));
        Assert.Throws<ObjectDisposedException>(() => query.Count);
        // The old entity's index and version also name one in this world. Its health is still 0,
        // so neither the old singleton's 1 nor the refused 2 has got here.
        Assert.Equal(0, _world.EntityManager.Get<Health>(entity).Value);
    }

    [Fact]
    public void What_belongs_to_another_world_is_refused_and_changes_neither()
    {
        using var other = new EntityWorld("other");
        var (ours, theirs) = (_world.EntityManager, other.EntityManager);
        var archetype = theirs.CreateArchetype(ComponentType.ReadWrite<Health>());
        var query = theirs.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Health>()));
        var system = other.Add<Unmanaged>();
        // Gives this world a system at the same place as the other's, so the handle has to be told
        // apart by its world and not by its place.
        _world.Add<Unmanaged>();
        theirs.Create(archetype);
        ours.Create(ours.CreateArchetype(ComponentType.ReadWrite<Health>()));

        Assert.Throws<ArgumentException>(() => ours.Create(archetype));
        Assert.Throws<ArgumentException>(() => ours.Destroy(query));
        Assert.Throws<ArgumentException>(() => ours.Add<Marked>(query));
        Assert.Throws<ArgumentException>(() => ours.Remove<Health>(query));
        Assert.Throws<ArgumentException>(() => _world.Get<Unmanaged>(system).Step);
        Assert.Throws<ArgumentException>(() => _world.Get<Unmanaged>(default).Step);
        // A default archetype or query belongs to no world and is reported as disposed, whereas a
        // default system handle above gives an argument error.
        Assert.Throws<ObjectDisposedException>(() => ours.Create(default));
        Assert.Throws<ObjectDisposedException>(() => ours.Destroy(default(EntityQuery)));
        Assert.Equal(1, CountEntities(_world.State));
        Assert.Equal(1, CountEntities(other.State));

        other.Dispose();
        // The same archetype was an argument error while its world lived; now that the world is
        // gone, it counts as disposed.
        Assert.Throws<ObjectDisposedException>(() => ours.Create(archetype));
        Assert.Throws<ObjectDisposedException>(() => other.Get<Unmanaged>(system).Step);
        Assert.Throws<ObjectDisposedException>(() => other.Add(new Managed("late")));
    }

    [Fact]
    public void A_world_stays_while_its_own_job_or_unmanaged_system_stands_in_its_memory()
    {
        var manager = _world.EntityManager;
        manager.Create(manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        var healthy = manager.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Health>()));
        // The job runs at once, so the refusal inside it comes out of RunBatches.
        Assert.Throws<InvalidOperationException>(() => healthy.RunBatches(new End(_world)));

        var group = new SystemGroup();
        _world.Add(group);
        group.Add(_world.Add<Ender>());
        // Here nothing is thrown to the caller, since a group logs what its systems throw. The
        // entity counted afterwards shows that the world is still alive.
        group.Update();
        Assert.Equal(1, CountEntities(_world.State));
    }

    [Fact]
    public void A_batch_that_throws_in_every_tick_is_logged_once_and_then_counted()
    {
        var manager = _world.EntityManager;
        manager.Create(manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        var group = new SystemGroup();
        _world.Add(group);
        group.Add(_world.Add<Failing>());

        var logged = Listen(() =>
        {
            for (var tick = 0; tick < 100; tick++)
                group.Update();
        });

        // A hundred failures give three entries: the first with the exception, then two that only
        // count, the last at 100.
        Assert.Equal([LogLevel.Exception, LogLevel.Error, LogLevel.Error], logged.Select(entry => entry.Level));
        Assert.Equal("100 times by now: System.InvalidOperationException: no health", logged[^1].Text);
    }

    private static List<(LogLevel Level, string Text)> Listen(Action action)
    {
        var logged = new List<(LogLevel, string)>();
        void Add(LogLevel level, string text) => logged.Add((level, text));
        // The event is static, so the handler is taken off even if the action throws; otherwise it
        // would collect the entries of later tests.
        ConsoleLog.Written += Add;
        try { action(); }
        finally { ConsoleLog.Written -= Add; }
        return logged;
    }

    /// <summary>
    /// A managed system may do what Ender may not. The systems are destroyed while a is still
    /// inside its update, so "a update" comes last, and b, whose turn would be next, does not run.
    /// </summary>
    [Fact]
    public void A_system_may_end_its_world_and_nothing_of_it_runs_afterwards()
    {
        var group = new SystemGroup();
        _world.Add(group);
        group.Add(_world.Add(new Managed("a") { Deed = _world.Dispose }));
        group.Add(_world.Add<Unmanaged>());
        group.Update();
        Assert.Equal(["a create", "b create", "a start", "b destroy 0", "a stop", "a destroy 0", "a update"], Steps);
        Assert.Throws<ObjectDisposedException>(group.Update);
    }

    [Fact]
    public void A_system_that_throws_is_logged_and_the_next_goes_on()
    {
        var group = new SystemGroup();
        _world.Add(group);
        group.Add(_world.Add(new Managed("a") { Deed = () => throw new InvalidOperationException() }));
        group.Add(_world.Add(new Managed("b")));

        Assert.Equal(LogLevel.Exception, Assert.Single(Listen(group.Update)).Level);
        // The deed throws before a writes its own entry, and b still gets its turn.
        Assert.Equal("b update", Steps[^1]);
    }

    [Fact]
    public void The_dependency_covers_every_handle_that_was_written_to_it()
    {
        JobSystem.WorkerCount = 2;
        var isReleased = NativeMemory.AllocateZeroed<int>(1, AllocatorKind.Temporary);
        ref var state = ref _world.State;
        try
        {
            state.Dependency = JobSystem.Schedule(new WaitFor(isReleased));
            JobSystem.StartScheduled();
            state.Dependency = JobSystem.Schedule(new WaitFor(isReleased));
            // Writing to the property adds a handle instead of replacing the last one. If it
            // replaced them, this default would hide two jobs that still wait.
            state.Dependency = default;
            Assert.False(state.Dependency.IsCompleted);
        }
        finally { Volatile.Write(ref *isReleased, 1); }

        // The jobs read the released flag through a pointer, so they must be complete before its
        // memory is freed.
        state.Dependency.Complete();
        JobSystem.WorkerCount = 0;
        NativeMemory.Free(isReleased, AllocatorKind.Temporary);
    }

    private readonly struct WaitFor(int* isReleased) : IJob
    {
        public void Execute() => SpinWait.SpinUntil(IsReleased);

        /// <summary>
        /// The volatile read makes the waiting thread see what the test thread writes.
        /// </summary>
        private bool IsReleased() => Volatile.Read(ref *isReleased) != 0;
    }

    private readonly struct End(EntityWorld world) : IBatchJob
    {
        public void Execute(ChunkView batch, int index) => world.Dispose();
    }

    private struct Ender : IUnmanagedSystem
    {
        public readonly void OnCreate(ref SystemState state) { }

        public readonly void OnUpdate(ref SystemState state) => state.World.Dispose();

        public readonly void OnDestroy(ref SystemState state) { }
    }

    private struct Failing : IUnmanagedSystem
    {
        private EntityQuery _healthy;

        public void OnCreate(ref SystemState state) =>
            _healthy = state.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Health>()));

        /// <summary>
        /// The update itself succeeds; the exception comes from the scheduled batch, so it takes
        /// another path to the log than that of a throwing system.
        /// </summary>
        public readonly void OnUpdate(ref SystemState state) => state.Dependency = _healthy.ScheduleBatches(default(Fail));

        public readonly void OnDestroy(ref SystemState state) { }
    }

    private readonly struct Fail : IBatchJob
    {
        public void Execute(ChunkView batch, int index) => throw new InvalidOperationException("no health");
    }

    private sealed class Managed(string name) : WorldSystem
    {
        public Action? Deed { get; init; }

        protected override void OnCreate() => Steps.Add($"{name} create");

        protected override void OnStartRunning() => Steps.Add($"{name} start");

        protected override void OnStopRunning() => Steps.Add($"{name} stop");

        protected override void OnDestroy() => Steps.Add($"{name} destroy {CountEntities(State)}");

        protected override void OnUpdate()
        {
            // The deed comes first, so an exception from it leaves no "update" entry.
            Deed?.Invoke();
            Steps.Add($"{name} update");
        }
    }

    private struct Unmanaged : IUnmanagedSystem
    {
        public int Step;
        private int _sum;

        public readonly void OnCreate(ref SystemState state) => Steps.Add("b create");

        /// <summary>
        /// Adds before it writes, so with Step 5 the first entry is 5 and the second 10.
        /// </summary>
        public void OnUpdate(ref SystemState state) => Steps.Add($"b update {_sum += Step}");

        public readonly void OnDestroy(ref SystemState state) => Steps.Add($"b destroy {CountEntities(state)}");
    }

    private static int CountEntities(in SystemState state) =>
        state.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Health>())).Count;
}
