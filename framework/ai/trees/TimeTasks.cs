using Engine.Machine;
using Framework.World;

namespace Framework.Ai;

/// <summary>Sets how fast the world is played.</summary>
public class CombatTimeChangedNode : WorldTask
{
    private const double SlowestSpeed = 0.001;

    /// <summary>What is slower than a thousandth stands still.</summary>
    public SharedFloat Speed = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.PlaySpeed = Speed.Value < SlowestSpeed ? 0 : Speed.Value;
        return TaskReturn.Success;
    }
}

public class CombatTimePauseNode : WorldTask
{
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.Pause();
        return TaskReturn.Success;
    }
}

public class CombatTimeResumeNode : WorldTask
{
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.Resume();
        return TaskReturn.Success;
    }
}

/// <summary>Goes on for some seconds of game time.</summary>
public class WaitMonoNode : MonoBehaviorNode
{
    public SharedFloat Time = new();

    [NonSerialized] private float _time;

    public override void OnStart()
    {
        RequireContext();
        _time = GameTime.Time;
    }

    public override TaskReturn OnUpdate() => Time.Value < GameTime.Time - _time ? TaskReturn.Success : TaskReturn.Running;
}
