using Game.Data;

namespace Game.Tests;

/// <summary>How a thoughtful player chooses his cards: he looks up the kinds of enemies that a level shows.</summary>
public sealed class PlainChoice(CardDataManager cards)
{
    private const int Bastion = 3800, FirstBoss = 3101;

    /// <summary>How much more a boss counts than others, and how much less a card whose skills nobody has raised.</summary>
    private const float OfBoss = 3, OfRaw = 0.35f;

    /// <summary>How much more those do who strike many at once, or hold them.</summary>
    private const float OfArea = 2.5f, OfControl = 1.7f;

    /// <summary>What brings the worth of one card to about 1.</summary>
    private const float Usual = 80;

    private static readonly int[] Flyers = [3003, 3011];

    /// <summary>A magnet has no hold on the white furnace.</summary>
    private static readonly (int Card, int Foe) NoGrip = (2008, 3103);

    /// <summary>Who has armour, or resists light and current.</summary>
    private static readonly Dictionary<int, (float Armour, float Resistance)> Shields = new()
    {
        [3002] = (30, 0),
        [3005] = (220, 0),
        [3006] = (0, 220),
        [3010] = (35, 15),
        [3012] = (45, 45),
        [3102] = (500, 0),
        [3103] = (30, 45),
    };

    /// <summary>Chooses one card after the other, each for those whom others don't harm yet. Untrained ones are a level behind.</summary>
    public List<TrainedCard> Choose(ChapterSectionLevelEntityGen level, PlainHand hand)
    {
        var foes = level.GetMonsterBaseInfoIDList().FindAll(foe => foe != Bastion);
        var trained = hand.Trained;
        var behind = Math.Max(trained.Min(card => card.Level) - 1, 1);
        var left = hand.Owned.ConvertAll(card => trained.Find(other => other.Card == card) ?? new TrainedCard(card, behind));
        var chosen = new List<TrainedCard>();
        while (chosen.Count < CardDataManager.MAXSELECTED && left.Count > 0)
        {
            var best = left.MaxBy(card => foes.Sum(foe => (foe >= FirstBoss ? OfBoss : 1)
                * MathF.Log(1 + chosen.Append(card).Sum(one => Rate(one, foe) * (trained.Contains(one) ? 1 : OfRaw)))))!;
            left.Remove(best);
            chosen.Add(best);
        }
        return chosen;
    }

    /// <summary>What a card does to an enemy for its price.</summary>
    private float Rate(TrainedCard card, int foe)
    {
        var numbers = cards.GetCardNumber(card.Card, card.Level)!;
        var info = cards[card.Card]!.CardBaseInfo;
        if (numbers.Attack_2 == 0 || Flyers.Contains(foe) && numbers.Attackmode != PlainFights.GroundAndAir || (card.Card, foe) == NoGrip)
            return 0;
        var (armour, resistance) = Shields.GetValueOrDefault(foe);
        var shield = numbers.AttackType switch { 1 => armour, 2 => resistance, _ => 0 };
        var many = info.Feature switch { 2 => OfArea, 3 => OfControl, _ => 1 };
        return numbers.Attack_2 / numbers.AttackTime * many * MathF.Min(numbers.Range + 3, 15) / (1 + shield / 100) / info.Cost / Usual;
    }
}
