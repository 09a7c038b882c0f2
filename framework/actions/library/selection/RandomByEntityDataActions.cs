/*
 * Makes weighted draws from lists that an entity carries in its buffers: which kinds it spawns,
 * and how many at once. Both actions view the buffer as WeightedIntElement and let WeightedDraw
 * choose. The weights thus come from the entity at the time of execution, while the wrappers
 * supply only the entity, the counts or limits and the place to write.
 */
using System.Runtime.InteropServices;
using Framework.World;

namespace Framework.Actions;

/// <summary>Draws some of the kinds that an entity may spawn, by their weights, and writes them one after another.</summary>
public unsafe struct RandomEntitiesByEntityDataAction : INativeAction
{
    private const int Most = 8;

    public Variable<EntitySelector> Entity;
    public RandomOptions Options;
    public Variable<int> Count;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var count = call.Get(Count);
        var kinds = call.Accessor.GetBuffer<WeightedSpawnEntityElement>(call.GetEntity(Entity)).AsSpan();
        // The limit to the list comes before the check against Most. Asking for 20 passes if the
        // entity has 5 kinds, which gives 5 draws, but throws if it has 12.
        count = Math.Min(count, kinds.Length);
        if (count > Most)
            throw new NotSupportedException($"No more than {Most} kinds can be drawn at once.");
        // Looks at the same memory as another type, without copying. Both element types must
        // therefore keep the same layout.
        var weights = MemoryMarshal.Cast<WeightedSpawnEntityElement, WeightedIntElement>(kinds);
        var random = call.GetRandom();
        // Passing the generator by reference moves it on with each draw; otherwise all draws would
        // start from the same state. The results fill neighbouring places from Write on. A count
        // of 0 or less writes nothing, and places beyond count keep their old values.
        for (var i = 0; i < count; i++)
            call.Set(Write + i, WeightedDraw.RandomInt(weights, ref random));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillRandomEntitiesByEntityDataAction : NativeInstantWrapper<RandomEntitiesByEntityDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Count = 0;
    public BlackboardIndexInt Write;

    protected override void SetNativeData(ref RandomEntitiesByEntityDataAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Count = Count, Write = Write };
}

/// <summary>
/// Draws the number of entities that an entity may spawn at once, by their weights and within limits. If the limits contradict each other,
/// the minimum counts.
/// </summary>
public unsafe struct RandomCountByEntityDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Min;
    public Variable<int> Max;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var counts = call.Accessor.GetBuffer<WeightedSpawnCountElement>(call.GetEntity(Entity)).AsSpan();
        var random = call.GetRandom();
        var count = WeightedDraw.RandomInt(MemoryMarshal.Cast<WeightedSpawnCountElement, WeightedIntElement>(counts), ref random);
        // The maximum applies first and the minimum last, so the minimum wins: a drawn 5 with Max
        // 3 and Min 4 becomes 3 and then 4. Math.Clamp would throw for such limits.
        call.Set(Write, Math.Max(Math.Min(count, call.Get(Max)), call.Get(Min)));
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillRandomByEntityDataAction : NativeInstantWrapper<RandomCountByEntityDataAction>
{
    public VariableEntitySelector Selector = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Min = 0;
    public VariableInfo<int> Max = int.MaxValue;
    public BlackboardIndexInt Write;

    protected override void SetNativeData(ref RandomCountByEntityDataAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Selector, Min = Min, Max = Max, Write = Write };
}
