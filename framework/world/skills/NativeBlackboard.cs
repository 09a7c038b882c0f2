using System.Runtime.CompilerServices;

namespace Framework.World;

/// <summary>
/// Sixteen slots of four bytes, through which actions exchange values. The reader must know the type that was written. Larger values also
/// cover the slots behind their own.
/// </summary>
[InlineArray(Capacity)]
public unsafe struct NativeBlackboard
{
    public const int Capacity = 16;
    public const int Bytes = Capacity * sizeof(int);

    private int _slot;

    /// <summary>The address of a value in this blackboard, which must lie in native memory.</summary>
    public T* GetPointer<T>(int index) where T : unmanaged
    {
        if (!Fits(index, sizeof(T)))
            throw new OutOfMemoryException($"Get from blackboard index={index} type = {typeof(T).FullName}");
        return (T*)((int*)Unsafe.AsPointer(ref this) + index);
    }

    public readonly T Get<T>(int index) where T : unmanaged
    {
        if (!Fits(index, sizeof(T)))
            throw new OutOfMemoryException($"Get from blackboard index={index} type = {typeof(T).FullName}");
        return Unsafe.ReadUnaligned<T>(ref Unsafe.As<int, byte>(ref Unsafe.AsRef(in this[index])));
    }

    public void Set<T>(int index, T data) where T : unmanaged
    {
        if (!Fits(index, sizeof(T)))
            throw new OutOfMemoryException($"Set to blackboard index={index} type = {typeof(T).FullName}");
        Unsafe.WriteUnaligned(ref Unsafe.As<int, byte>(ref this[index]), data);
    }

    public void Set(int index, int bytes, void* data)
    {
        if (bytes % sizeof(int) != 0)
            throw new Exception($"{bytes} must be multiple of 4");
        if (!Fits(index, bytes))
            throw new OutOfMemoryException($"Set to blackboard index={index} byte =={bytes}");
        new ReadOnlySpan<int>(data, bytes / sizeof(int)).CopyTo(this[index..]);
    }

    private static bool Fits(int index, int bytes) => index >= 0 && bytes >= 0 && index * (long)sizeof(int) + bytes <= Bytes;
}

/// <summary>The slots of a blackboard, for authors.</summary>
public enum BlackboardIndex
{
    Index00,
    Index01,
    Index02,
    Index03,
    Index04,
    Index05,
    Index06,
    Index07,
    Index08,
    Index09,
    Index10,
    Index11,
    Index12,
    Index13,
    Index14,
    Index15,
}

/// <summary>The slots in which a launched routine finds its input.</summary>
public static class BlackboardInputConstant
{
    /// <summary>The point, direction or tiles that were aimed at, in four slots.</summary>
    public const int Vector = 0;
    public const int TargetNum = 5;
    public const int Master = 6;
    public const int Launcher = 7;
    /// <summary>The first of up to eight targets.</summary>
    public const int Targets = 8;
    /// <summary>The hit that launched the routine. It covers the slots of the last targets.</summary>
    public const int Damage = 14;
}
