/*
 * Three batch jobs turn chunks of entities into flat records. For each chunk, Execute takes the
 * entity handles, resolves them through Nodes and appends one record per entity to Found, which is
 * the only output. The buffer must exist before a job runs, and no job empties it, so new records
 * follow whatever it already holds.
 */
using Engine.Entities;
using Engine.Memory;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Collects the workers and heroes.</summary>
public unsafe struct RobotEntityJob : IBatchJob
{
    public EntityNodeStorage Nodes;
    public ComponentHandle<RobotEntity> Robots;
    public UnmanagedBuffer<RobotSelect> Found;

    public readonly void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var robots = batch.Get(Robots);
        // Both spans come from the same chunk, so index i means the same entity in each.
        for (var i = 0; i < entities.Length; i++)
            Found.Add(new RobotSelect(Nodes[entities[i]]->Instance, robots[i].Type, entities[i], true));
    }
}

/// <summary>Collects the buildings.</summary>
public unsafe struct BuildSelectEntityJob : IBatchJob
{
    public EntityNodeStorage Nodes;
    public UnmanagedBuffer<BuildDataSelect> Found;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
            Found.Add(new BuildDataSelect(Nodes[entity]));
    }
}

/// <summary>Collects the data of each building for a save.</summary>
public unsafe struct PlayerBuildUpdateJob : IBatchJob
{
    public EntityNodeStorage Nodes;
    public EntityAccessor Accessor;
    public UnmanagedBuffer<PlayerCityData> Found;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (var entity in batch.Get(default(EntityHandle)))
            Found.Add(Read(Nodes[entity]));
    }

    /// <summary>
    /// TileOccupier, ConstructionState, CityBuildingSettings and ConstructionTimer are dereferenced
    /// unchecked, so each building must have them; components read through Get may be missing.
    /// </summary>
    private readonly PlayerCityData Read(EntityNode* building)
    {
        // SetOccupierRectEmpty empties Rect when a building is lifted, and the player may then
        // turn it, so the old rotation has to be taken together with the old tiles.
        var (rect, rotation) = (Accessor.Get<TileOccupier>(building)->Rect, Accessor.GetRotation(building)->Value);
        // A building that is being moved is saved at its old place.
        if (rect.IsEmpty && Accessor.Get<OldTileOccupier>(building, safety: true) is var old && old != null)
        {
            rect = old->Rect;
            rotation = old->Rotation;
        }
        var state = *Accessor.Get<ConstructionState>(building);
        // Without a WarehouseEntity, WarehouseType and WarehouseCount are both 0. That differs
        // from an ItemKey of -1, which marks a store whose contents are not among the player's
        // items.
        return new()
        {
            Id = building->Instance,
            EntityId = building->Id,
            TypeId = building->TypeId,
            BuildingType = Accessor.Get<CityBuildingSettings>(building)->BuildingType,
            TileRectRestoreData = new(rect.Max, rect.Min),
            Rotation = rotation,
            UpgradeFrame = Accessor.Get<ConstructionTimer>(building)->Timer,
            State = state.StateType,
            WorkType = state.WorkType,
            Timer = Get<CityTimer>(building),
            WarehouseType = Get<WarehouseEntity>(building).ItemKey,
            WarehouseCount = Get<WarehouseEntity>(building).CurrentStorage,
            TechnologyTreeEntity = Get<TechnologyTreeEntity>(building),
            ProductionEntity = Get<ProductionEntity>(building),
            Enable = true,
            Postition = Accessor.GetTranslation(building)->Value,
            SearchState = Get<DebrisPilesEntity>(building).State,
        };
    }

    /// <summary>A component of the building; all zero if it has none.</summary>
    private readonly T Get<T>(EntityNode* building) where T : unmanaged
    {
        // Returns a copy, so the record keeps its values when the component changes later.
        var component = Accessor.Get<T>(building, safety: true);
        return component == null ? default : *component;
    }
}
