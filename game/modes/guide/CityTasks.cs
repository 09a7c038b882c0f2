using Framework.Ai;
using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Unlocks a type of building.</summary>
public class UnlockCityBuild : ManagerTask<CityBuildingDataManager>
{
    public SharedInt UnlockBuildId = new();

    protected override TaskReturn Ask(CityBuildingDataManager manager)
    {
        manager.UnlockBuild(UnlockBuildId.Value);
        return TaskReturn.Success;
    }
}

/// <summary>Succeeds if a technology was studied.</summary>
public class IsTechnologyStudied : ManagerTask<TechnologyDataManager>
{
    public int TechnologyId;

    protected override TaskReturn Ask(TechnologyDataManager manager) =>
        manager.GetTechnologyPassInfo(TechnologyId) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Succeeds while nothing is being studied.</summary>
public class CanStartStudy : ManagerTask<TechnologyDataManager>
{
    protected override TaskReturn Ask(TechnologyDataManager manager) => manager.CanStartStudy ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Succeeds while the player can't pay for something.</summary>
public class LacksGoods : MonoBehaviorNode
{
    public GuideWish For = new();

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        For.FindMissing(call.SceneNode!) == ItemInfo.Null ? TaskReturn.Failure : TaskReturn.Success;
}

/// <summary>Succeeds when a building of a type stands, at whatever level.</summary>
public unsafe class IsBuildingStanding : WorldTask
{
    public int BuildType;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        world.GetEcsSystem<CityMainSystem>() is { } city && city.IsStanding(BuildType) ? TaskReturn.Success : TaskReturn.Failure;
}

/// <summary>Succeeds while a worker has nothing to do.</summary>
public unsafe class HasIdleWorker : WorldTask
{
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var city = world.GetEcsSystem<CityMainSystem>();
        return city != null && city.FindRobotEntityNode(default) != null ? TaskReturn.Success : TaskReturn.Failure;
    }
}

/// <summary>Adds products to the store of a city building.</summary>
public unsafe class SpawnCityResource : EntityTask
{
    public SharedInt Num = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var building = call.Native.GetEntity(Entity);
        if (world.GetEcsSystem<CityMainSystem>() is not { } city)
            return TaskReturn.Failure;
        city.CityResources.SpawnTempWarehouseResources(building, Num.Value);
        return TaskReturn.Success;
    }
}

/// <summary>Succeeds while the work on a building is this far.</summary>
public unsafe class IsConstructionState : EntityTask
{
    public ConstructionStateType State;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var state = call.Native.Accessor.Get<ConstructionState>(call.Native.GetEntity(Entity), safety: true);
        return state != null && state->StateType == State ? TaskReturn.Success : TaskReturn.Failure;
    }
}
