namespace Framework.World;

public partial struct EntityLived
{
    /// <summary>The timer value of an entity that is to be resurrected, even if its kind can't.</summary>
    public const int ResurgenceValue = -100;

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
