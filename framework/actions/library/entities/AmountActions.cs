/*
 * Adds to and subtracts from an entity's count and a fighter's resources. Each action resolves its
 * entity, gets a reference to the number inside the component and hands it to Amount, which
 * retries until its change is based on the current value. Add keeps the result within a range,
 * while Take refuses or takes the rest, as ConsumeFailedOption says. The reference must point into
 * the component itself, since a change to a copy would be lost.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>What happens if there is less than needed.</summary>
public enum ConsumeFailedOption
{
    /// <summary>The action takes nothing and fails.</summary>
    Exit,
    /// <summary>The action takes what there is.</summary>
    ConsumeRemain,
}

/// <summary>Changes amounts atomically, because actions in other jobs may change them too.</summary>
internal static class Amount
{
    /// <summary>
    /// The lower bound is applied last, so it wins if the bounds contradict each other. Without
    /// bounds, the result stops at the limits of int and doesn't wrap around.
    /// </summary>
    public static void Add(ref int amount, int plus, int least = int.MinValue, int most = int.MaxValue)
    {
        int seen, sum;
        do
        {
            // Read anew in each round: the exchange stores the sum only if the amount still equals
            // seen, and otherwise the sum is out of date.
            seen = Volatile.Read(ref amount);
            // With 90, plus 25 and most 100, the sum is 100. An amount already above most is
            // lowered to it, even if plus is 0.
            sum = (int)Math.Max(Math.Min((long)seen + plus, most), least);
        }
        while (Interlocked.CompareExchange(ref amount, sum, seen) != seen);
    }

    public static NativeActionNodeReturn Take(ref int amount, int wanted, ConsumeFailedOption option)
    {
        int seen, rest;
        do
        {
            seen = Volatile.Read(ref amount);
            // Checked inside the loop, so if another job takes some in between, the new amount is
            // tested again before anything is taken.
            if (seen < wanted && option == ConsumeFailedOption.Exit)
                return NativeActionNodeReturn.Failed;
            // With 5 wanted, 8 leaves 3, and 3 leaves 0 under ConsumeRemain. A negative wanted
            // adds, so 8 and -2 give 10; the long and the upper limit prevent an overflow.
            rest = (int)Math.Min((long)seen - Math.Min(seen, wanted), int.MaxValue);
        }
        while (Interlocked.CompareExchange(ref amount, rest, seen) != seen);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>Adds to an entity's count.</summary>
public unsafe struct AddCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The cast relies on the component beginning with the count as an int. No bounds are
        // given, so a negative Value can bring the count below 0.
        Amount.Add(ref *(int*)call.Accessor.Get<EntityCount>(call.GetEntity(Entity), FastAccessorIndex.EntityCount), call.Get(Value));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillAddCountAction : NativeInstantWrapper<AddCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 1;
}

/// <summary>Subtracts from an entity's count. An entity with a count of 0 remains.</summary>
public unsafe struct ConsumeCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ConsumeFailedOption FailedOption;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Amount.Take(
        ref *(int*)call.Accessor.Get<EntityCount>(call.GetEntity(Entity), FastAccessorIndex.EntityCount), call.Get(Value), FailedOption);
}

public partial class SkillConsumeCountAction : NativeInstantWrapper<ConsumeCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 1;
    public ConsumeFailedOption FailedOption;
}

/// <summary>Subtracts from one of a fighter's resources, such as mana.</summary>
public unsafe struct ConsumeResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ConsumeFailedOption FailedOption;
    public EntityResourceType Consume;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Amount.Take(
        ref EntityResources.At(ref *call.Accessor.GetResources(call.GetEntity(Entity)), Consume), call.Get(Value), FailedOption);
}

public partial class SkillConsumeHealthAction : NativeInstantWrapper<ConsumeResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// Mana is the default, whatever the class name suggests; authors must choose Hp to spend
    /// health.
    /// </summary>
    public EntityResourceType Consume = EntityResourceType.Mp;
    public VariableInfo<int> Value = 1;
    public ConsumeFailedOption FailedOption;
}

/// <summary>Adds to one of a fighter's resources. Health and mana don't rise above their maximum.</summary>
public unsafe struct SpawnResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityResourceType Type;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        ref var amount = ref EntityResources.At(ref *call.Accessor.GetResources(entity), Type);
        // The maximum is read from the entity at each run, so a changed maximum counts from the
        // next run on.
        var most = Type switch
        {
            EntityResourceType.Hp => Mathematics.ToInt(call.Accessor.GetNumber(entity)->Value.MAX_HP),
            EntityResourceType.Mp => Mathematics.ToInt(call.Accessor.GetNumber(entity)->Value.MAX_MP),
            _ => int.MaxValue,
        };
        // The lower bound of 0 matters for a negative Value. With 95 of 100 health and a Value of
        // 10, the result is 100.
        Amount.Add(ref amount, call.Get(Value), 0, most);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSpawnResourceAction : NativeInstantWrapper<SpawnResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType Type = EntityResourceType.Mp;
    public VariableInfo<int> Value = 1;
}
