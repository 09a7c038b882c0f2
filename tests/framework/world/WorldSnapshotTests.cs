/*
 * Takes worlds apart into snapshots and puts them together again: as text, from a living world, by
 * comparing and merging two of them, and from objects of a scene. A SnapshotBuilder writes the
 * world's own entity first and then the others, each as Spawn, Write and Add, until Finish hands
 * out a snapshot that has to be disposed. Parents are given as instance ids, which lead to new
 * entities in the world that reads them. Each test ticks a restored world before it looks for
 * entities there.
 */
using Engine.Entities;
using Engine.Jobs;
using Engine.Memory;
using Engine.Objects;
using Framework.World;

namespace Framework.Tests.World;

public sealed unsafe class WorldSnapshotTests : IDisposable
{
    private const int Map = 900;
    private const int Soldier = 1001;
    private const int Gun = 1002;

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 });

    private EntityNodeStorage Nodes => _stage.World.EntitySystem.Nodes;

    public void Dispose()
    {
        // The world goes before the kinds that its entities were made from. The serializers are
        // static and would outlast the test.
        _stage.Dispose();
        _kinds.Dispose();
        SharedComponentSerializerManager.Dispose();
    }

    /// <summary>Saves keep a world as a text.</summary>
    [Fact]
    public void A_world_that_was_stored_as_a_text_goes_on_where_it_was()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper(), new EntityResourcesWrapper());
        string text;
        using (var builder = new SnapshotBuilder())
        {
            builder.Writer.Spawn(Map, builder.NextInstance(), default, default);
            // The world's own entity carries the time; the tick after Restore turns 120 into 121.
            builder.Writer.Write(new CombatTime(120));
            builder.Add();
            builder.Writer.Spawn(Soldier, 70, default, default, new(EntityCamp.CampB));
            builder.Writer.Write(new EntityResources { Hp = 33, Coin = 5 });
            builder.Add();
            builder.Writer.Spawn(Soldier, 71, 70, default);
            builder.Writer.Write(new Translation { Value = new(1, 2, 3) });
            builder.Add();
            using var written = builder.Finish();
            text = written.ToString();
        }

        var restored = Read(text);
        Assert.Equal(text, restored.ToString());
        // Restore reports an id of zero but goes on: it gives the snapshot a new id, and the
        // world's own entity bears the same.
        restored.InstanceId = 0;
        _stage.World.Restore(restored);
        Assert.Equal("world instance Id shouldn't be Zero", _stage.ReadError());
        Assert.NotEqual(0, restored.InstanceId);
        _stage.Tick();

        var (father, son) = (Find(70), Find(71));
        Assert.Equal(121, _stage.World.Time.Frame);
        Assert.Equal(121, _stage.Get<CombatTime>(_stage.World.Singleton).Frame);
        Assert.Equal(Map, _stage.World.SingletonNode->Id);
        Assert.Equal(restored.InstanceId, _stage.World.SingletonNode->Instance);
        Assert.Equal(33, _stage.Get<EntityResources>(father).Hp);
        Assert.Equal(5, _stage.Get<EntityResources>(father).Coin);
        Assert.Equal(EntityCamp.CampB, _stage.Get<EntityClassify>(father).Camp);
        Assert.Equal((EntityAbbr)father, _stage.Get<EntityParent>(son).Value);
        Assert.Equal(new(1, 2, 3), _stage.Get<Translation>(son).Value);
        restored.Dispose();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(4)]
    public void Two_snapshots_are_compared_and_merged(int workers)
    {
        JobSystem.WorkerCount = workers;
        var (before, after) = (Make((70, 0, 1), (71, 0, 2), (72, 70, 3)), Make((72, 70, 30), (73, 72, 4), (74, 71, 5), (70, 0, 10)));
        SnapshotManager.AllocateComparer(
            before, after, default, default, default, out var loses, out var adds, out var updates, AllocatorKind.Persistent);
        // Each entry holds the instance id, the index before and the index after, with -1 for
        // none. 72 stood at 2 and now stands at 0; updates follow the order of the later snapshot.
        Assert.Equal([new(71, 1, -1)], loses.AsArray().AsSpan().ToArray());
        Assert.Equal([new(73, -1, 1), new(74, -1, 2)], adds.AsArray().AsSpan().ToArray());
        Assert.Equal([new(72, 2, 0), new(70, 0, 3)], updates.AsArray().AsSpan().ToArray());

        // Names the components to take over from the later snapshot; 13 is the level, as in
        // Describe. Without this list those who are in both keep the old level, 70:1 instead of
        // 70:10.
        var levels = new UnmanagedArray<int>(1, AllocatorKind.Persistent);
        *levels[0] = 13;
        // The parent of 74 has gone in one of them.
        Assert.Equal("70:10 72:30 73:4", Merge(levels, SnapshotRemovesApplyType.RemoveEntitySnap));
        // Here 71 stays and is only marked, so 74 keeps its parent and stays too.
        Assert.Equal("70:1 71:2 Dispose 72:3 73:4 74:5", Merge(default, SnapshotRemovesApplyType.SetEntityDisposed));

        // The filter lets only entities of camp B pass.
        var filter = EntityFilterCombination.CreateByClassifyFilter(EntityCampFilterSegment.CampB);
        // The buffers still hold the first comparison, and the counts below are meant for the
        // second alone.
        foreach (var results in new[] { loses, adds, updates })
            results.Clear();
        SnapshotManager.CompareSnapshot(before, after, loses, filter, adds, filter, updates, filter);
        // 71, the only loss, was in camp A. 70 counts among the updates although it was in camp A
        // before: at level 10 it is in camp B, and the later state is the one that is asked.
        Assert.Equal(0, loses.Count);
        Assert.Equal(2, adds.Count);
        Assert.Equal(2, updates.Count);

        loses.Dispose();
        adds.Dispose();
        updates.Dispose();
        levels.Dispose();
        before.Dispose();
        after.Dispose();

        string Merge(UnmanagedArray<int> components, SnapshotRemovesApplyType type)
        {
            using var merged = SnapshotManager.AllocateSnapshot(
                before, after, loses, adds, updates, components, type, AllocatorKind.Persistent);
            return Describe(merged);
        }
    }

    [Fact]
    public void A_snapshot_has_room_for_all_who_are_written()
    {
        using var crowd = Make([.. Enumerable.Range(70, 100).Select(instance => (instance, 0, instance))]);
        Assert.Equal(100, crowd.EntityCount);
        // The world's own entity isn't counted, so index 99 is the last of 100, instance 70 + 99 =
        // 169.
        Assert.Equal("169:169", Describe(crowd[99]));
    }

    [Fact]
    public void Those_who_hang_below_some_entities_are_found()
    {
        // 73 comes before its parent 72, so one pass down the list isn't enough. 74 names a parent
        // who isn't there, and 76 and 77 name each other, which must not keep the search going for
        // ever.
        var snapshot = Make((70, 0, 1), (73, 72, 1), (72, 70, 1), (74, 99, 1), (75, 0, 1), (76, 77, 1), (77, 76, 1));
        var roots = new UnmanagedArray<int>(1, AllocatorKind.Persistent);
        *roots[0] = 70;
        var found = new UnmanagedBuffer<int>(8, AllocatorKind.Persistent);
        new SnapshotFilterByRootsJob { Roots = roots, WorldSnapshot = snapshot, Outputs = found }.Execute();
        // Indices in the snapshot, not instance ids, and the root itself is among them.
        Assert.Equal([0, 1, 2], found.AsArray().AsSpan().ToArray());
        found.Dispose();
        roots.Dispose();
        snapshot.Dispose();
    }

    [Fact]
    public void Who_is_gone_from_the_stack_is_gone()
    {
        var stack = new SnapshotManager();
        stack.Initialize();
        stack.Push(Make((70, 0, 1)));
        stack.Push(Make());
        Assert.Equal(0, stack.Peek().EntityCount);
        // Pop disposes of the snapshot itself, so what it returns is null.
        Assert.True(stack.Pop(dispose: true).IsNull);
        Assert.Equal(1, stack.Peek().EntityCount);
        stack.Destroy();
        Assert.Throws<NullReferenceException>(() => stack.Peek());
    }

    [Fact]
    public void A_living_world_goes_on_in_another_one()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper()).Children = [new() { Asset = EntityKinds.Reference(Gun) }];
        _kinds.Add(Gun, new EntityStaticWrapper());
        var stack = new SnapshotManager();
        stack.Initialize();
        stack.Push(Make((73, 0, 1), (74, 0, 1), (72, 73, 1), (71, 72, 1)));
        _stage.World.Restore(stack.Peek());
        _stage.Tick(3);
        _stage.Set(Find(72), new EntityLevel(5));
        _stage.Set(Find(72), new EntityTarget { Value = Find(73) });
        _stage.Set(Find(71), new EntityTarget { Value = Find(74) });
        // Only marked, since no tick follows, yet SyncWorldSnap leaves 74 out already.
        _stage.Node(Find(74))->SetDispose();
        // Writes the state of the world over the snapshot on top, which must be of the same world.
        stack.SyncWorldSnap(_stage.World);

        // The guns aren't in it: each soldier brings his own.
        Assert.Equal("73:1 72:5 71:1", Describe(stack.Peek()));
        using (var next = new WorldStage(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 }))
        {
            next.World.Restore(stack.Peek());
            next.Tick();
            var nodes = next.World.EntitySystem.Nodes;
            var (chief, soldier, recruit) = (nodes.IdEntities[73], nodes.IdEntities[72], nodes.IdEntities[71]);
            Assert.Equal(4, next.World.Time.Frame);
            Assert.Equal(5, next.Get<EntityLevel>(soldier).Value);
            Assert.Equal((EntityAbbr)chief, next.Get<EntityParent>(soldier).Value);
            Assert.Equal((EntityAbbr)chief, next.Get<EntityTarget>(soldier).Value);
            // 71 aimed at 74, who isn't in the snapshot.
            Assert.True(next.Get<EntityTarget>(recruit).Value.IsNull);
            // Three soldiers, a gun for each and the world's own entity.
            Assert.Equal(7, nodes.IdEntities.Count);
            Assert.Equal(_stage.Get<EntityLived>(Find(72)).Birth, next.Get<EntityLived>(soldier).Birth);
        }

        stack.Push(Make());
        var other = stack.Peek();
        // The change reaches the snapshot on the stack, which then no longer bears the id of this
        // world.
        other.InstanceId = 5;
        Assert.Equal("Can't Sync world snap!!", Assert.Throws<InvalidOperationException>(() => stack.SyncWorldSnap(_stage.World)).Message);
        stack.Destroy();
    }

    [Fact]
    public void Whoever_is_left_out_of_a_snapshot_is_nobody_s_target_there()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper());
        // The snapshot is disposed before the tick: once Restore returns, the world doesn't need
        // it.
        using (var start = Make((71, 0, 1), (72, 0, 1), (73, 71, 1)))
            _stage.World.Restore(start);
        _stage.Tick();
        _stage.Set(Find(72), new EntityTarget { Value = Find(71) });
        // The inverted camp bits set all others, so only the camp decides. 73 passes although its
        // parent 71, in camp A, doesn't.
        using var campB = SnapshotManager.TakeSnapshot(_stage.World, EntityCampFilterSegment.CampB | ~EntityClassifyFilter.CampBits);
        Assert.Equal("72:1 73:1", Describe(campB));

        using var next = new WorldStage(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 });
        next.World.Restore(campB);
        next.Tick();
        Assert.Empty(next.Errors);
        Assert.Equal(3, next.World.EntitySystem.Nodes.IdEntities.Count);
        Assert.True(next.Get<EntityTarget>(next.World.EntitySystem.Nodes.IdEntities[72]).Value.IsNull);
    }

    [Fact]
    public void An_object_of_a_scene_asks_for_the_entity_that_it_stands_for()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper());
        var hill = new GameObject("hill");
        hill.Transform.Position = new(0, 5, 0);
        var chief = hill.AddComponent<StandardEntityProvider>();
        // The guard hangs below the hill, so its place is (0, 5, 0) + (1, 0, 0) and its parent
        // entity is the chief on the hill.
        var guard = new GameObject("guard", hill).AddComponent<ActorProvider>();
        guard.GameObject.AddComponent<Promotion>();
        guard.Transform.LocalPosition = new(1, 0, 0);
        guard.Transform.LocalScale = new(2);
        guard.Camp = EntityCamp.CampB;
        guard.Group = new() { Entity = chief };
        var spawner = _stage.World.EntitySystem.Spawner;
        var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Persistent, spawner.Serializer);
        foreach (var provider in new[] { chief, guard })
        {
            provider.Entity = EntityKinds.Reference(Soldier);
            // The id has to be there before Create. The chief goes first, because the guard's
            // request names him as parent and group.
            provider.AssignInstanceId(provider == chief ? 1000 : 1001);
            provider.Create(writer, spawner);
        }
        // Create has already handed the requests on, so the writer can go before the tick answers
        // them.
        writer.Dispose();
        _stage.Tick();

        var entity = Find(1001);
        Assert.Equal(new(1, 5, 0), _stage.Get<Translation>(entity).Value);
        Assert.Equal(2, _stage.Get<Scale>(entity).Value);
        Assert.Equal(EntityCamp.CampB, _stage.Get<EntityClassify>(entity).Camp);
        Assert.Equal(7, _stage.Get<EntityLevel>(entity).Value);
        Assert.Equal((EntityAbbr)Find(1000), _stage.Get<EntityParent>(entity).Value);
        Assert.Equal((EntityAbbr)Find(1000), _stage.Get<EntityGroup>(entity).Value);
        Assert.Equal("1 Is Out Of 1", Assert.Throws<ArgumentOutOfRangeException>(() => chief.GetInstanceId(1)).Message);
        Assert.True(((EntitySerialized)new EntityProviderReference()).IsNull);
        Lifetime.DestroyNow(hill);
    }

    /// <summary>Entities with their instance ids, their parents and their levels. The later ones belong to camp B.</summary>
    private static Snapshot Make(params (int Instance, int Parent, int Level)[] entities)
    {
        using var builder = new SnapshotBuilder();
        builder.BeginWorld(Map, 70);
        builder.Add(EntitySnapType.WorldSingleton);
        foreach (var (instance, parent, level) in entities)
        {
            // Camp A takes an instance below 72 and a level below 10, so a rise in level can
            // change the camp.
            var camp = instance < 72 && level < 10 ? EntityCamp.CampA : EntityCamp.CampB;
            builder.Writer.Spawn(Soldier, instance, parent, default, new(camp));
            builder.Writer.Write(new EntityLevel(level));
            builder.Add();
        }
        return builder.Finish();
    }

    private static Snapshot Read(string text)
    {
        using var builder = new SnapshotBuilder();
        foreach (var entity in text.Split('|'))
        {
            builder.Writer.SpawnPersistent(entity);
            // The type is read from the text, so that the world's own entity comes back as such.
            builder.Add(builder.Writer.Snap.Type);
        }
        return builder.Finish();
    }

    private static string Describe(Snapshot snapshot) =>
        string.Join(' ', Enumerable.Range(0, snapshot.EntityCount).Select(i => Describe(snapshot[i])));

    private static string Describe(EntitySnap entity)
    {
        // The entity must have a level, component 13, because its data is read right away; Make
        // writes one for each.
        entity.TryFind(13, out var level);
        return $"{entity.InstanceId}:{*(int*)level.Data}{(entity.Type == EntitySnapType.Create ? "" : " " + entity.Type)}";
    }

    private Entity Find(int instance)
    {
        Assert.True(Nodes.TryGet(new EntitySerialized(instance), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    public class Promotion : EntityProviderModifier
    {
        /// <summary>
        /// Takes part in the provider's Create, so the guard is born at level 7.
        /// </summary>
        public override void ModifyEntity(EntitySnapWriter writer) => writer.Write(new EntityLevel(7));
    }
}
