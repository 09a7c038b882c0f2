using System.Numerics;
using Engine.Maths;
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

    /// <summary>Begins a new task. The numbers of one unit's tasks go on from the last one.</summary>
    public int Update(float4 value, float4 finder)
    {
        Preferred = value;
        Finder1 = finder;
        Id = Math.Abs(Id) + 1;
        return Id;
    }

    public void Clear()
    {
        Id = -Math.Abs(Id);
        Preferred = new(float.NaN);
        Finder1 = new(float.NaN);
    }

    /// <summary>The ground at the point, or else at the second one; an invalid place where there is none.</summary>
    public readonly NavMeshLocation QueryTarget(NavMeshQuery query, int agentType, int areaMask)
    {
        var target = Find(Preferred);
        return query.IsValid(target) || CombatUtility.IsNaN(Finder1) ? target : Find(Finder1);

        NavMeshLocation Find(float4 point) =>
            query.MapLocation(point.AsVector3(), new(point.W, 3 * point.W, point.W), agentType, areaMask);
    }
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

    /// <summary>Plans the way anew.</summary>
    public void SetRetarget() => Id = 0;

    public void Clear()
    {
        Id = 0;
        Status = PathFindingStatus.None;
        RetargetedAtError = 0;
    }
}
