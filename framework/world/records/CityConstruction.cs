using Engine.Entities;

namespace Framework.World;

public enum ConstructionStateType
{
    Normal,
    UnderConstruction,
    /// <summary>The work is over; the building's own skill ends it.</summary>
    CompletionOfConstructionSkill,
    ToBeConfirmed,
    CompletionOfConstruction,
    Disposed,
}

public enum ConstructionWorkType { Build, Repair, Upgrade, None }

/// <summary>How much of a building's work is left, in frames.</summary>
public struct ConstructionTimer : IEntityComponent
{
    public int Timer;

    /// <summary>The frames of the whole work.</summary>
    public int End;

    /// <summary>Whether someone works on it.</summary>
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

    /// <summary>Lets one frame of work pass.</summary>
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
