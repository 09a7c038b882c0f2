/*
 * Trims a mesh to its filled part by clipping each triangle against one or two lines. The mesh is
 * first copied into static lists and emptied, then the pieces that remain are added back to it.
 * Straight fills need one line; round ones need a line through the middle and a turned one, in two
 * passes beyond half. Polygon carries the current triangle from Clip to Add, so two cuts must not
 * overlap.
 */
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>Cuts a mesh down to the part that an image shows while it isn't filled.</summary>
internal static class MeshCut
{
    // Work space; meshes are filled on the main thread only.
    private static readonly List<CanvasVertex> Vertices = [];
    private static readonly List<int> Indices = [];
    private static readonly List<CanvasPart> Parts = [];
    private static readonly List<CanvasVertex> Polygon = [];
    private static readonly List<CanvasVertex> Rest = [];

    /// <summary>A line to cut along. What lies on the side that its direction points to is cut off.</summary>
    private readonly record struct Line(float2 Direction, float Distance)
    {
        /// <summary>
        /// Positive on the side that is cut off, 0 on the line. It is a true distance only because
        /// the directions used here have length 1, which the fade relies on.
        /// </summary>
        public float Beyond(float2 point) => float2.Dot(point, Direction) - Distance;

        public Line Reversed => new(-Direction, -Distance);
    }

    public static void Cut(this CanvasMesh mesh, Rect area, FillDirection direction, float amount, float pixelsPerUnit)
    {
        Take(mesh);
        if (direction is FillDirection.Right or FillDirection.Up)
        {
            var axis = direction == FillDirection.Right ? float2.UnitX : float2.UnitY;
            var length = float2.Dot(area.Size, axis);
            // The filled length is rounded to whole pixels, so the edge moves in pixel steps: 25
            // units at 0.5 and one pixel a unit give 12.
            var edge = float2.Dot(area.Min, axis) + MathF.Round(length * amount * pixelsPerUnit) / pixelsPerUnit;
            Refill(mesh, [new(axis, edge)], 0);
            return;
        }
        // The first edge stands straight above the middle, the second turns away from it.
        var side = direction == FillDirection.Clockwise ? 1 : -1;
        var angle = amount * MathF.Tau;
        // Clockwise at 0.25 this is (0, -1), which cuts off all below the centre, while middle
        // cuts off all to its left. The upper right quarter remains.
        var turned = new float2(side * MathF.Cos(angle), -MathF.Sin(angle));
        var middle = new Line(new(-side, 0), -side * area.Center.X);
        var end = new Line(turned, float2.Dot(turned, area.Center));
        var halfPixel = 0.5f / pixelsPerUnit;
        // Two lines together can keep at most half a turn. Beyond that, the first half is kept
        // whole and the second pass adds the rest from the other side of the middle.
        if (amount <= 0.5f)
        {
            Refill(mesh, [middle, end], halfPixel);
            return;
        }
        Refill(mesh, [middle], 0);
        Refill(mesh, [middle.Reversed, end], halfPixel);
    }

    private static void Take(CanvasMesh mesh)
    {
        Vertices.Clear();
        Indices.Clear();
        Parts.Clear();
        Vertices.AddRange(mesh.Vertices);
        Indices.AddRange(mesh.Indices);
        Parts.AddRange(mesh.Parts);
        // Clearing has to come after the copies. The mesh must have at least one part, whose
        // texture it starts with again.
        mesh.Clear(Parts[0].Texture);
    }

    /// <summary>Adds what all lines keep. Across the last one, which may lie askew, the colour fades over a pixel.</summary>
    private static void Refill(CanvasMesh mesh, ReadOnlySpan<Line> lines, float fade)
    {
        foreach (var part in Parts)
        {
            mesh.SetTexture(part.Texture);
            for (var i = part.FirstIndex; i < part.FirstIndex + part.IndexCount; i += 3)
            {
                Polygon.Clear();
                for (var corner = 0; corner < 3; corner++)
                    Polygon.Add(Vertices[Indices[i + corner]]);
                foreach (var line in lines[..^1])
                    Clip(line);
                var last = lines[^1];
                if (fade == 0)
                {
                    Clip(last);
                    Add(mesh);
                    continue;
                }
                // The solid piece and the fading strip are both cut from this same polygon, and
                // the first cut uses it up.
                Rest.Clear();
                Rest.AddRange(Polygon);
                Clip(last with { Distance = last.Distance - fade });
                Add(mesh);
                Polygon.Clear();
                Polygon.AddRange(Rest);
                Clip(last with { Distance = last.Distance + fade });
                Clip((last with { Distance = last.Distance - fade }).Reversed);
                for (var corner = 0; corner < Polygon.Count; corner++)
                {
                    var vertex = Polygon[corner];
                    // Alpha falls evenly across the strip: the full value at -fade, half on the
                    // line, 0 at +fade.
                    vertex.Colour = vertex.Colour with { W = vertex.Colour.W * (0.5f - last.Beyond(vertex.Position) / (fade * 2)) };
                    Polygon[corner] = vertex;
                }
                Add(mesh);
            }
        }
    }

    /// <summary>Cuts off what lies beyond the line.</summary>
    private static void Clip(Line line)
    {
        // New corners are appended behind the old ones, which are still read until the last step
        // removes them; count therefore stays fixed. An empty polygon stays empty.
        for (int i = 0, count = Polygon.Count; i < count; i++)
        {
            var (from, to) = (Polygon[i], Polygon[(i + 1) % count]);
            var (a, b) = (line.Beyond(from.Position), line.Beyond(to.Position));
            if (a <= 0)
                Polygon.Add(from);
            // A corner exactly on the line is kept above and makes no crossing, so it isn't added
            // twice. Distances of -1 and 3 put the crossing at 0.25 of the way.
            if (a < 0 && b > 0 || a > 0 && b < 0)
                Polygon.Add(Mix(from, to, a / (a - b)));
            if (i == count - 1)
                Polygon.RemoveRange(0, count);
        }
    }

    private static CanvasVertex Mix(CanvasVertex a, CanvasVertex b, float part) =>
        new(float2.Lerp(a.Position, b.Position, part), float2.Lerp(a.Uv, b.Uv, part), float4.Lerp(a.Colour, b.Colour, part));

    private static void Add(CanvasMesh mesh)
    {
        // A triangle cut off wholly, or touching the line with just a corner or a side, leaves
        // nothing to draw.
        if (Polygon.Count < 3)
            return;
        var first = mesh.VertexCount;
        foreach (var vertex in Polygon)
            mesh.AddVertex(vertex.Position, vertex.Colour, vertex.Uv);
        // A fan from the first corner suffices because a triangle cut by straight lines stays
        // convex; four corners give 0, 1, 2 and 0, 2, 3.
        for (var i = 2; i < Polygon.Count; i++)
            mesh.AddTriangle(first, first + i - 1, first + i);
    }
}
