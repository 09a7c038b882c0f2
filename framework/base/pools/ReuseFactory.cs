namespace Framework.Base;

/// <summary>A marker for roles of which there is one for each key: everyone who asks gets the same.</summary>
public interface ISharedAsset;

/// <summary>Makes the objects that are reused, the roles, and knows under which key it made them.</summary>
public interface IFactory<TRole, TKey, in TParameter>
{
    TRole? Create(TKey key, TParameter parameter);
    void Destroy(TRole role);
    TKey IdentifyKey(TRole role);
}

public interface IReuseFactory<TRole, TKey, in TParameter> : IFactory<TRole, TKey, TParameter>;

/// <summary>Hands out roles by key and takes them back for the next one who asks.</summary>
public interface IReuseProxy<TRole, in TKey, in TParameter> : IDestroyable, IRelease
{
    TRole? Get(TKey key, TParameter parameter);
    void Recycle(TRole? role);
    void Destroy(TRole role);
}
