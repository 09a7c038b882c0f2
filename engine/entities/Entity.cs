namespace Engine.Entities;

/// <summary>
/// Names an entity as long as it lives. Its index is used again afterwards, with the next version. The world's first entity has
/// index 0; no version is 0, so the empty value names none.
/// </summary>
public readonly record struct Entity(int Index, int Version)
{
    /// <summary>Stored references keep 11 bits of the version, and the versions go round within them.</summary>
    public const int LastVersion = 2047;

    public static Entity Null => default;

    public override string ToString() => $"Entity({Index},{Version})";
}
