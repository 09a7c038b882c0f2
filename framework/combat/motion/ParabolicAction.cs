using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>The meaning of the value in a <see cref="ParabolicAction"/>.</summary>
public enum ParabolicCalculationMode
{
    FixedHorizontalSpeed,
    /// <summary>The value is the flight time in seconds.</summary>
    FixedTime,
}

/// <summary>Calculates the initial velocity with which a shot lands on a point.</summary>
public struct ParabolicAction : INativeAction
{
    public Variable<float3> Start;
    public Variable<float3> End;
    public Variable<float> HorizontalValue;
    public Variable<float> Gravity;

    /// <summary>The place for the direction, with the speed as w.</summary>
    public BlackboardAccessor Write;
    public ParabolicCalculationMode Mode;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Calculate(call.Get(End) - call.Get(Start), Mode, call.Get(HorizontalValue), call.Get(Gravity)));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>The initial velocity; zero if no such shot is possible.</summary>
    private static float4 Calculate(float3 way, ParabolicCalculationMode mode, float value, float gravity)
    {
        var ground = new float3(way.X, 0, way.Z);
        var distance = Mathematics.Length(ground);
        // A vertical shot has no horizontal speed, so the value counts as its mean vertical speed.
        var time = mode == ParabolicCalculationMode.FixedTime ? value : (distance > 0 ? distance : MathF.Abs(way.Y)) / value;
        var velocity = ground / time + new float3(0, way.Y / time - gravity * time / 2, 0);
        var speed = Mathematics.Length(velocity);
        return speed > 0 && float.IsFinite(speed) ? new(velocity / speed, speed) : default;
    }
}

public class ParabolicActionWrapper : NativeInstantWrapper<ParabolicAction>
{
    public VariableInfo<float3> Start = float3.Zero;
    public VariableInfo<float3> End = float3.Zero;
    public ParabolicCalculationMode Mode;

    /// <summary>The horizontal speed, or the flight time in seconds, depending on the mode.</summary>
    public VariableInfo<float> HorizontalSpeed = 5;
    public VariableInfo<float> Gravity = -9.8f;
    public BlackboardIndexFloat4 Write;

    protected override void SetNativeData(ref ParabolicAction data, in NativeActionCreateEssential essential) =>
        data = new() { Start = Start, End = End, HorizontalValue = HorizontalSpeed, Gravity = Gravity, Write = Write, Mode = Mode };
}
