/*
 * Copies the owner and the index from an entity's path reference to the blackboard, where later
 * actions can read them.
 */
using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>Writes the path that an entity follows: its owner and its index.</summary>
public struct GetVertexPathRefAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor WriteEntity;
    public BlackboardAccessor WriteIndex;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var path = ref call.GetComponent<VertexPathRefComponent>(Entity);
        call.Set(WriteEntity, new EntitySerialized(path.RefEntity));
        // A negative index stands for a random choice until InitializeRefJob has bound the walker
        // and stored the chosen one, so reading earlier can yield -1.
        call.Set(WriteIndex, path.RefIndex);
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillGetVertexPathRefAction : NativeInstantWrapper<GetVertexPathRefAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public BlackboardIndexEntityAbbr WriteEntity;
    public BlackboardIndex<int> WriteIndex;
}
