using Engine.Memory;

namespace Game.Data;

/// <summary>The types of items that have a special meaning in code. The table contains more.</summary>
public enum ItemType
{
    HeroUnlock = 7,
    TemporaryStorageWarehouse = 8,
    WarehouseStorage = 9,
}

/// <summary>The values of an item from the table.</summary>
public struct ItemBaseData
{
    /// <summary>The greatest amount that the player can have.</summary>
    public int Max;

    public int ItemType;
}

/// <summary>Counts the player's items. Copies share the same memory, even those in the city's systems.</summary>
public unsafe struct ItemController(int capacity)
{
    private const string Negative = "num Cannot be less than 0";

    /// <summary>The index of each item's count.</summary>
    public ParallelHashMap<long, int> Dic = new(capacity, AllocatorKind.Persistent);

    public UnmanagedBuffer<ItemInfo> Datas = new(capacity, AllocatorKind.Persistent);

    public ParallelHashMap<int, ItemBaseData> BaseInfos = new(capacity, AllocatorKind.Persistent);

    /// <summary>The capacity of the city's warehouses for each item that they store.</summary>
    public ParallelHashMap<int, int> MaxMap = new(16, AllocatorKind.Persistent);

    /// <summary>The ids of the items that have changed since the last save, each once.</summary>
    public UnmanagedBuffer<int> Changed = new(capacity, AllocatorKind.Persistent);

    public void Dispose()
    {
        Dic.Dispose();
        Datas.Dispose();
        BaseInfos.Dispose();
        MaxMap.Dispose();
        Changed.Dispose();
    }

    /// <summary>Sets a count.</summary>
    public readonly void Update(ItemInfo info, bool save)
    {
        if (Dic.TryGetValue(info.Key, out var place))
            *Datas[place] = info;
        else
            Dic.Add(info.Key, Datas.Add(info));
        if (save)
            AddChanged(info.Key);
    }

    public readonly void AddChanged(int key)
    {
        if (!new ReadOnlySpan<int>(Changed.GetArray, Changed.Count).Contains(key))
            Changed.Add(key);
    }

    public readonly void Clear()
    {
        foreach (var item in new ReadOnlySpan<ItemInfo>(Datas.GetArray, Datas.Count))
        {
            Dic.Remove(item.Key);
            BaseInfos.Remove(item.Key);
            MaxMap.Remove(item.Key);
        }
        Datas.Clear();
        Changed.Clear();
    }

    /// <summary>
    /// Adds items up to the limit. If there are too many, the surplus is lost, or, unless <paramref name="alwaysAdd"/> is set, nothing
    /// changes and the result is false.
    /// </summary>
    public readonly bool AddItem(int id, int num, out int surplus, bool alwaysAdd)
    {
        surplus = 0;
        if (num < 0)
            throw new ArgumentException(Negative);
        if (!BaseInfos.TryGetValue(id, out var known))
            throw Unknown("AddItem", id);
        if (num == 0)
            return true;
        var count = GetItemNum(id);
        var total = (long)count + num;
        // An amount above the table's limit is kept.
        var most = Math.Max(known.Max, count);
        if (total > most && !alwaysAdd)
            return false;
        surplus = (int)Math.Max(total - most, 0);
        Update(new(id, (int)Math.Min(total, most)), true);
        return true;
    }

    /// <summary>Removes items. False, without any change, if there are too few.</summary>
    public readonly bool RemoveItem(int id, int num)
    {
        if (num < 0)
            throw new ArgumentException(Negative);
        if (!BaseInfos.ContainsKey(id))
            throw Unknown("RemoveItem", id);
        if (num == 0)
            return true;
        if (GetItemNum(id) < num)
            return false;
        Update(new(id, GetItemNum(id) - num), true);
        return true;
    }

    /// <summary>Whether an item can be added or removed.</summary>
    public readonly bool CheckItem(ItemInfo item, bool isRemove)
    {
        if (!BaseInfos.ContainsKey(item.Key))
            throw Unknown("CheckItems", item.Key);
        if (item.Num < 0)
            throw new ArgumentException(Negative);
        return !isRemove || GetItemNum(item.Key) >= item.Num;
    }

    /// <summary>Whether several items can be added or removed together.</summary>
    public readonly bool CheckItems(List<ItemInfo> items, bool isRemove)
    {
        for (var i = 0; i < items.Count; i++)
        {
            if (!CheckItem(items[i], isRemove))
                return false;
            var needed = 0L;
            for (var j = 0; j <= i; j++)
                needed += items[j].Key == items[i].Key ? items[j].Num : 0;
            if (isRemove && GetItemNum(items[i].Key) < needed)
                return false;
        }
        return true;
    }

    /// <summary>Adds several items, each up to its limit.</summary>
    public readonly bool AddItems(List<ItemInfo> items)
    {
        CheckItems(items, false);
        foreach (var item in items)
            AddItem(item.Key, item.Num, out _, true);
        return true;
    }

    /// <summary>Removes several items. False, without any change, if there are too few of one.</summary>
    public readonly bool RemoveItems(List<ItemInfo> items)
    {
        if (!CheckItems(items, true))
            return false;
        foreach (var item in items)
            RemoveItem(item.Key, item.Num);
        return true;
    }

    public readonly int GetItemNum(int id) => Dic.TryGetValue(id, out var place) ? Datas[place]->Num : 0;

    /// <summary>Sets the capacity of the warehouses for an item. False if they don't store it.</summary>
    public readonly bool UpdateMax(int key, int max)
    {
        if (!MaxMap.ContainsKey(key))
            return false;
        MaxMap[key] = max;
        AddChanged(key);
        return true;
    }

    /// <summary>The capacity of the warehouses for an item; -1 if they don't store it.</summary>
    public readonly int GetMax(int key) => MaxMap.TryGetValue(key, out var max) ? max : -1;

    private static KeyNotFoundException Unknown(string action, int id) =>
        new($"{action} failed. There is no article with ID:{id} in the Item table");
}
