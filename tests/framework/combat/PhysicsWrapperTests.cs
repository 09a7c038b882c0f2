/*
 * Checks what the physics wrappers write when an entity kind is built from them. Build lets a
 * wrapper name its component types and fill the unmanaged template buffer, then returns a copy of
 * the component asked for. The type list and the buffer are shared and overwritten by the next
 * Build, so a test that looks at them directly sees the wrapper built last. Filters and evaluators
 * are looked up by key, so their records must be stored before the trigger that refers to them is
 * built.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Memory;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;
using static Framework.World.PhysicsShapeType;

namespace Framework.Tests.Combat;

public sealed unsafe class PhysicsWrapperTests : IDisposable
{
    private readonly WorldStage _stage = new();
    private readonly EntityKinds _kinds = new();
    /// <summary>
    /// Unmanaged memory that the collector does not see: Dispose has to free it with the same
    /// allocator kind. MaxBytes gives it room for the largest template, so a wrapper can write
    /// without the buffer growing.
    /// </summary>
    private readonly EntityTemplateBuffer* _values =
        (EntityTemplateBuffer*)NativeMemory.Allocate(EntityTemplateBuffer.MaxBytes, 8, AllocatorKind.Persistent);
    private readonly List<ComponentType> _types = [];

    public void Dispose()
    {
        NativeMemory.Free(_values, AllocatorKind.Persistent);
        _kinds.Dispose();
        _stage.Dispose();
    }

    [Fact]
    public void Bodies_and_triggers_have_their_authored_shapes()
    {
        // Shapes that stand on the ground have their offset at half width and depth but at height
        // 0; spheres and the ray have it at half in all three axes.
        var foot = new float3(0.5f, 0, 0.5f);
        var middle = new float3(0.5f);
        Assert.Equal((Box, new(1, 2, 3), foot), Body(new PhysicsBodyBoxWrapper { Size = new(1, 2, 3) }));
        Assert.Equal((Cylinder, new(2, 3, 2), foot), Body(new PhysicsBodyCylinderWrapper { Diameter = 2, Height = 3 }));
        Assert.Equal((Plane, new(2, 0, 3), foot), Body(new PhysicsBodyPlaneWrapper { Size = new(2, 3) }));
        Assert.Equal((Sphere, new(2, 2, 2), middle), Body(new PhysicsBodySphereWrapper { Diameter = 2 }));

        Assert.Equal((Box, new(1, 2, 3), foot), Trigger(new PhysicsTriggerBoxWrapper { Size = new(1, 2, 3) }));
        Assert.Equal((Cylinder, new(2, 3, 2), foot), Trigger(new PhysicsTriggerCylinderWrapper { Diameter = 2, Height = 3 }));
        // The angle is authored in degrees and stored in radians, so 90 becomes pi / 2. The 1 in
        // the middle is there although nothing is authored for it.
        Assert.Equal((Sector, new(4, 1, MathF.PI / 2), foot), Trigger(new PhysicsTriggerSectorWrapper { Diameter = 4, Angles = 90 }));
        Assert.Equal((Sphere, new(2, 2, 2), middle), Trigger(new PhysicsTriggerSphereWrapper { Diameter = 2 }));
        Assert.Equal((Ray, new(100, 0, 0), middle), Trigger(new PhysicsTriggerRayWrapper()));
        Assert.Equal((Tile, new(2, 3, 3), default), Trigger(new PhysicsTriggerTileWrapper { Size = new(2, 3) }));

        (PhysicsShapeType, float3, float3) Body(PhysicsBodyWrapper wrapper) => Of(Build<MiniPhysicsBody>(wrapper).Shape);

        (PhysicsShapeType, float3, float3) Trigger(PhysicsTriggerWrapper wrapper) => Of(Build<PhysicsTrigger>(wrapper).Shape);

        static (PhysicsShapeType, float3, float3) Of(PhysicsShape shape) => (shape.Type, shape.Values, shape.offset);
    }

    [Theory]
    [InlineData(PhysicsBodyFeatures.Avoidable, true)]
    [InlineData(PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Static, false)]
    [InlineData(PhysicsBodyFeatures.Detectable, false)]
    public void Only_bodies_that_move_avoid_others(PhysicsBodyFeatures features, bool avoids)
    {
        // This build also fills _types, which the next line reads, so the two can't change places.
        // The features come back unchanged even where Static keeps the Avoidable component away.
        Assert.Equal(features, Build<MiniPhysicsBody>(new PhysicsBodySphereWrapper { Features = features }).Features);
        Assert.Equal(avoids, _types.Contains(ComponentType.ReadWrite<Avoidable>()));
    }

    /// <summary>
    /// The counter holds a ushort. Zero and less mean the most it can hold, and 70000 has to be
    /// capped at 65535, since a bare cast would wrap it to 4464.
    /// </summary>
    [Theory]
    [InlineData(-1, 65535)]
    [InlineData(0, 65535)]
    [InlineData(3, 3)]
    [InlineData(70000, 65535)]
    public void A_trigger_has_as_many_contacts_as_authored(int authored, int most) =>
        Assert.Equal(new((ushort)most, 0), Build<PhysicsTriggerCounter>(new PhysicsTriggerSphereWrapper { CrispNum = authored }));

    [Fact]
    public void A_trigger_has_its_filter_its_evaluators_and_its_options()
    {
        Store(5000, new EntityFilterCombinationInfo { _filters = [new() { MatchType = EntityMatchType.TypeId, TypeId = 7 }] });
        Store(6000, new EntityTargetEvaluatorData { Evaluators = { new Evaluator() } });
        var wrapper = new PhysicsTriggerSphereWrapper
        {
            Filter = new("5000"),
            EvaluatorAsset = new("6000"),
            Options = PhysicsTriggerOptions.IgnoreAxisY,
        };

        var trigger = Build<PhysicsTrigger>(wrapper);
        Assert.Equal(EntityMatchType.TypeId, trigger.Filter[0].Type);
        Assert.Equal(7, trigger.Filter[0].Value);
        Assert.Equal(1, trigger.Evaluator.Count);
        Assert.Equal(PhysicsTriggerOptions.IgnoreAxisY, trigger.Options);
        // Nothing is stored under 5001: a filter that can't be found gives an empty one and does
        // not stop the build.
        Assert.Equal(0, Build<PhysicsTrigger>(new PhysicsTriggerSphereWrapper { Filter = new("5001") }).Filter.Count);

        var assets = new List<AssetReference>();
        wrapper.CollectAssets(assets);
        Assert.Equal(["5000", "6000"], assets.Select(asset => asset.Guid));

        // The key is set first because the manager is handed the record alone and has to learn
        // from it where it belongs.
        static void Store(int id, IIdentityData record)
        {
            record.SetKey(id);
            ConfigsManager.Instance.Update(record, false);
        }
    }

    [Fact]
    public void A_shot_bounces_for_ever_unless_its_kind_says_how_often()
    {
        Assert.Equal(int.MaxValue, Build<PhysicsReflectionCounter>(new PhysicsReflectionWrapper()).MaxReflection);
        Assert.Equal(2, Build<PhysicsReflectionCounter>(new PhysicsReflectionWrapper { MaxReflection = 2 }).MaxReflection);
        // Reads what the build with two reflections left in the buffer; SpeedRate was not authored
        // there, so 1 is its default.
        Assert.Equal(1, _values->Find<PhysicsReflectionRay>()->As<PhysicsReflectionRay>()->SpeedRate);
    }

    /// <summary>
    /// The list is cleared and the buffer initialised first, or components of the previous wrapper
    /// would still be found. The archetype is made from the types just collected, so
    /// BuildArchetypes has to come before BuildTemplate. T must be a component that this wrapper
    /// adds.
    /// </summary>
    private T Build<T>(IComponentWrapper wrapper) where T : unmanaged
    {
        _types.Clear();
        wrapper.BuildArchetypes(_types);
        _values->Initialize();
        wrapper.BuildTemplate(new(_values, _stage.Entities.CreateArchetype([.. _types]), _stage.World.World.State));
        return *_values->Find<T>()->As<T>();
    }

    /// <summary>
    /// The test counts evaluators and does not run them, so a default one will do.
    /// </summary>
    private sealed class Evaluator : IEntityTargetEvaluatorWrapper
    {
        public EntityTargetEvaluator CreateEvaluator() => default;
    }
}
