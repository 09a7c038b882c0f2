using Engine.Content;
using Engine.Maths;
using Engine.Motion;

namespace Game.Screens;

/// <summary>
/// In which frames of an animation the game does something of its own. A window is a first frame and the one behind the last; what
/// belongs to it happens once in each play.
/// </summary>
[Authored]
public sealed class AnimatorStateFrame
{
    /// <summary>How many frames the whole animation has.</summary>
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
    /// True once in each play, as soon as the window has been reached: a long frame may well go past it. The seconds are those that are
    /// left of it.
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
