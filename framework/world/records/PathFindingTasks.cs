using Engine.Navigation;

namespace Framework.World;

/// <summary>Where a unit wants to go. Points have the distance from them that will do as w.</summary>
public struct PathFindingTask
{
    /// <summary>Below 0 the task has ended; 0 before the first.</summary>
    public int Id;
    public float4 Preferred;

    /// <summary>Where it goes if the other can't be reached; not-a-number for nowhere.</summary>
    public float4 Finder1;
}

public enum PathFindingStatus { None, Waiting, Finding, Moving, Canceling }

/// <summary>How far a unit is with its way.</summary>
public struct NavigationExecution
{
    /// <summary>The task, or 0 when it has to begin anew.</summary>
    public int Id;
    public NavMeshLocation Target;
    public PathFindingStatus Status;

    /// <summary>How far off the ground the unit was when the way was last planned.</summary>
    public float RetargetedAtError;
}
