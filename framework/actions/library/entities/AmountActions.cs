using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>What happens where there is less than is wanted.</summary>
public enum ConsumeFailedOption
{
    /// <summary>Nothing is taken, and the action fails.</summary>
    Exit,
    /// <summary>What is there is taken.</summary>
    ConsumeRemain,
}

/// <summary>Changes amounts that actions of other jobs may change at the same moment.</summary>
internal static class Amount
{
    public static void Add(ref int amount, int plus, int least = int.MinValue, int most = int.MaxValue)
    {
        int seen, sum;
        do
        {
            seen = Volatile.Read(ref amount);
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
            if (seen < wanted && option == ConsumeFailedOption.Exit)
                return NativeActionNodeReturn.Failed;
            rest = (int)Math.Min((long)seen - Math.Min(seen, wanted), int.MaxValue);
        }
        while (Interlocked.CompareExchange(ref amount, rest, seen) != seen);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>Adds to how many equal things an entity stands for.</summary>
public unsafe struct AddCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        Amount.Add(ref *(int*)call.Accessor.Get<EntityCount>(call.GetEntity(Entity), FastAccessorIndex.EntityCount), call.Get(Value));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillAddCountAction : NativeInstantWrapper<AddCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 1;

    protected override void SetNativeData(ref AddCountAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Value = Value };
}

/// <summary>Takes some of the equal things for which an entity stands. The last one leaves an entity that stands for none.</summary>
public unsafe struct ConsumeCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ConsumeFailedOption FailedOption;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Amount.Take(
        ref *(int*)call.Accessor.Get<EntityCount>(call.GetEntity(Entity), FastAccessorIndex.EntityCount), call.Get(Value), FailedOption);
}

public class SkillConsumeCountAction : NativeInstantWrapper<ConsumeCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Value = 1;
    public ConsumeFailedOption FailedOption;

    protected override void SetNativeData(ref ConsumeCountAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, FailedOption = FailedOption, Value = Value };
}

/// <summary>Takes one of a fighter's resources, such as mana.</summary>
public unsafe struct ConsumeResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ConsumeFailedOption FailedOption;
    public EntityResourceType Consume;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Amount.Take(
        ref EntityResources.At(ref *call.Accessor.GetResources(call.GetEntity(Entity)), Consume), call.Get(Value), FailedOption);
}

public class SkillConsumeHealthAction : NativeInstantWrapper<ConsumeResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType Consume = EntityResourceType.Mp;
    public VariableInfo<int> Value = 1;
    public ConsumeFailedOption FailedOption;

    protected override void SetNativeData(ref ConsumeResourceAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, FailedOption = FailedOption, Consume = Consume, Value = Value };
}

/// <summary>Gives a fighter a resource, of life and mana no more than it can have.</summary>
public unsafe struct SpawnResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityResourceType Type;
    public Variable<int> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        ref var amount = ref EntityResources.At(ref *call.Accessor.GetResources(entity), Type);
        var most = Type switch
        {
            EntityResourceType.Hp => Mathematics.ToInt(call.Accessor.GetNumber(entity)->Value.MAX_HP),
            EntityResourceType.Mp => Mathematics.ToInt(call.Accessor.GetNumber(entity)->Value.MAX_MP),
            _ => int.MaxValue,
        };
        Amount.Add(ref amount, call.Get(Value), 0, most);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillSpawnResourceAction : NativeInstantWrapper<SpawnResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType Type = EntityResourceType.Mp;
    public VariableInfo<int> Value = 1;

    protected override void SetNativeData(ref SpawnResourceAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Type = Type, Value = Value };
}
