using Framework.World;

namespace Framework.Actions;

/// <summary>Leaves a number with an entity, for others to find. 0 is none.</summary>
public struct AddEntityCustomDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly unsafe NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var numbers = call.Accessor.GetCustomData(call.GetEntity(Entity));
        var value = call.Get(Value);
        if (value != 0)
            numbers.AddSafety(new(value));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillAddEntityCustomDataAction : NativeInstantWrapper<AddEntityCustomDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 0;

    protected override void SetNativeData(ref AddEntityCustomDataAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Value = Value };
}

/// <summary>Takes a number away from an entity as often as it is there.</summary>
public struct RemoveEntityCustomDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly unsafe NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var numbers = call.Accessor.GetCustomData(call.GetEntity(Entity));
        var value = call.Get(Value);
        for (var i = numbers.Length - 1; i >= 0 && value != 0; i--)
        {
            if (numbers[i]->Value == value)
                numbers.RemoveAtSafety(i);
        }
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillRemoveEntityCustomDataAction : NativeInstantWrapper<RemoveEntityCustomDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 0;

    protected override void SetNativeData(ref RemoveEntityCustomDataAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Value = Value };
}
