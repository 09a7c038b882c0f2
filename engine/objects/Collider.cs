using Engine.Maths;

namespace Engine.Objects;

/// <summary>A box on an object that rays into the scene can hit. It moves, turns and stretches with the object.</summary>
public sealed class Collider : Behaviour
{
    private static readonly List<Collider> Live = [];

    /// <summary>Seen from the object, as is the size.</summary>
    public float3 Center;
    public float3 Size = float3.One;

    /// <summary>Finds the nearest collider that the ray enters within this distance of its origin.</summary>
    public static Collider? Cast(Ray ray, float distance)
    {
        Collider? nearest = null;
        var limit = distance / Mathematics.Length(ray.Direction);
        foreach (var collider in Live)
        {
            if (collider.IsDestroyed || collider.FindEntry(ray) is not { } entry || entry > limit)
                continue;
            nearest = collider;
            limit = entry;
        }
        return nearest;
    }

    protected override void OnEnabled() => Live.Add(this);

    protected override void OnDisabled() => Live.Remove(this);

    /// <summary>Where the ray enters the box, as a multiple of its direction. A ray that begins inside only leaves it.</summary>
    private float? FindEntry(Ray ray)
    {
        var toObject = Transform.LocalToWorld.Inverse();
        var origin = toObject.Point(ray.Origin) - Center;
        var direction = toObject.Direction(ray.Direction);
        var (entry, exit) = (float.NegativeInfinity, float.PositiveInfinity);
        for (var axis = 0; axis < 3; axis++)
        {
            var half = MathF.Abs(Size[axis]) / 2;
            if (direction[axis] == 0)
            {
                if (MathF.Abs(origin[axis]) > half)
                    return null;
                continue;
            }
            var (low, high) = ((-half - origin[axis]) / direction[axis], (half - origin[axis]) / direction[axis]);
            entry = MathF.Max(entry, MathF.Min(low, high));
            exit = MathF.Min(exit, MathF.Max(low, high));
        }
        return entry >= 0 && entry <= exit ? entry : null;
    }
}
