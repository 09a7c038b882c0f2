/*
 * Rotates vectors and converts between vectors, directions and quaternions. Each action reads its
 * inputs, computes one value through Mathematics, writes it and returns Succeed, even for
 * degenerate input. Angles are given in degrees, and +z counts as forward. ForwardToQuaternion and
 * QuaternionToForward are counterparts: the second gives back the direction that the first was
 * built from, as long as that had a length of 1.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Rotates a vector in the plane by an angle in degrees, from +x towards +y.</summary>
public struct Vector2RotateAction : INativeAction
{
    public Variable<float2> Vector;
    public Variable<float> Angle;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The plane is treated as z = 0 in space, so that the same quaternion rotation serves
        // here.
        var vector = new float3(call.Get(Vector), 0);
        // AxisAngle gets radians, hence the conversion. Turning around +z takes +x to +y: the
        // vector (1, 0) and 90 degrees give (0, 1), up to rounding.
        var rotation = Mathematics.AxisAngle(float3.UnitZ, CombatUtility.ToRadian(call.Get(Angle)));
        // A turn around z leaves z at 0, so cutting the result down to two components loses
        // nothing.
        call.Set(Write, WideVector.To<float2>(new(Mathematics.Rotate(rotation, vector), 0)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class Vector2RotateActionWrapper : NativeInstantWrapper<Vector2RotateAction>
{
    public VariableInfo<float2> Vector = float2.Zero;
    public VariableInfo<float> Angle = 0;
    public BlackboardIndexFloat2 Write;
}

/// <summary>Rotates a vector by an angle in degrees around each axis.</summary>
public struct Vector3RotateAction : INativeAction
{
    public Variable<float3> Vector;
    public Variable<float3> Angle;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var vector = call.Get(Vector);
        // The three angles first become one quaternion, so the order in which the axes apply is
        // the one of FromEuler, as in the random rotations.
        call.Set(Write, Mathematics.Rotate(Mathematics.FromEuler(call.Get(Angle)), vector));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class Vector3RotateActionWrapper : NativeInstantWrapper<Vector3RotateAction>
{
    public VariableInfo<float3> Vector = float3.Zero;
    public VariableInfo<float3> Angle = float3.Zero;
    public BlackboardIndexFloat3 Write;
}

/// <summary>Writes the cross product of two vectors.</summary>
public struct Vector3CrossAction : INativeAction
{
    public Variable<float3> A;
    public Variable<float3> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The order of the operands matters: swapping A and B reverses the result. Parallel
        // vectors, or one that is zero, give the zero vector.
        call.Set(Write, Mathematics.Cross(call.Get(A), call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class Vector3CrossActionWrapper : NativeInstantWrapper<Vector3CrossAction>
{
    public VariableInfo<float3> A = float3.Zero;
    public VariableInfo<float3> B = float3.Zero;
    public BlackboardIndexFloat3 Write;
}

/// <summary>Converts a direction with its length as w, such as a velocity, to a plain vector.</summary>
public struct Vector4ToVector3 : INativeAction
{
    public Variable<float4> Vector;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var vector = call.Get(Vector);
        // W is multiplied as well but dropped by the conversion. The direction (0, 0, 1) with the
        // length 5 gives (0, 0, 5); a W of 0 gives the zero vector.
        call.Set(Write, WideVector.To<float3>(vector * vector.W));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class Vector4ToVector3Wrapper : NativeInstantWrapper<Vector4ToVector3>
{
    public VariableInfo<float4> Vector = float4.Zero;
    public BlackboardIndexFloat3 Write;
}

/// <summary>Writes the rotation that looks in a direction. A zero vector gives no rotation.</summary>
public struct ForwardToQuaternion : INativeAction
{
    public Variable<float3> Forward;
    public Variable<float3> Up;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var forward = call.Get(Forward);
        var rotation = Mathematics.LookRotation(forward, call.Get(Up));
        // One dot product checks all four components, because a single NaN or infinity makes the
        // sum non-finite. Only then is TryLook asked, with the direction alone and without Up. If
        // that fails too, the identity replaces whatever it left in rotation, so that no NaN from
        // here reaches the blackboard.
        if (!float.IsFinite(Mathematics.Dot(rotation, rotation)) && !CombatUtility.TryLook(forward, out rotation))
            rotation = Quaternion.Identity;
        call.Set(Write, rotation);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class ForwardToQuaternionWrapper : NativeInstantWrapper<ForwardToQuaternion>
{
    /// <summary>The direction, with a length of 1.</summary>
    public VariableInfo<float3> Forward = float3.Zero;
    public VariableInfo<float3> Up = float3.UnitY;
    public BlackboardIndexFloat4 Write;
}

/// <summary>Writes the direction in which a rotation looks.</summary>
public struct QuaternionToForward : INativeAction
{
    public Variable<Quaternion> Quaternion;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Rotates +z, the same forward axis as in RandomRotationAction. The identity gives (0, 0,
        // 1).
        call.Set(Write, Mathematics.Rotate(call.Get(Quaternion), float3.UnitZ));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class QuaternionToForwardWrapper : NativeInstantWrapper<QuaternionToForward>
{
    /// <summary>
    /// The type needs its full name here, since the field of the same name hides it inside this
    /// class.
    /// </summary>
    public VariableInfo<Quaternion> Quaternion = System.Numerics.Quaternion.Identity;
    public BlackboardIndexFloat3 Write;
}
