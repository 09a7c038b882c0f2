using System.Numerics;
using System.Runtime.Intrinsics;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Combat;

/// <summary>
/// Holds a circle around each body of a list, seen from above. Eight of them are compared at a time with that of a trigger, and only
/// bodies that pass need an exact test. Every body that <see cref="TriggerCasters"/> accepts passes.
/// </summary>
public unsafe struct BodyCircles
{
    /// <summary>The tolerance of the circles, since exact tests accept a little more than the shapes.</summary>
    private const float Margin = 0.02f;
    private const float RelativeMargin = 1.0001f;

    /// <summary>The deviation of a rotation's squared length from 1 up to which it doesn't stretch the shape.</summary>
    private const float Stretch = 0.001f;

    private readonly int _capacity;
    private readonly float* _x;

    public BodyCircles(int capacity)
    {
        _capacity = (capacity + Vector256<float>.Count - 1) & -Vector256<float>.Count;
        _x = (float*)NativeMemory.AllocateZeroed(3L * _capacity * sizeof(float), sizeof(Vector256<float>), AllocatorKind.Persistent);
    }

    private readonly float* Z => _x + _capacity;

    private readonly float* Radius => Z + _capacity;

    public readonly void Dispose() => NativeMemory.Free(_x, AllocatorKind.Persistent);

    /// <summary>Stores the circles of a list of bodies, which must fit into the capacity.</summary>
    public readonly void Fill(UnmanagedBuffer<CollisionNode> bodies, UnmanagedBuffer<ushort> list)
    {
        var count = list.Count;
        ArgumentOutOfRangeException.ThrowIfGreaterThan(count, _capacity);
        for (var i = 0; i < count; i++)
        {
            var circle = Around(bodies.GetArray[list.GetArray[i]].Body);
            _x[i] = circle.X;
            Z[i] = circle.Y;
            Radius[i] = circle.Z;
        }
        // Circles with a radius of NaN never pass.
        for (var i = count; i % Vector256<float>.Count != 0; i++)
            Radius[i] = float.NaN;
    }

    /// <summary>
    /// Writes the indexes of the bodies that may touch this one, in ascending order, and returns their number. Distances along ignored
    /// axes don't count.
    /// </summary>
    public readonly int Find(in CollisionBody body, PhysicsTriggerOptions ignored, int count, ushort* found)
    {
        var circle = Around(body);
        var x = Vector256.Create(circle.X);
        var z = Vector256.Create(circle.Y);
        var radius = Vector256.Create(circle.Z);
        var countsX = (ignored & PhysicsTriggerOptions.IgnoreAxisX) == 0 ? Vector256<float>.AllBitsSet : default;
        var countsZ = (ignored & PhysicsTriggerOptions.IgnoreAxisZ) == 0 ? Vector256<float>.AllBitsSet : default;
        var first = found;
        for (var i = 0; i < count; i += Vector256<float>.Count)
        {
            var offsetX = (Vector256.LoadAligned(_x + i) - x) & countsX;
            var offsetZ = (Vector256.LoadAligned(Z + i) - z) & countsZ;
            var reach = Vector256.LoadAligned(Radius + i) + radius;
            var passes = Vector256.LessThanOrEqual(offsetX * offsetX + offsetZ * offsetZ, reach * reach).ExtractMostSignificantBits();
            for (; passes != 0; passes &= passes - 1)
                *found++ = (ushort)(i + BitOperations.TrailingZeroCount(passes));
        }
        return (int)(found - first);
    }

    /// <summary>The circle around a body: its centre in x and y, and the radius in z.</summary>
    private static float3 Around(in CollisionBody body)
    {
        var size = body.ShapeValues;
        var (x, z) = (body.Position.X, body.Position.Z);
        var diameter = 0f;
        switch (body.ShapeType)
        {
            case PhysicsShapeType.Sphere:
            case PhysicsShapeType.Sector:
                diameter = size.X;
                break;
            case PhysicsShapeType.Cylinder:
                // Rays also see the tilt of a cylinder.
                diameter = MathF.Sqrt(size.X * size.X + size.Y * size.Y);
                break;
            case PhysicsShapeType.Box:
                diameter = Mathematics.Length(size);
                break;
            case PhysicsShapeType.Ray:
                var middle = Mathematics.Rotate(body.Rotation, new(0, 0, size.X / 2));
                x += middle.X;
                z += middle.Z;
                diameter = size.X;
                break;
            case PhysicsShapeType.Tile:
                diameter = 2 * MathF.Sqrt(size.X * size.X + size.Y * size.Y);
                break;
        }
        if (float.IsNaN(diameter) || !(MathF.Abs(Mathematics.Dot(body.Rotation, body.Rotation) - 1) < Stretch))
            diameter = float.PositiveInfinity;
        return new(x, z, MathF.Abs(diameter) / 2 * RelativeMargin + Margin);
    }
}

/// <summary>Updates the circles before the jobs that read them.</summary>
public readonly struct BodyCirclesJob(BodyCircles circles, UnmanagedBuffer<CollisionNode> bodies, UnmanagedBuffer<ushort> list) : IJob
{
    public void Execute() => circles.Fill(bodies, list);
}
