using Engine.Navigation;
using Framework.World;

namespace Framework.Map;

/// <summary>The searches that all units of a world share: no more of them look for a way at a time.</summary>
public sealed class SharedPathFindingMemory(int pathSize)
{
    public const int MaxQuery = 4;

    private readonly NavMeshQuery[] _queries = [new(pathSize), new(pathSize), new(pathSize), new(pathSize)];

    /// <summary>1 where the search is taken.</summary>
    private readonly int[] _usables = new int[MaxQuery];

    public NavMeshQuery Queries(int idx) =>
        (uint)idx < MaxQuery ? _queries[idx] : throw new IndexOutOfRangeException($"{idx}/{MaxQuery}");

    /// <summary>False, and -1, where all are taken.</summary>
    public bool TryObtainQuery(out int query)
    {
        for (query = 0; query < MaxQuery; query++)
        {
            if (Interlocked.CompareExchange(ref _usables[query], 1, 0) == 0)
                return true;
        }
        query = -1;
        return false;
    }

    public void RecycleQuery(int query) => Volatile.Write(ref _usables[query], 0);

    /// <summary>Takes back the search that a unit has borrowed, if any.</summary>
    public void Recycle(ref PathFindingComponent path)
    {
        if (path.QueryId >= 0)
            RecycleQuery(path.QueryId);
        path.QueryId = -1;
    }

    /// <summary>Ends a unit's task.</summary>
    public void Clear(ref PathFindingComponent path)
    {
        Recycle(ref path);
        path.Clear();
    }
}
