namespace Framework.Base;

/// <summary>How many of some bits must be set.</summary>
public enum MaskHaveType
{
    Any,
    All,
    None,
}

/// <summary>Helpers that test bits.</summary>
public static class MaskUtility
{
    public static bool Have(int mask, MaskHaveType type, int flags) => Have((uint)mask, type, (uint)flags);

    public static bool Have(uint mask, MaskHaveType type, uint flags) => type switch
    {
        MaskHaveType.Any => (mask & flags) != 0,
        MaskHaveType.All => (mask & flags) == flags,
        _ => (mask & flags) == 0,
    };
}
