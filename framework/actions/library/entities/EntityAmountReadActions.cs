/*
 * Reads a count, a number or a resource from an entity, combines it with a constant and stores the
 * result on the blackboard. Each action does this in one call and then succeeds, whatever the
 * amount was. Counts and resources are written as integers, numbers as floats, and the blackboard
 * index in each wrapper has the matching type. The entity's amount is the left operand and the
 * constant the right one.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

// Each of these actions reads an amount from an entity, combines it with a constant and writes the result.

public unsafe struct GetEntityCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var count = call.Accessor.GetCount(call.GetEntity(Entity));
        // The conversion to an integer comes last, so a fractional constant still takes part in
        // the calculation: a count of 3 plus 0.5 is combined to 3.5 first.
        call.Set(Write, Mathematics.ToInt(NumberHelper.Calculate(count, Calculator, Value)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetEntityCountAction : NativeInstantWrapper<GetEntityCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// With Plus and a Value left at 0, the count is written unchanged.
    /// </summary>
    public NumberCalculationType Calculator = NumberCalculationType.Plus;
    public float Value;
    public BlackboardIndexInt Write;
}

/// <summary>Reads one of an entity's numbers. The type MAX_NONE gives 0.</summary>
public unsafe struct GetEntityNumberAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityNumberTypes Type;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Calculate(call.Accessor, call.GetEntity(Entity), Type, Calculator, Value));
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Works from plain arguments instead of a call, so other code in the assembly can get the same
    /// result without a blackboard.
    /// </summary>
    internal static float Calculate(
        EntityAccessor accessor, EntityNode* entity, EntityNumberTypes type, NumberCalculationType calculator, float value)
    {
        // MAX_NONE is caught before the lookup, so it is never used as an index. The 0 still goes
        // through the calculation: with Plus and a value of 5 the result is 5, which makes this a
        // way to produce a constant.
        var number = type == EntityNumberTypes.MAX_NONE ? 0 : accessor.GetNumber(entity)->Value[type];
        return NumberHelper.Calculate(number, calculator, value);
    }
}

public partial class SkillGetEntityNumberAction : NativeInstantWrapper<GetEntityNumberAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityNumberTypes Type;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardIndexFloat Write;
}

/// <inheritdoc cref="GetEntityNumberAction"/>
public unsafe struct GetEntityResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityResourceType Type;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        // As with the numbers, MAX_NONE skips the lookup and lets 0 enter the calculation.
        var amount = Type == EntityResourceType.MAX_NONE ? 0 : (*call.Accessor.GetResources(entity))[Type];
        call.Set(Write, Mathematics.ToInt(NumberHelper.Calculate(amount, Calculator, Value)));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetEntityResourceAction : NativeInstantWrapper<GetEntityResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType Type;
    public NumberCalculationType Calculator;
    public float Value;
    public BlackboardIndexInt Write;
}
