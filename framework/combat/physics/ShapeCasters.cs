using Engine.Maths;
using Framework.World;

namespace Framework.Combat;

// These classes test whether a trigger of one shape touches a body of another. Most tests look from above and treat one of the two as a
// circle or a point, so the result may change if the two are swapped. All comparisons fail for NaN.

public static class SphereCaster
{
    public static bool CastSphere(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniSphere> target) =>
        IsWithin(target.Position - trigger.Position, trigger.Shape.R + target.Shape.R);

    public static bool CastCylinder(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniCylinder> target) =>
        CylinderCaster.CastCylinder(trigger.To<MiniCylinder>(), target);

    /// <summary>Tests a box, which must contain the sphere's centre.</summary>
    public static bool CastBox(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniBox> target) =>
        BoxCaster.CastPoint(target, trigger.Position);

    public static bool CastPoint(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniPoint> target) =>
        IsWithin(target.Position - trigger.Position, trigger.Shape.R);

    public static bool CastSector(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniSector> target) =>
        SectorCaster.CastSphere(target, trigger);

    public static bool CastRay(in CollisionBody<MiniSphere> trigger, in CollisionBody<MiniRay> target) =>
        RayCaster.CastSphere(target, trigger, out _, out _, out _);

    private static bool IsWithin(float3 offset, float reach) => Mathematics.Dot(offset, offset) <= reach * reach;
}

/// <summary>Tests with cylinders, which always stand upright, however they are rotated.</summary>
public static class CylinderCaster
{
    public static bool CastSphere(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniSphere> target) =>
        CastCylinder(trigger, target.To<MiniCylinder>());

    public static bool CastCylinder(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniCylinder> target) =>
        IsWithin(target.Position - trigger.Position, trigger.Shape.R + target.Shape.R, (trigger.Shape.H + target.Shape.H) / 2);

    public static bool CastBox(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniBox> target) =>
        BoxCaster.CastCylinder(target, trigger);

    public static bool CastPoint(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniPoint> target) =>
        IsWithin(target.Position - trigger.Position, trigger.Shape.R, trigger.Shape.H / 2);

    public static bool CastSector(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniSector> target) =>
        SectorCaster.CastCylinder(target, trigger);

    public static bool CastRay(in CollisionBody<MiniCylinder> trigger, in CollisionBody<MiniRay> target) =>
        throw new NotSupportedException();

    private static bool IsWithin(float3 offset, float reach, float height) =>
        offset.X * offset.X + offset.Z * offset.Z <= reach * reach && MathF.Abs(offset.Y) <= height;
}

public static class BoxCaster
{
    public static bool CastSphere(in CollisionBody<MiniBox> trigger, in CollisionBody<MiniSphere> target) =>
        CastCylinder(trigger, target.To<MiniCylinder>());

    /// <summary>Tests a cylinder from above. Heights are ignored.</summary>
    public static bool CastCylinder(in CollisionBody<MiniBox> trigger, in CollisionBody<MiniCylinder> target)
    {
        var offset = target.Position - trigger.Position;
        var (halfX, halfZ) = (trigger.Shape.Size.X / 2, trigger.Shape.Size.Z / 2);
        var radius = target.Shape.R;
        var reach = radius + MathF.Sqrt(halfX * halfX + halfZ * halfZ);
        if (!(offset.X * offset.X + offset.Z * offset.Z <= reach * reach))
            return false;
        var heading = SectorCaster.Heading(trigger.Rotation);
        var outsideX = Mathematics.Max(MathF.Abs(offset.X * heading.Y - offset.Z * heading.X) - halfX, 0);
        var outsideZ = Mathematics.Max(MathF.Abs(offset.X * heading.X + offset.Z * heading.Y) - halfZ, 0);
        return outsideX * outsideX + outsideZ * outsideZ < radius * radius;
    }

    /// <summary>Tests another box as a circle, whose diameter is the box's size along x.</summary>
    public static bool CastBox(in CollisionBody<MiniBox> trigger, in CollisionBody<MiniBox> target) =>
        CastCylinder(trigger, target.To<MiniCylinder>());

    public static bool CastPoint(in CollisionBody<MiniBox> trigger, float3 point)
    {
        var offset = Mathematics.Rotate(Mathematics.Inverse(trigger.Rotation), trigger.Position - point);
        var half = trigger.Shape.Size / 2;
        return MathF.Abs(offset.Y) < half.Y && MathF.Abs(offset.Z) < half.Z && MathF.Abs(offset.X) < half.X;
    }

    public static bool CastSector(in CollisionBody<MiniBox> trigger, in CollisionBody<MiniSector> target) =>
        throw new NotImplementedException();

    public static bool CastRay(in CollisionBody<MiniBox> trigger, in CollisionBody<MiniRay> target) =>
        RayCaster.CastBox(target, trigger, out _, out _, out _);
}

public static class PointCaster
{
    public static bool CastSphere(in CollisionBody<MiniPoint> trigger, in CollisionBody<MiniSphere> target) =>
        SphereCaster.CastPoint(target, trigger);

    public static bool CastCylinder(in CollisionBody<MiniPoint> trigger, in CollisionBody<MiniCylinder> target) =>
        CylinderCaster.CastPoint(target, trigger);

    public static bool CastBox(in CollisionBody<MiniPoint> trigger, in CollisionBody<MiniBox> target) =>
        BoxCaster.CastPoint(target, trigger.Position);

    public static bool CastSector(in CollisionBody<MiniPoint> trigger, in CollisionBody<MiniSector> target) =>
        SectorCaster.CastPoint(target, trigger);
}

/// <summary>
/// Tests with sectors. A sector is an upright cylinder of which only the part within its angle counts, and this part must contain the
/// centre of the other body.
/// </summary>
public static class SectorCaster
{
    /// <summary>The sine from which on a rotation counts as looking straight up or down.</summary>
    private const float Vertical = 0.999999f;

    public static bool CastSphere(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniSphere> target) =>
        CastCylinder(trigger, target.To<MiniCylinder>());

    public static bool CastCylinder(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniCylinder> target) =>
        CylinderCaster.CastCylinder(trigger.To<MiniCylinder>(), target) && _InSector(trigger, target.Position);

    public static bool CastBox(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniBox> target) =>
        BoxCaster.CastCylinder(target, trigger.To<MiniCylinder>()) && _InSector(trigger, target.Position);

    public static bool CastPoint(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniPoint> target) =>
        CylinderCaster.CastPoint(trigger.To<MiniCylinder>(), target) && _InSector(trigger, target.Position);

    public static bool CastSector(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniSector> target) =>
        throw new NotImplementedException();

    public static bool CastRay(in CollisionBody<MiniSector> trigger, in CollisionBody<MiniRay> target) =>
        throw new NotImplementedException();

    /// <summary>
    /// The direction of a rotation's forward axis, seen from above. It is the sine and the cosine of the angle around y, if rotations are
    /// applied in the order z, x, y.
    /// </summary>
    internal static float2 Heading(Quaternion q)
    {
        var forward = MathF.Abs(2 * (q.W * q.X - q.Y * q.Z)) > Vertical
            ? new float2(2 * q.W * q.Y, q.W * q.W - q.Y * q.Y)
            : new float2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y));
        var length = MathF.Sqrt(forward.X * forward.X + forward.Y * forward.Y);
        return length > 0 ? forward / length : new(0, 1);
    }

    private static bool _InSector(in CollisionBody<MiniSector> sector, float3 point)
    {
        var heading = Heading(sector.Rotation);
        var (x, z) = (point.X - sector.Position.X, point.Z - sector.Position.Z);
        // At the sector's own centre the direction is NaN, and the comparison fails.
        return (x * heading.X + z * heading.Y) / MathF.Sqrt(x * x + z * z) > Mathematics.Cos(sector.Shape.Radian / 2);
    }
}

/// <summary>
/// Tests with tiles. A tile touches everything whose centre is less than the tile's whole size away along the axes of the world, at any
/// height.
/// </summary>
public static class TileCaster
{
    public static bool CastPoint(in CollisionBody<MiniTile> trigger, float3 point) =>
        MathF.Abs(point.X - trigger.Position.X) < trigger.Shape.Size.X && MathF.Abs(point.Z - trigger.Position.Z) < trigger.Shape.Size.Y;
}
