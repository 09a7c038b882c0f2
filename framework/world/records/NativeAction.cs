using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Framework.World;

/// <summary>What a failed action does to the track that runs it.</summary>
public enum NativeActionWaiting : byte
{
    /// <summary>The track fails too.</summary>
    None,
    /// <summary>The track stands still and tries again.</summary>
    Local,
    /// <summary>The whole routine stands still.</summary>
    Global,
}

[Flags]
public enum NativeActionOptions : byte
{
    /// <summary>It lasts from its first frame to its last, and is told of both.</summary>
    PersistentAction = 1,
}

/// <summary>What stands before the body of every action. Leaves of trees have type, options and function at the same places.</summary>
public struct NativeActionHeader
{
    public const int SIZE = 16;

    private ushort begin;
    private ushort end;

    /// <summary>Free: nothing writes or reads it.</summary>
    public byte TypeIndex;

    public NativeActionWaiting Waiting;

    /// <summary>How many slots the action covers, with those of the actions inside it.</summary>
    public byte NodeMemory;
    public NativeActionOptions Options;

    /// <summary>The static function that runs the action.</summary>
    public nint Invoke;

    /// <summary>The first frame, in the time of what the action stands in.</summary>
    public int Begin { readonly get => begin; set => begin = (ushort)value; }

    public int End { readonly get => end; set => end = (ushort)value; }
}

/// <summary>
/// A slot in the list of all actions of a world. An action's first slot begins with its header; its body follows and runs on through the
/// next slots. Copies of a slot therefore have no body.
/// </summary>
[StructLayout(LayoutKind.Sequential, Size = SIZE)]
public unsafe struct NativeAction
{
    public const int SIZE = 32;
    public const int HEADER = NativeActionHeader.SIZE;

    public NativeActionHeader Header;

    public readonly int Begin => Header.Begin;

    public readonly int End => Header.End;

    public readonly int TypeIndex => Header.TypeIndex;

    public readonly bool HasOptions(NativeActionOptions options) => (Header.Options & options) != 0;

    /// <summary>All actions are the same to the random generator.</summary>
    public readonly int GetUniqueId() => 0;

    /// <summary>How many units a body of so many bytes takes together with a header.</summary>
    public static int Need(int bytes, int unit) => (bytes + HEADER + unit - 1) / unit;

    public T* Body<T>() where T : unmanaged => (T*)((byte*)Unsafe.AsPointer(ref this) + HEADER);

    public void Write<T>(T data) where T : unmanaged => Unsafe.WriteUnaligned(Body<T>(), data);
}
