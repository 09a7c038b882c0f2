using System.Security.Cryptography;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Content;

/// <summary>One asset of a <see cref="LocalCatalog"/>, loaded or not.</summary>
internal sealed class LocalAsset(LocalCatalog catalog, ContentEntry entry, string folder)
{
    private readonly Queue<Action> _waiting = [];
    private readonly List<LocalAsset> _needs = [];
    private TaskCompletionSource<object>? _prepared;
    private AssetKind? _kind;
    private int _holds;

    /// <summary>Set while the asset loads its dependencies. A dependency that needs this asset then closes a cycle.</summary>
    private bool _isHolding;
    private LocalAsset? _circle;

    /// <summary>Changes with each loading, so that the result of an outdated read is recognised.</summary>
    private int _life;

    private bool _isDone;

    public ContentEntry Entry { get; } = entry;

    /// <summary>The key under which catalogs keep what the file has become.</summary>
    public string PreparedKey => $"{Entry.Hash} {Entry.Address}";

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
        var prepared = _prepared = new();
        var life = _life;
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
            catalog.Made.Remove(Object.InstanceId);
            _kind!.Destroy(Object);
        }
        Object = null;
        Failure = null;
        _prepared = null;
        _circle = null;
        _isDone = false;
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
    public void LoadNow()
    {
        // Whoever hears of a need may give it back, wait for others or finish this very asset.
        while (!_isDone && _needs.Find(need => !need._isDone) is { } missing)
            missing.LoadNow();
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
        return _kind.CanShare && catalog.Prepared is { } prepared
            ? prepared.GetOrAdd(PreparedKey, _ => Read(_kind))
            : Read(_kind);
    }

    private object Read(AssetKind kind)
    {
        var bytes = File.ReadAllBytes(Path.Combine(folder, Entry.File));
        if (Convert.ToHexStringLower(SHA256.HashData(bytes)) != Entry.Hash)
            throw new ContentException($"{Entry.File} ({Entry.Address}) is damaged.");
        return kind.Prepare(bytes, Entry.Address + Entry.Kind);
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
                throw new ContentException($"{Entry.Address} needs {broken.Entry.Address}, which failed: {broken.Failure!.Message}",
                    broken.Failure);
            Object = _kind!.Create(_prepared!.Task.GetAwaiter().GetResult(), catalog);
            if (Object.Name.Length == 0)
                Object.Name = Entry.Address;
            catalog.Made.Add(Object.InstanceId, this);
        }
        catch (Exception exception)
        {
            Failure = exception;
            var problem = exception is ContentException or IOException ? exception.Message : exception.ToString();
            ConsoleLog.Error($"The asset {Entry.Address} can't be loaded: {problem}");
        }
        _isDone = true;
        // The asset has taken over what it needs of it.
        _prepared = null;
        TellWaiting();
    }

    /// <summary>Calls back everybody who waits. One of them may release the asset and load it again.</summary>
    private void TellWaiting()
    {
        while (_isDone && _waiting.TryDequeue(out var action))
            action();
    }
}
