using Engine.Objects;

namespace Engine.Content;

/// <summary>Names an asset by its GUID without loading it. Content refers to what it needs later in this way.</summary>
[Authored]
public class AssetReference(string guid = "")
{
    public string Guid { get; } = guid;

    /// <summary>What the catalog is asked for: the GUID.</summary>
    public virtual object RuntimeKey => Guid;

    /// <summary>Loads the asset and keeps the request, so that <see cref="Release"/> can give it back.</summary>
    public AssetHandle<T> Load<T>() where T : EngineObject => throw new NotImplementedException();

    public void Release() => throw new NotImplementedException();
}

public class AssetReference<T>(string guid = "") : AssetReference(guid) where T : EngineObject
{
    public AssetHandle<T> Load() => Load<T>();
}
