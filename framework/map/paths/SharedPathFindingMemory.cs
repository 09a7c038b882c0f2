using Engine.Navigation;
using Framework.World;

namespace Framework.Map;

/// <summary>The navigation queries that all units of a world share. Only as many units can search at the same time.</summary>
public sealed class SharedPathFindingMemory(int pathSize)
{
    public const int MaxQuery = 4;

    private readonly NavMeshQuery[] _queries = [new(pathSize), new(pathSize), new(pathSize), new(pathSize)];

    /// <summary>The state of each query: 1 if it is in use.</summary>
    private readonly int[] _usables = new int[MaxQuery];

    public NavMeshQuery Queries(int idx) =>
        (uint)idx < MaxQuery ? _queries[idx] : throw new IndexOutOfRangeException($"{idx}/{MaxQuery}");

    /// <summary>Borrows a free query. False, with the index -1, if all are in use.</summary>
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

    /// <summary>Returns the query that a unit has borrowed, if there is one.</summary>
    public void Recycle(ref PathFindingComponent path)
    {
        if (path.QueryId >= 0)
            RecycleQuery(path.QueryId);
        path.QueryId = -1;
    }

    /// <summary>Returns the query and ends the unit's task.</summary>
    public void Clear(ref PathFindingComponent path)
    {
        Recycle(ref path);
        path.Clear();
    }
}
