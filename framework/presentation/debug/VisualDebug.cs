using Engine.Drawing;
using Engine.Maths;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Where debug lines are drawn.</summary>
[Flags]
public enum VisualDebugDisplay
{
    /// <summary>Over the picture of the camera that has just drawn.</summary>
    GL = 1,

    /// <summary>In an editor's view of the scene. The game itself has none.</summary>
    Gizmos = 2,
}

/// <summary>Draws what worlds calculate with, but don't show.</summary>
public static class VisualDebug
{
    internal const float Opacity = 0.5f;

    private static Material? _made;

    internal static readonly int s_Color = ShaderProperty.Id("Color");

    internal static Material _material => _made ??= new(Shader.Find("UI/Default")!);

    /// <summary>The picture that gets the lines; null while no camera has just drawn one.</summary>
    internal static CameraFrame? Frame { get; set; }

    /// <summary>Draws the outline of a shape. Those without volume, and hulls, have none.</summary>
    public static void DrawPhysicsShape(
        in PhysicsShape shape, float3 position, float scale, Quaternion rotation, VisualDebugDisplay display, float4 colour)
    {
        using var lines = new ViaualDisplay(display, _material, colour with { W = Opacity });
        var forward = Mathematics.Rotate(rotation, float3.UnitZ);
        if (shape.AsCylinder(out var cylinder))
            lines.Cylinder(shape.Bottom(position, rotation, scale), rotation, cylinder.R * scale, cylinder.H * scale, 0, MathF.Tau);
        else if (shape.AsSector(out var sector))
            lines.Cylinder(shape.Bottom(position, rotation, scale), rotation, sector.R * scale, sector.H * scale, 0, sector.Radian);
        else if (shape.AsBox(out var box))
        {
            lines.Cube(shape.Center(position, rotation, scale), box.Size * scale, rotation);
            lines.Arrow(position, position + forward * box.Size.Z);
        }
        else if (shape.AsSphere(out var sphere))
            lines.Sphere(new(shape.Center(position, rotation, scale), sphere.R * scale));
        else if (shape.AsRay(out var ray))
            lines.Line(position, position + forward * ray.Distance);
    }
}
