using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Game.Modes;

public class CityBuildSystemWrapper : CombatSystemWrapper<CityBuildSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type is CombatRuntimeType.Normal or CombatRuntimeType.Presentation;
}

/// <summary>Something that the city's screen shows over a building.</summary>
/// <param name="Index">The building's place among the entities.</param>
/// <param name="Data">What it shows.</param>
public record struct MountData<T>(int Index, T Data) where T : unmanaged;

/// <summary>How far the work on a building is.</summary>
/// <param name="Time">Frames that are left.</param>
/// <param name="End">Frames of the whole work.</param>
/// <param name="Entity">The building.</param>
/// <param name="IsRight">Whether it is turned.</param>
/// <param name="WorkType">What is done.</param>
public record struct ConstructionUIData(int Time, int End, Entity Entity, bool IsRight, ConstructionWorkType WorkType);

/// <summary>How far a production is, from 0 to 1, and of what.</summary>
public record struct ProductionTimeUIData(float Scale, int ResourceType);

/// <summary>Something waits to be collected.</summary>
public unsafe struct SecondProductionUIData
{
    /// <summary>The item.</summary>
    public int ItemKey;

    /// <summary>Whether the building has no room for more.</summary>
    public bool IsFull;

    public EntityNode* Entity;
}

public enum TimerUIDataType { TechnologyEntity, DebrisPilesEntity }

/// <summary>How far a study or a search is.</summary>
public unsafe struct TimerUIData
{
    /// <summary>Whether the building is turned.</summary>
    public bool IsRight;

    /// <summary>From 0 to 1.</summary>
    public float Scale;

    /// <summary>Frames that are left.</summary>
    public int Frame;

    public EntityNode* Entity;

    /// <summary>The technology, or -1.</summary>
    public int AssetId;

    public TimerUIDataType Type;
}

/// <summary>A warehouse is full.</summary>
public struct WarehouseTipUIData;

/// <summary>Lets work, productions, searches and studies go on, and says what is shown over the buildings.</summary>
public unsafe class CityBuildSystem : CombatSystem
{
    private const int MostShown = 512;

    private readonly bool[] _hasProduced = GC.AllocateArray<bool>(1, pinned: true);
    private CityMainSystem _city = null!;
    private EntityQuery _constructionCheckingQuery, _productionCheckingQuery, _bubbleCheckingQuery;

    public UnmanagedBuffer<MountData<ConstructionUIData>> ConstructionUIDatas;
    public UnmanagedBuffer<MountData<ProductionTimeUIData>> ProductionTimeUIDatas;
    public UnmanagedBuffer<MountData<SecondProductionUIData>> SecondProductionUIDatas;
    public UnmanagedBuffer<MountData<TimerUIData>> TimerUIDatas;
    public UnmanagedBuffer<MountData<WarehouseTipUIData>> WarehouseTipUIDatas;

    protected override void OnCreate()
    {
        _city = World.GetEcsSystem<CityMainSystem>()!;
        _constructionCheckingQuery = this.ActiveQuery(RW<ConstructionState>(), RW<ConstructionTimer>(), RW<ActorStatusComponent>());
        _productionCheckingQuery = this.ActiveQuery(RW<CityTimer>(), RO<ConstructionState>(), RW<ActorStatusComponent>());
        _bubbleCheckingQuery = this.ActiveQuery(RO<CityBubbleEffect>(), RO<ConstructionState>());
        ConstructionUIDatas = new(MostShown, AllocatorKind.Persistent);
        ProductionTimeUIDatas = new(MostShown, AllocatorKind.Persistent);
        SecondProductionUIDatas = new(MostShown, AllocatorKind.Persistent);
        TimerUIDatas = new(MostShown, AllocatorKind.Persistent);
        WarehouseTipUIDatas = new(MostShown, AllocatorKind.Persistent);
    }

    protected override void OnDestroy()
    {
        ConstructionUIDatas.Dispose();
        ProductionTimeUIDatas.Dispose();
        SecondProductionUIDatas.Dispose();
        TimerUIDatas.Dispose();
        WarehouseTipUIDatas.Dispose();
    }

    protected override void OnUpdate()
    {
        if (_city.MainPlayer == Entity.Null)
            return;
        ConstructionUIDatas.Clear();
        ProductionTimeUIDatas.Clear();
        SecondProductionUIDatas.Clear();
        TimerUIDatas.Clear();
        WarehouseTipUIDatas.Clear();
        _hasProduced[0] = false;
        var world = World.Values;
        fixed (bool* hasProduced = _hasProduced)
        {
            // They change the player's stock and the workers: one building after the other.
            State.Dispatch(new ConstructionCheckingJob { World = world, Shown = ConstructionUIDatas }, _constructionCheckingQuery, false);
            State.Dispatch(new CityTimerCheckingJob { World = world, Stock = _city.CityResources, HasProduced = hasProduced },
                _productionCheckingQuery, false);
            State.Dispatch(new BubbleEffectCheckingJob
            {
                World = world,
                Stocks = SecondProductionUIDatas,
                Productions = ProductionTimeUIDatas,
                Timers = TimerUIDatas,
                FullWarehouses = WarehouseTipUIDatas,
            }, _bubbleCheckingQuery, false).Complete();
        }
        if (_hasProduced[0])
            _city.CityDataSelectSystem.SetDirty(0);
    }
}
