/*
 * Adds and removes the custom integers attached to an entity, which serve as marks that other
 * actions can look for. Both actions resolve the entity's list first, then the value, and both
 * treat 0 as nothing to do. They succeed even if the list didn't change.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Adds a custom number to an entity, which other actions can find. 0 is ignored.</summary>
public struct AddEntityCustomDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly unsafe NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var numbers = call.Accessor.GetCustomData(call.GetEntity(Entity));
        var value = call.Get(Value);
        // No check for an equal number is made here, so adding 5 twice asks for two entries.
        if (value != 0)
            numbers.AddSafety(new(value));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillAddEntityCustomDataAction : NativeInstantWrapper<AddEntityCustomDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 0;
}

/// <summary>Removes all custom numbers with this value from an entity.</summary>
public struct RemoveEntityCustomDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly unsafe NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var numbers = call.Accessor.GetCustomData(call.GetEntity(Entity));
        var value = call.Get(Value);
        // Walking from the end keeps the indices still to be visited valid after a removal. With
        // 5, 5, 2 and a value of 5, index 1 goes first and index 0 is still the other 5. A value
        // of 0 ends the loop before its first round.
        for (var i = numbers.Length - 1; i >= 0 && value != 0; i--)
        {
            if (numbers[i]->Value == value)
                numbers.RemoveAtSafety(i);
        }
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillRemoveEntityCustomDataAction : NativeInstantWrapper<RemoveEntityCustomDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 0;
}
