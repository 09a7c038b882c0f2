namespace Framework.World;

public unsafe partial struct EntityNode
{
    /// <summary>The sum of the counts of all children that pass the filter.</summary>
    public static int ChildrenFilter(EntityNode* node, EntityAccessor accessor, EntityClassifyFilter filter)
    {
        var sum = 0;
        foreach (EntityNode* child in node->Children)
        {
            if (filter.Have(child->Classify))
                sum += accessor.Get<EntityCount>(child)->Value;
        }
        return sum;
    }

    /// <summary>The sum of the counts of all members that pass the filter. Each member counts for one at least.</summary>
    public static int MemberFilter(EntityNode* node, EntityAccessor accessor, EntityClassifyFilter filter)
    {
        var sum = 0;
        foreach (EntityNode* member in node->Members)
        {
            if (filter.Have(member->Classify))
                sum += Math.Max(1, accessor.Get<EntityCount>(member)->Value);
        }
        return sum;
    }
}
