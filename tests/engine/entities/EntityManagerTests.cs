/*
 * Checks the entity manager through small scenes: reuse of indices, memory layout, queries,
 * changes by list, shared values and singletons. The constructor registers the component types and
 * makes a fresh world for each test, so the first entity created has index 0 and version 1, and
 * several tests rely on such numbers. Dispose ends the world and compares the count of persistent
 * blocks with the one taken before the world was made, so a test also fails if its world leaves
 * memory behind. The nested jobs carry results out through pointers, since a job is handed over as
 * a value.
 */
using Engine.Entities;
using Engine.Memory;

namespace Engine.Tests.Entities;

public sealed unsafe class EntityManagerTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor body, so this counts the blocks before the
    /// world takes its own.
    /// </summary>
    private readonly int _liveBlocks = NativeMemory.CountLive(AllocatorKind.Persistent);
    private readonly EntityWorld _world;
    private readonly EntityManager _manager;

    public EntityManagerTests()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        _world = new("test");
        _manager = _world.EntityManager;
    }

    public void Dispose()
    {
        _world.Dispose();
        Assert.Equal(_liveBlocks, NativeMemory.CountLive(AllocatorKind.Persistent));
    }

    /// <summary>
    /// Freed indices wait in a queue: after 3, 0 and 2 are destroyed they return in that order, and
    /// only then does a new index, 5, appear. A version rises with each reuse and goes from 2047
    /// back to 1, leaving out 0.
    /// </summary>
    [Fact]
    public void The_longest_free_index_is_used_again_first_and_its_versions_go_round_from_1_to_2047()
    {
        var archetype = _manager.CreateArchetype();
        var entities = Enumerable.Range(0, 5).Select(_ => _manager.Create(archetype)).ToArray();
        Assert.Equal([new(0, 1), new(1, 1), new(2, 1), new(3, 1), new(4, 1)], entities);

        foreach (var index in new[] { 3, 0, 2 })
            _manager.Destroy(entities[index]);
        Assert.Equal([new(3, 2), new(0, 2), new(2, 2), new(5, 1)], Enumerable.Range(0, 4).Select(_ => _manager.Create(archetype)));

        var last = new Entity(4, 1);
        var versions = new List<int>();
        // No other index is free here, so index 4 comes back each time. 2047 rounds lead from
        // version 1 through 2 to 2047 and to 1 again.
        for (var i = 0; i < 2047; i++)
        {
            _manager.Destroy(last);
            Assert.False(_manager.Exists(last));
            last = _manager.Create(archetype);
            versions.Add(last.Version);
        }
        Assert.Equal([.. Enumerable.Range(2, 2046), 1], versions);
        Assert.Equal(4, last.Index);
        // This handle is (0,1), while index 0 now lives with version 2, so the outdated handle is
        // refused.
        Assert.Throws<ArgumentException>(() => _manager.Destroy(entities[0]));
    }

    /// <summary>Component access, templates and snapshots read chunks this way.</summary>
    [Fact]
    public void Chunks_archetypes_and_buffer_headers_lie_in_memory_as_others_read_them()
    {
        // Velocity is named twice and Item as read-only; neither shows in the record, which lists
        // each type once, behind the entity itself as number 0.
        var archetype = _manager.CreateArchetype(ComponentType.ReadWrite<Velocity>(),
            ComponentType.ReadOnly<Item>(), ComponentType.ReadWrite<Velocity>());
        var entities = Enumerable.Range(0, 3).Select(_ => _manager.Create(archetype)).ToArray();
        _manager.Set(entities[2], new Velocity { Value = new(1, 2, 3) });
        _manager.GetBuffer<Item>(entities[1]).Add(new() { Id = 5 });

        var record = (byte*)archetype.Record;
        // The record is read by raw byte offsets: a pointer to the type numbers at 136, their
        // count at 200, and the columns' offsets and element sizes at 232 and 240. Whoever moves a
        // field of the record has to change these numbers and other readers of the layout.
        var types = new Span<int>(*(int**)(record + 136), *(int*)(record + 200));
        var offsets = *(int**)(record + 232);
        var sizes = *(ushort**)(record + 240);
        Assert.Equal([0, ComponentRegistry.IndexOf<Velocity>(), ComponentRegistry.IndexOf<Item>()], types);
        // An entity takes 8 bytes and a velocity 12. A buffer takes a header of 16 bytes and room
        // for two items of 8 bytes, 32 together.
        Assert.Equal([8, 12, 16 + 2 * 8], new Span<ushort>(sizes, 3).ToArray());
        Assert.Equal([0, 0, 2], new Span<int>(*(int**)(record + 248), 3));

        var seen = stackalloc nint[1];
        _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Velocity>())).RunBatches(new FindChunk(seen));
        var chunk = (byte*)*seen;
        Assert.Equal((nint)record, *(nint*)chunk);
        Assert.Equal(3, *(int*)(chunk + 16));
        Assert.Equal(0, *(int*)(chunk + 24));
        // The columns start 64 bytes into the chunk, and their offsets count from there. The
        // entities come first; the velocity of entity 2 lies 2 * 12 = 24 bytes into its column.
        var data = chunk + 64;
        Assert.Equal(entities, new Span<Entity>(data, 3));
        Assert.Equal(new float3(1, 2, 3), *(float3*)(data + offsets[1] + 2 * sizes[1]));

        // The header of entity 1, one element of 32 bytes into the column. While the items fit
        // inside the chunk the pointer is 0, the length stands at 8, the capacity at 12 and the
        // first item at 16.
        var header = data + offsets[2] + sizes[2];
        Assert.Equal(0, *(nint*)header);
        Assert.Equal(1, *(int*)(header + 8));
        Assert.Equal(2, *(int*)(header + 12));
        Assert.Equal(5, *(int*)(header + 16));
        // Three items exceed the room for two, so they move out of the chunk: the capacity becomes
        // 8, and the pointer now leads to the items, with the first one copied along.
        _manager.GetBuffer<Item>(entities[1]).Resize(3);
        Assert.Equal(3, *(int*)(header + 8));
        Assert.Equal(8, *(int*)(header + 12));
        Assert.Equal(5, **(int**)header);
    }

    [Fact]
    public void Queries_find_all_any_and_none_also_in_archetypes_that_are_made_later()
    {
        var (marked, healthy, moving) =
            (ComponentType.ReadOnly<Marked>(), ComponentType.ReadWrite<Health>(), ComponentType.ReadOnly<Velocity>());
        // The queries are made before the archetypes, so each archetype has to be matched to them
        // when it is created.
        var all = _manager.GetQuery(new QueryDescription().All(marked, healthy));
        // Repeated calls add up: the entity needs health or a mark. An excluded type given to All
        // counts as forbidden, so kinds 4 and 6 differ by Velocity alone.
        var any = _manager.GetQuery(new QueryDescription().Any(healthy).All(ComponentType.Excluded<Velocity>()).Any(marked));
        var none = _manager.GetQuery(new QueryDescription().None(marked, healthy));

        ComponentType[][] kinds = [[], [marked], [healthy], [moving], [marked, healthy], [marked, moving], [marked, healthy, moving]];
        var entities = kinds.Select(kind => _manager.Create(_manager.CreateArchetype(kind))).ToArray();

        Assert.Equal([4, 6], Members(all));
        Assert.Equal([1, 2, 4], Members(any));
        Assert.Equal([0, 3], Members(none));
        // The order of types, a repeated type and read-only against writing access make no
        // difference; the same query comes back.
        Assert.Equal(all, _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Health>(), marked).All(marked)));

        int[] Members(EntityQuery query) => [.. Enumerable.Range(0, entities.Length).Where(i => Has(query, entities[i]))];
        static bool Has(EntityQuery query, Entity entity)
        {
            var members = query.ToArray(AllocatorKind.Temporary);
            var has = new Span<Entity>(members.GetArray, members.Count).Contains(entity);
            members.Dispose();
            return has;
        }
    }

    [Fact]
    public void A_list_may_name_entities_twice_and_those_that_have_or_lack_the_type_already()
    {
        var plain = _manager.Create(_manager.CreateArchetype());
        var healthy = _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        _manager.Set(healthy, new Health { Value = 9 });

        // The second mention of plain meets an entity that has the type by then, and healthy had
        // it before: its 9 must not be reset to 0.
        _manager.Add<Health>([plain, healthy, plain]);
        Assert.Equal(0, _manager.Get<Health>(plain).Value);
        Assert.Equal(9, _manager.Get<Health>(healthy).Value);
        _manager.Remove<Health>([healthy, healthy]);
        Assert.False(_manager.Has<Health>(healthy));
        var missing = Assert.Throws<ArgumentException>(() => _manager.Get<Health>(healthy));
        Assert.Equal("Entity(1,1) doesn't have component Health", missing.Message);
    }

    [Fact]
    public void An_archetype_that_no_chunk_can_hold_is_refused_and_leaves_nothing_behind()
    {
        // Boulder fits into a chunk alone but not together with Ballast. Both ways to that
        // archetype must fail, and the entity stays as it was. The block count in Dispose shows
        // whether the refused archetype kept memory.
        Assert.Throws<InvalidOperationException>(() =>
            _manager.CreateArchetype(ComponentType.ReadWrite<Boulder>(), ComponentType.ReadWrite<Ballast>()));
        var heavy = _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Boulder>()));
        Assert.Throws<InvalidOperationException>(() => _manager.Add<Ballast>(heavy));
        Assert.False(_manager.Has<Ballast>(heavy));
    }

    [Fact]
    public void Entities_whose_shared_values_are_equal_lie_in_the_same_chunks()
    {
        var archetype = _manager.CreateArchetype(ComponentType.ReadWrite<Health>(), ComponentType.ReadWrite<Look>());
        foreach (var look in new Look[] { new("tree", 1), new("rock", 1), new("tree", 2) })
        {
            var entity = _manager.Create(archetype);
            // Health is set before the look, so it has to survive the change of shared value.
            _manager.Set(entity, new Health { Value = look.Shadow });
            _manager.SetShared(entity, look);
        }

        var counts = stackalloc int[8];
        var looks = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Look>()));
        looks.RunBatches(new CountByLook(_manager, counts, _manager.GetComponentHandle<Health>(true)));
        // Two numbers for each mesh, the entities and the sum of their health: the trees have 1 +
        // 2 = 3, the rock has 1.
        Assert.Equal([2, 3, 1, 1], new Span<int>(counts, 4));
    }

    [Fact]
    public void The_singleton_is_the_only_entity_with_a_type_wherever_it_has_moved()
    {
        var singleton = _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        _manager.SetSingleton(new Health { Value = 3 });
        // Adding a type moves the entity to another archetype, where the singleton must still be
        // found with its value.
        _manager.Add<Marked>(singleton);
        Assert.Equal(singleton, _manager.GetSingletonEntity<Marked>());
        Assert.Equal(3, _manager.GetSingleton<Health>().Value);

        _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        // Two entities with health are as wrong as none with velocity: both throw instead of
        // picking one or returning a default.
        Assert.Throws<InvalidOperationException>(() => _manager.GetSingleton<Health>());
        Assert.Throws<InvalidOperationException>(() => _manager.GetSingleton<Velocity>());
    }

    private readonly struct FindChunk(nint* address) : IBatchJob
    {
        public void Execute(ChunkView batch, int index) => *address = (nint)batch.Record;
    }

    /// <summary>Writes for every chunk how many entities it has, and the sum of their health.</summary>
    private readonly struct CountByLook(EntityManager manager, int* counts, ComponentHandle<Health> handle) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // Chunks with the same mesh add to the same pair, places 0 and 1 for "tree" and 2 and
            // 3 for another mesh.
            var place = counts + (manager.GetShared<Look>(batch.SharedValue).Mesh == "tree" ? 0 : 2);
            place[0] += batch.Count;
            foreach (var health in batch.Get(handle))
                place[1] += health.Value;
        }
    }
}
