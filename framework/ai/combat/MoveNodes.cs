using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

/// <summary>Makes a unit wander: it steers towards a randomly moving point on a circle ahead of it.</summary>
public unsafe struct WanderAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<float> Radius;
    public Variable<float> Distance;
    public Variable<float> Jitter;
    public Variable<float> Speed;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var jitter = call.Get(Jitter);
        var random = call.GetRandom();
        var target = call.Track->Stack.ReadData<float3>(0);
        target.X += random.NextFloat() * (jitter + jitter) - jitter;
        target.Z += random.NextFloat() * (jitter + jitter) - jitter;
        call.Track->Stack.PushData(0, target);

        var forward = Mathematics.Rotate(call.Accessor.GetRotation(entity)->Value, float3.UnitZ);
        var ahead = Point(target, forward) * call.Get(Radius) + forward * call.Get(Distance);
        var steering = call.Accessor.Get<MotionSteering>(entity, FastAccessorIndex.Steering);
        steering->Move(Point(ahead, forward), call.Get(Speed), call.Time.Frame, MotionInstructor.Ai);
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>The normalised vector, or another one if its length is 0.</summary>
    private static float3 Point(float3 vector, float3 otherwise) =>
        Mathematics.Length(vector) > 0 ? Mathematics.Normalise(vector) : otherwise;
}

public partial class WanderActionNode : NativeBehaviorNode<WanderAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;

    /// <summary>The radius of the circle.</summary>
    public VariableInfoFloat Radius = 0;

    /// <summary>The distance from the unit to the centre of the circle.</summary>
    public VariableInfoFloat Distance = 0;

    /// <summary>The farthest that the point moves in a tick, along each axis.</summary>
    public VariableInfoFloat Jitter = 0;
    public VariableInfoFloat Speed = 0;
}

/// <summary>
/// Writes the point where a follower should stand: on its side of the leader, at the ideal distance. Fails while the follower is
/// elsewhere.
/// </summary>
public unsafe struct CheckIdealFollowPointAction : INativeAction
{
    private const float SamePlace = 0.0001f;

    public Variable<EntitySelector> Master;
    public Variable<EntitySelector> Following;
    public Variable<float> IdealRange;
    public Variable<float> AllowError;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var leader = call.GetEntity(Following);
        var position = call.Accessor.GetTranslation(call.GetEntity(Master))->Value;
        var origin = call.Accessor.GetTranslation(leader)->Value;
        var away = position - origin;
        var direction = MathF.Abs(away.X) < SamePlace && MathF.Abs(away.Y) < SamePlace && MathF.Abs(away.Z) < SamePlace
            ? -Mathematics.Rotate(call.Accessor.GetRotation(leader)->Value, float3.UnitZ)
            : Mathematics.Normalise(away);
        var ideal = origin + direction * call.Get(IdealRange);
        call.Set(Write, ideal);

        var error = position - ideal;
        var allowed = call.Get(AllowError);
        return Mathematics.Dot(error, error) < allowed * allowed ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class CheckIdealFollowPointActionNode : NativeBehaviorNode<CheckIdealFollowPointAction>
{
    /// <summary>The follower.</summary>
    public VariableEntitySelector Master = VariableEntitySelector.ConstantMaster;

    /// <summary>The leader.</summary>
    public VariableEntitySelector Following = VariableEntitySelector.ConstantMaster;
    public VariableInfo<float> IdealRange = 3;
    public VariableInfo<float> AllowError = 1;
    public BlackboardIndexFloat3 Write;
}

/// <summary>Waits for a number of the world's ticks.</summary>
public unsafe struct WaitAction : INativeAction
{
    /// <summary>The ticks to wait; below 1 the action succeeds at once.</summary>
    public int Time;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (Time < 1)
            return NativeActionNodeReturn.Succeed;
        if (call.Intent == NativeActionUpdateIntent.Enter)
            call.Track->Stack.PushData(0, call.Time.Frame);
        var waited = call.Time.Frame - call.Track->Stack.ReadData<int>(0);
        return waited > Time ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Running;
    }
}

public class WaitActionNode : NativeBehaviorNode<WaitAction>
{
    /// <summary>The time in seconds.</summary>
    public float Time;

    public override NativeActionUpdateRequire UpdateRequires => NativeActionUpdateRequire.Update | NativeActionUpdateRequire.Enter;

    protected override void InitializeNativeData(ref WaitAction data, in NativeActionCreateEssential essential) =>
        data.Time = essential.Tick.Convert2Frame(Time);
}

/// <summary>Fails as long as a unit is walking along a path.</summary>
public struct WaitPathfindingOverAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    /// <summary>The id of the path-finding task.</summary>
    public Variable<int> Task;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        call.GetComponent<PathFindingComponent>(Entity).IsExecuting(call.Get(Task))
            ? NativeActionNodeReturn.Failed
            : NativeActionNodeReturn.Succeed;
}

public partial class WaitPathfindingOverNode : NativeBehaviorNode<WaitPathfindingOverAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfo<int> Task = -1;
}
