using Engine.Maths;

namespace Framework.Ai;

/// <summary>How units stroll about: towards a point on a circle before them, which moves along it by chance.</summary>
internal static class Wandering
{
    /// <summary>Moves the point, seen from the circle's middle, and returns the direction to it.</summary>
    /// <param name="target">The point of the last frame.</param>
    /// <param name="forward">Where the unit looks.</param>
    /// <param name="radius">That of the circle.</param>
    /// <param name="distance">From the unit to the middle.</param>
    /// <param name="jitter">How far the point moves at most, along each axis.</param>
    /// <param name="random">It is drawn from twice.</param>
    public static float3 Steer(ref float3 target, float3 forward, float radius, float distance, float jitter, ref XorShift random)
    {
        target.X += Draw(jitter, ref random);
        target.Z += Draw(jitter, ref random);
        var length = Mathematics.Length(target);
        // Without a point the unit goes on as it looks.
        if (length > 0)
            target *= radius / length;
        var direction = forward * distance + target;
        return CombatUtility.IsValidate(direction) ? Mathematics.Normalise(direction) : forward;
    }

    private static float Draw(float jitter, ref XorShift random) => -jitter + 2 * jitter * random.NextFloat();
}
