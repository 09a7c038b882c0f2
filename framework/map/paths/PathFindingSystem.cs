using System.Numerics;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Navigation;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

public class PathFindingSystemWrapper : CombatSystemWrapper<PathFindingSystem>;

/// <summary>Finds the requested paths of units and steers the units along them.</summary>
public sealed unsafe class PathFindingSystem : CombatSystem
{
    /// <summary>The most polygons in a search.</summary>
    private const int PathSize = 256;

    private readonly SharedPathFindingMemory _shared = new(PathSize);
    private EntityQuery _walkers;
    private EntityQuery _leaving;
    private PathFindingJob _find;
    private ClearPathJob _clear;

    protected override void OnCreate()
    {
        _walkers = this.ActiveQueryRO<NavigationAgent, PathFindingComponent>();
        _leaving = this.DisposingQueryRO<PathFindingComponent>();
        _find = new(State, _shared);
        _clear = new(State, _shared);
    }

    protected override void OnUpdate()
    {
        State.Dispatch(_clear, _leaving);
        State.Dispatch(_find, _walkers);
    }

    protected override void OnDestroy() => this.GetEntityQuery(RO<PathFindingComponent>()).RunBatches(_clear);
}

/// <summary>Returns the queries of units that are being disposed, and ends their tasks.</summary>
public readonly struct ClearPathJob(in SystemState state, SharedPathFindingMemory shared) : IBatchJob
{
    private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();

    public void Execute(ChunkView batch, int index)
    {
        foreach (ref var path in batch.Get(_paths))
            shared.Clear(ref path);
    }
}

/// <summary>Leads units from their request for a path to the target.</summary>
public readonly unsafe struct PathFindingJob(in SystemState state, SharedPathFindingMemory shared) : IBatchJob
{
    /// <summary>The most polygons that a unit's search visits in a tick.</summary>
    private const int MaxIteration = 256;

    /// <summary>The most polygons in a path. Beyond them it leads straight to the end.</summary>
    private const int LongestCorridor = 32;

    /// <summary>The number of ticks over which the units plan their paths anew after the ground has changed.</summary>
    private const int RenewalTicks = 16;

    /// <summary>How far a unit may be pulled back to the ground before it plans its path anew, in square units.</summary>
    private const float LargestError = 0.2f;

    /// <summary>The squared distance to the target at which a unit has arrived.</summary>
    private const float KeepSq = 0.25f;
    private const float DefaultSpeed = 20;

    private readonly WorldValues* _world = WorldValues.Of(state);
    private readonly ComponentHandle<PathFindingComponent> _paths = state.GetComponentHandle<PathFindingComponent>();
    private readonly ComponentHandle<MotionSteering> _steering = state.GetComponentHandle<MotionSteering>();
    private readonly ComponentHandle<NavigationAgent> _agents = state.GetComponentHandle<NavigationAgent>(isReadOnly: true);
    private readonly ComponentHandle<Translation> _translations = state.GetComponentHandle<Translation>(isReadOnly: true);
    private readonly ComponentHandle<ActorStatusComponent> _statuses = state.GetComponentHandle<ActorStatusComponent>(isReadOnly: true);

    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var paths = batch.Get(_paths);
        var steering = batch.Get(_steering);
        var agents = batch.Get(_agents);
        var translations = batch.Get(_translations);
        var statuses = batch.Get(_statuses);
        var frame = _world->Time.Frame;
        var isRenewing = _world->NavVersion.Value > 0 && frame - _world->NavVersion.Value < RenewalTicks;
        for (var i = 0; i < paths.Length; i++)
        {
            ref var path = ref paths[i];
            Reconsider(ref path.Execution, agents[i].Error, isRenewing && (entities[i].Index + frame) % RenewalTicks == 0);
            if (Find(ref path, agents[i], translations[i].Value) && statuses[i].CanMove)
                Walk(ref path, ref steering[i], translations[i].Value);
        }
    }

    /// <summary>Makes a unit plan its path anew if it was pushed off its path, or if the ground has changed.</summary>
    private static void Reconsider(ref NavigationExecution execution, float error, bool isRenewed)
    {
        if (!(execution.RetargetedAtError <= error))
            execution.RetargetedAtError = error;
        if (execution.Status != PathFindingStatus.Moving || !isRenewed && error <= execution.RetargetedAtError + LargestError)
            return;
        execution.RetargetedAtError = error;
        execution.SetRetarget();
    }

    /// <summary>Continues the search. Returns whether there is a path to walk.</summary>
    private bool Find(ref PathFindingComponent path, in NavigationAgent agent, float3 position)
    {
        ref var execution = ref path.Execution;
        if (path.Task.Id >= 1 && execution.Id != path.Task.Id)
        {
            shared.Recycle(ref path);
            execution.Id = path.Task.Id;
            execution.Status = PathFindingStatus.Waiting;
        }
        if (execution.Status == PathFindingStatus.Canceling)
            shared.Clear(ref path);
        if (execution.Status == PathFindingStatus.Waiting)
            Begin(ref path, agent, position);
        if (execution.Status == PathFindingStatus.Finding)
            GoOn(ref path, position);
        return execution.Status == PathFindingStatus.Moving;
    }

    /// <summary>Starts the search. If all queries are in use, the unit waits for the next tick.</summary>
    private void Begin(ref PathFindingComponent path, in NavigationAgent agent, float3 position)
    {
        if (IsNear(path.Task.Preferred.AsVector3(), position))
        {
            shared.Clear(ref path);
            return;
        }
        if (!shared.TryObtainQuery(out path.QueryId))
            return;
        var query = shared.Queries(path.QueryId);
        // The ground may have changed since the unit's location was updated.
        var start = query.IsValid(agent.Location) ? agent.Location : agent.FindGround(query, position);
        var target = path.Task.QueryTarget(query, agent.AgentType, agent.AreaMask);
        if (!query.IsValid(start))
            Log.Error("Start location isn't Validate");
        else if (!query.IsValid(target))
            Log.Error($"Target location {path.Task.Preferred} or = {path.Task.Finder1} isn't Validate, Pathfinding Failed");
        else if (!IsNear(target.Position, position))
        {
            query.BeginFindPath(start, target, agent.AreaMask);
            path.Execution.Target = target;
            path.Execution.Status = PathFindingStatus.Finding;
            return;
        }
        shared.Clear(ref path);
    }

    private void GoOn(ref PathFindingComponent path, float3 position)
    {
        var query = shared.Queries(path.QueryId);
        var status = query.UpdateFindPath(MaxIteration);
        if (status == NavMeshPathStatus.InProgress)
            return;
        var isNear = status.HasFlag(NavMeshPathStatus.PartialResult) && path.Task.Accepts(query.End.Position);
        if (status != NavMeshPathStatus.Success && !isNear)
        {
            shared.Clear(ref path);
            return;
        }
        var polygons = stackalloc long[LongestCorridor];
        query.EndFindPath();
        path.Execution.Target = query.End;
        var count = query.GetPath(new(polygons, LongestCorridor));
        var points = new UnmanagedList<float3>(LongestCorridor, AllocatorKind.Temporary);
        CalculatePath(query, polygons, count, position, path.Execution.Target.Position, points);
        path.SetWaypoints(points.Array, points.Count);
        path.Reset();
        path.Execution.Status = PathFindingStatus.Moving;
        shared.Recycle(ref path);
    }

    private void Walk(ref PathFindingComponent path, ref MotionSteering steering, float3 position)
    {
        if (!path.Move(position, out var towards, out _))
        {
            shared.Clear(ref path);
            return;
        }
        if (CombatUtility.IsNaN(towards))
        {
            Log.Error($"Path finding error towards is Nan {towards}");
            shared.Clear(ref path);
            return;
        }
        var speed = float.IsNaN(path.MoveSpeed) ? DefaultSpeed : path.MoveSpeed;
        steering.Move(towards.AsVector3(), speed, _world->Time.Frame, MotionInstructor.Pathfinding);
    }

    /// <summary>
    /// Finds the shortest way through the polygons of a path, which bends only at corners that block it. The view from the last bend lies
    /// between a left and a right corner, and narrows with each polygon.
    /// </summary>
    private static void CalculatePath(NavMeshQuery query, long* polygons, int num, float3 start, float3 end, UnmanagedList<float3> points)
    {
        points.Add(start);
        var apex = start;
        var left = default(float3);
        var right = default(float3);
        var (leftIndex, rightIndex) = (0, 0);
        for (var i = 1; num > 1 && i <= num;)
        {
            var (toLeft, toRight) = (end - apex, end - apex);
            if (i < num && query.GetPortalPoints(polygons[i - 1], polygons[i], out var l, out var r))
            {
                toLeft = l - apex;
                toRight = r - apex;
            }
            if (Cross(left, toLeft) <= 0)
            {
                if (Cross(right, toLeft) < 0)
                {
                    Bend(right);
                    leftIndex = i;
                    i = rightIndex + 1;
                    continue;
                }
                left = toLeft;
                leftIndex = i;
            }
            if (Cross(right, toRight) >= 0)
            {
                if (Cross(left, toRight) > 0)
                {
                    Bend(left);
                    rightIndex = i;
                    i = leftIndex + 1;
                    continue;
                }
                right = toRight;
                rightIndex = i;
            }
            i++;
        }
        points.Add(end);

        void Bend(float3 corner)
        {
            apex += corner;
            points.Add(apex);
            left = default;
            right = default;
        }
    }

    /// <summary>The cross product on the ground. It is positive if b lies to the left of a, seen from above.</summary>
    private static float Cross(float3 a, float3 b) => a.X * b.Z - a.Z * b.X;

    private static bool IsNear(float3 a, float3 b) => Mathematics.Dot(a - b, a - b) < KeepSq;
}
