using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>
/// Finds how open to the sky each corner of a model is, standing on the ground with all parts in their places. Where a face is too coarse
/// to show how the light falls off, it is divided.
/// </summary>
internal static class Occlusion
{
    /// <summary>What lies farther away takes no light, and what touches takes this part of it.</summary>
    private const float Range = 1.8f, Strength = 0.9f;

    private const int Rays = 32;

    /// <summary>Faces are divided as long as the middle of an edge is so much lighter or darker than its ends say.</summary>
    private const float Tolerance = 0.08f;
    private const float ShortestEdge = 0.24f;
    public const int MostRounds = 4;

    /// <summary>Samples lie a little inside and above their faces, clear of what touches there.</summary>
    private const float Clearance = 0.01f;

    private static readonly float3[] Directions = [.. Enumerable.Range(0, Rays).Select(SpreadDirection)];

    /// <param name="model">A model as it was made.</param>
    /// <param name="rounds">How often faces may be divided.</param>
    public static ModelData Bake(ModelData model, int rounds = MostRounds)
    {
        var places = new float4x4[model.Parts.Count];
        for (var i = 0; i < places.Length; i++)
        {
            var part = model.Parts[i];
            var place = float4x4.Transformation(part.Position, part.Rotation, part.Scale);
            places[i] = part.Parent < 0 ? place : places[part.Parent] * place;
        }
        var faces = model.Parts.Select(Faces).ToArray();
        var tree = new RayTree([.. faces.SelectMany((part, i) => part.Select(face =>
            (places[i].Point(face.A), places[i].Point(face.B), places[i].Point(face.C))))]);
        return model with
        {
            Parts = [.. model.Parts.Select((part, i) => part.Bones.Count > 0 || IsRound(part)
                ? BakeCorners(part, places[i], tree)
                : Bake(part, faces[i], places[i], tree, rounds))],
        };
    }

    /// <summary>Whether light is meant to run smoothly over the edges of a part.</summary>
    private static bool IsRound(ModelPart part)
    {
        for (var i = 0; i < part.Indices.Count; i += 3)
        {
            if (Mathematics.Dot(part.Normals[part.Indices[i]], part.Normals[part.Indices[i + 1]]) < 0.999f)
                return true;
        }
        return false;
    }

    private static ModelPart BakeCorners(ModelPart part, float4x4 place, RayTree tree)
    {
        for (var i = 0; i < part.Positions.Count; i++)
        {
            var normal = Mathematics.Normalise(place.Direction(part.Normals[i]));
            part.Occlusion[i] = Openness(tree, place.Point(part.Positions[i]) + normal * Clearance, normal);
        }
        return part;
    }

    private static ModelPart Bake(ModelPart part, List<Face> faces, float4x4 place, RayTree tree, int rounds)
    {
        var samples = new Dictionary<Spot, float>();
        for (var round = 0; ; round++)
        {
            Sample(faces, place, tree, samples);
            var divided = new HashSet<Edge>();
            foreach (var face in faces)
            {
                foreach (var (a, b) in face.Edges)
                {
                    if (!CanDivide(a, b))
                        continue;
                    var ends = (samples[new(a, face.Normal)] + samples[new(b, face.Normal)]) / 2;
                    if (MathF.Abs(samples[new((a + b) / 2, face.Normal)] - ends) > Tolerance)
                        divided.Add(new(a, b));
                }
            }
            if (round == rounds || divided.Count == 0)
                return Weld(part, faces, samples);
            faces = [.. faces.SelectMany(face => face.Divide(divided))];
        }
    }

    private static bool CanDivide(float3 a, float3 b) => Mathematics.Length(a - b) > ShortestEdge * 2;

    /// <summary>Adds the missing values of all corners and of the middles of edges that can be divided.</summary>
    private static void Sample(List<Face> faces, float4x4 place, RayTree tree, Dictionary<Spot, float> samples)
    {
        var missing = new Dictionary<Spot, (float3 Point, float3 Normal, float3 Inwards)>();
        foreach (var face in faces)
        {
            var middle = (face.A + face.B + face.C) / 3;
            foreach (var (a, b) in face.Edges)
            {
                foreach (var point in CanDivide(a, b) ? (ReadOnlySpan<float3>)[a, (a + b) / 2] : [a])
                {
                    var spot = new Spot(point, face.Normal);
                    if (samples.ContainsKey(spot))
                        continue;
                    missing.TryGetValue(spot, out var known);
                    missing[spot] = (point, face.Normal, known.Inwards + Mathematics.Normalise(middle - point));
                }
            }
        }
        var found = missing.ToArray();
        var values = new float[found.Length];
        Parallel.For(0, found.Length, i =>
        {
            var (point, normal, inwards) = found[i].Value;
            var inside = Mathematics.Length(inwards) > 0.01f ? Mathematics.Normalise(inwards) * Clearance : default;
            values[i] = Openness(tree, place.Point(point + inside + normal * (Clearance / 4)),
                Mathematics.Normalise(place.Direction(normal)));
        });
        for (var i = 0; i < found.Length; i++)
            samples.Add(found[i].Key, values[i]);
    }

    private static float Openness(RayTree tree, float3 point, float3 normal)
    {
        var side = Mathematics.Normalise(Mathematics.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? new(0, 1, 0) : new(1, 0, 0)));
        var other = Mathematics.Cross(normal, side);
        var sum = 0f;
        foreach (var spread in Directions)
        {
            var direction = side * spread.X + other * spread.Y + normal * spread.Z;
            // The ground is a part of every scene.
            var limit = direction.Y < 0 ? MathF.Min(Range, MathF.Max(0, point.Y / -direction.Y)) : Range;
            sum += 1 - Strength * MathF.Sqrt(1 - tree.Reach(point, direction, limit) / Range);
        }
        return sum / Rays;
    }

    /// <summary>Evenly spread round z, the closer to it the denser: as light counts that falls on a surface.</summary>
    private static float3 SpreadDirection(int index)
    {
        const float goldenTurn = 2.3999632f;
        var up = (index + 0.5f) / Rays;
        var radius = MathF.Sqrt(up);
        return new(radius * MathF.Cos(index * goldenTurn), radius * MathF.Sin(index * goldenTurn), MathF.Sqrt(1 - up));
    }

    private static List<Face> Faces(ModelPart part)
    {
        var faces = new List<Face>();
        for (var i = 0; i < part.Indices.Count; i += 3)
        {
            var (a, b, c) = (part.Indices[i], part.Indices[i + 1], part.Indices[i + 2]);
            faces.Add(new(part.Positions[a], part.Positions[b], part.Positions[c], part.Normals[a], part.Uv[a], part.Glow[a]));
        }
        return faces;
    }

    /// <summary>Merges corners that are alike, and makes the part of the divided faces.</summary>
    private static ModelPart Weld(ModelPart part, List<Face> faces, Dictionary<Spot, float> samples)
    {
        var baked = new ModelPart(part.Name, part.Parent, part.Position, part.Rotation, part.Scale);
        var known = new Dictionary<(Spot, float2, float), int>();
        foreach (var face in faces)
        {
            foreach (var corner in (ReadOnlySpan<float3>)[face.A, face.B, face.C])
            {
                var spot = new Spot(corner, face.Normal);
                if (!known.TryGetValue((spot, face.Uv, face.Glow), out var index))
                {
                    known.Add((spot, face.Uv, face.Glow), index = baked.Positions.Count);
                    baked.Positions.Add(corner);
                    baked.Normals.Add(face.Normal);
                    baked.Uv.Add(face.Uv);
                    baked.Glow.Add(face.Glow);
                    baked.Occlusion.Add(samples[spot]);
                }
                baked.Indices.Add(index);
            }
        }
        return baked;
    }

    /// <summary>A place that is the same whatever the last bits of its numbers are.</summary>
    private readonly record struct Place(int X, int Y, int Z)
    {
        public Place(float3 p, float steps) : this((int)MathF.Round(p.X * steps),
            (int)MathF.Round(p.Y * steps), (int)MathF.Round(p.Z * steps))
        { }
    }

    private readonly record struct Spot(Place Point, Place Normal)
    {
        public Spot(float3 point, float3 normal) : this(new Place(point, 4096), new Place(normal, 256)) { }
    }

    private readonly record struct Edge(Place Low, Place High)
    {
        public Edge(float3 a, float3 b) : this(new Place(a, 4096), new Place(b, 4096))
        {
            if ((Low.X, Low.Y, Low.Z).CompareTo((High.X, High.Y, High.Z)) > 0)
                (Low, High) = (High, Low);
        }
    }

    private readonly record struct Face(float3 A, float3 B, float3 C, float3 Normal, float2 Uv, float Glow)
    {
        public (float3, float3)[] Edges => [(A, B), (B, C), (C, A)];

        /// <summary>Neighbours divide an edge that they share in the same place, so that no gap opens.</summary>
        public IEnumerable<Face> Divide(HashSet<Edge> divided)
        {
            var (ab, bc, ca) = (divided.Contains(new(A, B)), divided.Contains(new(B, C)), divided.Contains(new(C, A)));
            float3 a = A, b = B, c = C;
            // Turned so that the first edge is divided, and the last one only if all are.
            if (!ab && !bc && !ca)
                return [this];
            while (!ab || ca && !bc)
            {
                (a, b, c) = (b, c, a);
                (ab, bc, ca) = (bc, ca, ab);
            }
            float3 x = (a + b) / 2, y = (b + c) / 2, z = (c + a) / 2;
            if (!bc)
                return [this with { A = a, B = x, C = c }, this with { A = x, B = b, C = c }];
            if (!ca)
                return [this with { A = x, B = b, C = y }, this with { A = a, B = x, C = y }, this with { A = a, B = y, C = c }];
            return [
                this with { A = a, B = x, C = z }, this with { A = x, B = b, C = y },
                this with { A = z, B = y, C = c }, this with { A = x, B = y, C = z }];
        }
    }
}
