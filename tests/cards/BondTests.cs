/*
 * Plays bonds in simulated fights and checks what they change: a number of the first card, the
 * reach of its trigger, how long a fire lasts, or the strength of a blow. Each test builds a Fight
 * on level 1-1, plays on until combat has begun, and puts cards down through Play. Apart from the
 * fixed range of 28, effects are judged against a value measured earlier in the same fight, so
 * base numbers may change without breaking the tests. The class is unsafe because Burn walks
 * entity nodes by pointer.
 */
using Engine.Maths;
using Framework.Assets;
using Framework.World;

namespace Game.Tests;

/// <summary>Bonds between cards, in the first level.</summary>
public sealed unsafe class BondTests
{
    private const int Runner = 3001;

    /// <param name="cards">All of the bond.</param>
    /// <param name="number">The number that changes.</param>
    /// <param name="factor">How many times as high the one of the first card is then.</param>
    [Theory]
    [InlineData(new[] { 2005, 2003 }, EntityNumberTypes.Attack, 1.25f)]
    [InlineData(new[] { 2006, 2002 }, EntityNumberTypes.MAX_HP, 1.4f)]
    [InlineData(new[] { 2010, 2001 }, EntityNumberTypes.AttackTime, 0.84f)]
    [InlineData(new[] { 2004, 2009 }, EntityNumberTypes.Range, 1.25f)]
    [InlineData(new[] { 2012, 2011 }, EntityNumberTypes.RebornTime, 0.5f)]
    [InlineData(new[] { 2014, 2015 }, EntityNumberTypes.Attack, 1.3f)]
    [InlineData(new[] { 2006, 2012, 2016 }, EntityNumberTypes.MAX_HP, 1.2f)]
    [InlineData(new[] { 2008, 2003, 2004 }, EntityNumberTypes.Attack, 1.2f)]
    public void A_bond_is_in_force_once_while_all_its_members_stand(int[] cards, EntityNumberTypes number, float factor)
    {
        using var fight = new Fight("1-1", cards);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        // All but the last card go down first, so the bond isn't in force yet and the value read
        // next is the plain one.
        foreach (var card in cards[..^1])
            Play(fight, card);
        var before = Read();
        Play(fight, cards[^1]);
        // The tolerance is one percent of the plain value: with factor 1.25 and 100 before, 124 to
        // 126 passes.
        Assert.Equal(factor * before, Read(), 0.01f * before);
        Assert.Equal((int)ReadMost(), First().Hp, 2f);

        // A card with another star still counts once.
        Play(fight, cards[0]);
        fight.Remove(fight.Units.Single(unit => unit.Kind == cards[^1]));
        // Read anew, since playing the first card again may have changed its number.
        var risen = Read();
        fight.Play(0.2f);
        // Dividing takes the factor out again: 125 at 1.25 must fall back to 100.
        Assert.Equal(risen / factor, Read(), 0.01f * risen);
        Assert.InRange(First().Hp, 1, ReadMost());
        Assert.Empty(fight.Errors);

        // Single fails the test unless exactly one unit of the first card stands, even after it
        // was played twice.
        Unit First() => fight.Units.Single(unit => unit.Kind == cards[0]);

        float Read() => fight.Get<EntityNumber>(First().Entity).Value[number];

        float ReadMost() => fight.Get<EntityNumber>(First().Entity).Value.MAX_HP;
    }

    [Fact]
    public void A_tower_shoots_as_far_as_its_range_says()
    {
        using var fight = new Fight("1-1", 2004, 2009);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        Play(fight, 2004);
        Assert.Equal(28, Reach());
        Play(fight, 2009);
        Assert.Equal(1.25f * 28, Reach(), 0.01f);

        float Reach() => fight.Get<PhysicsTrigger>(fight.Units.Single(unit => unit.Kind == 2004).Entity).Shape.Values.X;
    }

    [Fact]
    public void Fire_burns_longer_while_the_welder_stands_by_the_furnace()
    {
        using var fight = new Fight("1-1", 2007, 2013);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        Play(fight, 2007);
        var alone = Burn();
        Play(fight, 2013);
        // Each call of Burn plays the fight on by itself and starts from zero, so the result
        // measured without the bond isn't carried over.
        fight.PlayUntil(() => Burn() > alone, 20);
        Assert.Equal(alone + 4 * fight.World.Tick.Rate, Burn());
        Assert.Empty(fight.Errors);

        // In ticks, as long as the newest fire burns.
        int Burn()
        {
            var longest = 0;
            fight.PlayUntil(() =>
            {
                fight.Heal(Runner, 2007, 2013);
                foreach (var enemy in fight.Enemies)
                {
                    foreach (EntityNode* child in fight.World.Values->Nodes[enemy.Entity]->Children)
                    {
                        if (ConfigsManager.Instance.Read<EntityData>(child->Id)?.Name == "燃烧")
                            longest = Math.Max(longest, fight.Get<EntityTimeData>(child->Entity).Life);
                    }
                }
                return longest > 0;
            }, 40);
            return longest;
        }
    }

    [Fact]
    public void Stones_strike_harder_whom_the_magnet_holds()
    {
        using var fight = new Fight("1-1", 2002, 2008);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        Play(fight, 2002);
        Play(fight, 2008);
        var lightest = float.MaxValue;
        fight.PlayUntil(() =>
        {
            fight.Heal(Runner, 2002, 2008, 3800);
            var blows = fight.Blows.FindAll(blow => blow.From == 2002).ConvertAll(blow => blow.Damage);
            // Without a blow, the minimum falls back to the last one, so lightest never rises. A
            // first blow of 100 gives the ratio 1, and after it only one between 156 and 164 ends
            // the wait.
            lightest = Math.Min(lightest, blows.DefaultIfEmpty(lightest).Min());
            return blows.Exists(damage => Math.Abs(damage / lightest - 1.6f) < 0.04f);
        }, 90);
        Assert.Empty(fight.Errors);
    }

    /// <summary>Each card on a place of its own.</summary>
    private static void Play(Fight fight, int card) =>
        fight.PlayCard(card, card < 2011 ? new((card - 2001) % 7, 6) : new int2(7, 7 - card % 3));
}
