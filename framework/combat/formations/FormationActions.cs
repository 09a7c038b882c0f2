using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

// The actions with which skills and minds use formations. The first three work on a group, the others on one of its members.

/// <summary>Writes the index of the seat that the next member would get. Fails if all seats are taken.</summary>
public unsafe struct FindAvailableFormationSeatAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var formation = call.GetComponent<GroupFormationComponent>(Entity).Formation;
        if (formation.IsNull)
            throw new InvalidOperationException("Formation Is Null");
        if (formation.IsFull)
            return NativeActionNodeReturn.Failed;
        call.Set(Write, formation.GetFree(0));
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillFindAvailableFormationSeatAction : SkillNativeConditionWrapper<FindAvailableFormationSeatAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexInt Write;
}

/// <summary>Writes the position and rotation of a group's seat by its index, which must be below the number of members.</summary>
public unsafe struct GetFormationTRAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<int> Index;
    public BlackboardAccessor WritePosition;
    public BlackboardAccessor WriteRotation;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var formation = call.GetComponent<GroupFormationComponent>(Entity).Formation;
        var index = call.Get(Index);
        if (formation.IsNull || (uint)index >= (uint)formation.Count)
            throw new IndexOutOfRangeException($"{index} Is OutOf Formation Count");
        call.Set(WritePosition, formation.Array[index].Position);
        call.Set(WriteRotation, formation.Array[index].Rotation);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetFormationTRAction : NativeInstantWrapper<GetFormationTRAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<int> Index = 0;
    public BlackboardIndexFloat3 WritePosition;
    public BlackboardIndexFloat4 WriteRotation;
}

/// <summary>Sets the position of a group's formation. A formation with a layout returns to its own position.</summary>
public unsafe struct SetFormationPositionAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<float3> Position;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var formation = call.GetComponent<GroupFormationComponent>(Entity).Formation;
        if (formation.IsNull)
            throw new InvalidOperationException("Formation Is Null");
        formation.Position = call.Get(Position);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetFormationPositionAction : NativeInstantWrapper<SetFormationPositionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<float3> Position = float3.Zero;
}

/// <summary>Writes the position and rotation of a member's seat. Fails if the member has no seat.</summary>
public unsafe struct GetFormationOccupiedTRAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor WritePosition;
    public BlackboardAccessor WriteRotation;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (!FormationSeats.TryFind(call, Entity, out var seat))
            return NativeActionNodeReturn.Failed;
        call.Set(WritePosition, seat.Position);
        call.Set(WriteRotation, seat.Rotation);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetFormationOccupiedTRAction : NativeInstantWrapper<GetFormationOccupiedTRAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexFloat3 WritePosition;
    public BlackboardIndexFloat4 WriteRotation;
}

/// <summary>Writes the position of a member's seat, for behaviour trees. Fails if the member has no seat.</summary>
public unsafe struct GetFormationSeatPositionAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    /// <summary>The address for the position. Its constant is ignored.</summary>
    public Variable<float3> Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (!FormationSeats.TryFind(call, Entity, out var seat))
            return NativeActionNodeReturn.Failed;
        call.Set(Write.Accessor, seat.Position);
        return NativeActionNodeReturn.Succeed;
    }
}

/// <summary>Succeeds once each time a member's seat has moved, and writes the new position. For behaviour trees.</summary>
public unsafe struct IsFormationMovedAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    /// <summary>The address for the position. Its constant is ignored.</summary>
    public Variable<float3> History;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (!FormationSeats.TryFind(call, Entity, out var seat) || call.Track->Stack.ReadData<int>(0) == seat.Version)
            return NativeActionNodeReturn.Failed;
        call.Set(History.Accessor, seat.Position);
        call.Track->Stack.PushData(0, seat.Version);
        return NativeActionNodeReturn.Succeed;
    }
}

internal static unsafe class FormationSeats
{
    /// <summary>Finds the seat of a member. False if it has lost its seat to another one.</summary>
    public static bool TryFind(in NativeActionCall call, in Variable<EntitySelector> entity, out GroupFormationSeat seat)
    {
        var member = call.GetEntity(entity);
        var formation = call.Context->Accessor.Get<GroupFormationOccupier>(member, FastAccessorIndex.FormationOccupier)->Group;
        if (formation.IsNull)
            throw new NullReferenceException($"{member->Entity} belongs to no formation.");
        var index = formation.Find(member);
        seat = index >= 0 ? formation.Array[index] : default;
        return index >= 0;
    }
}
