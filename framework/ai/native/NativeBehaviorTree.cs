using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>The data that the actions of a tree share: a routine with a single track. Its address must not change.</summary>
public unsafe struct NativeBehaviorContext
{
    public const int SIZE = NativeRoutineContext.SIZE + NativeTrackRuntime.Bytes;

    public NativeRoutineContext Context;
    public NativeTrackRuntime Track;

    /// <summary>Sets the entity that the tree acts for.</summary>
    public void SetMaster(EntityAbbr entity)
    {
        Context.Input.Set(BlackboardInputConstant.Master, entity);
        Context.Input.Set(BlackboardInputConstant.Launcher, entity);
    }
}

/// <summary>
/// Whether a node has started. Visiting a started node again means that its child has returned, or that it continues after a pause.
/// </summary>
public enum NativeBehaviorStatus : byte { None, Running }

/// <summary>A node on the running stack.</summary>
public struct NativeBehaviorRunningStackItem(int index, int frame)
{
    public const int SIZE = 16;

    public ushort Index = (ushort)index;

    /// <summary>The index of a sequence's running child.</summary>
    public byte SequenceIndex;
    public NativeBehaviorStatus Status;

    /// <summary>The frame in which the node was reached, or in which a loop last started its child.</summary>
    public int Ticked = frame;

    /// <summary>The number of times that a repeater's child has run.</summary>
    public int Data0;

    /// <summary>Unused.</summary>
    public int Data1;

    /// <summary>Marks the node as started. Returns whether this is the first visit.</summary>
    public bool Begin()
    {
        var isFirst = Status == NativeBehaviorStatus.None;
        Status = NativeBehaviorStatus.Running;
        return isFirst;
    }
}

/// <summary>A tree that runs for one entity. Copies share the same memory.</summary>
public readonly unsafe struct NativeBehaviorTree
{
    public const int CONTEXT = 0;
    public const int RUNNING = CONTEXT + NativeBehaviorContext.SIZE;
    public const int RUNNINGSTACK = RUNNING + sizeof(int);

    public readonly NativeBehaviorTreeStatic Static;
    public readonly byte* Pointer;

    /// <summary>Creates a run that starts at the root.</summary>
    public NativeBehaviorTree(NativeBehaviorTreeStatic tree)
    {
        Static = tree;
        var bytes = RUNNINGSTACK + tree.Depth * NativeBehaviorRunningStackItem.SIZE + tree.Count;
        Pointer = (byte*)NativeMemory.AllocateZeroed(bytes, sizeof(ulong), AllocatorKind.Persistent);
        Context->Track.Root = &Context->Context;
    }

    public NativeBehaviorContext* Context => (NativeBehaviorContext*)(Pointer + CONTEXT);

    /// <summary>The index of the top item on the running stack; -1 when the tree is over.</summary>
    public int Current => *Running;

    public int* Running => (int*)(Pointer + RUNNING);

    /// <summary>The started nodes, from the root down.</summary>
    public NativeBehaviorRunningStackItem* RunningStack => (NativeBehaviorRunningStackItem*)(Pointer + RUNNINGSTACK);

    public int Depth => Static.Depth;

    /// <summary>
    /// The result of each node in the last tick, as a <see cref="NativeActionNodeReturn"/>; Inactive for those that weren't reached. It is
    /// only for reports, the tree doesn't read it.
    /// </summary>
    public Span<byte> Answers => new(Pointer + RUNNINGSTACK + Depth * NativeBehaviorRunningStackItem.SIZE, Static.Count);

    /// <summary>The result of the last node that ran. At the end that is the root.</summary>
    public NativeActionNodeReturn Code
    {
        get => (NativeActionNodeReturn)Context->Context.Code;
        set => Context->Context.Code = (NativeActionCode)value;
    }

    /// <summary>Starts again at the root in the next tick.</summary>
    public void Start()
    {
        *Running = 0;
        *RunningStack = default;
    }

    public void Push(int index, int frame)
    {
        if (++*Running >= Depth)
            throw new IndexOutOfRangeException($"{*Running} out of {Depth}");
        RunningStack[*Running] = new(index, frame);
    }

    public int Pop() => --*Running;

    public NativeBehaviorRunningStackItem* GetCurrent() => RunningStack + *Running;

    public NativeBehaviorNode* GetAction(int index) => Static.GetAction(index);

    /// <summary>Frees the memory, without an Exit call for a running leaf.</summary>
    public void Dispose() => NativeMemory.Free(Pointer, AllocatorKind.Persistent);
}
