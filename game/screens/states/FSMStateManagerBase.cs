using Engine.Motion;

namespace Game.Screens;

/// <summary>A state of a screen or of a model. Each call of Start is followed by one of Exit.</summary>
public class FSMStateBase(FSMStateManagerBase context, string name)
{
    public string Name { get; } = name;
    public FSMStateManagerBase Context { get; } = context;

    public virtual void Start() { }

    public virtual void Update() { }

    public virtual void Exit() { }
}

/// <summary>A state machine with named states, of which at most one is active. The context is its owner.</summary>
public class FSMStateManagerBase(object context, int capacity)
{
    private FSMStateBase? _current;

    public Dictionary<string, FSMStateBase> FsmStateBaseDic { get; } = new(capacity);
    public object Context { get; } = context;

    /// <summary>Adds a state. False if there is already one with its name.</summary>
    public virtual bool AddState(FSMStateBase state) => FsmStateBaseDic.TryAdd(state.Name, state);

    /// <summary>Exits the current state and starts another one, if there is one. False if the state is already active.</summary>
    public virtual bool ChangeState(FSMStateBase? state)
    {
        if (state != null && state == _current)
            return false;
        _current?.Exit();
        _current = state;
        _current?.Start();
        return true;
    }

    public virtual bool ChangeState(string name) => FsmStateBaseDic.TryGetValue(name, out var state) && ChangeState(state);

    public virtual string? GetCurState() => _current?.Name;

    public virtual void Update() => _current?.Update();
}

/// <summary>A state machine whose states control the animations of a model.</summary>
public class AnimatorFSMStateManager(object context, Animator animator, int capacity) : FSMStateManagerBase(context, capacity)
{
    public Animator Animator { get; } = animator;
}

public class FSMAnimatorStateBase(AnimatorFSMStateManager context, string name) : FSMStateBase(context, name)
{
    public Animator Animator { get; } = context.Animator;

    protected void Clear(int[] switches)
    {
        foreach (var parameter in switches)
            Animator.SetBool(parameter, false);
    }
}
