using System.Runtime.InteropServices;
using Engine.Maths;

namespace Engine.Navigation;

/// <summary>A place on the ground. The empty one is nowhere.</summary>
public struct NavMeshLocation
{
    /// <summary>The piece of ground. Its number is never used for another one.</summary>
    public long Polygon;
    public float3 Position;
}

/// <summary>A search that went well and found the whole way has no flag but "success".</summary>
[Flags]
public enum NavMeshPathStatus
{
    Failure = 1,
    Success = 2,
    InProgress = 4,
    /// <summary>The end can't be reached; the way leads as near as one comes.</summary>
    PartialResult = 8,
    OutOfNodes = 16,
}

/// <summary>
/// Asks where the ground is and how one gets along on it. Any number of jobs may share it, but a search for a path belongs to one at a
/// time, from its begin until its result has been read.
/// </summary>
public sealed class NavMeshQuery
{
    /// <summary>How many pieces of ground one step of an agent looks at.</summary>
    private const int StepPieces = 32;

    [ThreadStatic] private static List<GroundPiece>? _visited;

    private readonly Node[] _nodes;
    private readonly Dictionary<long, int> _numbers;
    private readonly PriorityQueue<int, float> _open;
    private readonly List<long> _path = [];
    private int _nodeCount;
    private int _nearest;
    private bool _wasFull;
    private int _version;
    private int _agentType;
    private int _areaMask;
    private NavMeshLocation _start;
    private NavMeshLocation _end;
    private NavMeshPathStatus _status = NavMeshPathStatus.Failure;

    /// <summary>A search looks at no more pieces of ground than it has nodes.</summary>
    public NavMeshQuery(int nodes)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(nodes);
        _nodes = new Node[nodes];
        _numbers = new(nodes);
        _open = new(nodes * 2);
    }

    /// <summary>Where the way that was found ends: at its target, or as near to that as one comes.</summary>
    public NavMeshLocation End => _end;

    /// <summary>False once an obstacle or the end of the map has taken away the ground there.</summary>
    public bool IsValid(NavMeshLocation location) => NavigationWorld.Find(location.Polygon) is { IsPocket: false };

    /// <summary>The nearest place whose distance along each axis is within the extents; an invalid one if there is none.</summary>
    public NavMeshLocation MapLocation(float3 position, float3 extents, int agentType, int areaMask = -1)
    {
        var (found, shortest) = (default(NavMeshLocation), float.PositiveInfinity);
        foreach (var floor in NavigationWorld.Floors)
        {
            if (floor.Whole.AgentType != agentType || (floor.Whole.AreaBit & areaMask) == 0
                || !IsNearer(floor.Whole.DistanceFromBox(position)))
                continue;
            foreach (var ground in floor.Pieces)
            {
                if (ground.IsPocket || !IsNearer(ground.DistanceFromBox(position)))
                    continue;
                var place = ground.FindNearest(position);
                var way = place - position;
                if (IsNearer(way))
                {
                    found = new() { Polygon = ground.Number, Position = place };
                    shortest = Mathematics.Dot(way, way);
                }
            }
        }
        return found;

        bool IsNearer(float3 way) => Mathematics.Dot(way, way) < shortest
            && MathF.Abs(way.X) <= extents.X && MathF.Abs(way.Y) <= extents.Y && MathF.Abs(way.Z) <= extents.Z;
    }

    /// <summary>
    /// Goes straight towards the target over connected ground, and slides along where it ends. It doesn't go round anything, and stays
    /// where it is when the location isn't valid.
    /// </summary>
    public NavMeshLocation MoveLocation(NavMeshLocation location, float3 target, int areaMask = -1)
    {
        if (NavigationWorld.Find(location.Polygon) is not { } start || CombatUtility.IsNaN(target))
            return location;
        var middle = (location.Position + target) / 2;
        var reach = GroundPiece.DistanceSquared(location.Position, target) / 4 + 1e-4f;
        var (moved, shortest) = (location, float.PositiveInfinity);
        var visited = _visited ??= new(StepPieces);
        visited.Clear();
        visited.Add(start);
        for (var i = 0; i < visited.Count && shortest > 0; i++)
        {
            var ground = visited[i];
            var place = ground.FindNearest(target);
            var distance = GroundPiece.DistanceSquared(place, target);
            if (distance < shortest)
            {
                moved = new() { Polygon = ground.Number, Position = place };
                shortest = distance;
            }
            foreach (var portal in ground.Portals)
            {
                if (visited.Count < StepPieces && (portal.To.AreaBit & areaMask) != 0 && !visited.Contains(portal.To)
                    && GroundPiece.DistanceSquared(portal.FindNearest(middle), middle) <= reach)
                    visited.Add(portal.To);
            }
        }
        return moved;
    }

    /// <summary>Begins to look for the way over areas of the mask. The end's area counts too.</summary>
    public NavMeshPathStatus BeginFindPath(NavMeshLocation start, NavMeshLocation end, int areaMask = -1)
    {
        _start = start;
        _end = end;
        _areaMask = areaMask;
        _path.Clear();
        if (NavigationWorld.Find(start.Polygon) is not { } ground || !IsValid(end))
            return _status = NavMeshPathStatus.Failure;
        _agentType = ground.AgentType;
        _version = NavigationWorld.Version;
        _nodeCount = 0;
        _nearest = 0;
        _wasFull = false;
        _numbers.Clear();
        _open.Clear();
        Reach(ground, -1, start.Position, 0);
        return _status = NavMeshPathStatus.InProgress;
    }

    /// <summary>Goes on for so many pieces of ground at most. Where the ground has changed meanwhile, the search begins anew.</summary>
    public NavMeshPathStatus UpdateFindPath(int iterations)
    {
        if (_status == NavMeshPathStatus.InProgress && _version != NavigationWorld.Version)
            BeginFindPath(Renew(_start), Renew(_end), _areaMask);
        for (; _status == NavMeshPathStatus.InProgress && iterations > 0; iterations--)
        {
            if (!_open.TryDequeue(out var current, out _))
            {
                ComeNear();
                _status = NavMeshPathStatus.Success | NavMeshPathStatus.PartialResult | (_wasFull ? NavMeshPathStatus.OutOfNodes : 0);
                break;
            }
            ref var node = ref _nodes[current];
            if (node.IsClosed)
                continue;
            node.IsClosed = true;
            if (node.Ground.Number == _end.Polygon)
            {
                _nearest = current;
                _status = NavMeshPathStatus.Success;
                break;
            }
            foreach (var portal in node.Ground.Portals)
            {
                if ((portal.To.AreaBit & _areaMask) == 0)
                    continue;
                var place = portal.Cross(node.Position, _end.Position);
                Reach(portal.To, current, place, node.Cost + Mathematics.Length(place - node.Position));
            }
        }
        return _status;
    }

    /// <summary>Ends the search and returns how many pieces of ground the way crosses, the first and the last included.</summary>
    public int EndFindPath()
    {
        _path.Clear();
        if ((_status & NavMeshPathStatus.Success) != 0)
        {
            for (var number = _nearest; number >= 0; number = _nodes[number].Previous)
                _path.Add(_nodes[number].Ground.Number);
            _path.Reverse();
        }
        _status = NavMeshPathStatus.Failure;
        return _path.Count;
    }

    /// <summary>Copies as much of the way as there is room for, and returns how much that was.</summary>
    public int GetPath(Span<long> polygons)
    {
        var count = Math.Min(polygons.Length, _path.Count);
        CollectionsMarshal.AsSpan(_path)[..count].CopyTo(polygons);
        return count;
    }

    /// <summary>The ends of the edge between two neighbours, as one sees them who walks from the first to the second.</summary>
    public bool GetPortalPoints(long from, long to, out float3 left, out float3 right)
    {
        left = default;
        right = default;
        foreach (var portal in NavigationWorld.Find(from)?.Portals ?? [])
        {
            if (portal.To.Number != to)
                continue;
            left = portal.Left;
            right = portal.Right;
            return true;
        }
        return false;
    }

    private NavMeshLocation Renew(NavMeshLocation location) =>
        IsValid(location) ? location : MapLocation(location.Position, float3.One, _agentType, _areaMask);

    /// <summary>Lets the way end at the place nearest to its target, among all ground that was reached.</summary>
    private void ComeNear()
    {
        var target = _end.Position;
        var shortest = float.PositiveInfinity;
        for (var i = 0; i < _nodeCount; i++)
        {
            var place = _nodes[i].Ground.FindNearest(target);
            var distance = GroundPiece.DistanceSquared(place, target);
            if (distance >= shortest)
                continue;
            shortest = distance;
            _nearest = i;
            _end = new() { Polygon = _nodes[i].Ground.Number, Position = place };
        }
    }

    private void Reach(GroundPiece ground, int previous, float3 position, float cost)
    {
        if (!_numbers.TryGetValue(ground.Number, out var number))
        {
            if (_nodeCount == _nodes.Length)
            {
                _wasFull = true;
                return;
            }
            _numbers.Add(ground.Number, number = _nodeCount++);
            _nodes[number] = new() { Ground = ground, Cost = float.PositiveInfinity };
        }
        ref var node = ref _nodes[number];
        if (node.IsClosed || cost >= node.Cost)
            return;
        node.Previous = previous;
        node.Position = position;
        node.Cost = cost;
        _open.Enqueue(number, cost + Mathematics.Length(_end.Position - position));
    }

    private struct Node
    {
        public GroundPiece Ground;
        public int Previous;
        public float3 Position;
        public float Cost;
        public bool IsClosed;
    }
}
