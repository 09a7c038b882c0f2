namespace Framework.Base;

/// <summary>The base of what nodes hold, with no life cycle of its own.</summary>
public abstract class AbstractComponent : IComponent
{
    /// <summary>The node that holds it; null only before it is added and after it was removed or unloaded.</summary>
    public RunnableNode Context { get; private set; } = null!;

    public virtual void SetContext(RunnableNode? context) => Context = context!;
}

/// <summary>Starts and stops with its node.</summary>
public abstract class RunnableComponent : AbstractComponent, IRunnable
{
    private Runner? _runner;

    public Runner runner => _runner ??= new(this);

    public virtual void OnStart() { }

    public virtual void OnEnd() { }
}

/// <summary>Loads and unloads with its node.</summary>
public abstract class LoadableComponent : AbstractComponent, ILoadable
{
    private Loader? _loader;

    public Loader loader => _loader ??= new(this);

    public virtual void OnAsyncLoad(IAsyncGroup group) { }

    public virtual void OnAsyncUnload(IAsyncGroup group) { }

    public virtual void OnLoaded() { }

    public virtual void OnUnloaded() { }
}

/// <summary>Loads, starts, stops and unloads with its node, as most managers do.</summary>
public abstract class FullyComponent : LoadableComponent, IRunnable
{
    private Runner? _runner;

    public Runner runner => _runner ??= new(this);

    public virtual void OnStart() { }

    public virtual void OnEnd() { }
}
