namespace Framework.Base;

public enum ELoadStatus
{
    None,
    Loading,
    Loaded,
    Unloading,
    Unloaded,
}

/// <summary>
/// Keeps the load state of one object and carries it through loading and unloading. A load that fails in part still ends as loaded;
/// the causes are logged here and stand in the handle, so that nobody who waits for it goes on.
/// </summary>
public class Loader(ILoadable contex)
{
    private readonly ILoadable _loadable = contex;

    /// <summary>The running load, if any.</summary>
    public AsyncGroup? LoadingAsync { get; private set; }

    /// <summary>The unload that is running, or that waits for the load to end.</summary>
    internal AsyncGroup? UnloadingAsync { get; private set; }

    public ELoadStatus LoadStatus { get; private set; }

    /// <summary>Whether the owner unloads, or has been unloaded.</summary>
    public bool IsLeaving => LoadStatus is ELoadStatus.Unloading or ELoadStatus.Unloaded;

    /// <summary>Returns what there is to wait for: null where the load finished at once or was refused.</summary>
    public IAsync? LoadAsync()
    {
        switch (LoadStatus)
        {
            case ELoadStatus.Loading:
                return LoadingAsync;
            case ELoadStatus.Loaded:
                Log.Error("It have been loaded but to be loaded again!!!!!!!");
                return null;
            case ELoadStatus.Unloading:
                Log.Error("Connot LoadAsync On State {0}", LoadStatus);
                return null;
        }
        // The group is known before the hook runs: what is added to the owner meanwhile joins it.
        var group = LoadingAsync = new() { State = this };
        group.On(FinishLoad);
        LoadStatus = ELoadStatus.Loading;
        Run(_loadable.OnAsyncLoad, group);
        return Close(group);
    }

    /// <summary>Returns what there is to wait for: null where the unload finished at once or was refused.</summary>
    public IAsync? UnloadAsync()
    {
        if (LoadStatus == ELoadStatus.Unloaded)
        {
            Log.Error("It have been unloaded but to be unloaded again!!!!!!!");
            return null;
        }
        if (LoadStatus is ELoadStatus.None or ELoadStatus.Unloading)
            Log.Fatal("Can't UnloadAsync On State {0}", LoadStatus);
        if (UnloadingAsync != null)
            return UnloadingAsync;

        var group = UnloadingAsync = new() { State = this };
        group.On(FinishUnload);
        if (LoadStatus == ELoadStatus.Loading)
        {
            LoadingAsync!.On(_ =>
            {
                Unload(group);
                group.End();
            });
            return group;
        }
        Unload(group);
        return Close(group);
    }

    public override string ToString() => $"The loader of {_loadable}";

    /// <summary>Marks an owner that was never loaded as unloaded.</summary>
    internal void SkipUnload()
    {
        if (LoadStatus == ELoadStatus.None)
            LoadStatus = ELoadStatus.Unloaded;
    }

    /// <summary>Makes a group fail with this cause.</summary>
    internal static void Fail(IAsyncGroup group, Exception cause) => group.AddAsync(new Failure { Exception = cause });

    private static void Run(Action<IAsyncGroup> hook, AsyncGroup group)
    {
        try { hook(group); }
        catch (Exception exception) { Fail(group, exception); }
    }

    private static AsyncGroup? Close(AsyncGroup group)
    {
        if (group.Empty)
        {
            group.Destroy();
            return null;
        }
        group.End();
        return group;
    }

    private void Unload(AsyncGroup group)
    {
        LoadStatus = ELoadStatus.Unloading;
        Run(_loadable.OnAsyncUnload, group);
    }

    private void FinishLoad(IAsync group)
    {
        LoadingAsync = null;
        LoadStatus = ELoadStatus.Loaded;
        if (group.Exception != null)
            AsyncGroupException.Report(group.Exception, $"{_loadable} failed to load.");
        _loadable.OnLoaded();
    }

    private void FinishUnload(IAsync group)
    {
        UnloadingAsync = null;
        LoadStatus = ELoadStatus.Unloaded;
        if (group.Exception != null)
            AsyncGroupException.Report(group.Exception, $"{_loadable} failed to unload.");
        _loadable.OnUnloaded();
    }

    /// <summary>An operation that fails in the next frame, when everybody who waits for the owner has joined.</summary>
    private sealed class Failure : Async, IAsyncChecker
    {
        public void UpdateAsync() => Completed();
    }
}

/// <summary>Asks for loads and load states. What is null or can't be loaded counts as loaded.</summary>
public static class LoadableHelper
{
    public static bool IsLoadstatus(ILoadable? loadable, IReadOnlyList<ELoadStatus> status) =>
        loadable != null && status.Contains(loadable.loader.LoadStatus);

    public static bool IsLoaded(ILoadable? loadable) => loadable == null || loadable.loader.LoadStatus == ELoadStatus.Loaded;

    public static bool IsLoading(ILoadable? loadable) => loadable?.loader.LoadStatus == ELoadStatus.Loading;

    public static bool IsUnloaded(ILoadable? loadable) => loadable?.loader.LoadStatus == ELoadStatus.Unloaded;

    public static IAsync? LoadAsync(ILoadable loadable) => loadable.loader.LoadAsync();

    public static IAsync? UnloadAsync(ILoadable loadable) => loadable.loader.UnloadAsync();
}
