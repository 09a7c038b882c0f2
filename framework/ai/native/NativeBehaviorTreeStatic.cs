using Engine.Memory;

namespace Framework.Ai;

/// <summary>
/// A compiled tree, which never changes and is shared by all units that use it. Its nodes lie in one memory block, level by level, and are
/// identified by their index. The root has index 0.
/// </summary>
public readonly unsafe struct NativeBehaviorTreeStatic(int nodes, int depth, int bytes)
{
    private readonly int _nodes = nodes * sizeof(ushort);
    private readonly byte* _blob =
        (byte*)NativeMemory.AllocateZeroed(bytes + nodes * sizeof(ushort), sizeof(ulong), AllocatorKind.Persistent);

    /// <summary>The most nodes that can run inside each other.</summary>
    public int Depth { get; } = depth + 1;

    public int Count { get; } = nodes;

    /// <summary>The size of the nodes alone.</summary>
    public int Bytes { get; } = bytes;

    /// <summary>The offset of each node in units of eight bytes.</summary>
    public ushort* Offsets => (ushort*)_blob;

    public ulong* Nodes => (ulong*)(_blob + _nodes);

    public NativeBehaviorNode* GetAction(int index) => (NativeBehaviorNode*)(Nodes + Offsets[index]);

    public void Dispose() => NativeMemory.Free(_blob, AllocatorKind.Persistent);
}
