/*
 * Plays short simulated fights and checks that skill effects agree with the numbers in the card
 * and skill tables. A test gets a running fight from Begin, or from Fight.WithoutWaves, puts cards
 * on the ground, spawns enemies at measured offsets from them and steps time until a blow or a
 * state shows up. Expected damage, ranges and healing are mostly worked out from table rows, so a
 * changed table moves the expectation with it. Hit points are often refilled while time goes on,
 * so that nobody dies before the effect is seen.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>Skills of cards do what their texts say, to those whom these name.</summary>
public sealed unsafe class CardSkillTests
{
    /// <summary>
    /// Order matters among these ids: Stand and some tests take ids below Lancer (2011) for towers
    /// and the rest for heroes, and choose the cell by that.
    /// </summary>
    private const int BoltTower = 2001, MortarTower = 2002, PulseTower = 2005, FurnaceTower = 2007, MagnetTower = 2008, Beacon = 2009;
    /// <summary>
    /// A skill's id is card * 1000 + stars * 100 + 1, so FirstCall, 2009101, belongs to Beacon
    /// (2009) with one star. Most tests compute the id in the same way.
    /// </summary>
    private const int FirstCall = 2009101, ArcTower = 2003, LensTower = 2004, Bulwark = 2006, Lancer = 2011, Mason = 2012, Welder = 2013, Archer = 2014;
    private const int Bellman = 2015, Colossus = 2016, Runner = 3001, Wasp = 3003, Shell = 3005, Prism = 3006, Spitter = 3007;
    private const int Furnace = 3103, Bastion = 3800;

    [Fact]
    public void Embers_leap_from_the_fallen_to_as_many_as_the_level_says()
    {
        // The five others stand 7.5 from the tower, 0.8 apart. With two stars exactly two of them
        // have to catch fire when the victim falls, whichever they are.
        using var fight = Begin();
        var tower = Stand(fight, FurnaceTower, stars: 2);
        var victim = fight.Spawn(Runner, tower.Place - new float3(5, 0, 0));
        // The others are out of the tower's reach, but not out of that of the embers.
        var others = Enumerable.Range(0, 5).Select(i => fight.Spawn(Runner, victim.Place - new float3(2.5f, 0, 0.8f * (i - 2)))).ToList();
        // Both states must be on the victim at the same moment before it is killed. That no other
        // one burns by then shows that later fires come from the fall and not from the tower.
        PlayUntil(fight, () => fight.StatesOf(victim).ToHashSet().IsSupersetOf(["燃烧", "余烬"]));
        Assert.DoesNotContain(others, other => fight.StatesOf(other).Contains("燃烧"));
        fight.SetHp(victim, 0);
        fight.Play(1);
        Assert.Equal(2, others.Count(other => fight.StatesOf(other).Contains("燃烧")));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_is_held_loses_his_armour_though_the_tower_strikes_another_one()
    {
        using var fight = Begin();
        var tower = Stand(fight, MagnetTower, stars: 2);
        var near = fight.Spawn(Runner, tower.Place - new float3(2, 0, 0));
        var strong = fight.Spawn(Runner, tower.Place - new float3(7, 0, 0));
        // The hit points are set anew at each check, so the far runner keeps 10 more than the near
        // one whatever the blows take. The two thus differ in hit points as well as in distance,
        // and only the far one may end up held and without armour.
        fight.PlayUntil(() =>
        {
            fight.SetHp(near, 200);
            fight.SetHp(strong, 210);
            return fight.StatesOf(strong).Contains("定身");
        }, 8);
        fight.Play(0.3f);
        Assert.Contains("破甲", fight.StatesOf(strong));
        Assert.DoesNotContain("破甲", fight.StatesOf(near));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_magnet_has_no_hold_on_white_hot_iron_and_burns_itself()
    {
        using var fight = Fight.WithoutWaves("3-6", MagnetTower);
        var magnet = Stand(fight, MagnetTower, stars: 3);
        var furnace = fight.Spawn(Furnace, magnet.Place + new float3(0, 0, 10));
        var burns = 0;
        // Goes on by exactly one tick, so that blows are added up and states looked at once per
        // tick. A hold that lasted for a single tick would still fail the test.
        for (var seconds = 0f; seconds < 16; seconds += fight.World.Tick.Delta)
        {
            fight.Heal(MagnetTower, Furnace);
            Assert.DoesNotContain(fight.Blows, blow => (blow.From, blow.To) == (MagnetTower, Furnace));
            Assert.DoesNotContain("定身", fight.StatesOf(furnace));
            // The furnace's blows on the magnet are counted. More than 8 of them in 16 seconds are
            // needed, which shows that the two were near enough to each other all along.
            burns += fight.Blows.Count(blow => (blow.From, blow.To) == (Furnace, MagnetTower));
            fight.Play(fight.World.Tick.Delta);
        }
        Assert.True(burns > 8, $"{burns} burns");
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_wasp_that_is_pulled_down_again_and_again_can_still_be_struck()
    {
        using var fight = Begin("1-3");
        var magnet = fight.Build(MagnetTower, new(5, 5));
        fight.Build(BoltTower, new(6, 5));
        var wasp = fight.Spawn(Wasp, magnet.Place + new float3(0, 0, 3));
        var (pulls, isHeld) = (0, false);
        fight.PlayUntil(() =>
        {
            fight.Heal(Wasp, MagnetTower, BoltTower);
            // A pull is counted only when the state appears, not while it lasts: held, held, free,
            // held makes two pulls.
            var wasHeld = isHeld;
            isHeld = fight.StatesOf(wasp).Contains("定身");
            pulls += isHeld && !wasHeld ? 1 : 0;
            return pulls == 3;
        }, 25);
        fight.Play(0.5f);
        // Half a second after the third pull the wasp has to be at this height within 0.01. If
        // each pull left it a little lower than the last, the sum would show here, and the bolt
        // tower then has 2 seconds to hit it.
        Assert.Equal(-1.3f, fight.Get<Translation>(wasp.Entity).Value.Y, 0.01f);
        fight.PlayUntil(() => fight.Blows.Exists(blow => (blow.From, blow.To) == (BoltTower, Wasp)), 2);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void All_whom_the_bell_slows_take_more()
    {
        using var fight = Begin();
        var hero = Stand(fight, Bellman, stars: 2);
        // The five stand in a row from -2.4 to 2.4, 4 away from the hero. All must be slowed at
        // the same moment before the second state is looked for.
        var foes = Enumerable.Range(0, 5).Select(i => fight.Spawn(Runner, hero.Place - new float3(4, 0, 1.2f * (i - 2)))).ToList();
        PlayUntil(fight, () => foes.TrueForAll(foe => fight.StatesOf(foe).Contains("减速")));
        fight.Play(0.2f);
        Assert.All(foes, foe => Assert.Contains("易伤", fight.StatesOf(foe)));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_fist_that_crushes_strikes_each_of_them_once()
    {
        using var fight = Begin();
        var hero = Stand(fight, Colossus, stars: 1);
        var foes = new[] { -1f, 0, 1 }.Select(z => fight.Spawn(Runner, hero.Place - new float3(2, 0, z))).ToList();
        // Hits for each struck entity. Runners share one kind, so only the entity tells them
        // apart.
        var struck = new Dictionary<Entity, int>();
        var last = 0;
        PlayUntil(fight, () =>
        {
            // The condition may be asked more than once in a frame. Without this guard the same
            // hits would be counted again and one blow would look like two.
            if (last == fight.World.Time.Frame)
                return false;
            last = fight.World.Time.Frame;
            // Hits are read from the world by frame number, since these name the struck entity.
            var hits = fight.World.Values->Hits.GetHits(last);
            for (var i = 0; i < hits.Count; i++)
            {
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
        // Read before the beacon is played, so this is the tower's own pause between attacks. Read
        // later, it would already be shortened.
        var pause = fight.Get<EntityNumber>(tower.Entity).Value.AttackTime;
        fight.PlayCard(Beacon, new(9, 6));
        fight.Spawn(Runner, tower.Place - new float3(3, 0, 0));
        var pace = 1 + fight.World.Require<SkillNumberDBModelGen>().GetData(FirstCall)!.Number11;
        // Two seconds for the beacon to take effect before samples are taken.
        fight.Play(2);
        var (pauses, burns, last) = (new List<float>(), 0, 0);
        PlayUntil(fight, () =>
        {
            if (last == fight.World.Time.Frame)
                return false;
            last = fight.World.Time.Frame;
            // One sample per frame, so the number of samples times the tick's length is also the
            // time that the four burns took.
            pauses.Add(fight.Get<EntityNumber>(tower.Entity).Value.AttackTime);
            // Only blows below 20 count as burning, which keeps the tower's direct blows out of
            // the sum.
            burns += fight.Blows.Count(blow => (blow.From, blow.To) == (FurnaceTower, Runner) && blow.Damage < 20);
            return burns == 4;
        });
        // The median is compared, so a few frames without haste don't matter. A pause of 1 second
        // and a pace of 1.25 would give 0.8.
        Assert.Equal(pause / pace, pauses.Order().ElementAt(pauses.Count / 2), 0.001f);
        // Four burns in 3 to 5 seconds are about one a second: haste must not make the fire burn
        // faster, nor may renewed blows hold it up.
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
        // Runs twice. With the range as it is the other one has to stay unslowed, with 1.2 more he
        // must be slowed, so the true range is pinned between the two.
        foreach (var more in new[] { 0, 1.2f })
        {
            using var fight = Begin();
            var tower = Stand(fight, card, stars: 1);
            // The tower's skills hang below it as child nodes. The range is changed in the memory
            // of this fight alone, and the table stays as it is.
            foreach (EntityNode* child in fight.World.Values->Nodes[tower.Entity]->Children)
            {
                if (child->Id != skill)
                    continue;
                var numbers = fight.World.Values->Accessor.GetNumber(child);
                *numbers = new(numbers->Value with { Range = numbers->Value.Range + more });
            }
            var target = fight.Spawn(Runner, tower.Place - new float3(near, 0, 0));
            var other = fight.Spawn(Runner, target.Place - new float3(far, 0, 0));
            var isSlowed = false;
            PlayUntil(fight, () => fight.StatesOf(target).Contains("减速"));
            // Looks ten times within a second, since the slowing may reach the other one later
            // than the target and may be over again at the end.
            for (var i = 0; i < 10; i++)
            {
                isSlowed |= fight.StatesOf(other).Contains("减速");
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
        // The row is changed before the tower stands, because the tower has to get its numbers
        // from it.
        var row = fight.World.FindComponent<CardDataManager>(true)!.GetCardNumber(FurnaceTower, 1)!;
        var (oldCrit, oldDamage) = (row.Crit, row.CritDamage);
        row.Crit = crit;
        row.CritDamage = damage;
        try
        {
            var tower = Stand(fight, FurnaceTower, stars: 1);
            fight.Spawn(Runner, tower.Place - new float3(3, 0, 0));
            PlayUntil(fight, () => fight.Blows.Exists(blow => blow.From == FurnaceTower));
            var attack = fight.Get<EntityNumber>(tower.Entity).Value.Attack;
            // Compared with the bare attack, as armour and resistance don't lessen fire. A bonus
            // of 20 lifts the factor from 2 to 2.1.
            Assert.Equal(times * attack, fight.Blows.Find(blow => blow.From == FurnaceTower).Damage, 0.01f);
        }
        finally
        {
            // Done in finally, so that a failed assertion doesn't leave the changed numbers to a
            // later test that reads this row.
            row.Crit = oldCrit;
            row.CritDamage = oldDamage;
        }
    }

    [Fact]
    public void The_mortar_throws_nothing_at_whoever_flies()
    {
        using var fight = Fight.WithoutWaves("1-3", MortarTower);
        var mortar = fight.Build(MortarTower, new(5, 5));
        fight.Spawn(Wasp, mortar.Place + new float3(0, 0, 4));
        var runner = fight.Spawn(Runner, mortar.Place + new float3(0, 0, 9));
        // The wait itself is the check. The wasp is nearer, at 4 against 9, and is healed so that
        // it stays a possible target, yet the runner has to lose hit points within 4 seconds.
        fight.PlayUntil(() =>
        {
            fight.Heal(Wasp);
            return fight.Get<EntityResources>(runner.Entity).Hp < runner.Hp;
        }, 4);
    }

    /// <summary>
    /// Golden stars are spent at once. A spitter near the hero is struck and held, or its blows are weaker, or the bastion is mended.
    /// </summary>
    /// <param name="hero">The hero.</param>
    /// <param name="strikes">Whether the spitter is struck, as often as the skill says.</param>
    /// <param name="holds">Whether the spitter is held.</param>
    /// <param name="away">How far from the hero it is. The mason's hammer would hold it otherwise.</param>
    [Theory]
    [InlineData(Lancer, true, false, 2)]
    [InlineData(Mason, false, false, -5)]
    [InlineData(Welder, false, false, 2)]
    [InlineData(Archer, true, false, 2)]
    [InlineData(Bellman, true, true, 2)]
    [InlineData(Colossus, true, true, 2)]
    public void A_great_skill_does_what_its_text_says_to_all_who_are_near(int hero, bool strikes, bool holds, float away)
    {
        using var fight = Begin("2-2", hero);
        // Three plays on the same cell give one unit with three stars, whose great skill has the
        // id hero * 1000 + 301, such as 2011301 for the lancer.
        for (var stars = 0; stars < 3; stars++)
            fight.PlayCard(hero, new(4, 4));
        var unit = fight.Units.Single(one => one.Kind == hero);
        var enemy = fight.Spawn(Spitter, unit.Place + new float3(away, 0, 0));
        var skill = fight.World.Require<SkillNumberDBModelGen>().GetData(hero * 1000 + 301)!;
        // A copy, taken before the great skill starts. It keeps the enemy's unweakened attack,
        // which the check of the mason needs later.
        var foe = Numbers(enemy);
        // A share of the attack plus a fixed part, divided by 1 + 1% for each point of protection:
        // 50 points of armour turn 150 into 100. The bell is stopped by resistance, the others by
        // armour.
        var blow = (skill.Number2 * Numbers(unit).Attack + skill.Number0) / (1 + 0.01f * (hero == Bellman ? foe.SpellResistance : foe.Armor));
        // The bell has tolled before, and whom it slows takes more.
        if (hero == Bellman)
            blow *= 1 + fight.World.Require<SkillNumberDBModelGen>().GetData(2015201)!.Number4;
        fight.World.EntityManager.Set(unit.Entity, fight.Get<EntityResources>(unit.Entity) with { Fury = 1000 });
        var bastion = fight.Units.Single(one => one.Kind == Bastion);
        // The bastion is set to a known value, so that mending by the welder shows as a rise above
        // 1000.
        fight.SetHp(bastion, 1000);
        fight.Play(0.1f);
        Assert.True(fight.World.GetEcsSystem<CombatMapMainSystem>()!.StartInteractSkill(unit.Entity));
        fight.Play(0.2f);
        // Fury was 1000, and at most 500 may be left shortly after the start.
        Assert.InRange(fight.Get<EntityResources>(unit.Entity).Fury, 0, 500);

        var (struck, isHeld, isGuarded, most) = (0, false, false, 0);
        var fury = 1000;
        // The struck blows are added up tick by tick for 5 seconds. A longer step could leave some
        // out, and the count has to be exact.
        for (var end = fight.Seconds + 5; fight.Seconds < end; fight.Play(fight.World.Tick.Delta))
        {
            // Its blows don't fill the stars again.
            var isAlone = fight.Blows.Any() && fight.Blows.All(one => one.From == hero && IsNear(one.Damage, blow));
            // Fury may rise in a tick with other blows, for ordinary attacks fill it. Only where
            // each blow is the hero's and has the skill's damage is a rise an error.
            var now = fight.Get<EntityResources>(unit.Entity).Fury;
            Assert.False(isAlone && now > fury);
            fury = now;
            fight.Heal(Spitter, hero);
            most = Math.Max(most, fight.Get<EntityResources>(bastion.Entity).Hp);
            struck += fight.Blows.Count(one => one.From == hero && one.To == Spitter && IsNear(one.Damage, blow));
            isHeld |= fight.StatesOf(enemy).Contains("定身");
            foreach (var spit in fight.Blows.Where(one => (one.From, one.To) == (Spitter, hero)))
                isGuarded |= IsNear(spit.Damage * (1 + 0.01f * Numbers(unit).Defence), (1 - skill.Number4) * foe.Attack);
        }
        // A Number1 of zero still means one strike, hence the lower bound of 1. Heroes whose skill
        // doesn't strike must not deal such a blow even once.
        Assert.Equal((strikes ? (int)MathF.Max(skill.Number1, 1) : 0, holds), (struck, isHeld));
        // The mended share is cut down to a whole number. For every other hero the bastion must
        // not rise above 1000.
        Assert.Equal(hero == Welder ? 1000 + (int)(skill.Number4 * Numbers(bastion).MAX_HP) : 1000, most);
        Assert.True(isGuarded || hero != Mason);
        Assert.Empty(fight.Errors);

        // Reads the numbers anew at each call, so defence that a skill adds meanwhile is included.
        EntityNumberElements Numbers(Unit one) => fight.Get<EntityNumber>(one.Entity).Value;
    }

    /// <param name="card">Who has the skill.</param>
    /// <param name="stars">The stars that it takes.</param>
    /// <param name="state">What it puts on somebody.</param>
    /// <param name="bearer">On whom.</param>
    /// <param name="number">What changes meanwhile.</param>
    /// <param name="index">The index of the skill's number that says by how much.</param>
    /// <param name="sign">1 for more, -1 for less.</param>
    /// <param name="isShare">Whether that is a share of what it was.</param>
    [Theory]
    [InlineData(Mason, 2, "石皮", Mason, EntityNumberTypes.Defence, 3, 1, false)]
    [InlineData(Colossus, 2, "石皮", Colossus, EntityNumberTypes.Defence, 3, 1, false)]
    [InlineData(Lancer, 2, "追猎", Lancer, EntityNumberTypes.Speed, 11, 1, true)]
    [InlineData(Beacon, 3, "激昂", BoltTower, EntityNumberTypes.Attack, 2, 1, true)]
    [InlineData(PulseTower, 1, "减速", Shell, EntityNumberTypes.Speed, 11, -1, true)]
    [InlineData(PulseTower, 2, "破甲", Shell, EntityNumberTypes.Armor, 9, -1, false)]
    [InlineData(LensTower, 2, "蚀镜", Prism, EntityNumberTypes.SpellResistance, 10, -1, false)]
    public void A_state_changes_as_much_as_its_text_says(
        int card, int stars, string state, int bearer, EntityNumberTypes number, int index, int sign, bool isShare)
    {
        using var fight = Begin("2-3", card, BoltTower);
        for (var star = 0; star < stars; star++)
            fight.PlayCard(card, card < Lancer ? new(4, 6) : new(4, 4));
        var unit = fight.Units.Single(one => one.Kind == card);
        // Begin takes away the bolt towers that the level brings, so the one that shall bear the
        // state has to be built here.
        if (bearer == BoltTower)
            fight.Build(BoltTower, new(5, 6));
        fight.Spawn(bearer == Prism ? Prism : Shell, unit.Place + new float3(2, 0, 0));
        // The changed number is read first and the usual one after the state is gone. Both come
        // from the same kind of unit in the same fight, so nothing but the state should differ.
        var changed = Read(isThere: true);
        // A bearer of its own skill can't be removed, as its number is still to be read. Its level
        // is set to 0 instead, and for the others the source goes away.
        if (bearer == card)
            fight.World.EntityManager.Set(unit.Entity, new EntityLevel(0));
        else
            fight.Remove(unit);
        var usual = Read(isThere: false);
        // The pulse tower with two stars, for example, takes number 9 of skill 2005201.
        var change = fight.World.Require<SkillNumberDBModelGen>().GetData(card * 1000 + stars * 100 + 1)!.GetNumbers()[index];
        // A share is taken of the usual value: a speed of 2 with 0.3 less becomes 1.4. Otherwise
        // the number is added or taken off as it is: an armour of 50 with 20 less becomes 30.
        Assert.Equal(usual + sign * change * (isShare ? usual : 1), changed, 0.01f * changed);
        Assert.Empty(fight.Errors);

        // Waits up to 20 seconds until the state is there or gone, healing those concerned, then
        // gives the number 0.1 seconds to follow. The test removes or levels down the source
        // between the two calls, or the second wait could not end.
        float Read(bool isThere)
        {
            var one = fight.Units.First(one => one.Kind == bearer);
            fight.PlayUntil(() =>
            {
                fight.Heal(Shell, Prism, card);
                return fight.StatesOf(one).Contains(state) == isThere;
            }, 20);
            fight.Play(0.1f);
            return fight.Get<EntityNumber>(one.Entity).Value[number];
        }
    }

    /// <summary>Neither tower shoots such blows as fast by itself.</summary>
    [Theory]
    [InlineData(BoltTower, 1)]
    [InlineData(MortarTower, 3)]
    public void A_volley_has_three_shots(int card, int stars)
    {
        using var fight = Begin("2-3", card);
        for (var star = 0; star < stars; star++)
            fight.PlayCard(card, new(4, 6));
        var tower = fight.Units.Single(unit => unit.Kind == card);
        var enemy = fight.Spawn(Shell, tower.Place + new float3(5, 0, 0));
        var skill = fight.World.Require<SkillNumberDBModelGen>().GetData(card * 1000 + stars * 100 + 1)!;
        var attack = fight.Get<EntityNumber>(tower.Entity).Value.Attack;
        // The bolt tower's volley has a damage of its own from the skill's numbers, while the
        // mortar's shots are worth its usual attack.
        var blow = (card == BoltTower ? skill.Number2 * attack + skill.Number0 : attack)
            / (1 + 0.01f * fight.Get<EntityNumber>(enemy.Entity).Value.Armor);
        // Holds the moments of the matching blows, not their damage.
        var blows = new List<float>();
        for (var end = fight.Seconds + 8; fight.Seconds < end; fight.Play(fight.World.Tick.Delta))
        {
            fight.Heal(Shell);
            blows.AddRange(fight.Blows.Where(one => one.From == card && IsNear(one.Damage, blow)).Select(_ => fight.Seconds));
        }
        // Some blow must have two more within 0.75 seconds from it. Blows at 1.0, 1.2 and 1.5
        // pass, but at 1.0, 1.4 and 1.8 they don't.
        Assert.Contains(blows, first => blows.Count(time => time >= first && time < first + 0.75f) >= 3);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Lightning_leaps_from_one_to_the_next_and_loses_some_of_its_force_each_time()
    {
        using var fight = Begin("2-3", ArcTower);
        var place = new int2(4, 6);
        // The five stand 1.3 apart before the tower is played, so that its very first lightning
        // finds enough of them to leap to.
        for (var i = 0; i < 5; i++)
            fight.Spawn(Shell, fight.Ground.IndexCenter(place) + new float3(4, 0, 1.3f * (i - 2)));
        fight.PlayCard(ArcTower, place);
        var skill = fight.World.Require<SkillNumberDBModelGen>().GetData(2003101)!;
        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.From == ArcTower), 5);
        // The list is read once, so all leaps have to be recorded together with the first blow.
        var blows = fight.Blows.Where(blow => blow.From == ArcTower).Select(blow => blow.Damage).ToList();
        Assert.Equal((int)skill.Number1, blows.Count);
        // The loss is a share of the first blow, not of the one before. With 0.1 and a first blow
        // of 50, the leaps have 50, 45 and 40.
        Assert.All(blows, (damage, leap) => Assert.True(IsNear(damage, blows[0] * (1 - leap * skill.Number4)), string.Join(' ', blows)));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_bulwark_mends_its_neighbours()
    {
        using var fight = Begin("2-2", Bulwark, BoltTower);
        var tower = fight.Build(BoltTower, new(4, 6));
        // Far below the full value, so that the mended amount isn't cut off at the maximum.
        fight.SetHp(tower, 100);
        for (var star = 0; star < 3; star++)
            fight.PlayCard(Bulwark, new(4, 5));
        fight.Spawn(Runner, fight.Units.Single(unit => unit.Kind == Bulwark).Place - new float3(3, 0, 0));
        var share = fight.World.Require<SkillNumberDBModelGen>().GetData(2006301)!.Number4;
        var healed = 100 + (int)(share * fight.Get<EntityNumber>(tower.Entity).Value.MAX_HP);
        // Waits for an exact value, reached when one mending and nothing else has been added: a
        // tenth of 1205 gives 120, and 100 becomes 220.
        fight.PlayUntil(() => fight.Get<EntityResources>(tower.Entity).Hp == healed, 10);
        Assert.Empty(fight.Errors);
    }

    /// <summary>Otherwise her bar would hang in the air.</summary>
    [Fact]
    public void Whoever_falls_to_the_lancer_after_her_own_fall_does_not_mend_her()
    {
        using var fight = Begin("1-1", Lancer);
        var lancer = Stand(fight, Lancer, stars: 3);
        for (var side = -1; side <= 1; side++)
            fight.Spawn(Runner, lancer.Place + new float3(3, 0, side));
        fight.World.EntityManager.Set(lancer.Entity, fight.Get<EntityResources>(lancer.Entity) with { Fury = 1000 });
        fight.Play(0.1f);
        Assert.True(fight.World.GetEcsSystem<CombatMapMainSystem>()!.StartInteractSkill(lancer.Entity));
        fight.Play(0.2f);
        // She falls while her great skill is under way, so that its strikes still kill somebody
        // afterwards.
        fight.SetHp(lancer, 0);
        fight.Play(0.1f);
        // If the runners were already dead, the rest would prove nothing about kills after her
        // fall.
        Assert.NotEmpty(fight.Enemies);
        fight.PlayUntil(() => fight.Enemies.Count == 0, 5);
        Assert.Equal(0, fight.Get<EntityResources>(lancer.Entity).Hp);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Whoever_was_struck_by_an_overload_takes_more_from_everybody()
    {
        using var fight = Begin("1-1", ArcTower, BoltTower);
        var tower = fight.Build(BoltTower, new(8, 6));
        fight.Spawn(Runner, tower.Place - new float3(3, 0, 0));
        PlayUntil(fight, () => fight.Blows.Exists(blow => blow.From == BoltTower));
        // Measured before the arc tower stands, so this is the bolt tower's blow on a runner
        // without the overload.
        var usual = fight.Blows.Find(blow => blow.From == BoltTower).Damage;
        for (var star = 0; star < 2; star++)
            fight.PlayCard(ArcTower, new(8, 5));
        var more = 1 + fight.World.Require<SkillNumberDBModelGen>().GetData(2003201)!.Number4;
        // The bolt tower's own blows have to grow, which shows that the state helps others than
        // the arc tower that caused it.
        PlayUntil(fight, () => fight.Blows.Exists(blow => blow.From == BoltTower && IsNear(blow.Damage, more * usual)));
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(Wasp, true)]
    [InlineData(Runner, false)]
    public void The_archer_strikes_a_second_time_whoever_flies(int enemy, bool isStruckAgain)
    {
        using var fight = Begin("1-3", Archer);
        fight.PlayCard(Archer, new(5, 5));
        var hero = fight.Units.Single(unit => unit.Kind == Archer);
        fight.Spawn(enemy, hero.Place + new float3(0, 0, 4));
        // The second blow's share of the first one.
        var again = fight.World.Require<SkillNumberDBModelGen>().GetData(2014101)!.Number4;
        var blows = new List<float>();
        for (var end = fight.Seconds + 4; fight.Seconds < end; fight.Play(fight.World.Tick.Delta))
        {
            fight.Heal(enemy, Archer);
            blows.AddRange(fight.Blows.Where(blow => blow.From == Archer).Select(blow => blow.Damage));
        }
        Assert.NotEmpty(blows);
        // Blows are compared with the strongest: with a share of 0.5, blows of 40 and 20 show a
        // second strike. Against a runner no blow may have that ratio.
        Assert.Equal(isStruckAgain, blows.Exists(damage => MathF.Abs(damage / blows.Max() - again) < 0.01f));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_shield_takes_the_blow_for_whoever_has_it()
    {
        using var fight = Begin("2-2", Bulwark);
        for (var star = 0; star < 2; star++)
            fight.PlayCard(Bulwark, new(4, 5));
        var wall = fight.Units.Single(unit => unit.Kind == Bulwark);
        fight.Spawn(Spitter, wall.Place - new float3(3, 0, 0));
        fight.PlayUntil(() => fight.Blows.Exists(blow => (blow.From, blow.To) == (Spitter, Bulwark)), 10);
        Assert.Contains("护盾", fight.StatesOf(wall));
        // The blow is still recorded, but with a damage of 0, and the hit points stay as they were
        // when the bulwark was placed.
        Assert.Equal(0, fight.Blows.Find(blow => blow.From == Spitter).Damage);
        Assert.Equal(wall.Hp, fight.Get<EntityResources>(wall.Entity).Hp);
        Assert.Empty(fight.Errors);
    }

    /// <param name="card">Who strikes.</param>
    /// <param name="stars">Its stars. With the second one a bolt tower pierces some armour.</param>
    /// <param name="enemy">Who is struck.</param>
    /// <param name="wall">The number of his that stops a part of the blow, if any does.</param>
    [Theory]
    [InlineData(BoltTower, 1, Shell, EntityNumberTypes.Armor)]
    [InlineData(BoltTower, 2, Shell, EntityNumberTypes.Armor)]
    [InlineData(BoltTower, 1, Prism, EntityNumberTypes.Armor)]
    [InlineData(ArcTower, 1, Shell, EntityNumberTypes.SpellResistance)]
    [InlineData(ArcTower, 1, Prism, EntityNumberTypes.SpellResistance)]
    [InlineData(PulseTower, 1, Shell, EntityNumberTypes.SpellResistance)]
    [InlineData(FurnaceTower, 1, Shell, null)]
    [InlineData(FurnaceTower, 1, Prism, null)]
    public void Armour_stops_rivets_resistance_stops_lightning_and_nothing_stops_fire(
        int card, int stars, int enemy, EntityNumberTypes? wall)
    {
        using var fight = Begin("2-3", card);
        for (var star = 0; star < stars; star++)
            fight.PlayCard(card, new(4, 6));
        fight.Play(1);
        var tower = fight.Units.Single(unit => unit.Kind == card);
        var foe = fight.Spawn(enemy, tower.Place + new float3(2, 0, 0));
        // Without a number that protects him the height is 0, and the whole attack is expected to
        // arrive.
        var height = wall == null ? 0 : fight.Get<EntityNumber>(foe.Entity).Value[wall.Value];
        // From the second star on, piercing lowers the armour: 50 with 20 pierced leaves 30, and
        // the attack is divided by 1.3.
        if (stars > 1)
            height -= fight.World.Require<SkillNumberDBModelGen>().GetData(card * 1000 + 201)!.Number9;
        // The height is kept from falling below zero, or piercing more armour than there is would
        // raise the expected blow.
        var blow = fight.Get<EntityNumber>(tower.Entity).Value.Attack / (1 + 0.01f * MathF.Max(height, 0));
        fight.PlayUntil(() => fight.Blows.Exists(one => one.From == card), 5);
        var damage = fight.Blows.Find(one => one.From == card).Damage;
        Assert.True(IsNear(damage, blow), $"{damage} is not {blow}.");
        Assert.Empty(fight.Errors);
    }

    /// <summary>Critical blows count as well.</summary>
    private static bool IsNear(float damage, float expected) =>
        MathF.Abs(damage / expected - 1) < 0.01f || MathF.Abs(damage / expected - 2) < 0.02f;

    /// <summary>
    /// Waits until combat has begun and clears away the bolt towers that stand there, so that they
    /// don't strike the enemies of a test. Tests that need a bolt tower put up their own
    /// afterwards. FindAll makes a new list, so units can be removed inside the loop.
    /// </summary>
    private static Fight Begin(string level = "1-1", params int[] formation)
    {
        var fight = new Fight(level, formation.Length > 0
            ? formation : [FurnaceTower, MagnetTower, Bellman, Colossus, PulseTower, MortarTower, BoltTower]);
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.AutoStartCombat = false;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        foreach (var tower in fight.Units.FindAll(unit => unit.Kind == BoltTower))
            fight.Remove(tower);
        return fight;
    }

    /// <summary>
    /// Each further play of the card on the same cell adds a star instead of a second unit, which
    /// Single relies on. At least one star is needed, since otherwise no such unit exists. Towers
    /// go to one cell, heroes to another.
    /// </summary>
    private static Unit Stand(Fight fight, int card, int stars)
    {
        for (; stars > 0; stars--)
            fight.PlayCard(card, card < Lancer ? new(8, 6) : new(7, 5));
        return fight.Units.Single(unit => unit.Kind == card);
    }

    /// <summary>Nobody falls meanwhile.</summary>
    private static void PlayUntil(Fight fight, Func<bool> isReached) => fight.PlayUntil(() =>
    {
        // Only runners are healed, before each check and for at most 12 seconds. A test with other
        // enemies has to heal them itself.
        fight.Heal(Runner);
        return isReached();
    }, 12);
}
