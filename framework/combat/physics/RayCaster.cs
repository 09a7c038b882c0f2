/*
 * Computes where a ray meets a sphere, the side of a cylinder, a plane or a box, and from this the
 * distance, the surface normal and the ray that leaves the surface. CastAll picks the test by
 * shape type, and the overloads that take a MiniRay body first turn it into a ray with a length.
 * Round shapes find the ray's nearest point to the centre and step back to the surface, while
 * planes and box sides share IntersectionCheck_Square. Failed tests end in Miss, which clears the
 * results, so these have a meaning only when the return value is true.
 */
using System.Numerics;
using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

/// <summary>A rectangle that can be hit only from one side. The w of an axis is half the size along it.</summary>
public struct MiniPlane
{
    /// <summary>
    /// Up and Right must be unit vectors, as the offset of a hit is projected onto them and
    /// compared with their w.
    /// </summary>
    public float4 Up;
    public float4 Right;
    /// <summary>
    /// Points to the side that can be hit, so a ray must run against it.
    /// </summary>
    public float3 Normal;
}

/// <summary>
/// Finds the point where a ray hits the surface of a body, its distance, and the reflected ray. Directions must be normalised. NaN never
/// hits.
/// </summary>
public static class RayCaster
{
    /// <summary>The distance by which a ray may miss a round body and still touch it at the nearest point.</summary>
    private const float Grazing = 0.01f;

    private static readonly float3 Up = new(0, 1, 0);

    /// <summary>Tests a body of any shape. Bodies without a surface are never hit.</summary>
    public static bool CastAll(Ray ray, in CollisionBody body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        switch (body.ShapeType)
        {
            case PhysicsShapeType.Sphere:
                return CastSphere(ray, body, maxDistance, out reflected, out distance, out surfaceNormal);
            case PhysicsShapeType.Cylinder:
                return CastCylinder(ray, body, maxDistance, out reflected, out distance, out surfaceNormal);
            case PhysicsShapeType.Plane:
                return CastPlane(ray, body, maxDistance, out reflected, out distance, out surfaceNormal);
            case PhysicsShapeType.Box:
                return CastBox(ray, body, maxDistance, out reflected, out distance, out surfaceNormal);
            default:
                return Miss(out reflected, out distance, out surfaceNormal);
        }
    }

    /// <summary>
    /// The ray starts at the position of its body and follows the body's rotated z axis. The
    /// Distance of its shape is the limit.
    /// </summary>
    public static bool CastSphere(in CollisionBody<MiniRay> ray, in CollisionBody<MiniSphere> body,
        out Ray reflected, out float distance, out float3 surfaceNormal) =>
        CastSphere(RayOf(ray), body, ray.Shape.Distance, out reflected, out distance, out surfaceNormal);

    /// <summary>Tests a sphere. It is never hit if its centre lies behind the origin, even from inside.</summary>
    public static bool CastSphere(Ray ray, in CollisionBody<MiniSphere> body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        var radius = body.Shape.R;
        // Cheap test first: no point of the surface is nearer than the centre's distance less the
        // radius. With the centre 10 away and a radius of 2, a limit of 7 can't be enough.
        if (maxDistance < Mathematics.Length(body.Position - ray.Origin) - radius ||
            !Ray_Sphere_Check(ray, body.Position, radius, out var hit))
            return Miss(out reflected, out distance, out surfaceNormal);
        distance = Mathematics.Length(hit - ray.Origin);
        // Negated so that a NaN distance, which passes the comparisons before, ends as a miss.
        if (!(distance <= maxDistance))
            return Miss(out reflected, out distance, out surfaceNormal);
        surfaceNormal = Normal(hit - body.Position, ray.Direction);
        reflected = new(hit, Reflect(ray.Direction, surfaceNormal));
        return true;
    }

    public static bool CastCylinder(in CollisionBody<MiniRay> ray, in CollisionBody<MiniCylinder> body,
        out Ray reflected, out float distance, out float3 surfaceNormal) =>
        CastCylinder(RayOf(ray), body, ray.Shape.Distance, out reflected, out distance, out surfaceNormal);

    /// <summary>Tests a cylinder. Only its side can be hit, not its ends.</summary>
    public static bool CastCylinder(Ray ray, in CollisionBody<MiniCylinder> body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        // In the cylinder's own frame its axis is y, so the side becomes a circle in x and z.
        // Rotation keeps lengths, so a distance measured here also holds in the world.
        var inverse = Mathematics.Inverse(body.Rotation);
        var origin = Mathematics.Rotate(inverse, ray.Origin - body.Position);
        var direction = Mathematics.Rotate(inverse, ray.Direction);
        var start = new float2(origin.X, origin.Z);
        var flat = new float2(direction.X, direction.Z);
        // The length of the direction's flat part. CircleIntersection needs a unit direction,
        // hence the division by it below.
        var slope = MathF.Sqrt(flat.X * flat.X + flat.Y * flat.Y);
        // A ray along the axis never hits the side.
        if (!(slope > 0) || !CircleIntersection(start, flat / slope, body.Shape.R, out var hit))
            return Miss(out reflected, out distance, out surfaceNormal);

        var run = hit - start;
        // The ray climbs direction.Y / slope for each unit of flat way. With a direction of (0.6,
        // 0.8, 0) the slope is 0.6, so a flat run of 3 climbs 4, and the distance is 5.
        var height = origin.Y + MathF.Sqrt(run.X * run.X + run.Y * run.Y) * direction.Y / slope;
        distance = Mathematics.Length(new float3(hit.X, height, hit.Y) - origin);
        // Heights count from the middle of the cylinder, hence half of H. Only the first meeting
        // with the endless side is tested, so a ray that enters through an end misses, even if it
        // would reach the side from within.
        if (!(MathF.Abs(height) <= body.Shape.H / 2) || !(distance <= maxDistance))
            return Miss(out reflected, out distance, out surfaceNormal);
        surfaceNormal = Mathematics.Rotate(body.Rotation, Normal(new(hit.X, 0, hit.Y), new float3(flat.X, 0, flat.Y) / slope));
        // The hit is rebuilt from the ray in the world, so only the normal has to be rotated back.
        reflected = new(ray.Origin + ray.Direction * distance, Reflect(ray.Direction, surfaceNormal));
        return true;
    }

    /// <summary>
    /// Tests a plane. It is aligned to the axes of the world, whatever its normal, and extends by its whole size to each side.
    /// </summary>
    public static bool CastPlane(Ray ray, in CollisionBody body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        // Only the normal follows the body's rotation. The bounds are measured along world x and
        // z, so a ShapeValues.X of 4 reaches from -4 to 4 around the position.
        var face = new MiniPlane
        {
            Up = new(0, 0, 1, body.ShapeValues.Z),
            Right = new(1, 0, 0, body.ShapeValues.X),
            Normal = Mathematics.Rotate(body.Rotation, Up),
        };
        return IntersectionCheck_Square(ray, body.Position, face, maxDistance, out reflected, out distance, out surfaceNormal);
    }

    public static bool CastBox(in CollisionBody<MiniRay> ray, in CollisionBody<MiniBox> body,
        out Ray reflected, out float distance, out float3 surfaceNormal) =>
        CastBox(RayOf(ray), body, ray.Shape.Distance, out reflected, out distance, out surfaceNormal);

    /// <summary>Tests a box, which can't be hit from inside.</summary>
    public static bool CastBox(Ray ray, in CollisionBody<MiniBox> body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        var centre = body.Position;
        var half = body.Shape.Size / 2;
        // Each axis carries its half size in w. It thus serves both to place the two sides that
        // face along it and to bound the other four.
        var right = new float4(Mathematics.Rotate(body.Rotation, new(1, 0, 0)), half.X);
        var up = new float4(Mathematics.Rotate(body.Rotation, Up), half.Y);
        var forward = new float4(Mathematics.Rotate(body.Rotation, new(0, 0, 1)), half.Z);
        // The first hit is enough: from outside, a ray enters a box through one side, and the
        // sides it would leave through are rejected by their normals. Only for a hit on a shared
        // edge does the order decide which normal is returned.
        return CastSide(ray, centre, forward, -1, up, right, maxDistance, out reflected, out distance, out surfaceNormal)
            || CastSide(ray, centre, forward, 1, up, right, maxDistance, out reflected, out distance, out surfaceNormal)
            || CastSide(ray, centre, right, -1, up, forward, maxDistance, out reflected, out distance, out surfaceNormal)
            || CastSide(ray, centre, right, 1, up, forward, maxDistance, out reflected, out distance, out surfaceNormal)
            || CastSide(ray, centre, up, 1, forward, right, maxDistance, out reflected, out distance, out surfaceNormal)
            || CastSide(ray, centre, up, -1, forward, right, maxDistance, out reflected, out distance, out surfaceNormal);
    }

    public static bool CastSector(Ray ray, in CollisionBody<MiniSector> body, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal) => throw new NotImplementedException();

    private static Ray RayOf(in CollisionBody<MiniRay> body) => new(body.Position, Mathematics.Rotate(body.Rotation, new(0, 0, 1)));

    private static bool Miss(out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        reflected = default;
        distance = 0;
        surfaceNormal = default;
        return false;
    }

    /// <summary>
    /// Turns round the part of the direction that lies along the normal, which must have unit
    /// length. (0.6, -0.8, 0) on a floor with normal (0, 1, 0) becomes (0.6, 0.8, 0).
    /// </summary>
    private static float3 Reflect(float3 direction, float3 normal) => direction - 2 * Mathematics.Dot(direction, normal) * normal;

    /// <summary>The surface normal. A body without an extent reflects the ray back.</summary>
    private static float3 Normal(float3 fromCentre, float3 direction) =>
        Mathematics.Dot(fromCentre, fromCentre) > 0 ? Mathematics.Normalise(fromCentre) : -direction;

    /// <summary>
    /// Goes along the ray to the point nearest to the centre, then back by half the chord. From the
    /// origin along z, with the centre at (3, 0, 10) and a radius of 5, the nearest point is at z =
    /// 10 and 3 off the centre; half the chord is 4, so the hit is at z = 6.
    /// </summary>
    private static bool Ray_Sphere_Check(Ray ray, float3 centre, float radius, out float3 hit)
    {
        hit = default;
        var along = Mathematics.Dot(centre - ray.Origin, ray.Direction);
        if (along < 0)
            return false;
        var nearest = ray.Origin + ray.Direction * along;
        var off = Mathematics.Length(centre - nearest);
        if (off > radius + Grazing)
            return false;
        // Close to the rim the nearest point itself is taken. This keeps the root's argument from
        // going negative when off slightly exceeds the radius.
        hit = off > radius - Grazing ? nearest : nearest - ray.Direction * MathF.Sqrt(radius * radius - off * off);
        return true;
    }

    /// <summary>Finds the point where a ray on a plane hits a circle around the origin.</summary>
    private static bool CircleIntersection(float2 origin, float2 direction, float radius, out float2 hit)
    {
        hit = default;
        // The circle's centre is the origin, so the vector to it is -origin. The steps are those
        // of Ray_Sphere_Check in two dimensions.
        var along = -(origin.X * direction.X + origin.Y * direction.Y);
        if (along < 0)
            return false;
        var nearest = origin + direction * along;
        var off = MathF.Sqrt(nearest.X * nearest.X + nearest.Y * nearest.Y);
        if (off > radius + Grazing)
            return false;
        hit = off > radius - Grazing ? nearest : nearest - direction * MathF.Sqrt(radius * radius - off * off);
        return true;
    }

    private static bool CastSide(Ray ray, float3 centre, float4 axis, float sign, float4 up, float4 right, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        // The sign picks one of two opposite sides, whose centre lies half a size from the box's
        // centre. Up and right need no sign, as the bounds compare absolute values.
        var normal = axis.AsVector3() * sign;
        var face = new MiniPlane { Up = up, Right = right, Normal = normal };
        return IntersectionCheck_Square(ray, centre + normal * axis.W, face, maxDistance, out reflected, out distance, out surfaceNormal);
    }

    private static bool IntersectionCheck_Square(Ray ray, float3 centre, in MiniPlane face, float maxDistance,
        out Ray reflected, out float distance, out float3 surfaceNormal)
    {
        if (!IntersectionCheckPlane(ray, centre, face.Normal, maxDistance, out var hit, out distance) ||
            !IsWithin(hit - centre, face.Right) || !IsWithin(hit - centre, face.Up))
            return Miss(out reflected, out distance, out surfaceNormal);
        surfaceNormal = face.Normal;
        reflected = new(hit, Reflect(ray.Direction, surfaceNormal));
        return true;

        static bool IsWithin(float3 offset, float4 axis) => MathF.Abs(Mathematics.Dot(offset, axis.AsVector3())) <= axis.W;
    }

    private static bool IntersectionCheckPlane(Ray ray, float3 centre, float3 normal, float maxDistance,
        out float3 hit, out float distance)
    {
        hit = default;
        distance = 0;
        // Must be negative, so rays from behind, parallel rays and NaN are rejected, and the
        // division below never has a zero divisor. A ray just reflected off this face isn't caught
        // by it again.
        var towards = Mathematics.Dot(normal, ray.Direction);
        if (!(towards < 0))
            return false;
        // The way along the ray to the plane: from 4 above a floor, with a direction of (0.6,
        // -0.8, 0), it is -4 / -0.8 = 5. A negative value means that the plane lies behind the
        // origin.
        var along = Mathematics.Dot(normal, centre - ray.Origin) / towards;
        if (along < 0)
            return false;
        hit = ray.Origin + ray.Direction * along;
        distance = Mathematics.Length(hit - ray.Origin);
        return distance <= maxDistance;
    }
}
