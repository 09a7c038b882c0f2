/*
 * Checks how a tick sorts bodies into the lists of the CollisionCollection, by their features,
 * status and switched abilities. It also checks when a list gets a new version and what happens
 * when the capacity is used up. Each test builds a PhysicsStage, changes components, ticks and
 * then reads the collection.
 */
using Framework.World;
using static Framework.World.CollisionCollection.IndicesBufferIndex;

namespace Framework.Tests.Combat;

public class PhysicsCollectionTests
{
    /// <summary>
    /// The last of the lists.
    /// </summary>
    private const int Detectable = CollisionCollection.IndicesNum - 1;

    [Theory]
    [InlineData(0)]
    [InlineData(4)]
    public void Bodies_are_listed_by_what_others_may_do_with_them(int workers)
    {
        using var stage = PhysicsStage.Create(workers: workers);
        var all = (PhysicsBodyFeatures)(-1);
        stage.Body(PhysicsStage.Sphere(1), default, 0);
        stage.Body(PhysicsStage.Sphere(1), default, PhysicsBodyFeatures.Obstacle | PhysicsBodyFeatures.Static);
        var hidden = stage.Body(PhysicsStage.Sphere(1), default, all);
        var untouchable = stage.Body(PhysicsStage.Sphere(1), default, all);
        var asleep = stage.Body(PhysicsStage.Sphere(1), default, all);
        var status = default(ActorStatusComponent);
        status.Add(ActorStatusType.NotDetected, 1);
        stage.Set(hidden, status);
        status = default;
        status.Add(ActorStatusType.NotBeTriggerred, 1);
        stage.Set(untouchable, status);
        // With only Movement switched on its body doesn't take part, so four of the five bodies
        // are counted.
        stage.Set(asleep, new EntityAbilitySwitch(0, EntitySwitchableAbility.Movement));

        stage.Tick();

        var collisions = stage.Collisions();
        Assert.Equal(4, collisions.Bodies.Count);
        // A 3 is the obstacle together with hidden and untouchable, and a 2 is those two alone.
        // Each status takes its bearer out of one list, which leaves a 1. The body without
        // features is in no list, yet counts among the bodies.
        Assert.Equal([2, 3, 1, 2, 3, 1], Enumerable.Range(0, CollisionCollection.IndicesNum).Select(list => collisions[list].Count));
        Assert.Equal(untouchable, Only(Visible));
        Assert.Equal(hidden, Only(Detectable));

        stage.Set(asleep, new EntityAbilitySwitch(0, PhysicsStage.All));
        stage.Tick();
        Assert.Equal(5, collisions.Bodies.Count);

        unsafe EntityAbbr Only(int list) => collisions.Bodies[collisions[list].Get(0)]->Entity;
    }

    [Fact]
    public unsafe void A_list_gets_a_new_version_when_its_bodies_have_moved()
    {
        using var stage = PhysicsStage.Create();
        var body = stage.Body(PhysicsStage.Sphere(1), new(2.7f, 0, 0), PhysicsBodyFeatures.Static);
        var versions = new List<int>();
        // Not each move counts: going from 5.2 to 5.5 keeps version 2, and going on to 6.1 gives
        // version 3.
        foreach (var x in new[] { 2.7f, 2.7f, 5.2f, 5.5f, 6.1f })
        {
            stage.Move(body, new(x, 0, 0));
            stage.Tick();
            versions.Add(stage.Collisions().Versions[Static]);
        }
        Assert.Equal([1, 1, 2, 2, 3], versions);
        // A list that never had a body stays at version 0.
        Assert.Equal(0, stage.Collisions().Versions[Obstacle]);
    }

    [Fact]
    public void A_world_takes_no_more_bodies_than_it_has_room_for()
    {
        using var stage = PhysicsStage.Create(capacity: 3);
        // The fourth body is left out with a logged error, and the tick goes on with three.
        for (var i = 0; i < 4; i++)
            stage.Body(PhysicsStage.Sphere(1), default, PhysicsBodyFeatures.Selectable);

        stage.Tick();

        Assert.Equal(3, stage.Collisions()[Selectable].Count);
        Assert.Contains("Add to Unmanaged Buffer 3 out of Capacity 3", stage.Errors[0]);
        // The error was expected, so it mustn't remain when the stage is disposed.
        stage.Errors.Clear();
    }
}
