using Engine.Machine;
using Framework.Base;
using Framework.Services;
using Framework.World;

namespace Game.Data;

public class PlayerCityDataManagerWrapper : ConfigurableComponentWrapper<PlayerCityDataManager>;

/// <summary>
/// Manages the saved city, advances it while it isn't running, and holds the player's name and level. A save always contains one moment:
/// the city is saved together with the items that were paid or earned there.
/// </summary>
public class PlayerCityDataManager : ObservableDataManager<int, PlayerCityData, PlayerCityDataManager>, IConfigurableComponent, IUpdate
{
    private const int ShortestName = 2, LongestName = 8;
    private const string SaveKey = "playerAll", DamagedKey = "playerAll_damaged";
    private const string NameKey = "playerName", IntroduceKey = "playerIntroduce", LevelKey = "playerLevel";

    /// <summary>The speed factor of the boost. Each frame of the boosted world consumes boost time.</summary>
    internal const int BoostSpeed = 3;

    /// <summary>The seconds between two updates of a city that isn't running.</summary>
    private const float OfflineStep = 100;

    private readonly BuildActiveFilter _activeFilter = new();
    private readonly BuildTypeIDFilter _buildTypeIDFilter = new();
    private ItemDataManager itemDataManager = null!;
    private CityBuildingDataManager _buildings = null!;
    private LevelRewardsDBModelGen playerLevelManager = null!;
    private string playerName = "";
    private string playerIntroduce = "";
    private int playerLevel = 1;
    private float timer;

    /// <summary>The ticks per second of the city; 0 before the first city was started.</summary>
    private int rate;

    /// <summary>The saved city; null if there is none.</summary>
    public PlayerAll? PlayerAllData { get; private set; }

    /// <summary>Whether a part of the city could not be read, and the player doesn't know yet.</summary>
    public bool IsDamageNews { get; set; }

    public Action<string>? OnPlayerNameChange { get; set; }

    public Action<string>? OnPlayerIntroduceChange { get; set; }

    public Action<int>? OnPlayerLevelChange { get; set; }

    public string PlayerName
    {
        get => playerName;
        set
        {
            playerName = value;
            PlayerDataManger.Instance.SetString(NameKey, value);
            OnPlayerNameChange?.Invoke(value);
        }
    }

    public string PlayerIntroduce
    {
        get => playerIntroduce;
        set
        {
            playerIntroduce = value;
            PlayerDataManger.Instance.SetString(IntroduceKey, value);
            OnPlayerIntroduceChange?.Invoke(value);
        }
    }

    /// <summary>The level of which the player knows. A higher one is news.</summary>
    public int KnownLevel { get; set; }

    public int PlayerLevel
    {
        get => playerLevel;
        set
        {
            playerLevel = value;
            PlayerDataManger.Instance.SetInt(LevelKey, value);
            OnPlayerLevelChange?.Invoke(value);
        }
    }

    public override void OnStart()
    {
        base.OnStart();
        itemDataManager = Context.Require<ItemDataManager>();
        _buildings = Context.Require<CityBuildingDataManager>();
        playerLevelManager = Context.Require<LevelRewardsDBModelGen>();
        GetData();
        KnownLevel = playerLevel;
        itemDataManager.AddChangedListen(onItemUpdate);
        // The program may have ended before the level could rise, and levels may have become cheaper.
        onItemUpdate(ItemIds.PlayerExperience);
        Preferences.Current.Gather = Gather;
    }

    public override void OnEnd()
    {
        base.OnEnd();
        itemDataManager.RemoveChangedListen(onItemUpdate);
        Preferences.Current.Gather = null;
    }

    /// <summary>The price of another name in diamonds.</summary>
    public int RenamePrice => Settings.RenamePrice;

    /// <summary>Gives the player another name, for diamonds.</summary>
    public Outcome Rename(string name)
    {
        if (name.Length is < ShortestName or > LongestName)
            return Outcome.Refuse(TipIds.WrongNameLength);
        if (!itemDataManager.RemoveItem(ItemIds.Diamond, RenamePrice))
            return Outcome.Refuse(TipIds.RenamingCostMissing);
        PlayerName = name;
        return Outcome.Done();
    }

    /// <summary>Loads everything anew.</summary>
    public void GetData()
    {
        Clear();
        PlayerAllData = Load();
        foreach (var building in PlayerAllData?.Builds ?? [])
            Update(building, true);
        playerName = PlayerDataManger.Instance.GetString(NameKey);
        if (playerName.Length == 0)
            playerName = Settings.DefaultName;
        playerIntroduce = PlayerDataManger.Instance.GetString(IntroduceKey);
        var savedLevel = PlayerDataManger.Instance.GetInt(LevelKey);
        playerLevel = Math.Clamp(savedLevel, 1, playerLevelManager.Values.Max(row => row.ID));
        if (playerLevel != savedLevel)
            PlayerLevel = playerLevel;
    }

    /// <summary>The saved city, without buildings that are unreadable or of an unknown kind; null if nothing is left.</summary>
    public PlayerAll? Load()
    {
        var text = PlayerDataManger.Instance.GetString(SaveKey);
        if (text.Length == 0)
            return null;
        var all = PlayerAll.Read(text, out var isDamaged);
        isDamaged |= all?.Builds.RemoveAll(building => _buildings.GetLevelData(building.EntityId) == null) > 0;
        if (isDamaged)
        {
            Log.Error("The saved city is damaged. What can't be read stays under {0}.", DamagedKey);
            PlayerDataManger.Instance.SetString(DamagedKey, text);
            IsDamageNews = true;
        }
        return all?.Builds.Count > 0 ? all : null;
    }

    public void Save(PlayerAll data) => PlayerDataManger.Instance.SetString(SaveKey, data.Write());

    /// <summary>Marks all buildings as removed. Those that still exist must then be updated.</summary>
    public void SetDirty()
    {
        foreach (var building in GetActiveList())
            Update(building with { Enable = false }, true);
    }

    public List<PlayerCityData> GetActiveList() => Select(_activeFilter);

    public List<PlayerCityData> GetListWithTypeId(int typeId)
    {
        _buildTypeIDFilter.typeId = typeId;
        return Select(_buildTypeIDFilter);
    }

    public void Clear() => Clear(false);

    public void InitTimer(int r)
    {
        timer = 0;
        rate = r;
    }

    public void Update()
    {
        if (IRunningCity.Current != null)
            return;
        timer += GameTime.Delta;
        if (timer < OfflineStep)
            return;
        UpdateData(rate);
        timer = 0;
    }

    /// <summary>Advances the saved city by the time since its last save.</summary>
    public void UpdateData(int rate)
    {
        if (rate == 0 || Load() is not { } all)
            return;
        Advance(all, rate);
        Save(all);
    }

    /// <summary>Advances the construction, production and studies of a saved city until now.</summary>
    public void Advance(PlayerAll all, int rate)
    {
        var now = TimerTool.GetNowTimeStamp();
        // If the clock was set back, nothing is lost or gained.
        var seconds = Math.Clamp(now - all.Time, 0, int.MaxValue / rate);
        all.Time = now;
        var frames = (int)Math.Min(TakeBoost(all, seconds * rate), int.MaxValue);
        var builds = all.Builds;
        for (var i = 0; i < builds.Count; i++)
        {
            var building = builds[i];
            // One that no longer fits the tables must not keep the player from all others.
            try { Advance(ref building, rate, frames); }
            catch (Exception exception) { Log.Exception(exception); }
            builds[i] = building;
        }
    }

    /// <summary>Advances a production by some frames, up to the capacity.</summary>
    public CityTimer CityTimerCheck(
        int rate, CityTimer timer, SpawnResItem? spawnResItem, int frame, int curCapacity, int capacityCount, out int count, out int add)
    {
        ArgumentNullException.ThrowIfNull(spawnResItem);
        count = curCapacity;
        add = 0;
        if (curCapacity >= capacityCount)
        {
            timer.Stop();
            return timer;
        }
        var frames = (long)frame + timer.Birth;
        if (timer.AutoStart)
        {
            var unit = (long)rate * spawnResItem.SpawnUnitTime;
            var runs = unit > 0 ? frames / unit : 0;
            count = (int)Math.Min(curCapacity + runs * spawnResItem.SpawnUnitCount, capacityCount);
            timer.Birth = (int)Math.Min(frames - runs * unit, int.MaxValue);
        }
        else if (timer.Started)
        {
            timer.Birth = (int)Math.Min(frames, int.MaxValue);
            // A production that was started by hand has a fixed end.
            if (frames >= timer.End)
            {
                count = (int)Math.Min((long)curCapacity + spawnResItem.SpawnUnitCount, capacityCount);
                timer.Stop();
            }
        }
        add = count - curCapacity;
        return timer;
    }

    private ConstSettingArgEntityGen Settings => Context.Require<ConstSettingArgDBModelGen>().Values[0];

    /// <summary>
    /// Raises the player's level as far as the experience suffices. At the last level, the experience is limited to the price of the next
    /// one.
    /// </summary>
    private void onItemUpdate(int itemId)
    {
        if (itemId != ItemIds.PlayerExperience)
            return;
        while (true)
        {
            var row = playerLevelManager.getLevelData(PlayerLevel);
            var count = itemDataManager.GetItemNum(ItemIds.PlayerExperience);
            if (count < row.toNextExp)
                return;
            if (!playerLevelManager.HaveNextLevel(PlayerLevel))
            {
                itemDataManager.RemoveItem(ItemIds.PlayerExperience, count - row.toNextExp);
                return;
            }
            itemDataManager.RemoveItem(ItemIds.PlayerExperience, row.toNextExp);
            itemDataManager.AddItems(row.toNextRewards!);
            PlayerLevel++;
            PlayerDataManger.Instance.Event(GAType.BASE_UPGRADE, [PlayerLevel.ToString()]);
        }
    }

    /// <summary>Consumes the boost time for a period, and returns the number of frames by which the city advances.</summary>
    private long TakeBoost(PlayerAll all, long frames)
    {
        if (!all.IsStartBoost)
            return frames;
        var held = itemDataManager.GetItemNum(ItemIds.BoostTime);
        var boosted = Math.Min(frames * BoostSpeed, int.MaxValue);
        if (held >= boosted)
        {
            itemDataManager.RemoveItem(ItemIds.BoostTime, (int)boosted);
            return boosted;
        }
        itemDataManager.RemoveItem(ItemIds.BoostTime, held);
        all.IsStartBoost = false;
        return held + (frames * BoostSpeed - held) / BoostSpeed;
    }

    private void Advance(ref PlayerCityData building, int rate, int frames)
    {
        if (building.State == ConstructionStateType.UnderConstruction)
            building.UpgradeFrame = (int)Math.Max((long)building.UpgradeFrame - frames, int.MinValue);
        if (building.BuildingType.HasFlag(CityBuildingTypeFilter.Production))
            Produce(ref building, rate, frames);
        else if (building.BuildingType.HasFlag(CityBuildingTypeFilter.Functional))
            GoOn(ref building, frames);
    }

    private void Produce(ref PlayerCityData building, int rate, int frames)
    {
        var capacity = _buildings.GetCapacityData(building.EntityId).Num;
        var isStored = building.WarehouseType != -1;
        var stock = building.WarehouseCount;
        if (isStored)
        {
            var held = itemDataManager.GetItemNum(building.WarehouseType);
            stock = stock < held ? Math.Min(held, capacity) : held;
        }
        if (building.State is ConstructionStateType.Normal or ConstructionStateType.CompletionOfConstruction)
        {
            var made = building.Timer.AutoStart
                ? _buildings.GetSpawnData(building.EntityId)
                : new() { ItemKey = building.ProductionEntity.ItemKey, SpawnUnitCount = building.ProductionEntity.UnitCount };
            building.Timer = CityTimerCheck(rate, building.Timer, made, frames, stock, capacity, out stock, out var added);
            if (isStored)
                itemDataManager.AddItem(building.WarehouseType, added, true);
        }
        building.WarehouseCount = stock;
    }

    /// <summary>Advances a study or a search up to its end. The running city then completes it.</summary>
    private static void GoOn(ref PlayerCityData building, int frames)
    {
        ref var timer = ref building.Timer;
        // Who was on his way to a search has arrived.
        if (building.SearchState == CityWorkState.PreWork && frames > 0)
            building.SearchState = CityWorkState.Working;
        // The timer of a search stands still until the tick after the worker has begun.
        var isSearched = building.SearchState == CityWorkState.Working;
        var isStudied = building.TechnologyTreeEntity.State == CityWorkState.Working && !timer.IsPause;
        if (timer.Started && (isSearched || isStudied))
            timer.Birth = (int)Math.Min((long)timer.Birth + frames, Math.Max(timer.End, timer.Birth));
    }

    /// <summary>Collects the current state for a save. False while something is paid for that doesn't exist yet.</summary>
    private bool Gather()
    {
        try
        {
            itemDataManager.SaveChanged();
            return IRunningCity.Current?.TrySave() != false;
        }
        catch (Exception exception)
        {
            // An error here must not prevent the rest from being saved.
            Log.Exception(exception);
            return true;
        }
    }

    private List<PlayerCityData> Select(IDataFilter<PlayerCityData> filter)
    {
        var found = new List<PlayerCityData>();
        Select(filter, null, found);
        return found;
    }
}
