namespace Framework.Base;

/// <summary>
/// A place in the tree that everything long-lived hangs in. It holds components in order, child nodes among them, which load, start,
/// stop and unload with it. Make it, initialise it, add it to its parent; stop it before it is unloaded, destroy it afterwards.
/// An override of a hook calls the base hook.
/// </summary>
public class RunnableNode : ILoadable, IRunnable, IDestroyable, IComponent, IInitializable, IReset, IBeforeUnload
{
    /// <summary>The components, in a list that may change while hooks walk it.</summary>
    private readonly IterateSafeArrayList<IComponent> _components = new(4);

    /// <summary>What went wrong while the node was initialised. It makes the node's load fail.</summary>
    private AsyncGroupException? _faults;

    public RunnableNode()
    {
        loader = new(this);
        runner = new(this);
    }

    public bool bDestroyed { get; private set; }
    public Loader loader { get; }
    public Runner runner { get; }
    public RunnableNode? Context { get; private set; }
    public bool Initialized { get; private set; }

    public void SetContext(RunnableNode? context)
    {
        Context = context;
        runner.Restore();
    }

    /// <summary>A component that can't be initialised is let go. The others are loaded, but the node never starts.</summary>
    public void Initialize()
    {
        if (Initialized)
            return;
        // What is added in this hook is initialised below, together with the rest. What they add in turn is initialised at once.
        Initialize(this, OnInitialized);
        Initialized = true;
        var components = new List<IInitializable>();
        GetComponents(components);
        foreach (var component in components)
        {
            if (_components.Contains((IComponent)component))
                Initialize((IComponent)component, component.Initialize);
        }
        Initialize(this, OnAfterInitialized);
    }

    /// <summary>
    /// Attaches a component or a child node. Where this node is further on, the component is initialised, loaded and started too, and
    /// unloaded again where the node unloads. One that can't be initialised is let go, and the caller hears why.
    /// </summary>
    public bool AddComponent(IComponent? business)
    {
        if (business == null)
            return false;
        if (LoadableHelper.IsUnloaded(this))
            throw new Exception($"AddComponent {business} to Runnable Node {this} that has been unloaded");
        var loadable = business as ILoadable;
        if (LoadableHelper.IsUnloaded(loadable))
            throw new Exception($"component {business} has been unloaded");

        _components.Add(business);
        business.SetContext(this);
        if (Initialized)
        {
            try { (business as IInitializable)?.Initialize(); }
            catch
            {
                Drop(business);
                throw;
            }
            // It may have been taken out again meanwhile.
            if (!_components.Contains(business))
                return false;
        }
        if (loader.LoadStatus == ELoadStatus.None)
            return true;

        if (!LoadableHelper.IsLoaded(loadable))
            LoadLate(loadable!);
        if (LoadableHelper.IsLoaded(loadable) && LoadableHelper.IsLoaded(this))
            RunnableHelper.Restore(business as IRunnable);
        else if (loader.LoadStatus == ELoadStatus.Unloading && _components.Remove(business))
            Unload(business).Join(loader.UnloadingAsync);
        return true;
    }

    /// <summary>Makes and attaches a component. Unless there may be many, a second one of exactly this type is refused.</summary>
    public T? AddComponent<T>(bool isMulti) where T : class, IComponent, new()
    {
        if (!isMulti)
        {
            for (var i = 0; i < _components.Count; i++)
            {
                if (_components[i].GetType() != typeof(T))
                    continue;
                Log.Error("Already Has Component{0}", typeof(T));
                return null;
            }
        }
        var component = Instantiation.New<T>();
        AddComponent(component);
        return component;
    }

    /// <summary>Stops and detaches a component. It stays loaded: unloading and destroying it is up to the caller.</summary>
    public bool RemoveComponent(IComponent component)
    {
        if (!_components.Remove(component))
        {
            Log.Error("Remove a component not belongs to the node");
            return false;
        }
        if (component is IRunnable { runner.Started: true } runnable)
            runnable.runner.Stop();
        component.SetContext(null);
        return true;
    }

    /// <summary>The first component that is a T. Neither the node itself nor its ancestors are looked at.</summary>
    public T? GetComponent<T>() where T : class
    {
        for (var i = 0; i < _components.Count; i++)
        {
            if (_components[i] is T found)
                return found;
        }
        return null;
    }

    /// <summary>Appends every component that is a T.</summary>
    public void GetComponents<T>(List<T> components) where T : class
    {
        for (var i = 0; i < _components.Count; i++)
        {
            if (_components[i] is T found)
                components.Add(found);
        }
    }

    /// <summary>The node itself or its first component that is a T; with bParent, the search goes on upwards.</summary>
    public T? FindComponent<T>(bool bParent) where T : class
    {
        for (var node = this; node != null; node = bParent ? node.Context : null)
        {
            if ((node as T ?? node.GetComponent<T>()) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>The node itself, its first component or the nearest above it that is a T. If there is none, an error names it.</summary>
    public T Require<T>() where T : class =>
        FindComponent<T>(true) ?? throw new InvalidOperationException($"There is no {typeof(T).Name} at {this} or above it.");

    /// <summary>This node if it is a T; with bParent, or else the nearest ancestor that is one.</summary>
    public T? FindParent<T>(bool bParent) where T : class
    {
        for (var node = this; node != null; node = bParent ? node.Context : null)
        {
            if (node is T found)
                return found;
        }
        return null;
    }

    /// <summary>
    /// Whether the node holds the component. With bParent the search goes on upwards, but ends at a node without components.
    /// </summary>
    public bool HasComponent(IComponent component, bool bParent)
    {
        for (var node = this; node != null && node._components.Count > 0; node = bParent ? node.Context : null)
        {
            if (component.Context == node)
                return true;
        }
        return false;
    }

    public void Reset()
    {
        foreach (var component in _components)
            (component as IReset)?.Reset();
    }

    /// <summary>Tells everything below that an unload begins. Each node tells its own components again when its turn comes.</summary>
    public void BeforeUnload()
    {
        foreach (var component in _components)
        {
            try { (component as IBeforeUnload)?.BeforeUnload(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        try { OnBeforeUnload(); }
        catch (Exception exception) { Log.Exception(exception); }
    }

    /// <summary>Unloads what is not yet unloaded, then lets go. It neither stops the node nor takes it from its parent.</summary>
    public virtual void Destroy()
    {
        loader.SkipUnload();
        if (LoadableHelper.IsUnloaded(this))
            DestroyOnce();
        else
            After(LoadableHelper.UnloadAsync(this), DestroyOnce);
    }

    protected virtual void OnDestroy() { }

    public virtual void OnAsyncLoad(IAsyncGroup group)
    {
        if (_faults != null)
            Loader.Fail(group, _faults);
        foreach (var component in _components)
        {
            if (component is ILoadable loadable && !LoadableHelper.IsLoaded(loadable))
                LoadableHelper.LoadAsync(loadable).Join(group);
        }
    }

    protected virtual void OnBeforeUnload() { }

    public virtual void OnAsyncUnload(IAsyncGroup group)
    {
        // Whoever asked for the unload may have done so in the middle of the node's end.
        RestoreComponents();
        BeforeUnload();
        UnloadComponents(group);
    }

    public virtual void OnLoaded() { }

    public virtual void OnUnloaded() { }

    public virtual void OnStart() => RestoreComponents();

    public virtual void OnEnd() => RestoreComponents();

    protected virtual void OnInitialized() { }

    protected virtual void OnAfterInitialized() { }

    /// <summary>Starts or stops each component as this node's state asks for.</summary>
    internal void RestoreComponents()
    {
        foreach (var component in _components)
            RunnableHelper.Restore(component as IRunnable);
    }

    /// <summary>Unloads the components, the last one first.</summary>
    private void UnloadComponents(IAsyncGroup? group)
    {
        while (_components.Count > 0)
            Unload(_components.RemoveAt(_components.Count - 1)).Join(group);
    }

    private static IAsync? Unload(IComponent component)
    {
        var loadable = component as ILoadable;
        loadable?.loader.SkipUnload();
        var unloading = loadable == null || LoadableHelper.IsUnloaded(loadable) ? null : LoadableHelper.UnloadAsync(loadable);
        if (unloading != null)
            unloading.State = component;
        After(unloading, () => Delete(component));
        return unloading;
    }

    private static void Delete(IComponent component)
    {
        try { Instantiation.Delete(component); }
        catch (Exception exception) { Log.Exception(exception); }
        component.SetContext(null);
    }

    /// <summary>Runs an action after an unload, even a failed one, since what the node holds must be released all the same.</summary>
    private static void After(IAsync? unloading, Action action)
    {
        if (unloading == null)
            action();
        else
            unloading.On(_ => action());
    }

    private void Initialize(IComponent component, Action hook)
    {
        try { hook(); }
        catch (Exception exception)
        {
            Log.Exception(new Exception($"{component} can't be initialised.", exception));
            _faults ??= new() { IsReported = true };
            _faults.AddException(exception);
            Drop(component);
        }
    }

    private void Drop(IComponent component)
    {
        if (_components.Remove(component))
            Unload(component);
    }

    private void LoadLate(ILoadable business)
    {
        var status = business.loader.LoadStatus;
        if (status is not (ELoadStatus.None or ELoadStatus.Loading))
            throw new Exception($"AddComponent Exception: component load status Error:{status}");
        var loading = LoadableHelper.LoadAsync(business);
        if (LoadableHelper.IsLoading(this))
            loading.Join(loader.LoadingAsync);
        else if (LoadableHelper.IsLoaded(this))
            loading.Then(_ => RunnableHelper.Restore(business as IRunnable));
    }

    private void DestroyOnce()
    {
        if (bDestroyed)
        {
            Log.Error("{0} DisposeRepeated!!", this);
            return;
        }
        bDestroyed = true;
        // Those of a node that was never loaded, or whose hook threw before it let them go.
        UnloadComponents(null);
        try { OnDestroy(); }
        catch (Exception exception) { Log.Exception(exception); }
    }
}
