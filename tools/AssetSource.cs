using System.Security.Cryptography;
using System.Text;
using Engine.Content;
using Engine.Objects;

namespace Tools;

/// <summary>One authored file, with what its header says and what has been made of it.</summary>
public sealed class AssetSource(string file, AssetKind kind, byte[] bytes)
{
    /// <summary>The path relative to the content folder.</summary>
    public string File { get; } = file;
    public AssetKind Kind { get; } = kind;
    public byte[] Bytes { get; set; } = bytes;
    public string Guid { get; set; } = "";

    /// <summary>The name by which authors refer to it.</summary>
    public string Address { get; set; } = Path.GetFileNameWithoutExtension(file);

    /// <summary>The number of a config asset.</summary>
    public int? Id { get; set; }

    public Type AssetType { get; set; } = kind.AssetType;

    /// <summary>The assets that must be loaded with it.</summary>
    public List<AssetSource> Needs { get; } = [];

    /// <summary>Whether another asset names it.</summary>
    public bool IsNamed { get; set; }

    /// <summary>The bytes that are shipped instead of the file; null before it is packed.</summary>
    public byte[]? Packed { get; set; }

    /// <summary>The name under which the packed file is kept for later runs, if it is.</summary>
    public string? KeptAs { get; set; }

    /// <summary>The packed file as far as it can be read without other assets.</summary>
    public Task<object>? Prepared { get; set; }

    /// <summary>The asset as the game will have it. Null for sounds and pictures that nobody has changed or needs.</summary>
    public EngineObject? Asset { get; set; }

    /// <summary>The records that it is made of, each behind those inside it, and where they stand.</summary>
    public List<(object Record, AuthoredValue Place)> Records { get; } = [];

    /// <summary>A record that the packer makes itself. Its GUID comes from its address.</summary>
    public static AssetSource OfRecord(string file, string address, string type, string fields)
    {
        var json = $$"""{ "$type": "{{type}}", {{fields}} }""";
        return new(file, AssetKind.Find(".json")!, Encoding.UTF8.GetBytes(json))
        {
            Guid = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(address))),
            Address = address,
            AssetType = TypeTable.Find(type)!,
        };
    }

    /// <summary>Whether it can be used where an asset of this type belongs, or a component of one.</summary>
    public bool Fits(Type type) =>
        AssetType.IsAssignableTo(type) || (AssetType == typeof(GameObject) && type.IsAssignableTo(typeof(Component)));

    public override string ToString() => File;
}
