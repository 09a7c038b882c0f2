using Engine.Content;
using Engine.Maths;
using Engine.Motion;

namespace Game.Screens;

/// <summary>
/// The frames of an animation in which the console does something of its own. Each window consists of its first frame and the one behind
/// its last, and has its effect once per play.
/// </summary>
[Authored]
public sealed class AnimatorStateFrame
{
    /// <summary>The number of frames of the whole animation.</summary>
    public int AllFrame;

    public int2 Expend;
    public int2 Down;
    public int2 Stop;
    public int2 Up;
    public int2 Close;

    [NonSerialized] public bool IsExpend;
    [NonSerialized] public bool IsDown;
    [NonSerialized] public bool IsStop;
    [NonSerialized] public bool IsUp;
    [NonSerialized] public bool IsClose;

    /// <summary>
    /// True once per play, as soon as the animation has reached the window, or has passed it in a long frame. Also returns the seconds
    /// that are left of the window.
    /// </summary>
    public bool Opens(int2 window, ref bool wasOpened, in AnimatorMoment moment, out float seconds)
    {
        seconds = 0;
        if (wasOpened || window.x >= window.y || window.x >= AllFrame || moment.NormalisedTime * AllFrame < window.x)
            return false;
        wasOpened = true;
        seconds = MathF.Max(0, (float)window.y / AllFrame - moment.NormalisedTime) * moment.Length / moment.Speed;
        return true;
    }

    public void ResetState() => IsExpend = IsDown = IsStop = IsUp = IsClose = false;
}
