using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using Engine.Maths;

namespace Engine.Drawing.Models;

/// <summary>Triangles in nested boxes, so that a ray meets few of them.</summary>
public sealed class RayTree
{
    /// <summary>How many boxes or triangles are looked at together.</summary>
    private const int Width = 4;

    /// <summary>A distance beyond the size of any model or place.</summary>
    private const float Beyond = 1000;

    /// <summary>Units between the places at which a triangle is looked at.</summary>
    private const float Spacing = 1;

    private readonly List<Boxes> _boxes = [];
    private readonly List<Triangles> _triangles = [];

    public RayTree((float3 A, float3 B, float3 C)[] triangles)
    {
        if (triangles.Length > 0)
            AddBoxes(triangles);
    }

    /// <summary>Whether some of a triangle, which may be one of these, is seen from far away in one of the directions.</summary>
    public bool Shows(float3 a, float3 b, float3 c, ReadOnlySpan<float3> directions)
    {
        var middle = (a + b + c) / 3;
        var above = Mathematics.Normalise(Mathematics.Cross(b - a, c - a)) * 0.001f;
        if (Shows(middle + above, directions))
            return true;
        var longest = MathF.Max(Mathematics.Length(b - a), MathF.Max(Mathematics.Length(c - b), Mathematics.Length(a - c)));
        var steps = Math.Max(2, (int)MathF.Ceiling(longest / Spacing));
        for (var i = 0; i <= steps; i++)
        {
            for (var j = 0; j <= steps - i; j++)
            {
                var point = a + (b - a) * (i / (float)steps) + (c - a) * (j / (float)steps);
                // What touches the border would hide it.
                if (Shows(Mathematics.Lerp(point, middle, 0.1f) + above, directions))
                    return true;
            }
        }
        return false;
    }

    private bool Shows(float3 point, ReadOnlySpan<float3> directions)
    {
        foreach (var direction in directions)
        {
            if (Reach(point, direction, Beyond, isAnyEnough: true) >= Beyond)
                return true;
        }
        return false;
    }

    /// <summary>The distance to the nearest triangle, or to any that is met, or the limit.</summary>
    public float Reach(float3 origin, float3 direction, float limit, bool isAnyEnough = false)
    {
        var far = limit;
        if (_boxes.Count == 0)
            return limit;
        var boxes = CollectionsMarshal.AsSpan(_boxes);
        var triangles = CollectionsMarshal.AsSpan(_triangles);
        var ray = new Ray(origin, direction);
        Span<(int Place, float Distance)> waiting = stackalloc (int, float)[128];
        var count = 1;
        waiting[0] = default;
        while (count > 0)
        {
            var (place, distance) = waiting[--count];
            if (distance > limit)
                continue;
            if (place < 0)
            {
                limit = triangles[~place].Meet(ray, limit);
                if (isAnyEnough && limit < far)
                    return limit;
                continue;
            }
            ref readonly var box = ref boxes[place];
            var first = count;
            for (var met = box.Meet(ray, limit, out var distances); met != 0; met &= met - 1)
            {
                var i = BitOperations.TrailingZeroCount(met);
                (int Place, float Distance) next = (box.Inside[i], distances[i]);
                // The nearest comes last, and is looked at first.
                var at = count++;
                for (; at > first && waiting[at - 1].Distance < next.Distance; at--)
                    waiting[at] = waiting[at - 1];
                waiting[at] = next;
            }
        }
        return limit;
    }

    /// <summary>Adds the boxes round these triangles, with all that is inside them, and returns their place.</summary>
    private int AddBoxes(Span<(float3 A, float3 B, float3 C)> triangles)
    {
        var place = _boxes.Count;
        _boxes.Add(default);
        var boxes = new Boxes();
        var (low, high) = Halve(triangles);
        var (first, second) = Halve(triangles[..low]);
        var (third, fourth) = Halve(triangles[low..]);
        var start = 0;
        Span<int> counts = [first, second, third, fourth];
        for (var i = 0; i < Width; i++)
        {
            var part = triangles.Slice(start, counts[i]);
            start += counts[i];
            boxes.Put(i, part, part.Length > Width ? AddBoxes(part) : AddTriangles(part));
        }
        _boxes[place] = boxes;
        return place;
    }

    private int AddTriangles(ReadOnlySpan<(float3 A, float3 B, float3 C)> triangles)
    {
        _triangles.Add(new(triangles));
        return ~(_triangles.Count - 1);
    }

    /// <summary>Sorts triangles along their longest side, and returns how many belong to each half.</summary>
    private static (int Low, int High) Halve(Span<(float3 A, float3 B, float3 C)> triangles)
    {
        var (min, max) = Measure(triangles);
        var size = max - min;
        var axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        triangles.Sort((a, b) => (a.A + a.B + a.C)[axis].CompareTo((b.A + b.B + b.C)[axis]));
        // Only the last group of triangles isn't full.
        var low = Math.Min(triangles.Length, (triangles.Length / 2 + Width - 1) / Width * Width);
        return (low, triangles.Length - low);
    }

    private static (float3 Min, float3 Max) Measure(ReadOnlySpan<(float3 A, float3 B, float3 C)> triangles)
    {
        float3 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var (a, b, c) in triangles)
        {
            min = float3.Min(min, float3.Min(a, float3.Min(b, c)));
            max = float3.Max(max, float3.Max(a, float3.Max(b, c)));
        }
        return (min, max);
    }

    /// <summary>Four numbers for each direction, of four boxes or triangles.</summary>
    private struct Four
    {
        public Vector128<float> X, Y, Z;

        public Four(float3 all)
        {
            X = Vector128.Create(all.X);
            Y = Vector128.Create(all.Y);
            Z = Vector128.Create(all.Z);
        }

        public static Four operator -(in Four a, in Four b) => new() { X = a.X - b.X, Y = a.Y - b.Y, Z = a.Z - b.Z };

        public static Four operator *(in Four a, in Four b) => new() { X = a.X * b.X, Y = a.Y * b.Y, Z = a.Z * b.Z };

        public static Four Cross(in Four a, in Four b) =>
            new() { X = a.Y * b.Z - a.Z * b.Y, Y = a.Z * b.X - a.X * b.Z, Z = a.X * b.Y - a.Y * b.X };

        public static Vector128<float> Dot(in Four a, in Four b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z;

        public void Put(int place, float3 value)
        {
            X = X.WithElement(place, value.X);
            Y = Y.WithElement(place, value.Y);
            Z = Z.WithElement(place, value.Z);
        }
    }

    private readonly struct Ray(float3 origin, float3 direction)
    {
        public readonly Four Origin = new(origin);
        public readonly Four Direction = new(direction);
        public readonly Four Inverse = new(float3.One / direction);
    }

    /// <summary>Four boxes, each round other boxes or, with a negative place, round triangles.</summary>
    private struct Boxes
    {
        public Vector128<int> Inside;
        private Four _min, _max;

        public void Put(int place, ReadOnlySpan<(float3 A, float3 B, float3 C)> triangles, int inside)
        {
            var (min, max) = Measure(triangles);
            _min.Put(place, min);
            // Round nothing lies a box that no ray reaches.
            _max.Put(place, float3.Max(min, max));
            Inside = Inside.WithElement(place, inside);
        }

        /// <summary>A bit for each box that is met before the limit.</summary>
        public readonly uint Meet(in Ray ray, float limit, out Vector128<float> distances)
        {
            Four near = (_min - ray.Origin) * ray.Inverse, far = (_max - ray.Origin) * ray.Inverse;
            distances = Vector128.MaxNative(Vector128.MaxNative(
                Vector128.MinNative(near.X, far.X), Vector128.MinNative(near.Y, far.Y)), Vector128.MinNative(near.Z, far.Z));
            var last = Vector128.MinNative(Vector128.MinNative(
                Vector128.MaxNative(near.X, far.X), Vector128.MaxNative(near.Y, far.Y)), Vector128.MaxNative(near.Z, far.Z));
            var isMet = Vector128.GreaterThanOrEqual(last, Vector128<float>.Zero) & Vector128.LessThanOrEqual(distances, last)
                & Vector128.LessThanOrEqual(distances, Vector128.Create(limit));
            return isMet.ExtractMostSignificantBits();
        }
    }

    /// <summary>Up to four triangles.</summary>
    private readonly struct Triangles
    {
        private readonly Four _a, _ab, _ac;

        public Triangles(ReadOnlySpan<(float3 A, float3 B, float3 C)> triangles)
        {
            for (var i = 0; i < triangles.Length; i++)
            {
                var (a, b, c) = triangles[i];
                _a.Put(i, a);
                _ab.Put(i, b - a);
                _ac.Put(i, c - a);
            }
        }

        /// <summary>The distance to the nearest of them where it is nearer than the limit.</summary>
        public float Meet(in Ray ray, float limit)
        {
            var across = Four.Cross(ray.Direction, _ac);
            var volume = Four.Dot(_ab, across);
            var scale = Vector128<float>.One / volume;
            var from = ray.Origin - _a;
            var u = Four.Dot(from, across) * scale;
            var other = Four.Cross(from, _ab);
            var v = Four.Dot(ray.Direction, other) * scale;
            var distance = Four.Dot(_ac, other) * scale;
            var isMet = Vector128.GreaterThanOrEqual(Vector128.Abs(volume), Vector128.Create(1e-10f))
                & Vector128.GreaterThanOrEqual(u, Vector128<float>.Zero) & Vector128.GreaterThanOrEqual(v, Vector128<float>.Zero)
                & Vector128.LessThanOrEqual(u + v, Vector128<float>.One)
                & Vector128.GreaterThan(distance, Vector128<float>.Zero) & Vector128.LessThan(distance, Vector128.Create(limit));
            if (isMet.ExtractMostSignificantBits() == 0)
                return limit;
            var nearest = Vector128.ConditionalSelect(isMet, distance, Vector128.Create(limit));
            return MathF.Min(MathF.Min(nearest[0], nearest[1]), MathF.Min(nearest[2], nearest[3]));
        }
    }
}
