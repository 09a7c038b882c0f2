using Engine.Machine;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>What an animator does now.</summary>
/// <param name="Name">The state's name; empty without a controller.</param>
/// <param name="NormalisedTime">1 when the clip has played once, and more while it loops.</param>
/// <param name="Length">Seconds of the clip at speed 1.</param>
/// <param name="Speed">The speed of the state and of the animator together.</param>
public readonly record struct AnimatorMoment(string Name, float NormalisedTime, float Length, float Speed);

/// <summary>
/// Moves the parts of its object by the clips of a controller, which parameters steer. <see cref="Id"/> makes their numbers from their
/// names; those that the controller lacks are ignored. A disabled animator starts anew, so that pooled objects are like fresh ones.
/// </summary>
[FrameOrder(Order)]
public sealed class Animator : Behaviour
{
    /// <summary>Models are posed before other late callbacks look at them.</summary>
    internal const int Order = -1000;

    private AnimatorController? _controller;
    private AnimatorRun? _run;

    /// <summary>A new one starts in its first state. Parameters that both have keep their values.</summary>
    public AnimatorController? Controller
    {
        get => _controller;
        set
        {
            if (value == _controller)
                return;
            var before = _run;
            _controller = value;
            _run = null;
            if (before == null)
                return;
            before.Rest();
            Run?.TakeValuesOf(before);
        }
    }

    public float Speed { get; set; } = 1;

    public AnimatorMoment Now =>
        Run is { } run ? new(run.State.Name, run.NormalisedTime, run.Length, run.State.Speed * Speed) : new("", 0, 0, Speed);

    private AnimatorRun? Run => _run ??= _controller is { States.Length: > 0 } controller ? new(controller, Transform) : null;

    /// <summary>The same number for the same name everywhere; 0 only for no name.</summary>
    public static int Id(string name)
    {
        if (name.Length == 0)
            return 0;
        var hash = DeterministicRandom.Hash(name);
        return hash == 0 ? 1 : hash;
    }

    public bool HasParameter(int id) => Run?.Has(id) ?? false;

    public void SetTrigger(int id) => Run?.Set(id, 1);
    public void ResetTrigger(int id) => Run?.Set(id, 0);
    public void SetBool(int id, bool value) => Run?.Set(id, value ? 1 : 0);
    public void SetInt(int id, int value) => Run?.Set(id, value);
    public void SetFloat(int id, float value) => Run?.Set(id, value);
    public bool GetBool(int id) => Run?.Get(id) is not (null or 0);
    public int GetInt(int id) => (int)(Run?.Get(id) ?? 0);
    public float GetFloat(int id) => Run?.Get(id) ?? 0;

    protected override void OnLateFrame() => Run?.Advance(GameTime.Delta * Speed);

    protected override void OnDisabled() => _run?.Reset();
}
