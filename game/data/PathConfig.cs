/*
 * Holds relative content paths as constants, whose values are compiled into the assemblies that
 * use them.
 */
namespace Game.Data;

/// <summary>The paths of content folders.</summary>
public static class PathConfig
{
    public const string Vision = "1";
    public const string AssetsFolderName = "Assets";
    public const string LuaScriptsPath = "LuaScripts";
    public const string ResourceAssetsFolderPath = "GameResources";
    /// <summary>
    /// Repeats the value of ResourceAssetsFolderPath, as LuaAssetsPathMapPath does, so change all
    /// three together.
    /// </summary>
    public const string LuaBytesFilePath = "GameResources/Lua";
    public const string LuaAssetsPathMapPath = "GameResources/Config/LuaMap/LuaAssetsMap.bytes";
    public const string CehuaFilePath = "Cehua";
}
