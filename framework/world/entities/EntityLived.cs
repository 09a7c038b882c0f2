using Engine.Entities;

namespace Framework.World;

/// <summary>
/// The state of an entity's life. The component is removed when the entity is disposed, one tick before it is destroyed.
/// </summary>
public struct EntityLived : IEntityComponent
{
    /// <summary>The timer value of an entity that is to be resurrected, even if its kind can't.</summary>
    public const int ResurgenceValue = -100;

    private int _birth;
    private int _timer;
    private EntityLiveState _state;

    /// <summary>The tick in which the entity was born.</summary>
    public readonly int Birth => _birth;

    /// <summary>The ticks that are left in the current state.</summary>
    public readonly int Timer => _timer;

    public readonly EntityLiveState State => _state;

    public readonly bool IsAlive => _state == EntityLiveState.Alive;

    public void Born(int frame, int life)
    {
        Initialize(frame, life);
        _state = EntityLiveState.Born;
    }

    /// <summary>Starts the life without changing the state.</summary>
    public void Initialize(int frame, int life)
    {
        _birth = frame;
        _timer = life;
    }

    public override readonly string ToString() => $"Lived({_birth},{_timer},{_state})";

    public void ResetTimer(int timer) => _timer = timer;

    public void PlusTimer(int timer) => _timer += timer;

    public void Resurgence() => _timer = ResurgenceValue;

    /// <summary>Shortens the life to the given number of ticks. Dying and dead entities are left alone.</summary>
    public void Kill(int delta)
    {
        if (_state <= EntityLiveState.Alive)
            _timer = Math.Min(_timer, delta);
    }

    /// <summary>Advances the life by a tick.</summary>
    public void UpdateState(bool resuscitable, EntityTimeData time)
    {
        _state = _state switch
        {
            EntityLiveState.Uninitialized => EntityLiveState.Born,
            EntityLiveState.Born or EntityLiveState.Resurgence => EntityLiveState.Alive,
            EntityLiveState.Dying => EntityLiveState.Dead,
            _ => _state,
        };
        _timer--;
        if (_timer > 0)
            return;
        if (_state == EntityLiveState.Alive)
        {
            _state = EntityLiveState.Dying;
            _timer = resuscitable ? time.Resurgence : time.DelayDispose;
        }
        else if (_state == EntityLiveState.Dead)
        {
            _state = resuscitable || _timer <= ResurgenceValue ? EntityLiveState.Resurgence : EntityLiveState.Disposing;
            _timer = time.Life;
        }
    }
}
