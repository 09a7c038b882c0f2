/*
 * Works out how long an entity has lived from the current frame and its birth frame, and writes
 * the age to the blackboard. The first action gives the plain age in both units; the second
 * combines the seconds with a constant and writes that result as an integer and as a float.
 * Neither changes the entity.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Writes the age of an entity in seconds and in ticks.</summary>
public unsafe struct GetEntityLivedTimeAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor WriteTime;
    public BlackboardAccessor WriteFrame;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Born at frame 100 and read at frame 160, an entity is 60 ticks old; with a Delta of 0.05
        // that is 3 seconds. In its birth frame the age is 0.
        var frames = call.Time.Frame - call.GetComponent<EntityLived>(Entity).Birth;
        call.Set(WriteFrame, frames);
        call.Set(WriteTime, frames * call.Tick.Delta);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetEntityLivedTimeAction : NativeInstantWrapper<GetEntityLivedTimeAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexFloat WriteTime;
    public BlackboardIndexInt WriteFrame;
}

/// <summary>Combines the age of an entity in seconds with a constant.</summary>
public unsafe struct GetEntityTimeAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardAccessor WriteInt;
    public BlackboardAccessor WriteFloat;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var seconds = call.Tick.Delta * (call.Time.Frame - call.GetComponent<EntityLived>(Entity).Birth);
        var result = NumberHelper.Calculate(seconds, Calculator, Value);
        // Only the integer output is converted. An age of 3 seconds plus 1.5 writes 4.5 as the
        // float, and the integer is made from that 4.5.
        call.Set(WriteInt, Mathematics.ToInt(result));
        call.Set(WriteFloat, result);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetEntityTimeAction : NativeInstantWrapper<GetEntityTimeAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardIndexInt WriteInt;
    public BlackboardIndexFloat WriteFloat;
}
