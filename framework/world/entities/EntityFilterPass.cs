/*
 * Decides whether one entity passes a compiled filter as another sees it, and derives a new
 * entity's camp from the nodes around it. Pass folds the results of PassFilter over the entries in
 * stored order; relationship entries go on to RelationFilter, which climbs parent or group links
 * through IsAbove. Master and target must share a world, since handles resolve by index relative
 * to a node.
 */
namespace Framework.World;

public unsafe partial struct EntityFilterCombination
{
    /// <summary>Whether the target passes, as the master sees it. A missing target fails each test.</summary>
    public readonly bool Pass(EntityNode* master, EntityNode* target)
    {
        var passes = true;
        // Starting with true and AND lets the first entry alone decide.
        var isAnd = true;
        for (var i = 0; i < _count; i++)
        {
            var entry = this[i];
            // A null target is never read, and an excluding entry turns its failure into a pass.
            var one = (target != null && PassFilter(master, target, entry.Type, entry.Value)) != entry.IsExclude;
            // There is no precedence: A or B and C means (A or B) and C.
            passes = isAnd ? passes && one : passes || one;
            isAnd = entry.IsAnd;
        }
        return passes != IsInverse;
    }

    /// <summary>
    /// The target must not be null. A LifeCycle value holds one bit per state, so 5 accepts states
    /// 0 and 2.
    /// </summary>
    public static bool PassFilter(EntityNode* master, EntityNode* target, EntityMatchType type, int value) => type switch
    {
        EntityMatchType.Id => target->Id == value,
        EntityMatchType.TypeId => target->TypeId == value,
        EntityMatchType.Classify => new EntityClassifyFilter((uint)value).Have(master->Classify.Camp, target->Classify),
        EntityMatchType.Relationship => RelationFilter(master, target, (EntityRelationshipFilter)value),
        EntityMatchType.LifeCycle => (value & (1 << (int)target->LiveState)) != 0,
        _ => throw new NotImplementedException(),
    };

    /// <summary>Whether the target has one of these relations to the master. Descendants are not supported.</summary>
    public static bool RelationFilter(EntityNode* master, EntityNode* target, EntityRelationshipFilter relations)
    {
        if (Wants(EntityRelationshipFilter.Parent) && master->Parent == target->Entity)
            return true;
        if (Wants(EntityRelationshipFilter.Ancestor) && IsAbove(master, target, areGroups: false))
            return true;
        if (Wants(EntityRelationshipFilter.Group) && master->Group == target->Entity)
            return true;
        if (Wants(EntityRelationshipFilter.GroupAncestor) && IsAbove(master, target, areGroups: true))
            return true;
        // Without the NotNull checks, two nodes that both lack a parent would count as siblings.
        if (Wants(EntityRelationshipFilter.Sibling) &&
            ((master->Parent.NotNull && master->Parent == target->Parent) || (master->Group.NotNull && master->Group == target->Group)))
            return true;
        if (Wants(EntityRelationshipFilter.Children) && target->Parent == master->Entity)
            return true;
        // Reached only if no relation above matched, so Children with Descendant still accepts a
        // direct child.
        if (Wants(EntityRelationshipFilter.Descendant))
            throw new NotImplementedException();
        if (Wants(EntityRelationshipFilter.Members) && target->Group == master->Entity)
            return true;
        return Wants(EntityRelationshipFilter.MembersDescendant) ? throw new NotImplementedException() : false;

        bool Wants(EntityRelationshipFilter relation) => (relations & relation) != 0;
    }

    private static bool IsAbove(EntityNode* node, EntityNode* sought, bool areGroups)
    {
        // Climbs before comparing, so the start node isn't tested first. A null link ends the
        // walk; a handle to a destroyed entity throws.
        do
            node = (areGroups ? node->Group : node->Parent).By(node, safety: false);
        while (node != null && node != sought);
        return node != null;
    }
}

/// <summary>
/// Reads only the node that the setting names, so the others may be null.
/// </summary>
public static unsafe class CampSettingHelper
{
    /// <summary>The camp of a new entity. The node that the setting names must exist.</summary>
    public static EntityCamp GetCamp(SpawnEntityCamp setting, EntityNode* parent, EntityNode* group, EntityNode* target) => setting switch
    {
        SpawnEntityCamp.Parent => parent->Classify.Camp,
        SpawnEntityCamp.ParentInverse => parent->Classify.CampInverse,
        SpawnEntityCamp.Group => group->Classify.Camp,
        SpawnEntityCamp.GroupInverse => group->Classify.CampInverse,
        SpawnEntityCamp.Target => target->Classify.Camp,
        SpawnEntityCamp.TargetInverse => target->Classify.CampInverse,
        SpawnEntityCamp.FixedA => EntityCamp.CampA,
        SpawnEntityCamp.FixedB => EntityCamp.CampB,
        _ => EntityCamp.Neutral,
    };
}
