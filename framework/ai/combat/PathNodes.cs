using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>Sends a unit to a point, along a path that it finds itself. Succeeds at once, even if there is no path.</summary>
public struct PathfindingAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<float3> Target;

    /// <summary>The accepted distance from the point.</summary>
    public Variable<float> AllowError;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        FindPath(call);
        return NativeActionNodeReturn.Succeed;
    }

    internal readonly int FindPath(in NativeActionCall call) => call.GetComponent<PathFindingComponent>(Entity).FindPath(
        new(call.Get(Target), call.Get(AllowError)), float.NaN, new(float.NaN));
}

public partial class PathfindingNode : NativeBehaviorNode<PathfindingAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 Target = float3.Zero;
    public VariableInfo<float> AllowError = 3;
}

/// <summary>Sends a unit to a point, and writes the id of the path-finding task, for which other nodes can wait.</summary>
public struct PathfindingToTargetAction : INativeAction
{
    public PathfindingAction Path;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, Path.FindPath(call));
        return NativeActionNodeReturn.Succeed;
    }
}

public class PathfindingToTargetNode : NativeBehaviorNode<PathfindingToTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 Target = float3.Zero;
    public VariableInfo<float> AllowError = 3;
    public BlackboardIndexInt Write;

    protected override void InitializeNativeData(ref PathfindingToTargetAction data, in NativeActionCreateEssential essential) =>
        data = new() { Path = new() { Entity = Entity, Target = Target, AllowError = AllowError }, Write = Write };
}

/// <summary>Makes a unit walk to a point, and waits until it has arrived or given up.</summary>
public class PathfindingMonoNode : WorldTask
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public SharedVector3 Target = new();

    /// <summary>The accepted distance from the point.</summary>
    public SharedFloat AllowError = new();

    /// <summary>The speed in units per second. Without one the unit walks as fast as all others.</summary>
    public SharedFloat Speed = new() { Value = float.NaN };

    [NonSerialized] private int _findingTask;

    public override void OnStart() => _findingTask = RequireContext().Native.GetComponent<PathFindingComponent>(Entity).FindPath(
        new(Target.Value, AllowError.Value), Speed.Value, new(float.NaN));

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Native.GetComponent<PathFindingComponent>(Entity).IsExecuting(_findingTask) ? TaskReturn.Running : TaskReturn.Success;
}

/// <summary>Makes a unit walk along a path from corner to corner, finding its own way between them.</summary>
public unsafe class MoveActorOnPath : WorldTask
{
    private const float Standing = 0.01f;

    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The entity that has the path.</summary>
    public VariableEntitySelector Path = VariableEntitySelector.Blackboard(RoutineScope.Track, 0);

    /// <summary>The speed in units per second. Below 0 the unit walks backwards.</summary>
    public float PatrolSpeed = 4;

    /// <summary>The index of the path. Above the last index, the last path is used.</summary>
    public int PathIndex;

    [NonSerialized] private VertexPathRefComponent _way;
    [NonSerialized] private int _finding;

    public override void OnStart()
    {
        var call = RequireContext().Native;
        _way = default;
        _finding = 0;
        var owner = call.GetEntity(Path, EntityRequireLevel.Nullable);
        if (owner == null)
            return;
        var paths = call.Accessor.GetBuffer<VertexPathComponent>(owner);
        _way.RefEntity = owner->Entity;
        _way.Ref = paths[Math.Min(PathIndex, paths.Length - 1)]->Value;
    }

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var unit = call.Native.GetEntity(Entity, EntityRequireLevel.Nullable);
        // The path is freed with its owner.
        if (unit == null || !call.Native.Context->Nodes.TryGet(_way.RefEntity, out _, EntityRequireLevel.NotDispose))
        {
            Log.Error("ERROR");
            return TaskReturn.Failure;
        }
        var speed = MathF.Abs(PatrolSpeed);
        if (_way.Ref.IsNull || speed < Standing)
            return TaskReturn.Failure;
        var position = call.Native.Accessor.GetTranslation(unit)->Value;
        var walk = call.Native.Accessor.Get<PathFindingComponent>(unit);
        return _way.WalkOn(position, MathF.Sign(PatrolSpeed), speed, ref *walk, ref _finding) ? TaskReturn.Running : TaskReturn.Success;
    }
}
