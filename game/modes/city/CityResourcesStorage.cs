using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>The distribution of the player's amount of an item.</summary>
/// <param name="CurrentCount">The amount in the warehouses.</param>
/// <param name="Max">The capacity of the warehouses.</param>
/// <param name="VirtuallyCount">The amount that doesn't fit into the warehouses.</param>
public record struct ResourcesMaxDictionaryItem(int CurrentCount, int Max, int VirtuallyCount);

/// <summary>
/// Keeps the warehouses of a city consistent with the player's items, whose amounts are decisive. What doesn't fit into the warehouses is
/// counted beside them, and what was spent elsewhere is taken from them. Copies share the same memory.
/// </summary>
public unsafe struct CityResourcesStorage
{
    private const int Capacity = 8;

    public EntityNodeStorage Nodes;
    public EntityAccessor Accessor;
    public Entity MainPlayer;
    public ItemController Controller;
    public UnmanagedBuffer<ResourcesMaxDictionaryItem> ResourcesBuffer;

    /// <summary>The index of each item in the buffer.</summary>
    public ParallelHashMap<int, int> ResourcesMap;

    /// <param name="nodes">The nodes of the city's world.</param>
    /// <param name="accessor">The accessor of the city's world.</param>
    /// <param name="mainPlayer">The parent of the warehouses.</param>
    /// <param name="controller">The player's items.</param>
    /// <param name="items">The least capacity for registered items.</param>
    public void Init(EntityNodeStorage nodes, EntityAccessor accessor, Entity mainPlayer, ItemController controller, int items = Capacity)
    {
        Nodes = nodes;
        Accessor = accessor;
        MainPlayer = mainPlayer;
        Controller = controller;
        ResourcesMap = new(Math.Max(items, Capacity), AllocatorKind.Persistent);
        ResourcesBuffer = new(Math.Max(items, Capacity), AllocatorKind.Persistent);
    }

    public void Destroy()
    {
        if (ResourcesBuffer.IsNull)
            return;
        ResourcesMap.Dispose();
        ResourcesBuffer.Dispose();
    }

    /// <summary>Registers an item.</summary>
    public readonly void InitResourcesBuffer(int id, int addCount, int addMax)
    {
        if (ResourcesMap.ContainsKey(id))
            throw new InvalidOperationException($"Resource id {id} is repeat.");
        ResourcesMap.Add(id, ResourcesBuffer.Add(new ResourcesMaxDictionaryItem(addCount, addMax, 0)));
    }

    /// <summary>Changes the amounts of an item. If there is new room, what lay beside the warehouses is moved into them.</summary>
    public readonly void UpdateResourcesBuffer(int id, int addCount, int addMax, int virtuallyCount)
    {
        var stock = Find(id);
        *stock = new(stock->CurrentCount + addCount, stock->Max + addMax, stock->VirtuallyCount + virtuallyCount);
        if (!Controller.UpdateMax(id, stock->Max))
            throw NotStored(id);
        if (stock->CurrentCount >= stock->Max || stock->VirtuallyCount <= 0)
            return;
        Allocation(id, stock->VirtuallyCount, out var surplus);
        stock->CurrentCount += stock->VirtuallyCount - surplus;
        stock->VirtuallyCount = surplus;
    }

    /// <summary>Adjusts the warehouses of an item to the player's amount.</summary>
    public readonly void Settle(int id)
    {
        var count = 0;
        var max = 0;
        foreach (EntityNode* child in Nodes[MainPlayer]->Children)
        {
            var warehouse = Find(child, id);
            if (warehouse == null)
                continue;
            count += warehouse->CurrentStorage;
            max += warehouse->MaxStorageCapacity;
        }
        var beside = Controller.GetItemNum(id) - count;
        if (beside < 0)
            Drain(id, -beside);
        var stock = Find(id);
        var settled = new ResourcesMaxDictionaryItem(count + Math.Min(beside, 0), max, Math.Max(beside, 0));
        if (*stock == settled && (beside <= 0 || count >= max))
            return;
        *stock = settled;
        UpdateResourcesBuffer(id, 0, 0, 0);
    }

    /// <summary>Adjusts the warehouses of all items that they store.</summary>
    public readonly void SettleAll()
    {
        foreach (var item in Controller.Datas.AsSpan())
        {
            if (IsStored(item.Key))
                Settle(item.Key);
        }
    }

    public readonly bool CheckResourcesBufferIsFull(int id) =>
        !ResourcesMap.TryGetValue(id, out var place) || Controller.GetItemNum(id) >= ResourcesBuffer[place]->Max;

    /// <summary>
    /// Whether the player has this amount of an item. The index is that of the item's entry, or -1 if warehouses don't store it.
    /// </summary>
    public readonly bool CheckPlayerResourcesCount(int id, int checkCount, out int index)
    {
        index = -1;
        if (!IsStored(id))
            return Controller.GetItemNum(id) >= checkCount;
        if (!ResourcesMap.TryGetValue(id, out var place))
            return false;
        index = place;
        Settle(id);
        return ResourcesBuffer[place]->CurrentCount + ResourcesBuffer[place]->VirtuallyCount >= checkCount;
    }

    /// <summary>Takes items, first those beside the warehouses. False, without any change, if there are too few.</summary>
    public readonly bool UsePlayerResources(int id, int count)
    {
        if (count == 0)
            return true;
        if (!CheckPlayerResourcesCount(id, count, out var index))
            return false;
        if (index >= 0)
        {
            var beside = Math.Min(ResourcesBuffer[index]->VirtuallyCount, count);
            Drain(id, count - beside);
            UpdateResourcesBuffer(id, beside - count, 0, -beside);
        }
        return Controller.RemoveItem(id, count);
    }

    /// <summary>
    /// Gives items to the player. What doesn't fit into the warehouses is lost as the surplus, unless the limit is ignored.
    /// </summary>
    public readonly void SpawnPlayerResources(int id, int count, out int surplus, bool ignoreMax)
    {
        if (!IsStored(id))
        {
            Controller.AddItem(id, count, out surplus, true);
            return;
        }
        Settle(id);
        Allocation(id, count, out surplus);
        var stored = count - surplus;
        Controller.AddItem(id, ignoreMax ? count : stored, out _, true);
        UpdateResourcesBuffer(id, stored, 0, ignoreMax ? surplus : 0);
        if (ignoreMax)
            surplus = 0;
    }

    /// <summary>Fills the warehouses without changing the player's amount.</summary>
    public readonly void Allocation(int id, int count, out int surplus)
    {
        surplus = count;
        foreach (EntityNode* child in Nodes[MainPlayer]->Children)
        {
            var warehouse = Find(child, id);
            if (surplus < 1)
                break;
            if (warehouse == null || warehouse->CurrentStorage >= warehouse->MaxStorageCapacity)
                continue;
            var more = Math.Min(surplus, warehouse->MaxStorageCapacity - warehouse->CurrentStorage);
            warehouse->CurrentStorage += more;
            surplus -= more;
        }
        surplus = Math.Max(surplus, 0);
    }

    /// <summary>Whether a building's own store is full.</summary>
    public readonly bool CheckTempResourcesBufferIsFull(EntityNode* node)
    {
        var store = GetStore(node);
        return store->CurrentStorage >= store->MaxStorageCapacity;
    }

    /// <summary>Adds items to a building's own store, up to its capacity.</summary>
    public readonly void SpawnTempWarehouseResources(EntityNode* node, int count)
    {
        var store = GetStore(node);
        var more = (int)Math.Min(count, Math.Max((long)store->MaxStorageCapacity - store->CurrentStorage, 0));
        store->CurrentStorage += more;
        if (store->ItemKey == -1)
            return;
        // The contents of a warehouse belong to the player's items.
        Controller.AddItem(store->ItemKey, more, out _, true);
        Settle(store->ItemKey);
    }

    private readonly WarehouseEntity* GetStore(EntityNode* node)
    {
        var store = Accessor.Get<WarehouseEntity>(node, safety: true);
        return store != null ? store : throw new InvalidOperationException($"ID->{node->Id} can not find WarehouseEntity component");
    }

    /// <summary>Takes items from the warehouses, which must contain enough.</summary>
    private readonly void Drain(int id, int count)
    {
        foreach (EntityNode* child in Nodes[MainPlayer]->Children)
        {
            var warehouse = Find(child, id);
            if (warehouse == null)
                continue;
            var less = Math.Min(warehouse->CurrentStorage, count);
            warehouse->CurrentStorage -= less;
            count -= less;
        }
    }

    /// <summary>The warehouse component of a child; null if it doesn't store this item.</summary>
    private readonly WarehouseEntity* Find(EntityNode* child, int id)
    {
        var warehouse = child->Disposed ? null : Accessor.Get<WarehouseEntity>(child, safety: true);
        return warehouse != null && warehouse->ItemKey == id ? warehouse : null;
    }

    private readonly ResourcesMaxDictionaryItem* Find(int id) =>
        ResourcesMap.TryGetValue(id, out var place) ? ResourcesBuffer[place] : throw NotStored(id);

    private readonly bool IsStored(int id) =>
        Controller.BaseInfos.TryGetValue(id, out var item) && item.ItemType == (int)ItemType.WarehouseStorage;

    private static InvalidOperationException NotStored(int id) => new($"Resource id {id} is not ItemType.WarehouseStorage");
}
