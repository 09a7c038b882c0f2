/*
 * Runs a seeded sequence of random changes on three entity worlds and mirrors each change in plain
 * Life objects, so that both can be compared. Live founds the worlds and loops over the steps: a
 * step draws a Land, whose Change alters its world and its model together, and after every
 * hundredth step Compare checks that land and appends its entities in chunk order. The test runs
 * Live twice and expects equal orders, so indices, versions and chunk places must follow from the
 * calls alone. A new case in Change has to alter world and model alike.
 */
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;

namespace Engine.Tests.Entities;

/// <summary>Compares the random lives of entities in several worlds, which end and begin too, with plain objects.</summary>
public sealed unsafe class EntityLivesTests : IDisposable
{
    private const int Steps = 40_000;

    /// <summary>
    /// Outlives a call of Live: the second run disposes the worlds of the first, the test reads the
    /// counts of the last, and Dispose ends what is left.
    /// </summary>
    private readonly Land[] _lands = new Land[3];

    public void Dispose()
    {
        foreach (var land in _lands)
            land.World.Dispose();
    }

    [Fact]
    public void Thousands_of_changes_keep_every_entity_as_its_model_has_it_and_come_to_the_same_order_each_time()
    {
        ComponentRegistry.Register(typeof(Velocity).Assembly);
        var orders = new[] { Live(), Live() };
        Assert.Equal(orders[0], orders[1]);
        // At least one land must end with more entities than four full chunks of Ballast hold, so
        // a run that stayed tiny fails.
        Assert.True(_lands.Max(land => land.Lives.Count) > Ballast.EntitiesInChunk * 4);
    }

    /// <summary>Returns the entities of all worlds in the order of their chunks, time after time.</summary>
    private List<Entity> Live()
    {
        var order = new List<Entity>();
        // The fixed seed gives both runs the same draws; without it the two orders could not be
        // compared.
        var random = new XorShift(2024);
        for (var i = 0; i < _lands.Length; i++)
            Found(i);
        // Counting from 1 puts the new foundings at steps 9,000, 18,000, 27,000 and 36,000, and
        // gives 400 comparisons a run.
        for (var step = 1; step <= Steps; step++)
        {
            var i = random.Next(0, _lands.Length);
            if (step % 9_000 == 0)
                Found(i);
            // The generator goes by reference, so the lands draw from one sequence, and a draw in
            // one shifts what the others do next.
            _lands[i].Change(step, ref random);
            if (step % 100 == 0)
                _lands[i].Compare(order);
        }
        return order;
    }

    /// <summary>
    /// The slot is null on the very first round, hence the conditional call; later the old world
    /// ends before its successor is made.
    /// </summary>
    private void Found(int i)
    {
        _lands[i]?.World.Dispose();
        _lands[i] = new Land($"land {i}");
    }

    /// <summary>
    /// The model of one entity. A null value means that the entity lacks the component, not that
    /// the component is zero.
    /// </summary>
    private sealed class Life
    {
        public Entity Entity;
        public int? Health;
        public int? Ballast;
        public int? Badge;
        public bool IsMarked;
        /// <summary>
        /// Null stands for no buffer and an empty list for an empty buffer; the comparison tells
        /// the two apart.
        /// </summary>
        public List<int>? Items;
        public int? Look;
        /// <summary>
        /// Kept apart from the name because an entity can have the managed component while its
        /// object is still null, as after Create with kind 2.
        /// </summary>
        public bool HasOwner;
        public string? Owner;
    }

    private sealed class Land
    {
        public readonly EntityWorld World;
        public readonly List<Life> Lives = [];

        private readonly EntityManager _manager;
        private readonly EntityArchetype[] _kinds;
        private readonly EntityQuery _all;
        private readonly EntityQuery _marked;
        private readonly EntityQuery _healthyWithoutItems;

        public Land(string name)
        {
            World = new(name);
            _manager = World.EntityManager;
            var (health, marked) = (ComponentType.ReadWrite<Health>(), ComponentType.ReadWrite<Marked>());
            // Create sets up its model by the index in this array, so the order here and the tests
            // for 1 and 2 there belong together.
            _kinds =
            [
                _manager.CreateArchetype(),
                _manager.CreateArchetype(ComponentType.ReadWrite<Ballast>(), ComponentType.ReadWrite<Item>()),
                _manager.CreateArchetype(health, marked, ComponentType.ReadWrite<Owner>()),
            ];
            _all = _manager.GetQuery(new QueryDescription());
            _marked = _manager.GetQuery(new QueryDescription().All(marked));
            _healthyWithoutItems = _manager.GetQuery(new QueryDescription().All(health, ComponentType.Excluded<Item>()));
        }

        public void Change(int step, ref XorShift random)
        {
            var life = Lives.Count == 0 ? null : Lives[random.Next(0, Lives.Count)];
            // An empty land has no life to work on, so it goes to case 0, whose guard then holds.
            // That is why the other cases may use life without a null check.
            switch (life == null ? 0 : random.Next(0, 19))
            {
                // The guard covers both 0 and 1. Two of 19 draws create and one destroys, so a
                // land tends to grow until 300 stops it; a draw whose guard fails changes nothing.
                case 0 or 1 when Lives.Count < 300:
                    Create(random.Next(0, _kinds.Length));
                    break;
                case 2:
                    _manager.Destroy(life!.Entity);
                    Lives.Remove(life);
                    break;
                case 3:
                    // The entity may have health already; the value must then be overwritten, as
                    // the model does it.
                    _manager.Add(life!.Entity, new Health { Value = step });
                    life.Health = step;
                    break;
                case 4:
                    _manager.Remove<Health>(life!.Entity);
                    life.Health = null;
                    break;
                case 5:
                    _manager.Add(life!.Entity, new Ballast { Value = step });
                    life.Ballast = step;
                    break;
                case 6:
                    _manager.Remove<Ballast>(life!.Entity);
                    life.Ballast = null;
                    break;
                case 7:
                    // Adding the type again must keep the elements that are there, since the model
                    // keeps its list.
                    _manager.Add<Item>(life!.Entity);
                    _manager.GetBuffer<Item>(life.Entity).Add(new() { Id = step, Count = 7 });
                    (life.Items ??= []).Add(step);
                    break;
                case 8 when life!.Items?.Count > 0:
                    _manager.GetBuffer<Item>(life.Entity).RemoveAt(0);
                    life.Items.RemoveAt(0);
                    break;
                case 9:
                    _manager.Remove<Item>(life!.Entity);
                    life.Items = null;
                    break;
                case 10:
                    _manager.SetManaged(life!.Entity, new Owner { Name = $"{step}" });
                    life.HasOwner = true;
                    life.Owner = $"{step}";
                    break;
                case 11:
                    _manager.Remove<Owner>(life!.Entity);
                    life.HasOwner = false;
                    life.Owner = null;
                    break;
                case 12:
                    _manager.Add(life!.Entity, MakeBadge(step));
                    life.Badge = step;
                    break;
                case 13:
                    _manager.Remove<Badge>(life!.Entity);
                    life.Badge = null;
                    break;
                case 14:
                    life!.Look = step % 3;
                    // Just three different looks occur, for steps 7 and 10 both "1", so many
                    // entities come to share a value.
                    _manager.SetShared(life.Entity, new Look($"{life.Look}", 0));
                    break;
                case 15 when step % 4 == 0:
                    _manager.Remove<Look>(life!.Entity);
                    life.Look = null;
                    break;
                case 16 when step % 5 == 0:
                    // World and model pick by the same condition: health and no items. Entities
                    // that are marked already stay so.
                    _manager.Add<Marked>(_healthyWithoutItems);
                    Lives.ForEach(each => each.IsMarked |= each.Health != null && each.Items == null);
                    break;
                // Reached for multiples of 31 that are not multiples of 5: step 62 comes here,
                // step 155 goes to the case above. Marked entities that have items keep them, the
                // others get an empty buffer.
                case 16 when step % 31 == 0:
                    _manager.Add<Item>(_marked);
                    Lives.ForEach(each => each.Items ??= each.IsMarked ? [] : null);
                    break;
                case 17 when step % 20 == 0:
                    // The items go first, because the query finds nobody any more once the mark
                    // itself is removed.
                    _manager.Remove<Item>(_marked);
                    Lives.ForEach(each => each.Items = each.IsMarked ? null : each.Items);
                    _manager.Remove<Marked>(_marked);
                    Lives.ForEach(each => each.IsMarked = false);
                    break;
                case 17 when step % 50 == 1:
                    _manager.Destroy(_marked);
                    Lives.RemoveAll(each => each.IsMarked);
                    break;
                case 18:
                    // Names the drawn entity twice, and possibly the first and last as well; with
                    // a single life all four are the same. Repeats must do no harm.
                    Life[] some = [life!, Lives[0], life!, Lives[^1]];
                    _manager.Add<Marked>([.. some.Select(each => each.Entity)]);
                    Array.ForEach(some, each => each.IsMarked = true);
                    break;
            }
        }

        private void Create(int kind)
        {
            var life = new Life { Entity = _manager.Create(_kinds[kind]) };
            if (kind == 1)
            {
                // Components that nobody has set must read as zero and buffers as empty, so the
                // model starts with these values.
                life.Ballast = 0;
                life.Items = [];
            }
            if (kind == 2)
            {
                life.Health = 0;
                life.IsMarked = true;
                life.HasOwner = true;
            }
            Lives.Add(life);
        }

        /// <summary>Appends the entities as the world has them.</summary>
        public void Compare(List<Entity> order)
        {
            foreach (var life in Lives)
            {
                Assert.Equal(life.Health, _manager.Has<Health>(life.Entity) ? _manager.Get<Health>(life.Entity).Value : null);
                Assert.Equal(life.Ballast, _manager.Has<Ballast>(life.Entity) ? _manager.Get<Ballast>(life.Entity).Value : null);
                Assert.Equal(life.Badge != null, _manager.Has<Badge>(life.Entity));
                if (life.Badge is { } badge)
                    Assert.Equal(MakeBadge(badge), _manager.Get<Badge>(life.Entity));
                Assert.Equal(life.IsMarked, _manager.Has<Marked>(life.Entity));
                // Each item was stored with a count of 7, so the product divided by 7 gives the id
                // back only if both fields survived: 12 * 7 / 7 = 12.
                Assert.Equal(life.Items, _manager.Has<Item>(life.Entity)
                    ? _manager.GetBuffer<Item>(life.Entity).AsSpan().ToArray().Select(item => item.Id * item.Count / 7)
                    : null);
                Assert.Equal(life.Look != null, _manager.Has<Look>(life.Entity));
                Assert.Equal(life.HasOwner, _manager.Has<Owner>(life.Entity));
                if (life.HasOwner)
                    Assert.Equal(life.Owner, _manager.GetManaged<Owner>(life.Entity)?.Name);
            }
            _all.RunBatches(new CompareLooks(_manager, Lives.ToDictionary(life => life.Entity, life => life.Look)));
            CompareMembers(Lives.Where(life => life.IsMarked), _marked);
            CompareMembers(Lives.Where(life => life.Health != null && life.Items == null), _healthyWithoutItems);
            // The order is taken as the query yields it, unsorted, which makes the two runs
            // comparable down to the places in chunks.
            order.AddRange(CompareMembers(Lives, _all));
        }

        private static Entity[] CompareMembers(IEnumerable<Life> expected, EntityQuery query)
        {
            var array = query.ToArray(AllocatorKind.Temporary);
            var members = new Span<Entity>(array.GetArray, array.Count).ToArray();
            array.Dispose();
            // Both sides are sorted by index, as the model lists lives by creation and the query
            // by chunk. The sort makes new sequences, so the returned array keeps its chunk order.
            Assert.Equal(expected.Select(life => life.Entity).OrderBy(entity => entity.Index), members.OrderBy(entity => entity.Index));
            Assert.Equal(members.Length, query.Count);
            Assert.Equal(members.Length == 0, query.IsEmpty);
            return members;
        }

        private static Badge MakeBadge(int number)
        {
            var badge = new Badge();
            // The cast keeps the low eight bits, so number 300 gives 44, 45 and so on.
            for (var i = 0; i < Badge.Length; i++)
                badge.Letters[i] = (byte)(number + i);
            return badge;
        }
    }

    private readonly struct CompareLooks(EntityManager manager, Dictionary<Entity, int?> looks) : IBatchJob
    {
        public void Execute(ChunkView batch, int index)
        {
            // A chunk has one shared value for all its entities, and 0 means none, which must
            // match a null look. An entity the model doesn't know fails at the dictionary.
            foreach (var entity in batch.Get(default(EntityHandle)))
                Assert.Equal(looks[entity]?.ToString(), batch.SharedValue == 0 ? null : manager.GetShared<Look>(batch.SharedValue).Mesh);
        }
    }
}
