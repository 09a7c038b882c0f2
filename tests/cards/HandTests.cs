/*
 * Runs fights in code and checks the player's hand of cards in them: what a card costs, where it
 * may be played, how often it comes and what unit it brings. Many tests get their Fight from
 * Begin, which repeats one card in the slots. They call Hand.Play, move the fight on with Play or
 * PlayUntil, and then look at units, blows and energy. The draw is tested apart, by asking the
 * level's main system for numbers that MakeProp has registered. Whoever makes a Fight disposes of
 * it with using.
 */
using Engine.Maths;
using Framework.Assets;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Modes;
using Tests.Shared;

namespace Game.Tests;

/// <summary>The player's cards in the first level. He has brought the bolt tower alone.</summary>
public sealed class HandTests
{
    /// <summary>
    /// The card's number is ten times the unit's, so a card's Id divided by ten gives the unit's
    /// Kind: 20010 / 10 = 2001.
    /// </summary>
    private const int BoltTower = 2001, BoltCard = 20010;
    /// <summary>
    /// Right beside (7, 6), which is on the way and takes no tower. The same card played here again
    /// raises the tower.
    /// </summary>
    private static readonly int2 Bend = new(8, 6);

    /// <summary>
    /// Three plays at two energy each take up the six of the beginning, and they are the card's
    /// three uses as well. The tower begins with 900 HP and ends at level 2 with 2160, which is 2.4
    /// times as much.
    /// </summary>
    [Fact]
    public unsafe void A_card_brings_a_tower_that_shoots_and_gets_better_when_the_card_is_played_again()
    {
        using var fight = Begin();
        Assert.Equal(6, fight.Hand.Energy);
        Assert.Equal(3, fight.Hand.UsesLeft);
        Assert.Equal(CardPlay.Played, fight.Hand.Play(0, Bend));
        Assert.Equal(4, fight.Hand.Energy);
        fight.Play(0.1f);
        Assert.Equal(4, fight.Hand.Energy);
        Assert.Equal(900, fight.Units.Single(unit => unit.Kind == BoltTower).Hp);
        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.From == BoltTower), 20);
        // Kept before the first upgrade, as the measure for the blow further down that must do
        // more than twice as much.
        var first = fight.Blows.Find(blow => blow.From == BoltTower).Damage;
        // Bars reads this variable whenever it is called, so it has to be set before the first
        // call.
        var tower = fight.Units.Single(unit => unit.Kind == BoltTower);
        Assert.Equal("hud/bar_ally", Bars());

        Assert.Equal(CardPlay.Played, fight.Hand.Play(1, Bend));
        fight.Play(0.3f);
        Assert.Equal("hud/bar_ally hud/stars_two", Bars());
        Assert.Equal(CardPlay.Played, fight.Hand.Play(2, Bend));
        fight.Play(1);
        Assert.Equal("hud/bar_ally hud/stars_three", Bars());
        tower = fight.Units.Single(unit => unit.Kind == BoltTower);
        Assert.Equal(2, fight.Get<EntityLevel>(tower.Entity).Value);
        Assert.Equal(2160, tower.Hp);
        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.From == BoltTower && blow.Damage > 2 * first), 5);
        Assert.Equal([null, null, null], fight.Hand.Slots);
        Assert.Equal(0, fight.Hand.UsesLeft);

        // The death is raised as an event, without any blow. RestoreProp then gives back the uses
        // that had gone into the tower: from 0 to 3, one for each card played on it.
        fight.World.Values->Events.Raise(SystemEventType.EntityDie, tower.Entity);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.RestoreProp();
        Assert.Equal(3, fight.Hand.UsesLeft);
        Assert.Empty(fight.Errors);

        // What is seen over the tower.
        string Bars() => string.Join(' ', from kind in fight.World.GetEcsSystem<ActorBodySystem>()!.HudSystem.Groups
                                          where kind.LstBars.Exists(bar => bar.Body.Entity == (EntityAbbr)tower.Entity)
                                          select kind.Blood.material.Name);
    }

    /// <summary>A card that the player doesn't want takes up one slot at most, and all others still come.</summary>
    [Fact]
    public void The_cards_in_the_hand_differ_and_all_their_uses_come()
    {
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Hand.Slots.All(card => card != null), 8);
        var unwanted = fight.Hand.Slots[1]!.Id;
        PlayAll(card => card.Id != unwanted);
        // The unwanted card has kept its three uses and its one slot. The other two slots are
        // empty, because nothing else is left to come.
        Assert.Equal(3, fight.Hand.UsesLeft);
        Assert.Equal([unwanted], fight.Hand.Slots.OfType<UsableItem>().Select(card => card.Id));
        PlayAll(_ => true);
        Assert.True(fight.Hand.IsUsedUp);
        Assert.Empty(fight.Errors);

        // A pass sets the energy to 12, tries the wanted cards slot by slot and lets 0.1 seconds
        // go by, so that a card that has come into a freed slot by then keeps the loop going.
        void PlayAll(Func<UsableItem, bool> isWanted) => fight.PlayUntil(() =>
        {
            fight.SetEnergy(12);
            var cards = fight.Hand.Slots.OfType<UsableItem>().ToList();
            Assert.Equal(cards.Count, cards.DistinctBy(card => card.Id).Count());
            for (var slot = 0; slot < Hand.SlotCount; slot++)
            {
                // If FindPlace has no place for the card, the && leaves out the play and the card
                // waits for the next pass. The place is in the world, so it is turned into a tile
                // first.
                if (fight.Hand.Slots[slot] is { } card && isWanted(card))
                    _ = fight.Hand.FindPlace(slot, default, _ => true) is { } place
                        && fight.Hand.Play(slot, fight.Ground.Local2Index(fight.Ground.ToLocal(place))) == CardPlay.Played;
            }
            fight.Play(0.1f);
            return !fight.Hand.Slots.OfType<UsableItem>().Any(isWanted);
        }, 30);
    }

    [Fact]
    public void Energy_comes_as_slowly_as_the_level_says()
    {
        using var fight = Fight.WithoutWaves("1-6");
        fight.SetEnergy(0);
        fight.PlayUntil(() => fight.Hand.Energy == 1, 6);
        // The time is taken from the first point gained, not from zero, because SetEnergy may fall
        // anywhere within a running interval. From 1 to 2 is one whole interval.
        var first = fight.Seconds;
        fight.PlayUntil(() => fight.Hand.Energy == 2, 6);
        Assert.Equal(4.5f, fight.Seconds - first, 0.1f);
    }

    /// <summary>What was learnt between fights counts in them.</summary>
    [Fact]
    public void Who_has_raised_the_card_wins_with_it_alone()
    {
        using var fight = Begin();
        var cards = fight.World.FindComponent<CardDataManager>(true)!;
        var card = cards.GetCardInfo(BoltTower)!;
        fight.World.FindComponent<ItemDataManager>(true)!.AddItem(card.CardBaseInfo.MoneyID, 1_000_000, true);
        cards.UpgradeCardToMax(BoltTower, 1_000_000);
        Assert.Equal(15, card.PlayerData.CardLevel);
        // The fight is running already, so the tower's numbers are set again after the upgrade and
        // before the first card is played.
        fight.World.FindComponent<OriginalNumberInitManager>(true)!.SetRoleNumberById(BoltTower);
        // The slots are tried at each check and the answers ignored: a refused play costs nothing,
        // and an accepted one brings the tower to Bend or raises it there.
        fight.PlayUntil(() =>
        {
            for (var slot = 0; slot < Hand.SlotCount; slot++)
                fight.Hand.Play(slot, Bend);
            return fight.Status == CombatStatus.End;
        }, 200);
        // The fight also ends when it is lost, so the status above doesn't prove the win.
        Assert.True(fight.Levels.GetCurLevelPassInfo());
    }

    [Fact]
    public void A_card_that_can_not_be_played_stays_and_costs_nothing()
    {
        using var fight = Begin(CombatStatus.Prepare);
        Assert.Equal(CardPlay.NotNow, fight.Hand.Play(0, Bend));
        fight.PlayUntil(() => fight.Hand.Slots.All(card => card?.Id == BoltCard), 5);
        // The way, the rocks, the bastion and what lies outside.
        foreach (var (x, y) in new[] { (7, 6), (9, 10), (13, 6), (-1, 4), (18, 4) })
            Assert.Equal(CardPlay.NoRoom, fight.Hand.Play(0, new(x, y)));
        Assert.Equal(6, fight.Hand.Energy);
        Assert.Equal(3, fight.Hand.UsesLeft);

        // No time passes between these three calls. The empty slot answers NoCard even while the
        // hand is busy, and the full one answers Busy until the fight has moved on.
        Assert.Equal(CardPlay.Played, fight.Hand.Play(0, Bend));
        Assert.Equal(CardPlay.NoCard, fight.Hand.Play(0, Bend));
        Assert.Equal(CardPlay.Busy, fight.Hand.Play(1, new(9, 5)));
        fight.Play(0.2f);
        // Exactly its price.
        fight.SetEnergy(2);
        Assert.Equal(CardPlay.Played, fight.Hand.Play(1, Bend));
        fight.Play(0.2f);
        fight.SetEnergy(1);
        Assert.Equal(CardPlay.TooLittleEnergy, fight.Hand.Play(2, Bend));
        Assert.Equal(1, fight.Hand.Energy);
        Assert.Equal(1, fight.Hand.UsesLeft);
        // One comes every three seconds, up to twelve.
        fight.Play(6);
        // Six seconds bring two: 1 + 2 = 3. The next 34 have room for eleven more, which would
        // make 14, but the gain stops at 12.
        Assert.Equal(3, fight.Hand.Energy);
        fight.Play(34);
        Assert.Equal(12, fight.Hand.Energy);
        // Some levels give more at first.
        fight.SetEnergy(15);
        // Longer than one interval, so this shows that energy above 12 neither grows nor is cut
        // down to 12.
        fight.Play(4);
        Assert.Equal(15, fight.Hand.Energy);
        Assert.Empty(fight.Errors);
    }

    /// <summary>With ruins in the way, and heroes who are sent to where others stand already.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_card_that_is_paid_has_brought_its_unit_to_where_it_was_played(int seed)
    {
        using var fight = new Fight("1-5", BoltTower, 2006, 2011, 2012, 2014, 2016);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.PropSeed = seed;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        var luck = new Random(seed);
        foreach (var _ in Waiting.Until("The last card", () => fight.Hand.IsUsedUp, 1000))
        {
            fight.SetEnergy(12);
            // Next leaves out its upper bound, so x runs from 4 to 9 and y from 4 to 6.
            var (slot, tile) = (luck.Next(Hand.SlotCount), new int2(luck.Next(4, 10), luck.Next(4, 7)));
            // Both are read before the play, since a played card leaves its slot. An empty slot
            // gives null here; the play must then be refused, with energy and uses unchanged.
            var (card, uses) = (fight.Hand.Slots[slot], fight.Hand.UsesLeft);
            var result = fight.Hand.Play(slot, tile);
            var isPlayed = result == CardPlay.Played;
            Assert.Equal(isPlayed ? 12 - card!.Cost : 12, fight.Hand.Energy);
            Assert.Equal(isPlayed ? uses - 1 : uses, fight.Hand.UsesLeft);
            fight.Play(0.2f);
            if (!isPlayed)
                continue;
            var unit = fight.Units.Single(unit => unit.Kind == card!.Id / 10);
            // The card's Count must equal the level that its unit now has. The tile is compared
            // for cards that bring a new unit, not for upgrades, whose unit stood somewhere
            // before.
            Assert.Equal(card!.Count, fight.Get<EntityLevel>(unit.Entity).Value);
            if (!card.Upgrade)
                Assert.Equal(tile, fight.Ground.Local2Index(fight.Ground.ToLocal(unit.Place)));
            // Keeps the unit up while the rest of the cards are played; Single above needs to find
            // it when its card comes again.
            fight.Heal(unit.Kind);
        }
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_same_cards_in_the_same_level_end_the_same()
    {
        var ends = new string[2];
        for (var i = 0; i < ends.Length; i++)
        {
            using var fight = Begin();
            for (var slot = 0; slot < Hand.SlotCount; slot++)
            {
                fight.Hand.Play(slot, Bend);
                // The plays are tied to frames, not to seconds: the waits are for frames 200, 400
                // and 600, so both runs act and are hashed at the same points.
                fight.PlayUntil(() => fight.World.Time.Frame >= 200 * (slot + 1), 30);
            }
            ends[i] = WorldBytes.Hash(fight.World);
        }
        Assert.Equal(ends[0], ends[1]);
    }

    [Fact]
    public void Cards_are_drawn_by_how_often_they_can_still_be_played()
    {
        using var fight = Begin();
        var level = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        var props = Enumerable.Range(1, 7).Select(MakeProp).Append(-5).ToList();
        level.PropInit(props);
        // Seven cards and -5 go in, and the pool holds six of these. The other two of the eight
        // asked for come back as -1.
        var pool = level.RandomProp(8);
        Assert.Equal([-1, -1], pool[6..]);
        pool.RemoveRange(6, 2);
        Assert.Equal(6, pool.Intersect(props).Count());

        var (once, never, twice) = (pool[0], pool[1], pool[2]);
        // Uses already spent, of three for each card: two spent leave one, three leave none.
        level.PropDic = new() { [once] = 2, [never] = 3 };
        // The dictionary handed over counts one more use of twice, which leaves two. With 1 + 0 +
        // 2, and three for each of the three other cards, 12 can come; the other 8 of the 20 are
        // -1.
        var counts = level.RandomProp(20, new Dictionary<int, int> { [twice] = 1 }).CountBy(prop => prop).ToDictionary();
        Assert.Equal(1, counts[once]);
        Assert.False(counts.ContainsKey(never));
        Assert.Equal(2, counts[twice]);
        Assert.Equal(8, counts[-1]);
        Assert.Equal(9, counts.Where(prop => prop.Key is not -1 && prop.Key != once && prop.Key != twice).Sum(prop => prop.Value));

        // The set shuts out twice, and never is spent, so four different cards can come. The last
        // argument fills the two places left over; if that card is itself spent, as in the last
        // check of this group, the place gets -1.
        var others = level.RandomProp(6, new HashSet<int> { twice }, once);
        Assert.Equal([once, once], others[4..]);
        Assert.Equal(4, others.Distinct().Count());
        Assert.DoesNotContain(never, others);
        Assert.DoesNotContain(twice, others);
        Assert.Equal(-1, level.RandomProp(6, new HashSet<int> { twice }, never)[5]);

        Assert.Equal(Draw(1), Draw(1));
        Assert.NotEqual(Draw(1), Draw(2));
        level.PropInit(null);
        Assert.Equal([-1, -1], level.RandomProp(2));

        // The seed is set between emptying the pool and filling it, so that filling and drawing
        // both follow it. A copy of props goes in, so the input stays the same whatever PropInit
        // does with its list.
        string Draw(int seed)
        {
            level.PropInit(null);
            level.PropSeed = seed;
            level.PropInit([.. props]);
            return string.Join(' ', level.RandomProp(3, new Dictionary<int, int>()).Concat(level.RandomProp(6)));
        }
    }

    /// <summary>A card that stands for the unit with this number.</summary>
    private static int MakeProp(int type)
    {
        // Registered with the shared ConfigsManager before its Key is read, since the level draws
        // cards by that key.
        var prop = new EntityData { components = [new EntityStaticWrapper { TypeId = type }] };
        ConfigsManager.Instance.AddNested(prop);
        return prop.Key;
    }

    /// <summary>With the same card in all slots, unless only the preparation is asked for.</summary>
    private static Fight Begin(CombatStatus status = CombatStatus.Combat)
    {
        var fight = new Fight("1-1", BoltTower);
        fight.RepeatCards();
        // The wait is for full slots rather than for the status, so that a test can play any slot
        // at once. For Prepare no time is played here.
        if (status == CombatStatus.Combat)
            fight.PlayUntil(() => fight.Hand.Slots.All(card => card != null), 5);
        Assert.Equal(status, fight.Status);
        return fight;
    }
}
