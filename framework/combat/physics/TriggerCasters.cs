/*
 * Picks the overlap test for two bodies in two steps: Cast switches on the shape of the trigger,
 * and the method it calls switches on the shape of the target. The geometry itself is in the
 * caster classes, one for each trigger shape. The code holds no state, so the result rests on the
 * two bodies passed in. The order of the arguments matters, because the pairs covered differ
 * between the two roles: a tile works as a trigger but not as a target.
 */
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Tests whether a trigger touches a body of any shape. A few pairs that content never uses throw, and other pairs without a test never
/// touch.
/// </summary>
public static class TriggerCasters
{
    /// <param name="trigger">The trigger at its position.</param>
    /// <param name="target">The body at its position.</param>
    /// <param name="at">Unused: always zero.</param>
    public static bool Cast(in CollisionBody trigger, in CollisionBody target, out float3 at)
    {
        // An out parameter must be assigned before the return, and none of the tests below
        // supplies a point.
        at = default;
        return trigger.ShapeType switch
        {
            PhysicsShapeType.Sphere => SphereCast(trigger, target),
            PhysicsShapeType.Cylinder => CylinderCast(trigger, target),
            PhysicsShapeType.Box => BoxCast(trigger, target),
            PhysicsShapeType.Point => PointCast(trigger, target),
            PhysicsShapeType.Sector => SectorCast(trigger, target),
            PhysicsShapeType.Ray => RayCast(trigger, target),
            PhysicsShapeType.Tile => TileCaster.CastPoint(trigger, target.Position),
            _ => false,
        };
    }

    /// <summary>
    /// Expects a sphere as trigger, as Cast ensures. The shape isn't checked here, so a direct
    /// caller must do so. A tile as target falls to the last arm and gives false.
    /// </summary>
    public static bool SphereCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => SphereCaster.CastSphere(trigger, target),
        PhysicsShapeType.Cylinder => SphereCaster.CastCylinder(trigger, target),
        PhysicsShapeType.Box => SphereCaster.CastBox(trigger, target),
        PhysicsShapeType.Point => SphereCaster.CastPoint(trigger, target),
        PhysicsShapeType.Sector => SphereCaster.CastSector(trigger, target),
        PhysicsShapeType.Ray => SphereCaster.CastRay(trigger, target),
        _ => false,
    };

    /// <summary>
    /// Covers the same six target shapes as SphereCast, so a new target shape needs an arm in each
    /// of these methods or it silently counts as no contact.
    /// </summary>
    public static bool CylinderCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => CylinderCaster.CastSphere(trigger, target),
        PhysicsShapeType.Cylinder => CylinderCaster.CastCylinder(trigger, target),
        PhysicsShapeType.Box => CylinderCaster.CastBox(trigger, target),
        PhysicsShapeType.Point => CylinderCaster.CastPoint(trigger, target),
        PhysicsShapeType.Sector => CylinderCaster.CastSector(trigger, target),
        PhysicsShapeType.Ray => CylinderCaster.CastRay(trigger, target),
        _ => false,
    };

    /// <summary>
    /// A point has no extent, so its test takes just the position, while the other arms pass the
    /// whole body.
    /// </summary>
    public static bool BoxCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => BoxCaster.CastSphere(trigger, target),
        PhysicsShapeType.Cylinder => BoxCaster.CastCylinder(trigger, target),
        PhysicsShapeType.Box => BoxCaster.CastBox(trigger, target),
        PhysicsShapeType.Point => BoxCaster.CastPoint(trigger, target.Position),
        PhysicsShapeType.Sector => BoxCaster.CastSector(trigger, target),
        PhysicsShapeType.Ray => BoxCaster.CastRay(trigger, target),
        _ => false,
    };

    /// <summary>
    /// Another point or a ray as target gives false, as there is no arm for them.
    /// </summary>
    public static bool PointCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => PointCaster.CastSphere(trigger, target),
        PhysicsShapeType.Cylinder => PointCaster.CastCylinder(trigger, target),
        PhysicsShapeType.Box => PointCaster.CastBox(trigger, target),
        PhysicsShapeType.Sector => PointCaster.CastSector(trigger, target),
        _ => false,
    };

    /// <summary>
    /// Ray targets are covered here, unlike in PointCast and RayCast.
    /// </summary>
    public static bool SectorCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => SectorCaster.CastSphere(trigger, target),
        PhysicsShapeType.Cylinder => SectorCaster.CastCylinder(trigger, target),
        PhysicsShapeType.Box => SectorCaster.CastBox(trigger, target),
        PhysicsShapeType.Point => SectorCaster.CastPoint(trigger, target),
        PhysicsShapeType.Sector => SectorCaster.CastSector(trigger, target),
        PhysicsShapeType.Ray => SectorCaster.CastRay(trigger, target),
        _ => false,
    };

    /// <summary>
    /// These casts also return details through out parameters, which are discarded because only the
    /// yes or no is wanted. Points and other rays as targets give false.
    /// </summary>
    public static bool RayCast(in CollisionBody trigger, in CollisionBody target) => target.ShapeType switch
    {
        PhysicsShapeType.Sphere => RayCaster.CastSphere(trigger, target, out _, out _, out _),
        PhysicsShapeType.Cylinder => RayCaster.CastCylinder(trigger, target, out _, out _, out _),
        PhysicsShapeType.Box => RayCaster.CastBox(trigger, target, out _, out _, out _),
        PhysicsShapeType.Sector => RayCaster.CastSector(default, target, 0, out _, out _, out _),
        _ => false,
    };
}
