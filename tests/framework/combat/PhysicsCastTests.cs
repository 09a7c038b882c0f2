/*
 * Checks the geometry of triggers and rays directly on collision bodies, without a world. Tables
 * of shapes and places give the expected touch for TriggerCasters, and the expected distance,
 * normal and reflected direction for RayCaster. Further tests cover pairs of shapes that throw,
 * and rays and bodies built from NaN, infinity and other extreme values. All bodies come from the
 * Body helper, which turns them about the vertical axis only.
 */
using Engine.Maths;
using Framework.Combat;
using Framework.World;
using static Framework.World.PhysicsShapeType;

namespace Framework.Tests.Combat;

/// <summary>
/// Two units of angle meet in the tables: the opening of a sector is given in radians, hence the
/// factor Deg, while yaw is passed in degrees.
/// </summary>
public class PhysicsCastTests
{
    private const float Deg = Mathematics.DegreesToRadians;
    /// <summary>
    /// Sine and cosine of 45 degrees, so that slanting directions have length 1.
    /// </summary>
    private const float Slant = 0.70710677f;

    /// <summary>The trigger stands at zero.</summary>
    public static TheoryData<PhysicsShapeType, float3, float, PhysicsShapeType, float3, float3, bool> Pairs => new()
    {
        // Up to the sum of the radii, and half of both heights, the limits included.
        { Cylinder, new(2, 2, 2), 0, Cylinder, new(1, 1, 1), new(1.5f, 1.5f, 0), true },
        { Cylinder, new(2, 2, 2), 0, Cylinder, new(1, 1, 1), new(1.51f, 0, 0), false },
        { Cylinder, new(2, 2, 2), 0, Cylinder, new(1, 1, 1), new(0, 1.51f, 0), false },
        { Sphere, new(2, 2, 2), 0, Sphere, new(2, 2, 2), new(1.2f, 1.6f, 0), true },
        { Sphere, new(2, 2, 2), 0, Sphere, new(2, 2, 2), new(1.5f, 1.5f, 0), false },
        { Sphere, new(2, 2, 2), 0, Cylinder, new(2, 2, 2), new(1.2f, 1.9f, 0), true },
        // A point on the side of a box is outside.
        { Box, new(2, 2, 2), 0, Point, default, new(1, 0, 0), false },
        { Box, new(2, 2, 2), 0, Point, default, new(0.99f, 0, 0.99f), true },
        { Box, new(2, 2, 2), 45, Point, default, new(0.99f, 0, 0.99f), false },
        { Box, new(2, 2, 2), 45, Point, default, new(1.3f, 0, 0), true },
        // A sphere looks for centres in boxes; a box looks for circles from above.
        { Sphere, new(2, 2, 2), 0, Box, new(2, 2, 2), new(1.5f, 0, 0), false },
        { Box, new(2, 2, 2), 0, Sphere, new(2, 2, 2), new(1.5f, 9, 0), true },
        { Box, new(2, 2, 6), 90, Sphere, new(1, 1, 1), new(3.4f, 0, 0), true },
        { Box, new(2, 2, 6), 90, Sphere, new(1, 1, 1), new(0, 0, 3.4f), false },
        { Box, new(2, 2, 2), 0, Cylinder, new(0, 1, 0), new(0.5f, 0, 0), false },
        { Box, new(2, 2, 2), 0, Box, new(1, 1, 8), new(0, 0, 1.6f), false },
        { Sector, new(8, 2, 120 * Deg), 0, Sphere, new(1, 1, 1), new(0.8f, 0, 1), true },
        { Sector, new(8, 2, 120 * Deg), 0, Sphere, new(1, 1, 1), new(2, 0, 1), false },
        { Sector, new(8, 2, 120 * Deg), 90, Sphere, new(1, 1, 1), new(2, 0, 1), true },
        { Sector, new(8, 2, 120 * Deg), 0, Point, default, default, false },
        { Sector, new(8, 2, 360 * Deg), 0, Box, new(1, 1, 1), new(1, 0, -1), true },
        // The body's own angle counts.
        { Cylinder, new(1, 1, 1), 0, Sector, new(8, 2, 120 * Deg), new(0, 0, 1), false },
        { Cylinder, new(1, 1, 1), 0, Sector, new(8, 2, 120 * Deg), new(0, 0, -1), true },
        { Tile, new(1, 1, 1), 0, Capsule, default, new(0.9f, 50, 0.9f), true },
        { Tile, new(1, 1, 1), 0, Point, default, new(0.9f, 0, 1), false },
        { PhysicsShapeType.Ray, new(5, 0, 0), 90, Sphere, new(2, 2, 2), new(5.9f, 0, 0), true },
        { PhysicsShapeType.Ray, new(5, 0, 0), 90, Cylinder, new(2, 2, 2), new(6.1f, 0, 0), false },
        { PhysicsShapeType.Ray, new(5, 0, 0), 90, Box, new(2, 2, 2), new(5.9f, 0, 0.9f), true },
        { PhysicsShapeType.Ray, new(5, 0, 0), 0, Box, new(2, 2, 2), new(5.9f, 0, 0), false },
        { Point, default, 0, Point, default, default, false },
        { Sphere, new(2, 2, 2), 0, PhysicsShapeType.Plane, new(2, 2, 2), default, false },
        { ConvexHull, new(2, 2, 2), 0, Sphere, new(2, 2, 2), default, false },
    };

    /// <summary>
    /// The trigger is turned by yaw, the target never is. Two spheres of diameter 2 touch at (1.2,
    /// 1.6, 0), since that is exactly 2 away, the sum of the radii. A box of side 2 turned by 45
    /// degrees reaches 1.41 along x, so it holds a point at 1.3 but not (0.99, 0, 0.99), which now
    /// lies beyond a face. A sector of 120 degrees covers 60 to each side: (0.8, 0, 1) is 39
    /// degrees off and inside, (2, 0, 1) is 63 degrees off and outside.
    /// </summary>
    [Theory, MemberData(nameof(Pairs))]
    public void A_trigger_touches_a_body_as_their_shapes_say(
        PhysicsShapeType trigger, float3 values, float yaw, PhysicsShapeType target, float3 targetValues, float3 at, bool touches) =>
        Assert.Equal(touches, TriggerCasters.Cast(Body(trigger, values, default, yaw), Body(target, targetValues, at), out _));

    /// <summary>
    /// Throws accepts just the exact exception type, so the two types can't be swapped. Other pairs
    /// without a test of their own, such as a convex hull with a sphere, give false instead, as the
    /// table of pairs shows.
    /// </summary>
    [Fact]
    public void Pairs_that_content_never_makes_are_refused()
    {
        Assert.Throws<NotSupportedException>(() => Cast(Cylinder, PhysicsShapeType.Ray));
        Assert.Throws<NotImplementedException>(() => Cast(Box, Sector));
        Assert.Throws<NotImplementedException>(() => Cast(Sector, Sector));
        Assert.Throws<NotImplementedException>(() => Cast(Sector, PhysicsShapeType.Ray));
        Assert.Throws<NotImplementedException>(() => Cast(PhysicsShapeType.Ray, Sector));

        // Both bodies stand at zero with the same size, so it is the pair of types that decides,
        // not the distance.
        static void Cast(PhysicsShapeType trigger, PhysicsShapeType target) =>
            TriggerCasters.Cast(Body(trigger, new(1), default), Body(target, new(1), default), out _);
    }

    /// <summary>The last three are the distance, 0 for a miss, the normal and where the ray goes on.</summary>
    public static TheoryData<PhysicsShapeType, float3, float3, float3, float, float3, float3> Rays => new()
    {
        { Sphere, new(2, 2, 2), new(0, 0, -5), new(0, 0, 1), 4, new(0, 0, -1), new(0, 0, -1) },
        { Sphere, new(2, 2, 2), new(1.005f, 0, -5), new(0, 0, 1), 5, new(1, 0, 0), new(0, 0, 1) },
        { Sphere, new(2, 2, 2), new(1.02f, 0, -5), new(0, 0, 1), 0, default, default },
        { Sphere, new(2, 2, 2), new(0, 0, 0.5f), new(0, 0, 1), 0, default, default },
        { Sphere, new(12, 12, 12), new(0, 0, -15), new(0, 0, 1), 9, new(0, 0, -1), new(0, 0, -1) },
        { Sphere, new(2, 2, 2), new(0, 0, -15), new(0, 0, 1), 0, default, default },
        { Cylinder, new(2, 2, 2), new(0, 0.9f, -5), new(0, 0, 1), 4, new(0, 0, -1), new(0, 0, -1) },
        { Cylinder, new(2, 2, 2), new(0, 1.5f, -5), new(0, 0, 1), 0, default, default },
        { Cylinder, new(2, 2, 2), new(0, 5, 0), new(0, -1, 0), 0, default, default },
        { Cylinder, new(2, 2, 2), new(0, 3, -4), new(0, -Slant, Slant), 4.2426405f, new(0, 0, -1), new(0, -Slant, -Slant) },
        { Box, new(2, 2, 2), new(0.9f, 5, 0.9f), new(0, -1, 0), 4, new(0, 1, 0), new(0, 1, 0) },
        { Box, new(2, 2, 2), new(3.5f, 0, -3), new(-Slant, 0, Slant), 3.5355339f, new(1, 0, 0), new(Slant, 0, Slant) },
        { Box, new(2, 2, 2), default, new(0, 0, 1), 0, default, default },
        { PhysicsShapeType.Plane, new(1, 0, 1), new(0.9f, 3, 0), new(0, -1, 0), 3, new(0, 1, 0), new(0, 1, 0) },
        { PhysicsShapeType.Plane, new(1, 0, 1), new(0.9f, -3, 0), new(0, 1, 0), 0, default, default },
        { PhysicsShapeType.Plane, new(1, 0, 1), new(1.1f, 3, 0), new(0, -1, 0), 0, default, default },
        { Sector, new(2, 2, 2), new(0, 0, -5), new(0, 0, 1), 0, default, default },
    };

    /// <summary>
    /// Each ray is 10 long. A sphere of radius 6 seen from 15 away is hit at 15 - 6 = 9, but one of
    /// radius 1 would need 14 and is missed. A ray that passes 0.005 outside a sphere still counts
    /// as a hit and keeps its direction, while 0.02 is a miss. A start inside a body is a miss too.
    /// The plane's value of 1 reaches to 1 on each side, so 0.9 hits and 1.1 doesn't, whereas a box
    /// needs 2 for that.
    /// </summary>
    [Theory, MemberData(nameof(Rays))]
    public void A_ray_meets_a_surface_within_its_length_and_is_reflected(
        PhysicsShapeType type, float3 values, float3 origin, float3 direction, float distance, float3 normal, float3 reflected)
    {
        var met = RayCaster.CastAll(new(origin, direction), Body(type, values, default), 10, out var on, out var found, out var surface);

        // The table has no separate flag, so a distance of 0 stands for a miss. Distance, normal
        // and direction must then all be zero as well.
        Assert.Equal(distance > 0, met);
        Assert.Equal(distance, found, 1e-3f);
        Near(normal, surface);
        // The direction is mirrored at the normal, d - 2(d·n)n: (-Slant, 0, Slant) on the normal
        // (1, 0, 0) becomes (Slant, 0, Slant).
        Near(reflected, on.Direction);
        // The reflected ray starts at the point that was hit; after a miss its origin isn't
        // compared.
        if (met)
            Near(origin + direction * distance, on.Origin);

        // A comparison with NaN is false, so a NaN in the actual vector fails the test.
        static void Near(float3 expected, float3 actual) =>
            Assert.True(Mathematics.Length(expected - actual) < 1e-3f, $"{expected}, {actual}");
    }

    [Fact]
    public void Nothing_odd_makes_a_ray_or_a_trigger_hit_something_that_is_no_number()
    {
        float3[] vectors = [default, new(0, 1, 0), new(float.NaN), new(0, float.PositiveInfinity, 0), new(float.MaxValue), new(-1e-30f)];
        // The default has length zero and is no rotation at all; the last one is a proper unit
        // quaternion.
        Quaternion[] turns = [default, Quaternion.Identity, new(float.NaN, 0, 0, 1), new(0.5f, 0.5f, -0.5f, 0.5f)];
        // Each combination is tried: 4 types, 6 sizes, 6 positions and 4 turns make 576 bodies,
        // and with 36 rays 20736 casts.
        var bodies =
            from type in new[] { Sphere, Cylinder, Box, PhysicsShapeType.Plane }
            from values in vectors
            from position in vectors
            from turn in turns
            select Body(type, values, position) with { Rotation = turn };
        float3[] directions = [default, new(1, 0, 0), new(0, 1, 0), new(float.NaN), new(0, float.PositiveInfinity, 0), new(-1e-30f)];
        // Stored in an array, because the rays are gone through again for each body, while the
        // bodies are needed once and stay a lazy query.
        var rays = (from origin in vectors from direction in directions select new Ray(origin, direction)).ToArray();
        foreach (var body in bodies)
        {
            foreach (var ray in rays)
            {
                // The greatest possible length, so that no far hit is left out merely for its
                // distance.
                var met = RayCaster.CastAll(ray, body, float.MaxValue, out var on, out var distance, out var normal);
                // Only a hit has to be finite. What a miss leaves in the out values isn't looked
                // at.
                Assert.True(!met || (float.IsFinite(distance) && IsFinite(normal) && IsFinite(on.Origin) && IsFinite(on.Direction)),
                    $"{ray} from a {body.ShapeType} of {body.ShapeValues} at {body.Position}, {body.Rotation}, goes on as {on}");
            }
        }
        // A body at NaN is nowhere, so a trigger mustn't touch it.
        Assert.False(TriggerCasters.Cast(Body(Box, new(2), default), Body(Sphere, new(2), new(float.NaN)), out _));

        static bool IsFinite(float3 v) => float.IsFinite(v.X) && float.IsFinite(v.Y) && float.IsFinite(v.Z);
    }

    /// <summary>
    /// Callers that need another rotation than a yaw replace it afterwards by a with expression.
    /// </summary>
    private static CollisionBody Body(PhysicsShapeType type, float3 values, float3 at, float yaw = 0) => new()
    {
        ShapeType = type,
        ShapeValues = values,
        Position = at,
        Rotation = CombatUtility.Yaw2Quaternion(yaw),
    };
}
