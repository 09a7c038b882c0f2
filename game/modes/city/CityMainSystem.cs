using Engine.Entities;
using Engine.Memory;
using Framework.App;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Orvek.UIControls;

namespace Game.Modes;

public class CityMainSystemWrapper : CombatSystemWrapper<CityMainSystem>, ICombatRuntimeTypeFilter, ISingletonArchetypeBuilder
{
    public bool CanRun(CombatRuntimeType type) => type is CombatRuntimeType.Normal or CombatRuntimeType.Presentation;

    public void BuildArchetype(List<ComponentType> types)
    {
        types.Attach<MainPlayerComponent>();
        types.Attach<BuildElement>();
        types.Attach<InitElement>();
    }
}

/// <summary>A worker or a hero of the city.</summary>
/// <param name="Key">The instance id.</param>
/// <param name="Type">Whether it is a worker or a hero.</param>
/// <param name="Entity">The entity.</param>
/// <param name="Enable">Whether the entity still exists.</param>
public record struct RobotSelect(int Key, RobotType Type, Entity Entity, bool Enable);

/// <summary>A ruin of the city.</summary>
/// <param name="Entity">The entity.</param>
/// <param name="Enable">Whether the ruin still has to be repaired.</param>
public record struct DestroyedBuildSelect(Entity Entity, bool Enable);

/// <summary>
/// Controls the city: it opens the city's screen, restores the saved city, and carries out what screens request for buildings, workers and
/// heroes. There is one while a city runs.
/// </summary>
public unsafe partial class CityMainSystem : HeroCommandSystem<CityMainSystemWrapper>, IRunningCity
{
    /// <summary>The event that the boost was switched, with the new state.</summary>
    public static readonly string SwitchBoostEvent = "CityMainSystem_SwitchBoost";

    /// <summary>The seconds of boost for a full gauge, and for a battery.</summary>
    private const int FullBoost = 1800, BatteryTime = 60;

    /// <summary>The seconds between two ticks from which on the program counts as suspended.</summary>
    private const int LongestPause = 30;

    /// <summary>The most workers and heroes, and the most ruins.</summary>
    private const int MostSelected = 128;

    private PlayerCityDataManager _playerCity = null!;
    private ItemDataManager _items = null!;
    private ItemDBModelGen _itemTable = null!;
    private CityBuildingDataManager _buildings = null!;
    private TechnologyDataManager _technologies = null!;
    private CardDataManager _cards = null!;
    private EntityQuery _tileMaps;

    /// <summary>The time of the last tick in seconds since 1970.</summary>
    private long _lastSeen;

    /// <summary>The system of the running city, or null.</summary>
    public static CityMainSystem? Instance => IRunningCity.Current as CityMainSystem;

    /// <summary>The speed factor of the boost.</summary>
    public int AddSpeed { get; } = PlayerCityDataManager.BoostSpeed;

    /// <summary>The boost time of a full gauge.</summary>
    public int BatteryLimit { get; private set; }

    /// <summary>Whether the saved city still has to be restored.</summary>
    public bool IsInit { get; private set; } = true;

    /// <summary>The settings of the city; null on a map that only shows it.</summary>
    public MainCityConfigs? MainCityConfigs { get; private set; }

    /// <summary>The parent of all buildings, workers and heroes; empty until it exists.</summary>
    public Entity MainPlayer { get; private set; }

    public CityDataSelectSystem CityDataSelectSystem { get; private set; } = null!;

    public EntitySystemBusinessHelper EntitySystem => World.EntitySystem;

    /// <summary>The map of tiles; null until the city is restored.</summary>
    public NativeTiledMap Map { get; private set; }

    public CityResourcesStorage CityResources;

    public UnmanagedBuffer<RobotSelect> Robots;

    public UnmanagedBuffer<DestroyedBuildSelect> DestroyedBuilds;

    /// <summary>Whether the ruins have changed. The screen resets it after showing them.</summary>
    public bool DestoryBuildDirty { get; set; }

    /// <summary>Whether the boost is on.</summary>
    public bool IsStartBoost { get; private set; }

    /// <summary>Whether the screen still has to play the opening of the city.</summary>
    public bool FirstOpenUI { get; set; } = true;

    private UIKey? Screen => MainCityConfigs == null ? null : UIKey.GetKey(MainCityConfigs.data.MainUI);

    public int DestroyedBuildsCount => GetDestroyedBuilds();

    public int GetDestroyedBuilds()
    {
        var count = 0;
        foreach (var ruin in DestroyedBuilds.AsSpan())
            count += ruin.Enable ? 1 : 0;
        return count;
    }

    /// <summary>Switches the boost on or off. Without boost time it stays off.</summary>
    public Outcome SwitchBoost()
    {
        if (!IsStartBoost && _items.GetItemNum(ItemIds.BoostTime) < 1)
        {
            UIEventSystemExtend.Broadcast(SwitchBoostEvent, false);
            return Outcome.Refuse(TipIds.NoBoost);
        }
        IsStartBoost = !IsStartBoost;
        World.PlaySpeed = IsStartBoost ? AddSpeed : 1;
        CityDataSelectSystem.SetDirty(0);
        UIEventSystemExtend.Broadcast(SwitchBoostEvent, IsStartBoost);
        return Outcome.Done();
    }

    /// <summary>
    /// Converts batteries to boost time. The result is 1, or 0 if there are too few batteries, or -1 if the limit would be exceeded.
    /// </summary>
    public int ExchangeBatteryToTime(int count)
    {
        if (count < 1 || _items.GetItemNum(ItemIds.Battery) < count)
            return 0;
        if (!_items.AddItem(ItemIds.BoostTime, count * Tick.Rate * AddSpeed * BatteryTime, alwaysAdd: false))
            return -1;
        _items.RemoveItem(ItemIds.Battery, count);
        return 1;
    }

    bool IRunningCity.TrySave() => CityDataSelectSystem.TrySave();

    bool IRunningCity.TryStore(List<ItemInfo> items)
    {
        if (MainPlayer == Entity.Null)
            return false;
        items.ForEach(item => CityResources.SpawnPlayerResources(item.Key, item.Num, out _, ignoreMax: true));
        return true;
    }

    protected override void OnCreate()
    {
        BatteryLimit = Tick.Rate * AddSpeed * FullBoost;
        _tileMaps = this.NotDispose(RO<TiledMap>());
        _bodies = this.ActiveQuery(RO<EntityClassify>(), RO<MiniPhysicsBody>());
        _buildQuery = this.ActiveQuery(RO<ConstructionTimer>(), RO<ConstructionState>());
        MainCityConfigs = World.FindComponent<MainCityConfigs>(true);
        CityDataSelectSystem = World.GetEcsSystem<CityDataSelectSystem>()!;
        _items = World.Require<ItemDataManager>();
        _itemTable = World.Require<ItemDBModelGen>();
        _buildings = World.Require<CityBuildingDataManager>();
        _technologies = World.Require<TechnologyDataManager>();
        _playerCity = World.Require<PlayerCityDataManager>();
        _cards = World.Require<CardDataManager>();
        Robots = new(MostSelected, AllocatorKind.Persistent);
        DestroyedBuilds = new(MostSelected, AllocatorKind.Persistent);
        _playerCity.InitTimer(Tick.Rate);
        _lastSeen = TimerTool.GetNowTimeStamp();
        IRunningCity.Current = this;
    }

    protected override void OnDestroy()
    {
        CityResources.Destroy();
        Robots.Dispose();
        DestroyedBuilds.Dispose();
        if (Instance == this)
            IRunningCity.Current = null;
    }

    protected override void OnUpdate()
    {
        if (MainPlayer == Entity.Null)
            FindPlayer();
        else if (Map.IsNull)
            Restore();
        else
            GoOn();
        if (IsStartBoost && !_items.RemoveItem(ItemIds.BoostTime, 1))
            SwitchBoost();
    }

    private void FindPlayer()
    {
        MainPlayer = World.GetSingleton<MainPlayerComponent>().Value;
        if (MainPlayer == Entity.Null)
            return;
        var stored = _itemTable.Values.FindAll(
            item => (ItemType)item.ItemType is ItemType.TemporaryStorageWarehouse or ItemType.WarehouseStorage);
        CityResources.Init(Nodes, Accessor, MainPlayer, _items.Controller, stored.Count);
        foreach (var item in stored)
            CityResources.InitResourcesBuffer(item.Id, 0, 0);
        if (Screen != null)
            NeededScreen.Open(World, Screen, this);
    }

    private void GoOn()
    {
        if (IsInit)
            ResumeSearches();
        IsInit = false;
        LetWorkersStroll();
        var now = TimerTool.GetNowTimeStamp();
        if (now - _lastSeen <= LongestPause)
            _lastSeen = now;
        else if (CityDataSelectSystem.TryClose(_lastSeen))
            BeginAnew();
    }

    /// <summary>Sends free workers for a walk. Those with a workplace find their way there by themselves.</summary>
    private void LetWorkersStroll()
    {
        foreach (var robot in Robots.AsSpan())
        {
            if (robot.Type == RobotType.Robot && Nodes.TryGet(robot.Entity, out var worker, EntityRequireLevel.NotDispose))
                Accessor.Get<AiStateComponent>(worker)->State = IsFree(worker) ? AiStateType.Patrol : AiStateType.Idle;
        }
    }

    /// <summary>Restarts the city after the machine was suspended. The city thereby gets the time that has passed.</summary>
    private void BeginAnew()
    {
        World.Pause(this);
        // The new city opens its own screen.
        if (Screen != null && UIHelper.GetWindow(World.Context!, false) is { } window)
        {
            window.ToRoot();
            window.Pop();
        }
        World.Require<SnapshotManager>().Push(World.Require<LevelDataManger>().GenerateCitySnapshot());
        if (UIKey.GetKey("CombatLoading") is { } loading)
            UIHelper.Show(World.Context!, loading);
        World.Require<CombatLauncher>().LaunchTop();
    }
}
