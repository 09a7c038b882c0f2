using Engine.Entities;
using Engine.Memory;
using Framework.App;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Screens;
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
/// <param name="Type">Which of the two.</param>
/// <param name="Entity">The entity itself.</param>
/// <param name="Enable">Whether it is still there.</param>
public record struct RobotSelect(int Key, RobotType Type, Entity Entity, bool Enable);

/// <summary>A ruin.</summary>
/// <param name="Entity">The entity itself.</param>
/// <param name="Enable">Whether it is still to be repaired.</param>
public record struct DestroyedBuildSelect(Entity Entity, bool Enable);

/// <summary>
/// Leads the city: opens its screen, brings back what was saved, and does what screens ask for on buildings, workers and heroes. There is
/// one as long as a city runs.
/// </summary>
public unsafe partial class CityMainSystem : CombatSystem<CityMainSystemWrapper>
{
    /// <summary>Tells screens that the boost has been switched, and whether it is on.</summary>
    public static readonly string SwitchBoostEvent = "CityMainSystem_SwitchBoost";

    /// <summary>Seconds for which a full gauge of the boost lasts, and a battery.</summary>
    private const int FullBoost = 1800, BatteryTime = 60;

    /// <summary>Seconds between two ticks, above which the program hasn't run.</summary>
    private const int LongestPause = 30;

    /// <summary>Workers, heroes and ruins that there may be at once.</summary>
    private const int MostSelected = 128;

    private PlayerCityDataManager _playerCity = null!;
    private ItemDataManager _items = null!;
    private ItemDBModelGen _itemTable = null!;
    private CityBuildingDataManager _buildings = null!;
    private CardDataManager _cards = null!;
    private CommonTipManger? _tips;
    private EntityQuery _tileMaps;

    /// <summary>The moment of the last tick, in seconds since 1970.</summary>
    private long _lastSeen;

    /// <summary>Null while no city runs.</summary>
    public static CityMainSystem? Instance { get; private set; }

    /// <summary>How much faster the world is with the boost.</summary>
    public int AddSpeed { get; } = PlayerCityDataManager.BoostSpeed;

    /// <summary>The boost time with which the gauge is full.</summary>
    public int BatteryLimit { get; private set; }

    /// <summary>Whether what was saved is only about to come.</summary>
    public bool IsInit { get; private set; } = true;

    /// <summary>Null on a map that only shows the city.</summary>
    public MainCityConfigs? MainCityConfigs { get; private set; }

    /// <summary>The parent of all buildings, workers and heroes; null until it is there.</summary>
    public Entity MainPlayer { get; private set; }

    public CityDataSelectSystem CityDataSelectSystem { get; private set; } = null!;

    public EntitySystemBusinessHelper EntitySystem => World.EntitySystem;

    /// <summary>Null until what was saved comes back.</summary>
    public NativeTiledMap Map { get; private set; }

    public CityResourcesStorage CityResources;

    public UnmanagedBuffer<RobotSelect> Robots;

    public UnmanagedBuffer<DestroyedBuildSelect> DestroyedBuilds;

    /// <summary>Other ruins than before; the screen takes that back when it has shown them.</summary>
    public bool DestoryBuildDirty { get; set; }

    /// <summary>Whether everything runs faster.</summary>
    public bool IsStartBoost { get; private set; }

    /// <summary>Whether the screen still has to open the city.</summary>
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

    /// <summary>Without any boost time it stays off.</summary>
    public void SwitchBoost()
    {
        if (!IsStartBoost && _items.GetItemNum(ItemIds.BoostTime) < 1)
        {
            UIEventSystemExtend.Broadcast(SwitchBoostEvent, false);
            return;
        }
        IsStartBoost = !IsStartBoost;
        World.PlaySpeed = IsStartBoost ? AddSpeed : 1;
        CityDataSelectSystem.SetDirty(0);
        UIEventSystemExtend.Broadcast(SwitchBoostEvent, IsStartBoost);
    }

    /// <summary>Turns batteries into boost time. 0 without any, -1 where that would be too much.</summary>
    public int ExchangeBatteryToTime(int count)
    {
        if (count < 1 || _items.GetItemNum(ItemIds.Battery) < count)
            return 0;
        if (!_items.AddItem(ItemIds.BoostTime, count * Tick.Rate * AddSpeed * BatteryTime, alwaysAdd: false))
            return -1;
        _items.RemoveItem(ItemIds.Battery, count);
        return 1;
    }

    protected override void OnCreate()
    {
        BatteryLimit = Tick.Rate * AddSpeed * FullBoost;
        _tileMaps = this.NotDispose(RO<TiledMap>());
        MainCityConfigs = World.FindComponent<MainCityConfigs>(true);
        CityDataSelectSystem = World.GetEcsSystem<CityDataSelectSystem>()!;
        _items = World.FindComponent<ItemDataManager>(true)!;
        _itemTable = World.FindComponent<ItemDBModelGen>(true)!;
        _buildings = World.FindComponent<CityBuildingDataManager>(true)!;
        _tips = World.FindComponent<CommonTipManger>(true);
        _playerCity = World.FindComponent<PlayerCityDataManager>(true)!;
        _cards = World.FindComponent<CardDataManager>(true)!;
        Robots = new(MostSelected, AllocatorKind.Persistent);
        DestroyedBuilds = new(MostSelected, AllocatorKind.Persistent);
        _playerCity.InitTimer(Tick.Rate);
        _lastSeen = TimerTool.GetNowTimeStamp();
        Instance = this;
    }

    protected override void OnDestroy()
    {
        CityResources.Destroy();
        Robots.Dispose();
        DestroyedBuilds.Dispose();
        if (Instance == this)
            Instance = null;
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
        var stored = _itemTable.Values.FindAll(item => (ItemType)item.ItemType is ItemType.TemporaryStorageWarehouse or ItemType.WarehouseStorage);
        CityResources.Init(Nodes, Accessor, MainPlayer, _items.Controller, stored.Count);
        foreach (var item in stored)
            CityResources.InitResourcesBuffer(item.Id, 0, 0);
        if (Screen != null)
            UIHelper.Show(World.Context!, Screen, this);
    }

    private void GoOn()
    {
        if (IsInit)
            ResumeSearches();
        IsInit = false;
        var now = TimerTool.GetNowTimeStamp();
        if (now - _lastSeen <= LongestPause)
            _lastSeen = now;
        else if (CityDataSelectSystem.TryClose(_lastSeen))
            BeginAnew();
    }

    /// <summary>The program has slept with the machine: the city begins as after a new start, and so gets its time.</summary>
    private void BeginAnew()
    {
        World.Pause();
        // The new city opens its own screen.
        if (Screen != null && UIHelper.GetWindow(World.Context!, false) is { } window)
        {
            window.ToRoot();
            window.Pop();
        }
        World.FindComponent<SnapshotManager>(true)!.Push(World.FindComponent<LevelDataManger>(true)!.GenerateCitySnapshot());
        if (UIKey.GetKey("CombatLoading") is { } loading)
            UIHelper.Show(World.Context!, loading);
        World.FindComponent<CombatLauncher>(true)!.LaunchTop();
    }
}
