using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

public class ConfigsManagerWrapper : ConfigurableComponentWrapper
{
    /// <summary>Whether every config asset is loaded together with the node, not piece by piece.</summary>
    public bool CacheAll;

    public override IConfigurableComponent Create() => new ConfigsManager { CacheAll = CacheAll };
}

/// <summary>The records of all config assets that are loaded, by their numbers.</summary>
public class ConfigsManager : DataManager<int, IIdentityData>, IDestroyable, IConfigurableComponent
{
    /// <summary>The last number of a nested record. They count up from where no other numbers are.</summary>
    private static int _lastNested = int.MinValue;

    /// <summary>How many loaders rely on each record that one of them brought.</summary>
    private readonly Dictionary<int, int> _loaders = [];

    /// <summary>Records that were removed but still exist until the end of the next frame.</summary>
    private readonly HashSet<IIdentityData> _leaving = [];

    private List<ScriptableAsset>? _objects;
    private List<IIdentityData>? _later;

    public ConfigsManager() => Instance = this;

    /// <summary>The store that was made last.</summary>
    public static ConfigsManager Instance { get; private set; } = null!;

    public bool CacheAll { get; set; }

    /// <summary>The record of this number; null for 0 and for a record that isn't loaded.</summary>
    public T? Read<T>(int id) where T : class
    {
        if (id == 0 || this[id] is not { } record)
            return null;
        return record as T ?? throw new Exception($"{id} isn't a {typeof(T)}");
    }

    public T? Read<T>(string key) where T : class
    {
        if (IDAssetManager.Instance.TryGet(key, out int id))
            return (T?)this[id];
        Log.Error("Can not find {0} by id = {1}", typeof(T).Name, id);
        return null;
    }

    /// <summary>Stores a record and initialises it. One that is broken is named, and keeps none of those behind it out.</summary>
    public override void Update(IIdentityData data, bool notify)
    {
        base.Update(data, notify);
        // The next scene may bring the very record that the last one has just let go.
        if (_leaving.Remove(data))
            return;
        try { (data as IInitializable)?.Initialize(); }
        catch (Exception exception) { Log.Exception(new Exception($"The record {data.Key} ({data}) can't be initialised.", exception)); }
    }

    /// <summary>Stores a record that is authored inside another one, under a number that nobody else has.</summary>
    public void AddNested(IIdentityData record)
    {
        if (record.Key != 0 && Have(record.Key))
            return;
        do
            _lastNested++;
        while (Have(_lastNested));
        record.SetKey(_lastNested);
        Update(record, true);
    }

    /// <summary>Removes a nested record, because the record that holds it was unloaded.</summary>
    public static void RemoveNested(IIdentityData record)
    {
        if (record.Key != 0 && Instance is { } configs && configs.Have(record.Key))
            configs.Delete(record.Key, true);
    }

    /// <summary>Stores what a loader has brought, until the last loader that needs it lets it go. What is there already stays.</summary>
    public void Bring(IIdentityData record)
    {
        if (Have(record.Key))
            return;
        _loaders[record.Key] = 0;
        Update(record, false);
    }

    /// <summary>Counts one more loader of a record. False if the record doesn't depend on loaders.</summary>
    public bool Hold(int key)
    {
        if (!_loaders.TryGetValue(key, out var count))
            return false;
        _loaders[key] = count + 1;
        return true;
    }

    /// <summary>
    /// Counts one loader less. With the last one the record is removed; its memory is freed a frame later, since others may still read it
    /// while they unload.
    /// </summary>
    public void LetGo(int key)
    {
        if (!_loaders.TryGetValue(key, out var count))
            return;
        _loaders[key] = count - 1;
        if (count > 1)
            return;
        _loaders.Remove(key);
        var record = this[key]!;
        Delete(key, false);
        if (record is not IDestroyable destroyable || !_leaving.Add(record))
            return;
        FrameLoop.Post(() =>
        {
            if (_leaving.Remove(record))
                destroyable.Destroy();
        });
    }

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        if (!CacheAll)
            return;
        var elements = Context.FindComponent<IDAssetManager>(true)!.data.Asset.elements;
        _objects = new(elements.Length);
        _later = [];
        foreach (var pair in elements)
            ResManager.Instance.GetResAsync<ScriptableAsset>(pair.Key).Then(request => Take(request.GetResult(), pair.Id)).Join(group);
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        if (_objects == null)
            return;
        foreach (var record in _later!)
            Update(record, true);
        foreach (var asset in _objects)
            ResManager.Instance.RecycleRes(asset);
        _objects = null;
        _later = null;
    }

    public virtual void Destroy()
    {
        var records = new List<IIdentityData>(Count);
        Select(null, null, records);
        foreach (var record in records)
        {
            try { (record as IDestroyable)?.Destroy(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        Clear(false);
        _loaders.Clear();
        if (Instance == this)
            Instance = null!;
    }

    /// <summary>Stores an asset's record. One that relies on the others waits until they are all there.</summary>
    private void Take(ScriptableAsset? asset, int id)
    {
        if (asset is not IConfigAsset { Data: { } record })
        {
            if (asset != null)
                Log.Error("The asset {0} stands in the map of ids as {1}, but holds no record", asset, id);
            return;
        }
        _objects!.Add(asset);
        record.SetKey(id);
        if (record is ILaterInitializable)
            _later!.Add(record);
        else
            Update(record, true);
    }
}
