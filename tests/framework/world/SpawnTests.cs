/*
 * Tests how the entity system turns requests into entities, and how these live, begin anew and go.
 * A test registers kinds with EntityKinds, gets a request from System.Spawner, may write
 * components to it and calls Finish; the entity exists only after the stage ticks, and is then
 * found by the request's instance id. Its values come from the kind, from the kind's template and
 * from what was written to the request, which wins. Failures while spawning are gathered in the
 * errors of the stage and don't stop the tick.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.World;

public sealed unsafe class SpawnTests : IDisposable
{
    private const int Soldier = 1001;
    private const int Banner = 1002;
    private const int Tassel = 1003;

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 64 });

    private EntitySystemBusinessHelper System => _stage.World.EntitySystem;

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    [Fact]
    public void A_request_gives_an_entity_with_the_values_of_its_kind_and_its_own()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper { LifeTime = 1.5f, TypeId = 7 }, new ActorEntityWrapper(),
            new EntityResourcesWrapper { data = new() { Hp = 50, Coin = 3 } },
            new WeightedSpawnCountWrapper { Counts = { _list = { new() { data = 2, weight = 5 } } } });

        var request = System.Spawner.Spawn(Soldier);
        request.Writer.Write(new EntityLevel(4));
        request.Writer.Write(new Translation { Value = new(1, 2, 3) });
        request.Writer.Write(new EntityNumber()); // It has no numbers: they are passed over.
        request.Finish();
        _stage.Tick();

        var soldier = Find(request.InstanceId);
        var resources = _stage.Get<EntityResources>(soldier);
        Assert.Equal(4, _stage.Get<EntityLevel>(soldier).Value);
        Assert.Equal(50, resources.Hp);
        Assert.Equal(3, resources.Coin);
        Assert.Equal(new(1, 2, 3), _stage.Get<Translation>(soldier).Value);
        Assert.Equal(1, _stage.Get<Scale>(soldier).Value);
        Assert.Equal(new(2, 5, 5), Assert.Single(_stage.Entities.GetBuffer<WeightedSpawnCountElement>(soldier).AsSpan().ToArray()));
        // The first tick makes the entity, hence a Birth of 1. The LifeTime of 1.5 seconds becomes
        // 45 ticks, 30 to a second.
        Assert.Equal(1, _stage.Get<EntityLived>(soldier).Birth);
        Assert.Equal(45, _stage.Get<EntityLived>(soldier).Timer);
        Assert.Equal(Soldier, _stage.Get<EntityId>(soldier).Value);
        Assert.Equal(1, _stage.Get<EntityCount>(soldier).Value);
        Assert.Equal(4, System.Accessor.GetLevel(_stage.Node(soldier))->Value);

        // The query is still empty in the tick that made the soldier. After one more tick the same
        // query finds him by the TypeId 7 of his kind.
        var query = System.ActiveQueryRO<EntityTypeId, Translation>(EntitySystemBusinessHelper.EX<EntityNumber>());
        Assert.True(query.IsEmpty);
        _stage.Tick();
        Assert.Equal(soldier, System.FindBuild(query, 7).Result);
        Assert.Equal(default, System.FindBuild(query, 8).Result);
    }

    [Theory]
    [InlineData(true, "RobotEntity WarehouseEntity")]
    [InlineData(false, "WarehouseEntity")]
    public void A_wrapper_of_a_kind_takes_the_place_of_the_inherited_one(bool enabled, string components)
    {
        // The kind's own wrapper replaces the template's even when it is disabled, so the second
        // case has no RobotEntity at all instead of the inherited one. OnlySimulated is inherited
        // too, but its CanRun turns this stage down, so ProductionEntity is missing both times.
        _kinds.AddTemplate(2000, new EntityStaticWrapper(), new RobotEntityWrapper(), new OnlySimulated());
        var kind = _kinds.Add(Soldier, new RobotEntityWrapper { Type = RobotType.Robot, enabled = enabled }, new WarehouseEntityWrapper());
        kind.Template = new("2000");

        var soldier = Find(Ask(Soldier));

        var has = new[] { Has<RobotEntity>(soldier), Has<WarehouseEntity>(soldier), Has<ProductionEntity>(soldier) };
        Assert.Equal(components, string.Join(" ", has.Where(name => name != null)));
        if (enabled)
            Assert.Equal(RobotType.Robot, _stage.Get<RobotEntity>(soldier).Type);
    }

    [Fact]
    public void A_kind_without_anything_else_has_the_seven_values_that_all_have()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper());
        Ask(Soldier);

        var template = System.TemplateMgr.GetById(Soldier);
        Assert.Equal(7, template->StaticDataBuffer.Value->Count);
        Assert.Equal(104, template->StaticDataBuffer.Value->Bytes);
        // Without a LifeTime the life is the largest int, which serves as having no end.
        Assert.Equal(int.MaxValue, template->StaticDataBuffer.Value->Find<EntityTimeData>()->As<EntityTimeData>()->Life);
        Ask(Soldier);
        // The second soldier reuses the template built for the first.
        Assert.Equal(1, System.TemplateMgr.Templates.Count);
    }

    [Fact]
    public void Whoever_is_restored_lives_on_from_where_he_was()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper { LifeTime = 10 });
        var lived = default(EntityLived);
        // The kind alone would give 10 * 30 = 300 ticks. Equality after the tick shows that the
        // written life wins and that the tick of spawning takes nothing off it.
        lived.Initialize(0, 5);
        lived.UpdateState(resuscitable: false, default);
        var request = System.Spawner.Spawn(Soldier);
        request.Writer.Write(lived);
        request.Finish();
        _stage.Tick();
        Assert.Equal(lived, _stage.Get<EntityLived>(Find(request.InstanceId)));
    }

    [Theory]
    [InlineData(EntityExclusion.AdditionTime)]
    [InlineData(EntityExclusion.ResetTime)]
    public void What_never_ends_stays_when_it_is_given_again(EntityExclusion exclusion)
    {
        _kinds.Add(Soldier, new EntityStaticWrapper());
        // This life is already int.MaxValue, so adding the time of another banner must not wrap to
        // a negative number and end the first. Three are given, and exactly one child may be
        // there, alive.
        _kinds.Add(Banner, new EntityStaticWrapper { Exclusion = exclusion });
        var soldier = Find(Ask(Soldier));
        for (var i = 0; i < 3; i++)
        {
            System.Spawner.Spawn(Banner, (EntityAbbr)soldier).Finish();
            _stage.Tick(2);
        }
        Assert.Equal(EntityLiveState.Alive, _stage.Node(Assert.Single(Children(soldier)))->LiveState);
    }

    [Fact]
    public void Children_come_with_their_parent_and_go_with_it()
    {
        var soldiers = _kinds.Add(Soldier, new EntityStaticWrapper { Options = EntityOptions.RaiseSpawningSystemEvent });
        soldiers.Children = [Child(Banner), Child(Tassel)];
        _kinds.Add(Banner, new EntityStaticWrapper()).Children = [Child(Tassel)];
        _kinds.Add(Tassel, new EntityStaticWrapper());

        var soldier = Find(Ask(Soldier));
        // New children go to the front of the list, so Banner, made first, is read last.
        Assert.Equal([Tassel, Banner], Children(soldier).Select(child => _stage.Get<EntityId>(child).Value));
        var banner = Children(soldier)[1];
        var tassel = Assert.Single(Children(banner));
        Assert.Equal((EntityAbbr)banner, _stage.Get<EntityParent>(tassel).Value);
        Assert.Equal((EntityAbbr)soldier, System.Events[SystemEventType.EntitySpawn].Get(0).Entity);

        // Going takes two ticks: after the first even the grandchild is marked, so NotNull still
        // finds it and NotDispose doesn't; after the second all three are gone.
        _stage.Node(soldier)->SetDispose();
        _stage.Tick();
        Assert.True(System.Nodes.TryGet(tassel, out _, EntityRequireLevel.NotNull));
        Assert.False(System.Nodes.TryGet(tassel, out _, EntityRequireLevel.NotDispose));
        _stage.Tick();
        Assert.False(_stage.Entities.Exists(tassel) || _stage.Entities.Exists(banner) || _stage.Entities.Exists(soldier));
    }

    [Fact]
    public void What_can_not_be_made_whole_is_not_made_at_all_and_harms_nobody()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper());
        _kinds.Add(Banner, new EntityStaticWrapper()).Children = [Child(Soldier), Child(Tassel)];
        _kinds.Add(Tassel, new EntityStaticWrapper(), new Broken());
        _kinds.Add(1004, new EntityStaticWrapper()).Children = [Child(Soldier), Child(1004)];

        // Tassel throws while its template is built, Banner has Tassel as a child, 1004 is its own
        // child and would grow without end, and 1005 isn't registered. Soldier comes last, so he
        // is made only if the failures before him stop nothing.
        foreach (var kind in new[] { Tassel, Banner, 1004, 1005, Soldier })
            System.Spawner.Spawn(kind).Finish();
        _stage.Tick();

        var errors = string.Join("\n", _stage.Errors);
        Assert.Equal(6, _stage.Errors.Count);
        Assert.Contains($"The kind {Tassel} can't be made. System.InvalidOperationException: Out of cloth.", errors);
        Assert.Contains("1005 is null", errors);
        Assert.Contains($"There is no template of its child {Tassel}.", errors);
        Assert.Contains("1004 isn't spawned. System.OutOfMemoryException: There is no room for it and its children", errors);
        _stage.Errors.Clear();
        // Banner and 1004 both have a sound Soldier as first child, and neither of these may stay
        // behind; the one counted was asked for directly.
        Assert.Equal(1, Count());
        _stage.Tick(3);
        Assert.Equal(1, Count());
    }

    [Fact]
    public void A_restored_world_knows_itself_and_gives_no_id_twice()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper());
        var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Persistent, System.Spawner.Serializer);
        writer.SpawnEmptySnap(EntitySnapType.WorldSingleton, 55, 9);
        writer.Write(new CombatTime(120));
        var values = new EntityBlackboard();
        values.SetProperty(2, 77);
        writer.Write(values);
        System.Spawner.AddSnap(writer.Snap, EntitySnapType.WorldSingleton);
        // The writer is gone before the tick that restores the world, so AddSnap must need nothing
        // of its memory afterwards.
        writer.Dispose();
        // The parent 9 is the instance id given to the world singleton above, so this soldier
        // becomes its child.
        System.Spawner.Spawn(Soldier, 10001 + 32 * 100, new EntitySerialized(9), default).Finish();
        System.Spawner.Spawn(Soldier, 10000 + 32 * 900, default, default).Finish(); // Somebody else's id.
        _stage.Tick();

        var world = _stage.World.Singleton;
        Assert.Equal(55, _stage.Node(world)->Id);
        Assert.Equal(9, _stage.Get<EntityInstanceId>(world).Value);
        Assert.Equal(1, _stage.Get<CombatTime>(world).Frame);
        Assert.Equal(77, _stage.Get<EntityBlackboard>(world).GetProperty<int>(2));
        Assert.Equal(Find(10001 + 32 * 100), Assert.Single(Children(world)));
        // The ids of this getter lie 32 apart, counted from 10001. The restored soldier has 10001
        // + 3200 = 13201, so the next is 13233. The higher 38800 lies on the row of 10000 and
        // doesn't push the getter on.
        Assert.Equal(10001 + 32 * 101, System.Spawner.TaskIdentityGetter.Get());
    }

    /// <summary>A component that comes or goes puts the entity elsewhere.</summary>
    [Fact]
    public void Whoever_begins_anew_is_found_in_the_same_tick()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper());
        var request = System.Spawner.Spawn(Soldier);
        request.Finish();
        _stage.Tick(2);
        var soldier = Find(request.InstanceId);
        _stage.Node(soldier)->SetReset();
        for (var level = 1; level < 4; level++)
        {
            _stage.Tick();
            // The mark is there after the first tick and gone after the second, so the soldier
            // moves while the test runs. The level is set through the stage and read through the
            // node, where a stale place would give an old value.
            Assert.Equal(level == 1, _stage.Entities.Has<EntityReseting>(soldier));
            _stage.Set(soldier, new EntityLevel(level));
            Assert.Equal(level, System.Accessor.GetLevel(_stage.Node(soldier))->Value);
        }
    }

    [Fact]
    public void Coming_and_going_leaves_no_garbage()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper { LifeTime = 0.1f }, new ActorEntityWrapper()).Children = [Child(Tassel)];
        _kinds.Add(Tassel, new EntityStaticWrapper(), new EntityResourceWrapper());
        // These frames let the stores grow to their lasting size; only what is measured afterwards
        // must allocate nothing.
        for (var i = 0; i < 60; i++)
            PlayFrame();
        Garbage.AssertNone(PlayFrame);
        // A frame adds three soldiers with a tassel each, and sixty frames without removal would
        // leave 360. So the soldiers must go after their 0.1 seconds, 3 ticks, and take along the
        // tassels, which have no end of their own.
        Assert.InRange(Count(), 10, 60);

        void PlayFrame()
        {
            for (var i = 0; i < 3; i++)
                System.Spawner.Spawn(Soldier).Finish();
            _stage.Tick();
        }
    }

    [Fact]
    public void References_stay_right_while_a_hundred_thousand_come_and_go()
    {
        _kinds.Add(Soldier, new EntityStaticWrapper(), new ActorEntityWrapper()).Children = [Child(Banner)];
        _kinds.Add(Banner, new EntityStaticWrapper());
        _kinds.Add(Tassel, new EntityStaticWrapper { LifeTime = 0.1f });
        var soldier = Find(Ask(Soldier));
        var banner = Assert.Single(Children(soldier));
        // Taken once and not renewed, so it has to lead to the same soldier through all 10000
        // ticks.
        EntitySerialized stored = soldier;
        for (var shots = 0; shots < 100_000; shots += 10)
        {
            for (var i = 0; i < 10; i++)
                System.Spawner.Spawn(Tassel, stored).Finish();
            _stage.Tick();
            if (shots % 160 != 0)
                continue;
            Assert.True(System.Nodes.TryGet(stored, out var node, EntityRequireLevel.NotDispose));
            Assert.Equal((EntityAbbr)soldier, node->Entity);
            Assert.Equal(Soldier, node->Id);
            var children = Children(soldier);
            // The banner is the oldest child and must stay last. Beside it are the ten tassels of
            // this tick and at most fifty older ones, which gives 11 to 61.
            Assert.Equal(banner, children[^1]);
            Assert.InRange(children.Count, 11, 61);
            Assert.All(children, child => Assert.Equal((EntityAbbr)soldier, _stage.Node(child)->Parent));
        }
        _stage.Tick(10);
        Assert.Equal(2, Count());
    }

    /// <summary>
    /// Ticks once, so the entity has been made, or its failure noted in the errors, when the
    /// instance id is returned.
    /// </summary>
    private int Ask(int kind)
    {
        var request = System.Spawner.Spawn(kind);
        request.Finish();
        _stage.Tick();
        return request.InstanceId;
    }

    /// <summary>
    /// NotNull is the weaker demand, so an entity that is already going is found as well.
    /// </summary>
    private Entity Find(int instance)
    {
        Assert.True(System.Nodes.TryGet(new EntitySerialized(instance), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    private List<Entity> Children(Entity parent)
    {
        var children = new List<Entity>();
        foreach (EntityNode* child in _stage.Node(parent)->Children)
            children.Add(child->Entity);
        return children;
    }

    private string? Has<T>(Entity entity) => _stage.Entities.Has<T>(entity) ? typeof(T).Name : null;

    private int Count() => _stage.Entities.GetQuery(new QueryDescription().NotDisposing()).Count;

    /// <summary>
    /// Names the kind by its number only, so a child may be listed before its kind is registered;
    /// the kind has to be known once the parent is spawned.
    /// </summary>
    private static EntityFixedSubData Child(int kind) => new() { Asset = EntityKinds.Reference(kind) };

    private class OnlySimulated : ProductionEntityWrapper, ICombatRuntimeTypeFilter
    {
        public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Simulation;
    }

    /// <summary>
    /// Fails while the template is built, before there is an entity, so the error belongs to the
    /// kind and reaches each parent that has it as a child.
    /// </summary>
    private class Broken : EmptyComponentWrapper<EntityResources>
    {
        public override void BuildTemplate(EntityTemplateBuildEssential build) => throw new InvalidOperationException("Out of cloth.");
    }
}
