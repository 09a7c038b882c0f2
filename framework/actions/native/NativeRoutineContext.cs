using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The data that the tracks of a running routine share. Behaviour trees have one too.</summary>
public unsafe struct NativeRoutineContext
{
    public const int HEAD = 16;
    public const int SIZE = HEAD + 2 * NativeBlackboard.Bytes;
    public const int MAX_TARGET = 8;

    /// <summary>The routine's own frame, which doesn't advance while the whole routine waits.</summary>
    public int Time;
    public NativeActionCode Code;

    /// <summary>The world's frame in which the routine was launched.</summary>
    public int StartFrame;

    /// <summary>The number of the routine's frames in one frame of the world.</summary>
    public float PlaySpeed;

    /// <summary>The input of the launch, in the slots of <see cref="BlackboardInputConstant"/>.</summary>
    public NativeBlackboard Input;
    public NativeBlackboard Blackboard;

    public readonly EntityAbbr Master => Input.Get<EntityAbbr>(BlackboardInputConstant.Master);

    public readonly EntityAbbr Launcher => Input.Get<EntityAbbr>(BlackboardInputConstant.Launcher);

    public readonly int TargetCount => Input.Get<int>(BlackboardInputConstant.TargetNum);

    /// <summary>Sets the entities that the routine works with. Only the first eight targets are kept.</summary>
    public void SetTargets(EntityNode* master, EntityNode* launcher, EntityNode** targets, int count)
    {
        if (count > MAX_TARGET)
        {
            Log.Error($"target count {count} will be clip to {MAX_TARGET} the Native Routine Max supports");
            count = MAX_TARGET;
        }
        Input.Set(BlackboardInputConstant.Master, new EntitySerialized(master));
        Input.Set(BlackboardInputConstant.Launcher, new EntitySerialized(launcher));
        Input.Set(BlackboardInputConstant.TargetNum, count);
        for (var i = 0; i < count; i++)
            Input.Set(BlackboardInputConstant.Targets + i, new EntitySerialized(targets[i]));
    }
}
