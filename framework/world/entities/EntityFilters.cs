namespace Framework.World;

/// <summary>The property of an entity that an entry of a filter tests.</summary>
public enum EntityMatchType { Id, TypeId, Classify, Relationship, LifeCycle }

/// <summary>The relation of the target to the observer.</summary>
[Flags]
public enum EntityRelationshipFilter
{
    Parent = 1,
    Ancestor = 2,
    Group = 4,
    GroupAncestor = 8,
    Sibling = 16,
    MemberSibling = Sibling,
    Children = 32,
    Descendant = 64,
    Members = 128,
    MembersDescendant = 256,
}

[Flags]
public enum EntityFilterCombinationOption : byte { Inverse = 1 }

/// <summary>One test of a filter. The low three bits of the options hold the match type.</summary>
public readonly record struct EntityFilterEntry(byte Options, int Value)
{
    public const byte MachType = 7;
    public const byte Exclude = 8;
    public const byte LogicAnd = 16;

    public EntityFilterEntry(EntityMatchType type, int value, bool exclude = false, bool andNext = false)
        : this((byte)((int)type | (exclude ? Exclude : 0) | (andNext ? LogicAnd : 0)), value) { }

    public EntityMatchType Type => (EntityMatchType)(Options & MachType);

    public bool IsExclude => (Options & Exclude) != 0;

    /// <summary>Whether the next entry must pass as well, or is an alternative.</summary>
    public bool IsAnd => (Options & LogicAnd) != 0;
}

/// <summary>
/// Up to six tests of an entity, as another one sees it, combined from left to right. Without tests every entity passes.
/// </summary>
public unsafe struct EntityFilterCombination
{
    public const int MAX = 6;

    private readonly byte _count;
    private readonly EntityFilterCombinationOption _option;
    private fixed byte _options[MAX];
    private fixed int _values[MAX];

    public EntityFilterCombination(EntityFilterCombinationOption option, params ReadOnlySpan<EntityFilterEntry> entries)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(entries.Length, MAX, nameof(entries));
        _count = (byte)entries.Length;
        _option = option;
        for (var i = 0; i < entries.Length; i++)
        {
            _options[i] = entries[i].Options;
            _values[i] = entries[i].Value;
        }
    }

    public readonly int Count => _count;

    /// <summary>Whether all entities pass.</summary>
    public readonly bool IsEmpty => _count == 0 && !IsInverse;

    /// <summary>Whether the result of the tests is inverted.</summary>
    public readonly bool IsInverse => (_option & EntityFilterCombinationOption.Inverse) != 0;

    public readonly EntityFilterEntry this[int index] =>
        (uint)index < _count ? new(_options[index], _values[index]) : throw new IndexOutOfRangeException();

    public static EntityFilterCombination CreateByClassifyFilter(EntityClassifyFilter filter) =>
        new(0, new EntityFilterEntry(EntityMatchType.Classify, (int)filter.Value, andNext: true));

    /// <summary>
    /// Tests an entity that isn't in a world, of which little is known. Unlike the full test, it stops at a failed entry that had to pass,
    /// and otherwise only the last entry counts.
    /// </summary>
    public readonly bool Pass_Simple(EntityClassify classify, int id, int typeId, EntityCamp relativeCamp)
    {
        var passes = true;
        for (var i = 0; i < _count; i++)
        {
            var entry = this[i];
            passes = PassFilter_Simple(entry, classify, id, typeId, relativeCamp) != entry.IsExclude;
            if (entry.IsAnd && !passes)
                break;
        }
        return passes != IsInverse;
    }

    private static bool PassFilter_Simple(EntityFilterEntry entry, EntityClassify classify, int id, int typeId, EntityCamp relativeCamp) =>
        entry.Type switch
        {
            EntityMatchType.Id => id == entry.Value,
            EntityMatchType.TypeId => typeId == entry.Value,
            EntityMatchType.Classify => new EntityClassifyFilter(entry.Value).Have(relativeCamp, classify),
            _ => throw new NotImplementedException(),
        };

    /// <summary>Whether the target passes, as the master sees it. A missing target fails each test.</summary>
    public readonly bool Pass(EntityNode* master, EntityNode* target)
    {
        var passes = true;
        var isAnd = true;
        for (var i = 0; i < _count; i++)
        {
            var entry = this[i];
            var one = (target != null && PassFilter(master, target, entry.Type, entry.Value)) != entry.IsExclude;
            passes = isAnd ? passes && one : passes || one;
            isAnd = entry.IsAnd;
        }
        return passes != IsInverse;
    }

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
        if (Wants(EntityRelationshipFilter.Sibling) &&
            ((master->Parent.NotNull && master->Parent == target->Parent) || (master->Group.NotNull && master->Group == target->Group)))
            return true;
        if (Wants(EntityRelationshipFilter.Children) && target->Parent == master->Entity)
            return true;
        if (Wants(EntityRelationshipFilter.Descendant))
            throw new NotImplementedException();
        if (Wants(EntityRelationshipFilter.Members) && target->Group == master->Entity)
            return true;
        return Wants(EntityRelationshipFilter.MembersDescendant) ? throw new NotImplementedException() : false;

        bool Wants(EntityRelationshipFilter relation) => (relations & relation) != 0;
    }

    private static bool IsAbove(EntityNode* node, EntityNode* sought, bool areGroups)
    {
        do
            node = (areGroups ? node->Group : node->Parent).By(node, safety: false);
        while (node != null && node != sought);
        return node != null;
    }
}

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

/// <summary>How a value within a range is turned into a score.</summary>
[Flags]
public enum EvaluatorByValueRangeOptions
{
    /// <summary>Small values get the higher score.</summary>
    MinFirst = 1,
    InvalidOutOfRange = 2,
}

public static class EvaluatorByValueRangeOptionsUtility
{
    public static bool Has(this EvaluatorByValueRangeOptions options, EvaluatorByValueRangeOptions flag) => (options & flag) != 0;
}
