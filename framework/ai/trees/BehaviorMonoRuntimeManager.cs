using Engine.Memory;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Ai;

public class BehaviorMonoRuntimeManagerWrapper : ConfigurableComponentWrapper<BehaviorMonoRuntimeManager>
{
    /// <summary>The update order of the trees. Below 0 they are updated before most other components.</summary>
    public int UpdateOrder = -1;

    /// <summary>Whether the trees are updated in every frame. Otherwise this happens only on request.</summary>
    public bool AutoTick = true;
}

/// <summary>A run of a tree on the main thread, which can be reused for the same tree.</summary>
public sealed class BehaviorMono(int key, BehaviorTree tree) : IReset, IDisposable
{
    /// <summary>The id of the tree's config.</summary>
    public int Key { get; } = key;

    public BehaviorTree Tree { get; } = tree;

    /// <summary>The entity that the tree acts for, and the tree's blackboard.</summary>
    public SharedBehaviorContext Master { get; } = new();

    public bool IsRunning => Tree.Status == TaskReturn.Running;

    public void Reset() { }

    public void Dispose()
    {
        Master.Dispose();
        Lifetime.Destroy(Tree.Source);
        Lifetime.Destroy(Tree.GameObject);
    }
}

/// <summary>
/// Runs the behaviour trees of a scene on the main thread. Whoever starts a tree sets its variables before the next tick.
/// </summary>
public class BehaviorMonoRuntimeManager : ConfigurableComponent<BehaviorMonoRuntimeManagerWrapper>, IInitializable, IUpdate, ITickOrdered
{
    private const int FirstCapacity = 128;

    private readonly ReuseWarehouse<BehaviorMono, int> _warehouse = new();
    private readonly ManagedPool<BehaviorMono> _running = new(FirstCapacity);
    private GameObject? _go;

    /// <summary>The run that is being updated. It is returned for reuse only afterwards, even if one of its tasks stops it.</summary>
    private BehaviorMono? _ticked;

    public int TickPriority => data.UpdateOrder;

    /// <summary>A running tree by its handle.</summary>
    public BehaviorMono this[VersionedIndex handle] => _running[handle];

    public void Initialize() => _go = new($"{Context.FindParent<ConfigurableNode<SceneData>>(true)?.Info.Name}_SceneBehaviors");

    /// <summary>Starts a tree, which runs from the next tick on.</summary>
    public VersionedIndex StartBehavior(int id)
    {
        var run = _warehouse.Get(id) ?? Make(id);
        run.Tree.GameObject.SetActive(true);
        run.Tree.Begin();
        return _running.Write(run);
    }

    /// <summary>Stops a tree if it is still running.</summary>
    public void Stop(VersionedIndex handle)
    {
        if (!TryGet(handle, out var run))
            return;
        _running.RemoveAt(handle);
        run.Tree.GameObject.SetActive(false);
        if (run != _ticked)
            PutAway(run);
    }

    public void Tick()
    {
        for (var i = 0; i < _running.End; i++)
        {
            if (_running.TryIterate(i, out var handle, out _))
                Tick(handle);
        }
    }

    /// <summary>Updates a single tree if it is still running.</summary>
    public void Tick(VersionedIndex handle)
    {
        if (!TryGet(handle, out var run))
            return;
        _ticked = run;
        run.Tree.Tick();
        _ticked = null;
        if (!TryGet(handle, out _))
            PutAway(run);
        else if (!run.IsRunning)
            Stop(handle);
    }

    public void Update()
    {
        if (data.AutoTick)
            Tick();
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        for (var i = 0; i < _running.End; i++)
        {
            if (_running.TryIterate(i, out var handle, out _))
                Stop(handle);
        }
        foreach (var run in _warehouse)
            run.Dispose();
        _warehouse.Clear();
        Lifetime.Destroy(_go);
        _go = null;
    }

    private BehaviorMono Make(int id)
    {
        var source = ConfigsManager.Instance.Read<BehaviourAssetData>(id)?.Behavior ?? throw new Exception($"behavior {id} is null");
        var tree = new GameObject($"behavior_{source.Name}", _go).AddComponent<BehaviorTree>();
        tree.Source = Lifetime.Instantiate(source);
        return new(id, tree);
    }

    /// <summary>Returns a run for reuse. If the scene was unloaded during its update, the run is disposed.</summary>
    private void PutAway(BehaviorMono run)
    {
        if (_go == null)
            run.Dispose();
        else
            _warehouse.Recycle(run.Key, run);
    }

    private bool TryGet(VersionedIndex handle, out BehaviorMono run)
    {
        run = null!;
        if (handle.Index >= _running.End || !_running.TryIterate(handle.Index, out var current, out var found) || current != handle)
            return false;
        run = found!;
        return true;
    }
}
