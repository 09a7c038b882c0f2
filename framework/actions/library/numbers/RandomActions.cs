/*
 * Draws random numbers, vectors and rotations between two limits and writes them to the
 * blackboard. Except for integers, the draws go through RandomVector.Draw, which handles four
 * components at once; each action fills the ones it doesn't need with 0 and drops them afterwards.
 * The generator comes from the call and lives in a local variable, so nothing is kept between two
 * executions.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

// The random numbers depend on the launcher and the tick: two equal actions in the same tick draw the same.

/// <summary>Draws a number between the lower limit and, exclusively, the upper one.</summary>
public struct RandomFloatAction : INativeAction
{
    public Variable<float> Min;
    public Variable<float> Max;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The number travels as the X of a vector whose other limits are 0. Draw still takes four
        // numbers from the generator, and X uses the first of them.
        call.Set(Write, RandomVector.Draw(call, new(call.Get(Min), 0, 0, 0), new(call.Get(Max), 0, 0, 0)).X);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillRandomFloatAction : NativeInstantWrapper<RandomFloatAction>
{
    public VariableInfo<float> Min = 0;
    public VariableInfo<float> Max = 1;
    public BlackboardIndexFloat Write;
}

/// <inheritdoc cref="RandomFloatAction"/>
public struct RandomIntAction : INativeAction
{
    public Variable<int> Min;
    public Variable<int> Max;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The upper limit itself isn't drawn: with the wrapper's defaults 0 and 100 the result
        // lies between 0 and 99.
        call.Set(Write, call.GetRandom().Next(call.Get(Min), call.Get(Max)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillRandomIntAction : NativeInstantWrapper<RandomIntAction>
{
    public VariableInfo<int> Min = 0;
    public VariableInfo<int> Max = 100;
    public BlackboardIndexInt Write;
}

/// <summary>Draws each component of a vector independently.</summary>
public struct RandomVectorAction<T> : INativeAction where T : unmanaged
{
    public Variable<T> Min;
    public Variable<T> Max;
    public BlackboardAccessor Write;
    public bool Normalized;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Components that T doesn't have get 0 as both limits and so come out as 0. That is why
        // normalising before the conversion to T still gives the right length.
        var vector = RandomVector.Draw(call, WideVector.Of(call.Get(Min)), WideVector.Of(call.Get(Max)));
        call.Set(Write, WideVector.To<T>(Normalized ? WideVector.Normalise(vector) : vector));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class RandomVectorWrapper<T> : NativeInstantWrapper<RandomVectorAction<T>> where T : unmanaged
{
    public VariableInfo<T> Min = default(T);
    /// <summary>
    /// Taking T's part of a vector of ones gives the limit 1 for every component, whichever size T
    /// has. With the minimum of 0 no component is negative, so normalised directions cover only
    /// that part of the circle or sphere.
    /// </summary>
    public VariableInfo<T> Max = WideVector.To<T>(float4.One);

    /// <summary>Whether the vector is normalised.</summary>
    public bool Normalized;
    public BlackboardIndex<T> Write;
}

public class SkillRandomVector2Action : RandomVectorWrapper<float2>;

public class SkillRandomVector3Action : RandomVectorWrapper<float3>;

public class SkillRandomVector4Action : RandomVectorWrapper<float4>;

/// <summary>Draws a rotation by its angles in degrees.</summary>
public struct RandomQuaternionAction : INativeAction
{
    public Variable<float3> Min;
    public Variable<float3> Max;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The three angles are drawn independently, and the added fourth component is dropped
        // again.
        var angles = WideVector.To<float3>(RandomVector.Draw(call, new(call.Get(Min), 0), new(call.Get(Max), 0)));
        call.Set(Write, Mathematics.FromEuler(angles));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillRandomQuaternionAction : NativeInstantWrapper<RandomQuaternionAction>
{
    public VariableInfo<float3> Min = float3.Zero;
    /// <summary>
    /// X and z have equal limits and stay 0, so by default only the angle around the y axis varies.
    /// </summary>
    public VariableInfo<float3> Max = new float3(0, 360, 0);
    public BlackboardIndexFloat4 Write;
}

/// <summary>Draws a rotation and writes it as a quaternion, as angles and as a direction.</summary>
public struct RandomRotationAction : INativeAction
{
    public Variable<float3> Min;
    public Variable<float3> Max;
    public BlackboardAccessor WriteQuaternion;
    public BlackboardAccessor WriteEuler;
    public BlackboardAccessor WriteForward;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The draw happens once, and all three results derive from these angles, so they describe
        // the same rotation.
        var angles = WideVector.To<float3>(RandomVector.Draw(call, new(call.Get(Min), 0), new(call.Get(Max), 0)));
        var rotation = Mathematics.FromEuler(angles);
        call.Set(WriteEuler, angles);
        call.Set(WriteQuaternion, rotation);
        // Forward is +z: the direction is where the rotation takes that axis.
        call.Set(WriteForward, Mathematics.Rotate(rotation, float3.UnitZ));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillRandomRotationAction : NativeInstantWrapper<RandomRotationAction>
{
    public VariableInfo<float3> Min = float3.Zero;
    public VariableInfo<float3> Max = new float3(0, 360, 0);
    public BlackboardIndexFloat4 WriteQuaternion;
    public BlackboardIndexFloat3 WriteEuler;
    public BlackboardIndexFloat3 WriteForward;
}

internal static class RandomVector
{
    /// <summary>
    /// Moves each component from its minimum towards its maximum by its own random share. With
    /// limits 2 and 6 and a share of 0.25 the result is 2 + 4 * 0.25 = 3. Equal limits give that
    /// value, and swapped limits work too: 6 and 2 give 5.
    /// </summary>
    public static float4 Draw(in NativeActionCall call, float4 min, float4 max)
    {
        var random = call.GetRandom();
        var vector = default(float4);
        // All four components are drawn even if the caller uses fewer. Skipping some would shift
        // the numbers that later components get.
        for (var i = 0; i < 4; i++)
            vector[i] = min[i] + (max[i] - min[i]) * random.NextFloat();
        return vector;
    }
}
