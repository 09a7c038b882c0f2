using Engine.Entities;

namespace Framework.World;

/// <summary>Marks the entities that have a node.</summary>
public struct EntityNodeComponent : IEntityComponent;

/// <summary>Marks an entity for one tick after it was reset.</summary>
public struct EntityReseting : IEntityComponent;

/// <summary>
/// What an entity has during the tick that creates or restores it: the number of its template and where its request begins among the
/// bytes of the spawner, each -1 for none.
/// </summary>
public record struct EntitySpawning(int TemplateIndex, int SnapIndex) : IEntityComponent;

/// <summary>How long an entity lives, in ticks.</summary>
/// <param name="Life"><see cref="int.MaxValue"/> without end.</param>
/// <param name="DelayDispose">From the first tick of dying until it is disposed.</param>
/// <param name="Resurgence">From the first tick of dying until it comes back to life, if it can.</param>
public record struct EntityTimeData(int Life, int DelayDispose, int Resurgence) : IEntityComponent;

/// <summary>How far an entity's life is. An entity loses it when it is disposed, one tick before it is destroyed.</summary>
public partial struct EntityLived : IEntityComponent
{
    private int _birth;
    private int _timer;
    private EntityLiveState _state;

    /// <summary>The tick of its birth.</summary>
    public readonly int Birth => _birth;

    /// <summary>Ticks left in the current state.</summary>
    public readonly int Timer => _timer;

    public readonly EntityLiveState State => _state;

    public readonly bool IsAlive => _state == EntityLiveState.Alive;

    public void Born(int frame, int life)
    {
        Initialize(frame, life);
        _state = EntityLiveState.Born;
    }

    /// <summary>Begins the life and leaves the state as it is.</summary>
    public void Initialize(int frame, int life)
    {
        _birth = frame;
        _timer = life;
    }

    public override readonly string ToString() => $"Lived({_birth},{_timer},{_state})";
}

[Flags]
public enum EntitySwitchableAbility
{
    PhysicsBody = 1,
    PhysicsTrigger = 2,
    Behavior = 4,
    Sensor = 8,
    Movement = 16,
    Visible = 32,
}

/// <summary>What an entity can do.</summary>
/// <param name="DeadLimitation">The abilities that it loses with its life and gets back with it.</param>
/// <param name="Value">Those that it has at present.</param>
public record struct EntityAbilitySwitch(EntitySwitchableAbility DeadLimitation, EntitySwitchableAbility Value) : IEntityComponent
{
    /// <summary>Whether it has all of these.</summary>
    public readonly bool RequireAbility(EntitySwitchableAbility abilities) => (Value & abilities) == abilities;
}
