/*
 * Marks an entity for reset and can spread this to its children, its members or both. The list
 * serves as a queue and as a record of what was already reached: the loop handles one entry while
 * Add appends further ones behind it. With both options off, only the entity itself is reset.
 */
using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

/// <summary>Resets an entity, and optionally all its descendants.</summary>
public unsafe struct ResetEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public bool IncludeChildren;
    public bool IncludeMembers;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        if (entity == null)
            throw new NullReferenceException($"Reset target but {Entity} is null");
        var asked = new UnmanagedList<EntityAbbr>(16, AllocatorKind.Temporary);
        try
        {
            asked.Add(entity);
            // Count is read again each round, so entries appended meanwhile are handled too, level
            // by level.
            for (var i = 0; i < asked.Count; i++)
            {
                var node = call.Context->Nodes[asked.Get(i)];
                node->SetReset();
                if (IncludeChildren)
                    Add(asked, node->Children);
                if (IncludeMembers)
                    Add(asked, node->Members);
            }
        }
        finally { asked.Dispose(); }
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>Adds entities to the list, each only once: a group may be the child of one of its members.</summary>
    private static void Add(UnmanagedList<EntityAbbr> asked, EntityNodeWalk nodes)
    {
        foreach (EntityNode* node in nodes)
        {
            if (node->Disposed)
                return;
            // This check is what ends the loop when relations form a circle. If A has child G and
            // G has member A, A is already listed when G is handled and isn't added again.
            if (!asked.AsArray().AsSpan().Contains(node))
                asked.Add(node);
        }
    }
}

public partial class SkillResetEntityAction : NativeInstantWrapper<ResetEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public bool IncludeChildren = true;
    public bool IncludeMembers;
}
