using Framework.World;

namespace Framework.Actions;

/// <summary>
/// Sets the speed of the routine, counted from its start. The routine therefore catches up, or waits until its time has come.
/// </summary>
public unsafe struct PlaySpeedAction : INativeAction
{
    public Variable<float> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var speed = call.Get(Value);
        call.Track->Root->PlaySpeed = speed > 0 && float.IsFinite(speed) ? speed : throw new Exception($"Play Speed Cannot be {speed}");
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillPlaySpeedAction : NativeInstantWrapper<PlaySpeedAction>
{
    public VariableInfo<float> Value = 0;
}
