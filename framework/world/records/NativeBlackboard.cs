using System.Runtime.CompilerServices;

namespace Framework.World;

/// <summary>
/// Sixteen places of four bytes through which actions hand each other values. Nothing tells what was written: the reader says what it
/// takes the bytes for, and a wide value covers the places behind its own.
/// </summary>
[InlineArray(Capacity)]
public unsafe struct NativeBlackboard
{
    public const int Capacity = 16;
    public const int Bytes = Capacity * sizeof(int);

    private int _slot;

    /// <summary>The address in this very blackboard, which must lie in native memory.</summary>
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

/// <summary>The places of a blackboard, for content.</summary>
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

/// <summary>Where a launched routine finds what it was launched with.</summary>
public static class BlackboardInputConstant
{
    /// <summary>The point, direction or tiles that were aimed at: four places.</summary>
    public const int Vector = 0;
    public const int TargetNum = 5;
    public const int Master = 6;
    public const int Launcher = 7;
    /// <summary>The first of up to eight.</summary>
    public const int Targets = 8;
    /// <summary>The hit that launched the routine, over the last targets.</summary>
    public const int Damage = 14;
}
