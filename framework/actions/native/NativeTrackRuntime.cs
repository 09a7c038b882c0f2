using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Framework.World;

namespace Framework.Actions;

/// <summary>
/// A running track: one sequence of actions on one entity. Its clock is that of the routine without the frames that the track has waited.
/// Behaviour trees have one too, for the blackboard and the data of their leaves.
/// </summary>
public unsafe partial struct NativeTrackRuntime
{
    public const int Bytes = 176;
    public const int HEAD = 48;
    private const ushort None = ushort.MaxValue;

    public NativeRoutineContext* Root;

    /// <summary>The track's own frame; -1 before the first.</summary>
    public int Time;
    public NativeActionCode Code;
    public NativeTrackStatic Static;
    private byte _targetIndex;

    /// <summary>Whether the current action is running.</summary>
    private byte _executing;

    /// <summary>The first slot of the current action, relative to the track's first.</summary>
    private ushort _executingIndex;
    private ushort _executingEnd;

    /// <summary>The low bits of the number of frames that the track has waited, which may be for hours.</summary>
    private ushort _late;
    public TrackTimeStack TimeStack;
    public NativeBlackboard Blackboard;
    public TrackDataStack Stack;

    /// <summary>The index of the entity: 0 for the master, 1 for the launcher, and from 2 on for the targets.</summary>
    public readonly int TargetIndex => _targetIndex;

    public void Initialize(NativeRoutineContext* context, int targetIndex)
    {
        Root = context;
        Time = -1;
        Code = NativeActionCode.NotStart;
        _targetIndex = (byte)targetIndex;
        _executingIndex = None;
        _executingEnd = None;
        _late = 0;
    }

    /// <summary>The entity that the track was created for, before the relation is applied.</summary>
    public readonly EntityAbbr Target => Root->Input.Get<EntityAbbr>(BlackboardInputConstant.Master + _targetIndex);

    /// <summary>The entity that the track runs on, or none.</summary>
    public readonly EntityAbbr GetBelongs(in EntityNodeStorage nodes)
    {
        var relation = Static.Belongs.Relation;
        if (relation == EntityRelation.Self)
            return Target;
        if (!nodes.TryGet(Target, out var node, EntityRequireLevel.NotDispose))
            return EntityAbbr.Null;
        return (relation == EntityRelation.Parent ? node->Parent : node->Group).By(node, safety: false);
    }

    public readonly EntityNode* GetBelongsNode(in EntityNodeStorage nodes) =>
        nodes.TryGet(GetBelongs(nodes), out var node, EntityRequireLevel.NotDispose) ? node : throw new Exception("Track belongs is null");

    /// <summary>
    /// The data that the current action has stored since an earlier frame. The offset is 1 for all but the leaves of trees.
    /// </summary>
    public readonly T ReadCurrentData<T>(int depthOffset = 1) where T : unmanaged => Stack.ReadData<T>(TimeStack.DepthIndex + depthOffset);

    public void SetCurrentData<T>(T value, int depthOffset = 1) where T : unmanaged =>
        Stack.PushData(TimeStack.DepthIndex + depthOffset, value);
}

/// <summary>The current frames of the track and of the containers around the current action, each by its own clock.</summary>
public struct TrackTimeStack
{
    public const int SIZE = 16;
    public const int MAX_DEPTH = 7;

    private short _depthIdx;
    private Frames _stack;

    public readonly int DepthIndex => _depthIdx;

    public readonly int Count => _depthIdx + 1;

    public readonly bool IsEmpty => _depthIdx < 0;

    public void Clear() => _depthIdx = -1;

    public void Push(int frame)
    {
        if (Count >= MAX_DEPTH)
            throw new InvalidOperationException($"Containers can't lie more than {MAX_DEPTH - 1} deep.");
        _stack[++_depthIdx] = (ushort)frame;
    }

    public void Pop() => _depthIdx--;

    public readonly int Fetch() => _stack[_depthIdx];

    [InlineArray(MAX_DEPTH)]
    private struct Frames
    {
        private ushort _00;
    }
}

/// <summary>
/// The data that the current action and the containers around it keep from one frame to the next, one after another. A value of another
/// size than before invalidates the levels below it.
/// </summary>
[StructLayout(LayoutKind.Explicit, Size = SIZE)]
public struct TrackDataStack
{
    public const int SIZE = 64;
    public const int MaxDepth = 7;
    public const int DataBlockSize = 50;

    [FieldOffset(0)] private Levels Offsets;
    [FieldOffset(SIZE - DataBlockSize)] private Block Data;

    public void PushData<T>(int level, T value) where T : unmanaged
    {
        var offset = Find<T>(level);
        Unsafe.WriteUnaligned(ref Data[offset], value);
        var end = (byte)(offset + Unsafe.SizeOf<T>());
        var below = Offsets[(level + 1)..];
        if (below.Length > 0 && below[0] != end)
            below.Fill(end);
    }

    public readonly T ReadData<T>(int level) where T : unmanaged => Unsafe.ReadUnaligned<T>(ref Unsafe.AsRef(in Data[Find<T>(level)]));

    /// <summary>Clears the data of a level and of those below it.</summary>
    public void Clear(int level) => Data[Offsets[level]..].Clear();

    private readonly int Find<T>(int level) where T : unmanaged
    {
        var offset = Offsets[level];
        if (offset + Unsafe.SizeOf<T>() > DataBlockSize)
            throw new InvalidOperationException($"The actions of a track can't keep more than {DataBlockSize} bytes.");
        return offset;
    }

    [InlineArray(MaxDepth)]
    private struct Levels
    {
        private byte _00;
    }

    [InlineArray(DataBlockSize)]
    private struct Block
    {
        private byte _00;
    }
}
