using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Where the player's stock of an item is.</summary>
/// <param name="CurrentCount">In the warehouses.</param>
/// <param name="Max">What the warehouses have room for.</param>
/// <param name="VirtuallyCount">Beside them, for want of room.</param>
public record struct ResourcesMaxDictionaryItem(int CurrentCount, int Max, int VirtuallyCount);

/// <summary>
/// Keeps the warehouses of a city in step with the items of the player. The items count: what the warehouses can't hold lies beside them,
/// whoever gave it, and what was taken elsewhere is missing there. Copies are the same storage.
/// </summary>
public unsafe struct CityResourcesStorage
{
    private const int Capacity = 8;

    public EntityNodeStorage Nodes;
    public EntityAccessor Accessor;
    public Entity MainPlayer;
    public ItemController Controller;
    public UnmanagedBuffer<ResourcesMaxDictionaryItem> ResourcesBuffer;

    /// <summary>The place of each item in the buffer.</summary>
    public ParallelHashMap<int, int> ResourcesMap;

    /// <param name="nodes">Those of the city's world.</param>
    /// <param name="accessor">That of the city's world.</param>
    /// <param name="mainPlayer">Whose children the warehouses are.</param>
    /// <param name="controller">The items of the player.</param>
    /// <param name="items">How many can be registered at least.</param>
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

    /// <summary>Changes what is known of an item. Where there is room, what lay beside the warehouses goes in.</summary>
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

    /// <summary>Brings an item's warehouses in step with what the player has.</summary>
    public readonly void Settle(int id)
    {
        var (count, max) = (0, 0);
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

    /// <summary>The same for all items that warehouses store.</summary>
    public readonly void SettleAll()
    {
        foreach (var item in Controller.Datas.AsSpan())
        {
            if (IsStored(item.Key))
                Settle(item.Key);
        }
    }

    public readonly bool CheckResourcesBufferIsFull(int id) =>
        !ResourcesMap.TryGetValue(id, out var place) || IsFull(*ResourcesBuffer[place]);

    /// <summary>Whether the player has so much; tells the item's place if warehouses store it.</summary>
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

    /// <summary>Takes items, first those beside the warehouses. False where there are fewer: then nothing changes.</summary>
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

    /// <summary>Gives items. Those that the warehouses have no room for lie beside them if that is ignored; else they are the surplus.</summary>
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

    /// <summary>Fills the warehouses, and nothing else.</summary>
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

    /// <summary>Puts items into a building's own store, as many as it has room for.</summary>
    public readonly void SpawnTempWarehouseResources(EntityNode* node, int count)
    {
        var store = GetStore(node);
        var more = (int)Math.Min(count, Math.Max((long)store->MaxStorageCapacity - store->CurrentStorage, 0));
        store->CurrentStorage += more;
        if (store->ItemKey == -1)
            return;
        // It is part of the player's stock.
        Controller.AddItem(store->ItemKey, more, out _, true);
        Settle(store->ItemKey);
    }

    private readonly WarehouseEntity* GetStore(EntityNode* node)
    {
        var store = Accessor.Get<WarehouseEntity>(node, safety: true);
        return store != null ? store : throw new InvalidOperationException($"ID->{node->Id} can not find WarehouseEntity component");
    }

    /// <summary>Takes items out of the warehouses, which hold as many.</summary>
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

    /// <summary>Null for a child that is no warehouse of this item.</summary>
    private readonly WarehouseEntity* Find(EntityNode* child, int id)
    {
        var warehouse = child->Disposed ? null : Accessor.Get<WarehouseEntity>(child, safety: true);
        return warehouse != null && warehouse->ItemKey == id ? warehouse : null;
    }

    private readonly ResourcesMaxDictionaryItem* Find(int id) =>
        ResourcesMap.TryGetValue(id, out var place) ? ResourcesBuffer[place] : throw NotStored(id);

    private readonly bool IsStored(int id) =>
        Controller.BaseInfos.TryGetValue(id, out var item) && item.ItemType == (int)ItemType.WarehouseStorage;

    private static bool IsFull(ResourcesMaxDictionaryItem stock) => (long)stock.CurrentCount + stock.VirtuallyCount >= stock.Max;

    private static InvalidOperationException NotStored(int id) => new($"Resource id {id} is not ItemType.WarehouseStorage");
}
