using Engine.Entities;

namespace Framework.World;

public enum ConstructionStateType
{
    Normal,
    UnderConstruction,
    /// <summary>The work is done, and the building's own skill has to finish it.</summary>
    CompletionOfConstructionSkill,
    ToBeConfirmed,
    CompletionOfConstruction,
    Disposed,
}

public enum ConstructionWorkType { Build, Repair, Upgrade, None }

/// <summary>The remaining work on a building in frames.</summary>
public struct ConstructionTimer : IEntityComponent
{
    public int Timer;

    /// <summary>The length of the whole work in frames.</summary>
    public int End;

    /// <summary>Whether a worker is at it.</summary>
    public bool Start;
}

public struct ConstructionState : IEntityComponent
{
    public ConstructionStateType StateType;
    public ConstructionWorkType WorkType;

    public void Set(ConstructionStateType type, ConstructionWorkType work)
    {
        StateType = type;
        WorkType = work;
    }

    /// <summary>Advances the work by a frame.</summary>
    public void UpdateState(ref ConstructionTimer timer)
    {
        if (StateType != ConstructionStateType.UnderConstruction)
            return;
        if (timer.Start)
            timer.Timer--;
        if (timer.Timer <= 0)
            StateType = ConstructionStateType.CompletionOfConstructionSkill;
    }
}
