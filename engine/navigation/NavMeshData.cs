using Engine.Content;
using Engine.Objects;

namespace Engine.Navigation;

/// <summary>A flat convex piece of ground.</summary>
[Authored]
public sealed class NavMeshPolygon
{
    /// <summary>The area, from 0 to 31. Agents walk only in the areas of their mask.</summary>
    public int Area;

    /// <summary>The corners, in either direction around it.</summary>
    public float3[] Points = [];
}

/// <summary>
/// Where the middle of an agent of one type may stand: the walls are already further off than its radius. Pieces whose edges meet are
/// connected, also where one edge meets several.
/// </summary>
public sealed class NavMeshData : ScriptableAsset
{
    /// <summary>How far off the middle of the ground a corner may lie and the piece still counts as flat.</summary>
    private const float LargestBump = 0.1f;

    private List<NavMeshPolygon> _polygons = [];

    public int AgentType;

    /// <summary>The radius of an agent, and so its least distance from obstacles.</summary>
    public float AgentRadius = 0.5f;

    /// <summary>The height of an agent, which passes under everything that hangs higher.</summary>
    public float AgentHeight = 2;

    public List<NavMeshPolygon> Polygons
    {
        get => _polygons;
        set
        {
            for (var i = 0; i < value.Count; i++)
                Check(value[i], i);
            _polygons = value;
        }
    }

    /// <summary>The lowest and the highest coordinates of all corners.</summary>
    public (float3 Lowest, float3 Highest) Bounds => GroundPiece.FindBox(_polygons.SelectMany(polygon => polygon.Points));

    private static void Check(NavMeshPolygon polygon, int number)
    {
        if (polygon.Area is < 0 or > 31)
            throw new ArgumentException($"the area of polygon {number} isn't from 0 to 31");
        var points = polygon.Points;
        var (left, right) = (0, 0);
        for (var i = 0; i < points.Length; i++)
        {
            var turn = GroundPiece.TurnAt(points, i);
            left += turn > 0 ? 1 : 0;
            right += turn < 0 ? 1 : 0;
        }
        if (Math.Min(left, right) > 0 || Math.Max(left, right) < 3)
            throw new ArgumentException($"polygon {number} isn't convex, seen from above");
        var ground = new GroundPiece(points, 0, 0);
        if (Array.Exists(points, point => MathF.Abs(ground.HeightAt(point) - point.Y) > LargestBump))
            throw new ArgumentException($"polygon {number} isn't flat");
    }
}
