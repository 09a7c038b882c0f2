using System.Collections;

namespace Engine.Objects;

public abstract class Component : EngineObject
{
    public GameObject GameObject { get; internal set; } = null!;
    public Transform Transform => GameObject.Transform;

    public override string Name { get => GameObject.Name; set => GameObject.Name = value; }

    public T? GetComponent<T>() where T : class => GameObject.GetComponent<T>();
}

/// <summary>
/// A component with a life of its own. An exception that leaves one of its moments is logged and ends only that moment.
/// All "created" moments of an object run before its "enabled" ones.
/// </summary>
public abstract class Behaviour : Component
{
    public bool Enabled { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }

    public bool IsActiveAndEnabled => throw new NotImplementedException();

    /// <summary>Starts a routine that ends with this behaviour. Its first step runs at once.</summary>
    public Routine StartRoutine(IEnumerator steps) => throw new NotImplementedException();

    public void StopRoutine(Routine routine) => throw new NotImplementedException();

    public void StopRoutine(IEnumerator steps) => throw new NotImplementedException();

    /// <summary>Once, when the object is first active.</summary>
    protected virtual void OnCreated() { }

    protected virtual void OnEnabled() { }

    /// <summary>Once, before the first frame in which it is enabled.</summary>
    protected virtual void OnStarted() { }

    protected virtual void OnFrame() { }

    protected virtual void OnLateFrame() { }

    protected virtual void OnFixedStep() { }

    protected virtual void OnDisabled() { }

    protected virtual void OnPaused(bool paused) { }

    protected virtual void OnQuit() { }

    protected virtual void OnChildrenChanged() { }
}
