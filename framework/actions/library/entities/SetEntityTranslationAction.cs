/*
 * Writes a position straight into an entity's Translation component. The value is the new position
 * itself, not a distance added to the old one.
 */
using Engine.Entities;
using Framework.World;

namespace Framework.Actions;

/// <summary>Moves an entity to another position at once.</summary>
public struct SetEntityTranslationAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<float3> Position;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<Translation>(Entity).Value = call.Get(Position);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSetEntityTranslationAction : NativeInstantWrapper<SetEntityTranslationAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// Left at its default, this puts the entity at the origin.
    /// </summary>
    public VariableInfo<float3> Position = float3.Zero;
}
