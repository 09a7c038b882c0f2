/*
 * Plays fights and checks which states, blows and numbers the skills of towers and heroes leave on
 * enemies. Every test takes its fight from Begin, puts a card down, mostly through Stand, and
 * spawns enemies at offsets from it that decide who is within reach. The helper PlayUntil then
 * runs the fight up to a condition while it keeps the runners alive, and StatesOf reads the states
 * a unit bears at that moment. Distances and waiting times belong together: moving a spawn can put
 * an enemy outside the skill that is being tested.
 */
using Engine.Entities;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>Skills of cards do what their texts say, to those whom these name.</summary>
public sealed unsafe class CardSkillTests
{
    private const int BoltTower = 2001, MortarTower = 2002, PulseTower = 2005, FurnaceTower = 2007, MagnetTower = 2008, Beacon = 2009;
    /// <summary>
    /// Lancer also divides the cards in Stand: ids below it go to one cell, the others to a second
    /// one.
    /// </summary>
    private const int FirstCall = 2009101, Lancer = 2011, Bellman = 2015, Colossus = 2016, Runner = 3001, Wasp = 3003;

    [Fact]
    public void Embers_leap_from_the_fallen_to_as_many_as_the_level_says()
    {
        using var fight = Begin();
        var tower = Stand(fight, FurnaceTower, stars: 2);
        // The victim stands 5 from the tower and the five others at least 7.5, yet only 2.5 to
        // about 3 from the victim, as their row runs from -1.6 to 1.6 beside it.
        var victim = fight.Spawn(Runner, tower.Place - new float3(5, 0, 0));
        // The others are out of the tower's reach, but not out of that of the embers.
        var others = Enumerable.Range(0, 5).Select(i => fight.Spawn(Runner, victim.Place - new float3(2.5f, 0, 0.8f * (i - 2)))).ToList();
        // Both states must be there before he falls. The check after it shows that nobody else
        // burns yet, so whoever burns later caught it through the fall.
        PlayUntil(fight, () => StatesOf(fight, victim).IsSupersetOf(["燃烧", "余烬"]));
        Assert.DoesNotContain(others, other => StatesOf(fight, other).Contains("燃烧"));
        // From here on fight.Play is called directly, because the helper PlayUntil would heal the
        // runner that has to fall.
        fight.SetHp(victim, 0);
        fight.Play(1);
        // All five lie about equally near, so exactly two burning shows a limit on the number and
        // not on the distance.
        Assert.Equal(2, others.Count(other => StatesOf(fight, other).Contains("燃烧")));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_is_held_loses_his_armour_though_the_tower_strikes_another_one()
    {
        using var fight = Begin();
        var tower = Stand(fight, MagnetTower, stars: 2);
        var near = fight.Spawn(Runner, tower.Place - new float3(2, 0, 0));
        var strong = fight.Spawn(Runner, tower.Place - new float3(7, 0, 0));
        // Does without the helper below, which heals runners. The hit points are written anew at
        // each check, so that neither falls and the farther one stays the stronger, at 210 against
        // 200.
        fight.PlayUntil(() =>
        {
            fight.SetHp(near, 200);
            fight.SetHp(strong, 210);
            return StatesOf(fight, strong).Contains("定身");
        }, 8);
        fight.Play(0.3f);
        Assert.Contains("破甲", StatesOf(fight, strong));
        Assert.DoesNotContain("破甲", StatesOf(fight, near));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_wasp_that_is_pulled_down_again_and_again_can_still_be_struck()
    {
        using var fight = Begin("1-3");
        var magnet = fight.Build(MagnetTower, new(5, 5));
        fight.Build(BoltTower, new(6, 5));
        var wasp = fight.Spawn(Wasp, magnet.Place + new float3(0, 0, 3));
        // Pulls counts the changes from free to held, not the checks at which the wasp is held:
        // free, held, held, free, held makes two.
        var (pulls, isHeld) = (0, false);
        fight.PlayUntil(() =>
        {
            fight.Heal(Wasp, MagnetTower, BoltTower);
            var wasHeld = isHeld;
            isHeld = StatesOf(fight, wasp).Contains("定身");
            pulls += isHeld && !wasHeld ? 1 : 0;
            return pulls == 3;
        }, 25);
        fight.Play(0.5f);
        // After three pulls the height must be the same -1.3 that one pull leads to; a drop that
        // added up would carry the wasp elsewhere and the tower could miss it.
        Assert.Equal(-1.3f, fight.Get<Translation>(wasp.Entity).Value.Y, 0.01f);
        fight.PlayUntil(() => fight.Blows.Exists(blow => (blow.From, blow.To) == (BoltTower, Wasp)), 2);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void All_whom_the_bell_slows_take_more()
    {
        using var fight = Begin();
        var hero = Stand(fight, Bellman, stars: 2);
        // The row spreads from -2.4 to 2.4, so the foes stand between 4 and about 4.7 from the
        // hero.
        var foes = Enumerable.Range(0, 5).Select(i => fight.Spawn(Runner, hero.Place - new float3(4, 0, 1.2f * (i - 2)))).ToList();
        PlayUntil(fight, () => foes.TrueForAll(foe => StatesOf(fight, foe).Contains("减速")));
        // The wait may end on the very step that slows the last foe, so the second state gets a
        // moment to follow.
        fight.Play(0.2f);
        Assert.All(foes, foe => Assert.Contains("易伤", StatesOf(fight, foe)));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_fist_that_crushes_strikes_each_of_them_once()
    {
        using var fight = Begin();
        var hero = Stand(fight, Colossus, stars: 1);
        var foes = new[] { -1f, 0, 1 }.Select(z => fight.Spawn(Runner, hero.Place - new float3(2, 0, z))).ToList();
        var struck = new Dictionary<Entity, int>();
        var last = 0;
        PlayUntil(fight, () =>
        {
            // The condition can be asked again within one frame. Without this guard the same hits
            // would be counted twice and the test would fail for no reason.
            if (last == fight.World.Time.Frame)
                return false;
            last = fight.World.Time.Frame;
            var hits = fight.World.Values->Hits.GetHits(last);
            for (var i = 0; i < hits.Count; i++)
            {
                // Hits are kept by entity, since the three foes share one kind and could not be
                // told apart by id.
                if (hits[i]->From->Id == Colossus)
                    struck[hits[i]->To->Entity] = struck.GetValueOrDefault(hits[i]->To->Entity) + 1;
            }
            return struck.Count == foes.Count;
        });
        fight.Play(0.5f);
        Assert.All(struck.Values, times => Assert.Equal(1, times));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_beacon_hastens_as_much_as_its_skill_says_and_fire_burns_on_meanwhile()
    {
        using var fight = Begin("1-1", FurnaceTower, Beacon);
        var tower = Stand(fight, FurnaceTower, stars: 1);
        // Read before the beacon is played, as this is the unhastened value that the later ones
        // are measured against.
        var pause = fight.Get<EntityNumber>(tower.Entity).Value.AttackTime;
        fight.PlayCard(Beacon, new(9, 6));
        fight.Spawn(Runner, tower.Place - new float3(3, 0, 0));
        // The number is a share added to the speed, so the pause is divided by one plus it: with
        // 0.25, a pause of 1 becomes 0.8.
        var pace = 1 + fight.World.Require<SkillNumberDBModelGen>().GetData(FirstCall)!.Number11;
        fight.Play(2);
        var (pauses, burns, last) = (new List<float>(), 0, 0);
        PlayUntil(fight, () =>
        {
            if (last == fight.World.Time.Frame)
                return false;
            last = fight.World.Time.Frame;
            pauses.Add(fight.Get<EntityNumber>(tower.Entity).Value.AttackTime);
            // Burning and direct blows both come from the tower, and only the damage tells them
            // apart: below 20 counts as burning.
            burns += fight.Blows.Count(blow => (blow.From, blow.To) == (FurnaceTower, Runner) && blow.Damage < 20);
            return burns == 4;
        });
        // Takes the median of the pauses, one per frame, so that a few frames without the haste
        // don't spoil the result.
        Assert.Equal(pause / pace, pauses.Order().ElementAt(pauses.Count / 2), 0.001f);
        // Frames times the step give the seconds that four burns took. Three to five means about
        // one burn a second, so the haste must not quicken the fire.
        Assert.InRange(pauses.Count * fight.World.Tick.Delta, 3, 5);
        Assert.Empty(fight.Errors);
    }

    /// <param name="card">Whose skill it is.</param>
    /// <param name="skill">The skill that slows.</param>
    /// <param name="near">How far away somebody stands whom the tower strikes.</param>
    /// <param name="far">How far behind him another one does.</param>
    [Theory]
    [InlineData(PulseTower, 21051, 3, 5)]
    [InlineData(MortarTower, 21021, 9, 3.3f)]
    public void A_skill_reaches_as_far_as_its_number_says(int card, int skill, float near, float far)
    {
        // Plays the same places twice. With the range as it is the second runner must stay
        // unslowed, and with 1.2 more he must be slowed, so a skill that ignored its range would
        // fail one of the passes.
        foreach (var more in new[] { 0, 1.2f })
        {
            using var fight = Begin();
            var tower = Stand(fight, card, stars: 1);
            foreach (EntityNode* child in fight.World.Values->Nodes[tower.Entity]->Children)
            {
                if (child->Id != skill)
                    continue;
                // The range is changed on this fight's own node before anybody is spawned. Each
                // pass begins a new fight, so nothing has to be put back.
                var numbers = fight.World.Values->Accessor.GetNumber(child);
                *numbers = new(numbers->Value with { Range = numbers->Value.Range + more });
            }
            var target = fight.Spawn(Runner, tower.Place - new float3(near, 0, 0));
            var other = fight.Spawn(Runner, target.Place - new float3(far, 0, 0));
            var isSlowed = false;
            PlayUntil(fight, () => StatesOf(fight, target).Contains("减速"));
            // Looks ten times within about a second and remembers any hit, because the slowing may
            // come a little later than the target's or be over again by the end.
            for (var i = 0; i < 10; i++)
            {
                isSlowed |= StatesOf(fight, other).Contains("减速");
                fight.Play(0.1f);
            }
            Assert.Equal(more > 0, isSlowed);
            Assert.Empty(fight.Errors);
        }
    }

    /// <summary>A critical blow does twice the damage, and its bonus grows with the card's.</summary>
    [Theory]
    [InlineData(0, 0, 1)]
    [InlineData(100, 0, 2)]
    [InlineData(100, 20, 2.1f)]
    public void Blows_are_as_critical_as_the_card_says(float crit, float damage, float times)
    {
        using var fight = Begin();
        var row = fight.World.FindComponent<CardDataManager>(true)!.GetCardNumber(FurnaceTower, 1)!;
        var (oldCrit, oldDamage) = (row.Crit, row.CritDamage);
        // The row must be changed before the tower is put down, so that it is in force for the
        // tower's blows. With 0 and 100 the outcome doesn't hang on chance.
        row.Crit = crit;
        row.CritDamage = damage;
        try
        {
            var tower = Stand(fight, FurnaceTower, stars: 1);
            fight.Spawn(Runner, tower.Place - new float3(3, 0, 0));
            PlayUntil(fight, () => fight.Blows.Exists(blow => blow.From == FurnaceTower));
            var attack = fight.Get<EntityNumber>(tower.Entity).Value.Attack;
            // An attack of 50 should give 50, 100 and 105 in the three cases. No defence is
            // reckoned in, so this holds only while the runner takes the blow in full.
            Assert.Equal(times * attack, fight.Blows.Find(blow => blow.From == FurnaceTower).Damage, 0.01f);
        }
        finally
        {
            // Put back even when an assertion fails, or the changed row could reach other tests
            // that read it.
            row.Crit = oldCrit;
            row.CritDamage = oldDamage;
        }
    }

    private static Fight Begin(string level = "1-1", params int[] formation)
    {
        var fight = new Fight(level, formation.Length > 0
            ? formation : [FurnaceTower, MagnetTower, Bellman, Colossus, PulseTower, MortarTower, BoltTower]);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.AutoStartCombat = false;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // Bolt towers that stand by now are taken away, so that their shots don't mingle with
        // those of the card under test.
        foreach (var tower in fight.Units.FindAll(unit => unit.Kind == BoltTower))
            fight.Remove(tower);
        return fight;
    }

    private static Unit Stand(Fight fight, int card, int stars)
    {
        // Each star is one more play of the same card on the same cell. Single then demands that
        // these plays have left one unit; with no stars there would be none and it would throw.
        for (; stars > 0; stars--)
            fight.PlayCard(card, card < Lancer ? new(8, 6) : new(7, 5));
        return fight.Units.Single(unit => unit.Kind == card);
    }

    /// <summary>Nobody falls meanwhile.</summary>
    private static void PlayUntil(Fight fight, Func<bool> isReached) => fight.PlayUntil(() =>
    {
        // Heals before the condition is read, and runners only. A test that needs another kind
        // kept alive must heal it itself.
        fight.Heal(Runner);
        return isReached();
    }, 12);

    private static HashSet<string> StatesOf(Fight fight, Unit unit)
    {
        // A new set at each call, so it tells the present states; whoever wants to know about a
        // span of time has to gather them.
        var states = new HashSet<string>();
        PlayedCardTests.AddStates(fight, unit, states);
        return states;
    }
}
