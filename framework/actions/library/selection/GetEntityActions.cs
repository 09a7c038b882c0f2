/*
 * Finds one entity by searching the node list of the world in index order. Both actions end in
 * GetEntityAction.Find, which writes the first match in serialized form. One brings a filter from
 * an asset and an entity as the viewpoint, the other builds a filter from an id.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Finds the first entity of the world that passes a filter, as another entity sees it. Fails if there is none.</summary>
public unsafe struct GetEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityFilterCombination Filter;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) => Find(call, call.GetEntity(Entity), Filter, Write);

    /// <summary>
    /// Stops at the first match, so among several the one with the lowest index wins, not the
    /// nearest. Without a match it returns Failed and leaves the blackboard untouched; an older
    /// value may still be there.
    /// </summary>
    internal static NativeActionNodeReturn Find(
        in NativeActionCall call, EntityNode* master, in EntityFilterCombination filter, BlackboardAccessor write)
    {
        var nodes = call.Context->Nodes;
        for (var i = 0; i < nodes.Max; i++)
        {
            // The order matters: node is usable for the filter only after TryIterate has accepted
            // the index.
            if (!nodes.TryIterate(i, out var node, EntityRequireLevel.NotDispose) || !filter.Pass(master, node))
                continue;
            call.Set(write, new EntitySerialized(node));
            return NativeActionNodeReturn.Succeed;
        }
        return NativeActionNodeReturn.Failed;
    }
}

public class SkillGetEntityAction : NativeInstantWrapper<GetEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityFilterCombinationAsset? Filter;
    public BlackboardIndexEntityAbbr Write;

    protected override void SetNativeData(ref GetEntityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write };
}

/// <summary>Finds the first entity of a kind. Fails if there is none.</summary>
public unsafe struct SkillGetEntityById : INativeAction
{
    public Variable<int> Id;
    public BlackboardAccessor Write;

    /// <summary>
    /// A kind is matched by its id alone, so no entity serves as the viewpoint and master is null.
    /// </summary>
    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        GetEntityAction.Find(call, null, new(0, new EntityFilterEntry(EntityMatchType.Id, call.Get(Id))), Write);
}

public partial class SkillGetEntityByIdAction : NativeInstantWrapper<SkillGetEntityById>
{
    public VariableEntityReference Id = new();
    public BlackboardIndexEntityAbbr Write;
}
