using Engine.Maths;
using Engine.Objects;

namespace Framework.Presentation;

/// <summary>A point of a sampled path.</summary>
/// <param name="Position">In the world.</param>
/// <param name="Normal">The direction that is up there.</param>
/// <param name="Time">The part of the path's length that lies before the point.</param>
public readonly record struct PathPoint(float3 Position, float3 Normal, float Time);

/// <summary>A path through the world whose corners are rounded with Bézier curves.</summary>
public class CurvedPath : Behaviour
{
    /// <summary>The number of lines that form a rounded corner.</summary>
    private const int LinesPerCorner = 6;

    /// <summary>Points that are nearer to each other than this are one.</summary>
    private const float Nearest = 0.001f;

    public float3[] Corners = [];

    /// <summary>The distance from a corner at which its curve begins.</summary>
    public float Rounding = 1.5f;

    /// <summary>The points of the path, none of which lies on the one before. A path without a length has fewer than two.</summary>
    public PathPoint[] Sample(out float length)
    {
        var places = new List<float3>();
        for (var i = 0; i < Corners.Length; i++)
        {
            if (i == 0 || i == Corners.Length - 1 || Rounding <= 0)
            {
                Add(places, Corners[i]);
                continue;
            }
            var (from, to) = (Cut(Corners[i], Corners[i - 1]), Cut(Corners[i], Corners[i + 1]));
            for (var line = 0; line <= LinesPerCorner; line++)
            {
                var part = (float)line / LinesPerCorner;
                Add(places, Mathematics.Lerp(Mathematics.Lerp(from, Corners[i], part), Mathematics.Lerp(Corners[i], to, part), part));
            }
        }
        length = 0;
        for (var i = 1; i < places.Count; i++)
            length += float3.Distance(places[i - 1], places[i]);
        var points = new PathPoint[places.Count];
        var walked = 0f;
        for (var i = 0; i < points.Length; i++)
        {
            walked += i > 0 ? float3.Distance(places[i - 1], places[i]) : 0;
            points[i] = new(places[i], float3.UnitY, i == points.Length - 1 ? 1 : walked / length);
        }
        return points;
    }

    /// <summary>Where the curve of a corner begins on the side of its neighbour. Two curves share a short side.</summary>
    private float3 Cut(float3 corner, float3 neighbour)
    {
        var side = neighbour - corner;
        var size = Mathematics.Length(side);
        return size > Nearest ? corner + side * MathF.Min(Rounding / size, 0.5f) : corner;
    }

    private static void Add(List<float3> places, float3 place)
    {
        if (places.Count == 0 || float3.Distance(places[^1], place) > Nearest)
            places.Add(place);
    }
}
