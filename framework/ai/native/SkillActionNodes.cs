/*
 * Makes actions of the skill system usable as tree nodes by deriving one empty class per action
 * from NativeInstantSkillNode. The first type argument is the action and the second the skill type
 * that goes with it, so the two must be changed together. As the classes have no bodies, all that
 * a node does comes from the base class and this pair. The nodes don't call each other and share
 * no state here.
 */
using Framework.Actions;
using Framework.Combat;

namespace Framework.Ai;

// The actions of skills that trees can use too. A new one needs only a line here.

public class Vector2CalculateNode : NativeInstantSkillNode<Vector2CalculateAction, Vector2CalculateActionWrapper>;

/// <summary>
/// The vector size is part of the type names and not a parameter, so a change to the pair of one
/// size must be repeated for the other two.
/// </summary>
public class Vector3CalculateNode : NativeInstantSkillNode<Vector3CalculateAction, Vector3CalculateActionWrapper>;

public class Vector4CalculateNode : NativeInstantSkillNode<Vector4CalculateAction, Vector4CalculateActionWrapper>;

public class Vector2DistanceNode : NativeInstantSkillNode<Vector2DistanceAction, Vector2DistanceActionWrapper>;

public class Vector3DistanceNode : NativeInstantSkillNode<Vector3DistanceAction, Vector3DistanceActionWrapper>;

public class Vector4DistanceNode : NativeInstantSkillNode<Vector4DistanceAction, Vector4DistanceActionWrapper>;

public class Vector2DotNode : NativeInstantSkillNode<Vector2DotAction, Vector2DotActionWrapper>;

public class Vector3DotNode : NativeInstantSkillNode<Vector3DotAction, Vector3DotActionWrapper>;

public class Vector4DotNode : NativeInstantSkillNode<Vector4DotAction, Vector4DotActionWrapper>;

/// <summary>
/// The length actions have the word Length before the vector size, so a search for Vector2Length
/// finds this node but not its action.
/// </summary>
public class Vector2LengthNode : NativeInstantSkillNode<LengthVector2Action, LengthVector2ActionWrapper>;

public class Vector3LengthNode : NativeInstantSkillNode<LengthVector3Action, LengthVector3ActionWrapper>;

public class Vector4LengthNode : NativeInstantSkillNode<LengthVector4Action, LengthVector4ActionWrapper>;

public class Vector2NormalizeNode : NativeInstantSkillNode<Vector2NormalizeAction, Vector2NormalizeActionWrapper>;

public class Vector3NormalizeNode : NativeInstantSkillNode<Vector3NormalizeAction, Vector3NormalizeActionWrapper>;

public class Vector4NormalizeNode : NativeInstantSkillNode<Vector4NormalizeAction, Vector4NormalizeActionWrapper>;

/// <summary>
/// From here on the second type argument starts with Skill instead of ending in ActionWrapper. It
/// fills the same place in the pair.
/// </summary>
public class IntegerCompareNode : NativeInstantSkillNode<IntegerCompareAction, SkillIntegerCompareAction>;

public class FloatCompareNode : NativeInstantSkillNode<FloatCompareAction, SkillFloatCompareAction>;

public class ActorResourcesNumberComparerNode
    : NativeInstantSkillNode<ActorResourcesNumberComparerAction, SkillActorResourcesNumberComparerAction>;

public class SkillEntityExistenceActionNode : NativeInstantSkillNode<EntityExistConditionAction, SkillEntityExistConditionAction>;

/// <summary>Succeeds if an actor has any, all or none of some statuses.</summary>
public class ActorStatusConditionNode : NativeInstantSkillNode<StatusConditionAction, SkillActorStatusCondition>;

/// <summary>Succeeds if an actor has a single status, or lacks it.</summary>
public class ActorStatusConditionNodeWrapper : NativeInstantSkillNode<HasActorStatusCondition, SkillHasActorStatusConditionWrapper>;

/// <summary>
/// The action is nested in EntityReadAction, whose second argument is the type of the value: int
/// for a level, float3 for a position, Quaternion for a rotation. The skill type is passed without
/// this nesting.
/// </summary>
public class GetEntityLevelActionNode : NativeInstantSkillNode<EntityReadAction<GetEntityLevelAction, int>, SkillGetEntityLevelAction>;

/// <summary>
/// This action is passed directly, without EntityReadAction, so a name with Get doesn't tell which
/// form a node needs.
/// </summary>
public class GetEntityLivedTimeNode : NativeInstantSkillNode<GetEntityLivedTimeAction, SkillGetEntityLivedTimeAction>;

public class GetEntityNumberActionNode : NativeInstantSkillNode<GetEntityNumberAction, SkillGetEntityNumberAction>;

public class GetEntityResourceActionNode : NativeInstantSkillNode<GetEntityResourceAction, SkillGetEntityResourceAction>;

public class GetPositionActionNode : NativeInstantSkillNode<EntityReadAction<GetPositionAction, float3>, SkillGetPositionAction>;

public class GetRotationActionNode : NativeInstantSkillNode<EntityReadAction<GetRotationAction, Quaternion>, SkillGetRotationAction>;

/// <summary>
/// The value type is float3, as for a position, and not the Quaternion of GetRotationActionNode.
/// </summary>
public class GetRotationForwardActionNode
    : NativeInstantSkillNode<EntityReadAction<GetRotationForwardAction, float3>, SkillGetRotationForwardAction>;

public class GetFormationOccupiedNode : NativeInstantSkillNode<GetFormationOccupiedTRAction, SkillGetFormationOccupiedTRAction>;

public class GetOccupyWorkEntityNode : NativeInstantSkillNode<GetOccupyWorkEntityAction, SkillGetOccupyWorkEntityAction>;

public class SetActorStatusActionNode : NativeInstantSkillNode<SetActorStatusAction, SkillSetActorStatusAction>;

public class SetCityWorkStateNode : NativeInstantSkillNode<SetCityWorkStateEntityAction, SkillSetCityWorkStateEntityAction>;

/// <summary>
/// The skill type has no Int in its name, while those of the float variants name their value type.
/// </summary>
public class SetBlackboardIntActionNode : NativeInstantSkillNode<SetBlackboardIntAction, SkillSetBlackboardAction>;

public class SetBlackboardFloatActionNode : NativeInstantSkillNode<SetBlackboardFloatAction, SkillSetBlackboardFloatAction>;

public class SetBlackboardFloat2ActionNode : NativeInstantSkillNode<SetBlackboardFloat2Action, SkillSetBlackboardFloat2Action>;

public class SetBlackboardFloat3ActionNode : NativeInstantSkillNode<SetBlackboardFloat3Action, SkillSetBlackboardFloat3Action>;

public class SetBlackboardFloat4ActionNode : NativeInstantSkillNode<SetBlackboardFloat4Action, SkillSetBlackboardFloat4Action>;
