using Engine.Motion;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>Animates what the player presses. It comes up again when he lifts his finger, or as soon as he drags.</summary>
internal sealed class PressAnimation(Action<int> reset, Action<int> set)
{
    private static readonly int Enter = Animator.Id("Enter"), End = Animator.Id("End");

    private bool _isDown;

    public PressAnimation(Animator animator) : this(animator.ResetTrigger, animator.SetTrigger) { }

    /// <summary>Animates all items together whose <see cref="SharedTriggers"/> listen to these channels.</summary>
    public PressAnimation(string resetChannel, string setChannel) : this(Broadcast(resetChannel), Broadcast(setChannel)) { }

    public void Follow(UiPointerEventType type)
    {
        if (type == UiPointerEventType.Down)
            Play(Enter);
        else if (_isDown && type is UiPointerEventType.Up or UiPointerEventType.BeginDrag)
            Play(End);
    }

    private static Action<int> Broadcast(string channel) => trigger => UIEventSystemExtend.Broadcast(channel, trigger);

    /// <summary>Sets a trigger instead of the last one, which may still be waiting.</summary>
    private void Play(int trigger)
    {
        _isDown = trigger == Enter;
        reset(Enter);
        reset(End);
        set(trigger);
    }
}
