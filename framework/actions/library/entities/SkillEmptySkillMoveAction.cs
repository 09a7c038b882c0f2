/*
 * Provides an action that succeeds at once without reading the call, and a wrapper that gives it
 * default data.
 */
namespace Framework.Actions;

/// <summary>Does nothing.</summary>
public struct SkillEmpty : INativeAction
{
    public int Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => NativeActionNodeReturn.Succeed;
}

public class SkillEmptySkillMoveAction : NativeInstantWrapper<SkillEmpty>
{
    protected override void SetNativeData(ref SkillEmpty data, in NativeActionCreateEssential essential) => data = default;
}
