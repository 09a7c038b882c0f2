/*
 * Takes up to four kinds of items from what an entity carries. The wrapper passes the author's
 * items to SetItems, which puts them into fixed fields, so the action needs no memory outside
 * itself. Execute reads them through the indexer, runs a query for each and consumes only after
 * all queries have run. With Exit, a shortage in one kind therefore leaves the others untouched.
 */
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>A kind of item that an entity carries, and an amount.</summary>
public struct AccessoryItem
{
    public int Id;
    public int Count;
}

/// <summary>Takes items that an entity carries. The option decides what happens if there are too few.</summary>
public unsafe struct ConsumeItemAction : INativeAction
{
    /// <summary>
    /// Must match the item fields, SetItems and the indexer. If it alone were raised, index 4 would
    /// return item3 again.
    /// </summary>
    public const int Capacity = 4;

    public Variable<EntitySelector> Entity;
    public ConsumeFailedOption FailedOption;
    public int ItemCount;
    private AccessoryItem item0;
    private AccessoryItem item1;
    private AccessoryItem item2;
    private AccessoryItem item3;

    /// <summary>
    /// As a uint, a negative index becomes very large, so one comparison rejects both ends: with
    /// two items, -1 and 2 throw.
    /// </summary>
    public readonly AccessoryItem this[int index] => (uint)index >= (uint)ItemCount
        ? throw new IndexOutOfRangeException()
        : index switch { 0 => item0, 1 => item1, 2 => item2, _ => item3 };

    /// <summary>Sets the items. Only the first four are used.</summary>
    public void SetItems(IReadOnlyList<AccessoryItem> items)
    {
        ItemCount = Math.Min(items.Count, Capacity);
        item0 = items.ElementAtOrDefault(0);
        item1 = items.ElementAtOrDefault(1);
        item2 = items.ElementAtOrDefault(2);
        item3 = items.ElementAtOrDefault(3);
    }

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (ItemCount <= 0)
            return NativeActionNodeReturn.Succeed;
        var entity = call.GetEntity(Entity);
        var queries = stackalloc InventoryQuery[Capacity];
        for (var i = 0; i < ItemCount; i++)
        {
            queries[i] = new(EntityMatchType.Id, this[i].Id, this[i].Count);
            // The query stands first so that it also runs under ConsumeRemain; with the operands
            // swapped, Consume would get a query that was never executed.
            if (!queries[i].Execute(entity, call.Accessor) && FailedOption == ConsumeFailedOption.Exit)
                return NativeActionNodeReturn.Failed;
        }
        for (var i = 0; i < ItemCount; i++)
            queries[i].Consume(entity, call.Accessor);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillConsumeItemAction : NativeInstantWrapper<ConsumeItemAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ConsumeFailedOption FailedOption;
    public AccessoryItem[] Items = [];

    protected override void SetNativeData(ref ConsumeItemAction data, in NativeActionCreateEssential essential)
    {
        // Only logs. Creation goes on and SetItems drops the surplus, so of six kinds the last two
        // aren't taken.
        if (Items.Length > ConsumeItemAction.Capacity)
            Log.Error(
                $"An action can't take more than {ConsumeItemAction.Capacity} kinds of things, but there are {Items.Length}.");
        data = new() { Entity = Entity, FailedOption = FailedOption };
        // Has to follow the assignment, which resets the item fields and ItemCount.
        data.SetItems(Items);
    }
}
