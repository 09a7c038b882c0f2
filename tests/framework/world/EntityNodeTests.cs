/*
 * Puts entity nodes through look-up, disposal, linking and inventory queries on a WorldStage. The
 * tests take the node storage from stage.World.Values and work on nodes through pointers, so the
 * stage has to outlive the nodes they hold. The inventory test needs a preparing step: Access runs
 * AccessJob over the entities that have a count, and the job writes into their nodes where their
 * rows lie, before InventoryQuery and ChildrenFilter get the accessor.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Framework.Tests.World;

public unsafe class EntityNodeTests
{
    /// <summary>
    /// A request to dispose leaves TryGet as it was and only stops TryIterate. Once the disposal is
    /// done, NotNull is the one level that still finds the node, and after the removal none does.
    /// </summary>
    [Fact]
    public void An_entity_is_found_as_long_as_its_life_allows()
    {
        using var stage = new WorldStage();
        var nodes = stage.World.Values->Nodes;
        var entity = stage.Create(7);
        var node = stage.Node(entity);
        // Taken while the node exists, because this key is still looked up after the node has been
        // removed.
        var stored = new EntitySerialized(node->Instance);

        Assert.Equal("Nullable NotNull NotDispose", Find());
        node->LiveState = EntityLiveState.Alive;
        Assert.Equal("Nullable NotNull NotDispose MustAlive", Find());
        Assert.True(nodes.TryIterate(entity.Index, out _, EntityRequireLevel.NotDispose));
        node->SetDispose();
        Assert.Equal("Nullable NotNull NotDispose MustAlive", Find());
        Assert.False(nodes.TryIterate(entity.Index, out _, EntityRequireLevel.NotDispose));
        // The reset after the finished disposal must not bring the node back.
        node->SetDisposed(EntityNode.DISPOSED, EntityNode.DISPOSED_THRESHOLD);
        node->SetReset();
        Assert.Equal("NotNull", Find());

        nodes.Remove(entity);
        Assert.Equal("", Find());
        // Find asks with both keys at four levels, but only the stored key logs a failure: four
        // errors, not eight.
        Assert.Equal(Enumerable.Repeat($"{stored.InstanceId} doesn't exist", 4), stage.Errors);
        stage.Errors.Clear();
        Assert.Equal($"{(EntityAbbr)entity} doesn't match {Entity.Null}", Assert.Throws<Exception>(() => nodes.Get(entity)->Id).Message);
        // Places run from 0 to 1023, so 1024 is the first index outside. The lambdas read Id
        // because a pointer can't be returned as an object.
        var beyond = new Entity(1024, 1);
        Assert.Equal("1024 is out of storage count 1024",
            Assert.Throws<OutOfMemoryException>(() => nodes.Create(beyond, 0, 0, null, null, null)->Id).Message);
        Assert.Throws<IndexOutOfRangeException>(() => nodes.TryGet(beyond, out _, EntityRequireLevel.Nullable));
        Assert.Equal("EntityStorage 1024 out of 1024", stage.ReadError());

        string Find()
        {
            // GetValues sorts the levels by value, which fixes the order of the words in the
            // result. Both kinds of key have to agree at each level.
            var levels = Enum.GetValues<EntityRequireLevel>().Where(level => nodes.TryGet(entity, out _, level)).ToArray();
            Assert.Equal(levels, Enum.GetValues<EntityRequireLevel>().Where(level => nodes.TryGet(stored, out _, level)).ToArray());
            return string.Join(' ', levels);
        }
    }

    /// <summary>However many ask for a reset: one who is to go goes.</summary>
    [Theory]
    [InlineData("dispose", 8)]
    [InlineData("dispose reset", 7)]
    [InlineData("reset", -1)]
    [InlineData("reset reset reset reset reset reset reset reset reset dispose", 8)]
    [InlineData("dispose reset reset reset reset reset reset reset reset reset", 1)]
    public void A_disposal_wins_over_resets(string requests, int counter)
    {
        // A disposal lifts the counter to 8 whether it stood at 0 or nine resets had lowered it. A
        // reset takes one off, 8 to 7, but nine of them stop at 1 instead of reaching -1, so the
        // request to dispose survives.
        var node = default(EntityNode);
        foreach (var request in requests.Split(' '))
        {
            if (request == "reset")
                node.SetReset();
            else
                node.SetDispose();
        }
        Assert.Equal(counter, node.Disposing);
        // Further disposals don't push the counter up without end: it settles at TOBE_DISPOSE or
        // at most 7 below, wherever it started.
        for (var i = 0; i < 40; i++)
            node.SetDispose();
        Assert.InRange(node.Disposing, EntityNode.TOBE_DISPOSE - 7, EntityNode.TOBE_DISPOSE);
    }

    [Fact]
    public void A_node_has_one_parent_and_one_group()
    {
        using var stage = new WorldStage();
        var (owner, other) = (stage.Create(), stage.Create());
        var child = stage.Create(5, owner, other);
        var late = stage.Create(5, owner);

        // The messages say that the node has already been added to that parent or group. Both
        // calls must throw before they change the versions checked below.
        Assert.Equal($"结点{child}已经被加入到Parent{(EntityAbbr)owner}",
            Assert.Throws<Exception>(() => stage.Node(other)->Add(stage.Node(child), true)).Message);
        Assert.Equal($"结点{child}已经被加入到Group{(EntityAbbr)other}",
            Assert.Throws<Exception>(() => stage.Node(owner)->AddMember(stage.Node(child), true)).Message);
        // Two children were added to the owner and one member to the other, one version step for
        // each. The removal below is a step too.
        Assert.Equal(2, stage.Node(owner)->InventoryVersion);
        Assert.Equal(1, stage.Node(other)->MemberVersion);
        // Both children are of kind 5. The newest is found first, so it is the late one.
        Assert.Equal((EntityAbbr)late, (EntityAbbr)stage.World.Values->Nodes.FindChildren(stage.Node(owner), 5));

        stage.Node(owner)->Remove(stage.Node(child), true);
        Assert.Equal(3, stage.Node(owner)->InventoryVersion);

        // Its place is taken by somebody else.
        stage.World.Values->Nodes.Remove(late);
        // The late node was removed from the storage but not from its owner, whose link now leads
        // to an empty place. A walk over the children throws on it, while By with safety gives
        // null.
        Assert.Equal($"{(EntityAbbr)late} doesn't match Node {Entity.Null}",
            Assert.Throws<Exception>(() => EntityNode.GetFirstFilterChild(stage.Node(owner), EntityClassifyFilter.Any)).Message);
        Assert.True(((EntityAbbr)late).By(stage.Node(owner), safety: true) == null);
    }

    /// <summary>The items of kind 1 lie among others, the newest first.</summary>
    [Theory]
    [InlineData(EntityMatchType.Id, 1, 5, true, "0 0 2 9")]
    [InlineData(EntityMatchType.Id, 1, 7, true, "0 0 0 9")]
    [InlineData(EntityMatchType.Id, 1, 8, false, "2 2 3 9")]
    [InlineData(EntityMatchType.TypeId, 4, 1, true, "2 2 3 8")]
    [InlineData(EntityMatchType.Classify, -1, 3, true, "0 1 3 9")]
    [InlineData(EntityMatchType.Relationship, -1, 1, false, "2 2 3 9")]
    public void What_is_needed_is_taken_from_an_inventory(EntityMatchType type, int value, int need, bool isThere, string left)
    {
        using var stage = new WorldStage();
        var owner = stage.Create();
        // Reverse reads all items before it returns the first, so they are created in the order
        // written and then listed newest first: 2 2 3 9. ToArray keeps later loops from creating
        // them again.
        var items = new[] { (2, 9), (1, 3), (1, 2), (1, 2) }.Select(item =>
        {
            var entity = stage.Create(item.Item1, owner);
            stage.Set(entity, new EntityCount(item.Item2));
            return entity;
        }).Reverse().ToArray();
        stage.Node(items[^1])->TypeId = 4;
        // The newest item of kind 1 is about to go. The cases leave it out: the kind has 2 + 2 + 3
        // = 7, and a need of 8 isn't met.
        var gone = stage.Create(1, owner);
        stage.Node(gone)->SetDispose();
        var accessor = Access(stage);
        try
        {
            // Execute only tells whether there is enough, Consume takes it. A need of 5 empties
            // the two newest items, 2 + 2, and takes 1 of the 3, which leaves "0 0 2 9".
            var query = new InventoryQuery(type, value, need);
            Assert.Equal(isThere, query.Execute(stage.Node(owner), accessor));
            if (isThere)
                query.Consume(stage.Node(owner), accessor);
            Assert.Equal(left, string.Join(' ', items.Select(item => stage.Get<EntityCount>(item).Value)));

            // With the newest count at 0, the filter gives one more than the other counts add up
            // to. In the first case that is 0 + 2 + 9 + 1 = 12.
            stage.Set(items[0], new EntityCount(0));
            var sum = items.Skip(1).Sum(item => stage.Get<EntityCount>(item).Value) + 1;
            Assert.Equal(sum, EntityNode.ChildrenFilter(stage.Node(owner), accessor, EntityClassifyFilter.Any));
        }
        finally { accessor.Chunks.Dispose(); }
    }

    /// <summary>
    /// Call it when all entities are there, since rows noted earlier may no longer be right after
    /// entities are added or removed. The caller owns the persistent chunk list and has to dispose
    /// of it.
    /// </summary>
    private static EntityAccessor Access(WorldStage stage)
    {
        var accessor = new EntityAccessor { Chunks = new(16, AllocatorKind.Persistent) };
        var query = stage.Entities.GetQuery(new QueryDescription().All<EntityCount>());
        query.RunBatches(new AccessJob { Accessor = accessor, Nodes = stage.World.Values->Nodes });
        return accessor;
    }

    private struct AccessJob : IBatchJob
    {
        public EntityAccessor Accessor;
        public EntityNodeStorage Nodes;

        public readonly void Execute(ChunkView batch, int index)
        {
            // Add returns the chunk's place in the list, and with the row it forms the node's
            // accessor. Both are cut to 16 bits, so neither may exceed 65535.
            var chunk = Accessor.Chunks.Add(new RandomAccessor { Chunk = batch.Record });
            var entities = batch.Get(default(EntityHandle));
            for (var row = 0; row < entities.Length; row++)
                Nodes[entities[row]]->Accessor = new((ushort)chunk, (ushort)row);
        }
    }
}
