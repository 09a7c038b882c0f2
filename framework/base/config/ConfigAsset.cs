using System.Diagnostics.CodeAnalysis;
using Engine.Content;
using Engine.Objects;

namespace Framework.Base;

public interface IConfigAsset
{
    IIdentityData Data { get; }
}

/// <summary>An asset that holds one record.</summary>
public abstract class ConfigAsset : ScriptableAsset, IConfigAsset
{
    public abstract IIdentityData Data { get; }
}

public abstract class ConfigAsset<T> : ConfigAsset where T : IIdentityData
{
    public T data = default!;

    public override IIdentityData Data => data;
}

public interface IConfigAssetReference
{
    int GetKey();
}

/// <summary>Names a config asset and tells its number without loading it.</summary>
public class ConfigAssetReference<T>(string guid = "") : AssetReference<T>(guid), IConfigAssetReference where T : ConfigAsset
{
    private int key;

    /// <summary>The asset's number; 0 if the reference is empty.</summary>
    public virtual int GetKey()
    {
        if (key == 0 && Guid is { Length: >= 3 })
            key = ConfigAssetIds.Find(Guid);
        return key;
    }
}

/// <summary>Tells references the numbers of config assets. The application's map of ids does it while it exists.</summary>
public static class ConfigAssetIds
{
    [AllowNull]
    public static Func<string, int> Find
    {
        get => field
            ?? (guid => throw new InvalidOperationException($"The number of the asset {guid} was asked for without a map of ids."));
        set;
    }
}

/// <summary>An asset that holds the rows of a table.</summary>
public abstract class ScriptableSheetObject<TKey, Tdata> : ScriptableAsset where Tdata : IDataElement<TKey>
{
    public List<Tdata> elements = [];
}
