/*
 * Works out where an entity's point will be and stores it in the blackboard, so that later steps
 * of a skill can aim there. The first action extends the current velocity in a straight line,
 * while the second asks TargetPrediction for the meeting point with a shot. Both write the current
 * position if there is nothing to predict and still succeed, so the result doesn't tell whether a
 * prediction was made. The Skill classes hold the authored settings for these structs.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

/// <summary>Writes the position of an entity's point after some time, if the entity keeps its velocity.</summary>
public unsafe struct PredictPositionAction : INativeAction
{
    public Variable<EntitySelector> Target;

    /// <summary>The time in seconds.</summary>
    public Variable<float> Time;
    public ActorStaticDummyType Dummy;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref readonly var accessor = ref call.Context->Accessor;
        var target = call.GetEntity(Target);
        var position = accessor.GetDummyPosition(target, Dummy);
        // A null velocity leaves the position unchanged, so such an entity counts as standing.
        // Otherwise a velocity of (2, 0, 0) and a time of 1.5 move the point by (3, 0, 0).
        var velocity = accessor.GetVelocity(target, safety: true);
        if (velocity != null)
            position += velocity->Vector * call.Get(Time);
        call.Set(Write, position);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>Writes the point where a shot will meet an entity, or the entity's current position if it never will.</summary>
public unsafe struct PredictPositionFixedSpeedAction : INativeAction
{
    public Variable<EntitySelector> Target;
    public ActorStaticDummyType Dummy;
    public Variable<float3> From;
    public Variable<float> Speed;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref readonly var accessor = ref call.Context->Accessor;
        var target = call.GetEntity(Target);
        var position = accessor.GetDummyPosition(target, Dummy);
        var velocity = accessor.GetVelocity(target, safety: true);
        // With a path, PredictIntersection keeps only the distance of the straight prediction and
        // moves the target that far along its path.
        var path = accessor.Get<VertexPathRefComponent>(target, FastAccessorIndex.VertexPathRef, safety: true);
        // The out value is only taken on success, because a failed prediction can leave it zero or
        // not finite. For example, a shot from the origin with speed 10 meets a target at (0, 0,
        // 10) with velocity (5, 0, 0) after about 1.15 seconds, near (5.77, 0, 10).
        if (velocity != null && TargetPrediction.PredictIntersection(
            call.Get(From), position, velocity, call.Get(Speed), fixedTimeLead: false, path, out _, out var predicted))
            position = predicted;
        call.Set(Write, position);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillPredictPositionAction : NativeInstantWrapper<PredictPositionAction>
{
    public VariableEntitySelector Target = VariableEntitySelector.ConstantMySelf;
    public ActorStaticDummyType Dummy;

    /// <summary>The time in seconds.</summary>
    public VariableInfo<float> Delay = 1;
    public BlackboardIndexFloat3 Write;

    /// <summary>
    /// The fields are assigned one by one, as Delay feeds the field named Time.
    /// </summary>
    protected override void SetNativeData(ref PredictPositionAction data, in NativeActionCreateEssential essential) =>
        data = new() { Target = Target, Time = Delay, Dummy = Dummy, Write = Write };
}

public partial class SkillPredictPositionFixedSpeedAction : NativeInstantWrapper<PredictPositionFixedSpeedAction>
{
    public VariableEntitySelector Target = VariableEntitySelector.ConstantMySelf;
    public ActorStaticDummyType Dummy;
    public VariableInfo<float3> From = float3.Zero;

    /// <summary>The speed of the shot.</summary>
    public VariableInfo<float> Speed = 1;
    public BlackboardIndexFloat3 Write;
}
