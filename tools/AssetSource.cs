using Engine.Content;

namespace Tools;

/// <summary>One authored file, with what its header says.</summary>
public sealed class AssetSource(string file, AssetKind kind, byte[] bytes)
{
    /// <summary>Relative to the content folder.</summary>
    public string File { get; } = file;
    public AssetKind Kind { get; } = kind;
    public byte[] Bytes { get; set; } = bytes;
    public string Guid { get; set; } = "";

    /// <summary>The name by which authors refer to it.</summary>
    public string Address { get; set; } = Path.GetFileNameWithoutExtension(file);

    /// <summary>The number of a config asset; 0 for others.</summary>
    public int Id { get; set; }

    public Type AssetType { get; set; } = kind.AssetType;

    /// <summary>The assets that are part of it.</summary>
    public List<AssetSource> Needs { get; } = [];

    public override string ToString() => File;
}
