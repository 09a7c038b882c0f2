using Engine.Entities;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>The state of an entity's baked model.</summary>
public struct InstancingAnimator : IEntityComponent
{
    /// <summary>The id of the trigger that is waiting, or 0.</summary>
    public int Trigger;
    public SkinningAnimatorStateCondition Status;

    /// <summary>The index of the active state, counted over the roots and then the others.</summary>
    public int ActiveIndex;

    /// <summary>The seconds since it became active.</summary>
    public float Timer;
}

/// <summary>The frame of its baked model that an entity shows.</summary>
public record struct InstancingAnimatorFrame(int Value) : IEntityComponent;

/// <summary>A state that an entity's model takes by what the entity does.</summary>
public struct InstancingAnimatorStateRoot : IEntityBufferElement
{
    public InstancingAnimatorState Value;
    public FlagsCondition<SkinningAnimatorStateCondition> Condition;
}

/// <summary>A state that a trigger begins, and another one may end.</summary>
public struct InstancingAnimatorStateSub : IEntityBufferElement
{
    public InstancingAnimatorState Value;
    public FlagsCondition<SkinningAnimatorStateCondition> Condition;
    public int Trigger;
    public int Stop;
}

public struct InstancingAnimatorState
{
    public bool Enabled;
    public int Priority;
    public SkinningAnimatorStateType Loop;
    public InstancingAnimatorClip Clip;
}

public struct InstancingAnimatorClip
{
    /// <summary>The id of the clip's name.</summary>
    public int Name;

    /// <summary>The first frame.</summary>
    public int Index;
    public int Count;

    /// <summary>The seconds of each frame.</summary>
    public float FrameStep;
}

/// <summary>The time of a world that is only drawn, in seconds.</summary>
public record struct RenderingSceneTime(float Time, float Delta) : IEntityComponent;

/// <summary>
/// Knows the entities whose baked models have an animator of their own. It moves none of them: what units show is chosen by their bodies.
/// </summary>
public struct InstancingAnimatorSystem : IUnmanagedSystem
{
    public EntityQuery Animated { get; private set; }

    public void OnCreate(ref SystemState state) => Animated = state.Begin().All<InstancingAnimator>().Finish(state);

    public readonly void OnUpdate(ref SystemState state) { }
}
