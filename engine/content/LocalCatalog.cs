using System.Collections.Concurrent;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// The packed content on this machine. Files are read and prepared beside the frames; assets are made, and requests finished, on the
/// main thread between frames. An asset lives as long as somebody holds a load of it.
/// </summary>
public sealed class LocalCatalog : IAssetCatalog, IAssetResolver
{
    private readonly Dictionary<string, LocalAsset> _assets = new(StringComparer.Ordinal);
    private readonly Dictionary<AssetHandle, LocalAsset> _loads = [];

    private readonly Dictionary<Scene, AssetHandle> _scenes = [];

    /// <summary>The keys of each content catalog, by its file.</summary>
    private readonly Dictionary<string, IReadOnlyCollection<string>> _locators = [];

    private readonly PriorityQueue<Action, (int, int)> _reads = new();
    private int _readCount;

    /// <summary>The reads that haven't ended yet, waiting ones included.</summary>
    private int _openReads;

    /// <summary>Reads the list of the content from its folder. What it lists can be asked for at once.</summary>
    public LocalCatalog(string file) => Add(ContentCatalog.Read(file), file);

    /// <summary>
    /// What files have become, by their hashes. Catalogs that are opened one after the other, as in tests, prepare each file only once if
    /// they share it.
    /// </summary>
    public ConcurrentDictionary<string, object>? Prepared { get; init; }

    /// <summary>Whether files are still being read. Tests, whose frames take no time, wait for that.</summary>
    public bool IsReading => Volatile.Read(ref _openReads) > 0;

    public IReadOnlyList<IReadOnlyCollection<string>> Locators => [.. _locators.Values];

    /// <summary>The loaded assets by the instance ids of their objects.</summary>
    internal Dictionary<int, LocalAsset> Made { get; } = [];

    public AssetHandle<T> Load<T>(string key) where T : EngineObject
    {
        if (Find(key) is not { } asset)
            return Refused<T>(key);
        var handle = new AssetHandle<T> { CompleteNow = asset.LoadNow };
        Hold(handle, asset, 0);
        asset.WhenDone(() =>
        {
            if (asset.Failure != null)
                handle.Fail(asset.Failure);
            else
                handle.Succeed(asset.Object as T);
        });
        return handle;
    }

    public AssetHandle<Scene> LoadScene(string key, int priority = 100)
    {
        if (Find(key) is not { } asset)
            return Refused<Scene>(key);
        var handle = new AssetHandle<Scene> { CompleteNow = asset.LoadNow };
        Hold(handle, asset, priority);
        asset.WhenDone(() =>
        {
            // Released meanwhile, it must not enter the world.
            if (!handle.IsValid)
                return;
            if (asset.Failure != null || asset.Object is not SceneRoots roots)
            {
                handle.Fail(asset.Failure ?? new ContentException($"{key} is no scene."));
                return;
            }
            // Each load has objects of its own; the asset keeps the originals.
            GameObject copy;
            try { copy = Copying.CopyOutside(roots.Holder); }
            catch (Exception exception)
            {
                ConsoleLog.Exception(exception);
                handle.Fail(exception);
                return;
            }
            var scene = Scenes.Add(asset.Entry.Address);
            _scenes.Add(scene, handle);
            scene.TakeChildren(copy.Transform);
            handle.Succeed(scene);
            // An object that came to life in the scene may already have given it back.
            if (!handle.IsValid && _scenes.Remove(scene))
                Scenes.Unload(scene);
        });
        return handle;
    }

    public void Release(AssetHandle handle)
    {
        if (!handle.IsValid)
            return;
        handle.MarkReleased();
        if (handle.UntypedResult is Scene scene && _scenes.Remove(scene))
            Scenes.Unload(scene);
        if (!_loads.Remove(handle, out var asset))
            return;
        asset.Handles.Remove(handle);
        GiveBack(asset);
    }

    public void Release(EngineObject asset)
    {
        if (Made.GetValueOrDefault(asset.InstanceId) is { Loads: > 0 } loaded)
            GiveBack(loaded);
        else
            ConsoleLog.Error($"{asset} is given back, but nobody has loaded it.");
    }

    public AssetHandle<object> UnloadScene(Scene scene)
    {
        if (_scenes.TryGetValue(scene, out var handle))
            Release(handle);
        return Done<object>(scene);
    }

    public AssetHandle<object> UnloadScene(AssetHandle<Scene> scene)
    {
        Release(scene);
        return Done<object>(scene);
    }

    /// <summary>Reports no updates: this content ships with the program.</summary>
    public AssetHandle<IReadOnlyList<string>> CheckForUpdates() => Done<IReadOnlyList<string>>([]);

    public AssetHandle<object> Update(IReadOnlyList<string> catalogs) => Done<object>(catalogs);

    public AssetHandle<object> LoadContentCatalog(string path)
    {
        var read = Task.Run(() => ContentCatalog.Read(path));
        return Answer<object>(read, handle =>
        {
            try
            {
                var catalog = read.GetAwaiter().GetResult();
                Add(catalog, path);
                handle.Succeed(catalog);
            }
            catch (ContentException exception)
            {
                ConsoleLog.Error(exception.Message);
                handle.Fail(exception);
            }
        });
    }

    public AssetHandle<long> GetDownloadSize(IReadOnlyCollection<string> keys) => Done(0L);

    public AssetHandle<object> Download(IReadOnlyCollection<string> keys) => Done<object>(keys);

    string IAssetResolver.FindGuid(AuthoredValue reference)
    {
        var key = reference.AsText();
        return key.Length == 0 ? "" : Find(key)?.Entry.Guid ?? throw reference.Error($"there is no asset {key}");
    }

    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type)
    {
        var key = reference.AsText();
        if (key.Length == 0)
            return null;
        return RecordReader.Fit(Find(key)?.Object ?? throw reference.Error($"there is no asset {key}"), type, reference);
    }

    private static AssetHandle<T> Refused<T>(string key) =>
        Answer<T>(Task.CompletedTask, handle => handle.Fail(new ContentException($"There is no asset {key}.")));

    private static AssetHandle<T> Done<T>(T result) => Answer<T>(Task.CompletedTask, handle => handle.Succeed(result));

    /// <summary>A request that is finished in the frame after some work has ended, or by whoever can't wait for that.</summary>
    private static AssetHandle<T> Answer<T>(Task work, Action<AssetHandle<T>> finish)
    {
        AssetHandle<T>? handle = null;
        handle = new() { CompleteNow = Finish };
        work.ContinueWith(_ => FrameLoop.Post(Finish), TaskContinuationOptions.ExecuteSynchronously);
        return handle;

        void Finish()
        {
            if (!handle!.IsDone)
                finish(handle);
        }
    }

    private void Hold(AssetHandle handle, LocalAsset asset, int priority)
    {
        _loads.Add(handle, asset);
        asset.Handles.Add(handle);
        asset.Loads++;
        asset.Hold(priority);
    }

    /// <summary>
    /// Releases one load by its asset. Which handle that was isn't known, so all handles stay valid until the last load goes.
    /// </summary>
    private void GiveBack(LocalAsset asset)
    {
        if (--asset.Loads == 0)
        {
            foreach (var handle in asset.Handles)
            {
                handle.MarkReleased();
                _loads.Remove(handle);
            }
            asset.Handles.Clear();
        }
        asset.LetGo();
    }

    internal LocalAsset? Find(string key) => _assets.GetValueOrDefault(key);

    /// <summary>Adds the entries of a content catalog. Assets that are known already stay as they are, since they may be in use.</summary>
    private void Add(ContentCatalog catalog, string file)
    {
        file = Path.GetFullPath(file);
        var folder = Path.GetDirectoryName(file)!;
        var keys = new List<string>(catalog.Entries.Length * 2);
        foreach (var entry in catalog.Entries)
        {
            keys.Add(entry.Address);
            keys.Add(entry.Guid);
            var known = Find(entry.Guid) ?? Find(entry.Address);
            if (known == null)
                _assets[entry.Guid] = _assets[entry.Address] = new(this, entry, folder);
            else if (known.Entry.Guid != entry.Guid || known.Entry.Address != entry.Address)
                ConsoleLog.Error(
                    $"{file}: {entry.Address} ({entry.Guid}) is left out: it can't be told from "
                    + $"{known.Entry.Address} ({known.Entry.Guid}).");
        }
        _locators[file] = keys;
    }

    /// <summary>Runs a read on some other thread, in turn; those with a higher priority overtake the waiting ones.</summary>
    internal void Queue(Action read, int priority)
    {
        Interlocked.Increment(ref _openReads);
        lock (_reads)
            _reads.Enqueue(read, (-priority, _readCount++));
        Task.Run(() =>
        {
            Action next;
            lock (_reads)
                next = _reads.Dequeue();
            try { next(); }
            finally { Interlocked.Decrement(ref _openReads); }
        });
    }
}
