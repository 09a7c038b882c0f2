using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Assets;
using Framework.Map;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>A workplace whose worker is to be restored with it.</summary>
/// <param name="BuildInstanceId">The instance id of the workplace.</param>
/// <param name="RobotInstanceId">The instance id that the worker gets.</param>
/// <param name="Place">The tiles of the workplace.</param>
public record struct NeedWorkerData(int BuildInstanceId, int RobotInstanceId, TiledRect Place);

// This part restores the saved city and advances it by the time since then, or creates a new one from the settings of the map.
public unsafe partial class CityMainSystem
{
    /// <summary>The key of the entities with which a new city starts.</summary>
    private const string NewCity = "new";

    /// <summary>The kind of all workers.</summary>
    public const int Worker = 1000;

    /// <summary>The tiles on which workers and heroes can appear.</summary>
    private readonly List<TiledRect> tiledRect = [];

    /// <summary>The indexes of the tiles that are taken by buildings, or were already drawn.</summary>
    private readonly List<int> already = [];

    /// <summary>The tiles of the restored buildings, until these exist.</summary>
    private readonly List<TiledRect> _places = [];

    /// <summary>The searches to be resumed when their piles exist, by the instance ids of the piles.</summary>
    private readonly Dictionary<int, PlayerCityData> _searches = [];

    private readonly List<NeedWorkerData> _busy = [];

    /// <summary>Requests a worker or a hero at a random place in the city.</summary>
    /// <param name="writer">The writer for the request.</param>
    /// <param name="hero">The id of the worker's or hero's config.</param>
    /// <param name="clear">Whether to free all places first.</param>
    public void SpawnHero(EntitySnapWriter writer, int hero, bool clear)
    {
        if (clear)
            FreePlaces();
        var instance = EntitySystem.Spawner.TaskIdentityGetter.Get();
        writer.Spawn(hero, instance, MainPlayer, default);
        writer.Write(new Translation { Value = DrawPlace(instance) });
        EntitySystem.Spawner.AddSnap(writer.Snap, EntitySnapType.Create);
    }

    private void Restore()
    {
        FindMap();
        using var writer = new EntitySnapWriter(EntitySnapWriter.IdealSize, AllocatorKind.Temporary, EntitySystem.Spawner.Serializer);
        foreach (var card in World.EntityManager.GetBuffer<BuildElement>(World.Singleton).AsSpan())
            Spawn(writer, card.Id, new EntityClassify(EntityCamp.CampA));
        foreach (var seed in World.EntityManager.GetBuffer<InitElement>(World.Singleton).AsSpan())
            Spawn(writer, seed.Id);
        // The city may have advanced while the scene was loading.
        _playerCity.GetData();
        if (_playerCity.PlayerAllData is { } all)
            Restore(writer, all);
        else if (World.FindComponent<MapStaticEntities>(true) is { } standing && standing.Find(NewCity) is { } batch)
            standing.Spawn(batch, parent: MainPlayer);
        FreePlaces();
        foreach (var card in GuideMarks.KnowsCity(World) ? _cards.GetSelectedFormationIds() : [])
        {
            if (_cards.GetHomeHeroId(card) is var hero && Exists(hero))
                SpawnHero(writer, hero, clear: false);
        }
        _places.Clear();
        IsInit = true;
        _playerCity.Clear();
    }

    private void FindMap()
    {
        foreach (var map in new FoundEntities(_tileMaps))
            Map = World.EntityManager.Get<TiledMap>(map).Map;
        if (Map.IsNull)
            throw new InvalidOperationException("Map Is Null");
        tiledRect.Clear();
        for (var y = 0; y < Map.Cells.y; y++)
        {
            for (var x = 0; x < Map.Cells.x; x++)
            {
                if (((int)Map[x, y]->Layer & (int)TileLayer.Field) != 0)
                    tiledRect.Add(new(Map.Entity, Map[x, y]->Direction, new int2(x, y), new int2(1, 1)));
            }
        }
    }

    private void Spawn(EntitySnapWriter writer, int kind, EntityClassify? classify = null)
    {
        writer.Spawn(kind, EntitySystem.Spawner.TaskIdentityGetter.Get(), MainPlayer, default);
        if (classify is { } value)
            writer.Write(value);
        EntitySystem.Spawner.AddSnap(writer.Snap, EntitySnapType.Create);
    }

    private void Restore(EntitySnapWriter writer, PlayerAll all)
    {
        _playerCity.Advance(all, Tick.Rate);
        FillWarehouses(all.Builds);
        if (all.IsStartBoost && !IsStartBoost)
            SwitchBoost();
        var houses = 0;
        _searches.Clear();
        _busy.Clear();
        foreach (var building in all.Builds)
        {
            // What was found in a pile that is gone is already paid.
            if (building.SearchState == CityWorkState.Disposed)
                continue;
            // Each finished house has one worker.
            houses += building is { TypeId: (int)BuildTypeId.WorkerHouse, State: ConstructionStateType.Normal } ? 1 : 0;
            Restore(writer, building);
        }
        FreePlaces();
        foreach (var (workplace, worker, place) in _busy)
        {
            writer.Spawn(Worker, worker, MainPlayer, default);
            Link(writer, workplace);
            writer.Write(new Translation { Value = FindRoomBeside(place) });
            EntitySystem.Spawner.AddSnap(writer.Snap, EntitySnapType.Create);
        }
        // Without any worker, a city whose houses are lost could never be built again.
        for (var busy = _busy.Count; busy < Math.Max(houses, 1); busy++)
            SpawnHero(writer, Worker, clear: false);
    }

    /// <summary>Adjusts the saved warehouses, one after the other, to what the player has by now.</summary>
    private void FillWarehouses(List<PlayerCityData> builds)
    {
        var beside = new Dictionary<int, int>();
        foreach (var building in builds.FindAll(IsWarehouse))
        {
            var item = building.WarehouseType;
            beside[item] = beside.GetValueOrDefault(item, _items.GetItemNum(item)) - building.WarehouseCount;
        }
        for (var i = 0; i < builds.Count; i++)
        {
            if (!IsWarehouse(builds[i]))
                continue;
            var (item, before) = (builds[i].WarehouseType, builds[i].WarehouseCount);
            var count = Math.Clamp(before + beside[item], 0, _buildings.GetCapacityData(builds[i].EntityId).Num);
            beside[item] -= count - before;
            builds[i] = builds[i] with { WarehouseCount = count };
        }

        static bool IsWarehouse(PlayerCityData building) =>
            building.BuildingType.HasFlag(CityBuildingTypeFilter.Storage) && building.WarehouseType > 0;
    }

    /// <summary>Requests a building, and notes its worker if it needs one.</summary>
    private void Restore(EntitySnapWriter writer, in PlayerCityData building)
    {
        var ids = EntitySystem.Spawner.TaskIdentityGetter;
        var instance = ids.Get();
        var worker = 0;
        if (building is { State: ConstructionStateType.UnderConstruction, UpgradeFrame: > 0 }
            or { SearchState: CityWorkState.PreWork or CityWorkState.Working })
            worker = ids.Get();
        writer.Spawn(building.EntityId, instance, MainPlayer, default);
        var place = FindPlace(building);
        writer.WriteRaw(TileOccupier.Raw(place, true));
        writer.Write(new Rotation { Value = building.Rotation });
        if (building.State == ConstructionStateType.UnderConstruction)
            writer.Write(new ConstructionTimer { Timer = building.UpgradeFrame });
        if (worker != 0)
        {
            Link(writer, worker);
            _busy.Add(new(instance, worker, place));
        }
        // A building that was about to be replaced is replaced now.
        var state = building.State == ConstructionStateType.Disposed ? ConstructionStateType.CompletionOfConstruction : building.State;
        writer.Write(new ConstructionState { StateType = state, WorkType = building.WorkType });
        if (building.BuildingType.HasFlag(CityBuildingTypeFilter.Production))
        {
            writer.Write(new WarehouseEntity { CurrentStorage = building.WarehouseCount });
            writer.Write(building.Timer);
        }
        else if (building.BuildingType.HasFlag(CityBuildingTypeFilter.Storage))
            writer.Write(new WarehouseEntity { CurrentStorage = building.WarehouseCount });
        else if (building.TechnologyTreeEntity != TechnologyTreeEntity.Null)
        {
            writer.Write(FitStudy(building));
            writer.Write(building.TechnologyTreeEntity);
        }
        else if (building.SearchState != CityWorkState.Normal)
            _searches.Add(instance, building);
        EntitySystem.Spawner.AddSnap(writer.Snap, EntitySnapType.Create);
    }

    /// <summary>The timer of a study, which may have another length since it began.</summary>
    private CityTimer FitStudy(in PlayerCityData building) =>
        building.TechnologyTreeEntity is { State: CityWorkState.Working, Id: var id }
            && _technologies.GetTechnologyTreeEntityGen(id) is { StudyTime: var seconds }
            ? building.Timer with { End = Tick.Convert2Frame(seconds) }
            : building.Timer;

    /// <summary>
    /// The place of a worker before a building, on the side of the camera. If another building stands there, it is the nearest open ground.
    /// </summary>
    private float3 FindRoomBeside(TiledRect place)
    {
        var ground = Map.BoundRect(place);
        var front = ground.Center - new float3(0, 0, ground.HalfSize.Z + Map.TiledSize.Y * 0.25f);
        if (!IsTaken(new(Map.Entity, TileDirection.Up, Map.Local2Index(Map.ToLocal(front)), new int2(1, 1))))
            return front;
        var nearest = front;
        var least = float.PositiveInfinity;
        for (var i = 0; i < tiledRect.Count; i++)
        {
            var open = Map.BoundRect(tiledRect[i]).Center;
            var distance = float3.Distance(open, front);
            if (distance >= least || already.Contains(i))
                continue;
            least = distance;
            nearest = open;
        }
        return nearest;
    }

    /// <summary>The saved tiles of the building, or the first free ones if those are taken.</summary>
    private TiledRect FindPlace(in PlayerCityData building)
    {
        var (max, min) = building.TileRectRestoreData;
        var place = new TiledRect(min, max, Map.Entity, TileDirection.Up);
        if (!IsFree(place, isNew: false))
        {
            var size = ConfigsManager.Instance.Read<EntityData>(building.EntityId)!.Read<StandOnTilesWrapper>()?.Size ?? new int2(1, 1);
            for (var i = 0; i < Map.Count && !IsFree(place, isNew: true); i++)
                place = new(Map.Entity, TileDirection.Up, new int2(i % Map.Cells.x, i / Map.Cells.x), size);
        }
        _places.Add(place);
        return place;
    }

    /// <param name="place">The tiles to check.</param>
    /// <param name="isNew">Whether the tiles must be open ground.</param>
    private bool IsFree(TiledRect place, bool isNew)
    {
        if (!Map.Validate(place) || IsTaken(place))
            return false;
        for (int y = place.Min.y; isNew && y <= place.Max.y; y++)
        {
            foreach (var tile in Map.GetRow(place, y))
            {
                if (tile.Layer != TileLayer.Field)
                    return false;
            }
        }
        return true;
    }

    /// <summary>Whether a restored building covers one of the tiles.</summary>
    private bool IsTaken(TiledRect place)
    {
        foreach (var other in _places)
        {
            if (place.Min.x <= other.Max.x && place.Max.x >= other.Min.x && place.Min.y <= other.Max.y && place.Max.y >= other.Min.y)
                return true;
        }
        return false;
    }

    /// <summary>Resumes the searches after their piles and workers were spawned.</summary>
    private void ResumeSearches()
    {
        foreach (var (instance, saved) in _searches)
        {
            if (!Nodes.IdEntities.TryGetValue(instance, out var entity)
                || !Nodes.TryGet(entity, out var heap, EntityRequireLevel.NotDispose))
                continue;
            var pile = Accessor.Get<DebrisPilesEntity>(heap, safety: true);
            var timer = Accessor.Get<CityTimer>(heap, safety: true);
            if (pile == null || timer == null)
                continue;
            pile->State = saved.SearchState;
            *timer = saved.Timer;
        }
        _searches.Clear();
    }

    private static void Link(EntitySnapWriter writer, int instance) =>
        writer.AppendRaw(writer.GetSerializerIndex<OccupyWorkEntity>(), sizeof(int), &instance, 0);

    internal static bool Exists(int kind) => ConfigsManager.Instance.Read<EntityData>(kind) != null;

    /// <summary>Lets workers and heroes appear on all tiles again but those of buildings.</summary>
    private void FreePlaces()
    {
        already.Clear();
        for (var i = 0; i < tiledRect.Count; i++)
        {
            if (IsTaken(tiledRect[i]) || !Map[tiledRect[i].Min]->IsFree(Time.Frame))
                already.Add(i);
        }
    }

    /// <summary>The centre of a random free tile, or that of the map if all are taken.</summary>
    private float3 DrawPlace(int instance)
    {
        if (tiledRect.Count <= already.Count)
            return default;
        var random = DeterministicRandom.Create(Time.Frame, instance, SystemId);
        // A generator with the state 0 would only give zeros.
        random.State = Math.Max(random.State, 1);
        int index;
        do
            index = random.Next(0, tiledRect.Count);
        while (already.Contains(index));
        already.Add(index);
        return Map.BoundRect(tiledRect[index]).Center;
    }
}
