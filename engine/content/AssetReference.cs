using Engine.Objects;

namespace Engine.Content;

/// <summary>Names an asset by its GUID without loading it. Content refers to what it needs later in this way.</summary>
[Authored]
public class AssetReference(string guid = "")
{
    [NonSerialized]
    private AssetHandle? _loaded;

    public string Guid { get; private set; } = guid;

    /// <summary>The key under which the catalog finds the asset: its GUID.</summary>
    public virtual object RuntimeKey => Guid;

    /// <summary>The type of the asset; null if it may be any.</summary>
    public virtual Type? AssetType => null;

    /// <summary>Loads the asset and keeps the request, so that <see cref="Release"/> can give it back.</summary>
    public AssetHandle<T> Load<T>() where T : EngineObject
    {
        if (_loaded is AssetHandle<T> there)
            return there;
        Release();
        var handle = AssetCatalog.Current.Load<T>((string)RuntimeKey);
        _loaded = handle;
        return handle;
    }

    public void Release()
    {
        if (_loaded != null)
            AssetCatalog.Current.Release(_loaded);
        _loaded = null;
    }

    public override string ToString() => $"{GetType().Name} {Guid}";

    /// <summary>Makes a reference of this type to what content names.</summary>
    internal static AssetReference Make(Type type, AuthoredValue name, IAssetResolver assets)
    {
        var made = (AssetReference)Activator.CreateInstance(type, "")!;
        made.Guid = made.AssetType is { } target ? assets.FindGuid(name, target) : assets.FindGuid(name);
        return made;
    }
}

public class AssetReference<T>(string guid = "") : AssetReference(guid) where T : EngineObject
{
    public override Type AssetType => typeof(T);

    public AssetHandle<T> Load() => Load<T>();
}
