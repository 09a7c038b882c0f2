using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Map;

/// <summary>A tile that a search has seen.</summary>
/// <param name="Index">The tile.</param>
/// <param name="Parent">From which of the seen tiles it is reached, or -1 for the first.</param>
/// <param name="Wights">The cost from the start, that which is at least left to the end, and their sum.</param>
public record struct AStarNode(int2 Index, int Parent, int3 Wights)
{
    public AStarNode(int2 index, int parent, int gn, int hn) : this(index, parent, new int3(gn, hn, gn + hn)) { }

    public readonly int Gn => Wights.x;

    public readonly int Hn => Wights.y;

    public readonly int Fn => Wights.z;
}

public static unsafe class TilePathFinding
{
    private const int LongestPath = 64;
    private const int FreeCost = 1;

    /// <summary>Tiles on which one can't walk are only crossed where there is no way round them.</summary>
    private const int BlockedCost = 100;

    private static readonly int2[] Neighbours = [new(-1, 0), new(1, 0), new(0, 1), new(0, -1)];

    /// <summary>
    /// Finds the cheapest way from tile to tile. Of a longer one the first 64 tiles are kept. Nothing leads to an end outside the map.
    /// </summary>
    /// <param name="map">Where to go.</param>
    /// <param name="start">The first tile of the way.</param>
    /// <param name="end">The last one.</param>
    /// <param name="pathIndexes">Takes the way. A list that isn't there yet is made, and belongs to the caller.</param>
    /// <param name="frame">Tiles that are reserved for it aren't free.</param>
    /// <param name="mask">On which tiles one can walk.</param>
    public static void AStarPathFind(
        this NativeTiledMap map, int2 start, int2 end, ref UnmanagedList<int2> pathIndexes, int frame, TileLayerMask mask)
    {
        if (pathIndexes.IsNull)
            pathIndexes = new(LongestPath, AllocatorKind.Persistent);
        pathIndexes.Clear();
        var nodes = new UnmanagedList<AStarNode>(LongestPath, AllocatorKind.Temporary);
        // The numbers of nodes from which the search hasn't gone on yet, the oldest first.
        var open = new UnmanagedList<int>(LongestPath, AllocatorKind.Temporary);
        // The number of each tile's node, or -1 where the search has gone on from there.
        var seen = new ParallelHashMap<int2, int>(LongestPath, AllocatorKind.Temporary);
        Add(start, -1, 0);
        while (open.Count > 0)
        {
            var number = TakeCheapest(nodes, open);
            var current = nodes.Get(number);
            if (current.Index == end)
            {
                WritePath(nodes, number, pathIndexes);
                break;
            }
            seen[current.Index] = -1;
            foreach (var step in Neighbours)
            {
                var index = current.Index + step;
                if (!map.Validate(index))
                    continue;
                var cost = current.Gn + GetCost(map, index, frame, mask);
                if (!seen.TryGetValue(index, out var known))
                    Add(index, number, cost);
                else if (known >= 0 && cost < nodes.Get(known).Gn)
                    *nodes[known] = new(index, number, cost, nodes.Get(known).Hn);
            }
        }
        nodes.Dispose();
        open.Dispose();
        seen.Dispose();

        void Add(int2 index, int parent, int cost)
        {
            seen[index] = nodes.Count;
            open.Add(nodes.Count);
            nodes.Add(new AStarNode(index, parent, cost, Math.Abs(index.x - end.x) + Math.Abs(index.y - end.y)));
        }
    }

    private static int GetCost(NativeTiledMap map, int2 index, int frame, TileLayerMask mask) =>
        mask.Has(map[index]->Layer) && map[index]->IsFree(frame) ? FreeCost : BlockedCost;

    /// <summary>Of equal ones the oldest.</summary>
    private static int TakeCheapest(UnmanagedList<AStarNode> nodes, UnmanagedList<int> open)
    {
        var best = 0;
        for (var i = 1; i < open.Count; i++)
        {
            if (nodes.Array[open.Array[i]].Fn < nodes.Array[open.Array[best]].Fn)
                best = i;
        }
        var number = open.Get(best);
        open.RemoveAt(best);
        return number;
    }

    private static void WritePath(UnmanagedList<AStarNode> nodes, int last, UnmanagedList<int2> path)
    {
        var length = 0;
        for (var i = last; i >= 0; i = nodes.Get(i).Parent)
            length++;
        path.AddCount(Math.Min(length, LongestPath));
        for (var i = last; i >= 0; i = nodes.Get(i).Parent)
        {
            if (--length < path.Count)
                *path[length] = nodes.Get(i).Index;
        }
    }
}
