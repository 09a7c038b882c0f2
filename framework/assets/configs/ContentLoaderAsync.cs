using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Tells a loading screen how far something is, and how much it counts beside others.</summary>
public interface IProgressable
{
    float Progress { get; }
    float Weight { get; }
}

/// <summary>
/// Loads records and assets with everything that they need in turn, until nothing new turns up. Add what is wanted first, then
/// <see cref="StartLoad"/>. What can't be loaded is logged and counts as done.
/// </summary>
public class ContentLoaderAsync : Async, IAsyncChecker, IProgressable
{
    /// <summary>How much of the bar can fill in a second, so that it is seen to move.</summary>
    private const float ProgressPerSecond = 2;

    private readonly ConfigsManager configs;
    private readonly ResourcesCenter _ResMgr;
    private readonly HashSet<string> _loadingSet = [];
    private readonly List<ILoadingItem> _loading = [];
    private readonly HashSet<int> _configSet = [];

    /// <summary>The assets that have arrived and are not released yet.</summary>
    private readonly List<EngineObject?> _assets = [];
    private readonly Stack<IIdentityData> _laterInitializeStack = [];
    private readonly List<AssetReference> _lstAppending = new(128);
    private List<ScriptableAsset> _lstNested = new(32);
    private List<ScriptableAsset> _lstNestedSwap = new(32);
    private int _cursor;
    private int _loaded;
    private int _unloads;
    private bool _started;

    public ContentLoaderAsync(ConfigsManager configs, ResourcesCenter resources, bool autoStart, params AssetReference[] references)
    {
        this.configs = configs;
        _ResMgr = resources;
        foreach (var reference in references)
            AddAssetReference(reference);
        if (autoStart)
            StartLoad();
    }

    public virtual float Progress { get; private set; }
    public virtual float Weight => 1;

    private bool NothingPending => _loaded == _loading.Count && _lstAppending.Count == 0 && _lstNested.Count == 0;

    public void AddConfig(int id)
    {
        if (ConfigsManager.Instance.Read<IIdentityData>(id) is { } record)
            Share(record);
        else if (IDAssetManager.Instance.TryGet(id, out var guid) && _loadingSet.Add(guid!))
            TryAdd<ConfigAsset>(guid);
    }

    public void AddConfig(IIdentityData record)
    {
        ConfigsManager.Instance.Update(record, true);
        Guard(record, () => (record as IAssetCollector)?.CollectAssets(_lstAppending));
    }

    /// <summary>Takes an asset once, however often it is named.</summary>
    public void AddAssetReference(AssetReference? reference)
    {
        if (reference.IsNull() || !_loadingSet.Add(reference.AssetGuid()))
            return;
        switch (reference)
        {
            case SceneAssetReference:
                break;
            case IConfigAssetReference config when ConfigsManager.Instance.Read<IIdentityData>(config.GetKey()) is { } record:
                Share(record);
                break;
            case IConfigAssetReference:
                TryAdd<ConfigAsset>(reference.AssetGuid());
                break;
            case AppearanceAssetReference:
                TryAdd<AppearanceAsset>(reference.AssetGuid());
                break;
            case { AssetType: { } type }:
                _loading.Add((ILoadingItem)Activator.CreateInstance(typeof(LoadingItem<>).MakeGenericType(type), reference.AssetGuid())!);
                break;
            default:
                Log.Error("UnKnow Asset Reference {0}", reference);
                break;
        }
    }

    public void TryAdd<T>(string? guid) where T : EngineObject
    {
        if (!string.IsNullOrEmpty(guid))
            _loading.Add(new LoadingItem<T>(guid));
    }

    public void TryAdd<T>(AssetReference<T>? reference) where T : EngineObject => TryAdd<T>(reference.AssetGuid());

    public void StartLoad()
    {
        Progress = 0;
        _started = true;
        if (IsCompleted)
        {
            IsCompleted = false;
            Exception = null;
            AsyncMonitor.Regest(this);
        }
        if (_loading.Count == 0 && NothingPending)
            Finish();
    }

    public virtual void UpdateAsync()
    {
        for (var end = _loading.Count; _cursor < end; _cursor++)
            Load(_loading[_cursor]);

        (_lstNested, _lstNestedSwap) = (_lstNestedSwap, _lstNested);
        foreach (var nested in _lstNestedSwap)
        {
            if (nested is IConfigAsset config)
                Guard(nested, () => Take(config, nested.InstanceId));
        }
        _lstNestedSwap.Clear();

        for (var i = 0; i < _lstAppending.Count; i++)
        {
            var reference = _lstAppending[i];
            Guard(reference, () => AddAssetReference(reference));
        }
        _lstAppending.Clear();

        if (_loading.Count > 0 && Progress < (float)_loaded / _loading.Count)
            Progress += ProgressPerSecond * DriverHelper.delta;
        if (NothingPending && (_loading.Count > 0 ? Progress >= 1 : _started))
            Finish();
    }

    /// <summary>
    /// Lets the records go that this loader relies on, and gives up what it has not loaded yet. The assets lie ready in the node's front
    /// end for the next loader.
    /// </summary>
    public void UnloadConfigs()
    {
        foreach (var key in _configSet)
            configs.LetGo(key);
        foreach (var asset in _assets)
            _ResMgr.RecycleRes(asset);
        _assets.Clear();
        _configSet.Clear();
        _loading.Clear();
        _loadingSet.Clear();
        _lstAppending.Clear();
        _lstNested.Clear();
        _laterInitializeStack.Clear();
        _cursor = _loaded = 0;
        _unloads++;
        if (IsCompleted)
            return;
        Exception = new AsyncCanelException();
        Completed();
    }

    /// <summary>Runs a step and logs its exception, so that a broken asset doesn't hold up the others.</summary>
    private static void Guard(object thing, Action take)
    {
        try { take(); }
        catch (Exception exception) { Log.Exception(new Exception($"Broken content: {Describe(thing)}", exception)); }
    }

    private static string Describe(object thing) => thing is IIdentityData record ? $"record {record.Key}, {record}" : thing.ToString()!;

    private void Load(ILoadingItem item)
    {
        var unloads = _unloads;
        item.Load(_ResMgr, (asset, path) =>
        {
            // What arrives after an unload is not wanted any more.
            var isWanted = unloads == _unloads;
            if (asset is GameObject || !isWanted)
                _ResMgr.RecycleRes(asset);
            else
                _assets.Add(asset);
            if (isWanted)
                Guard(item, () => OnItem(asset, path));
        });
    }

    private void Finish()
    {
        Completed();
        Log.Info("Content Loader Finished!!!!! Total = {0}", _loaded);
        while (_laterInitializeStack.TryPop(out var record))
            Store(record);
    }

    private void OnItem(EngineObject? asset, string path)
    {
        _loaded++;
        switch (asset)
        {
            case IConfigAsset config:
                Take(config, IDAssetManager.Instance[path]);
                break;
            case IIdentityData record:
                record.SetKey(IDAssetManager.Instance[path]);
                Store(record);
                break;
        }
    }

    private void Take(IConfigAsset asset, int id)
    {
        var record = asset.Data;
        if (record.Key == 0)
            record.SetKey(id);
        // One that is never handed back stays for all loaders. Each of them would bring another one.
        if (asset is IReservedAsset && !configs.Have(record.Key))
            configs.Update(record, false);
        if (record is ILaterInitializable)
            _laterInitializeStack.Push(record);
        else
            Store(record);
        Follow(record);
    }

    private void Follow(IIdentityData record) => Guard(record, () =>
    {
        (record as IAssetCollector)?.CollectAssets(_lstAppending);
        (record as INestedAssetCollector)?.CollectNestedAsset(_lstNested);
    });

    /// <summary>Counts this loader for a record that another one has brought.</summary>
    private void Share(IIdentityData record)
    {
        Hold(record.Key);
        Follow(record);
    }

    private void Store(IIdentityData record)
    {
        configs.Bring(record);
        Hold(record.Key);
    }

    private void Hold(int key)
    {
        if (!_configSet.Contains(key) && configs.Hold(key))
            _configSet.Add(key);
    }
}

public interface ILoadingItem
{
    /// <summary>Asks for the asset. The callback gets it, or null where it can't be had, with its path.</summary>
    void Load(IResMgr resources, Action<EngineObject?, string> callback);
}

public enum ItemStatus { WaitLoading, Loading, Analyzed }

/// <summary>One asset to load.</summary>
public class LoadingItem<T>(string path) : ILoadingItem where T : EngineObject
{
    public string Path { get; } = path;
    public T? Asset { get; private set; }
    public ItemStatus Status { get; private set; }

    public void Load(IResMgr resources, Action<EngineObject?, string> callback)
    {
        Status = ItemStatus.Loading;
        resources.GetResAsync<T>(Path).On(request =>
        {
            if (request.Exception == null)
                Asset = ((ResAsync<T>)request).GetResult();
            else if (request.Exception is not AsyncCanelException)
                Log.Error("{0} failed: {1}", this, request.Exception);
            Status = ItemStatus.Analyzed;
            callback(Asset, Path);
        });
    }

    public override string ToString() => $"Load {typeof(T)} {Path}";
}
