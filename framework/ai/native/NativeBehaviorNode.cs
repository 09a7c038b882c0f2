using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Framework.Actions;

namespace Framework.Ai;

/// <summary>What a node of a compiled tree does, and with it which body it has.</summary>
public enum BehaviorNodeDefinition : byte
{
    /// <summary>A sequence or a selector.</summary>
    Sequence = 1,
    Repeater = 4,
    Return = 5,
    Until = 6,
    /// <summary>A leaf: any native action.</summary>
    Function = 8,
}

[Flags]
public enum NativeBehaviorOptions : byte
{
    /// <summary>The action of a leaf is also told that it begins and that it is over.</summary>
    EnterAndExit = 1,
}

/// <summary>
/// What stands before the body of each node. Type, options and function lie where native actions have them, so that a leaf is an action.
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

/// <summary>Runs its children one after another, until one of them answers in the way that ends it early.</summary>
public struct NativeSequenceNode
{
    /// <summary>The first; the others follow it.</summary>
    public ushort Child;
    public ushort ChildCount;
    private byte _interruption;
    private byte _interruptReturn;
    private byte _passedReturn;

    /// <summary>The answer of a child that ends the node early.</summary>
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

    /// <summary>What comes of it when no child has ended it early.</summary>
    public NativeActionNodeReturn PassedReturn
    {
        readonly get => (NativeActionNodeReturn)_passedReturn;
        set => _passedReturn = (byte)value;
    }
}

/// <summary>Runs its child several times, whatever comes of it.</summary>
public struct NativeRepeaterNode
{
    public const int Forever = int.MaxValue;

    public ushort Child;
    public int RepeatCount;

    /// <summary>Free: each running tree counts for itself.</summary>
    public int Repeated;
}

/// <summary>Answers something else than its child.</summary>
public struct NativeReturnNode
{
    public ushort Child;
    public NativeActionNodeReturn SuccessReturn;
    public NativeActionNodeReturn FailedReturn;
}

/// <summary>Runs its child until it answers in this way.</summary>
public struct NativeUntilNode
{
    public ushort Child;
    public NativeActionNodeReturn Until;
}
