using Engine.Motion;

namespace Game.Screens;

/// <summary>One of several modes of a screen. Start and Exit come in pairs.</summary>
public class FSMStateBase(FSMStateManagerBase context, string name)
{
    public string Name { get; } = name;
    public FSMStateManagerBase Context { get; } = context;

    public virtual void Start() { }

    public virtual void Update() { }

    public virtual void Exit() { }
}

/// <summary>Keeps the modes of a screen by their names, of which at most one is on. The context is its owner.</summary>
public class FSMStateManagerBase(object context, int capacity)
{
    private FSMStateBase? _current;

    public Dictionary<string, FSMStateBase> FsmStateBaseDic { get; } = new(capacity);
    public object Context { get; } = context;

    /// <summary>False where there is one of that name.</summary>
    public virtual bool AddState(FSMStateBase state) => FsmStateBaseDic.TryAdd(state.Name, state);

    /// <summary>Without a state the current one only ends. False where it is on already.</summary>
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

/// <summary>A machine whose modes drive a model's animations.</summary>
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
