using Framework.Base;

namespace Framework.World;

public class SnapshotManagerWrapper : ConfigurableComponentWrapper<SnapshotManager>;

/// <summary>
/// Carries worlds from one scene to the next: who leaves a scene pushes the snapshot with which the next one begins, and the launcher
/// there restores its world from the top. It belongs above the scenes.
/// </summary>
public class SnapshotManager : ConfigurableComponent<SnapshotManagerWrapper>, IInitializable, IDestroyable
{
    private Stack<Snapshot> _snapshots = null!;

    public void Initialize() => _snapshots = new(8);

    /// <summary>From now on the snapshot belongs to the stack.</summary>
    public void Push(Snapshot snapshot) => _snapshots.Push(snapshot);

    /// <summary>Lends the top one: it stays here.</summary>
    public Snapshot Peek() => _snapshots.TryPeek(out var top) ? top : throw new NullReferenceException("There is no snapshot.");

    /// <summary>Hands the top one to the caller, or disposes it.</summary>
    public Snapshot Pop(bool dispose)
    {
        if (!_snapshots.TryPop(out var top))
            throw new NullReferenceException("There is no snapshot.");
        if (!dispose)
            return top;
        top.Dispose();
        return default;
    }

    public void Clear()
    {
        while (_snapshots.Count > 0)
            Pop(dispose: true);
    }

    public void Destroy()
    {
        // Its node may go before it was initialised.
        if (_snapshots != null)
            Clear();
    }
}
