using System.Security.Cryptography;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// The packed content on this machine. Files are read and prepared beside the frames; assets are made, and requests finished, on the
/// main thread between frames. An asset lives as long as somebody holds a load of it.
/// </summary>
public sealed class LocalCatalog : IAssetCatalog, IAssetResolver
{
    private readonly Dictionary<string, Asset> _assets = new(StringComparer.Ordinal);
    private readonly Dictionary<AssetHandle, Asset> _loads = [];

    /// <summary>The loaded assets by the instance ids of their objects.</summary>
    private readonly Dictionary<int, Asset> _made = [];
    private readonly Dictionary<Scene, AssetHandle> _scenes = [];

    /// <summary>The keys of each content catalog, by its file.</summary>
    private readonly Dictionary<string, IReadOnlyCollection<string>> _locators = [];

    private readonly PriorityQueue<Action, (int, int)> _reads = new();
    private int _readCount;

    /// <summary>Reads the list of the content from its folder. What it lists can be asked for at once.</summary>
    public LocalCatalog(string file) => Add(ContentCatalog.Read(file), file);

    public IReadOnlyList<IReadOnlyCollection<string>> Locators => [.. _locators.Values];

    public AssetHandle<T> Load<T>(string key) where T : EngineObject
    {
        if (Find(key) is not { } asset)
            return Refused<T>(key);
        var handle = new AssetHandle<T> { Hurry = asset.Hurry };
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
        var handle = new AssetHandle<Scene> { Hurry = asset.Hurry };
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
            // It may have been given back by what came to life in it.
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
        if (_made.GetValueOrDefault(asset.InstanceId) is { Loads: > 0 } loaded)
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
        handle = new() { Hurry = Finish };
        work.ContinueWith(_ => FrameLoop.Post(Finish), TaskContinuationOptions.ExecuteSynchronously);
        return handle;

        void Finish()
        {
            if (!handle!.IsDone)
                finish(handle);
        }
    }

    private void Hold(AssetHandle handle, Asset asset, int priority)
    {
        _loads.Add(handle, asset);
        asset.Handles.Add(handle);
        asset.Loads++;
        asset.Hold(priority);
    }

    /// <summary>
    /// Releases one load by its asset. Which handle that was isn't known, so all handles stay valid until the last load goes.
    /// </summary>
    private void GiveBack(Asset asset)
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

    private Asset? Find(string key) => _assets.GetValueOrDefault(key);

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
                ConsoleLog.Error($"{file}: {entry.Address} ({entry.Guid}) is left out: it can't be told from {known.Entry.Address} ({known.Entry.Guid}).");
        }
        _locators[file] = keys;
    }

    /// <summary>Runs a read on some other thread, in turn; those with a higher priority overtake the waiting ones.</summary>
    private void Queue(Action read, int priority)
    {
        lock (_reads)
            _reads.Enqueue(read, (-priority, _readCount++));
        Task.Run(() =>
        {
            Action next;
            lock (_reads)
                next = _reads.Dequeue();
            next();
        });
    }

    /// <summary>One asset of the list, loaded or not.</summary>
    private sealed class Asset(LocalCatalog catalog, ContentEntry entry, string folder)
    {
        private readonly Queue<Action> _waiting = [];
        private readonly List<Asset> _needs = [];
        private TaskCompletionSource<object>? _prepared;
        private AssetKind? _kind;
        private int _holds;

        /// <summary>Set while the asset loads its dependencies. A dependency that needs this asset then closes a cycle.</summary>
        private bool _isHolding;
        private Asset? _circle;

        /// <summary>Changes with each loading, so that the result of an outdated read is recognised.</summary>
        private int _life;

        private bool _isDone;

        public ContentEntry Entry { get; } = entry;
        public List<AssetHandle> Handles { get; } = [];

        /// <summary>How many loads have not been released yet.</summary>
        public int Loads { get; set; }

        public EngineObject? Object { get; private set; }
        public Exception? Failure { get; private set; }

        public void Hold(int priority)
        {
            if (_holds++ > 0)
                return;
            _life++;
            _kind = AssetKind.Find(Entry.Kind);
            _isHolding = true;
            foreach (var guid in Entry.Needs)
            {
                if (catalog.Find(guid) is not { } need)
                    continue;
                if (need._isHolding)
                {
                    _circle = need;
                    continue;
                }
                _needs.Add(need);
                need.Hold(priority);
            }
            _isHolding = false;
            var (prepared, life) = (_prepared = new(), _life);
            catalog.Queue(() =>
            {
                try { prepared.SetResult(Prepare()); }
                catch (Exception exception) { prepared.SetException(exception); }
                FrameLoop.Post(() => FinishOnceReady(life));
            }, priority);
        }

        public void LetGo()
        {
            if (--_holds > 0)
                return;
            if (Object != null)
            {
                catalog._made.Remove(Object.InstanceId);
                _kind!.Destroy(Object);
            }
            (Object, Failure, _prepared, _circle, _isDone) = (null, null, null, null, false);
            _waiting.Clear();
            foreach (var need in _needs)
                need.LetGo();
            _needs.Clear();
        }

        public void WhenDone(Action action)
        {
            if (_isDone)
                action();
            else
                _waiting.Enqueue(action);
        }

        /// <summary>Loads whatever is still missing at once, on the main thread.</summary>
        public void Hurry()
        {
            // Whoever hears of a need may give it back, wait for others or finish this very asset.
            while (!_isDone && _needs.Find(need => !need._isDone) is { } missing)
                missing.Hurry();
            if (_isDone)
                TellWaiting();
            else if (_prepared != null)
            {
                ((IAsyncResult)_prepared.Task).AsyncWaitHandle.WaitOne();
                Finish();
            }
        }

        private object Prepare()
        {
            if (_kind == null)
                throw new ContentException($"{Entry.Address}: there is no kind of asset for {Entry.Kind} files.");
            var bytes = File.ReadAllBytes(Path.Combine(folder, Entry.File));
            if (Convert.ToHexStringLower(SHA256.HashData(bytes)) != Entry.Hash)
                throw new ContentException($"{Entry.File} ({Entry.Address}) is damaged.");
            return _kind.Prepare(bytes, Entry.Address + Entry.Kind);
        }

        private void FinishOnceReady(int life)
        {
            if (_isDone || life != _life || _prepared == null)
                return;
            var missing = _needs.Find(need => !need._isDone);
            if (missing != null)
                missing.WhenDone(() => FinishOnceReady(life));
            else
                Finish();
        }

        private void Finish()
        {
            try
            {
                if (_circle != null)
                    throw new ContentException($"{Entry.Address} needs {_circle.Entry.Address}, which needs it in turn.");
                if (_needs.Find(need => need.Failure != null) is { } broken)
                    throw new ContentException($"{Entry.Address} needs {broken.Entry.Address}, which failed: {broken.Failure!.Message}", broken.Failure);
                Object = _kind!.Create(_prepared!.Task.GetAwaiter().GetResult(), catalog);
                if (Object.Name.Length == 0)
                    Object.Name = Entry.Address;
                catalog._made.Add(Object.InstanceId, this);
            }
            catch (Exception exception)
            {
                Failure = exception;
                var problem = exception is ContentException or IOException ? exception.Message : exception.ToString();
                ConsoleLog.Error($"The asset {Entry.Address} can't be loaded: {problem}");
            }
            _isDone = true;
            TellWaiting();
        }

        /// <summary>Calls back everybody who waits. One of them may release the asset and load it again.</summary>
        private void TellWaiting()
        {
            while (_isDone && _waiting.TryDequeue(out var action))
                action();
        }
    }
}
