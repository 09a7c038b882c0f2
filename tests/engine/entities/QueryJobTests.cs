/*
 * Checks jobs that walk through the chunks of a query, both without workers and with eight: their
 * order, failures, waiting, change versions and memory. Each test starts with 100 entities with
 * ballast, of which those without health and those with it lie in different chunks, eight chunks
 * in all. Most jobs write into the unmanaged array _numbers, which the tests read after completing
 * the job. A scheduled job keeps its exception from the caller of Complete, whereas a job run at
 * once throws it to the caller, and several tests use both ways.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Tests.Shared;

namespace Engine.Tests.Entities;

public sealed unsafe class QueryJobTests : IDisposable
{
    private const int Entities = 100;

    private readonly EntityWorld _world;
    private readonly EntityManager _manager;
    private readonly EntityQuery _all;
    private readonly int* _numbers = NativeMemory.AllocateZeroed<int>(1000, AllocatorKind.Persistent);

    public QueryJobTests()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        _world = new("test");
        _manager = _world.EntityManager;
        _all = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Ballast>()));
        var plain = _manager.CreateArchetype(ComponentType.ReadWrite<Ballast>());
        var healthy = _manager.CreateArchetype(ComponentType.ReadWrite<Ballast>(), ComponentType.ReadWrite<Health>());
        // Every third entity from 0 to 99 is plain, which makes 34 without health and 66 with it.
        // The indices follow i and the versions are 1, so tests can name an entity as (i, 1).
        for (var i = 0; i < Entities; i++)
            _manager.Create(i % 3 == 0 ? plain : healthy);
    }

    public void Dispose()
    {
        // The workers are stopped and the world ended before the array is freed, because jobs
        // write to it.
        JobSystem.WorkerCount = 0;
        _world.Dispose();
        NativeMemory.Free(_numbers, AllocatorKind.Persistent);
    }

    [Theory, InlineData(0), InlineData(8)]
    public void Chunks_are_told_apart_by_their_place_among_the_entities_and_only_the_one_that_throws_is_lost(int workers)
    {
        JobSystem.WorkerCount = workers;
        var health = _manager.GetComponentHandle<Health>(true);
        _all.ScheduleChunks(new Enumerate(_numbers, health)).Complete();
        // The chunks of the 34 entities without health come first.
        Assert.Equal(Enumerable.Range(0, Entities).Select(i => i < 34 ? 1 : 1001), new Span<int>(_numbers, Entities).ToArray());

        _all.ScheduleChunks(new Enumerate(_numbers, health) { FailsAt = 1 }).Complete();
        _all.ScheduleChunks(new Enumerate(_numbers, health) { FailsAt = 1 }, parallel: false).Complete();
        // Chunk 1 threw in both later runs. Its first place keeps the 1 of the first run, while
        // its neighbours in chunks 0 and 2 have been raised three times. These places all lie
        // among the entities without health.
        Assert.Equal(3, _numbers[Ballast.EntitiesInChunk - 1]);
        Assert.Equal(1, _numbers[Ballast.EntitiesInChunk]);
        Assert.Equal(3, _numbers[2 * Ballast.EntitiesInChunk]);
        // Run at once, the same failure reaches the caller.
        Assert.Throws<InvalidOperationException>(() => _all.RunChunks(new Enumerate(_numbers, health) { FailsAt = 1 }));
    }

    [Theory, InlineData(0), InlineData(8)]
    public void Without_parallel_one_worker_visits_the_chunks_in_order_with_one_copy_of_the_job(int workers)
    {
        JobSystem.WorkerCount = workers;
        _all.ScheduleBatches(new WriteOrder(_numbers), parallel: false).Complete();
        // Eight chunks in order fill places 0 to 7, and the ninth place stays 0. Several copies of
        // the job would each start at place 0 again.
        Assert.Equal(Enumerable.Range(0, 8).Append(0), new Span<int>(_numbers, 9).ToArray());
    }

    [Fact]
    public void Structural_changes_and_reads_wait_for_running_jobs()
    {
        JobSystem.WorkerCount = 8;
        for (var i = 1; i <= 50; i++)
        {
            var handle = _all.ScheduleBatches(new Raise(_manager.GetComponentHandle<Ballast>()));
            // The second job depends on the first, as both raise the same values and would lose
            // increments side by side.
            handle = _all.ScheduleBatches(new Raise(_manager.GetComponentHandle<Ballast>()), handle);
            JobSystem.StartScheduled();
            // Nothing here completes the jobs, so the change has to wait for them by itself. In
            // the first round no entity is marked, and the removal must wait all the same.
            if (i % 2 == 0)
                _manager.Add<Marked>(_all);
            else
                _manager.Remove<Marked>(_all);
            Assert.True(handle.IsCompleted);
            // Each round raises every ballast by 2, so after round i the value is 2 * i.
            Assert.Equal(2 * i, _manager.Get<Ballast>(new(i, 1)).Value);
        }
    }

    [Fact]
    public void Dynamic_handles_reach_components_and_buffers_by_number()
    {
        var entity = _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>(), ComponentType.ReadWrite<Item>()));
        _manager.Set(entity, new Health { Value = 4 });
        var items = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadWrite<Item>()));
        items.RunBatches(new FillByNumber(
            _manager.GetDynamicHandle(ComponentType.ReadWrite<Health>()),
            _manager.GetDynamicHandle(ComponentType.ReadWrite<Item>()),
            _manager.GetDynamicHandle(ComponentType.ReadWrite<Velocity>())));
        // The health of 4 has landed in the id of the second item; the elements around it are zero
        // after the resize.
        Assert.Equal([0, 4, 0], _manager.GetBuffer<Item>(entity).AsSpan().ToArray().Select(item => item.Id));
    }

    [Fact]
    public void A_chunk_keeps_the_version_of_the_update_that_last_took_it_for_writing()
    {
        var reads = _manager.GetComponentHandle<Ballast>(true);
        var writes = _manager.GetComponentHandle<Ballast>();
        var group = new SystemGroup();
        _world.Add(group);
        var versions = (uint*)_numbers;
        // The first round reads and finds version 0. After one group update a handle for writing
        // stamps the chunk with 1, and after the next a reading handle leaves that 1 alone.
        foreach (var (handle, expected) in new[] { (reads, 0u), (writes, 1u), (reads, 1u) })
        {
            var refreshed = handle;
            // The handle has to take up the world's present state before each use, otherwise it
            // would go on with that of its making. The copy is needed because a loop variable
            // can't be changed.
            refreshed.Refresh(_world.State);
            _all.RunBatches(new ReadVersion(versions, refreshed));
            Assert.Equal(expected, *versions);
            group.Update();
        }
    }

    [Theory, InlineData(0), InlineData(8)]
    public void A_frame_of_changes_and_jobs_allocates_nothing_once_it_is_warm(int workers)
    {
        JobSystem.WorkerCount = workers;
        var singleton = _manager.CreateArchetype(ComponentType.ReadWrite<Health>(),
            ComponentType.ReadWrite<Item>(), ComponentType.ReadWrite<Velocity>());
        var marked = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Marked>()));
        var random = new XorShift(3);
        // The first 20 frames let pools and lists grow to their size; only the same 20 frames
        // after that must allocate no managed memory.
        for (var i = 0; i < 20; i++)
            RunFrame();
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 20; i++)
                RunFrame();
        });

        void RunFrame()
        {
            var entity = _manager.Create(singleton);
            // Twenty items don't fit into the chunk, so each frame also takes and returns memory
            // outside it.
            _manager.GetBuffer<Item>(entity).Resize(20);
            _manager.Add<Marked>(new Entity(random.Next(0, Entities), 1));
            _manager.SetSingleton(new Velocity { Value = new(_manager.GetSingleton<Velocity>().Value.X + 1) });
            _world.State.Dependency = _all.ScheduleBatches(new Raise(_manager.GetComponentHandle<Ballast>()), _world.State.Dependency);
            // The default dependency doesn't drop the job before: the state's property covers both
            // handles, and the removal below waits for what still runs.
            _world.State.Dependency = _all.ScheduleBatches(new WriteOrder(_numbers), default, parallel: false);
            _manager.Remove<Marked>(marked);
            _manager.Destroy(entity);
        }
    }

    [Fact]
    public void A_job_that_would_move_the_entities_it_walks_through_is_refused_wherever_it_runs()
    {
        var change = new Mark(_manager);
        Assert.Throws<InvalidOperationException>(() => _all.RunBatches(change));
        // Scheduled, the refusal doesn't reach the caller, so the empty query has to show that no
        // entity was marked.
        _all.ScheduleBatches(change).Complete();
        Assert.True(_manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Marked>())).IsEmpty);
        // The refusal ends with the job; the same change is allowed again here.
        _manager.Add<Marked>(_all);
    }

    [Fact]
    public void A_job_that_runs_at_once_may_change_another_world()
    {
        using var other = new EntityWorld("other");
        var manager = other.EntityManager;
        // Each batch creates as many entities as it has itself, 100 over all batches, in a world
        // whose chunks nobody is walking through.
        _all.RunBatches(new Populate(manager, manager.CreateArchetype()));
        Assert.Equal(Entities, manager.GetQuery(new QueryDescription()).Count);
    }

    private readonly struct Populate(EntityManager manager, EntityArchetype archetype) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            for (var i = 0; i < batch.Count; i++)
                manager.Create(archetype);
        }
    }

    /// <summary>Each chunk throws with a list that nobody frees.</summary>
    [Theory, InlineData(0), InlineData(8)]
    public void What_a_batch_allocates_as_temporary_is_taken_back_also_when_it_throws(int workers)
    {
        JobSystem.WorkerCount = workers;
        // Taken before the wasteful jobs, so that blocks alive for other reasons don't count.
        var live = NativeMemory.CountLive(AllocatorKind.Temporary);
        _all.ScheduleBatches(new Waste(_numbers)).Complete();
        _all.ScheduleBatches(new Waste(_numbers), parallel: false).Complete();
        // Eight batches in each of two runs: one that throws must not keep the others from
        // running.
        Assert.Equal(16, *_numbers);
        for (var i = 0; i < 10; i++)
            Assert.Throws<InvalidOperationException>(() => _all.RunBatches(new Waste(_numbers)));
        Assert.Equal(live, NativeMemory.CountLive(AllocatorKind.Temporary));

        var kept = new UnmanagedList<int>[1];
        _all.RunBatches(new Keep(kept));
        // The list was carried out of the job in a managed array. Its memory was taken back when
        // the batch ended, so disposing it now is refused and not done a second time.
        Assert.Throws<InvalidOperationException>(kept[0].Dispose);
    }

    private readonly struct Waste(int* batches) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            var list = new UnmanagedList<long>(2, AllocatorKind.Temporary);
            var freed = new UnmanagedArray<byte>(300_000, AllocatorKind.Temporary);
            // The list grows from 2 to 20,000 elements, 160,000 bytes, so it moves several times.
            // Its values are read only after the big array is freed, which would show a mix-up
            // between the two.
            for (var i = 0; i < 20_000; i++)
                list.Add(i);
            freed.Dispose();
            for (var i = 0; i < 20_000; i++)
                Assert.Equal(i, list.Get(i));
            Interlocked.Increment(ref *batches);
            throw new InvalidOperationException("wasted");
        }
    }

    private readonly struct Keep(UnmanagedList<int>[] place) : IBatchJob
    {
        public void Execute(ChunkView batch, int index) => place[0] = new(1, AllocatorKind.Temporary);
    }

    private readonly struct Mark(EntityManager manager) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            foreach (var entity in batch.Get(default(EntityHandle)))
                manager.Add<Marked>(entity);
        }
    }

    /// <summary>Adds 1 at the place of every entity, and 1000 if it has health.</summary>
    private struct Enumerate(int* numbers, ComponentHandle<Health> health) : IChunkJob
    {
        /// <summary>
        /// The default of -1 matches no chunk index. It is set by the constructor, so
        /// default(Enumerate) would have 0 and fail at the first chunk.
        /// </summary>
        public int FailsAt = -1;

        public readonly void Execute(ChunkView chunk, int index, int firstEntity)
        {
            if (index == FailsAt)
                throw new InvalidOperationException($"chunk {index}");
            // The extra 1000 comes on the first visit alone: a place with health goes from 0 to
            // 1001 and then to 1002, a place without it from 0 to 1 and 2.
            for (var i = 0; i < chunk.Count; i++)
                numbers[firstEntity + i] += chunk.Get(health).Length == 0 ? 1 : numbers[firstEntity + i] == 0 ? 1001 : 1;
        }
    }

    private struct WriteOrder(int* numbers) : IBatchJob
    {
        /// <summary>
        /// Lives in the job's own copy, which lets the test see whether one copy visits all
        /// batches.
        /// </summary>
        private int _visited;

        public void Execute(ChunkView batch, int index) => numbers[_visited++] = index;
    }

    private readonly struct Raise(ComponentHandle<Ballast> handle) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // Iterating by reference raises the values in the chunk itself; a plain loop variable
            // would be a copy.
            foreach (ref var ballast in batch.Get(handle))
                ballast.Value++;
        }
    }

    private readonly struct ReadVersion(uint* version, ComponentHandle<Ballast> handle) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // The values aren't needed: taking them with a handle for writing is what stamps the
            // chunk, so this must come before the version is read.
            batch.Get(handle);
            *version = batch.Record->ChangeVersion;
        }
    }

    /// <summary>Makes a buffer of three and writes the component's bytes into the second element.</summary>
    private readonly struct FillByNumber(DynamicHandle component, DynamicHandle buffer, DynamicHandle absent) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // An absent type gives an empty span and no exception.
            Assert.False(batch.Has(absent));
            Assert.Equal(0, batch.GetBytes(absent).Length);
            var elements = batch.GetBuffer(buffer, 0);
            elements.Resize(3);
            // The slice skips the first element, so the component's four bytes land at the start
            // of the second, where the id lies.
            batch.GetBytes(component).CopyTo(elements.AsBytes()[elements.ElementSize..]);
        }
    }
}
