namespace Engine.Memory;

/// <summary>Names a slot of a pool and the version it had when it was taken, so that a handle kept too long is recognised.</summary>
public readonly record struct VersionedIndex
{
    public const int IndexBits = 20;
    public const int IndexMask = (1 << IndexBits) - 1;
    public const int VersionMask = 0xFFF;

    private readonly uint _value;

    public VersionedIndex(int index, int version) => _value = (uint)index | ((uint)version << IndexBits);

    public static VersionedIndex Null => default;

    public int Index => (int)(_value & IndexMask);

    public int Version => (int)(_value >> IndexBits);

    /// <summary>Slots in use have odd versions.</summary>
    public bool NotNull => (_value & (1u << IndexBits)) != 0;

    public uint GetRaw => _value;

    public override string ToString() => $"VersionedIndex({Index},{Version})";
}
