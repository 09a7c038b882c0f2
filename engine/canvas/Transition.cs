using Engine.Machine;

namespace Engine.Canvas;

/// <summary>Lets a value that has changed be seen on its way, fast at first. It moves on while the game's time stands.</summary>
internal readonly struct Transition(float from, float seconds)
{
    private readonly double _start = GameTime.Clock.Seconds;

    /// <summary>Where the value is by now.</summary>
    public float Towards(float goal)
    {
        var left = seconds > 0 ? 1 - (float)(GameTime.Clock.Seconds - _start) / seconds : 0;
        return left is > 0 and <= 1 ? goal + (from - goal) * left * left * left : goal;
    }
}
