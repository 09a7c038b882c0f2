/*
 * Looks up an entity's current target, checks that it meets the required level and writes it to
 * the blackboard. The status tells whether a target was found, or the opposite if inverted.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Finds the target of an entity. Fails if there is none, or, if inverted, if there is one.</summary>
public unsafe struct GetEntityTargetAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityRequireLevel Require;
    public BlackboardAccessor Write;
    public bool Inverse;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var target = call.Accessor.GetTarget(call.GetEntity(Entity))->Value;
        var found = call.Context->Nodes.TryGet(target, out _, Require);
        // Without a target the blackboard keeps its earlier value. The write doesn't depend on
        // Inverse, so an inverted call that finds a target stores it and then fails.
        if (found)
            call.Set(Write, new EntitySerialized(target));
        return found != Inverse ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillGetEntityTargetAction : NativeInstantWrapper<GetEntityTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityRequireLevel Require = EntityRequireLevel.MustAlive;
    public BlackboardIndexEntityAbbr Write;
    public bool Inverse;
}
