using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

public class LuaAssetManagerWrapper : ConfigurableComponentWrapper<LuaAssetManager>;

/// <summary>Keeps the script texts that a list in the content names.</summary>
public class LuaAssetManager : ConfigurableComponent<LuaAssetManagerWrapper>, IDestroyable
{
    /// <summary>The list: one address a line.</summary>
    public const string LuaAssetsPathMapPath = "Assets/GameResources/Config/LuaMap/LuaAssetsMap.bytes";

    private readonly Dictionary<string, TextAsset> luaAssets = [];
    private TextAsset? _luaMapAsset;

    public LuaAssetManager() => Instance = this;

    public static LuaAssetManager Instance { get; private set; } = null!;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        AsyncLoadAsset(group);
    }

    public override void OnLoaded()
    {
        base.OnLoaded();
        ReleaseMap();
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        ReleaseMap();
        ReleaseAllLuaAsset();
    }

    public virtual void Destroy()
    {
        if (Instance == this)
            Instance = null!;
    }

    /// <summary>The group lasts until the list and all that it names have arrived. Content without a list has no scripts.</summary>
    public void AsyncLoadAsset(IAsyncGroup group)
    {
        // A member that failed would keep the node from starting.
        var listed = new Async().Join(group);
        ResManager.Instance.GetResAsync<TextAsset>(LuaAssetsPathMapPath).Then(map =>
        {
            _luaMapAsset = map.GetResult();
            foreach (var path in _luaMapAsset?.Text.Split("\r\n", StringSplitOptions.RemoveEmptyEntries) ?? [])
            {
                ResManager.Instance.GetResAsync<TextAsset>(path).Then(request =>
                {
                    if (request.GetResult() is { } asset)
                        luaAssets.Add(path, asset);
                }).Join(group);
            }
        }).On(map =>
        {
            if (map.Exception is { } failure)
                AsyncGroupException.Report(failure, "No scripts are loaded.");
            listed.Completed();
        });
    }

    public void ReleaseAllLuaAsset()
    {
        foreach (var asset in luaAssets.Values)
            ResManager.Instance.RecycleRes(asset);
        luaAssets.Clear();
    }

    public void ReAsyncLoadAsset(IAsyncGroup group)
    {
        ReleaseMap();
        ReleaseAllLuaAsset();
        AsyncLoadAsset(group);
    }

    public TextAsset? GetLuaAsset(string key)
    {
        if (luaAssets.TryGetValue(key, out var asset))
            return asset;
        Log.Error("can't found  " + key + " in luaCache");
        Log.Error("lua asset is null, please preload lua first!");
        return null;
    }

    private void ReleaseMap()
    {
        ResManager.Instance.RecycleRes(_luaMapAsset);
        _luaMapAsset = null;
    }
}
