using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>Finds the skills of an entity among its children.</summary>
public static unsafe class SkillTypeHelper
{
    /// <summary>The filter for all skills.</summary>
    private static readonly ClassifyFilter SkillFilter = ClassifyHelper.GetClassifyFilter([
        new EntityTypeFilterSegment { Value = EntityTypeFilter.Accessory },
        new AccessoryTypeFilterSegment { Value = AccessoryTypeFilter.Skill },
    ]);

    public static readonly EntityClassifyFilter FuryFilter = GetFilter(SkillTypeFilter.Fury);

    public static readonly EntityClassifyFilter AttackFilter = GetFilter(SkillTypeFilter.MainAttack);

    public static EntityNode* Find(EntityNode* entity, SkillType type) => Find(entity, (SkillTypeFilter)(1 << (int)type));

    /// <summary>The newest skill of an entity with one of these types, or null.</summary>
    public static EntityNode* Find(EntityNode* entity, SkillTypeFilter types) =>
        EntityNode.GetFirstFilterChild(entity, GetFilter(types)).By(entity, safety: false);

    private static EntityClassifyFilter GetFilter(SkillTypeFilter types)
    {
        var segment = new SkillTypeFilterSegment { Value = types };
        return (ClassifyFilter)(SkillFilter & ClassifyHelper.GetClassifyFilter(segment.BitStart, segment.BitCount, segment.BitValue));
    }
}
