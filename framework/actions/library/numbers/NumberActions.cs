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
        call.Set(Write, NumberHelper.Calculate(call.Get(A), CalculateType, call.Get(B)));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillCalculateIntAction : NativeInstantWrapper<CalculateIntAction>
{
    public VariableInfo<int> A = 0;
    public NumberCalculationType CalculateType;
    public VariableInfo<int> B = 0;
    public BlackboardIndexInt Write;

    protected override void SetNativeData(ref CalculateIntAction data, in NativeActionCreateEssential essential) =>
        data = new() { A = A, CalculateType = CalculateType, B = B, Write = Write };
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

public class SkillIntegerCompareAction : SkillNativeConditionWrapper<IntegerCompareAction>
{
    public VariableInfo<int> A = VariableInfo<int>.Blackboard(0, RoutineScope.Track);
    public NumberCompareType Compare = NumberCompareType.Equal;
    public VariableInfo<int> B = 0;

    protected override void SetNativeData(ref IntegerCompareAction data, in NativeActionCreateEssential essential) =>
        data = new() { A = A, Compare = Compare, B = B };
}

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

public class SkillInt2FloatAction : SkillNativeConditionWrapper<Int2FloatAction>
{
    public VariableInfo<int> From = 0;
    public BlackboardIndexFloat Write;

    protected override void SetNativeData(ref Int2FloatAction data, in NativeActionCreateEssential essential) =>
        data = new() { From = From, Write = Write };
}

/// <summary>Converts a number to an integer by cutting off the fraction.</summary>
public struct Float2IntAction : INativeAction
{
    public Variable<float> From;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Mathematics.ToInt(call.Get(From)));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillFloat2IntAction : SkillNativeConditionWrapper<Float2IntAction>
{
    public VariableInfo<float> From = 0;
    public BlackboardIndexFloat Write;

    protected override void SetNativeData(ref Float2IntAction data, in NativeActionCreateEssential essential) =>
        data = new() { From = From, Write = Write };
}
