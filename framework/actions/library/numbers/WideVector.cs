namespace Framework.Actions;

/// <summary>Lets actions calculate with vectors of two, three and four numbers alike: what a vector lacks is 0.</summary>
internal static unsafe class WideVector
{
    public static float4 Of<T>(T vector, float4 others = default) where T : unmanaged
    {
        *(T*)&others = vector;
        return others;
    }

    public static T To<T>(float4 vector) where T : unmanaged => *(T*)&vector;

    /// <summary>Each number by itself, in this order: the result must be the same everywhere.</summary>
    public static float Dot(float4 a, float4 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;

    /// <summary>A vector without a length stays as it is.</summary>
    public static float4 Normalise(float4 vector)
    {
        var square = Dot(vector, vector);
        return square == 0 ? vector : vector * (1 / MathF.Sqrt(square));
    }
}
