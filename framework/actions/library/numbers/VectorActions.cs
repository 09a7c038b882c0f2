/*
 * Calculates with vectors of two, three or four components through one generic action per
 * operation. WideVector widens the operands to four components, the operation runs on those, and a
 * vector result is cut back to T. The abstract wrappers hold the settings, and the short classes
 * after them only fix T. Several formulas sit in internal static methods apart from Execute, and
 * VectorLengthAction uses the Measure of VectorDistanceAction, so lengths and distances follow the
 * same rule.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Combines two vectors component by component.</summary>
public struct VectorCalculateAction<T> : INativeAction where T : unmanaged
{
    public Variable<T> A;
    public VectorCalculationType CalculateType;
    public Variable<T> B;
    public bool Normalize;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Calculate(call.Get(A), CalculateType, call.Get(B), Normalize));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Calculates in four components and normalises only after the cut to T. For two components (3,
    /// 0) + (0, 4) is (3, 4, 1, 1) when widened, because B is filled with ones. Cutting it to (3,
    /// 4) and widening it again with zeros removes those ones, so the result is (0.6, 0.8).
    /// Normalising the wide sum directly would count them in the length. A zero result stays zero.
    /// </summary>
    internal static T Calculate(T a, VectorCalculationType type, T b, bool normalise)
    {
        // Components that the type doesn't have must not be divided by 0.
        var result = WideVector.To<T>(NumberHelper.Calculate(WideVector.Of(a), type, WideVector.Of(b, float4.One)));
        // Only missing components of B are filled with 1. A 0 that B itself contains still reaches
        // the calculation.
        return normalise ? WideVector.To<T>(WideVector.Normalise(WideVector.Of(result))) : result;
    }
}

public abstract partial class VectorCalculateWrapper<T> : NativeInstantWrapper<VectorCalculateAction<T>> where T : unmanaged
{
    public VariableInfo<T> A = default(T);
    public VectorCalculationType CalculateType;
    public VariableInfo<T> B = default(T);

    /// <summary>Whether the result is normalised.</summary>
    public bool Normalize;
    public BlackboardIndex<T> Write;
}

public class Vector2CalculateActionWrapper : VectorCalculateWrapper<float2>;

public class Vector3CalculateActionWrapper : VectorCalculateWrapper<float3>;

public class Vector4CalculateActionWrapper : VectorCalculateWrapper<float4>;

/// <summary>Whether the length is written, or its square, which is faster.</summary>
public enum VectorLengthMode { Distance, DistanceSq }

/// <summary>Writes the distance between two points.</summary>
public struct VectorDistanceAction<T> : INativeAction where T : unmanaged
{
    public VectorLengthMode Mode;
    public Variable<T> A;
    public Variable<T> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var from = WideVector.Of(call.Get(A));
        // Missing components are 0 in both points and cancel out. The sign of the difference
        // doesn't matter, since Measure squares it.
        call.Set(Write, Measure(WideVector.Of(call.Get(B)) - from, Mode));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Measures a vector by its dot product with itself and takes the root only if the length is
    /// wanted: (3, 4, 0, 0) gives 5 as Distance and 25 as DistanceSq. Whoever reads a squared
    /// result must compare it with a squared limit.
    /// </summary>
    internal static float Measure(float4 vector, VectorLengthMode mode)
    {
        var square = WideVector.Dot(vector, vector);
        return mode == VectorLengthMode.DistanceSq ? square : MathF.Sqrt(square);
    }
}

public abstract partial class VectorDistanceWrapper<T> : NativeInstantWrapper<VectorDistanceAction<T>> where T : unmanaged
{
    public VectorLengthMode Mode;
    public VariableInfo<T> A = default(T);
    public VariableInfo<T> B = default(T);
    public BlackboardIndexFloat Write;
}

public class Vector2DistanceActionWrapper : VectorDistanceWrapper<float2>;

public class Vector3DistanceActionWrapper : VectorDistanceWrapper<float3>;

public class Vector4DistanceActionWrapper : VectorDistanceWrapper<float4>;

/// <summary>Writes the length of a vector.</summary>
public struct VectorLengthAction<T> : INativeAction where T : unmanaged
{
    public VectorLengthMode Mode;
    public Variable<T> Vector;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The length is the distance from the origin, so the vector itself goes to Measure in
        // place of a difference.
        call.Set(Write, VectorDistanceAction<T>.Measure(WideVector.Of(call.Get(Vector)), Mode));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class VectorLengthWrapper<T> : NativeInstantWrapper<VectorLengthAction<T>> where T : unmanaged
{
    public VectorLengthMode Mode;
    public VariableInfo<T> Vector = default(T);
    public BlackboardIndexFloat Write;
}

public class LengthVector2ActionWrapper : VectorLengthWrapper<float2>;

public class LengthVector3ActionWrapper : VectorLengthWrapper<float3>;

public class LengthVector4ActionWrapper : VectorLengthWrapper<float4>;

/// <summary>Writes the dot product of two vectors.</summary>
public struct VectorDotAction<T> : INativeAction where T : unmanaged
{
    public Variable<T> A;
    public Variable<T> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Missing components are 0 on both sides and add nothing: (1, 2) and (3, 4) give 1 * 3 + 2
        // * 4 = 11. The vectors aren't normalised, so the result is the cosine of the angle only
        // if both have a length of 1.
        call.Set(Write, WideVector.Dot(WideVector.Of(call.Get(A)), WideVector.Of(call.Get(B))));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class VectorDotWrapper<T> : NativeInstantWrapper<VectorDotAction<T>> where T : unmanaged
{
    public VariableInfo<T> A = default(T);
    public VariableInfo<T> B = default(T);
    public BlackboardIndexFloat Write;
}

public class Vector2DotActionWrapper : VectorDotWrapper<float2>;

public class Vector3DotActionWrapper : VectorDotWrapper<float3>;

public class Vector4DotActionWrapper : VectorDotWrapper<float4>;

/// <summary>Writes the normalised vector, or another value if its length is 0.</summary>
public struct VectorNormalizeAction<T> : INativeAction where T : unmanaged
{
    /// <summary>
    /// The smallest positive float with full precision. It is compared with the square of the
    /// length, not with the length.
    /// </summary>
    private const float SmallestNormal = 1.17549435e-38f;

    public Variable<T> Vector;
    public Variable<T> SafeValue;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Normalise(call.Get(Vector), call.Get(SafeValue)));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Returns the other value not only for a zero vector but also for one whose squared length is
    /// at or below SmallestNormal, which means a length up to about 1.08e-19. Squares that small
    /// have lost precision or become 0, and the direction would suffer from it. A NaN component
    /// also leads there, because a comparison with NaN is false. The other value is returned as it
    /// is, without being normalised.
    /// </summary>
    internal static T Normalise(T vector, T safeValue)
    {
        var wide = WideVector.Of(vector);
        return WideVector.Dot(wide, wide) > SmallestNormal ? WideVector.To<T>(WideVector.Normalise(wide)) : safeValue;
    }
}

public abstract partial class VectorNormalizeWrapper<T> : NativeInstantWrapper<VectorNormalizeAction<T>> where T : unmanaged
{
    public VariableInfo<T> Vector = default(T);
    /// <summary>
    /// Unless set, vectors without a usable length give the zero vector.
    /// </summary>
    public VariableInfo<T> SafeValue = default(T);
    public BlackboardIndex<T> Write;
}

public class Vector2NormalizeActionWrapper : VectorNormalizeWrapper<float2>;

public class Vector3NormalizeActionWrapper : VectorNormalizeWrapper<float3>;

public class Vector4NormalizeActionWrapper : VectorNormalizeWrapper<float4>;

/// <summary>Writes the product of a vector and a number.</summary>
public struct VectorScalarMultiplication<T> : INativeAction where T : unmanaged
{
    public Variable<T> Vector;
    public Variable<float> Number;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The number scales each component alike, so a negative one reverses the direction and 0
        // gives the zero vector, which is also the wrapper's default.
        call.Set(Write, WideVector.To<T>(WideVector.Of(call.Get(Vector)) * call.Get(Number)));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class VectorScalarMultiplicationWrapper<T> : NativeInstantWrapper<VectorScalarMultiplication<T>> where T : unmanaged
{
    public VariableInfo<T> Vector = default(T);
    public VariableInfo<float> Number = 0;
    public BlackboardIndex<T> Write;
}

public class Vector2ScalarMultiplicationWrapper : VectorScalarMultiplicationWrapper<float2>;

public class Vector3ScalarMultiplicationWrapper : VectorScalarMultiplicationWrapper<float3>;

public class Vector4ScalarMultiplicationWrapper : VectorScalarMultiplicationWrapper<float4>;
