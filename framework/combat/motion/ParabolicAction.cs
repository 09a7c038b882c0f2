using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>What the value of a <see cref="ParabolicAction"/> is.</summary>
public enum ParabolicCalculationMode
{
    FixedHorizontalSpeed,
    /// <summary>The seconds of the flight.</summary>
    FixedTime,
}

/// <summary>Writes how a shot must set out to come down on a point.</summary>
public struct ParabolicAction : INativeAction
{
    public Variable<float3> Start;
    public Variable<float3> End;
    public Variable<float> HorizontalValue;
    public Variable<float> Gravity;

    /// <summary>The direction, and the speed as w.</summary>
    public BlackboardAccessor Write;
    public ParabolicCalculationMode Mode;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Calculate(call.Get(End) - call.Get(Start), Mode, call.Get(HorizontalValue), call.Get(Gravity)));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>Nothing where no such shot is possible.</summary>
    private static float4 Calculate(float3 way, ParabolicCalculationMode mode, float value, float gravity)
    {
        var ground = new float3(way.X, 0, way.Z);
        var distance = Mathematics.Length(ground);
        // Straight up or down there is no horizontal speed: the shot has that speed on its whole way instead.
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

    /// <summary>The seconds of the flight, if the mode says so.</summary>
    public VariableInfo<float> HorizontalSpeed = 5;
    public VariableInfo<float> Gravity = -9.8f;
    public BlackboardIndexFloat4 Write;

    protected override void SetNativeData(ref ParabolicAction data, in NativeActionCreateEssential essential) =>
        data = new() { Start = Start, End = End, HorizontalValue = HorizontalSpeed, Gravity = Gravity, Write = Write, Mode = Mode };
}
