using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Map;

/// <summary>A tile that a search has visited.</summary>
/// <param name="Index">The tile.</param>
/// <param name="Parent">The index of the visited tile from which this one is reached, or -1 for the first.</param>
/// <param name="Wights">The cost from the start, the lowest possible cost to the end, and their sum.</param>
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

    /// <summary>The cost of a blocked tile, which is high enough that the path leads around it if possible.</summary>
    private const int BlockedCost = 100;

    private static readonly int2[] Neighbours = [new(-1, 0), new(1, 0), new(0, 1), new(0, -1)];

    /// <summary>
    /// Finds the cheapest path from tile to tile, with the A* algorithm. Of a longer path only the first 64 tiles are kept. If the end
    /// lies outside the map, the path is empty.
    /// </summary>
    /// <param name="map">The map to search.</param>
    /// <param name="start">The first tile of the path.</param>
    /// <param name="end">The last tile of the path.</param>
    /// <param name="pathIndexes">The list for the path. If it is null, it is created, and the caller must dispose it.</param>
    /// <param name="frame">The frame for which reserved tiles count as blocked.</param>
    /// <param name="mask">The layers that are walkable.</param>
    public static void AStarPathFind(
        this NativeTiledMap map, int2 start, int2 end, ref UnmanagedList<int2> pathIndexes, int frame, TileLayerMask mask)
    {
        if (pathIndexes.IsNull)
            pathIndexes = new(LongestPath, AllocatorKind.Persistent);
        pathIndexes.Clear();
        var nodes = new UnmanagedList<AStarNode>(LongestPath, AllocatorKind.Temporary);
        // The indexes of nodes that are still to be expanded, the oldest first.
        var open = new UnmanagedList<int>(LongestPath, AllocatorKind.Temporary);
        // The index of each tile's node, or -1 if the node was expanded.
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

    /// <summary>Removes the cheapest node from the open ones. Among equal ones it is the oldest.</summary>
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
