using System.Numerics;
using Engine.Maths;
using Engine.Navigation;

namespace Framework.World;

/// <summary>The destination of a unit. Points have the accepted distance from them as w.</summary>
public struct PathFindingTask
{
    /// <summary>The id of the task; below 0 once it has ended, 0 before the first.</summary>
    public int Id;
    public float4 Preferred;

    /// <summary>The alternative if the preferred point can't be reached; NaN for none.</summary>
    public float4 Finder1;

    /// <summary>Starts a new task. The ids of a unit's tasks are counted up.</summary>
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

    /// <summary>Whether a place is near enough to the preferred point for this task.</summary>
    public readonly bool Accepts(float3 place) => Mathematics.Length(place - Preferred.AsVector3()) <= Preferred.W;

    /// <summary>The ground at the preferred point, or else at the alternative. The location is invalid if there is none.</summary>
    public readonly NavMeshLocation QueryTarget(NavMeshQuery query, int agentType, int areaMask)
    {
        var target = Find(Preferred);
        return query.IsValid(target) || CombatUtility.IsNaN(Finder1) ? target : Find(Finder1);

        NavMeshLocation Find(float4 point) =>
            query.MapLocation(point.AsVector3(), new(point.W, 3 * point.W, point.W), agentType, areaMask);
    }
}

public enum PathFindingStatus { None, Waiting, Finding, Moving, Canceling }

/// <summary>The progress of a unit's path-finding.</summary>
public struct NavigationExecution
{
    /// <summary>The id of the task; 0 if the path must be planned anew.</summary>
    public int Id;
    public NavMeshLocation Target;
    public PathFindingStatus Status;

    /// <summary>The unit's distance from the ground when the path was last planned.</summary>
    public float RetargetedAtError;

    /// <summary>Makes the unit plan its path anew.</summary>
    public void SetRetarget() => Id = 0;

    public void Clear()
    {
        Id = 0;
        Status = PathFindingStatus.None;
        RetargetedAtError = 0;
    }
}
