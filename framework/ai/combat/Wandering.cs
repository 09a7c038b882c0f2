using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Ai;

/// <summary>Calculates how units wander: towards a point on a circle ahead of them, which moves randomly.</summary>
internal static class Wandering
{
    /// <summary>Moves the point, which is relative to the circle's centre, and returns the direction to it.</summary>
    /// <param name="target">The point in the last frame.</param>
    /// <param name="forward">The direction in which the unit looks.</param>
    /// <param name="radius">The radius of the circle.</param>
    /// <param name="distance">The distance from the unit to the circle's centre.</param>
    /// <param name="jitter">The farthest that the point moves along each axis.</param>
    /// <param name="random">The random generator, from which two numbers are drawn.</param>
    public static float3 Steer(ref float3 target, float3 forward, float radius, float distance, float jitter, ref XorShift random)
    {
        target.X += Draw(jitter, ref random);
        target.Z += Draw(jitter, ref random);
        var length = Mathematics.Length(target);
        // Without a point the unit walks straight on.
        if (length > 0)
            target *= radius / length;
        var direction = forward * distance + target;
        return CombatUtility.IsValidate(direction) ? Mathematics.Normalise(direction) : forward;
    }

    private static float Draw(float jitter, ref XorShift random) => -jitter + 2 * jitter * random.NextFloat();
}

/// <summary>Lets a kind of entity wander: it walks towards a random point on a circle ahead of it.</summary>
public abstract class WanderingWrapper<T> : SettingsComponentWrapper<T>, ICombatRuntimeTypeFilter where T : unmanaged, IEntityComponent
{
    public float WanderRadius = 4;
    public float WanderSpeed = 2;
    public float WanderDistance = 5;
    public float WanderJitter = 1;

    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.RoleTest;
}
