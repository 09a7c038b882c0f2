using Engine.Entities;
using Framework.World;

namespace Game.Modes;

/// <summary>A side of the bastion as the player sees it.</summary>
public enum BastionSide { Left, Right, Far, Near }

/// <summary>What brought the bastion down.</summary>
/// <param name="Foe">The kind of enemy that did most of the damage; 0 if none did any.</param>
/// <param name="Side">The side that broke, while the same kind was held on another one; null if none did.</param>
public record struct DefeatCause(int Foe, BastionSide? Side);

/// <summary>Adds up who hurts the bastion, and on which side, so that a defeat can be put down to its main reason.</summary>
internal sealed unsafe class BastionWounds(CombatMapMainSystem level)
{
    /// <summary>The part of all damage that a side has taken if it broke.</summary>
    private const float BrokenShare = 0.75f;

    /// <summary>Enough for all kinds of enemies, so that none of them needs memory during the fight.</summary>
    private const int MostKinds = 64;

    private readonly Dictionary<int, float> _byKind = new(MostKinds);
    private readonly HashSet<(int Kind, BastionSide Side)> _arrivals = new(MostKinds);
    private readonly float[] _bySide = new float[Enum.GetValues<BastionSide>().Length];

    /// <summary>The place of the bastion, which is gone when the last blows are counted.</summary>
    private float3? _middle;

    /// <summary>What it had left after the blows that are counted. More than that no blow can take.</summary>
    private float _hp;

    public DefeatCause Cause
    {
        get
        {
            if (_byKind.Count == 0)
                return default;
            var foe = _byKind.MaxBy(wound => wound.Value).Key;
            var side = (BastionSide)Array.IndexOf(_bySide, _bySide.Max());
            var isBroken = _bySide[(int)side] >= BrokenShare * _bySide.Sum()
                && _arrivals.Any(arrival => arrival.Kind == foe && arrival.Side != side);
            return new(foe, isBroken ? side : null);
        }
    }

    /// <summary>Notes to which side of the bastion a new enemy is on his way.</summary>
    public void Expect(EntityNode* enemy)
    {
        var way = level.Accessor.Get<VertexPathRefComponent>(enemy, safety: true);
        if (way != null && !way->Ref.IsNull && level.Bastion != Entity.Null)
            _arrivals.Add((enemy->Id, FindSide(way->Ref.GetPoint(way->Ref.NumPoints - 1))));
    }

    /// <summary>Adds the blows that the bastion took in the last tick.</summary>
    public void Update()
    {
        var hits = level.World.Values->Hits.GetHistories(level.World.Time.Frame);
        for (var i = 0; i < hits.Count; i++)
        {
            var foe = hits[i]->From;
            if (hits[i]->To->Entity != level.Bastion || foe->Classify.Camp != EntityCamp.CampB)
                continue;
            var wound = Math.Min(hits[i]->Result.Value, _hp);
            _hp -= wound;
            _byKind[foe->Id] = _byKind.GetValueOrDefault(foe->Id) + wound;
            var place = level.Accessor.GetTranslation(foe, safety: true);
            if (place != null)
                _bySide[(int)FindSide(place->Value)] += wound;
        }
        if (level.IsBastionStanding)
            _hp = level.Accessor.GetResources(level.Nodes[level.Bastion])->Hp;
    }

    private BastionSide FindSide(float3 place)
    {
        _middle ??= level.Accessor.GetTranslation(level.Nodes[level.Bastion])->Value;
        var way = place - _middle.Value;
        if (MathF.Abs(way.X) > MathF.Abs(way.Z))
            return way.X < 0 ? BastionSide.Left : BastionSide.Right;
        return way.Z < 0 ? BastionSide.Near : BastionSide.Far;
    }
}
