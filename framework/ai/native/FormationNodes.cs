using Framework.Actions;
using Framework.Combat;
using Framework.World;

namespace Framework.Ai;

/// <summary>Writes where a member's seat in its formation is. It fails when the member has none.</summary>
public class GetFormationSeatPositionNode : NativeBehaviorNode<GetFormationSeatPositionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 Write = VariableInfoVector3.Blackboard(0, RoutineScope.Routine);

    protected override void InitializeNativeData(ref GetFormationSeatPositionAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Write = Write };
}

/// <summary>Succeeds once whenever a member's seat has got another place, and writes that.</summary>
public class IsFormationMovedNode : NativeBehaviorNode<IsFormationMovedAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 History = VariableInfoVector3.Blackboard(0, RoutineScope.Routine);

    protected override void InitializeNativeData(ref IsFormationMovedAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, History = History };
}
