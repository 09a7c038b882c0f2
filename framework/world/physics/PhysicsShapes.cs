using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Maths;

namespace Framework.World;

public enum PhysicsShapeType { Sphere, Capsule, Cylinder, Plane, Box, ConvexHull, Point, Sector, Ray, Tile }

/// <summary>The roles that a body plays for others.</summary>
[Flags]
public enum PhysicsBodyFeatures
{
    RigidBody = 1,
    /// <summary>Shots bounce off the body, and it hides what is behind it.</summary>
    Reflective = 2,
    Avoidable = 4,
    Obstacle = 8,
    Selectable = 16,
    Visible = 32,
    Static = 64,
    /// <summary>Triggers detect the body.</summary>
    Detectable = 128,
}

/// <summary>What a trigger ignores.</summary>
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

/// <summary>The three numbers of a shape, interpreted for one type of shape.</summary>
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

    /// <summary>The whole angle of the sector.</summary>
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

/// <summary>A flat rectangle along x and z.</summary>
[StructLayout(LayoutKind.Sequential, Size = 12)]
public struct MiniTile : IShapeView
{
    public float2 Size;
}

/// <summary>The shape of a body or a trigger, relative to its entity.</summary>
public struct PhysicsShape
{
    /// <summary>The sizes of the shape. For a sector the last one is its angle.</summary>
    public float3 Values;

    /// <summary>The entity's position in the shape's bounding box, from 0 at the lower end of an axis to 1 at the upper.</summary>
    public float3 offset;
    public PhysicsShapeType Type;

    public readonly float3 Size => Type == PhysicsShapeType.Sector ? new(Values.X, Values.Y, Values.X) : Values;

    public readonly float3 Center(float3 position, Quaternion rotation, float scale) =>
        position + Mathematics.Rotate(rotation, (new float3(0.5f) - offset) * Size * scale);

    public readonly float HalfH(float scale) => Values.Y * 0.5f * scale;

    /// <summary>The point straight below the centre, however the entity is rotated.</summary>
    public readonly float3 Bottom(float3 position, Quaternion rotation, float scale) =>
        Center(position, rotation, scale) - new float3(0, HalfH(scale), 0);

    /// <summary>Reads the shape as one of this type. If it is of another type, the result is false and the view is all zero.</summary>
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

/// <summary>A shape at its position in the world, which is that of its centre.</summary>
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

/// <summary>A shape at its position in the world, interpreted as one type of shape without a check.</summary>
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
