using Engine.Machine;
using Framework.World;

namespace Framework.Ai;

/// <summary>Sets the speed of a world.</summary>
public class CombatTimeChangedNode : WorldTask
{
    /// <summary>The new speed. Values below 0.001 count as 0.</summary>
    public SharedFloat Speed = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.PlaySpeed = Speed.Value;
        return TaskReturn.Success;
    }
}

/// <summary>Pauses a world until the same tree resumes it, or has ended.</summary>
public class CombatTimePauseNode : WorldTask
{
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.Pause(Tree);
        Tree.PausedWorld = world;
        return TaskReturn.Success;
    }
}

public class CombatTimeResumeNode : WorldTask
{
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        world.Resume(Tree);
        return TaskReturn.Success;
    }
}

/// <summary>Waits for some seconds of game time.</summary>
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
