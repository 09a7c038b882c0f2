using Engine.Entities;

namespace Framework.World;

/// <summary>A ruin that can be searched.</summary>
public class DebrisPilesEntityWrapper : SettingsComponentWrapper<DebrisPilesEntity>
{
    /// <summary>The seconds for a search; below 1 it never ends.</summary>
    public int Time;
    public int RewardIndex;

    protected override DebrisPilesEntity Create(CombatTick tick) =>
        new() { SearchTime = tick.Convert2Limit(Time), RewardIndex = RewardIndex };
}

/// <summary>A building that produces something.</summary>
public class ProductionEntityWrapper : SettingsComponentWrapper<ProductionEntity>
{
    public int ItemKey;

    /// <summary>The seconds for one production; below 1 it never ends.</summary>
    public int ProductionTime;

    /// <summary>The number of items from one production.</summary>
    public int UnitCount;

    protected override ProductionEntity Create(CombatTick tick) =>
        new() { ItemKey = ItemKey, UnitTimer = tick.Convert2Limit(ProductionTime), UnitCount = UnitCount };
}

/// <summary>A worker of the city.</summary>
public class RobotEntityWrapper : SettingsComponentWrapper<RobotEntity>
{
    public RobotType Type;

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<OccupyWorkEntity>();
    }

    protected override RobotEntity Create(CombatTick tick) => new() { Type = Type };
}

/// <summary>The store for an item.</summary>
public class WarehouseEntityWrapper : SettingsComponentWrapper<WarehouseEntity>
{
    /// <summary>The key of the item.</summary>
    public int Key;
    public int MaxStorageCapacity;

    protected override WarehouseEntity Create(CombatTick tick) => new() { ItemKey = Key, MaxStorageCapacity = MaxStorageCapacity };
}

/// <summary>Lets a building produce, be searched or study for some time.</summary>
public class CityTimerWrapper : SettingsComponentWrapper<CityTimer>
{
    public CityTimerType Type;

    /// <summary>Whether the production restarts by itself.</summary>
    public bool AutoStart = true;

    protected override CityTimer Create(CombatTick tick) => new() { Type = Type, AutoStart = AutoStart };
}

/// <summary>The bubble that the city shows over a building.</summary>
public class CityBubbleEffectWrapper : SettingsComponentWrapper<CityBubbleEffect>
{
    public CityBubbleEffectType Type;

    protected override CityBubbleEffect Create(CombatTick tick) => new(Type);
}

/// <summary>Lets a building study technologies.</summary>
public class TechnologyTreeEntityWrapper : EmptyComponentWrapper<TechnologyTreeEntity>;

/// <summary>Marks the entity of a player.</summary>
public class PlayerComponentWrapper : EmptyComponentWrapper<PlayerComponent>;

/// <summary>Marks what the player can interact with.</summary>
public class InteractableWrapper : EmptyComponentWrapper<Interactable>;
