namespace Engine.Maths;

public static class MathUtility
{
    /// <summary>Rotations whose product is beyond this count as the same.</summary>
    private const double Aligned = 0.99996;

    public static int2 Swap(int2 v) => new(v.y, v.x);

    public static int ManHattanDis(int2 a, int2 b) => Math.Abs(a.x - b.x) + Math.Abs(a.y - b.y);

    /// <summary>
    /// Turns q1 towards q2. The step that reaches q2 doesn't yet say that it arrived; the next one does.
    /// The angle is that between the quaternions, half of what is seen.
    /// </summary>
    public static Quaternion Rotate(Quaternion q1, Quaternion q2, float speed, float delta, out bool arrived)
    {
        var dot = Mathematics.Dot(q1, q2);
        arrived = dot > Aligned || dot < -Aligned;
        if (arrived)
            return q2;
        if (dot < 0)
        {
            dot = -dot;
            q2 = new(-q2.X, -q2.Y, -q2.Z, -q2.W);
        }
        var angle = Mathematics.Acos(dot);
        var step = speed * delta;
        return step >= angle ? q2 : Mathematics.Slerp(q1, q2, step / angle);
    }
}
