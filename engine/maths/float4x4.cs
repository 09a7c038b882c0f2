/*
 * Builds, combines, inverts and applies transformations that are stored by columns. Transformation
 * puts the turned and scaled axes into c0 to c2 and the position into c3; Point and Direction rely
 * on that layout.
 */
namespace Engine.Maths;

/// <summary>A matrix of four columns that stands before the vector it carries: (a * b) * v = a * (b * v).</summary>
public record struct float4x4(float4 c0, float4 c1, float4 c2, float4 c3)
{
    public static readonly float4x4 Identity = new(new(1, 0, 0, 0), new(0, 1, 0, 0), new(0, 0, 1, 0), new(0, 0, 0, 1));

    public static float4 operator *(float4x4 m, float4 v) => m.c0 * v.X + m.c1 * v.Y + m.c2 * v.Z + m.c3 * v.W;

    /// <summary>
    /// Carries each column of b through a, so b acts first and the order of the factors matters.
    /// </summary>
    public static float4x4 operator *(float4x4 a, float4x4 b) => new(a * b.c0, a * b.c1, a * b.c2, a * b.c3);

    public readonly float3 Point(float3 p)
    {
        // Counts p as having a w of 1, which adds c3 in full. The resulting w is dropped without
        // dividing by it.
        var v = c0 * p.X + c1 * p.Y + c2 * p.Z + c3;
        return new(v.X, v.Y, v.Z);
    }

    public readonly float3 Direction(float3 d)
    {
        // Leaves out c3, so moving has no effect; scale still changes the length.
        var v = c0 * d.X + c1 * d.Y + c2 * d.Z;
        return new(v.X, v.Y, v.Z);
    }

    public readonly float3 Translation => new(c3.X, c3.Y, c3.Z);

    /// <summary>Scales, then rotates, then moves.</summary>
    public static float4x4 Transformation(float3 position, Quaternion rotation, float3 scale) => new(
        new(Mathematics.Rotate(rotation, new(scale.X, 0, 0)), 0),
        new(Mathematics.Rotate(rotation, new(0, scale.Y, 0)), 0),
        new(Mathematics.Rotate(rotation, new(0, 0, scale.Z)), 0),
        new(position, 1));

    /// <summary>The inverse, or all zeros where there is none (a flattened object).</summary>
    public readonly float4x4 Inverse()
    {
        // The columns go in as rows, which transposes the matrix. The inverse of a transpose is
        // the transposed inverse, so reading the rows of the result back as columns needs no
        // further swap.
        var rows = new System.Numerics.Matrix4x4(
            c0.X, c0.Y, c0.Z, c0.W, c1.X, c1.Y, c1.Z, c1.W, c2.X, c2.Y, c2.Z, c2.W, c3.X, c3.Y, c3.Z, c3.W);
        if (!System.Numerics.Matrix4x4.Invert(rows, out var i))
            return default;
        return new(
            new(i.M11, i.M12, i.M13, i.M14), new(i.M21, i.M22, i.M23, i.M24),
            new(i.M31, i.M32, i.M33, i.M34), new(i.M41, i.M42, i.M43, i.M44));
    }

    public readonly float4x4 Transposed() => new(
        new(c0.X, c1.X, c2.X, c3.X), new(c0.Y, c1.Y, c2.Y, c3.Y), new(c0.Z, c1.Z, c2.Z, c3.Z), new(c0.W, c1.W, c2.W, c3.W));
}
