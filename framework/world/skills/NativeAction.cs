using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Framework.World;

/// <summary>How a failed action affects the track that runs it.</summary>
public enum NativeActionWaiting : byte
{
    /// <summary>The track fails as well.</summary>
    None,
    /// <summary>The track waits and tries the action again.</summary>
    Local,
    /// <summary>The whole routine waits.</summary>
    Global,
}

[Flags]
public enum NativeActionOptions : byte
{
    /// <summary>The action lasts for several frames, and is called in the first and the last one too.</summary>
    PersistentAction = 1,
}

/// <summary>The header of every action. Leaves of behaviour trees have type, options and function at the same offsets.</summary>
public struct NativeActionHeader
{
    public const int SIZE = 16;

    private ushort begin;
    private ushort end;

    /// <summary>Unused.</summary>
    public byte TypeIndex;

    public NativeActionWaiting Waiting;

    /// <summary>The number of slots that the action takes, including the actions inside it.</summary>
    public byte NodeMemory;
    public NativeActionOptions Options;

    /// <summary>The address of the static function that runs the action.</summary>
    public nint Invoke;

    /// <summary>The first frame, relative to the action's parent.</summary>
    public int Begin { readonly get => begin; set => begin = (ushort)value; }

    public int End { readonly get => end; set => end = (ushort)value; }
}

/// <summary>
/// A slot in the list of all actions of a world. An action's first slot begins with its header. Its body follows and may fill the next
/// slots too, so that a copied slot lacks it.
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

    /// <summary>The number for the random generator, which is the same for all actions.</summary>
    public readonly int GetUniqueId() => 0;

    /// <summary>The number of units that a header and a body of this size take.</summary>
    public static int Need(int bytes, int unit) => (bytes + HEADER + unit - 1) / unit;

    public T* Body<T>() where T : unmanaged => (T*)((byte*)Unsafe.AsPointer(ref this) + HEADER);

    public void Write<T>(T data) where T : unmanaged => Unsafe.WriteUnaligned(Body<T>(), data);
}
