using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>
/// A change that takes its time. It starts by itself with the next frame, from the value that it finds then, runs in game time and
/// ends silently with the object that it moves.
/// </summary>
public abstract class Tween
{
    private static readonly List<Tween> Running = [];

    private readonly EngineObject? _target;
    private EaseAlgorithm _ease = DefaultEase;
    private Action? _onStep;
    private Action? _onComplete;
    private float _time;
    private bool _hasBegun;
    private bool _isEnding;
    private bool _isPart;

    static Tween() => FrameLoop.Began += RunAll;

    protected Tween(EngineObject? target)
    {
        _target = target;
        Running.Add(this);
    }

    /// <summary>The curve of every tween that isn't given one.</summary>
    public static EaseAlgorithm DefaultEase { get; set; } = EaseAlgorithm.Cubic_EaseOut;

    /// <summary>Whether the tween has neither completed nor been killed.</summary>
    public bool IsAlive { get; private set; } = true;

    public abstract float Seconds { get; }

    /// <summary>Moves a value from where it is when the tween begins.</summary>
    public static Tween To(Func<float> read, Action<float> write, float goal, float seconds) =>
        new ValueTween<float>(null, read, write, goal, seconds, Mathematics.Lerp);

    /// <summary>Hands over a value on its way from one number to another.</summary>
    public static Tween Run(float from, float to, float seconds, Action<float> write) => To(() => from, write, to, seconds);

    public Tween SetEase(EaseAlgorithm ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Called after every change, the last one included.</summary>
    public Tween OnStep(Action action)
    {
        _onStep += action;
        return this;
    }

    /// <summary>Called when the end is reached, by itself or through <see cref="Complete"/>.</summary>
    public Tween OnComplete(Action action)
    {
        _onComplete += action;
        return this;
    }

    /// <summary>Stops the tween where it is, without calling anybody.</summary>
    public void Kill() => IsAlive = false;

    /// <summary>Completes the tween at once, at its end value.</summary>
    public void Complete()
    {
        // What is told of the end may well ask for it again.
        if (IsAlive && !_isEnding)
            RunTo(MathF.Max(_time, Seconds));
    }

    /// <summary>Hands the tween over to a sequence, which runs it from now on.</summary>
    internal void BecomePart()
    {
        if (_isPart || _hasBegun || !IsAlive)
            throw new InvalidOperationException("Only a fresh tween can become part of a sequence, and only of one.");
        _isPart = true;
    }

    /// <summary>An exception ends only the tween in which it arises.</summary>
    internal void RunTo(float time)
    {
        try
        {
            Step(time);
        }
        catch (Exception exception)
        {
            Kill();
            ConsoleLog.Exception(exception);
        }
    }

    private protected abstract void Begin();

    /// <param name="part">The part of the way that is done by now; exactly 1 at the end.</param>
    private protected abstract void Apply(float part);

    private static void RunAll()
    {
        // What a callback starts waits for the next frame.
        var count = Running.Count;
        for (var i = 0; i < count; i++)
        {
            var tween = Running[i];
            if (tween is { IsAlive: true, _isPart: false })
                tween.RunTo(tween._time + GameTime.Delta);
        }
        Running.RemoveAll(static tween => tween._isPart || !tween.IsAlive);
    }

    private void Step(float time)
    {
        if (_target is { IsDestroyed: true })
        {
            Kill();
            return;
        }
        if (!_hasBegun)
        {
            _hasBegun = true;
            Begin();
        }
        _time = time;
        var isOver = _isEnding = time >= Seconds;
        Apply(isOver ? 1 : EaserMath.tweenTo(time / Seconds, _ease, 1));
        // Any of the callbacks may kill it.
        if (IsAlive)
            _onStep?.Invoke();
        if (!isOver || !IsAlive)
            return;
        Kill();
        _onComplete?.Invoke();
    }
}

internal sealed class ValueTween<T>(
    EngineObject? target, Func<T> read, Action<T> write, T goal, float seconds, Func<T, T, float, T> mix) : Tween(target)
    where T : struct
{
    private T _start;

    public override float Seconds => seconds;

    private protected override void Begin() => _start = read();

    private protected override void Apply(float part) => write(part == 1 ? goal : mix(_start, goal, part));
}
