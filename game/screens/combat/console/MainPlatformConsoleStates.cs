/*
 * Runs the platforms' animator states for the console. Idle clears the switches, and a change
 * state holds one platform selected. Place, exchange and displace share a base that waits for its
 * animation, lets the subclass act in the configured frame windows, and returns to Idle at the
 * end. The windows and their once-per-play flags belong to the console, which also does the
 * scaling and holds the callback.
 */
using Engine.Motion;

namespace Game.Screens;

/// <summary>The idle state, in which no platform is selected and nothing moves.</summary>
public sealed class PlatformConsoleIdleState(AnimatorFSMStateManager context, string name) : FSMAnimatorStateBase(context, name)
{
    private static readonly int[] Switches = [.. new[] { "place", "exchange", "exit", "lag", "displace" }.Select(Animator.Id)];
    private static readonly int[] Numbers = [.. new[] { "down", "change" }.Select(Animator.Id)];

    public override void Start()
    {
        Clear(Switches);
        // Zero stands for no platform, because a selection writes the index plus one.
        foreach (var parameter in Numbers)
            Animator.SetInt(parameter, 0);
    }
}

/// <summary>Keeps one platform selected.</summary>
public sealed class MainPlatformConsoleChangeState(AnimatorFSMStateManager context, string name, int index)
    : FSMAnimatorStateBase(context, name)
{
    private static readonly int Change = Animator.Id("change");

    public int Index { get; } = index;

    /// <summary>
    /// Slots 0 to 2 become 1 to 3, which keeps 0 free for no selection.
    /// </summary>
    public override void Start() => Animator.SetInt(Change, Index + 1);

    public override void Exit() => Animator.SetInt(Change, 0);
}

/// <summary>Plays an animation of all platforms, and scales them in certain frames.</summary>
public abstract class MainPlatformConsoleFramesState(AnimatorFSMStateManager context, string name, string parameter, string animation)
    : AnimatorSwitchState(context, name, parameter)
{
    /// <summary>
    /// The cast runs on construction, so the manager must already have a MainCombatConsole as its
    /// context.
    /// </summary>
    protected MainCombatConsole Console { get; } = (MainCombatConsole)context.Context;

    protected abstract AnimatorStateFrame Frames { get; }

    public override void Update()
    {
        var now = Animator.Now;
        // The animator can still be playing the previous animation after the state was entered,
        // and its time must not open windows or end this state.
        if (now.Name != animation)
            return;
        // Comes before the check for the end, so that a long frame that jumps past it still opens
        // the windows it skipped.
        Show(Frames, now);
        if (now.NormalisedTime < 1)
            return;
        Context.ChangeState("Idle");
        // The flags outlast the state, and without this the next play would open no window.
        Frames.ResetState();
    }

    protected abstract void Show(AnimatorStateFrame frames, in AnimatorMoment now);

    protected void Close(AnimatorStateFrame frames, in AnimatorMoment now)
    {
        // For 60 frames, a window from 30 to 45, a length of 2 seconds and speed 1, a time of 0.55
        // is frame 33. The window opens with (0.75 - 0.55) * 2 = 0.4 seconds left for the scaling.
        if (!frames.Opens(frames.Close, ref frames.IsClose, now, out var seconds))
            return;
        Console.ScalePlatforms(0.5f, seconds);
        Console.ScalePlates(0, seconds);
    }

    protected void Expend(AnimatorStateFrame frames, in AnimatorMoment now)
    {
        if (!frames.Opens(frames.Expend, ref frames.IsExpend, now, out var seconds))
            return;
        Console.ScalePlatforms(1, seconds);
        Console.ScalePlates(1, seconds);
    }
}

/// <summary>Opens the console, out of which the platforms grow.</summary>
public sealed class MainPlatformConsolePlaceState(AnimatorFSMStateManager context, string name)
    : MainPlatformConsoleFramesState(context, name, "place", "Place")
{
    private const float FirstSize = 0.2f;

    protected override AnimatorStateFrame Frames => Console.PlaceStateFrame;

    protected override void Show(AnimatorStateFrame frames, in AnimatorMoment now)
    {
        // Called in every update, but the console drops the callback before invoking it, so it
        // runs once, in the first update that sees the animation.
        Console.RunStateChangeCallBack();
        if (frames.AllFrame == 0 && !frames.IsExpend)
        {
            // Set before the throw, so that the error appears once per play and later updates can
            // still reach the end of the animation.
            frames.IsExpend = true;
            throw new InvalidOperationException("Place动画配置总帧数错误");
        }
        if (!frames.Opens(frames.Expend, ref frames.IsExpend, now, out var seconds))
            return;
        foreach (var platform in Console.Platforms)
        {
            platform.GameObject.SetActive(true);
            // The small size has to be set before the tween starts, so that the platforms grow
            // from 0.2 to 1.
            platform.LocalScale = new(FirstSize);
        }
        Console.ScalePlatforms(1, seconds);
    }
}

/// <summary>Exchanges the cards of all platforms.</summary>
public sealed class MainPlatformConsoleExchangeState(AnimatorFSMStateManager context, string name)
    : MainPlatformConsoleFramesState(context, name, "exchange", "Exchange")
{
    protected override AnimatorStateFrame Frames => Console.ExchangeStateFrame;

    protected override void Show(AnimatorStateFrame frames, in AnimatorMoment now)
    {
        frames.Opens(frames.Down, ref frames.IsDown, now, out _);
        Close(frames, now);
        Expend(frames, now);
    }
}

/// <summary>Lowers all platforms, updates their cards, and raises them again.</summary>
public sealed class MainPlatformConsoleDisplaceState(AnimatorFSMStateManager context, string name)
    : MainPlatformConsoleFramesState(context, name, "displace", "Displace")
{
    protected override AnimatorStateFrame Frames => Console.DisplaceStateFrame;

    protected override void Show(AnimatorStateFrame frames, in AnimatorMoment now)
    {
        Close(frames, now);
        // Stands between Close and Expend so that the cards change after the shrinking has begun
        // and before the growing starts. If one long frame opens all three windows, the platforms'
        // last scaling replaces the first, and they still end at full size.
        if (frames.Opens(frames.Stop, ref frames.IsStop, now, out _))
        {
            Console.ShowCards();
            Console.RunStateChangeCallBack();
        }
        frames.Opens(frames.Up, ref frames.IsUp, now, out _);
        Expend(frames, now);
    }
}
