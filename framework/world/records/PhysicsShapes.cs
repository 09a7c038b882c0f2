using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Maths;

namespace Framework.World;

public enum PhysicsShapeType { Sphere, Capsule, Cylinder, Plane, Box, ConvexHull, Point, Sector, Ray, Tile }

/// <summary>What others do with a body.</summary>
[Flags]
public enum PhysicsBodyFeatures
{
    RigidBody = 1,
    /// <summary>Shots bounce off it, and it hides what is behind it.</summary>
    Reflective = 2,
    Avoidable = 4,
    Obstacle = 8,
    Selectable = 16,
    Visible = 32,
    Static = 64,
    /// <summary>Triggers find it.</summary>
    Detectable = 128,
}

/// <summary>What a trigger leaves out of account.</summary>
[Flags]
public enum PhysicsTriggerOptions
{
    IgnoreRotation = 1,
    IgnoreTargetVolume = 4,
    IgnoreTargetRotation = 8,
    IgnoreAxisY = 16,
    IgnoreAxisX = 32,
    IgnoreAxisZ = 64,
}

/// <summary>Three numbers of a shape, read as those of one type.</summary>
public interface IShapeView;

[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniSphere : IShapeView
{
    public float Diameter;

    public readonly float R => Diameter * 0.5f;
}

[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniCylinder : IShapeView
{
    public float Diameter;
    public float H;

    public readonly float R => Diameter * 0.5f;
}

public struct MiniBox : IShapeView
{
    public float3 Size;
}

public struct MiniSector : IShapeView
{
    public float Diameter;
    public float H;

    /// <summary>The whole angle.</summary>
    public float Radian;

    public readonly float R => Diameter * 0.5f;
}

[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniRay : IShapeView
{
    public float Distance;
}

[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniPoint : IShapeView;

/// <summary>Its size is along x and z.</summary>
[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniTile : IShapeView
{
    public float2 Size;
}

/// <summary>The volume of a body or of what looks for bodies, around an entity.</summary>
public struct PhysicsShape
{
    /// <summary>Sizes; a sector's last one is its angle.</summary>
    public float3 Values;

    /// <summary>Where the entity stands in the box around the shape: 0 is the lower side of an axis, 1 the upper.</summary>
    public float3 offset;
    public PhysicsShapeType Type;

    public readonly float3 Size => Type == PhysicsShapeType.Sector ? new(Values.X, Values.Y, Values.X) : Values;

    public readonly float3 Center(float3 position, Quaternion rotation, float scale) =>
        position + Mathematics.Rotate(rotation, (new float3(0.5f) - offset) * Size * scale);

    public readonly float HalfH(float scale) => Values.Y * 0.5f * scale;

    /// <summary>Straight below the centre, however the entity is turned.</summary>
    public readonly float3 Bottom(float3 position, Quaternion rotation, float scale) =>
        Center(position, rotation, scale) - new float3(0, HalfH(scale), 0);

    /// <summary>The view is all zero where the shape is of another type.</summary>
    public readonly bool As<T>(PhysicsShapeType type, out T view) where T : unmanaged, IShapeView
    {
        view = type == Type ? Unsafe.BitCast<float3, T>(Values) : default;
        return type == Type;
    }

    public readonly bool AsSphere(out MiniSphere view) => As(PhysicsShapeType.Sphere, out view);

    public readonly bool AsCylinder(out MiniCylinder view) => As(PhysicsShapeType.Cylinder, out view);

    public readonly bool AsBox(out MiniBox view) => As(PhysicsShapeType.Box, out view);

    public readonly bool AsSector(out MiniSector view) => As(PhysicsShapeType.Sector, out view);

    public readonly bool AsRay(out MiniRay view) => As(PhysicsShapeType.Ray, out view);
}

/// <summary>A shape in its place in the world, around its centre.</summary>
public struct CollisionBody
{
    public float3 Position;
    public Quaternion Rotation;
    public float3 ShapeValues;
    public PhysicsShapeType ShapeType;
    public float Weight;
    public PhysicsBodyFeatures Features;

    public readonly float Radius => ShapeValues.X * 0.5f;

    public static CollisionBody Create(PhysicsShape shape, float3 position, Quaternion rotation, float scale,
        float weight, PhysicsBodyFeatures features)
    {
        var values = shape.Values * scale;
        if (shape.Type == PhysicsShapeType.Sector)
            values.Z = shape.Values.Z;
        return new()
        {
            Position = shape.Center(position, rotation, scale),
            Rotation = rotation,
            ShapeValues = values,
            ShapeType = shape.Type,
            Weight = weight,
            Features = features,
        };
    }
}

/// <summary>A shape in its place in the world, taken for one of this type whatever it is.</summary>
public struct CollisionBody<T> where T : unmanaged, IShapeView
{
    public float3 Position;
    public Quaternion Rotation;
    public T Shape;

    public readonly CollisionBody<T1> To<T1>() where T1 : unmanaged, IShapeView =>
        new() { Position = Position, Rotation = Rotation, Shape = Unsafe.BitCast<T, T1>(Shape) };

    public static implicit operator CollisionBody<T>(CollisionBody body) =>
        new() { Position = body.Position, Rotation = body.Rotation, Shape = Unsafe.BitCast<float3, T>(body.ShapeValues) };
}
