/*
 * Sets an entity's rotation at once, either from a quaternion or from a direction to look in. Both
 * actions write straight to the Rotation component and replace the earlier rotation rather than
 * turning further from it. Both succeed in every case that returns.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the rotation of an entity.</summary>
public struct SetEntityRotationAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<Quaternion> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<Rotation>(Entity).Value = call.Get(Value);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetEntityRotationAction : NativeInstantWrapper<SetEntityRotationAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// Left at its default, this clears the entity's rotation to the identity.
    /// </summary>
    public VariableInfo<Quaternion> Value = Quaternion.Identity;
}

/// <summary>Turns an entity in a direction. A zero vector changes nothing.</summary>
public struct SetEntityRotationByForwardAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<float3> Value;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var rotation = ref call.GetComponent<Rotation>(Entity);
        // The rotation is written only if a look rotation could be made from the direction.
        // Otherwise the old one stays and the action still succeeds, so the status doesn't tell
        // whether the entity turned.
        if (CombatUtility.TryLook(call.Get(Value), out var look))
            rotation.Value = look;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetEntityRotationByForwardAction : NativeInstantWrapper<SetEntityRotationByForwardAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The direction, with a length of 1.</summary>
    public VariableInfo<float3> Value = float3.UnitZ;
}
