using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>What the actions of a tree share: a routine with a single track. It must keep its address.</summary>
public unsafe struct NativeBehaviorContext
{
    public const int SIZE = NativeRoutineContext.SIZE + NativeTrackRuntime.Bytes;

    public NativeRoutineContext Context;
    public NativeTrackRuntime Track;

    /// <summary>Whose mind it is.</summary>
    public void SetMaster(EntityAbbr entity)
    {
        Context.Input.Set(BlackboardInputConstant.Master, entity);
        Context.Input.Set(BlackboardInputConstant.Launcher, entity);
    }
}

/// <summary>Whether a node has begun. The next visit of one that has is a return from its child, or goes on where it stopped.</summary>
public enum NativeBehaviorStatus : byte { None, Running }

/// <summary>A node that has begun, or is about to.</summary>
public struct NativeBehaviorRunningStackItem(int index, int frame)
{
    public const int SIZE = 16;

    public ushort Index = (ushort)index;

    /// <summary>Which child of a sequence runs.</summary>
    public byte SequenceIndex;
    public NativeBehaviorStatus Status;

    /// <summary>The frame in which the node was reached, or a loop last began its child.</summary>
    public int Ticked = frame;

    /// <summary>How often a repeater's child has run.</summary>
    public int Data0;

    /// <summary>Free.</summary>
    public int Data1;

    /// <summary>Whether this is the first visit.</summary>
    public bool Begin()
    {
        var isFirst = Status == NativeBehaviorStatus.None;
        Status = NativeBehaviorStatus.Running;
        return isFirst;
    }
}

/// <summary>A tree that runs for one entity. Copies are the same run.</summary>
public readonly unsafe struct NativeBehaviorTree
{
    public const int CONTEXT = 0;
    public const int RUNNING = CONTEXT + NativeBehaviorContext.SIZE;
    public const int RUNNINGSTACK = RUNNING + sizeof(int);

    public readonly NativeBehaviorTreeStatic Static;
    public readonly byte* Pointer;

    /// <summary>It begins with the root.</summary>
    public NativeBehaviorTree(NativeBehaviorTreeStatic tree)
    {
        Static = tree;
        var bytes = RUNNINGSTACK + tree.Depth * NativeBehaviorRunningStackItem.SIZE + tree.Count;
        Pointer = (byte*)NativeMemory.AllocateZeroed(bytes, sizeof(ulong), AllocatorKind.Persistent);
        Context->Track.Root = &Context->Context;
    }

    public NativeBehaviorContext* Context => (NativeBehaviorContext*)(Pointer + CONTEXT);

    /// <summary>The number of the top item on the running stack; -1 when the tree is over.</summary>
    public int Current => *Running;

    public int* Running => (int*)(Pointer + RUNNING);

    /// <summary>The nodes that have begun, from the root on.</summary>
    public NativeBehaviorRunningStackItem* RunningStack => (NativeBehaviorRunningStackItem*)(Pointer + RUNNINGSTACK);

    public int Depth => Static.Depth;

    /// <summary>
    /// What each node has answered in the last tick, by its number: a <see cref="NativeActionNodeReturn"/>, Inactive for one that wasn't
    /// reached. It is only told, never read by the tree.
    /// </summary>
    public Span<byte> Answers => new(Pointer + RUNNINGSTACK + Depth * NativeBehaviorRunningStackItem.SIZE, Static.Count);

    /// <summary>What the node that ran last has answered; at the end that is the root.</summary>
    public NativeActionNodeReturn Code
    {
        get => (NativeActionNodeReturn)Context->Context.Code;
        set => Context->Context.Code = (NativeActionCode)value;
    }

    /// <summary>Begins with the root in the next tick.</summary>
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

    /// <summary>A leaf that is under way isn't told.</summary>
    public void Dispose() => NativeMemory.Free(Pointer, AllocatorKind.Persistent);
}
