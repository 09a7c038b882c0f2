namespace Framework.World;

public partial struct EntityLived
{
    /// <summary>The timer of one who is to come back to life, whether its kind does or not.</summary>
    public const int ResurgenceValue = -100;

    public void ResetTimer(int timer) => _timer = timer;

    public void PlusTimer(int timer) => _timer += timer;

    public void Resurgence() => _timer = ResurgenceValue;

    /// <summary>Leaves it so many ticks to live at most. Who is dying or dead stays as it is.</summary>
    public void Kill(int delta)
    {
        if (_state <= EntityLiveState.Alive)
            _timer = Math.Min(_timer, delta);
    }

    /// <summary>Goes on by a tick.</summary>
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
