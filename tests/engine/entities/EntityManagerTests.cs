using Engine.Entities;
using Engine.Maths;
using Engine.Memory;

namespace Engine.Tests.Entities;

public sealed unsafe class EntityManagerTests : IDisposable
{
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

    [Fact]
    public void Random_changes_keep_every_entity_as_a_simple_model_has_it()
    {
        var random = new XorShift(2024);
        var model = new List<Model>();
        var marked = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Marked>()));
        var healthyWithoutItems = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Health>(), ComponentType.Excluded<Item>()));
        EntityArchetype[] archetypes =
        [
            _manager.CreateArchetype(),
            _manager.CreateArchetype(ComponentType.ReadWrite<Ballast>(), ComponentType.ReadWrite<Item>()),
            _manager.CreateArchetype(ComponentType.ReadWrite<Health>(), ComponentType.ReadWrite<Marked>(), ComponentType.ReadWrite<Owner>()),
        ];

        for (var step = 1; step <= 30_000; step++)
        {
            var one = model.Count == 0 ? null : model[random.Next(0, model.Count)];
            switch (one == null ? 0 : random.Next(0, 16))
            {
                case 0 or 1 when model.Count < 300:
                    var kind = random.Next(0, archetypes.Length);
                    one = new() { Entity = _manager.Create(archetypes[kind]) };
                    if (kind == 1)
                        (one.Ballast, one.Items) = (0, []);
                    if (kind == 2)
                        (one.Health, one.IsMarked, one.HasOwner) = (0, true, true);
                    model.Add(one);
                    break;
                case 2:
                    _manager.Destroy(one!.Entity);
                    model.Remove(one);
                    break;
                case 3:
                    _manager.Add(one!.Entity, new Health { Value = step });
                    one.Health = step;
                    break;
                case 4:
                    _manager.Remove<Health>(one!.Entity);
                    one.Health = null;
                    break;
                case 5:
                    _manager.Add(one!.Entity, new Ballast { Value = step });
                    one.Ballast = step;
                    break;
                case 6:
                    _manager.Remove<Ballast>(one!.Entity);
                    one.Ballast = null;
                    break;
                case 7:
                    _manager.Add<Item>(one!.Entity);
                    _manager.GetBuffer<Item>(one.Entity).Add(new() { Id = step, Count = 7 });
                    (one.Items ??= []).Add(step);
                    break;
                case 8 when one!.Items?.Count > 0:
                    _manager.GetBuffer<Item>(one.Entity).RemoveAt(0);
                    one.Items.RemoveAt(0);
                    break;
                case 9:
                    _manager.Remove<Item>(one!.Entity);
                    one.Items = null;
                    break;
                case 10:
                    _manager.SetManaged(one!.Entity, new Owner { Name = $"{step}" });
                    (one.HasOwner, one.Owner) = (true, $"{step}");
                    break;
                case 11:
                    _manager.Remove<Owner>(one!.Entity);
                    (one.HasOwner, one.Owner) = (false, null);
                    break;
                case 14:
                    one!.Look = step % 3;
                    _manager.SetShared(one.Entity, new Look($"{one.Look}", 0));
                    break;
                case 15 when step % 4 == 0:
                    _manager.Remove<Look>(one!.Entity);
                    one.Look = null;
                    break;
                case 12 when step % 5 == 0:
                    _manager.Add<Marked>(healthyWithoutItems);
                    model.ForEach(each => each.IsMarked |= each.Health != null && each.Items == null);
                    break;
                case 12 when step % 31 == 0:
                    _manager.Add<Item>(marked);
                    model.ForEach(each => each.Items ??= each.IsMarked ? [] : null);
                    break;
                case 13 when step % 20 == 0:
                    _manager.Remove<Item>(marked);
                    model.ForEach(each => each.Items = each.IsMarked ? null : each.Items);
                    _manager.Remove<Marked>(marked);
                    model.ForEach(each => each.IsMarked = false);
                    break;
                case 13 when step % 50 == 1:
                    _manager.Destroy(marked);
                    model.RemoveAll(each => each.IsMarked);
                    break;
            }
            if (step % 100 == 0)
                Compare(model, marked, healthyWithoutItems);
        }
        Assert.True(model.Count > Ballast.EntitiesInChunk * 4);
    }

    private void Compare(List<Model> model, EntityQuery marked, EntityQuery healthyWithoutItems)
    {
        foreach (var one in model)
        {
            Assert.Equal(one.Health, _manager.Has<Health>(one.Entity) ? _manager.Get<Health>(one.Entity).Value : null);
            Assert.Equal(one.Ballast, _manager.Has<Ballast>(one.Entity) ? _manager.Get<Ballast>(one.Entity).Value : null);
            Assert.Equal(one.IsMarked, _manager.Has<Marked>(one.Entity));
            Assert.Equal(one.Items, _manager.Has<Item>(one.Entity)
                ? _manager.GetBuffer<Item>(one.Entity).AsSpan().ToArray().Select(item => item.Id * item.Count / 7)
                : null);
            Assert.Equal(one.Look != null, _manager.Has<Look>(one.Entity));
            Assert.Equal(one.HasOwner, _manager.Has<Owner>(one.Entity));
            if (one.HasOwner)
                Assert.Equal(one.Owner, _manager.GetManaged<Owner>(one.Entity)?.Name);
        }
        CompareMembers(model.Where(one => one.IsMarked), marked);
        CompareMembers(model.Where(one => one.Health != null && one.Items == null), healthyWithoutItems);
    }

    private static void CompareMembers(IEnumerable<Model> expected, EntityQuery query)
    {
        var members = query.ToArray(AllocatorKind.Temporary);
        Assert.Equal(expected.Select(one => one.Entity.Index).Order(), new Span<Entity>(members.GetArray, members.Count).ToArray().Select(entity => entity.Index).Order());
        Assert.Equal(members.Count == 0, query.IsEmpty);
        members.Dispose();
    }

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
        for (var i = 0; i < 2047; i++)
        {
            _manager.Destroy(last);
            Assert.False(_manager.Exists(last));
            last = _manager.Create(archetype);
            versions.Add(last.Version);
        }
        Assert.Equal([.. Enumerable.Range(2, 2046), 1], versions);
        Assert.Equal(4, last.Index);
        Assert.Throws<ArgumentException>(() => _manager.Destroy(entities[0]));
    }

    /// <summary>Component access, templates and snapshots read chunks this way.</summary>
    [Fact]
    public void Chunks_archetypes_and_buffer_headers_lie_in_memory_as_others_read_them()
    {
        var archetype = _manager.CreateArchetype(ComponentType.ReadWrite<Velocity>(), ComponentType.ReadOnly<Item>(), ComponentType.ReadWrite<Velocity>());
        var entities = Enumerable.Range(0, 3).Select(_ => _manager.Create(archetype)).ToArray();
        _manager.Set(entities[2], new Velocity { Value = new(1, 2, 3) });
        _manager.GetBuffer<Item>(entities[1]).Add(new() { Id = 5 });

        var record = (byte*)archetype.Record;
        var types = new Span<int>(*(int**)(record + 136), *(int*)(record + 200));
        var offsets = *(int**)(record + 232);
        var sizes = *(ushort**)(record + 240);
        Assert.Equal([0, ComponentRegistry.IndexOf<Velocity>(), ComponentRegistry.IndexOf<Item>()], types);
        Assert.Equal([8, 12, 16 + 2 * 8], new Span<ushort>(sizes, 3).ToArray());
        Assert.Equal([0, 0, 2], new Span<int>(*(int**)(record + 248), 3));

        var seen = stackalloc nint[1];
        _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Velocity>())).RunBatches(new FindChunk(seen));
        var chunk = (byte*)*seen;
        Assert.Equal((nint)record, *(nint*)chunk);
        Assert.Equal(3, *(int*)(chunk + 16));
        Assert.Equal(0, *(int*)(chunk + 24));
        var data = chunk + 64;
        Assert.Equal(entities, new Span<Entity>(data, 3));
        Assert.Equal(new float3(1, 2, 3), *(float3*)(data + offsets[1] + 2 * sizes[1]));

        var header = data + offsets[2] + sizes[2];
        Assert.Equal((0, 1, 2, 5), (*(nint*)header, *(int*)(header + 8), *(int*)(header + 12), *(int*)(header + 16)));
        _manager.GetBuffer<Item>(entities[1]).Resize(3);
        Assert.Equal((3, 8, 5), (*(int*)(header + 8), *(int*)(header + 12), **(int**)header));
    }

    [Fact]
    public void Queries_find_all_any_and_none_also_in_archetypes_that_are_made_later()
    {
        var (marked, healthy, moving) = (ComponentType.ReadOnly<Marked>(), ComponentType.ReadWrite<Health>(), ComponentType.ReadOnly<Velocity>());
        var all = _manager.GetQuery(new QueryDescription().All(marked, healthy));
        var any = _manager.GetQuery(new QueryDescription().Any(healthy).All(ComponentType.Excluded<Velocity>()).Any(marked));
        var none = _manager.GetQuery(new QueryDescription().None(marked, healthy));

        ComponentType[][] kinds = [[], [marked], [healthy], [moving], [marked, healthy], [marked, moving], [marked, healthy, moving]];
        var entities = kinds.Select(kind => _manager.Create(_manager.CreateArchetype(kind))).ToArray();

        Assert.Equal([4, 6], Members(all));
        Assert.Equal([1, 2, 4], Members(any));
        Assert.Equal([0, 3], Members(none));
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

        _manager.Add<Health>([plain, healthy, plain]);
        Assert.Equal((0, 9), (_manager.Get<Health>(plain).Value, _manager.Get<Health>(healthy).Value));
        _manager.Remove<Health>([healthy, healthy]);
        Assert.False(_manager.Has<Health>(healthy));
        var missing = Assert.Throws<ArgumentException>(() => _manager.Get<Health>(healthy));
        Assert.Equal("Entity(1,1) doesn't have component Health", missing.Message);
    }

    [Fact]
    public void An_archetype_that_no_chunk_can_hold_is_refused_and_leaves_nothing_behind()
    {
        Assert.Throws<InvalidOperationException>(() => _manager.CreateArchetype(ComponentType.ReadWrite<Boulder>(), ComponentType.ReadWrite<Ballast>()));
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
            _manager.Set(entity, new Health { Value = look.Shadow });
            _manager.SetShared(entity, look);
        }

        var counts = stackalloc int[8];
        var looks = _manager.GetQuery(new QueryDescription().All(ComponentType.ReadOnly<Look>()));
        looks.RunBatches(new CountByLook(_manager, counts, _manager.GetComponentHandle<Health>(true)));
        Assert.Equal([2, 3, 1, 1], new Span<int>(counts, 4));
    }

    [Fact]
    public void The_singleton_is_the_only_entity_with_a_type_wherever_it_has_moved()
    {
        var singleton = _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        _manager.SetSingleton(new Health { Value = 3 });
        _manager.Add<Marked>(singleton);
        Assert.Equal((singleton, 3), (_manager.GetSingletonEntity<Marked>(), _manager.GetSingleton<Health>().Value));

        _manager.Create(_manager.CreateArchetype(ComponentType.ReadWrite<Health>()));
        Assert.Throws<InvalidOperationException>(() => _manager.GetSingleton<Health>());
        Assert.Throws<InvalidOperationException>(() => _manager.GetSingleton<Velocity>());
    }

    private sealed class Model
    {
        public Entity Entity;
        public int? Health;
        public int? Ballast;
        public bool IsMarked;
        public List<int>? Items;
        public int? Look;
        public bool HasOwner;
        public string? Owner;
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
            var place = counts + (manager.GetShared<Look>(batch.SharedValue).Mesh == "tree" ? 0 : 2);
            place[0] += batch.Count;
            foreach (var health in batch.Get(handle))
                place[1] += health.Value;
        }
    }
}
