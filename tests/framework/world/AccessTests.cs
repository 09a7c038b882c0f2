/*
 * Checks that the world's Accessor, which finds components by the index kept in an entity's node,
 * gives the same data as the entity store, on the main thread and in jobs. A test creates entities
 * on a WorldStage, calls Refresh so that the accessor knows their chunks, and then compares or
 * dispatches a job. Indices and pointers hold for the chunks as they were at that Refresh, so
 * structural changes need another one before the next look. The remaining tests cover missing
 * components, full tables and lists, and garbage.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.World;

public unsafe class AccessTests
{
    [Theory]
    [InlineData(0)]
    [InlineData(4)]
    public void Jobs_reach_the_components_of_any_entity(int workers)
    {
        using var stage = new WorldStage { Workers = workers };
        // Some have more components than others and lie in other chunks.
        var entities = Enumerable.Range(0, 600).Select(i => i % 3 == 0 ? stage.Create(new Velocity()) : stage.Create()).ToArray();
        for (var i = 0; i < entities.Length; i++)
        {
            // The level is the entity's own place in the array, so a count read later tells which
            // entity it was taken from.
            stage.Set(entities[i], new EntityLevel(i));
            // Since 7 and 600 have no common divisor, each entity is the target of exactly one
            // other. Entity 100, for instance, aims at 701 % 600 = 101 and must end up with a
            // count of 101. Targets thus lie all over the chunks and not beside their holders.
            stage.Set(entities[i], new EntityTarget(entities[(i * 7 + 1) % entities.Length]));
        }
        stage.Refresh();

        var state = stage.World.World.State;
        var job = new TakeLevels { World = stage.World.Values, Targets = state.GetComponentHandle<EntityTarget>() };
        state.Dispatch(job, state.Begin().All<EntityTarget>().Finish(state));

        for (var i = 0; i < entities.Length; i++)
            Assert.Equal((i * 7 + 1) % entities.Length, stage.Get<EntityCount>(entities[i]).Value);
    }

    [Fact]
    public void Every_entity_is_found_again_after_structural_changes()
    {
        using var stage = new WorldStage();
        // A fixed seed, so a failure can be repeated.
        var random = new Random(3);
        var living = new List<Entity>();
        for (var round = 0; round < 60; round++)
        {
            for (var i = 0; i < 12; i++)
                living.Add(stage.Create(new EntityLevel(random.Next())));
            for (var i = 0; i < 8; i++)
            {
                var entity = living[random.Next(living.Count)];
                // The entity is picked blindly: Velocity may be set or removed, and the buffer
                // added, whether or not it is there already. Each of these can move the entity to
                // another chunk, which is what makes the old indices worthless.
                switch (random.Next(4))
                {
                    case 0: stage.Set(entity, new Velocity()); break;
                    case 1: stage.Entities.Remove<Velocity>(entity); break;
                    case 2: stage.Entities.Add<EntityCustomData>(entity); break;
                    default:
                        // Out of the list first, as the check below looks up whatever is still in
                        // it. The node is removed by hand before the entity it is found by is
                        // destroyed.
                        living.Remove(entity);
                        stage.World.Values->Nodes.Remove(entity);
                        stage.Entities.Destroy(entity);
                        break;
                }
            }
            stage.Refresh();

            var accessor = stage.World.Values->Accessor;
            foreach (var entity in living)
            {
                AccessorIndex index = stage.Node(entity);
                var level = accessor.GetLevel(index);
                // Compares with the store by value; the levels are random, so a wrong row shows.
                // The two lines below compare addresses: all three ways must lead to the very same
                // place, not to an equal copy.
                Assert.Equal(stage.Get<EntityLevel>(entity), *level);
                Assert.True(level == accessor.Get<EntityLevel>(index));
                Assert.True(level == accessor.Get<EntityLevel>(index, ComponentType.ReadOnly<EntityLevel>()));
                Assert.Equal(stage.Entities.Has<Velocity>(entity), accessor.GetVelocity(index, true) != null);
                if (!stage.Entities.Has<EntityCustomData>(entity))
                    continue;
                // Add returns the place of the new element. It is written through the accessor and
                // read back through the store, so both must mean the same buffer, even after it
                // has grown over many rounds.
                var added = accessor.GetCustomData(index).Add(new(round));
                Assert.Equal(round, stage.Entities.GetBuffer<EntityCustomData>(entity)[added].Value);
            }
        }
    }

    [Fact]
    public void Jobs_fill_a_list_together_and_no_further_than_it_has_room()
    {
        using var stage = new WorldStage { Workers = 4 };
        var entity = stage.Create();
        stage.Entities.Add<EntityCustomData>(entity);
        stage.Refresh();
        var list = stage.World.Values->Accessor.GetCustomData(stage.Node(entity));

        var state = stage.World.World.State;
        // 40 appends for 32 places: 32 get in and 8 are refused, each with an error. Which ones
        // depends on the workers, so the checks look at the numbers and at duplicates, not at the
        // values or their order.
        state.Dispatch(new Append { List = list }, 40, 1);
        // What this returns isn't used; it stands between the dispatch and the first look at the
        // list.
        stage.Entities.Get<EntityLived>(entity);

        Assert.Equal(32, list.Length);
        Assert.Equal(32, list.AsSpan().ToArray().Distinct().Count());
        Assert.Equal(8, stage.Errors.Count(error => error == "Index out of memory 32/32"));
        stage.Errors.Clear();

        // Unlike AddSafety, Add goes beyond the 32 places: it makes room, puts 99 at place 32 and
        // returns that place.
        var index = list.Length;
        Assert.Equal(index, list.Add(new(99)));
        Assert.Equal(99, list[index]->Value);
        // Fills the gap with the last element instead of moving all others up: 99 goes from place
        // 32 to 0 and the length falls from 33 to 32. The order of the list is not kept.
        list.RemoveAtSafety(0);
        Assert.Equal(99, list[0]->Value);
        Assert.Equal(32, list.Length);
        // With 32 elements 31 is the last valid place, so 32 is refused just like -1.
        Assert.Throws<IndexOutOfRangeException>(() => list.RemoveAtSafety(32));
        Assert.Throws<IndexOutOfRangeException>(() => list[-1]->Value);
        Assert.Equal("-1 Out of 32", stage.ReadError());
    }

    [Fact]
    public void What_is_missing_is_null_or_an_error_as_asked()
    {
        using var stage = new WorldStage();
        var entity = stage.Create();
        var node = stage.Node(entity);
        var accessor = stage.World.Values->Accessor;
        // Before the first Refresh the node has no place in a chunk yet, both halves of its index
        // being 65535. That is an error even with true, which only excuses a missing component.
        var tooEarly = Assert.Throws<IndexOutOfRangeException>(() => accessor.GetLived(node, true)->Timer);
        Assert.Equal("AccessorIndex(65535,[65535) but chunks count = 0", tooEarly.Message);

        stage.Refresh();
        Assert.True(accessor.GetFacing(node, true) == null);
        // With true a missing buffer gives a null reader. Its Length can be read and is 0, as the
        // garbage test below relies on, but adding to it throws.
        Assert.True(accessor.GetHitModifiers(node, true).IsNull);
        var missing = Assert.Throws<InvalidOperationException>(() => accessor.GetFacing(node)->Value);
        Assert.Equal($"{entity} doesn't have component Facing", missing.Message);
        Assert.Throws<InvalidOperationException>(() => accessor.GetHitModifiers(node).Length);
        Assert.Throws<NullReferenceException>(() => accessor.GetHitModifiers(node, true).Add(default));
        Assert.Throws<InvalidOperationException>(() => accessor.GetDummyPosition(node, ActorStaticDummyType.ROOT));
    }

    /// <summary>
    /// The last three numbers are the expected distance from the actor at (10, 0, 0). A quarter
    /// turn about y takes Chest's (1, 0, 0) to (0, 0, -1), and the half turn of the facing takes
    /// Shoot's to (-1, 0, 0). Head's offset lies along the axis of both turns and stays, and ROOT
    /// is the actor's own position.
    /// </summary>
    [Theory]
    [InlineData(ActorStaticDummyType.ROOT, 0, 0, 0)]
    [InlineData(ActorStaticDummyType.Head, 0, 2, 0)]
    [InlineData(ActorStaticDummyType.Chest, 0, 0, -1)]
    [InlineData(ActorStaticDummyType.Shoot, -1, 0, 0)]
    public void The_points_of_an_actor_turn_with_it(ActorStaticDummyType point, float x, float y, float z)
    {
        using var stage = new WorldStage();
        var actor = stage.Create(new Translation { Value = new(10, 0, 0) });
        stage.Set(actor, new Rotation { Value = Mathematics.FromEuler(new(0, 90, 0)) });
        stage.Set(actor, new Facing(Mathematics.FromEuler(new(0, 180, 0))));
        stage.Set(actor, new ActorStaticDummies
        {
            Head = new() { Offset = new(0, 2, 0) },
            Chest = new() { Offset = new(1, 0, 0), Follow = ActorStaticDummyFollowType.Rotation },
            Shoot = new() { Offset = new(1, 0, 0), Follow = ActorStaticDummyFollowType.Facing },
        });
        stage.Refresh();

        var position = stage.World.Values->Accessor.GetDummyPosition(stage.Node(actor), point);

        Assert.True(Mathematics.Length(position - new float3(10 + x, y, z)) < 1e-5f, $"{position}");
    }

    [Fact]
    public void A_chunk_without_room_in_the_table_is_nobody_elses()
    {
        using var stage = new WorldStage();
        // Different components put the two entities into different chunks, so they need two places
        // in the table.
        Entity[] entities = [stage.Create(new EntityLevel(1)), stage.Create(new Velocity())];
        var values = stage.World.Values;
        var whole = values->Accessor;
        // A table with room for a single chunk. The whole one is kept aside and put back in the
        // finally block, after the small one is disposed, because the stage is disposed only after
        // that and needs its own again.
        values->Accessor = new(1);
        try
        {
            stage.Refresh();
            // Exactly one of the two is left without an accessor; which one isn't laid down. Its
            // index must be empty and not point to the other's chunk.
            Assert.Single(entities, entity => stage.Node(entity)->Accessor.IsNull);
            Assert.Contains("out of Capacity 1", stage.Errors[0]);
            stage.Errors.Clear();
        }
        finally
        {
            values->Accessor.Dispose();
            values->Accessor = whole;
        }
    }

    [Fact]
    public void Lookups_allocate_nothing()
    {
        using var stage = new WorldStage();
        var entity = stage.Create(new EntityLevel(3));
        stage.Refresh();
        var accessor = stage.World.Values->Accessor;
        var node = stage.Node(entity);
        // The first call comes before the measuring, so that what happens only once isn't counted.
        // A call gives 3 + 3 + 0, the missing buffer having length 0, and with the measured one
        // the sum is 12.
        var sum = Look();
        Garbage.AssertNone(() => sum += Look());
        Assert.Equal(12, sum);

        int Look() =>
            accessor.GetLevel(node)->Value + accessor.Get<EntityLevel>(node)->Value + accessor.GetHitModifiers(node, true).Length;
    }

    /// <summary>Gives each entity the level of its target as its count.</summary>
    private struct TakeLevels : IBatchJob
    {
        public WorldValues* World;
        public ComponentHandle<EntityTarget> Targets;

        /// <summary>
        /// Runs once for each chunk, possibly on several threads. It reads levels anywhere in the
        /// world but writes only the counts of the entities in its own batch, so no two batches
        /// write to the same place. Entities and targets are parallel: place i in both belongs to
        /// one entity.
        /// </summary>
        public void Execute(ChunkView batch, int index)
        {
            var entities = batch.Get(default(EntityHandle));
            var targets = batch.Get(Targets);
            for (var i = 0; i < batch.Count; i++)
            {
                var level = World->Accessor.GetLevel(World->Nodes[targets[i].Value]);
                World->Accessor.Get<EntityCount>(World->Nodes[entities[i]])->Value = level->Value;
            }
        }
    }

    private struct Append : Engine.Jobs.IJobFor
    {
        /// <summary>
        /// A view onto the entity's buffer and not a copy of it: what the workers append is seen
        /// through the test's own list.
        /// </summary>
        public DynamicReader<EntityCustomData> List;

        /// <summary>
        /// Writes 1 to 40, so an appended value differs from the others and from an empty place.
        /// </summary>
        public void Execute(int index) => List.AddSafety(new(index + 1));
    }
}
