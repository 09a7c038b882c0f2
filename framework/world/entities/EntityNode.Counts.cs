using Engine.Entities;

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
                sum += child->CountIn(accessor)->Value;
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
                sum += Math.Max(1, member->CountIn(accessor)->Value);
        }
        return sum;
    }

    internal readonly EntityCount* CountIn(EntityAccessor accessor)
    {
        var chunk = (Chunk*)accessor.Chunks[Accessor.Chunk]->Chunk;
        var archetype = chunk->Archetype;
        var place = new ReadOnlySpan<int>(archetype->Types, archetype->TypesCount).IndexOf(ComponentRegistry.IndexOf<EntityCount>());
        if (place < 0)
            throw new ArgumentException($"{Entity} doesn't have component {nameof(EntityCount)}");
        return (EntityCount*)((byte*)chunk + Chunk.DataOffset + archetype->Offsets[place]) + Accessor.Index;
    }
}
