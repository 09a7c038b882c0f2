/*
 * Checks which bodies a trigger takes, in which frame a contact begins and ends, and how capacity,
 * life, evaluators and options limit it. Most tests place a few spheres around a trigger at zero,
 * tick and read its contacts. A random test compares the whole collision system with a plain check
 * of all pairs, made from the same components. The last one asserts that an update with many
 * contacts allocates nothing.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Combat;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Combat;

public class PhysicsTriggerTests
{
    /// <summary>
    /// Radius 1, so a sphere of diameter 1 touches it up to a distance of 1.5.
    /// </summary>
    private static readonly PhysicsTrigger Near = new() { Shape = PhysicsStage.Sphere(2), Capacity = 4 };

    /// <summary>Where the body is in each frame, and which contacts the trigger at zero shows then.</summary>
    [Theory]
    [InlineData("9 0 0 0 9 9", "|2-|2-|2-|2-5|")]
    // A fast shot is there for a single frame.
    [InlineData("-40 0 40 80", "|2-|2-3|")]
    [InlineData("0 9 0 9 0", "1-|1-2|3-|3-4|5-")]
    // It vanishes while it touches.
    [InlineData("0 0 x x", "1-|1-|1-3|")]
    // The trigger is switched off.
    [InlineData("0 0 off 0 0", "1-|1-|1-3||")]
    public void A_contact_begins_lasts_and_ends_in_the_very_frame(string film, string expected)
    {
        using var stage = PhysicsStage.Create();
        var trigger = stage.Trigger(Near, default);
        var body = stage.Body(PhysicsStage.Sphere(1), new(100, 0, 0));
        var seen = new List<string>();
        // One picture is one frame, counted from 1. In "9 0 0 0 9 9" the body comes in frame 2 and
        // leaves in frame 5, which gives "2-5". In frame 6 the list is empty, so an ended contact
        // is shown for a single frame.
        foreach (var picture in film.Split(' '))
        {
            // Only the body ability is left, and no later picture switches the trigger on again,
            // so the last two frames stay empty.
            if (picture == "off")
                stage.Set(trigger, new EntityAbilitySwitch(0, EntitySwitchableAbility.PhysicsBody));
            else if (picture == "x")
                stage.End(body);
            else
                stage.Move(body, new(int.Parse(picture), 0, 0));
            stage.Tick();
            seen.Add(stage.Contacts(trigger));
        }
        Assert.Equal(expected, string.Join("|", seen));
    }

    [Fact]
    public void Who_waits_is_taken_as_soon_as_there_is_room()
    {
        using var stage = PhysicsStage.Create();
        var trigger = stage.Trigger(Near, default);
        // All six are within reach, the farthest at 0.5, but the trigger has room for four.
        var bodies = Enumerable.Range(0, 6).Select(i => stage.Body(PhysicsStage.Sphere(1), new(0.1f * i, 0, 0))).ToArray();
        stage.Tick();
        Assert.Equal("1- 1- 1- 1-", stage.Contacts(trigger));

        stage.Move(bodies[1], new(50, 0, 0));
        stage.Tick();
        // The ended contact keeps its place in the list for this frame, and the newcomer is added
        // behind it in the same tick.
        Assert.Equal("1- 1-2 1- 1- 2-", stage.Contacts(trigger));
        // Counts all contacts that ever began, four and then one, not those that last.
        Assert.Equal(5, stage.Get<PhysicsTriggerCounter>(trigger).Applied);
    }

    [Fact]
    public void A_trigger_takes_the_nearest_and_goes_with_its_last_contact()
    {
        using var stage = PhysicsStage.Create();
        // All three are within reach, at distances of 2, 1 and 1.5, so only the order by distance
        // can decide.
        stage.Body(PhysicsStage.Sphere(4), new(2, 0, 0));
        var nearest = stage.Body(PhysicsStage.Sphere(4), new(0, 0, 1));
        stage.Body(PhysicsStage.Sphere(4), new(0, 1.5f, 0));
        var trigger = stage.Trigger(Near, default, most: 1);
        // It has a body of its own, which it never touches.
        stage.Set(trigger, new MiniPhysicsBody { Shape = PhysicsStage.Sphere(1), Features = PhysicsBodyFeatures.Detectable });

        stage.Tick();

        Assert.Equal([nearest], stage.Touched(trigger));
        // With most at 1 the first contact is also the last, and the trigger's time is up.
        Assert.Equal(0, stage.Get<EntityLived>(trigger).Timer);
    }

    [Theory]
    [InlineData(1, new[] { 7 })]
    [InlineData(4, new[] { 5, 7 })]
    public unsafe void Evaluators_choose_and_refuse(int capacity, int[] taken)
    {
        using var stage = PhysicsStage.Create();
        var bodies = Enumerable.Range(0, 3).Select(i => stage.Body(PhysicsStage.Sphere(1), default)).ToArray();
        // The evaluator is called through a plain function pointer, so the function has to be
        // static and can't capture anything.
        delegate*<EntityTargetEvaluator*, EntityNode*, EntityNode*, EntityAccessor*, XorShift*, int> evaluate = &ByType;
        var choosy = Near with { Evaluator = new(EntityTargetEvaluator.Create((nint)evaluate, 0)), Capacity = capacity };
        var trigger = stage.Trigger(choosy, default);
        // The type id serves as the score. A negative one refuses the body even when there is
        // room, and with room for one the highest wins, 7 before 5.
        stage.Node(bodies[0])->TypeId = -1;
        stage.Node(bodies[1])->TypeId = 5;
        stage.Node(bodies[2])->TypeId = 7;

        stage.Tick();
        Assert.Equal(taken, stage.Touched(trigger).Select(to => stage.World.Values->Nodes[to]->TypeId).Order());

        static int ByType(EntityTargetEvaluator* _, EntityNode* master, EntityNode* target, EntityAccessor* accessor, XorShift* random) =>
            target->TypeId;
    }

    /// <summary>
    /// An ignored axis brings a body from 10 away into reach, but only if it is the axis of the
    /// distance. At 1.4 the body touches with its radius, as 1.4 &lt; 1.5, but not as a mere point,
    /// as 1.4 &gt; 1.
    /// </summary>
    [Theory]
    [InlineData((PhysicsTriggerOptions)0, 0, 10, 0, false)]
    [InlineData(PhysicsTriggerOptions.IgnoreAxisY, 0, 10, 0, true)]
    [InlineData(PhysicsTriggerOptions.IgnoreAxisX, 10, 0, 0, true)]
    [InlineData(PhysicsTriggerOptions.IgnoreAxisZ, 10, 0, 0, false)]
    [InlineData((PhysicsTriggerOptions)0, 1.4f, 0, 0, true)]
    [InlineData(PhysicsTriggerOptions.IgnoreTargetVolume, 1.4f, 0, 0, false)]
    public void A_trigger_leaves_out_what_its_options_say(PhysicsTriggerOptions options, float x, float y, float z, bool touches)
    {
        using var stage = PhysicsStage.Create();
        stage.Body(PhysicsStage.Sphere(1), new(x, y, z));
        var trigger = stage.Trigger(Near with { Options = options }, default);
        stage.Tick();
        Assert.Equal(touches, stage.Touched(trigger).Any());
    }

    [Theory]
    [InlineData(0)]
    [InlineData(4)]
    public void Random_scenes_have_the_same_contacts_as_when_all_pairs_are_tested(int workers)
    {
        // The fixed seed gives the same scenes in each run.
        var random = new Random(5);
        using var stage = PhysicsStage.Create(workers: workers);
        PhysicsShapeType[] solid = [PhysicsShapeType.Sphere, PhysicsShapeType.Cylinder, PhysicsShapeType.Box, PhysicsShapeType.Plane];
        PhysicsShapeType[] areas = [.. solid, PhysicsShapeType.Sector, PhysicsShapeType.Ray, PhysicsShapeType.Tile];
        var bodies = Enumerable.Range(0, 301).Select(_ => Turn(stage.Body(Shape(solid, 3), Place()))).ToArray();
        // The capacity is above the 301 bodies, so no contact has to wait, which the plain check
        // knows nothing of.
        var triggers = Enumerable.Range(0, 200).Select(_ => Turn(stage.Trigger(
            new() { Shape = Shape(areas, 12), Capacity = 1000, Options = Options() }, Place()))).ToArray();

        for (var frame = 0; frame < 5; frame++)
        {
            stage.Tick();
            foreach (var trigger in triggers)
            {
                // The expected indices aren't sorted, so this relies on the bodies' indices rising
                // in the order of creation.
                var expected = bodies.Where(body => Touches(trigger, body)).Select(body => body.Index);
                Assert.Equal(expected, stage.Touched(trigger).Select(to => to.Index).Order());
            }
            // Only the bodies jump, so the triggers have to end old contacts and begin new ones.
            foreach (var body in bodies)
                stage.Move(body, Place());
        }

        float3 Place() => new(random.NextSingle() * 40, random.NextSingle() * 4, random.NextSingle() * 40);

        // Joining two draws with & sets each of five bits in one case of four, so most options are
        // off. The shift leaves the two lowest flags unset.
        PhysicsTriggerOptions Options() => (PhysicsTriggerOptions)((random.Next(32) & random.Next(32)) << 2);

        PhysicsShape Shape(PhysicsShapeType[] types, float size) => PhysicsStage.Shape(
            types[random.Next(types.Length)], new(random.NextSingle() * size, random.NextSingle() * size, random.NextSingle() * size));

        Entity Turn(Entity entity)
        {
            // One in four gets the default rotation, which is all zeros and not the identity.
            var turn = random.Next(4) == 0 ? default : Mathematics.FromEuler(new(random.Next(360), random.Next(360), random.Next(360)));
            stage.Set(entity, new Rotation { Value = turn });
            stage.Set(entity, new Scale { Value = 0.5f + random.NextSingle() });
            return entity;
        }

        // The reference ends in the same TriggerCasters.Cast, so this test is about finding the
        // pairs and applying options, not about the shapes themselves.
        bool Touches(Entity trigger, Entity body)
        {
            var settings = stage.Get<PhysicsTrigger>(trigger);
            var (area, target) = (Placed(trigger, settings.Shape), Placed(body, stage.Get<MiniPhysicsBody>(body).Shape));
            if (settings.HasOptions(PhysicsTriggerOptions.IgnoreTargetVolume))
                target = new() { ShapeType = PhysicsShapeType.Point, Position = target.Position };
            // An ignored axis is multiplied by 0 in both positions, so the two no longer differ
            // along it.
            var counted = new float3(
                settings.HasOptions(PhysicsTriggerOptions.IgnoreAxisX) ? 0 : 1,
                settings.HasOptions(PhysicsTriggerOptions.IgnoreAxisY) ? 0 : 1,
                settings.HasOptions(PhysicsTriggerOptions.IgnoreAxisZ) ? 0 : 1);
            area.Position *= counted;
            target.Position *= counted;
            return TriggerCasters.Cast(area, target, out _);
        }

        CollisionBody Placed(Entity entity, PhysicsShape shape) => CollisionBody.Create(
            shape,
            stage.Get<Translation>(entity).Value,
            stage.Get<Rotation>(entity).Value,
            stage.Get<Scale>(entity).Value,
            0,
            0);
    }

    [Fact]
    public void A_tick_leaves_no_garbage()
    {
        using var stage = PhysicsStage.Create();
        // A grid of ten by ten, each spot with a body and a trigger. A reach of 1.5 includes the
        // diagonal neighbours at 1.41, so a trigger inside the grid has 9 contacts, well below its
        // capacity of 20.
        for (var i = 0; i < 100; i++)
        {
            stage.Body(PhysicsStage.Sphere(1), new(i % 10, 0, i / 10), (PhysicsBodyFeatures)(-1));
            stage.Trigger(Near with { Capacity = 20 }, new(i % 10, 0, i / 10));
        }
        // The contacts are made and settled in these ticks, so the measured update allocates
        // nothing for their first use.
        stage.Tick(20);
        stage.Wind(0.1);
        Garbage.AssertNone(stage.World.Update);
    }
}
