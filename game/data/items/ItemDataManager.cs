using Framework.Base;
using Framework.Services;

namespace Game.Data;

public class ItemDataManagerWrapper : ConfigurableComponentWrapper<ItemDataManager>
{
    /// <summary>The least capacity for different items. There is always room for those of the table.</summary>
    public int Capacity;
}

/// <summary>Manages the player's items. Once a frame it saves the changed ones and notifies the listeners.</summary>
public partial class ItemDataManager : ConfigurableComponent<ItemDataManagerWrapper>, IInitializable, IDestroyable, IUpdate
{
    public const string LocalSaveName = "L_ItemInfos";

    private readonly Dictionary<int, List<ItemSubClassificationEntityGen>> subClassifyDict = [];
    private readonly IterateSafeArrayList<Action<int>> _changedListen = new(4);

    /// <summary>The changes that listeners are being notified of.</summary>
    private readonly List<int> _told = [];

    private ItemDBModelGen _items = null!;

    public ItemController Controller;

    public virtual void Initialize()
    {
        _items = Context.Require<ItemDBModelGen>();
        Controller = new(Math.Max(data.Capacity, _items.Count));
    }

    public virtual void Destroy() => Controller.Dispose();

    public override void OnStart()
    {
        base.OnStart();
        subClassifyDict.Clear();
        foreach (var tab in Context.Require<ItemSubClassificationDBModelGen>().Values)
        {
            if (!subClassifyDict.TryGetValue(tab.MasterClassificationId, out var tabs))
                subClassifyDict.Add(tab.MasterClassificationId, tabs = []);
            tabs.Add(tab);
        }
        GetLocalInfo();
    }

    public override void OnEnd()
    {
        base.OnEnd();
        SaveInfoToLocal();
    }

    /// <summary>Loads what was saved.</summary>
    public void GetInfo() => GetLocalInfo();

    public void SaveInfo() => SaveInfoToLocal();

    public void SaveInfo(int id) => SaveInfoToLocal(id);

    /// <summary>Saves the changed items, whose listeners are still notified later.</summary>
    public void SaveChanged()
    {
        for (var i = 0; i < Controller.Changed.Count; i++)
            SaveInfoToLocal(Controller.Changed.Get(i));
    }

    /// <summary>Saves the changed items and notifies the listeners. Changes that listeners make follow in the next frame.</summary>
    public virtual void Update()
    {
        if (Controller.Changed.Count == 0)
            return;
        _told.Clear();
        for (var i = 0; i < Controller.Changed.Count; i++)
            _told.Add(Controller.Changed.Get(i));
        Controller.Changed.Clear();
        foreach (var id in _told)
            SaveInfoToLocal(id);
        foreach (var id in _told)
            Tell(id);
    }

    public void Update(ItemInfo data, bool save) => Controller.Update(data, save);

    public bool AddItem(int id, int num, bool alwaysAdd) => Controller.AddItem(id, num, out _, alwaysAdd);

    public bool AddItem(int id, int num, out int surplus) => Controller.AddItem(id, num, out surplus, true);

    public bool RemoveItem(int id, int num) => Controller.RemoveItem(id, num);

    public bool AddItems(List<ItemInfo> items) => Controller.AddItems(items);

    public bool RemoveItems(List<ItemInfo> items) => Controller.RemoveItems(items);

    public bool CheckItems(List<ItemInfo> items, bool isRemove) => Controller.CheckItems(items, isRemove);

    public bool CheckItem(ItemInfo item, bool isRemove) => Controller.CheckItem(item, isRemove);

    public int GetItemNum(int id) => Controller.GetItemNum(id);

    /// <summary>The limit for an item: the capacity of the warehouses if they store it, or else that of the table.</summary>
    public int GetMax(int key) => Row(key).ItemType == (int)ItemType.WarehouseStorage ? Controller.GetMax(key) : Row(key).MaxStackNum;

    /// <summary>The amount and the limit of an item, such as 40/200. The limit is unknown, and left out, before there is a city.</summary>
    public string DescribeStock(int id) => GetMax(id) > 0 ? $"{GetItemNum(id)}/{GetMax(id)}" : $"{GetItemNum(id)}";

    /// <summary>Names items with their amounts, such as 钢材×60、电池×1.</summary>
    public string Describe(List<ItemInfo> items) => string.Join("、", items.ConvertAll(item => $"{Row(item.Key).Name}×{item.Num}"));

    /// <summary>How many more of an item one may have. What is given beyond that is lost.</summary>
    public int GetRoom(int id) => Math.Max(Row(id).MaxStackNum - GetItemNum(id), 0);

    public bool CheckItemIsFull(int id) => GetItemNum(id) >= Row(id).MaxStackNum;

    public ItemEntityGen? GetItemInfo(int id) => _items.GetData(id);

    /// <summary>All items that warehouses store, regardless of the type.</summary>
    public List<ItemEntityGen> GetItemInfosWithItemType(int itemType) => Select(new WarehouseItemSelectedFilter(), null);

    /// <summary>The items on a tab of the warehouse, sorted by quality. 0 stands for all tabs of a class.</summary>
    public List<ItemEntityGen> GetItemInfoWithClassification(int classification, int subClassification, bool Incremental) => Select(
        new WarehouseItemClassifyFilter { tragetClassification = classification, tragetSubClassification = subClassification },
        Incremental ? new WarehouseItemQuantityCampareUp() : new WarehouseItemQuantityCampareDown());

    /// <summary>Fills the list with the items of these rows that the player has.</summary>
    public void CheckItemInfoForEntity(List<ItemEntityGen> rows, List<ItemInfo> found)
    {
        found.Clear();
        foreach (var row in rows)
        {
            if (GetItemNum(row.Id) > 0)
                found.Add(new(row.Id, GetItemNum(row.Id)));
        }
    }

    /// <summary>Fills the list with the tabs of a class.</summary>
    public void getSubClassifyBy(int masterClassification, List<ItemSubClassificationEntityGen> tabs)
    {
        tabs.Clear();
        tabs.AddRange(subClassifyDict.GetValueOrDefault(masterClassification) ?? []);
    }

    public void AddChangedListen(Action<int> listener) => _changedListen.Add(listener);

    public void RemoveChangedListen(Action<int> listener) => _changedListen.Remove(listener);

    private void GetLocalInfo()
    {
        Controller.Clear();
        foreach (var row in _items.Values)
        {
            Controller.Update(new(row.Id, ReadCount(row.Id)), false);
            Controller.BaseInfos.Add(row.Id, new() { Max = row.MaxStackNum, ItemType = row.ItemType });
            if (row.ItemType == (int)ItemType.WarehouseStorage)
                Controller.MaxMap.Add(row.Id, 0);
        }
    }

    private void SaveInfoToLocal()
    {
        for (var i = 0; i < Controller.Datas.Count; i++)
            Save(Controller.Datas.Get(i));
    }

    private void SaveInfoToLocal(int id)
    {
        if (Controller.Dic.TryGetValue(id, out var place))
            Save(Controller.Datas.Get(place));
    }

    private static void Save(ItemInfo item) => PlayerDataManger.Instance.SetString(LocalSaveName + item.Key, item.ToString());

    /// <summary>Reads the saved count of an item. If it is damaged, this is logged and the count is 0.</summary>
    private static int ReadCount(int id)
    {
        var text = PlayerDataManger.Instance.GetString(LocalSaveName + id);
        var saved = new ItemInfo(text);
        if (text.Length == 0 || saved.Key == id && saved.Num >= 0)
            return Math.Max(saved.Num, 0);
        Log.Error("The saved count of the item {0} is damaged: {1}", id, text);
        return 0;
    }

    private void Tell(int id)
    {
        foreach (var listener in _changedListen)
        {
            try { listener(id); }
            catch (Exception exception) { Log.Exception(exception); }
        }
    }

    private ItemEntityGen Row(int id) => _items.GetData(id) ?? throw new KeyNotFoundException($"There is no item {id}.");

    private List<ItemEntityGen> Select(IDataFilter<ItemEntityGen> filter, IDatacompare<ItemEntityGen>? compare)
    {
        var rows = new List<ItemEntityGen>();
        _items.Select(filter, compare, rows);
        return rows;
    }

    /// <summary>Selects the items that warehouses store, permanently or temporarily.</summary>
    public class WarehouseItemSelectedFilter : IDataFilter<ItemEntityGen>
    {
        public bool Pass(ItemEntityGen data) => (ItemType)data.ItemType is ItemType.TemporaryStorageWarehouse or ItemType.WarehouseStorage;
    }

    /// <summary>Selects the items on a tab of the warehouse.</summary>
    public class WarehouseItemClassifyFilter : IDataFilter<ItemEntityGen>
    {
        public int tragetClassification;

        /// <summary>The tab; 0 for all tabs of the class.</summary>
        public int tragetSubClassification;

        public bool Pass(ItemEntityGen data) => data.inPack && data.classification == tragetClassification
            && (tragetSubClassification == 0 || data.subClassification == tragetSubClassification);
    }

    public class WarehouseItemQuantityCampareUp : IDatacompare<ItemEntityGen>
    {
        public int Compare(ItemEntityGen a, ItemEntityGen b) => (a.Quality, a.Id).CompareTo((b.Quality, b.Id));
    }

    /// <summary>Items of one quality stand in the same order as when it rises.</summary>
    public class WarehouseItemQuantityCampareDown : IDatacompare<ItemEntityGen>
    {
        public int Compare(ItemEntityGen a, ItemEntityGen b) => (b.Quality, a.Id).CompareTo((a.Quality, b.Id));
    }
}

/// <summary>Selects the items that warehouses store permanently.</summary>
public class WarehouseStorageFilter : IDataFilter<ItemEntityGen>
{
    public bool Pass(ItemEntityGen data) => data.ItemType == (int)ItemType.WarehouseStorage;
}
