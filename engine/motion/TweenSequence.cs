using Engine.Maths;

namespace Engine.Motion;

/// <summary>Tweens that run one after the other, or from any moment of the whole.</summary>
public sealed class TweenSequence : Tween
{
    private readonly List<(float Start, Tween Tween)> _parts = [];
    private float _seconds;

    public TweenSequence() : base(null) => SetEase(EaseAlgorithm.Linear);

    public override float Seconds => _seconds;

    /// <summary>Begins when all that was added before is over.</summary>
    public TweenSequence Append(Tween tween) => Insert(_seconds, tween);

    public TweenSequence Insert(float start, Tween tween)
    {
        tween.BecomePart();
        // Parts stand in the order in which they begin, so that each finds the values that the ones before it leave.
        var place = _parts.Count;
        while (place > 0 && _parts[place - 1].Start > start)
            place--;
        _parts.Insert(place, (start, tween));
        _seconds = MathF.Max(_seconds, start + tween.Seconds);
        return this;
    }

    private protected override void Begin() { }

    private protected override void Apply(float part)
    {
        var time = part * _seconds;
        for (var i = 0; i < _parts.Count && _parts[i].Start <= time && IsAlive; i++)
        {
            var (start, tween) = _parts[i];
            if (!tween.IsAlive)
                continue;
            // Rounding must not leave one unfinished when the whole is over.
            tween.RunTo(part == 1 ? tween.Seconds : time - start);
        }
    }
}
