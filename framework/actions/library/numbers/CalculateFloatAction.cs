/*
 * Calculates with two floats, each resolved through the call, and stores the result on the
 * blackboard. A is the left operand and B the right one.
 */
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
        // Both operands are read before the write, so Write may name the slot that A came from.
        call.Set(Write, NumberHelper.Calculate(call.Get(A), CalculateType, call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillCalculateFloatAction : NativeInstantWrapper<CalculateFloatAction>
{
    public VariableInfo<float> A = 0;
    public NumberCalculationType CalculateType;
    public VariableInfo<float> B = 0;
    public BlackboardIndexFloat Write;
}
