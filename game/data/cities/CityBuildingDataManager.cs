using Framework.Assets;
using Framework.Base;

namespace Game.Data;

public class CityBuildingDataManagerWrapper : ConfigurableComponentWrapper<CityBuildingDataManager>;

/// <summary>
/// Manages which buildings the player may build and how far they may be raised, and provides the prices and effects of each level.
/// </summary>
public class CityBuildingDataManager() : SavedDataManager<CityBuildingInfo, CityBuildingDataManager>(LocalSaveName)
{
    public static readonly string LocalSaveName = "CityBuildingData_";

    /// <summary>The level number of ruins, which also holds the special price of a first building.</summary>
    public const int SpecialLevel = 99;

    /// <summary>The types of which a new city has a building that counts.</summary>
    private static readonly int[] _first = [(int)BuildTypeId.Headquarters, (int)BuildTypeId.WorkerHouse];

    /// <summary>The types whose records could not be read. What past studies have opened must be opened for them again.</summary>
    private readonly HashSet<int> _damaged = [];

    private readonly CityBuildingFilter m_CityBuildingFilter = new() { FilterType = CityBuildType.Function };
    private DatacompareSequence<CityBuildingInfo> _datacompareSequence = null!;
    private CityBuildingConfigDBModelGen _levels = null!;
    private CityBuildBaseInfoDBModelGen _types = null!;
    private DebrisPilesAwardDBModelGen _debris = null!;

    public override void OnStart()
    {
        base.OnStart();
        _levels = Context.Require<CityBuildingConfigDBModelGen>();
        _types = Context.Require<CityBuildBaseInfoDBModelGen>();
        _debris = Context.Require<DebrisPilesAwardDBModelGen>();
        _datacompareSequence = new(
            [new CityBuildingMaxLimitsCompare(), new CityBuildingUnlockCompare(), new CityBuildingCurLimitsCompare()]);
        Init();
    }

    /// <summary>Loads everything anew.</summary>
    public void Init()
    {
        Clear(false);
        foreach (var row in _types.Values)
        {
            if (Load(row.Id, out var isDamaged) is { } saved)
            {
                saved.MaxBuildLimit = row.BuildLimitNum;
                Update(saved, true);
                continue;
            }
            Update(new()
            {
                Key = row.Id,
                MaxBuildLimit = row.BuildLimitNum,
                BuildType = (CityBuildType)row.Type,
                LevelLimit = row.InitBuildLevelLimit,
            }, false);
            if (!isDamaged)
                continue;
            _damaged.Add(row.Id);
            if (_first.Contains(row.Id) || row.Id == (int)BuildTypeId.Institute)
                UnlockBuild(row.Id);
        }
    }

    /// <summary>
    /// Unlocks what a player begins with. What stands there already is counted only once, however often a city is started.
    /// </summary>
    public void UnlockFirst()
    {
        foreach (var type in _first)
        {
            UnlockBuild(type);
            if (this[type] is { BuildNum: 0 })
                AddBuildNum(type, 1);
        }
        UnlockBuild((int)BuildTypeId.Institute);
    }

    /// <summary>Updates a record, and saves it if others are told of the change.</summary>
    public override void Update(CityBuildingInfo data, bool notify)
    {
        UpdateUnsaved(data, notify);
        if (notify)
            SaveToLocal(data);
    }

    public void SaveToLocal(int key) => SaveToLocal(this[key]);

    public void UnlockBuild(int key)
    {
        if (this[key] is not { Unlock: false } info)
            return;
        info.Unlock = true;
        info.CurBuildLimit = Math.Min(info.CurBuildLimit + 1, info.MaxBuildLimit);
        Update(info, true);
    }

    public bool IsBuildUnlocked(int key) => this[key] is { Unlock: true };

    public void AddBuildNum(int key, int num)
    {
        if (this[key] is not { } info)
            return;
        info.AddNum(num);
        Update(info, true);
    }

    /// <summary>Whether the record of a type could not be read, and the saved city hasn't been counted since.</summary>
    public bool IsDamaged(int key) => _damaged.Contains(key);

    /// <summary>
    /// Lets buildings be built again that the saved city has lost. Otherwise they would always count towards the limit. Where the
    /// record was damaged, the buildings are counted anew.
    /// </summary>
    /// <param name="count">Counts the saved buildings of a type.</param>
    public void Recount(Func<int, int> count)
    {
        foreach (var info in GetAll())
        {
            // The works, the stores and one house of a new city don't count. Older cities had no such house, and may build it now.
            var isHouse = info.Key == (int)BuildTypeId.WorkerHouse;
            var standing = count(info.Key) - (isHouse ? 1 : 0);
            var most = _damaged.Remove(info.Key)
                ? Math.Clamp(standing - (info.BuildType == CityBuildType.Resource ? 1 : 0), 0, info.CurBuildLimit)
                : Math.Min(info.BuildNum, Math.Max(standing, 0));
            // They were also allowed another one beside those of their studies. What stands is allowed, even if its study is lost.
            var limit = isHouse && info.Unlock
                ? Math.Max(Math.Min(1 + CountStudies(info.Key), info.MaxBuildLimit), most)
                : info.CurBuildLimit;
            if (info.BuildNum == most && info.CurBuildLimit == limit)
                continue;
            info.BuildNum = most;
            info.CurBuildLimit = limit;
            Update(info, true);
        }
    }

    public void AddBuildLimit(int key, int num)
    {
        if (num <= 0 || this[key] is not { } info)
            return;
        info.CurBuildLimit = (int)Math.Min((long)info.CurBuildLimit + num, info.MaxBuildLimit);
        Update(info, true);
    }

    /// <summary>Whether the final limit for a type of building is reached.</summary>
    public bool BuildLimit(int key) => this[key] is { BuildMaxNumOver: true };

    /// <summary>Whether the player may have another building of a type, if he can pay for it.</summary>
    public Outcome CheckLimit(int key)
    {
        if (this[key] is not { Unlock: true } info)
            return Outcome.Refuse(TipIds.BuildingLocked, NameNextStudy(study => study.NewHouseId == key));
        if (info.BuildMaxNumOver)
            return Outcome.Refuse(TipIds.MostBuildings);
        return info.BuildCurNumOver
            ? Outcome.Refuse(TipIds.BuildingLimit, NameNextStudy(study => study.NewHouseId == key))
            : Outcome.Done();
    }

    /// <summary>Whether any building can be built now.</summary>
    public bool CanBuild()
    {
        return GetAll().Exists(info => CheckLimit(info.Key).IsDone);
    }

    /// <summary>The highest level that a type of building may reach; unlimited for an unknown type.</summary>
    public int GetBuildLevelLimit(int key) => this[key]?.LevelLimit ?? int.MaxValue;

    public void SetBuildLevelLimit(int key, int limit)
    {
        if (this[key] is not { } info || GetLevelData(BuildingIds.At(key, limit)) == null)
            return;
        info.LevelLimit = limit;
        Update(info, true);
    }

    /// <summary>Fills the list with the buildings of a kind, sorted by whether they can be built.</summary>
    public void Select(CityBuildType t, List<CityBuildingInfo> infos)
    {
        m_CityBuildingFilter.FilterType = t;
        Select(m_CityBuildingFilter, _datacompareSequence, infos);
    }

    /// <param name="key">The id of a building at a level; see <see cref="BuildingIds"/>.</param>
    public CityBuildingConfigEntityGen? GetLevelData(int key) => _levels.GetData(key);

    /// <summary>The data of the next level, which for a ruin is the first one. Null if there is none.</summary>
    public CityBuildingConfigEntityGen? GetUpgradeData(int key) =>
        GetLevelData(BuildingIds.IsRuin(key) ? BuildingIds.At(BuildingIds.TypeOf(key), 1) : key + 1);

    /// <summary>Whether a building may be raised from this level: there is a next one, and studies have opened it.</summary>
    public bool CanRaise(int key) =>
        BuildingIds.LevelOf(key) < GetBuildLevelLimit(BuildingIds.TypeOf(key)) && GetUpgradeData(key) != null;

    /// <summary>The name of the study without which a building can't rise from this level; empty if it waits for none.</summary>
    public string NameStudyToRaise(int key) => CanRaise(key) || GetUpgradeData(key) == null
        ? ""
        : NameNextStudy(study => study.UpgradeHouseID == BuildingIds.TypeOf(key));

    /// <summary>The price of raising a building from this level.</summary>
    public List<ItemInfo>? GetNeedResUpgradeData(int key) => GetLevelData(key)?.GetBuildNeedResourcesList();

    /// <summary>The price of a new building of this type. The first one may have a special price.</summary>
    public List<ItemInfo>? GetBuildNeedResData(int baseKey)
    {
        var isFirst = Type(baseKey).FirstBuildUseSpecial && this[baseKey]!.BuildNum < 1;
        return GetNeedResUpgradeData(BuildingIds.At(baseKey, isFirst ? SpecialLevel : 0));
    }

    /// <summary>The seconds that it takes to raise a building from this level.</summary>
    public int GetUpgradeNeedTimeData(int key) =>
        GetLevelData(key)?.BuildTime ?? throw new KeyNotFoundException($"There is no level {key} of a building.");

    /// <summary>The reward for finishing the work on a building with this level.</summary>
    public List<ItemInfo>? GetBuildOverRewardList(int key) => GetUpgradeData(key)?.GetBuildOverRewardList();

    /// <summary>The item that a building stores, with the capacity.</summary>
    public ItemInfo GetCapacityData(int key) => GetLevelData(key)?.GetCapacityDataList() is [var first, ..] ? first : ItemInfo.Null;

    /// <summary>The type of building that stores an item for others.</summary>
    public CityBuildBaseInfoEntityGen? FindStore(int item) => _types.Values.Find(type =>
        BuildingIds.At(type.Id, 1) is var first && GetCapacityData(first).Key == item && GetSpawnData(first) == null);

    public SpawnResItem? GetSpawnData(int key) => GetLevelData(key)?.GetSpawnData();

    public bool GetEditablePos(int key) => _types.GetData(key)?.EditablePos == true;

    public float GetModelScale(int key) => _types.GetData(key)?.ModelScale ?? 0;

    public string GetFunctionalIconAsset(int key) => _types.GetData(key)?.FunctionalIcon.AssetGuid() ?? "";

    public string GetFunctionalUIName(int key) => _types.GetData(key)?.FunctionalTargetUIName ?? "";

    public string GetUpgradeUIName(int key) => _types.GetData(key)?.UpgradeTargetUIName ?? "";

    public string GetResourceProgressIcon(int key) => _types.GetData(BuildingIds.TypeOf(key))?.ResourceProgressIcon.AssetGuid() ?? "";

    /// <summary>Draws the item that is found in a pile of debris.</summary>
    public void GetDebrisPilesAward(int index, out ItemInfo item)
    {
        item = ItemInfo.Null;
        _debris.GetData(Math.Max(index, 1))?.GetExpandAward(out item);
    }

    /// <summary>Whether so many of an item may lie in a pile of debris.</summary>
    public bool MayHold(int index, ItemInfo wanted) => _debris.GetData(Math.Max(index, 1))?.MayHold(wanted) == true;

    /// <summary>How many studies that the player has done allow another building of a type.</summary>
    private int CountStudies(int type)
    {
        var studied = Context.Require<TechnologyDataManager>();
        return Context.Require<TechnologyTreeDBModelGen>().Values
            .Count(study => study.NewHouse && study.NewHouseId == type && studied.GetTechnologyPassInfo(study.Id));
    }

    /// <summary>The name of the first such study that is still to be done; empty if there is none.</summary>
    private string NameNextStudy(Predicate<TechnologyTreeEntityGen> isWanted)
    {
        var studied = Context.Require<TechnologyDataManager>();
        return Context.Require<TechnologyTreeDBModelGen>().Values
            .Find(study => isWanted(study) && !studied.GetTechnologyPassInfo(study.Id))?.Name ?? "";
    }

    private CityBuildBaseInfoEntityGen Type(int key) =>
        _types.GetData(key) ?? throw new KeyNotFoundException($"There is no type {key} of buildings.");
}
