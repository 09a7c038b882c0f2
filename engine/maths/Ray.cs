namespace Engine.Maths;

/// <summary>A line from a point. The direction may have any length.</summary>
public record struct Ray(float3 Origin, float3 Direction)
{
    private const float Shortest = 0.0001f;

    /// <summary>Whether it leads anywhere.</summary>
    public readonly bool Validate() => !CombatUtility.IsZero(Direction, Shortest) && !CombatUtility.IsNaN(Direction);

    /// <summary>Whether this ray meets the plane y = plan elsewhere than the last one did: further off than the root of allowSq.</summary>
    public readonly bool Changed(Ray last, float plan, float allowSq)
    {
        if (!last.Validate())
            return true;
        var moved = CombatUtility.RayHit(this, plan) - CombatUtility.RayHit(last, plan);
        return Mathematics.Dot(moved, moved) > allowSq;
    }
}
