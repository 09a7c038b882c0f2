using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Navigation;
using Framework.Base;

namespace Framework.World;

/// <summary>Keeps an entity on the ground.</summary>
public struct NavigationAgent : IEntityComponent
{
    /// <summary>The distance along each axis within which ground is found.</summary>
    private const float Reach = 10;

    public int AgentType;
    public int AreaMask;

    /// <summary>The sum of the squared distances by which the entity was pulled back to the ground.</summary>
    public float Error;
    public NavMeshLocation Location;

    /// <summary>The nearest ground within reach that the entity may walk on.</summary>
    public readonly NavMeshLocation FindGround(NavMeshQuery query, float3 position) =>
        query.MapLocation(position, new(Reach), AgentType, AreaMask);
}

/// <summary>A path-finding task of an entity, and the path that was found.</summary>
public unsafe struct PathFindingComponent : IEntityComponent
{
    private const float SamePlaceSq = 0.25f;
    private const float CornerSq = 1e-4f;
    private const float EndDistance = 0.2f;

    public PathFindingTask Task;
    public NavigationExecution Execution;

    /// <summary>The index of the borrowed query, or -1. New entities must have -1.</summary>
    public int QueryId;
    private UnmanagedArray<float3> _way;

    /// <summary>The speed on the path; NaN for the default.</summary>
    public float MoveSpeed;
    private int _current;

    /// <summary>Requests a path to a point. Returns the id of the task, or 0 if the point is invalid.</summary>
    /// <param name="task">The point, with the accepted distance from it as w.</param>
    /// <param name="moveSpeed">The speed on the path; NaN for the default.</param>
    /// <param name="finder">The alternative if there is no ground at the point; NaN for none.</param>
    public int FindPath(float4 task, float moveSpeed, float4 finder)
    {
        MoveSpeed = moveSpeed;
        if (CombatUtility.IsNaN(task))
        {
            Log.Error($"ERROR:Intend moving to {task}");
            return 0;
        }
        var change = (task - Task.Preferred).AsVector3();
        return Task.Id > 0 && Mathematics.Dot(change, change) < SamePlaceSq ? Task.Id : Task.Update(task, finder);
    }

    /// <summary>Cancels the task. One that hasn't been started yet continues.</summary>
    public void Cancel()
    {
        if (Execution.Status != PathFindingStatus.None)
            Execution.Status = PathFindingStatus.Canceling;
    }

    /// <summary>Cancels a task if it is running, and clears its id.</summary>
    public void Stop(ref int task)
    {
        if (!IsMoving(task))
            return;
        Cancel();
        task = 0;
    }

    public readonly bool IsMoving(int task) =>
        task != 0 && task == Task.Id && Execution.Status is PathFindingStatus.Finding or PathFindingStatus.Moving;

    /// <summary>Whether the task has ended, with or without success.</summary>
    public readonly bool IsMovingFinished(int task) => task != 0 && Task.Id == -task;

    public readonly bool IsExecuting(int task) => task >= 1 && task == Task.Id;

    public void SetSpeed(float speed) => MoveSpeed = speed;

    /// <summary>Returns to the beginning of the path.</summary>
    public void Reset() => _current = 0;

    /// <summary>Ends the task. A borrowed query must have been returned before.</summary>
    public void Clear()
    {
        Execution.Clear();
        Task.Clear();
        _way.Dispose();
        QueryId = -1;
        Reset();
    }

    public void SetWaypoints(float3* points, int count)
    {
        _way.Dispose();
        if (count <= 0)
            return;
        _way = new(count, AllocatorKind.Persistent);
        NativeMemory.Copy(points, _way.GetArray, (long)count * sizeof(float3));
    }

    /// <summary>
    /// The direction to the next corner, with the distance as w, and whether that corner is the last one. False at the end of the path.
    /// </summary>
    public bool Move(float3 position, out float4 towards, out bool toEnd)
    {
        towards = default;
        toEnd = false;
        var count = _way.IsNull ? 0 : _way.Count;
        for (; _current <= count - 2; _current++)
        {
            var corner = _way.GetArray[_current + 1];
            var way = corner - position;
            var lengthSq = Mathematics.Dot(way, way);
            if (lengthSq < CornerSq || Mathematics.Dot(_way.GetArray[_current] - corner, position - corner) < 0)
                continue;
            var length = MathF.Sqrt(lengthSq);
            towards = new(way / length, length);
            toEnd = count == _current + 2;
            return !toEnd || length > EndDistance;
        }
        return false;
    }
}

/// <summary>The query for a world's ground, for systems and screens.</summary>
public sealed class NavMeshQueryComponent(NavMeshQuery value) : IManagedEntityComponent
{
    public NavMeshQuery Value { get; } = value;
}

/// <summary>The frame in which the ground of a world last changed.</summary>
public record struct NavVersion(int Value) : IEntityComponent;

/// <summary>Cuts a hole into the ground below an entity that blocks the way.</summary>
public struct GroundHole : IEntityComponent
{
    public NavMeshObstacleShape Shape;
    public float3 Size;
    public float3 Center;

    /// <summary>The obstacle that cuts the hole.</summary>
    public VersionedIndex Value;
}
