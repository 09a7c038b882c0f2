using Framework.World;
using Game.Data;

namespace Game.Modes;

/// <summary>Why a fight was lost.</summary>
/// <param name="Foe">The kind of enemy that hurt the bastion most, if any did.</param>
/// <param name="Side">The side of the bastion that broke because it had hardly any towers.</param>
/// <param name="IsEnergyIdle">Whether the player could have played more cards.</param>
/// <param name="Answer">A card against that enemy which the player had already; null if he should bring one.</param>
public record Defeat(MonsterWikiEntityGen? Foe, BastionSide? Side, bool IsEnergyIdle, FoundAnswer? Answer = null);

/// <summary>A card that the player has played or held in a fight, and that helps against an enemy.</summary>
/// <param name="Card">The card's name.</param>
/// <param name="IsFull">Whether it was played as often as it can be.</param>
public record FoundAnswer(string Card, bool IsFull);

// This part explains a lost level.
public partial class CombatMapMainSystem
{
    /// <summary>The part of the energy that gathers only if no card is played for about half a minute.</summary>
    private const float MuchEnergy = 0.75f;

    /// <summary>Why the fight was lost, if it was.</summary>
    public Defeat Defeat
    {
        get
        {
            var wiki = World.Require<MonsterWikiDataManager>();
            var cause = _wounds?.Cause ?? default;
            var foe = wiki.GetMonsterWikiInfo(wiki.GetMonsterBaseInfo(cause.Foe)?.WikiId ?? 0);
            var most = World.EntityManager.Get<EntityNumber>(MainPlayer).Value.MAX_MP;
            var isEnergyIdle = Hand!.UsesLeft > 0 && Hand.Energy >= MuchEnergy * most;
            return new(foe, cause.Side, isEnergyIdle, foe == null ? null : FindAnswer(foe));
        }
    }

    /// <summary>The card that the player had against an enemy, of several rather one that could still have got a star.</summary>
    private FoundAnswer? FindAnswer(MonsterWikiEntityGen foe)
    {
        FoundAnswer? answer = null;
        var counters = foe.CounterCards;
        foreach (var (prop, card) in PropTypeIdDic)
        {
            var used = PropDic.GetValueOrDefault(prop);
            if (used == 0 && !Hand!.Slots.Any(held => held?.Id == prop)
                || !counters.Contains(card) || World.Require<CardDataManager>().GetCardInfo(card)?.CardBaseInfo.Name is not { } name)
                continue;
            if (used < MostUses)
                return new(name, IsFull: false);
            answer = new(name, IsFull: true);
        }
        return answer;
    }
}
