using Engine.Objects;

namespace Engine.Content;

/// <summary>
/// Where everything that is shown or played comes from. A key is an address or a GUID of 32 hexadecimal digits.
/// Tests put a catalog in its place that answers late, out of order or never.
/// </summary>
public interface IAssetCatalog
{
    /// <summary>Each load counts by itself: an asset is let go after as many releases.</summary>
    AssetHandle<T> Load<T>(string key) where T : EngineObject;

    /// <summary>Loads a scene beside those that are loaded, and activates it. A higher priority is served first.</summary>
    AssetHandle<Scene> LoadScene(string key, int priority = 100);

    /// <summary>Takes back one load, finished or not. A scene leaves the world with it.</summary>
    void Release(AssetHandle handle);

    /// <summary>Takes back one load of this asset.</summary>
    void Release(EngineObject asset);

    AssetHandle<object> UnloadScene(Scene scene);

    /// <summary>Unloads the scene of this request, also where it is still loading.</summary>
    AssetHandle<object> UnloadScene(AssetHandle<Scene> scene);

    /// <summary>The names of the content catalogs for which there is a newer one.</summary>
    AssetHandle<IReadOnlyList<string>> CheckForUpdates();

    AssetHandle<object> Update(IReadOnlyList<string> catalogs);

    /// <summary>Reads a further content catalog; its assets can be asked for afterwards.</summary>
    AssetHandle<object> LoadContentCatalog(string path);

    /// <summary>All keys, one list for each content catalog.</summary>
    IReadOnlyList<IReadOnlyCollection<string>> Locators { get; }

    AssetHandle<long> GetDownloadSize(IReadOnlyCollection<string> keys);

    AssetHandle<object> Download(IReadOnlyCollection<string> keys);
}

public static class AssetCatalog
{
    /// <summary>The catalog of the running program.</summary>
    public static IAssetCatalog Current { get; set; } = null!;

    /// <summary>The folder of the packed content.</summary>
    public static string RuntimePath { get; set; } = "";
}
