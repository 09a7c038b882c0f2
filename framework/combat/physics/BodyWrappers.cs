using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Gives a kind of entity a body. Derived classes have the different shapes.</summary>
public abstract class PhysicsBodyWrapper : SettingsComponentWrapper<MiniPhysicsBody>
{
    /// <summary>The roles that the body plays for others.</summary>
    public PhysicsBodyFeatures Features = PhysicsBodyFeatures.Detectable;
    public float Weight = 1;

    protected abstract PhysicsShape Shape { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        // A static body never avoids others.
        if ((Features & (PhysicsBodyFeatures.Avoidable | PhysicsBodyFeatures.Static)) == PhysicsBodyFeatures.Avoidable)
            types.Attach<Avoidable>();
    }

    protected override MiniPhysicsBody Create(CombatTick tick) => new() { Shape = Shape, Features = Features, Weight = Weight };
}

public class PhysicsBodyBoxWrapper : PhysicsBodyWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;
    public float3 Size = new(1);

    protected override PhysicsShape Shape => ShapeSettings.Box(Size, Center);
}

public class PhysicsBodyCylinderWrapper : PhysicsBodyWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;
    public float Diameter = 1;
    public float Height = 1;

    protected override PhysicsShape Shape => ShapeSettings.Cylinder(Diameter, Height, Center);
}

/// <summary>Gives a kind of entity a flat body, which only affects reflected shots and sight.</summary>
public class PhysicsBodyPlaneWrapper : PhysicsBodyWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;

    /// <summary>The size along x and z.</summary>
    public float2 Size = new(1);

    protected override PhysicsShape Shape => new() { Type = PhysicsShapeType.Plane, Values = new(Size.X, 0, Size.Y), offset = Center };
}

public class PhysicsBodySphereWrapper : PhysicsBodyWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Middle;
    public float Diameter = 1;

    protected override PhysicsShape Shape => ShapeSettings.Sphere(Diameter, Center);
}

/// <summary>Creates the shapes that bodies and triggers have in common.</summary>
internal static class ShapeSettings
{
    /// <summary>The offset of an entity that stands in the centre of the shape's lower side.</summary>
    public static readonly float3 Foot = new(0.5f, 0, 0.5f);
    public static readonly float3 Middle = new(0.5f);

    public static PhysicsShape Box(float3 size, float3 offset) => new() { Type = PhysicsShapeType.Box, Values = size, offset = offset };

    public static PhysicsShape Cylinder(float diameter, float height, float3 offset) =>
        new() { Type = PhysicsShapeType.Cylinder, Values = new(diameter, height, diameter), offset = offset };

    public static PhysicsShape Sphere(float diameter, float3 offset) =>
        new() { Type = PhysicsShapeType.Sphere, Values = new(diameter), offset = offset };
}
