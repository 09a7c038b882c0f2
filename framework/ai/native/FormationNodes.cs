using Framework.Actions;
using Framework.Combat;
using Framework.World;

namespace Framework.Ai;

/// <summary>Writes the position of a member's seat in its formation. Fails if the member has no seat.</summary>
public partial class GetFormationSeatPositionNode : NativeBehaviorNode<GetFormationSeatPositionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 Write = VariableInfoVector3.Blackboard(0, RoutineScope.Routine);
}

/// <summary>Succeeds once each time a member's seat has moved, and writes the new position.</summary>
public partial class IsFormationMovedNode : NativeBehaviorNode<IsFormationMovedAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public VariableInfoVector3 History = VariableInfoVector3.Blackboard(0, RoutineScope.Routine);
}
