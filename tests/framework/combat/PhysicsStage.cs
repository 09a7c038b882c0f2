/*
 * Builds small worlds for the tests of collisions, with systems that collect bodies, find contacts
 * and reflect shots. Body and Trigger both begin with Stand, which gives an entity its place and
 * all abilities, and then add their own components. Nothing moves by itself here: tests call Move,
 * tick the stage, and read the outcome through Collisions, Contacts or Touched.
 */
using Engine.Entities;
using Framework.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Combat;

/// <summary>Worlds whose entities have bodies, triggers and shots that bounce.</summary>
public static unsafe class PhysicsStage
{
    public const EntitySwitchableAbility All =
        EntitySwitchableAbility.PhysicsBody | EntitySwitchableAbility.PhysicsTrigger | EntitySwitchableAbility.Movement;

    public static WorldStage Create(int capacity = 1024, int workers = 0)
    {
        // The capacity limits how many bodies a tick can collect. Tests of overflow pass a small
        // one.
        var bodies = new PhysicsCollectionSystemWrapper { Capacity = capacity };
        return new(bodies, new CollisionSystemWrapper(), new PhysicsReflectionSystemWrapper()) { Workers = workers };
    }

    /// <summary>
    /// The diameter fills all three values.
    /// </summary>
    public static PhysicsShape Sphere(float diameter) => Shape(PhysicsShapeType.Sphere, new(diameter));

    /// <summary>Its entity stands in the middle.</summary>
    public static PhysicsShape Shape(PhysicsShapeType type, float3 values) => new() { Type = type, Values = values, offset = new(0.5f) };

    public static CollisionCollection Collisions(this WorldStage stage) => stage.World.GetSingleton<CollisionCollection>();

    public static Entity Stand(this WorldStage stage, float3 at)
    {
        var entity = stage.Create();
        // Everything is switched on at first; a test overwrites this component to switch something
        // off.
        stage.Set(entity, new EntityAbilitySwitch(0, All));
        stage.Move(entity, at);
        return entity;
    }

    public static Entity Body(this WorldStage stage, PhysicsShape shape, float3 at,
        PhysicsBodyFeatures features = PhysicsBodyFeatures.Detectable)
    {
        var entity = stage.Stand(at);
        stage.Set(entity, new MiniPhysicsBody { Shape = shape, Features = features, Weight = 1 });
        return entity;
    }

    /// <summary>
    /// The counter takes the number of contacts that the trigger may have in its whole life. The
    /// event buffer must be there too, as Contacts and Touched read it.
    /// </summary>
    public static Entity Trigger(this WorldStage stage, PhysicsTrigger trigger, float3 at, ushort most = ushort.MaxValue)
    {
        var entity = stage.Stand(at);
        stage.Set(entity, trigger);
        stage.Set(entity, new PhysicsTriggerCounter(most, 0));
        stage.Entities.Add<CollisionEvent>(entity);
        return entity;
    }

    /// <summary>
    /// Sets the place at once, without a path, so a body can jump over a trigger between two ticks.
    /// </summary>
    public static void Move(this WorldStage stage, Entity entity, float3 at) => stage.Set(entity, new Translation { Value = at });

    /// <summary>Takes the entity's life, as a disposal does, and the entity itself the second time.</summary>
    public static void End(this WorldStage stage, Entity entity)
    {
        // The entity outlives its EntityLived by at least one call, so a tick in between sees it
        // without life. The second call removes its node first and then destroys it.
        if (stage.Entities.Has<EntityLived>(entity))
        {
            stage.Entities.Remove<EntityLived>(entity);
            return;
        }
        stage.World.Values->Nodes.Remove(entity);
        stage.Entities.Destroy(entity);
    }

    /// <summary>"1-" for a contact that began in frame 1, "1-3" once it has ended in frame 3.</summary>
    public static string Contacts(this WorldStage stage, Entity trigger) => string.Join(
        " ", Events(stage, trigger).Select(contact => contact.Exit > 0 ? $"{contact.Enter}-{contact.Exit}" : $"{contact.Enter}-"));

    /// <summary>
    /// A lasting contact has a negative Exit; one that has ended is still in the buffer for a while
    /// and is left out here.
    /// </summary>
    public static IEnumerable<EntityAbbr> Touched(this WorldStage stage, Entity trigger) =>
        Events(stage, trigger).Where(contact => contact.Exit < 0).Select(contact => contact.To);

    /// <summary>
    /// A copy, so later ticks don't change what a test has read, and LINQ can work on it, which it
    /// can't on a span.
    /// </summary>
    private static CollisionEvent[] Events(WorldStage stage, Entity trigger) =>
        stage.Entities.GetBuffer<CollisionEvent>(trigger).AsSpan().ToArray();
}
