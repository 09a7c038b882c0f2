/*
 * Stands in as the current asset catalog, so that a test decides when and how a load ends. A load
 * gets its handle at once. It succeeds there and then if its key was provided, and otherwise waits
 * in a list until the test answers it, or until its handle's CompleteNow finds the key among the
 * slow ones. Scenes wait for an answer in any case. Loads stay held until they are released, which
 * shows a test what was left over. Disposing puts the earlier catalog back.
 */
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests;

/// <summary>A catalog that answers when the test says so: late, out of order, or never.</summary>
public sealed class TestCatalog : IAssetCatalog, IDisposable
{
    private readonly IAssetCatalog _before = AssetCatalog.Current;
    /// <summary>
    /// In the order of loading. A released load stays in here, and lookups pass it over once its
    /// handle is no longer valid.
    /// </summary>
    private readonly List<(string Key, AssetHandle Handle, Action<EngineObject?> Answer)> _pending = [];
    private readonly Dictionary<string, Func<EngineObject>> _ready = [];

    public TestCatalog() => AssetCatalog.Current = this;

    /// <summary>The keys that were asked for, in order.</summary>
    public List<string> Loads { get; } = [];

    /// <summary>The loads that weren't released yet.</summary>
    public HashSet<AssetHandle> Held { get; } = [];

    /// <summary>
    /// A live view: keys that are provided later appear in it too, but slow ones don't.
    /// </summary>
    public IReadOnlyList<IReadOnlyCollection<string>> Locators => [_ready.Keys];

    /// <summary>The assets for loads that are completed at once, before the test has answered them.</summary>
    public Dictionary<string, Func<EngineObject>> Slow { get; } = [];

    /// <summary>Answers this key at once from now on.</summary>
    public void Provide(string key, Func<EngineObject> asset) => _ready[key] = asset;

    public void Provide(string key, EngineObject asset) => Provide(key, () => asset);

    public bool IsAwaited(string key) => _pending.Exists(load => load.Key == key && load.Handle.IsValid);

    /// <summary>Answers the oldest load of this key that is still waiting.</summary>
    public void Answer(string key, EngineObject? asset)
    {
        var index = _pending.FindIndex(load => load.Key == key && load.Handle.IsValid);
        Assert.True(index >= 0, $"nobody waits for {key}");
        var answer = _pending[index].Answer;
        // Taken out before the answer runs, since whoever gets the asset may load or answer more,
        // and the index would no longer fit.
        _pending.RemoveAt(index);
        answer(asset);
    }

    public AssetHandle<T> Load<T>(string key) where T : EngineObject
    {
        var handle = new AssetHandle<T> { CompleteNow = () => AnswerNow(key) };
        Loads.Add(key);
        Held.Add(handle);
        // An asset that isn't a T becomes null, here as in a later answer.
        if (_ready.TryGetValue(key, out var asset))
            handle.Succeed(asset() as T);
        else
            _pending.Add((key, handle, answer => handle.Succeed(answer as T)));
        return handle;
    }

    private void AnswerNow(string key)
    {
        // A key that isn't slow goes on waiting for the test.
        if (Slow.TryGetValue(key, out var asset))
            Answer(key, asset());
    }

    public AssetHandle<Scene> LoadScene(string key, int priority = 100)
    {
        var handle = new AssetHandle<Scene>();
        Loads.Add(key);
        Held.Add(handle);
        _pending.Add((key, handle, Answer));
        return handle;

        // The answer only says whether the scene exists: its content is ignored, and the scene is
        // added by its key.
        void Answer(EngineObject? answer)
        {
            if (answer == null)
                handle.Fail(new ContentException($"There is no scene {key}."));
            else
                handle.Succeed(Scenes.Add(key));
        }
    }

    public void Release(AssetHandle handle)
    {
        handle.MarkReleased();
        Held.Remove(handle);
    }

    /// <summary>
    /// The asset must be the result of a load that is still held, or else First throws.
    /// </summary>
    public void Release(EngineObject asset) => Release(Held.First(handle => handle.UntypedResult == asset));

    public AssetHandle<object> UnloadScene(Scene scene)
    {
        Scenes.Unload(scene);
        return Done<object>(scene);
    }

    public AssetHandle<object> UnloadScene(AssetHandle<Scene> scene)
    {
        // A scene that hasn't come or has failed leaves nothing to unload, but its handle is
        // released all the same.
        if (scene.Result != null)
            Scenes.Unload(scene.Result);
        Release(scene);
        return Done<object>(scene);
    }

    public AssetHandle<IReadOnlyList<string>> CheckForUpdates() => Done<IReadOnlyList<string>>([]);
    public AssetHandle<object> Update(IReadOnlyList<string> catalogs) => Done<object>(catalogs);
    public AssetHandle<object> LoadContentCatalog(string path) => Done<object>(path);
    public AssetHandle<long> GetDownloadSize(IReadOnlyCollection<string> keys) => Done(0L);
    public AssetHandle<object> Download(IReadOnlyCollection<string> keys) => Done<object>(keys);

    public void Dispose() => AssetCatalog.Current = _before;

    /// <summary>
    /// These handles are finished from the start and are never listed as loaded or held.
    /// </summary>
    private static AssetHandle<T> Done<T>(T result)
    {
        var handle = new AssetHandle<T>();
        handle.Succeed(result);
        return handle;
    }
}
