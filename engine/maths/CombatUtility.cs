namespace Engine.Maths;

/// <summary>Angles, hits of rays and tests of numbers, as fights need them.</summary>
public static class CombatUtility
{
    /// <summary>The most units that a fight holds.</summary>
    public const int MAX_UNIT = 512;

    public static readonly float3 Up = new(0, 1, 0);

    public static float ToRadian(float degrees) => degrees * Mathematics.DegreesToRadians;
    public static float3 ToRadian(float3 degrees) => degrees * Mathematics.DegreesToRadians;
    public static float ToAngle(float radians) => radians * Mathematics.RadiansToDegrees;
    public static float3 ToAngle(float3 radians) => radians * Mathematics.RadiansToDegrees;

    /// <summary>Converts a percentage to a ushort, whose highest value is 100 %.</summary>
    public static ushort Percentage2Ushort(float value) => (ushort)Mathematics.ToInt(value / 100 * 65535);

    public static Quaternion Yaw2Quaternion(float yaw) => Mathematics.AxisAngle(Up, ToRadian(yaw));

    /// <summary>The yaw of a rotation in degrees, from 0 to 360.</summary>
    public static float Quaternion2Yaw(Quaternion rotation) => Mathematics.ToEuler(rotation).Y;

    /// <summary>Where the ray's line meets the horizontal plane at this height.</summary>
    public static float3 RayHit(Ray ray, float height) => ray.Origin - (ray.Origin.Y - height) / ray.Direction.Y * ray.Direction;

    /// <summary>The sum, but at most max. A max that is no number doesn't limit it.</summary>
    public static float Plus(float value, float plus, float max) => Mathematics.Min(value + plus, max);

    /// <summary>The difference, but at least min. A min that is no number doesn't limit it.</summary>
    public static float Minus(float value, float minus, float min) => Mathematics.Max(value - minus, min);

    /// <summary>The number that was spread over the four channels of a texel.</summary>
    public static float DecodeFloatRGBA(float4 enc) => enc.X + enc.Y * 0.003921569f + enc.Z * 1.53787e-5f + enc.W * 6.030863e-8f;

    public static bool IsNaN(float3 v) => float.IsNaN(v.X) || float.IsNaN(v.Y) || float.IsNaN(v.Z);
    public static bool IsNaN(float4 v) => float.IsNaN(v.X) || float.IsNaN(v.Y) || float.IsNaN(v.Z) || float.IsNaN(v.W);

    public static bool IsZero(float v, float precision) => v > -precision && v < precision;
    public static bool IsZero(float2 v, float precision) => IsZero(v.X, precision) && IsZero(v.Y, precision);
    public static bool IsZero(float3 v, float precision) => IsZero(v.X, precision) && IsZero(v.Y, precision) && IsZero(v.Z, precision);
    public static bool IsZero(float4 v, float precision) =>
        IsZero(v.X, precision) && IsZero(v.Y, precision) && IsZero(v.Z, precision) && IsZero(v.W, precision);

    /// <summary>Whether a direction can be taken from it.</summary>
    public static bool IsValidate(float3 v) => !IsNaN(v) && Mathematics.Length(v) > 0.001f;

    /// <summary>The rotation that looks along a direction, which is taken as it is. False where there is none.</summary>
    public static bool TryLook(float3 forward, out Quaternion rotation)
    {
        var isVertical = forward.X == 0 && forward.Z == 0;
        rotation = Mathematics.LookRotation(forward, isVertical ? new(0, 0, forward.Y > 0 ? -1 : 1) : Up);
        return float.IsFinite(Mathematics.Dot(rotation, rotation));
    }

    /// <summary>Some direction at a right angle to this one, with a length of 1.</summary>
    public static float3 AnyPerpendicular(float3 vector)
    {
        var direction = Mathematics.Normalise(vector);
        // Any axis will do that isn't nearly parallel.
        var aside = MathF.Abs(direction.Y) < 0.9f ? Up : new(1, 0, 0);
        return Mathematics.Normalise(Mathematics.Cross(direction, aside));
    }
}
