using Framework.Base;
using Framework.World;
using Game.Data;

namespace Game.Modes;

// This part looks after what buildings make and store.
public unsafe partial class CityMainSystem
{
    /// <summary>Pays for a production by hand and starts it.</summary>
    public void Produce(EntityNode* building, List<ItemInfo> needs, int mul)
    {
        if (!UseCityResources(needs, mul))
            return;
        var production = Accessor.Get<ProductionEntity>(building, safety: true);
        var timer = Accessor.Get<CityTimer>(building, safety: true);
        if (production == null || timer == null)
            return;
        production->UnitCount = mul;
        timer->Start(production->UnitTimer, mul);
    }

    /// <summary>Whether goods lie ready at a building.</summary>
    public bool HasGoods(EntityNode* building)
    {
        var bubble = Accessor.Get<CityBubbleEffect>(building, safety: true);
        if (bubble == null || bubble->Type != CityBubbleEffectType.ShowWarehouse)
            return false;
        var store = Accessor.Get<WarehouseEntity>(building, safety: true);
        return store != null ? store->CurrentStorage > 0 : throw new InvalidOperationException("显示仓库余量的资源生产建筑必需自带仓库");
    }

    public bool IsWareHouseFull(int itemKey) => CityResources.CheckResourcesBufferIsFull(itemKey);

    /// <summary>
    /// Moves the products from a building's own store to the player's items, as far as there is room. False if there is none.
    /// </summary>
    public bool GetTempWarehouseResources(EntityNode* building, out int itemKey, out int getCount)
    {
        itemKey = -1;
        getCount = 0;
        var store = Accessor.Get<WarehouseEntity>(building, safety: true);
        if (store == null)
        {
            Log.Error($"实体【{building->Id}】 不存在仓库组件或者该资源不为TemporaryStorageWarehouse类型资源");
            return false;
        }
        itemKey = store->ItemKey;
        // The contents of a warehouse already belong to the player.
        if (itemKey != -1)
            return false;
        var production = Accessor.Get<ProductionEntity>(building, safety: true);
        if (production == null)
            throw new InvalidOperationException($"ID->{building->Id} can not find ProductionEntity component");
        itemKey = production->ItemKey;
        if ((ItemType?)_itemTable.GetData(itemKey)?.ItemType is not (ItemType.TemporaryStorageWarehouse or ItemType.WarehouseStorage))
            return false;
        var stored = store->CurrentStorage;
        if (stored <= 0)
            return true;
        CityResources.SpawnPlayerResources(itemKey, stored, out var surplus, ignoreMax: false);
        if (surplus == stored)
            return false;
        store->CurrentStorage = surplus;
        getCount = stored - surplus;
        GuideMarks.SeeGoods(World);
        return true;
    }

    /// <summary>Says why goods can't be collected: their warehouses are full, or none has been built or taken over.</summary>
    public Outcome RefuseGoods(int item)
    {
        if (_items.GetMax(item) > 0 || _buildings.FindStore(item) is not { } store)
            return Outcome.Refuse(TipIds.NoRoom);
        return Outcome.Refuse(CountBuildings(store.Id) > 0 ? TipIds.BuildingUnused : TipIds.BuildingMissing, store.Name);
    }

    /// <summary>A building where a tap collects goods, or null.</summary>
    public EntityNode* FindGoods()
    {
        foreach (var building in Buildings)
        {
            if (CanCollect(Nodes[building]))
                return Nodes[building];
        }
        return null;
    }

    /// <summary>
    /// Where the player finds enough of an item in the city: a building where a tap collects it, or a heap that may hold it and that a
    /// worker can search now. Null if there is neither.
    /// </summary>
    public EntityNode* FindSupply(ItemInfo missing)
    {
        EntityNode* works = null, heap = null;
        var ready = 0;
        for (var i = 0; i < Nodes.Max; i++)
        {
            if (!Nodes.TryIterate(i, out var node, EntityRequireLevel.MustAlive))
                continue;
            var production = Accessor.Get<ProductionEntity>(node, safety: true);
            if (production != null && production->ItemKey == missing.Key && CanCollect(node))
            {
                works = node;
                ready += Accessor.Get<WarehouseEntity>(node)->CurrentStorage;
            }
            var debris = Accessor.Get<DebrisPilesEntity>(node, safety: true);
            if (debris != null && debris->State == CityWorkState.Normal && _buildings.MayHold(debris->RewardIndex, missing))
                heap = node;
        }
        if (ready >= missing.Num)
            return works;
        return FindRobotEntityNode(default) == null ? null : heap;
    }

    /// <summary>Whether goods lie ready at a building on which nobody works, and there is room for them.</summary>
    private bool CanCollect(EntityNode* building) =>
        HasGoods(building) && GetState(building) == ConstructionStateType.Normal
        && !IsWareHouseFull(Accessor.Get<ProductionEntity>(building)->ItemKey);
}
