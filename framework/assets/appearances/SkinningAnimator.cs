using Engine.Content;
using Engine.Maths;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>What happens at the end of a state's clip.</summary>
public enum SkinningAnimatorStateType
{
    /// <summary>The animator returns to the state that fits what the unit does.</summary>
    Once,
    Loop,
    /// <summary>The model holds the clip's first pose.</summary>
    StopFirst,
    /// <summary>The model holds the clip's last pose.</summary>
    StopLast,
}

/// <summary>What a unit does, by which its basic states are chosen.</summary>
[Flags]
public enum SkinningAnimatorStateCondition
{
    Moving = 1,
    Fighting = 2,
}

/// <summary>The frames of a baked model that show one clip.</summary>
[Authored]
public class SkinningAnimationClip
{
    public string Name = "";

    /// <summary>The first frame.</summary>
    public int Index;

    /// <summary>How many frames there are.</summary>
    public int Count;

    /// <summary>Seconds of each frame.</summary>
    public float FrameStep;

    /// <summary>Whether the first frame follows the last one.</summary>
    public bool Loops;

    /// <summary>How far the ground passes in one round; 0 where feet don't care.</summary>
    public float Stride;

    /// <summary>The seconds at which feet touch the ground.</summary>
    public float[] Steps = [];
}

/// <summary>A state of a baked model: which clip it plays, and when.</summary>
[Authored]
public class SkinningAnimatorState
{
    public bool m_Enabled = true;
    public SkinningAnimatorStateType Type;

    /// <summary>When the state may be active.</summary>
    public FlagsCondition<SkinningAnimatorStateCondition> Condition;

    /// <summary>The trigger that leads to it. States without one are chosen by what the unit does.</summary>
    public string Key = "";

    /// <summary>The name of its clip.</summary>
    public string Animation = "";
    public int Priority;

    /// <summary>Whether the trigger named as the key with "_Stop" ends it.</summary>
    public bool StopEvent;

    /// <summary>How the clip's time runs.</summary>
    public TimeEase Ease;

    /// <summary>Seconds in which the pose before goes over into it.</summary>
    public float Fade;

    /// <summary>Whether its trigger counts only while no other one is at work.</summary>
    public bool Yields;

    public bool Enabled => m_Enabled;
}

public class SkinningAnimatorStateList : SerializedList<SkinningAnimatorState>;

public class SkinningAnimatorController : ScriptableAsset
{
    public SkinningAnimatorStateList States = [];
}

/// <summary>Stands on the root of a model that is drawn in crowds, and says how it moves.</summary>
public class SkinningAnimator : Behaviour
{
    public int FrameCount;
    public SkinningAnimationClip[] Clips = [];
    public SkinningAnimatorController? Controller;

    /// <summary>Whether there is nothing to play.</summary>
    public bool Null => Clips is not { Length: > 0 } || Controller is not { States.Count: > 0 };
}
