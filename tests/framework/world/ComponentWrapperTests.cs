/*
 * Turns authored wrappers into an entity template and reads back what they wrote. Build collects
 * the component types of its wrappers, makes an archetype of them and lets the wrappers write into
 * one native buffer, from which Get and Find read. Each Build starts that buffer over, so results
 * must be read before the next one. The last fact leaves the buffer alone and checks how a kind
 * looks up wrappers in itself and in its template. xUnit makes a new instance for each test and
 * disposes it afterwards, so tests share no state.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Tests.World;

public sealed unsafe class ComponentWrapperTests : IDisposable
{
    private readonly WorldStage _stage = new();
    private readonly EntityKinds _kinds = new();
    /// <summary>
    /// This memory is outside the garbage collector, so Dispose must free it, with the same
    /// allocator kind. Build has to initialise it before anything is read.
    /// </summary>
    private readonly EntityTemplateBuffer* _values =
        (EntityTemplateBuffer*)NativeMemory.Allocate(EntityTemplateBuffer.MaxBytes, 8, AllocatorKind.Persistent);

    public void Dispose()
    {
        NativeMemory.Free(_values, AllocatorKind.Persistent);
        _kinds.Dispose();
        _stage.Dispose();
    }

    [Fact]
    public void An_actor_turns_as_authored_and_has_its_statuses()
    {
        Build(new ActorEntityWrapper { StatusMask = ActorStatusMask.Dead | ActorStatusMask.RefuseFighting });

        var steering = Get<MotionSteering>();
        Assert.Equal(MotionOptions.RotatableY | MotionOptions.InstantStare, steering.Options);
        // The wrapper sets no speeds here, so these are its defaults. As radians, 12.566 is 4π,
        // two full turns, and 62.83 is 20π, ten turns.
        Assert.Equal(12.566f, steering.RotationSpeed, 0.01f);
        Assert.Equal(62.83f, steering.StareSpeed, 0.01f);
        Assert.Equal((uint)(ActorStatusMask.Dead | ActorStatusMask.RefuseFighting), Get<ActorStatusComponent>().GetMask());
        Assert.Equal(1, Get<Scale>().Value);

        Build(new ActorEntityWrapper());
        // An empty mask writes no status component at all. Find is asked directly because Get
        // would dereference the null.
        Assert.True(_values->Find<ActorStatusComponent>() == null);
    }

    [Fact]
    public void Seconds_become_frames_and_ranges_squares()
    {
        // Two seconds give 60, so a second counts as 30 frames. A production time of 0 becomes
        // int.MaxValue instead of 0, and ranges 5 and 3 become 25 and 9.
        Build(new DebrisPilesEntityWrapper { Time = 2 }, new ProductionEntityWrapper { ProductionTime = 0, UnitCount = 4 },
            new TargetTraceWrapper { MaxRange = 5 }, new TargetTriggerWrapper { Range = 3 });

        Assert.Equal(60, Get<DebrisPilesEntity>().SearchTime);
        Assert.Equal(int.MaxValue, Get<ProductionEntity>().UnitTimer);
        Assert.Equal(4, Get<ProductionEntity>().UnitCount);
        Assert.Equal(25, Get<TargetTrace>().MaxSq);
        Assert.Equal(ActorStaticDummyType.Chest, Get<TargetTrace>().Dummy);
        Assert.Equal(9, Get<TargetTrigger>().RangeSq);
    }

    [Fact]
    public void Numbers_go_by_their_places_and_more_than_there_are_do_not_count()
    {
        Build(new EntityCustomNumberWrapper { Items = [.. Enumerable.Range(1, 15).Select(i => new CustomItem { Value = i })] });

        Assert.Equal(1, Get<EntityNumber>().Value.MAX_HP);
        Assert.Equal(13, Get<EntityNumber>().Value.RebornTime);
        // The fourteenth item has the value 14, yet _13 stays 0: only the first thirteen items are
        // copied.
        Assert.Equal(0, Get<EntityNumber>().Value._13);
        Assert.Equal(2, Get<EntityNumberOrigin>()[EntityNumberTypes.MAX_MP]);
    }

    [Fact]
    public void Choices_without_a_weight_are_left_out()
    {
        var counts = new WeightedSpawnCountWrapper { Counts = Weighted((1, 3), (2, 0), (3, 5)) };
        var entities = new WeightedSpawnEntityWrapper { Entities = Weighted((EntityKinds.Reference(7000), 0)) };
        Build(counts, entities);

        var entry = _values->Find<WeightedSpawnCountElement>();
        Assert.True(entry->IsBuffer);
        var elements = new ReadOnlySpan<WeightedSpawnCountElement>(entry->Data, entry->EleCount).ToArray();
        // The third number is the running total of the weights: 3, then 3 + 5 = 8. The choice with
        // weight 0 adds no element and leaves no gap.
        Assert.Equal([new(1, 3, 3), new(3, 5, 8)], elements);
        // When no choice is left, the component is missing altogether instead of being an empty
        // buffer. Its asset is still collected below, since collecting doesn't look at the weight.
        Assert.True(_values->Find<WeightedSpawnEntityElement>() == null);

        var assets = new List<AssetReference>();
        entities.CollectAssets(assets);
        Assert.Equal("7000", Assert.Single(assets).Guid);
    }

    [Fact]
    public void Wrappers_that_set_a_component_share_its_value()
    {
        var sheet = new VariableSheet
        {
            Variables = { new VariableDefinitionInt { Value = 30 }, new VariableDefinitionVector2 { Value = new(1, 2) } },
        };
        Build(new EntityVariableWrapper { Sheet = sheet }, new SetPlace { Place = 5, Value = 50 }, new EntityStaticWrapper());

        // Three wrappers give a single entry. SetPlace runs after the sheet's wrapper and changes
        // place 5 only, so the values at 0 and 1 must survive.
        Assert.Equal(1, _values->Count);
        var blackboard = Get<EntityBlackboard>();
        Assert.Equal(30, blackboard.GetProperty<int>(0));
        Assert.Equal(50, blackboard.GetProperty<int>(5));
        Assert.Equal(new(1, 2), blackboard.GetProperty<float2>(1));
    }

    [Fact]
    public void What_does_not_fit_is_refused_and_changes_nothing()
    {
        var build = Build(new DebrisPilesEntityWrapper());
        // Dereferencing copies the struct, so a later write through the pointer would show as a
        // difference.
        var before = *_values;

        var stranger = Assert.Throws<Exception>(() => build.AddComponent(new EntityLevel(3)));
        Assert.Equal($"Can't find type {ComponentRegistry.IndexOf<EntityLevel>()} in  archetype", stranger.Message);
        Assert.Equal(before, *_values);

        // The empty wrapper puts its type into the archetype but writes no entry, which leaves
        // room for the calls below.
        var list = Build(new WeightedSpawnCountWrapper());
        // One buffer takes 255 elements at most. At 12 bytes each they fill 3060 bytes, so the
        // 1200 bytes of 100 more find no room, and count and size must stay as they were.
        Assert.Throws<ArgumentException>(() => list.AddBuffer(new WeightedSpawnCountElement[256]));
        list.AddBuffer(new WeightedSpawnCountElement[255]);
        Assert.Throws<OutOfMemoryException>(() => list.AddBuffer(new WeightedSpawnCountElement[100]));
        Assert.Equal(1, _values->Count);
        Assert.Equal(4 + 8 + 255 * 12, _values->Bytes);
    }

    [Fact]
    public void A_kind_reads_its_own_wrappers_before_those_of_its_template()
    {
        var own = new RobotEntityWrapper();
        var inherited = new ProductionEntityWrapper();
        // Both the template and the kind hold a duplicate, to show that Read returns the first
        // match in its list.
        _kinds.AddTemplate(2000, new RobotEntityWrapper(), inherited, new ProductionEntityWrapper());
        var kind = _kinds.Add(100, new EntityResourceWrapper(), own, new InteractableWrapper(), new RobotEntityWrapper());
        Assert.Null(kind.Read<ProductionEntityWrapper>());
        kind.Template = new("2000");
        kind.Children = [new() { Asset = EntityKinds.Reference(3000) }, new(), new() { Asset = EntityKinds.Reference(4000) }];

        Assert.Same(own, kind.Read<RobotEntityWrapper>());
        Assert.Same(inherited, kind.Read<ProductionEntityWrapper>());
        Assert.Null(kind.Read<WarehouseEntityWrapper>());
        Assert.True(kind.Remove<RobotEntityWrapper>());
        Assert.False(kind.Remove<ProductionEntityWrapper>());
        // Remove took the later of the two robot wrappers, as the first is still read. It doesn't
        // reach into the template, so the production wrapper there can't be removed through the
        // kind.
        Assert.Equal(3, kind.components.Count);
        Assert.Same(own, kind.Read<RobotEntityWrapper>());

        var assets = new List<AssetReference>();
        kind.CollectAssets(assets);
        // The template comes first, then the children in order; the child without an asset is
        // skipped.
        Assert.Equal(["2000", "3000", "4000"], assets.Select(asset => asset.Guid));
        // No template 9999 was added, and such a reference reads as null instead of throwing.
        kind.Template = new("9999");
        Assert.Null(kind.Read<ProductionEntityWrapper>());
    }

    private EntityTemplateBuildEssential Build(params IComponentWrapper[] wrappers)
    {
        var types = new List<ComponentType>();
        // Types are gathered in a pass of their own, because the archetype must know them all
        // before a value is written: adding a component that it lacks throws.
        foreach (var wrapper in wrappers)
            wrapper.BuildArchetypes(types);
        _values->Initialize();
        var build = new EntityTemplateBuildEssential(_values, _stage.Entities.CreateArchetype([.. types]), _stage.World.World.State);
        foreach (var wrapper in wrappers)
            wrapper.BuildTemplate(build);
        return build;
    }

    /// <summary>
    /// Returns a copy of the component. It must be present, since the result of Find is
    /// dereferenced unchecked.
    /// </summary>
    private T Get<T>() where T : unmanaged => *_values->Find<T>()->As<T>();

    private static WeightedList<T> Weighted<T>(params (T Value, int Weight)[] choices)
    {
        var list = new WeightedList<T>();
        // Fills the list directly, so that choices with weight 0 get in too.
        list._list.AddRange(choices.Select(choice => new WeightedList<T>.WeightItem { data = choice.Value, weight = choice.Weight }));
        return list;
    }

    private class SetPlace : ComponentSetterWrapper<EntityBlackboard>
    {
        public int Place;
        public int Value;

        protected override void Set(ref EntityBlackboard data, EntityTemplateBuildEssential build) => data.SetProperty(Place, Value);
    }
}
