using Engine.Entities;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

[RunsBehind(typeof(SkillSystemWrapper))]
public class DamageSystemWrapper : UnmanagedCombatSystemWrapper<DamageSystem>, ISingletonArchetypeBuilder
{
    /// <summary>The seconds for which an entity has the status Fighting after a hit.</summary>
    public float Fighting = 5;

    public void BuildArchetype(List<ComponentType> types) => types.Attach<DamageEventBuffer>();

    protected override void InitializeParameter() => DamageSystemParameter.Fighting = Fighting;
}

/// <summary>The settings for the next damage system that is created.</summary>
public static class DamageSystemParameter
{
    public static float Fighting;
}

/// <summary>Applies the hits of a tick. Those that come later in it are lost.</summary>
public unsafe struct DamageSystem : IUnmanagedSystem
{
    private const int Capacity = 256;

    private WorldValues* _world;
    private EntityQuery _query;
    private EntityQuery _newcomers;
    private DamageEventBuffer _buffer;
    private HitJob _hits;
    private HurtJob _hurts;
    private ForgetHitsJob _forget;
    private bool _hasBeenFull;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        _query = state.Begin().Active().All<EntityNumber, ActorHit>().Finish(state);
        _newcomers = state.Begin().Spawning().All<ActorHit, ActorHurt>().Finish(state);
        _buffer = new(Capacity);
        _world->Hits = _buffer;
        state.SetSingleton(_buffer);
        var fightingCd = _world->Tick.Convert2Frame(DamageSystemParameter.Fighting);
        _hits = new(state, fightingCd);
        _hurts = new(state, fightingCd);
        _forget = new(state);
    }

    public void OnUpdate(ref SystemState state)
    {
        // Skills of this tick still read the last tick's hits, and add new ones.
        state.Dependency.Complete();
        var frame = _world->Time.Frame;
        _buffer.GetHits(frame + 1).Clear();
        var hits = _buffer.GetHits(frame);
        if (hits.Count == hits.Capacity && !_hasBeenFull)
        {
            _hasBeenFull = true;
            Log.Error($"A tick has {hits.Capacity} hits. More than that are refused, now and later.");
        }
        state.Dispatch(_hits, _query);
        state.Dispatch(_hurts, _query);
        if (!_newcomers.IsEmpty)
            state.Dispatch(_forget, _newcomers);
    }

    public void OnDestroy(ref SystemState state) => _buffer.Dispose();
}

/// <summary>
/// Removes the hits of new entities. Nobody hits or is hurt in its first tick, and these hits must not be applied in the next.
/// </summary>
public struct ForgetHitsJob(in SystemState state) : IBatchJob
{
    private readonly ComponentHandle<ActorHit> _hits = state.GetComponentHandle<ActorHit>();
    private readonly ComponentHandle<ActorHurt> _hurts = state.GetComponentHandle<ActorHurt>();

    public readonly void Execute(ChunkView batch, int index)
    {
        batch.Get(_hits).Clear();
        batch.Get(_hurts).Clear();
    }
}
