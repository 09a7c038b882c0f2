using Engine.Machine;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Uses one battery when their button is tapped, and one after the other while it is held, faster and faster.</summary>
internal sealed class BatteryPress(Action use)
{
    /// <summary>The seconds between two batteries: at first, the reduction each time, and at least.</summary>
    private const float FirstWait = 0.6f, WaitStep = 0.1f, LeastWait = 0.2f;

    private bool _boostEventLongPress;

    /// <summary>Whether the current press was a long one, whose final click uses no battery.</summary>
    private bool _wasLong;

    private float _boostEventTimer = FirstWait, _addTimer = FirstWait;

    public void Follow(UiPointerEventType type)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                _boostEventLongPress = _wasLong = false;
                break;
            case UiPointerEventType.Up:
                _boostEventLongPress = false;
                break;
            case UiPointerEventType.LongPress:
                _boostEventLongPress = _wasLong = true;
                break;
            case UiPointerEventType.Click when !_wasLong:
                use();
                break;
        }
    }

    /// <summary>Called once a frame.</summary>
    public void Update()
    {
        if (!_boostEventLongPress)
            _boostEventTimer = _addTimer = FirstWait;
        else if (_boostEventTimer < _addTimer)
            _boostEventTimer += GameTime.Delta;
        else
        {
            use();
            _boostEventTimer = 0;
            _addTimer = MathF.Max(_addTimer - WaitStep, LeastWait);
        }
    }

    public void End() => _boostEventLongPress = false;
}
