using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Framework.Actions;

namespace Framework.Ai;

/// <summary>The type of a compiled node, which also decides about its body.</summary>
public enum BehaviorNodeDefinition : byte
{
    /// <summary>A sequence or a selector.</summary>
    Sequence = 1,
    Repeater = 4,
    Return = 5,
    Until = 6,
    /// <summary>A leaf with a native action.</summary>
    Function = 8,
}

[Flags]
public enum NativeBehaviorOptions : byte
{
    /// <summary>The action of a leaf also gets Enter and Exit calls.</summary>
    EnterAndExit = 1,
}

/// <summary>
/// The header of each node. Type, options and function have the same offsets as in native actions, so that a leaf can be called as an
/// action.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = HEADER)]
public unsafe struct NativeBehaviorNode
{
    public const int HEADER = 16;

    [FieldOffset(4)] public BehaviorNodeDefinition TypeIndex;
    [FieldOffset(7)] public NativeBehaviorOptions Options;

    /// <summary>The function of a leaf's action.</summary>
    [FieldOffset(8)] public nint Invoke;

    public readonly bool HasOptions(NativeBehaviorOptions options) => (Options & options) != 0;

    public T* Body<T>() where T : unmanaged => (T*)((byte*)Unsafe.AsPointer(ref this) + HEADER);

    public void Write<T>(T value) where T : unmanaged => Unsafe.WriteUnaligned(Body<T>(), value);
}

/// <summary>Runs its children one after another, until one of them returns the result that ends the node early.</summary>
public struct NativeSequenceNode
{
    /// <summary>The index of the first child, which the others follow.</summary>
    public ushort Child;
    public ushort ChildCount;
    private byte _interruption;
    private byte _interruptReturn;
    private byte _passedReturn;

    /// <summary>The result of a child that ends the node early.</summary>
    public NativeActionNodeReturn Interruption
    {
        readonly get => (NativeActionNodeReturn)_interruption;
        set => _interruption = (byte)value;
    }

    public NativeActionNodeReturn InterruptReturn
    {
        readonly get => (NativeActionNodeReturn)_interruptReturn;
        set => _interruptReturn = (byte)value;
    }

    /// <summary>The result if no child has ended the node early.</summary>
    public NativeActionNodeReturn PassedReturn
    {
        readonly get => (NativeActionNodeReturn)_passedReturn;
        set => _passedReturn = (byte)value;
    }
}

/// <summary>Repeats its child, whatever the result.</summary>
public struct NativeRepeaterNode
{
    public const int Forever = int.MaxValue;

    public ushort Child;
    public int RepeatCount;

    /// <summary>Unused: each running tree has a counter of its own.</summary>
    public int Repeated;
}

/// <summary>Replaces the result of its child.</summary>
public struct NativeReturnNode
{
    public ushort Child;
    public NativeActionNodeReturn SuccessReturn;
    public NativeActionNodeReturn FailedReturn;
}

/// <summary>Repeats its child until it returns a certain result.</summary>
public struct NativeUntilNode
{
    public ushort Child;
    public NativeActionNodeReturn Until;
}
