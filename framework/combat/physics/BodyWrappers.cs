using Engine.Entities;
using Framework.World;

namespace Framework.Combat;

/// <summary>Gives a kind a body. Its subclasses are the shapes.</summary>
public abstract class PhysicsBodyWrapper : SettingsComponentWrapper<MiniPhysicsBody>
{
    /// <summary>What others do with the body.</summary>
    public PhysicsBodyFeatures Features = PhysicsBodyFeatures.Detectable;
    public float Weight = 1;

    protected abstract PhysicsShape Shape { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        // What never moves has nobody to avoid.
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

/// <summary>Only shots that bounce and sight meet a plane.</summary>
public class PhysicsBodyPlaneWrapper : PhysicsBodyWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;

    /// <summary>Along x and z.</summary>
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

/// <summary>The shapes that bodies and triggers share.</summary>
internal static class ShapeSettings
{
    /// <summary>The entity stands in the middle of the shape's lower side.</summary>
    public static readonly float3 Foot = new(0.5f, 0, 0.5f);
    public static readonly float3 Middle = new(0.5f);

    public static PhysicsShape Box(float3 size, float3 offset) => new() { Type = PhysicsShapeType.Box, Values = size, offset = offset };

    public static PhysicsShape Cylinder(float diameter, float height, float3 offset) =>
        new() { Type = PhysicsShapeType.Cylinder, Values = new(diameter, height, diameter), offset = offset };

    public static PhysicsShape Sphere(float diameter, float3 offset) =>
        new() { Type = PhysicsShapeType.Sphere, Values = new(diameter), offset = offset };
}
