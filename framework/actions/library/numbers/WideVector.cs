namespace Framework.Actions;

/// <summary>
/// Converts vectors with two, three or four components to four, so that actions calculate with all of them in one way. Missing components
/// are 0.
/// </summary>
internal static unsafe class WideVector
{
    public static float4 Of<T>(T vector, float4 others = default) where T : unmanaged
    {
        *(T*)&others = vector;
        return others;
    }

    public static T To<T>(float4 vector) where T : unmanaged => *(T*)&vector;

    /// <summary>The dot product. The components are added in this order, so that the result is the same on every machine.</summary>
    public static float Dot(float4 a, float4 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;

    /// <summary>Normalises a vector. A zero vector stays as it is.</summary>
    public static float4 Normalise(float4 vector)
    {
        var square = Dot(vector, vector);
        return square == 0 ? vector : vector * (1 / MathF.Sqrt(square));
    }
}
