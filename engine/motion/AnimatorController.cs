using Engine.Content;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Motion;

/// <summary>Which clips an animator plays, and what makes it change from one to another.</summary>
public sealed class AnimatorController : ScriptableAsset
{
    public AnimatorParameter[] Parameters = [];

    /// <summary>Where states find the clips that have their names, written with a small first letter.</summary>
    public ClipSet? Clips;

    /// <summary>The states. An animator starts in the first.</summary>
    public AnimatorState[] States = [];

    /// <summary>Ways out of every state, looked at before the state's own.</summary>
    public AnimatorTransition[] FromAnyState = [];

    [NonSerialized] private int[]? _ids;

    /// <summary>The numbers that stand for the names of the parameters. The first look also finds out what all other names mean.</summary>
    internal int[] Ids => _ids ??= Resolve();

    private int[] Resolve()
    {
        var ids = Array.ConvertAll(Parameters, parameter => Animator.Id(parameter.Name));
        foreach (var transition in FromAnyState)
            transition.Resolve(this, ids);
        foreach (var state in States)
        {
            if (Clips != null && state.Name.Length > 0)
                state.Clip ??= Clips.Find(char.ToLowerInvariant(state.Name[0]) + state.Name[1..]);
            foreach (var transition in state.Transitions)
                transition.Resolve(this, ids);
        }
        return ids;
    }
}

public enum AnimatorParameterType
{
    Bool,

    /// <summary>Set until a transition uses it up.</summary>
    Trigger,
    Int,
    Float,
}

[Authored]
public sealed class AnimatorParameter
{
    public string Name = "";
    public AnimatorParameterType Type;

    /// <summary>The initial value; 1 is true.</summary>
    public float Value;
}

[Authored]
public sealed class AnimatorState
{
    public string Name = "";

    /// <summary>The clip that the state plays. Without one, and without a clip of the state's name, all parts rest.</summary>
    public AnimationClip? Clip;

    public float Speed = 1;

    public AnimatorTransition[] Transitions = [];
}

[Authored]
public sealed class AnimatorTransition
{
    /// <summary>The state to which it leads.</summary>
    public string To = "";

    /// <summary>The conditions, which must all be true.</summary>
    public AnimatorCondition[] Conditions = [];

    /// <summary>Whether the transition waits until the clip has ended.</summary>
    public bool AtEnd;

    /// <summary>Seconds in which one pose goes over into the other.</summary>
    public float Fade = 0.1f;

    /// <summary>The index of the state; -1 where the transition is broken.</summary>
    internal int Target { get; private set; }

    /// <summary>Whether a trigger sets it off, so that it may also lead back to the state in which it is.</summary>
    internal bool HasTrigger { get; private set; }

    internal void Resolve(AnimatorController controller, int[] ids)
    {
        Target = Array.FindIndex(controller.States, state => state.Name == To);
        if (Target < 0)
            ConsoleLog.Error($"{controller} has a transition to \"{To}\", but no such state.");
        foreach (var condition in Conditions)
        {
            condition.Index = Array.IndexOf(ids, Animator.Id(condition.Parameter));
            if (condition.Index < 0)
            {
                ConsoleLog.Error($"{controller} asks for \"{condition.Parameter}\" on the way to \"{To}\", but has no such parameter.");
                Target = -1;
            }
            else if (controller.Parameters[condition.Index].Type == AnimatorParameterType.Trigger)
            {
                HasTrigger = true;
            }
        }
    }
}

public enum AnimatorTest
{
    /// <summary>The bool is true, the trigger is set or the number isn't 0.</summary>
    IsSet,
    IsNotSet,
    EqualTo,
    Above,
    Below,
}

[Authored]
public sealed class AnimatorCondition
{
    public string Parameter = "";
    public AnimatorTest Test;
    public float Value;

    internal int Index { get; set; }

    internal bool Holds(float value) => Test switch
    {
        AnimatorTest.IsSet => value != 0,
        AnimatorTest.IsNotSet => value == 0,
        AnimatorTest.EqualTo => value == Value,
        AnimatorTest.Above => value > Value,
        AnimatorTest.Below => value < Value,
        _ => false,
    };
}
