using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>Keeps touches from a view that has just come: the last click of several would answer a question that nobody has read.</summary>
public class UiTouchDelay : UiBehaviour
{
    private const float Seconds = 0.4f;

    /// <summary>The longest time that one frame counts for: the one that brings up a view may last longer than the delay.</summary>
    private const float LongestFrame = 0.05f;

    private CanvasGroup? _view;
    private float _left;

    protected override void OnEnabled()
    {
        _left = Seconds;
        _view = GameObject.GetComponentInParent<CanvasGroup>();
        _view?.SwallowsTouches = true;
    }

    protected override void OnLateFrame()
    {
        if (_left <= 0)
            return;
        _left -= MathF.Min(GameTime.Delta, LongestFrame);
        if (_left <= 0)
            _view?.SwallowsTouches = false;
    }
}
