using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

[Authored]
public class IDAssetPair
{
    /// <summary>The GUID of a config asset: 32 hexadecimal digits.</summary>
    public string Key = "";

    public int Id;
}

/// <summary>The numbers of all config assets. The packer writes it.</summary>
public class IDAssetMapAsset : ScriptableAsset
{
    public IDAssetPair[] elements = [];
}

public class IDAssetManagerWrapper : ConfigurableComponentWrapper<IDAssetManager>
{
    public const string Manifest = "Assets/GameResources/Engine/ConfigsManifest.asset";

    public IDAssetMapAsset Asset = null!;
}

/// <summary>Turns the GUIDs of config assets into the numbers by which content and tables name them, and back.</summary>
public class IDAssetManager : ConfigurableComponent<IDAssetManagerWrapper>, IInitializable, IDestroyable
{
    private const int GuidLength = 32;

    private readonly Dictionary<string, int> _keyIds = new(512);
    private readonly Dictionary<int, string> _idKeys = new(512);

    public static IDAssetManager Instance { get; private set; } = null!;

    /// <summary>The number of a GUID; one that the map lacks has a number that follows from its digits.</summary>
    public int this[string? key]
    {
        get
        {
            if (string.IsNullOrEmpty(key))
                return 0;
            if (key.Length < GuidLength)
                throw new Exception(key + " is not guid format");
            if (key[0] == '<')
                key = key.Substring(1, GuidLength);
            return _keyIds.TryGetValue(key, out var id) ? id : Hash(Guid.Parse(key));
        }
    }

    public virtual void Initialize()
    {
        Instance = this;
        ConfigAssetIds.Find = guid => Instance[guid];
        foreach (var pair in data.Asset.elements)
        {
            _keyIds.Add(pair.Key, pair.Id);
            _idKeys.Add(pair.Id, pair.Key);
        }
    }

    public virtual void Destroy()
    {
        if (Instance != this)
            return;
        Instance = null!;
        ConfigAssetIds.Find = null;
    }

    public bool TryGet(int id, out string? guid) => _idKeys.TryGetValue(id, out guid);

    public bool TryGet(string guid, out int id) => _keyIds.TryGetValue(guid, out id);

    private static int Hash(Guid guid)
    {
        Span<byte> bytes = stackalloc byte[16];
        guid.TryWriteBytes(bytes, bigEndian: true, out _);
        var a = (bytes[0] << 24) | (bytes[1] << 16) | (bytes[2] << 8) | bytes[3];
        var bc = (bytes[4] << 24) | (bytes[5] << 16) | (bytes[6] << 8) | bytes[7];
        return a ^ bc ^ ((bytes[10] << 24) | bytes[15]);
    }
}
