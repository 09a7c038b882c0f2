/*
 * Takes one object through the states of a controller and poses its parts by the clip of the
 * current state. Each Advance moves the clip's time on, then takes at most one open transition,
 * then shows the pose. Set, the end of a clip and Enter ask for a look at the transitions; Enter
 * alone wakes parts that stand still. Values share their indices with the controller's Ids and
 * Parameters, and conditions use the same ones.
 */
using Engine.Objects;

namespace Engine.Motion;

/// <summary>A controller at work on one object.</summary>
internal sealed class AnimatorRun
{
    private readonly AnimatorController _controller;
    private readonly Puppet _puppet;
    private readonly float[] _values;
    private int _index;
    private float _time;
    private int _rounds;
    private float _fade;
    private float _fadeTime;
    private bool _isAtEnd;

    /// <summary>Whether a way out may have opened. Most frames have none to look for.</summary>
    private bool _mustChoose;

    /// <summary>Whether the parts stand as they will stand until the state changes, and are left alone.</summary>
    private bool _isStill;

    public AnimatorRun(AnimatorController controller, Transform root)
    {
        _controller = controller;
        // Reading Ids makes the controller resolve itself, which fills in the clips that states
        // find by name. The loop below would miss those if it came first.
        _values = new float[controller.Ids.Length];
        _puppet = new(root);
        foreach (var state in controller.States)
        {
            if (state.Clip != null)
                _puppet.Add(state.Clip);
        }
        Reset();
    }

    public AnimatorState State => _controller.States[_index];

    public float Length => State.Clip?.Seconds ?? 0;

    public float NormalisedTime => Length > 0 ? _rounds + _time / Length : 1;

    public bool Has(int id) => _controller.Ids.Contains(id);

    public float Get(int id) => Array.IndexOf(_controller.Ids, id) is var index and >= 0 ? _values[index] : 0;

    public void Set(int id, float value)
    {
        if (Array.IndexOf(_controller.Ids, id) is not (var index and >= 0) || _values[index] == value)
            return;
        _values[index] = value;
        _mustChoose = true;
    }

    /// <summary>Back to the beginning, with all parts at rest.</summary>
    public void Reset()
    {
        for (var i = 0; i < _values.Length; i++)
            _values[i] = _controller.Parameters[i].Value;
        Rest();
        Enter(0, 0);
    }

    public void Rest() => _puppet.Show(null, 0);

    public void TakeValuesOf(AnimatorRun other)
    {
        for (var i = 0; i < other._values.Length; i++)
            Set(other._controller.Ids[i], other._values[i]);
    }

    public void Advance(float seconds)
    {
        _fadeTime += seconds;
        Move(seconds * State.Speed);
        if (_mustChoose)
        {
            // Cleared before the search, because Enter sets it again so that the next frame looks
            // at the new state's ways.
            _mustChoose = false;
            if (!TakeFirstOpen(_controller.FromAnyState, fromAnywhere: true))
                TakeFirstOpen(State.Transitions, fromAnywhere: false);
        }
        if (_isStill)
            return;
        // A fade of 0 gives 1 without a division. The next line eases both ends: a quarter of the
        // way, 0.25, becomes about 0.156.
        var part = _fadeTime < _fade ? _fadeTime / _fade : 1;
        _puppet.Show(State.Clip, _time, part * part * (3 - 2 * part));
        // Decided after the pose is shown, so that the last one stays. Time and transitions run on
        // above.
        _isStill = part == 1 && (State.Clip is not { Tracks.Length: > 0 } clip || (_isAtEnd && !clip.Loops));
    }

    private void Move(float seconds)
    {
        if (State.Clip is not { Seconds: > 0 } clip || (_isAtEnd && !clip.Loops))
            return;
        _time += seconds;
        // A looping clip is at its end just in the frame in which it wraps, so a way with AtEnd
        // whose conditions fail then waits another round.
        _isAtEnd = _time >= clip.Seconds;
        if (!_isAtEnd)
            return;
        _mustChoose = true;
        if (!clip.Loops)
        {
            _time = clip.Seconds;
            return;
        }
        // With a clip of 2 seconds, a time of 2.25 adds one round and leaves 0.25, so
        // NormalisedTime is 1.125.
        _rounds += (int)(_time / clip.Seconds);
        _time %= clip.Seconds;
    }

    private bool TakeFirstOpen(AnimatorTransition[] ways, bool fromAnywhere)
    {
        foreach (var way in ways)
        {
            // Without a trigger, a way from any state to this one would start it anew in every frame.
            if (!IsOpen(way) || (fromAnywhere && way.Target == _index && !way.HasTrigger))
                continue;
            foreach (var condition in way.Conditions)
            {
                if (_controller.Parameters[condition.Index].Type == AnimatorParameterType.Trigger)
                    _values[condition.Index] = 0;
            }
            _puppet.BeginFade();
            Enter(way.Target, way.Fade);
            return true;
        }
        return false;
    }

    private bool IsOpen(AnimatorTransition way)
    {
        if (way.Target < 0 || (way.AtEnd && !_isAtEnd))
            return false;
        // The indices are valid here: Resolve gives a way with an unknown parameter the target -1,
        // which is turned down above.
        foreach (var condition in way.Conditions)
        {
            if (!condition.Holds(_values[condition.Index]))
                return false;
        }
        return true;
    }

    private void Enter(int index, float fade)
    {
        _index = index;
        _time = 0;
        _rounds = 0;
        _fade = fade;
        _fadeTime = 0;
        // A state without a clip of some length has ended at once, which opens its ways with
        // AtEnd.
        _isAtEnd = Length <= 0;
        _isStill = false;
        _mustChoose = true;
    }
}
