/*
 * Builds each curve by repeated linear mixing: two quadratic points give a cubic one, and the ref
 * variants store the same results in a variable.
 */
namespace Game.Screens;

/// <summary>Calculates points of Bézier curves. The curve continues for values below 0 and above 1.</summary>
public static class BezierMath
{
    /// <summary>
    /// On one axis, 0, 2, 2 at 0.5 gives 1 and 2, then 1.5.
    /// </summary>
    public static float3 Bezier_2(float3 p0, float3 p1, float3 p2, float t) => Mix(Mix(p0, p1, t), Mix(p1, p2, t), t);

    public static float3 Bezier_3(float3 p0, float3 p1, float3 p2, float3 p3, float t) =>
        Mix(Bezier_2(p0, p1, p2, t), Bezier_2(p1, p2, p3, t), t);

    public static void Bezier_2ref(ref float3 point, float3 p0, float3 p1, float3 p2, float t) => point = Bezier_2(p0, p1, p2, t);

    public static void Bezier_3ref(ref float3 point, float3 p0, float3 p1, float3 p2, float3 p3, float t) =>
        point = Bezier_3(p0, p1, p2, p3, t);

    private static float3 Mix(float3 from, float3 to, float t) => (1 - t) * from + t * to;
}
