using System.Runtime.InteropServices;
using Engine.Entities;
using Engine.Maths;
using Engine.Navigation;
using Framework.World;

namespace Framework.Map;

public class MapMovementSystemWrapper : UnmanagedCombatSystemWrapper<GroundCorrectionSystem>, ISingletonArchetypeBuilder
{
    public void BuildArchetype(List<ComponentType> types)
    {
        types.Attach<NavVersion>();
        types.Attach<NavMeshQueryComponent>();
    }
}

/// <summary>Keeps moving entities on the ground.</summary>
public struct GroundCorrectionSystem : IUnmanagedSystem
{
    /// <summary>The number of search nodes. Few are enough, since the query only finds locations and no paths.</summary>
    private const int QueryNodes = 64;

    private GCHandle _nav;
    private EntityQuery _query;
    private MapCorrectJob _job;

    /// <summary>Whether there is ground within the extents around a position. The output is the nearest point on it.</summary>
    public static bool IsValidate(NavMeshQuery query, int agentType, int areaMask, float3 position, float3 extend, out float3 output)
    {
        var location = query.MapLocation(position, extend, agentType, areaMask);
        output = location.Position;
        return query.IsValid(location);
    }

    public void OnCreate(ref SystemState state)
    {
        var nav = new NavMeshQuery(QueryNodes);
        state.EntityManager.SetManaged(state.GetSingletonEntity<CombatTime>(), new NavMeshQueryComponent(nav));
        _nav = GCHandle.Alloc(nav);
        _query = state.Begin().NotDisposing().All<NavigationAgent, Translation, EntityAbilitySwitch>().Finish(state);
        _job = new(state, _nav);
    }

    public void OnUpdate(ref SystemState state) => state.Dispatch(_job, _query);

    public void OnDestroy(ref SystemState state) => _nav.Free();
}

public readonly struct MapCorrectJob(in SystemState state, GCHandle nav) : IBatchJob
{
    /// <summary>The squared distance from the ground up to which an entity counts as standing on it.</summary>
    private const float OnGroundSq = 1e-4f;

    private readonly ComponentHandle<EntityAbilitySwitch> _abilities = state.GetComponentHandle<EntityAbilitySwitch>(isReadOnly: true);
    private readonly ComponentHandle<NavigationAgent> _agents = state.GetComponentHandle<NavigationAgent>();
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>();

    public void Execute(ChunkView batch, int index)
    {
        var query = (NavMeshQuery)nav.Target!;
        var abilities = batch.Get(_abilities);
        var agents = batch.Get(_agents);
        var translations = batch.Get(_translations);
        float3? lost = null;
        for (var i = 0; i < agents.Length; i++)
        {
            if (!abilities[i].RequireAbility(EntitySwitchableAbility.Movement))
                continue;
            var position = translations[i].Value;
            var location = CalculateMovementOnNavMesh(query, agents[i], position);
            if (!query.IsValid(location))
            {
                lost = position;
                continue;
            }
            var offset = location.Position - position;
            var error = Mathematics.Dot(offset, offset);
            agents[i].Error = error < OnGroundSq ? 0 : agents[i].Error + error;
            agents[i].Location = location;
            translations[i].Value = location.Position;
        }
        if (lost != null)
            throw new InvalidOperationException($"{lost}Location Error!!!!");
    }

    /// <summary>
    /// The location that a unit reaches on its way to the target. If the ground under the unit has changed, it is the nearest ground.
    /// </summary>
    private static NavMeshLocation CalculateMovementOnNavMesh(NavMeshQuery query, in NavigationAgent agent, float3 target) =>
        query.IsValid(agent.Location) ? query.MoveLocation(agent.Location, target, agent.AreaMask) : agent.FindGround(query, target);
}
