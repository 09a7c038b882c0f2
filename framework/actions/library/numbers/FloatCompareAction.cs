/*
 * Turns a comparison of two floats into a condition: Execute reads both values, lets NumberHelper
 * decide and returns Succeed or Failed, without writing anything.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Compares two numbers. The track can wait for it.</summary>
public struct FloatCompareAction : INativeAction
{
    public Variable<float> A;
    public NumberCompareType Compare;
    public Variable<float> B;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        NumberHelper.Compare(call.Get(A), Compare, call.Get(B)) ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
}

public partial class SkillFloatCompareAction : SkillNativeConditionWrapper<FloatCompareAction>
{
    /// <summary>
    /// Unless set, the condition asks whether index 0 of the track's blackboard equals 0.
    /// </summary>
    public VariableInfo<float> A = VariableInfo<float>.Blackboard(0, RoutineScope.Track);
    public NumberCompareType Compare = NumberCompareType.Equal;
    public VariableInfo<float> B = 0;
}
