using Engine.Entities;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>A construction or search that a worker is busy with.</summary>
public class CityWorkerStateItemData
{
    public string Name = "";
    public Entity Workplace;

    /// <summary>The remaining frames.</summary>
    public int Timer;

    /// <summary>The frames of the whole work.</summary>
    public int End;

    /// <summary>Whether the worker has arrived and the time is running.</summary>
    public bool IsStarted;
}

/// <summary>Knows the workers of a running city, and what they are busy with.</summary>
internal sealed unsafe class WorkList(CityMainSystem city, CityBuildingDataManager buildings)
{
    private readonly EntityQuery _debrisQuery = city.EntitySystem.ActiveQueryRO<DebrisPilesEntity, CityTimer>();
    private readonly List<CityWorkerStateItemData> _cityWorkerStates = new(4);

    /// <summary>Counts the idle workers, and all.</summary>
    public (int Free, int All) CountWorkers()
    {
        var (free, all) = (0, 0);
        foreach (var robot in city.Robots.AsSpan())
        {
            if (robot is not { Enable: true, Type: RobotType.Robot }
                || !city.Nodes.TryGet(robot.Entity, out var node, EntityRequireLevel.NotDispose))
                continue;
            all++;
            free += city.Accessor.Get<RobotEntity>(node)->WorkState == CityWorkState.Normal ? 1 : 0;
        }
        return (free, all);
    }

    /// <summary>Lists all works anew, constructions first.</summary>
    public List<CityWorkerStateItemData> Find()
    {
        _cityWorkerStates.Clear();
        foreach (var building in city.Buildings)
        {
            if (IsUnderConstruction(city.Nodes[building]))
                Add(building);
        }
        foreach (var heap in new FoundEntities(_debrisQuery))
            Add(heap);
        return _cityWorkerStates;
    }

    /// <summary>Reads how far a work is. False if it has ended.</summary>
    public bool Read(CityWorkerStateItemData work)
    {
        if (!city.Nodes.TryGet(work.Workplace, out var place, EntityRequireLevel.NotDispose))
            return false;
        if (IsUnderConstruction(place))
        {
            var construction = city.Accessor.Get<ConstructionTimer>(place);
            work.Timer = construction->Timer;
            work.End = construction->End;
            work.IsStarted = construction->Start;
            return true;
        }
        var heap = city.Accessor.Get<DebrisPilesEntity>(place, safety: true);
        if (heap == null || heap->State is not (CityWorkState.Working or CityWorkState.PreWork))
            return false;
        var search = city.Accessor.Get<CityTimer>(place);
        work.Timer = search->End - search->Birth;
        work.End = search->End;
        work.IsStarted = search->Started && !search->IsPause;
        return true;
    }

    private void Add(Entity workplace)
    {
        var name = buildings.GetLevelData(city.Nodes[workplace]->Id)?.Name ?? "";
        var work = new CityWorkerStateItemData { Name = name, Workplace = workplace };
        if (Read(work))
            _cityWorkerStates.Add(work);
    }

    private bool IsUnderConstruction(EntityNode* place) => city.GetState(place) == ConstructionStateType.UnderConstruction;
}
