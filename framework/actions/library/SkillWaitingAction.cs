using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Holds up its track, or the whole routine, for some time. A second one that follows at once doesn't wait again.</summary>
public struct SkillWaitingAction : INativeAction
{
    /// <summary>Tells the frames that are left from what another action has kept at the same place.</summary>
    private const int Marker = 10234567;

    public Variable<float> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var kept = call.ReadData<int2>();
        var left = kept.x == Marker ? kept.y - 1 : call.Tick.Convert2Frame(call.Get(Value));
        call.KeepData(new int2(Marker, left));
        return left < 1 ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public class SkillWaitingActionWrapper : SkillNativeConditionWrapper<SkillWaitingAction>
{
    /// <summary>Seconds.</summary>
    public VariableInfo<float> Value = 1;

    protected override void SetNativeData(ref SkillWaitingAction data, in NativeActionCreateEssential essential) => data.Value = Value;
}
