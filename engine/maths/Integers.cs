/*
 * Integer vectors of two, three and four components whose arithmetic treats each component by
 * itself. The operators differ by size: only int2 divides, and int4 has neither a negation nor a
 * product of two vectors. Each converts implicitly to the float vector of its size.
 */
namespace Engine.Maths;

public record struct int2(int x, int y)
{
    public static int2 operator +(int2 a, int2 b) => new(a.x + b.x, a.y + b.y);
    public static int2 operator -(int2 a, int2 b) => new(a.x - b.x, a.y - b.y);
    public static int2 operator -(int2 a) => new(-a.x, -a.y);
    public static int2 operator *(int2 a, int2 b) => new(a.x * b.x, a.y * b.y);
    public static int2 operator *(int2 a, int b) => new(a.x * b, a.y * b);
    /// <summary>
    /// Cuts towards zero: (-7, 7) / 2 is (-3, 3). A b of 0 throws, where the division of short2
    /// gives 0.
    /// </summary>
    public static int2 operator /(int2 a, int b) => new(a.x / b, a.y / b);
    /// <summary>
    /// A float holds integers exactly up to 16,777,216; a larger coordinate may be rounded.
    /// </summary>
    public static implicit operator float2(int2 a) => new(a.x, a.y);
}

public record struct int3(int x, int y, int z)
{
    public static int3 operator +(int3 a, int3 b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static int3 operator -(int3 a, int3 b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static int3 operator -(int3 a) => new(-a.x, -a.y, -a.z);
    public static int3 operator *(int3 a, int3 b) => new(a.x * b.x, a.y * b.y, a.z * b.z);
    public static int3 operator *(int3 a, int b) => new(a.x * b, a.y * b, a.z * b);
    public static implicit operator float3(int3 a) => new(a.x, a.y, a.z);
}

public record struct int4(int x, int y, int z, int w)
{
    public static int4 operator +(int4 a, int4 b) => new(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w);
    public static int4 operator -(int4 a, int4 b) => new(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w);
    public static int4 operator *(int4 a, int b) => new(a.x * b, a.y * b, a.z * b, a.w * b);
    public static implicit operator float4(int4 a) => new(a.x, a.y, a.z, a.w);
}
