using Engine.Machine;

namespace Engine.Canvas;

/// <summary>Moves a shown value smoothly to a new one, fast at first. It goes on while the game is paused.</summary>
internal readonly struct Transition(float from, float seconds)
{
    private readonly double _start = GameTime.Clock.Seconds;

    /// <summary>The value to show at this moment.</summary>
    public float Towards(float goal)
    {
        var left = seconds > 0 ? 1 - (float)(GameTime.Clock.Seconds - _start) / seconds : 0;
        return left is > 0 and <= 1 ? goal + (from - goal) * left * left * left : goal;
    }
}
