/*
 * Overwrites one entry in an entity's set of numbers with a given value. The value replaces the
 * old one and isn't added to it.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Sets one of a fighter's numbers.</summary>
public struct SetEntityNumberAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityNumberTypes Type;
    public Variable<float> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var numbers = ref call.GetComponent<EntityNumber>(Entity);
        // The whole set is taken out, changed in one place and stored back through the ref, so the
        // other numbers carry over.
        var values = numbers.Value;
        values[Type] = call.Get(Value);
        numbers = new(values);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetEntityNumberAction : NativeInstantWrapper<SetEntityNumberAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityNumberTypes Type;
    public VariableInfo<float> Value = 0;
}
