using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Combines two numbers and writes the result.</summary>
public struct CalculateFloatAction : INativeAction
{
    public Variable<float> A;
    public NumberCalculationType CalculateType;
    public Variable<float> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, NumberHelper.Calculate(call.Get(A), CalculateType, call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillCalculateFloatAction : NativeInstantWrapper<CalculateFloatAction>
{
    public VariableInfo<float> A = 0;
    public NumberCalculationType CalculateType;
    public VariableInfo<float> B = 0;
    public BlackboardIndexFloat Write;

    protected override void SetNativeData(ref CalculateFloatAction data, in NativeActionCreateEssential essential) =>
        data = new() { A = A, CalculateType = CalculateType, B = B, Write = Write };
}
