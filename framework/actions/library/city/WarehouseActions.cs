/*
 * Reports, fills and empties warehouses, each of which holds a single kind of item, its ItemKey.
 * The reporting action is given the warehouse itself, while the other two are given an owner and
 * search its Children. Adding uses just one warehouse, but taking spreads a need over several, in
 * the order of the children. The list of needs lies in memory directly behind its action, so the
 * wrapper must reserve that room and write the items there.
 */
using System.Runtime.CompilerServices;
using Framework.World;

namespace Framework.Actions;

/// <summary>Writes the amount in a warehouse and its capacity.</summary>
public unsafe struct SelectWarehouseEntityCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Surplus;
    public BlackboardAccessor Max;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var warehouse = call.Accessor.Get<WarehouseEntity>(call.GetEntity(Entity), safety: true);
        if (warehouse == null)
            return NativeActionNodeReturn.Failed;
        call.Set(Surplus, warehouse->CurrentStorage);
        call.Set(Max, warehouse->MaxStorageCapacity);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSelectWarehouseEntityCountAction : NativeInstantWrapper<SelectWarehouseEntityCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexInt Surplus;
    public BlackboardIndexInt Max;
}

/// <summary>Adds items to the owner's first warehouse for them that has room, and writes how many are left over.</summary>
public unsafe struct SpawnWarehouseResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public int ItemKey;
    public Variable<int> Value;
    public BlackboardIndexInt Surplus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        foreach (EntityNode* child in call.GetEntity(Entity)->Children)
        {
            var warehouse = call.Accessor.Get<WarehouseEntity>(child, safety: true);
            // Full warehouses are passed over too, so the items go to the next one that still has
            // room.
            if (warehouse == null || warehouse->ItemKey != ItemKey || warehouse->CurrentStorage >= warehouse->MaxStorageCapacity)
                continue;
            var most = warehouse->MaxStorageCapacity;
            // Added as a long, because the sum of two large int values could overflow.
            var total = (long)warehouse->CurrentStorage + call.Get(Value);
            // With 90 of 100 stored and 25 added, the total is 115: the warehouse gets 100 and
            // Surplus gets 15, which isn't offered to another warehouse. A negative Value takes
            // items away, but not below 0.
            warehouse->CurrentStorage = (int)Math.Clamp(total, 0, most);
            call.Set(Surplus, (int)Math.Min(Math.Max(total - most, 0), int.MaxValue));
            return NativeActionNodeReturn.Succeed;
        }
        // Reached if no child fits. Surplus isn't written then, so it can't be read as the amount
        // left over.
        return NativeActionNodeReturn.Failed;
    }
}

public partial class SkillSpawnWarehouseResourceAction : NativeInstantWrapper<SpawnWarehouseResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public int ItemKey;
    public VariableInfo<int> Value = 1;
    public BlackboardIndexInt Surplus;
}

/// <summary>An item and its required amount.</summary>
public struct NeedItem
{
    public int ItemType;
    public int Value;
}

/// <summary>Takes items from an owner's warehouses. The option decides what happens if there are too few.</summary>
public unsafe struct ConsumeWarehouseResourceAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlobArray<NeedItem> Needs;
    public ConsumeFailedOption FailedOption;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var owner = call.GetEntity(Entity);
        // Read through the pointer to the stored action, because the items lie behind it in
        // memory; a mere copy of the struct would not have them there.
        var needs = call.Action->Body<ConsumeWarehouseResourceAction>()->Needs.Items;
        foreach (var need in needs)
        {
            // With Exit, a trial goes over the needs before anything is taken, so a shortage in
            // the last one still leaves the earlier items in place.
            if (FailedOption == ConsumeFailedOption.Exit && Take(call, owner, need, isTrial: true) < need.Value)
                return NativeActionNodeReturn.Failed;
        }
        foreach (var need in needs)
            Take(call, owner, need, isTrial: false);
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>Takes the items, or only counts them in a trial. Returns the amount that was found, up to what is needed.</summary>
    private static int Take(in NativeActionCall call, EntityNode* owner, NeedItem need, bool isTrial)
    {
        var taken = 0;
        foreach (EntityNode* child in owner->Children)
        {
            var warehouse = call.Accessor.Get<WarehouseEntity>(child, safety: true);
            if (warehouse == null || warehouse->ItemKey != need.ItemType)
                continue;
            // For a need of 10 and warehouses with 6 and 7, the parts are 6 and 4. Once the need
            // is covered, the part is 0 and later warehouses stay as they are. CurrentStorage must
            // not be negative, or Math.Clamp throws.
            var part = Math.Clamp(need.Value - taken, 0, warehouse->CurrentStorage);
            taken += part;
            if (!isTrial)
                warehouse->CurrentStorage -= part;
        }
        return taken;
    }
}

public unsafe class SkillConsumeWarehouseResourcesAction : NativeInstantWrapper<ConsumeWarehouseResourceAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public List<NeedItem> NeedItems = [];
    public ConsumeFailedOption FailedOption;

    /// <summary>
    /// Must cover all that SetNativeData writes: the action and its items. A NeedItem is two ints,
    /// so three of them add 24 bytes.
    /// </summary>
    public override int NativeCount =>
        NativeAction.Need(sizeof(ConsumeWarehouseResourceAction) + NeedItems.Count * sizeof(NeedItem), NativeAction.SIZE);

    protected override void SetNativeData(ref ConsumeWarehouseResourceAction data, in NativeActionCreateEssential essential)
    {
        data = new() { Entity = Entity, FailedOption = FailedOption };
        // Adding 1 to the pointer skips one whole action, so the items start right behind it. This
        // has to follow the assignment above, which would otherwise reset Needs.
        BlobArray<NeedItem>.Write(ref data.Needs, (ConsumeWarehouseResourceAction*)Unsafe.AsPointer(ref data) + 1, NeedItems);
    }
}
