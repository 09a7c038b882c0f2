using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Makes its track or the whole routine wait for some time. Another wait that follows directly has no effect.</summary>
public struct SkillWaitingAction : INativeAction
{
    /// <summary>Marks the stored number of remaining frames, because another action may have stored its data in the same place.</summary>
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

public partial class SkillWaitingActionWrapper : SkillNativeConditionWrapper<SkillWaitingAction>
{
    /// <summary>The time in seconds.</summary>
    public VariableInfo<float> Value = 1;
}
