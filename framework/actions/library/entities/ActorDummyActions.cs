/*
 * Finds where the points of an actor are and writes the results to the blackboard. Each action
 * resolves its entity and asks the accessor for the point. GetActorDummyAction also chooses a
 * rotation by the way the point follows the actor, and derives the forward direction from it. The
 * other two write a single vector, a position or an offset. None has a failing branch, so the
 * result doesn't tell whether the actor defines the point.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Finds the position and the direction of one of an actor's points, such as its muzzle.</summary>
public unsafe struct GetActorDummyAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ActorStaticDummyType Dummy;
    public BlackboardAccessor WritePosition;
    public BlackboardAccessor WriteRotation;
    public BlackboardAccessor WriteForward;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var dummies = Dummy == ActorStaticDummyType.ROOT
            ? null
            : call.Accessor.Get<ActorStaticDummies>(entity, FastAccessorIndex.Dummies, safety: true);
        // Null stands for the root, which isn't looked up, and for an actor without dummies. Both
        // follow the actor's rotation.
        var follow = dummies == null ? ActorStaticDummyFollowType.Rotation : dummies->Get(Dummy).Follow;
        // A point that follows nothing keeps the world's axes. Follow types other than None and
        // Rotation use the actor's facing, and so would a newly added one.
        var rotation = follow switch
        {
            ActorStaticDummyFollowType.None => Quaternion.Identity,
            ActorStaticDummyFollowType.Rotation => call.Accessor.GetRotation(entity)->Value,
            _ => call.Accessor.GetFacing(entity)->Value,
        };
        // The follow type chosen above affects only the rotation and the forward direction, not
        // this call.
        call.Set(WritePosition, call.Accessor.GetDummyPosition(entity, Dummy));
        call.Set(WriteRotation, rotation);
        // Turns the Z axis by the same rotation that was just written, so the two values agree.
        // For a point that follows nothing, this gives (0, 0, 1).
        call.Set(WriteForward, Mathematics.Rotate(rotation, float3.UnitZ));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetActorDummyAction : NativeInstantWrapper<GetActorDummyAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ActorStaticDummyType Dummy;
    public BlackboardIndexFloat3 WritePosition;
    public BlackboardIndexFloat4 WriteRotation;
    public BlackboardIndexFloat3 WriteForward;
}

/// <summary>Finds the position of one of an actor's points.</summary>
public unsafe struct GetActorDummyPositionAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ActorStaticDummyType Dummy;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Set(Write, call.Accessor.GetDummyPosition(call.GetEntity(Entity), Dummy));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetActorDummyPositionAction : NativeInstantWrapper<GetActorDummyPositionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ActorStaticDummyType Dummy;
    public BlackboardIndexFloat3 Write;
}

/// <summary>Finds the offset from an actor's foot to one of its points, with the actor's current rotation.</summary>
public unsafe struct GetActorDummyOffsetAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ActorStaticDummyType Dummy;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // The offset holds for the rotation at the time of the call, so it must be found again
        // after the actor has turned.
        call.Set(Write, call.Accessor.GetDummyOffset(call.GetEntity(Entity), Dummy));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetActorDummyOffsetAction : NativeInstantWrapper<GetActorDummyOffsetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ActorStaticDummyType Dummy;
    public BlackboardIndexFloat3 Write;
}
