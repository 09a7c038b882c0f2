/*
 * Links workers with their workplaces, and reads or sets the state of a worker's work. The link is
 * held twice, as an OccupyWorkEntity on each side that names the other, so the same lookup works
 * from either end. CityRobotOccupyAction writes both sides, and GetOccupyWorkEntityAction follows
 * one of them and puts the result on the blackboard. The state of the work is kept apart from the
 * link, in RobotEntity, which the other two actions compare or overwrite.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Finds the worker of a workplace, or the workplace of a worker. Fails if there is none.</summary>
public struct GetOccupyWorkEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var other = call.GetComponent<OccupyWorkEntity>(Entity).Value;
        // Written before the result is checked, so after a failure the blackboard holds the
        // default entity and not the one from an earlier run.
        call.Set(Write, new EntitySerialized((EntityAbbr)other));
        return other == default ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetOccupyWorkEntityAction : NativeInstantWrapper<GetOccupyWorkEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexEntityAbbr Write;
}

/// <summary>Assigns a worker to a building or a pile of debris.</summary>
public unsafe struct CityRobotOccupyAction : INativeAction
{
    public Variable<EntitySelector> Build;
    public Variable<EntitySelector> Robot;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var build = call.GetEntity(Build);
        var robot = call.GetEntity(Robot);
        var worker = call.Accessor.Get<OccupyWorkEntity>(build, safety: true);
        var workplace = call.Accessor.Get<OccupyWorkEntity>(robot, safety: true);
        // Both components are checked before the first write, so a failure can't leave a link that
        // only one side knows.
        if (worker == null || workplace == null)
            return NativeActionNodeReturn.Failed;
        *worker = new(robot->Entity);
        *workplace = new(build->Entity);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillCityRobotOccupyAction : NativeInstantWrapper<CityRobotOccupyAction>
{
    public VariableEntitySelector Build = VariableEntitySelector.ConstantMySelf;
    public VariableEntitySelector Robot = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Fails unless a worker is in a certain state of its work.</summary>
public unsafe struct CityWorkStateCondition : INativeAction
{
    public Variable<EntitySelector> Entity;
    public CityWorkState State;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var worker = call.Accessor.Get<RobotEntity>(call.GetEntity(Entity), safety: true);
        // The null test has to come first, since the state is read through the pointer. An entity
        // without a RobotEntity fails like a worker in another state.
        return worker != null && worker->WorkState == State ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillCityWorkStateCondition : NativeInstantWrapper<CityWorkStateCondition>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public CityWorkState State;
}

/// <summary>Sets the state of a worker's work.</summary>
public unsafe struct SetCityWorkStateEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public CityWorkState State;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var worker = call.Accessor.Get<RobotEntity>(call.GetEntity(Entity), safety: true);
        if (worker == null)
            return NativeActionNodeReturn.Failed;
        // Overwrites the state without looking at the old one, so any order of states is accepted
        // here.
        worker->WorkState = State;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetCityWorkStateEntityAction : NativeInstantWrapper<SetCityWorkStateEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public CityWorkState State;
}
