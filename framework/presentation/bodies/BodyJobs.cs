using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Presentation;

/// <summary>
/// Creates the native parts for the bodies of new entities. If the capacity is used up it throws; those entities then stay invisible, but
/// otherwise work.
/// </summary>
internal readonly unsafe struct BodyCreatingJob(
    in SystemState state, UnmanagedPool<ActorBodyNative> natives, UnmanagedRingBuffer<VersionedIndex> creating) : IBatchJob
{
    private readonly ComponentHandle<ActorBodyComponent> _bodies = state.GetComponentHandle<ActorBodyComponent>();
    private readonly ComponentHandle<EntityLevel> _levels = state.GetComponentHandle<EntityLevel>(isReadOnly: true);
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var bodies = batch.Get(_bodies);
        var levels = batch.Get(_levels);
        var lived = batch.Get(_lived);
        // The addresses in a restored world come from another one.
        foreach (ref var body in bodies)
            body.Body = null;
        for (var i = 0; i < entities.Length; i++)
        {
            // The copy is safe because the pool never grows.
            var pool = natives;
            var place = pool.Add();
            var native = pool[place];
            native->Initialize(bodies[i].BodyId, entities[i]);
            native->Level = levels[i].Value;
            // The entity is born in the next tick. Until then its body would stand there, and then jump to the start of its arrival.
            if (lived[i].State is EntityLiveState.Uninitialized or EntityLiveState.Born)
                native->Events.Add(PresentationEvent.RunEvent(EntityEventType.ON_BIRTH));
            bodies[i].Body = native;
            creating.Add(place);
        }
    }
}

/// <summary>Writes the state of the entities in this tick to their bodies.</summary>
internal readonly unsafe struct BodyUpdateJob(in SystemState state) : IBatchJob
{
    private const uint Moving = (uint)ActorStatusMask.Moving;

    private readonly ComponentHandle<ActorBodyComponent> _bodies = state.GetComponentHandle<ActorBodyComponent>(isReadOnly: true);
    private readonly ComponentHandle<EntityReseting> _resets = state.GetComponentHandle<EntityReseting>(isReadOnly: true);
    private readonly ComponentHandle<EntityLevel> _levels = state.GetComponentHandle<EntityLevel>(isReadOnly: true);
    private readonly ComponentHandle<EntityLived> _lived = state.GetComponentHandle<EntityLived>(isReadOnly: true);
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);
    private readonly ComponentHandle<EntityResources> _resources = state.GetComponentHandle<EntityResources>(isReadOnly: true);
    private readonly ComponentHandle<EntityNumber> _numbers = state.GetComponentHandle<EntityNumber>(isReadOnly: true);
    private readonly ComponentHandle<Velocity> _velocities = state.GetComponentHandle<Velocity>(isReadOnly: true);
    private readonly ComponentHandle<ActorHurt> _hurts = state.GetComponentHandle<ActorHurt>(isReadOnly: true);

    /// <summary>The current tick.</summary>
    public int Frame { get; init; }

    public void Execute(ChunkView batch, int index)
    {
        var isReset = batch.Has(_resets);
        var bodies = batch.Get(_bodies);
        var levels = batch.Get(_levels);
        var lived = batch.Get(_lived);
        var statuses = batch.Get(_statuses);
        var resources = batch.Get(_resources);
        var numbers = batch.Get(_numbers);
        var velocities = batch.Get(_velocities);
        var hurts = batch.Get(_hurts);
        for (var i = 0; i < bodies.Length; i++)
        {
            var body = bodies[i].Body;
            if (body == null)
                continue;
            body->Reset |= isReset;
            body->Level = levels[i].Value;
            body->Status = statuses.IsEmpty ? 0 : statuses[i].GetMask();
            if (!resources.IsEmpty && !numbers.IsEmpty)
            {
                body->Values.X = Part(resources[i].Hp, numbers[i].Value.MAX_HP);
                body->Values.Z = Part(resources[i].Mp, numbers[i].Value.MAX_MP);
                body->Values.W = resources[i].Fury;
            }
            var state = lived[i].State;
            if (state != EntityLiveState.Alive)
            {
                body->Status &= ~Moving;
                body->Velocity = 0;
                // A new body has already heard of its birth. Only who is born again hears of it here.
                if (state != EntityLiveState.Born || lived[i].Birth == Frame)
                    Announce(body, state);
                continue;
            }
            if (!velocities.IsEmpty)
            {
                body->Velocity = velocities[i].Value.W;
                body->Status = body->Velocity > 0 ? body->Status | Moving : body->Status & ~Moving;
            }
            if (!hurts.IsEmpty && hurts[i].History.Count > 0)
                body->Events.Add(PresentationEvent.RunEvent(EntityEventType.ON_STURCT));
        }
    }

    private static float Part(float value, float most) => most > 0 ? value / most : 0;

    /// <summary>Sends the event of a state to the body. Each of these states lasts one tick.</summary>
    private static void Announce(ActorBodyNative* body, EntityLiveState state)
    {
        var happened = state switch
        {
            EntityLiveState.Born => EntityEventType.ON_BIRTH,
            EntityLiveState.Resurgence => EntityEventType.ON_RESURGENCE,
            EntityLiveState.Dying => EntityEventType.ON_DEATH,
            _ => EntityEventType.MAX_NONE,
        };
        if (happened != EntityEventType.MAX_NONE)
            body->Events.Add(PresentationEvent.RunEvent(happened));
    }
}

/// <summary>Separates bodies from entities that are being destroyed.</summary>
internal readonly unsafe struct BodyDisposingJob(in SystemState state) : IBatchJob
{
    /// <summary>The initial value for the time since the entity was disposed: almost none, or more than any body may remain.</summary>
    private const float Begun = 0.001f, Over = 1000000;

    private readonly PlaceHandles _places = new(state);
    private readonly ComponentHandle<ActorBodyComponent> _bodies = state.GetComponentHandle<ActorBodyComponent>();

    public void Execute(ChunkView batch, int index)
    {
        var places = new Places(batch, _places);
        var bodies = batch.Get(_bodies);
        for (var i = 0; i < bodies.Length; i++)
        {
            ref var component = ref bodies[i];
            if (component.Body == null)
                continue;
            // The last frame may have been long ago. An explosion belongs where the shell came down.
            component.Body->Transform = places[i];
            component.Body->Disposing = component.Body->Id != 0 ? Begun : Over;
            component.Body->Entity = EntityAbbr.Null;
            // The native part may be reused before the entity is destroyed.
            component.Body = null;
        }
    }
}

/// <summary>Moves the bodies to the positions of their entities, interpolated between the last two ticks.</summary>
internal readonly unsafe struct BodyTransformJob(in SystemState state) : IBatchJob
{
    private readonly PlaceHandles _places = new(state);
    private readonly ComponentHandle<TransformHistory> _histories = state.GetComponentHandle<TransformHistory>(isReadOnly: true);
    private readonly ComponentHandle<ActorBodyComponent> _bodies = state.GetComponentHandle<ActorBodyComponent>(isReadOnly: true);

    /// <summary>The progress from the last tick to the next one, from 0 to 1.</summary>
    public float Progress { get; init; }

    public void Execute(ChunkView batch, int index)
    {
        var places = new Places(batch, _places);
        var histories = batch.Get(_histories);
        var bodies = batch.Get(_bodies);
        for (var i = 0; i < bodies.Length; i++)
        {
            if (bodies[i].Body == null)
                continue;
            var (from, to) = (histories[i].Value, places[i]);
            bodies[i].Body->Transform = new()
            {
                Position = Mathematics.Lerp(from.Position, to.Position, Progress),
                Scale = Mathematics.Lerp(from.Scale, to.Scale, Progress),
                Rotation = Mathematics.Slerp(from.Rotation, to.Rotation, Progress),
                Facing = Mathematics.Slerp(from.Facing, to.Facing, Progress),
            };
        }
    }
}
