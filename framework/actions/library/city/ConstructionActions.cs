/*
 * Sets, starts and reports the construction of a building. ConstructionState holds the stage and
 * the kind of work, and ConstructionTimer holds the frames. SetBuildActorStatusAction writes the
 * state, BuildingEntityAction raises the timer's Start flag, and
 * SelectConstructionTimerEntityCountAction turns the timer into two numbers on the blackboard. The
 * state must be UnderConstruction before BuildingEntityAction can succeed.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Marks that a worker is building. Fails if the building isn't under construction.</summary>
public unsafe struct BuildingEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var building = call.GetEntity(Entity);
        var state = call.Accessor.Get<ConstructionState>(building, safety: true);
        var timer = call.Accessor.Get<ConstructionTimer>(building, safety: true);
        if (state == null || timer == null || state->StateType != ConstructionStateType.UnderConstruction)
            return NativeActionNodeReturn.Failed;
        // Only raises the flag. Running the action again during construction leaves it raised and
        // succeeds again.
        timer->Start = true;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillBuildingEntityAction : NativeInstantWrapper<BuildingEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Sets the type and the state of a building's construction work.</summary>
public struct SetBuildActorStatusAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ConstructionStateType Type;
    public ConstructionWorkType Work;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<ConstructionState>(Entity).Set(Type, Work);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillSetBuildActorStatusActionAction : NativeInstantWrapper<SetBuildActorStatusAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ConstructionStateType Type;
    public ConstructionWorkType work = ConstructionWorkType.None;

    /// <summary>
    /// Replaces the data as a whole, so a field that is left out of this initializer would stay at
    /// its default. The wrapper's work fills the action's Work.
    /// </summary>
    protected override void SetNativeData(ref SetBuildActorStatusAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Type = Type, Work = work };
}

/// <summary>Writes the finished and the total frames of a construction.</summary>
public unsafe struct SelectConstructionTimerEntityCountAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Current;
    public BlackboardAccessor Max;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var timer = call.Accessor.Get<ConstructionTimer>(call.GetEntity(Entity), safety: true);
        // Fails before the first write, so Current and Max keep what they held.
        if (timer == null)
            return NativeActionNodeReturn.Failed;
        // Timer holds the frames that are left, so the finished ones are the difference: with End
        // 300 and Timer 120, Current becomes 180 and Max 300.
        call.Set(Current, timer->End - timer->Timer);
        call.Set(Max, timer->End);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSelectConstructionTimerEntityCountAction : NativeInstantWrapper<SelectConstructionTimerEntityCountAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexInt Current;
    public BlackboardIndexInt Max;
}
