using Engine.Machine;
using Framework.World;

namespace Framework.Actions;

/// <summary>What the tracks of a running routine share. A behaviour tree has one too.</summary>
public unsafe struct NativeRoutineContext
{
    public const int HEAD = 16;
    public const int SIZE = HEAD + 2 * NativeBlackboard.Bytes;
    public const int MAX_TARGET = 8;

    /// <summary>The routine's own frame, which stands still while a track waits globally.</summary>
    public int Time;
    public NativeActionCode Code;

    /// <summary>The world's frame in which it was launched.</summary>
    public int StartFrame;

    /// <summary>Frames of the routine in one of the world.</summary>
    public float PlaySpeed;

    /// <summary>What it was launched with, at the places of <see cref="BlackboardInputConstant"/>.</summary>
    public NativeBlackboard Input;
    public NativeBlackboard Blackboard;

    public readonly EntityAbbr Master => Input.Get<EntityAbbr>(BlackboardInputConstant.Master);

    public readonly EntityAbbr Launcher => Input.Get<EntityAbbr>(BlackboardInputConstant.Launcher);

    public readonly int TargetCount => Input.Get<int>(BlackboardInputConstant.TargetNum);

    /// <summary>The first eight targets are kept.</summary>
    public void SetTargets(EntityNode* master, EntityNode* launcher, EntityNode** targets, int count)
    {
        if (count > MAX_TARGET)
        {
            ConsoleLog.Error($"target count {count} will be clip to {MAX_TARGET} the Native Routine Max supports");
            count = MAX_TARGET;
        }
        Input.Set(BlackboardInputConstant.Master, new EntitySerialized(master));
        Input.Set(BlackboardInputConstant.Launcher, new EntitySerialized(launcher));
        Input.Set(BlackboardInputConstant.TargetNum, count);
        for (var i = 0; i < count; i++)
            Input.Set(BlackboardInputConstant.Targets + i, new EntitySerialized(targets[i]));
    }
}
