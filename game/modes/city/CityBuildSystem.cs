using Engine.Entities;
using Engine.Memory;
using Framework.World;

namespace Game.Modes;

public class CityBuildSystemWrapper : CombatSystemWrapper<CityBuildSystem>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type is CombatRuntimeType.Normal or CombatRuntimeType.Presentation;
}

/// <summary>An element that the city's screen shows over a building.</summary>
/// <param name="Index">The index of the building's entity.</param>
/// <param name="Data">The content of the element.</param>
public record struct MountData<T>(int Index, T Data) where T : unmanaged;

/// <summary>The progress of construction work.</summary>
/// <param name="Time">The remaining frames.</param>
/// <param name="End">The frames of the whole work.</param>
/// <param name="Entity">The building.</param>
/// <param name="IsRight">Whether the building is turned.</param>
/// <param name="WorkType">The type of the work.</param>
public record struct ConstructionUIData(int Time, int End, Entity Entity, bool IsRight, ConstructionWorkType WorkType);

/// <summary>The progress of a production from 0 to 1, and its item.</summary>
public record struct ProductionTimeUIData(float Scale, int ResourceType);

/// <summary>Products that wait to be collected.</summary>
public unsafe struct SecondProductionUIData
{
    /// <summary>The item's id.</summary>
    public int ItemKey;

    /// <summary>Whether the building's store is full.</summary>
    public bool IsFull;

    public EntityNode* Entity;
}

public enum TimerUIDataType { TechnologyEntity, DebrisPilesEntity }

/// <summary>The progress of a study or a search.</summary>
public unsafe struct TimerUIData
{
    /// <summary>Whether the building is turned.</summary>
    public bool IsRight;

    /// <summary>The progress from 0 to 1.</summary>
    public float Scale;

    /// <summary>The remaining frames.</summary>
    public int Frame;

    public EntityNode* Entity;

    /// <summary>The id of the technology, or -1.</summary>
    public int AssetId;

    public TimerUIDataType Type;
}

/// <summary>Marks a full warehouse.</summary>
public struct WarehouseTipUIData;

/// <summary>Advances construction, production, searches and studies, and collects what is shown over the buildings.</summary>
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
            // One worker does it all, because these jobs change the player's items and the city's workers.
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
