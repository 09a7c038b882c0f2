using Engine.Jobs;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Navigation;

/// <summary>
/// The ground on which agents find their ways: the data of all maps that run, without what obstacles cut out. It changes on the main
/// thread only, after all jobs have ended.
/// </summary>
public static class NavigationWorld
{
    /// <summary>The area up to which ground that is cut off counts as a pocket, in square units.</summary>
    private const float LargestPocket = 3;

    private static readonly Dictionary<int, Floor[]> Maps = [];
    private static readonly Dictionary<long, GroundPiece> Pieces = [];
    private static int _lastHandle;
    private static long _lastPiece;
    private static bool _holesHaveChanged;

    static NavigationWorld() => FrameLoop.Began += Carve;

    /// <summary>A version that grows with every change.</summary>
    internal static int Version { get; private set; }

    internal static List<Floor> Floors { get; } = [];

    /// <summary>Returns the handle with which the ground is removed again. It is never 0.</summary>
    public static int Add(NavMeshData data, float3 position, Quaternion rotation)
    {
        JobSystem.CompleteAll();
        var place = float4x4.Transformation(position, rotation, float3.One);
        var floors = data.Polygons.Select(polygon => new Floor(
            new(Array.ConvertAll(polygon.Points, place.Point), data.AgentType, polygon.Area),
            data.AgentRadius, data.AgentHeight)).ToArray();
        foreach (var floor in floors)
        {
            Floors.Add(floor);
            Cut(floor, FindHoles(floor));
        }
        Maps.Add(++_lastHandle, floors);
        FindPockets();
        Version++;
        return _lastHandle;
    }

    /// <summary>Ignores a handle that was removed before.</summary>
    public static void Remove(int handle)
    {
        if (!Maps.Remove(handle, out var floors))
            return;
        JobSystem.CompleteAll();
        foreach (var floor in floors)
            Clear(floor);
        Floors.RemoveAll(floors.Contains);
        FindPockets();
        Version++;
    }

    /// <summary>Cuts out of the ground what obstacles cover. Each frame begins with it; who can't wait for the next may call it.</summary>
    public static void Carve()
    {
        foreach (var obstacle in NavMeshObstacle.Live)
            obstacle.Watch();
        if (!_holesHaveChanged)
            return;
        _holesHaveChanged = false;
        JobSystem.CompleteAll();
        foreach (var floor in Floors)
        {
            var holes = FindHoles(floor);
            if (holes.AsSpan().SequenceEqual(floor.Holes))
                continue;
            Clear(floor);
            Cut(floor, holes);
        }
        FindPockets();
        Version++;
    }

    internal static void MarkHoles() => _holesHaveChanged = true;

    internal static GroundPiece? Find(long number) => Pieces.GetValueOrDefault(number);

    private static Hole[] FindHoles(Floor floor) =>
        [.. NavMeshObstacle.Live.Select(obstacle => obstacle.Hole).OfType<Hole>()
            .Where(hole => floor.Whole.Touches(hole, floor.AgentRadius, floor.AgentHeight))];

    private static void Cut(Floor floor, Hole[] holes)
    {
        List<GroundPiece> pieces = [floor.Whole];
        foreach (var hole in holes)
        {
            var left = new List<GroundPiece>();
            foreach (var piece in pieces)
                piece.Subtract(hole, floor.AgentRadius, left);
            pieces = left;
        }
        floor.Holes = holes;
        var neighbours = Floors.FindAll(other => floor.Whole.IsBeside(other.Whole));
        foreach (var piece in pieces)
        {
            foreach (var neighbour in neighbours)
            {
                foreach (var other in neighbour.Pieces)
                    piece.Connect(other);
            }
            piece.Number = ++_lastPiece;
            Pieces.Add(piece.Number, piece);
            floor.Pieces.Add(piece);
        }
    }

    /// <summary>
    /// Finds the rests between obstacles: nobody who is sent there arrives, and nobody who is there gets out. Nearly all pieces are too
    /// large by themselves, and the search around the others ends as soon as it has found enough ground.
    /// </summary>
    private static void FindPockets()
    {
        foreach (var piece in Floors.SelectMany(floor => floor.Pieces))
            piece.IsPocket = piece.Area <= LargestPocket && IsCutOff(piece);
    }

    private static bool IsCutOff(GroundPiece piece)
    {
        List<GroundPiece> region = [piece];
        var area = 0f;
        for (var i = 0; i < region.Count; i++)
        {
            area += region[i].Area;
            if (area > LargestPocket)
                return false;
            region.AddRange(region[i].Portals.Select(portal => portal.To).Where(next => !region.Contains(next)).Distinct());
        }
        return true;
    }

    private static void Clear(Floor floor)
    {
        foreach (var piece in floor.Pieces)
        {
            Pieces.Remove(piece.Number);
            foreach (var portal in piece.Portals)
                portal.To.Portals.RemoveAll(back => back.To == piece);
            piece.Portals.Clear();
        }
        floor.Pieces.Clear();
    }
}

/// <summary>A polygon of the data in its place, and what the holes leave of it.</summary>
internal sealed class Floor(GroundPiece whole, float agentRadius, float agentHeight)
{
    public GroundPiece Whole { get; } = whole;
    public float AgentRadius { get; } = agentRadius;
    public float AgentHeight { get; } = agentHeight;
    public Hole[] Holes { get; set; } = [];
    public List<GroundPiece> Pieces { get; } = [];
}
