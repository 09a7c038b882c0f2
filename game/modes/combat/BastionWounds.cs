using Engine.Entities;
using Framework.World;

namespace Game.Modes;

/// <summary>A side of the bastion as the player sees it.</summary>
public enum BastionSide { Left, Right, Far, Near }

/// <summary>What brought the bastion down.</summary>
/// <param name="Foe">The kind of enemy that did most of the damage there; 0 if none did any.</param>
/// <param name="Side">The side that broke because it had hardly any towers, while others had; null if that wasn't the reason.</param>
public record struct DefeatCause(int Foe, BastionSide? Side);

/// <summary>Adds up who hurts the bastion, and on which bare side, so that a defeat can be put down to its main reason.</summary>
internal sealed unsafe class BastionWounds(CombatMapMainSystem level, Defenders defenders)
{
    /// <summary>How near a way towers stand that guard it, in units. What they reach doesn't count: some reach everything.</summary>
    private const float Beside = 6;

    /// <summary>A way is bare if fewer than this part of all towers guard it.</summary>
    private const float BareShare = 0.25f;

    /// <summary>Enough for all kinds of enemies and all units of the player, so that none of them needs memory during the fight.</summary>
    private const int Capacity = 64;

    private readonly Dictionary<DefeatCause, float> _wounds = new(Capacity);

    /// <summary>Where the player's units stand, or have fallen.</summary>
    private readonly Dictionary<Entity, float3> _posts = new(Capacity);

    /// <summary>The place of the bastion, which is gone when the last blows are counted.</summary>
    private float3 _middle;

    /// <summary>What it had left after the blows that are counted. More than that no blow can take.</summary>
    private float _hp;

    /// <summary>The bare side that took most of the damage, unless guarded ones took more, and who did most of it there.</summary>
    public DefeatCause Cause => _wounds.GroupBy(wound => wound.Key.Side).MaxBy(side => side.Sum(wound => wound.Value))
        ?.MaxBy(wound => wound.Value).Key ?? default;

    /// <summary>Adds the blows that the bastion took in the last tick.</summary>
    public void Update()
    {
        foreach (var unit in defenders.Standing.Values)
            _posts[unit] = level.Accessor.GetTranslation(level.Nodes[unit])->Value;
        var hits = level.World.Values->Hits.GetHistories(level.World.Time.Frame);
        for (var i = 0; i < hits.Count; i++)
        {
            var foe = hits[i]->From;
            if (hits[i]->To->Entity != level.Bastion || foe->Classify.Camp != EntityCamp.CampB)
                continue;
            var wound = Math.Min(hits[i]->Result.Value, _hp);
            _hp -= wound;
            var cause = new DefeatCause(foe->Id, FindBareSide(foe));
            _wounds[cause] = _wounds.GetValueOrDefault(cause) + wound;
        }
        if (!level.IsBastionStanding)
            return;
        var bastion = level.Nodes[level.Bastion];
        _hp = level.Accessor.GetResources(bastion)->Hp;
        _middle = level.Accessor.GetTranslation(bastion)->Value;
    }

    /// <summary>The side on which an enemy strikes if hardly any towers stood there or beside his way, but elsewhere.</summary>
    private BastionSide? FindBareSide(EntityNode* foe)
    {
        var way = level.Accessor.Get<VertexPathRefComponent>(foe, safety: true);
        var place = level.Accessor.GetTranslation(foe, safety: true);
        if (way == null || way->Ref.IsNull || place == null)
            return null;
        var side = FindSide(place->Value);
        var guards = 0;
        foreach (var post in _posts.Values)
        {
            if (FindSide(post) == side || float3.Distance(way->Ref.GetClosestVertexOnPath(post).Position, post) < Beside)
                guards++;
        }
        return guards < BareShare * _posts.Count ? side : null;
    }

    private BastionSide FindSide(float3 place)
    {
        var way = place - _middle;
        if (MathF.Abs(way.X) > MathF.Abs(way.Z))
            return way.X < 0 ? BastionSide.Left : BastionSide.Right;
        return way.Z < 0 ? BastionSide.Near : BastionSide.Far;
    }
}
