using Engine.Maths;
using Engine.Memory;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Collects the events that a launcher receives in a frame: entities that take part in them, which become targets, and events without an
/// entity. Hits and the beginnings of contacts are received one frame later.
/// </summary>
public unsafe ref struct LauncherEvents
{
    /// <summary>The most entities that are collected in a frame.</summary>
    public const int MAX_TARGET = 128;
    private const int EXE_DELTA = 1;

    private readonly WorldValues* _world;
    private readonly EntityNode* _launcher;
    private readonly ref readonly EntityEventListener _listener;
    private readonly UnmanagedBuffer<Hit> _hits;
    private readonly EntityNode** _targets;
    private XorShift _random;
    private int _found;

    /// <param name="world">The values of the world.</param>
    /// <param name="launcher">The entity that listens.</param>
    /// <param name="listener">The settings of the listener.</param>
    /// <param name="hits">The hits of the last frame.</param>
    /// <param name="targets">The buffer for the entities, which must have room for all.</param>
    public LauncherEvents(
        WorldValues* world, EntityNode* launcher, in EntityEventListener listener, UnmanagedBuffer<Hit> hits, EntityNode** targets)
    {
        _world = world;
        _launcher = launcher;
        _listener = ref listener;
        _hits = hits;
        _targets = targets;
    }

    public readonly int TargetCount => Math.Min(_found, MAX_TARGET);

    public int InstanceCount { get; private set; }

    private readonly int Frame => _world->Time.Frame;

    /// <summary>The launcher itself, or its parent or group; null if that was disposed.</summary>
    public static EntityNode* Find(in EntityNodeStorage nodes, EntityNode* launcher, EventExecutorType type)
    {
        if (type == EventExecutorType.Self)
            return launcher;
        nodes.TryGet(type == EventExecutorType.Parent ? launcher->Parent : launcher->Group, out var found, EntityRequireLevel.NotDispose);
        return found;
    }

    /// <summary>The entity that acts on the events, or null.</summary>
    public readonly EntityNode* FindExecutor() => Find(_world->Nodes, _launcher, _listener.Executor);

    public readonly EntityNode* GetExecutor()
    {
        var executor = FindExecutor();
        if (executor != null)
            return executor;
        throw new Exception($"({Frame}):{_listener}Entity{_launcher->Entity}:{_launcher->Id} Lived{*_world->Accessor.GetLived(_launcher)} "
            + $"Count = {_world->Accessor.GetCount(_launcher)} Disposing={_launcher->Disposing} Executor {_listener.Executor} Is Null, "
            + $"Entity's Parent={_launcher->Parent} Entity's Group = {_launcher->Group} ");
    }

    public void HearSystem()
    {
        // Events without a second entity use the random numbers of id 0.
        _random = DeterministicRandom.Create(Frame, _launcher->Instance, 0);
        for (var type = SystemEventType.CombatBegin; type < SystemEventType.MAX; type++)
        {
            if (((int)_listener.SystemEvent & (1 << (int)type)) == 0 || !_world->Events.ReadEvents(type, out var events))
                continue;
            for (var i = 0; i < events.Count; i++)
            {
                if (!Counts())
                    continue;
                var entity = _world->Nodes[events[i]->Entity];
                if (_listener.Filter.Pass(_launcher, entity))
                    Add(entity);
            }
        }
        CheckRoom();
    }

    /// <param name="isReset">Whether the launcher is being reset.</param>
    public void HearEntity(bool isReset)
    {
        var entity = Find(_world->Nodes, _launcher, (EventExecutorType)_listener.Listen);
        if (entity == null)
            throw new Exception($"{_listener} Entity{_launcher->Entity} Listen {_listener.Listen} Is Null");
        _random = DeterministicRandom.Create(Frame, _launcher->Instance, entity->Instance);

        // The order matters, since it assigns the random numbers to the events.
        HearState(entity, EntityEventMask.ON_BIRTH, EntityLiveState.Born);
        HearState(entity, EntityEventMask.ON_DEATH, EntityLiveState.Dying);
        HearState(entity, EntityEventMask.ON_RESURGENCE, EntityLiveState.Resurgence);
        HearHits(entity);
        HearContacts(entity, EntityEventMask.ON_COLLISION_ENTER);
        HearContacts(entity, EntityEventMask.ON_COLLISION_UPDATE);
        HearContacts(entity, EntityEventMask.ON_COLLISION_EXIT);
        if (Hears(EntityEventMask.ON_REFLECTION))
        {
            var counter = _world->Accessor.Get<PhysicsReflectionCounter>(entity, safety: true);
            if (counter != null && counter->ReflectedFrame + EXE_DELTA == Frame && Counts())
                InstanceCount++;
        }
        if (Hears(EntityEventMask.ON_TIMER) && IsDue(_world->Accessor.GetLived(entity)->Birth) && Counts())
            InstanceCount++;
        if (Hears(EntityEventMask.ON_RESET) && isReset)
            InstanceCount++;
        CheckRoom();
    }

    private void HearState(EntityNode* entity, EntityEventMask type, EntityLiveState state)
    {
        if (Hears(type) && entity->LiveState == state && Counts())
            InstanceCount++;
    }

    private void HearHits(EntityNode* entity)
    {
        var made = Hears(EntityEventMask.ON_KILL | EntityEventMask.ON_HIT) ? _world->Accessor.GetHit(entity, safety: true) : null;
        if (made != null && Hears(EntityEventMask.ON_KILL))
            HearMade(made->History, onlyKills: true);
        if (made != null && Hears(EntityEventMask.ON_HIT))
            HearMade(made->History, onlyKills: false);

        var taken = Hears(EntityEventMask.ON_STURCT) ? _world->Accessor.GetHurt(entity, safety: true) : null;
        for (var i = 0; taken != null && i < taken->History.Count; i++)
        {
            var hit = _hits[taken->History[i]];
            if (!hit->Result.HasOptions(HitOptions.NoHurtEvent) && Counts())
                Add(hit->From);
        }
    }

    private void HearMade(in SafetyIndices history, bool onlyKills)
    {
        for (var i = 0; i < history.Count; i++)
        {
            var hit = _hits[history[i]];
            if (!hit->Result.HasOptions(HitOptions.NoHitEvent) && Counts() && (!onlyKills || hit->Result.HasStatus(HitStatus.Killed)))
                Add(hit->To);
        }
    }

    private void HearContacts(EntityNode* entity, EntityEventMask type)
    {
        if (!Hears(type))
            return;
        foreach (var contact in _world->Accessor.GetCollisionEvent(entity, safety: true).AsSpan())
        {
            var happens = type switch
            {
                EntityEventMask.ON_COLLISION_ENTER => contact.Enter + EXE_DELTA == Frame,
                // A trigger that is updated before the skills removes the contact before they run again.
                EntityEventMask.ON_COLLISION_EXIT => contact.Exit == Frame || contact.Exit + EXE_DELTA == Frame,
                _ => IsDue(contact.Enter),
            };
            if (happens && Counts() && _world->Nodes.TryGet(contact.To, out var target, EntityRequireLevel.NotDispose))
                Add(target);
        }
    }

    private void Add(EntityNode* target)
    {
        if (_found < MAX_TARGET)
            _targets[_found] = target;
        _found++;
    }

    private readonly void CheckRoom()
    {
        if (_found > MAX_TARGET)
            Log.Error($"Target count {_found} out of limitation {MAX_TARGET}");
    }

    private readonly bool Hears(EntityEventMask events) => (_listener.Event & events) != 0;

    /// <summary>
    /// Whether the time since a frame is a multiple of the listener's interval. Without an interval, only that frame itself is due.
    /// </summary>
    private readonly bool IsDue(int since) => _listener.Timer > 0 ? (Frame - since) % _listener.Timer == 0 : Frame == since;

    /// <summary>Decides at random whether an event counts.</summary>
    private bool Counts() => _listener.ProbabilityTest(ref _random);
}
