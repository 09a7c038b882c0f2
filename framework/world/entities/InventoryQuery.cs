using System.Runtime.CompilerServices;

namespace Framework.World;

/// <summary>
/// Checks whether an entity has enough of something among its children, and then takes it from them. Both must happen in one tick, before
/// the children change.
/// </summary>
public unsafe struct InventoryQuery(EntityMatchType matchType, int matchValue, int need)
{
    public const int Capacity = 12;

    private Slots _slots;
    private ushort _abbrs;
    private readonly ushort _matchType = (ushort)matchType;

    /// <summary>The kind, type or category filter that the children must match.</summary>
    public readonly int MatchValue = matchValue;
    public readonly int Need = need;

    /// <summary>How many were found, counted up to the child that made them enough.</summary>
    public int Find { get; private set; }

    /// <summary>How many children were counted.</summary>
    public readonly int Abbrs => _abbrs;

    public readonly EntityMatchType MatchType => (EntityMatchType)_matchType;

    public readonly EntityAbbr this[int index] => _slots[..Abbrs][index];

    public void Add(EntityAbbr entity)
    {
        if (_abbrs == Capacity)
            throw new OutOfMemoryException();
        _slots[_abbrs++] = entity;
    }

    /// <summary>Whether the owner has what is needed.</summary>
    public bool Execute(EntityNode* owner, EntityAccessor accessor)
    {
        _abbrs = 0;
        Find = 0;
        foreach (EntityNode* child in owner->Children)
        {
            var count = _Matched(child, accessor);
            if (count <= 0)
                continue;
            Find += (ushort)count;
            Add(child);
            if (Find >= Need)
                return true;
        }
        return false;
    }

    /// <summary>Takes what was found from the children. Children with a count of 0 remain.</summary>
    public readonly void Consume(EntityNode* owner, EntityAccessor accessor)
    {
        var rest = Math.Min(Need, Find);
        for (var i = 0; i < _abbrs && rest > 0; i++)
        {
            var count = accessor.Get<EntityCount>(this[i].By(owner, safety: false));
            var taken = Math.Min(rest, count->Value);
            count->Value -= taken;
            rest -= taken;
        }
    }

    private readonly int _Matched(EntityNode* node, EntityAccessor accessor)
    {
        var matches = !node->NeedDispose && MatchType switch
        {
            EntityMatchType.Id => node->Id == MatchValue,
            EntityMatchType.TypeId => node->TypeId == MatchValue,
            EntityMatchType.Classify => new EntityClassifyFilter((uint)MatchValue).Have(node->Classify),
            _ => false,
        };
        return matches ? accessor.Get<EntityCount>(node)->Value : 0;
    }

    [InlineArray(Capacity)]
    private struct Slots
    {
        private EntityAbbr _first;
    }
}
