/*
 * Calculates, compares and converts single numbers for actions. Each struct reads its operands
 * through the call when it executes, and the wrapper after it holds the matching settings with
 * their defaults. IntegerCompareAction reports its outcome as success or failure alone, while the
 * others write a value to the blackboard and then return Succeed whatever the value is. A later
 * action picks up such a result from the place given as Write.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Combines two integers and writes the result.</summary>
public struct CalculateIntAction : INativeAction
{
    public Variable<int> A;
    public NumberCalculationType CalculateType;
    public Variable<int> B;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Both operands are read before the result is written, so Write may be the place that A or
        // B reads from, as in a counter that adds 1 to itself.
        call.Set(Write, NumberHelper.Calculate(call.Get(A), CalculateType, call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillCalculateIntAction : NativeInstantWrapper<CalculateIntAction>
{
    public VariableInfo<int> A = 0;
    public NumberCalculationType CalculateType;
    public VariableInfo<int> B = 0;
    public BlackboardIndexInt Write;
}

/// <inheritdoc cref="FloatCompareAction"/>
public struct IntegerCompareAction : INativeAction
{
    public Variable<int> A;
    public NumberCompareType Compare;
    public Variable<int> B;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        NumberHelper.Compare(call.Get(A), Compare, call.Get(B)) ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
}

public partial class SkillIntegerCompareAction : SkillNativeConditionWrapper<IntegerCompareAction>
{
    public VariableInfo<int> A = VariableInfo<int>.Blackboard(0, RoutineScope.Track);
    public NumberCompareType Compare = NumberCompareType.Equal;
    public VariableInfo<int> B = 0;
}

/// <summary>
/// Widens an integer to a float. Beyond 16,777,216 not every integer has an exact float: 16,777,217
/// becomes 16,777,216.
/// </summary>
public struct Int2FloatAction : INativeAction
{
    public Variable<int> From;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, (float)call.Get(From));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillInt2FloatAction : SkillNativeConditionWrapper<Int2FloatAction>
{
    public VariableInfo<int> From = 0;
    public BlackboardIndexFloat Write;
}

/// <summary>Converts a number to an integer by cutting off the fraction.</summary>
public struct Float2IntAction : INativeAction
{
    public Variable<float> From;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Cutting off goes towards 0, not down: 2.7 gives 2, and -2.7 gives -2.
        call.Set(Write, Mathematics.ToInt(call.Get(From)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillFloat2IntAction : SkillNativeConditionWrapper<Float2IntAction>
{
    public VariableInfo<float> From = 0;
    public BlackboardIndexFloat Write;
}
