using System.Runtime.CompilerServices;

namespace Engine.Maths;

/// <summary>
/// The conventions of space and numbers, in one place. x points right, y up, z forward; matrices stand before column vectors.
/// What is computed here is the same to the last bit on every machine, which the runtime's own functions don't promise.
/// </summary>
public static class Mathematics
{
    public const float DegreesToRadians = 0.017453292f;
    public const float RadiansToDegrees = 57.29578f;

    /// <summary>An angle this little below 0 or 360 reads as 0.</summary>
    private const float EulerTolerance = -0.0001f;

    /// <summary>Above this cosine two rotations are too close for the sines of a spherical interpolation.</summary>
    private const float NearlyParallel = 0.9995f;

    /// <summary>Cuts off the fraction and stops at the limits of an int; no number gives 0, and both infinities the lowest int.</summary>
    public static int ToInt(float value)
    {
        if (float.IsInfinity(value))
            return int.MinValue;
        return (int)value;
    }

    /// <summary>The smaller value. Of two that are equal, or where the first is no number, it is the second.</summary>
    public static float Min(float a, float b) => float.IsNaN(b) || a < b ? a : b;

    public static float Max(float a, float b) => float.IsNaN(b) || a > b ? a : b;

    public static float Clamp(float value, float lowest, float highest) => Max(lowest, Min(highest, value));

    // Rounded from double precision: the single-precision functions of two systems differ in the last bit.

    public static float Sin(float radians) => (float)Math.Sin(radians);

    public static float Cos(float radians) => (float)Math.Cos(radians);

    public static float Asin(float sine) => (float)Math.Asin(sine);

    public static float Acos(float cosine) => (float)Math.Acos(cosine);

    public static float Atan2(float y, float x) => (float)Math.Atan2(y, x);

    public static float Pow(float value, float power) => (float)Math.Pow(value, power);

    public static float Lerp(float from, float to, float part) => from + (to - from) * part;

    public static float3 Lerp(float3 from, float3 to, float part) => from + (to - from) * part;

    public static float3 Cross(float3 a, float3 b) => new(a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X);

    public static float Dot(float3 a, float3 b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z;

    public static float Dot(Quaternion a, Quaternion b) => a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;

    public static float Length(float3 v) => MathF.Sqrt(Dot(v, v));

    /// <summary>A vector without a length gives not-a-number, as the simulation's formulas expect.</summary>
    public static float3 Normalise(float3 v) => v * (1 / Length(v));

    public static Quaternion Normalise(Quaternion q) => Scale(q, 1 / MathF.Sqrt(Dot(q, q)));

    /// <summary>The turn by b followed by the turn by a.</summary>
    public static Quaternion Multiply(Quaternion a, Quaternion b) => new(
        a.W * b.X + a.X * b.W + a.Y * b.Z - a.Z * b.Y,
        a.W * b.Y + a.Y * b.W + a.Z * b.X - a.X * b.Z,
        a.W * b.Z + a.Z * b.W + a.X * b.Y - a.Y * b.X,
        a.W * b.W - a.X * b.X - a.Y * b.Y - a.Z * b.Z);

    public static Quaternion Inverse(Quaternion q) => Scale(new(-q.X, -q.Y, -q.Z, q.W), 1 / Dot(q, q));

    public static float3 Rotate(Quaternion q, float3 v)
    {
        var axis = new float3(q.X, q.Y, q.Z);
        var t = 2 * Cross(axis, v);
        return v + q.W * t + Cross(axis, t);
    }

    public static Quaternion AxisAngle(float3 axis, float radians)
    {
        var sine = Sin(0.5f * radians);
        return new(axis.X * sine, axis.Y * sine, axis.Z * sine, Cos(0.5f * radians));
    }

    /// <summary>The rotation that turns by z, then x, then y degrees.</summary>
    public static Quaternion FromEuler(float3 degrees)
    {
        var half = degrees * (DegreesToRadians * 0.5f);
        var (sx, cx) = (Sin(half.X), Cos(half.X));
        var (sy, cy) = (Sin(half.Y), Cos(half.Y));
        var (sz, cz) = (Sin(half.Z), Cos(half.Z));
        return new(
            cy * sx * cz + sy * cx * sz,
            sy * cx * cz - cy * sx * sz,
            cy * cx * sz - sy * sx * cz,
            cy * cx * cz + sy * sx * sz);
    }

    /// <summary>The degrees that give this rotation, each from 0 to 360. Looking straight up or down, z is 0.</summary>
    public static float3 ToEuler(Quaternion q)
    {
        var sine = 2 * (q.W * q.X - q.Y * q.Z);
        if (MathF.Abs(sine) > 0.999999f)
        {
            var pitch = MathF.CopySign(MathF.PI / 2, sine);
            return new(Circle(pitch), Circle(2 * Atan2(q.Y, q.W)), 0);
        }
        return new(
            Circle(Asin(sine)),
            Circle(Atan2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y))),
            Circle(Atan2(2 * (q.W * q.Z + q.X * q.Y), 1 - 2 * (q.X * q.X + q.Z * q.Z))));

        static float Circle(float radians)
        {
            if (radians < EulerTolerance)
                radians += 2 * MathF.PI;
            else if (radians > 2 * MathF.PI + EulerTolerance)
                radians -= 2 * MathF.PI;
            return Max(radians, 0) * RadiansToDegrees;
        }
    }

    /// <summary>
    /// The rotation whose forward is the given one, as near to up as that allows. Forward is taken as it is: with another length than 1
    /// it gives a quaternion that stretches too. Parallel to up it gives not-a-number.
    /// </summary>
    public static Quaternion LookRotation(float3 forward, float3 up)
    {
        var right = Normalise(Cross(up, forward));
        return FromAxes(right, Cross(forward, right), forward);
    }

    /// <summary>The rotation that carries x, y and z to these three axes.</summary>
    public static Quaternion FromAxes(float3 right, float3 up, float3 forward)
    {
        var trace = right.X + up.Y + forward.Z;
        if (trace > 0)
        {
            var s = MathF.Sqrt(trace + 1) * 2;
            return new((up.Z - forward.Y) / s, (forward.X - right.Z) / s, (right.Y - up.X) / s, s / 4);
        }
        if (right.X > up.Y && right.X > forward.Z)
        {
            var s = MathF.Sqrt(1 + right.X - up.Y - forward.Z) * 2;
            return new(s / 4, (right.Y + up.X) / s, (right.Z + forward.X) / s, (up.Z - forward.Y) / s);
        }
        if (up.Y > forward.Z)
        {
            var s = MathF.Sqrt(1 + up.Y - right.X - forward.Z) * 2;
            return new((right.Y + up.X) / s, s / 4, (up.Z + forward.Y) / s, (forward.X - right.Z) / s);
        }
        else
        {
            var s = MathF.Sqrt(1 + forward.Z - right.X - up.Y) * 2;
            return new((right.Z + forward.X) / s, (up.Z + forward.Y) / s, s / 4, (right.Y - up.X) / s);
        }
    }

    /// <summary>Interpolates along the shorter arc.</summary>
    public static Quaternion Slerp(Quaternion from, Quaternion to, float part)
    {
        var cosine = Dot(from, to);
        if (cosine < 0)
        {
            cosine = -cosine;
            to = Scale(to, -1);
        }
        if (cosine >= NearlyParallel)
            return Normalise(Sum(Scale(from, 1 - part), Scale(to, part)));
        var angle = Acos(cosine);
        var perSine = 1 / MathF.Sqrt(1 - cosine * cosine);
        return Sum(Scale(from, Sin((1 - part) * angle) * perSine), Scale(to, Sin(part * angle) * perSine));
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Quaternion Scale(Quaternion q, float by) => new(q.X * by, q.Y * by, q.Z * by, q.W * by);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static Quaternion Sum(Quaternion a, Quaternion b) => new(a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W);
}
