namespace Framework.Base;

/// <summary>Anything that a node can hold.</summary>
public interface IComponent
{
    RunnableNode? Context { get; }
    void SetContext(RunnableNode? context);
}

/// <summary>Loads and unloads through its loader, which alone calls these hooks. Work that takes time joins the group.</summary>
public interface ILoadable
{
    Loader loader { get; }
    void OnAsyncLoad(IAsyncGroup group);
    void OnAsyncUnload(IAsyncGroup group);
    void OnLoaded();
    void OnUnloaded();
}

/// <summary>Starts and stops through its runner, which alone calls these hooks.</summary>
public interface IRunnable
{
    Runner runner { get; }
    void OnStart();
    void OnEnd();
}

public interface IInitializable
{
    void Initialize();
}

public interface IDestroyable
{
    void Destroy();
}

public interface IReset
{
    void Reset();
}

public interface IBeforeUnload
{
    void BeforeUnload();
}

/// <summary>The root of a tree: it starts without a parent.</summary>
public interface IRootNode;
