using Engine.Memory;

namespace Framework.Ai;

/// <summary>
/// A compiled tree, which never changes: all units with that mind share it. Its nodes lie in one block, each level behind the one above,
/// and are named by their numbers. The root is 0.
/// </summary>
public readonly unsafe struct NativeBehaviorTreeStatic(int nodes, int depth, int bytes)
{
    private readonly int _nodes = nodes * sizeof(ushort);
    private readonly byte* _blob =
        (byte*)NativeMemory.AllocateZeroed(bytes + nodes * sizeof(ushort), sizeof(ulong), AllocatorKind.Persistent);

    /// <summary>The most nodes that can run inside each other.</summary>
    public int Depth { get; } = depth + 1;

    public int Count { get; } = nodes;

    /// <summary>Those of the nodes alone.</summary>
    public int Bytes { get; } = bytes;

    /// <summary>Where each node begins, in units of eight bytes.</summary>
    public ushort* Offsets => (ushort*)_blob;

    public ulong* Nodes => (ulong*)(_blob + _nodes);

    public NativeBehaviorNode* GetAction(int index) => (NativeBehaviorNode*)(Nodes + Offsets[index]);

    public void Dispose() => NativeMemory.Free(_blob, AllocatorKind.Persistent);
}
