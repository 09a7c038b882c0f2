using Engine.Entities;
using Framework.World;

namespace Framework.Tests.World;

// Two small systems that show how systems are written.

public class AgingSystemWrapper : UnmanagedCombatSystemWrapper<AgingSystem>
{
    /// <summary>Levels that everybody gains in a tick.</summary>
    public int Step = 1;

    protected override void UpdateData(ref AgingSystem system) => system.Step = Step;
}

/// <summary>Raises the level of all that live.</summary>
public unsafe struct AgingSystem : IUnmanagedSystem
{
    public int Step;
    private WorldValues* _world;
    private EntityQuery _query;
    private AgingJob _job;

    public void OnCreate(ref SystemState state)
    {
        _world = WorldValues.Of(state);
        _query = state.Begin().Active().All<EntityLevel>().Finish(state);
        _job.Levels = state.GetComponentHandle<EntityLevel>();
    }

    public void OnUpdate(ref SystemState state)
    {
        if (_world->Enabled.IsDisabled(SystemTag.AiSystem))
            return;
        _job.Step = Step;
        state.Dispatch(_job, _query);
    }
}

public struct AgingJob : IBatchJob
{
    public ComponentHandle<EntityLevel> Levels;
    public int Step;

    public readonly void Execute(ChunkView batch, int index)
    {
        foreach (ref var level in batch.Get(Levels))
            level.Value += Step;
    }
}

public class CensusSystemWrapper : CombatSystemWrapper<CensusSystem>
{
    /// <summary>Ticks from one count to the next.</summary>
    public int Interval = 1;
}

/// <summary>Counts now and then who has a level, for a screen to show.</summary>
public class CensusSystem : CombatSystem<CensusSystemWrapper>
{
    private EntityQuery _people;

    public int Count { get; private set; }

    protected override void OnCreate() => _people = this.ActiveQueryRO<EntityLevel>();

    protected override void OnUpdate()
    {
        if (Time.Frame % data.Interval == 0)
            Count = _people.Count;
    }
}
