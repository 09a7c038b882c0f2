using System.Diagnostics.CodeAnalysis;
using Engine.Content;
using Framework.Base;

namespace Framework.Assets;

public static class AssetReferenceUtility
{
    /// <summary>The asset's GUID; empty if the reference is.</summary>
    public static string AssetGuid(this AssetReference? reference) => reference?.RuntimeKey is string { Length: >= 3 } guid ? guid : "";

    /// <summary>The number of the config asset that is named, or 0.</summary>
    public static int GetAssetIdentity(this AssetReference? reference) => reference switch
    {
        null => 0,
        IConfigAssetReference config => config.GetKey(),
        _ => IDAssetManager.Instance[reference.RuntimeKey as string],
    };

    public static bool IsNull([NotNullWhen(false)] this AssetReference? reference) => reference?.RuntimeKey is not string { Length: >= 4 };

    public static bool NotNull([NotNullWhen(true)] this AssetReference? reference) => !reference.IsNull();
}
