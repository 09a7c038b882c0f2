/*
 * Gives entities the components for movement and advances their positions by their velocities in
 * each tick. The wrapper adds the components and copies its limits into the entity template, while
 * the system selects the movers and dispatches the job on them. The job only reads velocities and
 * writes positions; it doesn't turn acceleration into velocity.
 */
using Engine.Entities;
using Framework.Map;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets a kind of entity move.</summary>
public class PhysicsMovementWrapper : ComponentWrapper
{
    /// <summary>The greatest acceleration in units per second squared.</summary>
    public float MaxAcceleration = 20;

    /// <summary>The highest speed in units per second, unless the speed is dynamic.</summary>
    public float MaxSpeed = 20;
    public float ResistanceFactor;
    public MovementOptions Options = MovementOptions.DynamicSpeed | MovementOptions.LinerResistance;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<Movement>();
        types.Attach<Acceleration>();
        types.Attach<Velocity>();
        types.Attach<Facing>();
    }

    /// <summary>
    /// Only Movement gets values here; the limits in it are per entity and are what a
    /// MovementAction calculates its acceleration with.
    /// </summary>
    public override void BuildTemplate(EntityTemplateBuildEssential build) => build.AddComponent(new Movement
    {
        MaxAcceleration = MaxAcceleration,
        MaxSpeed = MaxSpeed,
        ResistanceFactor = ResistanceFactor,
        Options = Options,
    });
}

[RunsBefore(typeof(MapMovementSystemWrapper))]
public class PhysicsMovementSystemWrapper : UnmanagedCombatSystemWrapper<UnmanagedPhysicsMovementSystem>;

/// <summary>Moves entities by their velocities.</summary>
public struct UnmanagedPhysicsMovementSystem : IUnmanagedSystem
{
    private EntityQuery _movers;
    private MovementJob _job;

    public void OnCreate(ref SystemState state)
    {
        // Translation and ActorStatusComponent aren't attached by PhysicsMovementWrapper, so an
        // entity that lacks either of them is not moved.
        _movers = state.Begin().Active().All<Movement, Velocity, Acceleration>().All<Translation, ActorStatusComponent>().Finish(state);
        _job = new(state);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _movers);
}

public readonly struct MovementJob(in SystemState state) : IBatchJob
{
    /// <summary>
    /// Read once, when the system creates the job, and then reused in each dispatch.
    /// </summary>
    private readonly float _delta = state.GetSingleton<CombatTick>().Delta;
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();
    private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);

    /// <summary>Moves all entities that can move. Since nearly all can, each run between two that can't is moved at once.</summary>
    public void Execute(ChunkView batch, int index)
    {
        var translations = batch.Get(_translations);
        ReadOnlySpan<Velocity> velocities = batch.Get(_velocities);
        var statuses = batch.Get(_statuses);
        for (var first = 0; first < statuses.Length; first++)
        {
            var end = first;
            while (end < statuses.Length && statuses[end].CanMove)
                end++;
            // The range excludes end, and is empty if the entity at first can't move.
            MotionLoops.Advance(translations[first..end], velocities[first..end], _delta);
            // The loop's increment then steps over the blocked entity at end. If only the third of
            // four can't move, the runs are 0..2 and 3..4.
            first = end;
        }
    }
}
