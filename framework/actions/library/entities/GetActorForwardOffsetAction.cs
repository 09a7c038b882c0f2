/*
 * Computes a point at an offset from an actor, and writes it together with the rotation used and
 * its forward direction. The offset is given in the actor's own axes and turned by either the
 * body's rotation or the facing, as Type selects. All three outputs come from that one rotation,
 * so they agree with each other.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>The rotation that an offset follows: that of the actor, or of its head or weapon.</summary>
public enum ActorForwardType { Rotation, Facing }

/// <summary>Finds a point beside an actor, with the actor's current rotation.</summary>
public unsafe struct GetActorForwardOffsetAction : INativeAction
{
    public ActorForwardType Type;
    public Variable<EntitySelector> Entity;
    public Variable<float3> Offset;
    public BlackboardAccessor WritePosition;
    public BlackboardAccessor WriteQuaternion;
    public BlackboardAccessor WriteForward;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var position = call.Accessor.GetTranslation(entity)->Value;
        var offset = call.Get(Offset);
        var rotation = Type == ActorForwardType.Rotation
            ? call.Accessor.GetRotation(entity)->Value
            : call.Accessor.GetFacing(entity)->Value;
        // Rotating before adding keeps the offset relative to the actor. At (1, 0, 2) with the
        // identity rotation, an offset of (0, 0, 3) gives (1, 0, 5).
        call.Set(WritePosition, position + Mathematics.Rotate(rotation, offset));
        call.Set(WriteQuaternion, rotation);
        // Independent of the offset, so it isn't the direction from the actor to the point.
        call.Set(WriteForward, Mathematics.Rotate(rotation, float3.UnitZ));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class GetActorForwardOffset : NativeInstantWrapper<GetActorForwardOffsetAction>
{
    public ActorForwardType Type;
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<float3> Offset = float3.Zero;
    public BlackboardIndexFloat3 WritePosition;
    public BlackboardIndexFloat4 WriteQuaternion;
    public BlackboardIndexFloat3 WriteForward;
}
