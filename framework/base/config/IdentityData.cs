using Engine.Content;
using Engine.Objects;

namespace Framework.Base;

/// <summary>A record of content, found by its number.</summary>
[Authored]
public interface IIdentityData : IDataElement<int>
{
    void SetKey(int key);
}

/// <summary>A record whose number is given at run time.</summary>
public class IdentityData : IIdentityData
{
    public virtual int Key { get; private set; }

    public virtual void SetKey(int key) => Key = key;
}

/// <summary>A record whose number is authored; one that is set at run time goes before it.</summary>
public class SerializedIdentityData : IIdentityData
{
    /// <summary>The authored number.</summary>
    public int Id;

    private int m_Key;

    public virtual int Key => m_Key != 0 ? m_Key : Id;

    public virtual void SetKey(int key) => m_Key = key;
}

/// <summary>A record that needs further assets: it appends references to them.</summary>
public interface IAssetCollector
{
    void CollectAssets(List<AssetReference> assets);
}

/// <summary>A record with other records' assets inside it: it appends those that are to be loaded along with it.</summary>
public interface INestedAssetCollector
{
    void CollectNestedAsset(List<ScriptableAsset> assets);
}

/// <summary>A record that is stored after all others of the same load.</summary>
public interface ILaterInitializable;
