/*
 * Marks the chosen entity for disposal and, if asked, also clears the id of its body. A missing
 * entity throws instead of failing, so success means the disposal was requested.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Disposes an entity without letting it die first.</summary>
public unsafe struct DisposeAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public bool DisposeBody;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        if (entity == null)
            throw new NullReferenceException($"Dispose target but {Entity} is null");
        entity->SetDispose();
        // Without DisposeBody the lookup is skipped. A null body is accepted, so an entity without
        // one is still disposed.
        var body = DisposeBody ? call.Accessor.GetBody(entity, safety: true) : null;
        if (body != null)
            body->Id = 0;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillDisposeAction : NativeInstantWrapper<DisposeAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>Whether the appearance is removed at once too.</summary>
    public bool DisposeBody = true;
}
