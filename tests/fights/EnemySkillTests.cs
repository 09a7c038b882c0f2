/*
 * Measures what single enemies do to towers, to the bastion and to each other, in fights where the
 * tests spawn all attackers themselves. A test places units at distances that decide who can be
 * reached, heals those who must last, and reads blows and live numbers as the fight is played.
 * Units returned by Build and Spawn serve as a record of the start, while fight.Get tells the
 * present state. Blows are summed with one world step per pass, as the sums are right only if each
 * blow is seen once. Expected damage is the attack divided by one plus a hundredth of the defence.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Modes;
using Tests.Shared;

namespace Game.Tests;

/// <summary>What enemies do besides walking and striking, in fights whose waves never come.</summary>
public sealed unsafe class EnemySkillTests
{
    private const int BoltTower = 2001, PulseTower = 2005, Bulwark = 2006, Lancer = 2011, Mason = 2012, Bastion = 3800;
    private const int Brute = 3002, Louse = 3004, Spitter = 3007, Mender = 3008, Canister = 3009, Carrier = 3010, Hornet = 3011;
    private const int Guard = 3012, Ranker = 3014, Maw = 3101, Crane = 3102, Furnace = 3103;

    /// <param name="level">One in which the enemy comes.</param>
    /// <param name="enemy">Who strikes.</param>
    /// <param name="away">How far from the tower it stands, in units.</param>
    /// <param name="share">Of its attack, how much a blow is worth before the tower's defence.</param>
    /// <param name="seconds">Within which it has struck.</param>
    /// <param name="falls">Whether it has to fall first.</param>
    [Theory]
    [InlineData("2-2", Spitter, 8, 1, 3, false)]
    [InlineData("3-2", Hornet, 4, 1, 3, false)]
    [InlineData("2-4", Canister, 3.5f, 1, 1.2f, true)]
    [InlineData("1-6", Maw, 3.5f, 2, 12, false)]
    [InlineData("2-6", Crane, 8, 1, 6, false)]
    [InlineData("3-6", Furnace, 5, 1, 6, false)]
    public void An_enemy_hurts_a_tower_beside_its_way(string level, int enemy, float away, float share, float seconds, bool falls)
    {
        using var fight = Fight.WithoutWaves(level, BoltTower);
        // The second tower stands five cells off and must keep all its hit points, so the blow may
        // not reach everybody.
        var (tower, far) = (fight.Build(BoltTower, new(5, 5)), fight.Build(BoltTower, new(5, 10)));
        var unit = fight.Spawn(enemy, tower.Place - new float3(away, 0, 0));
        if (falls)
            fight.SetHp(unit, 0);
        var damage = 0f;
        fight.PlayUntil(() =>
        {
            damage = fight.Blows.Find(blow => (blow.From, blow.To) == (enemy, BoltTower)).Damage;
            // An enemy whose blow comes from his fall must not be healed, or he might stand up
            // again; the others are kept alive until they have struck.
            if (!falls)
                fight.Heal(enemy);
            return damage > 0;
        }, seconds);
        var defence = fight.Get<EntityNumber>(tower.Entity).Value.Defence;
        // With an attack of 100, a defence of 25 and a share of 2 this gives 200 / 1.25 = 160.
        var expected = share * fight.Get<EntityNumber>(unit.Entity).Value.Attack / (1 + 0.01f * defence);
        // One blow in twenty is critical.
        Assert.Contains(damage / expected, new[] { 1f, 2f }.AsEnumerable(), new Near());
        Assert.Equal(far.Hp, fight.Get<EntityResources>(far.Entity).Hp);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void All_who_come_are_as_strong_as_the_level_says_and_strike_the_bastion()
    {
        using var fight = Fight.WithoutWaves("3-6");
        var rows = fight.World.Require<MonsterNumberDBModelGen>();
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
        // The ids name rows of numbers for this level, not kinds; the kind is derived from the id,
        // and the row is kept to compare the hit points with.
        var ids = fight.Levels.CurrentLevel!.GetMonsterNumberIndexList();
        // Rankers only come as a square.
        ids.RemoveAll(id => UnitNumberIds.UnitOf(id) is Bastion or Ranker);
        var kinds = ids.ConvertAll(UnitNumberIds.UnitOf);
        for (var i = 0; i < ids.Count; i++)
        {
            // Spreads them evenly on a circle of radius 4.5 around the bastion, so that they don't
            // stand in each other's way: four of them would come a quarter turn apart.
            var (sin, cos) = MathF.SinCos(MathF.Tau * i / ids.Count);
            var enemy = fight.Spawn(kinds[i], bastion.Place + 4.5f * new float3(sin, 0, cos));
            Assert.Equal(rows.GetData(ids[i])!.MAX_HP, fight.Get<EntityNumber>(enemy.Entity).Value.MAX_HP);
        }
        // A kind leaves the set with its first blow at the bastion, and the wait ends when the set
        // is empty. Everybody is healed at each check, as one who fell early would never leave it.
        var idle = kinds.ToHashSet();
        fight.PlayUntil(() =>
        {
            fight.Heal([Bastion, .. kinds]);
            idle.ExceptWith(fight.Blows.Where(blow => blow.To == Bastion).Select(blow => blow.From));
            return idle.Count == 0;
        }, 20);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void The_white_furnace_burns_hotter_from_near()
    {
        using var fight = Fight.WithoutWaves("3-6", BoltTower, Bulwark);
        var near = fight.Build(Bulwark, new(6, 5));
        fight.Build(BoltTower, new(7, 5));
        var furnace = fight.Spawn(Furnace, near.Place - new float3(2, 0, 0));
        var heat = new Dictionary<int, float> { [Bulwark] = 0, [BoltTower] = 0 };
        var defences = fight.Units.Where(unit => heat.ContainsKey(unit.Kind)).ToDictionary(
            unit => unit.Kind, unit => fight.Get<EntityNumber>(unit.Entity).Value.Defence);
        // Nine tenths of a plain blow against the Bulwark, the limit between fist and fire. An
        // attack of 100 and a defence of 100 give 45, and only blows weaker than that count as
        // heat.
        var fist = 0.9f * fight.Get<EntityNumber>(furnace.Entity).Value.Attack / (1 + 0.01f * defences[Bulwark]);
        // Goes on by one world step at a time, so that no blow is missed or added twice.
        for (var seconds = 0f; seconds < 6; seconds += fight.World.Tick.Delta)
        {
            fight.Heal(Furnace, Bulwark, BoltTower);
            // Multiplying by the defence term undoes what the defence took away, so the two towers
            // are compared by the heat that reached them and not by how well they bear it.
            foreach (var blow in fight.Blows.Where(blow => blow.From == Furnace && blow.Damage < fist))
                heat[blow.To] += blow.Damage * (1 + 0.01f * defences[blow.To]);
            fight.Play(fight.World.Tick.Delta);
        }
        // More than nothing at the far tower shows that the fire reaches both; a fifth more at the
        // near one shows that it weakens with distance.
        Assert.True(heat[BoltTower] > 0 && heat[Bulwark] > 1.2f * heat[BoltTower], $"{heat[Bulwark]} and {heat[BoltTower]}");
        Assert.Empty(fight.Errors);
    }

    /// <param name="x">Where he stands on his way around the bastion.</param>
    /// <param name="isStruck">Whether his slag reaches the bastion from there.</param>
    [Theory]
    [InlineData(-14, true)]
    [InlineData(16, false)]
    public void The_white_furnace_throws_slag_at_the_bastion_from_afar(float x, bool isStruck)
    {
        using var fight = Fight.WithoutWaves("3-6");
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
        fight.Spawn(Furnace, bastion.Place + new float3(x, 0, 0));
        var blows = 0;
        // The whole 17 seconds are played in both cases, so that a second throw, or a late one
        // from out of reach, would be counted too.
        for (var seconds = 0f; seconds < 17; seconds += fight.World.Tick.Delta)
        {
            blows += fight.Blows.Count(blow => (blow.From, blow.To) == (Furnace, Bastion));
            fight.Play(fight.World.Tick.Delta);
        }
        Assert.Equal(isStruck ? 1 : 0, blows);
        Assert.Empty(fight.Errors);
    }

    /// <summary>The enemy chews once in nine seconds on what is near, and strikes whoever stands in his way.</summary>
    [Theory]
    [InlineData(3.5f, true)]
    [InlineData(5, false)]
    public void The_maw_lacks_his_shell_while_he_chews(float away, bool isOpen)
    {
        using var fight = Fight.WithoutWaves("1-6", BoltTower);
        var tower = fight.Build(BoltTower, new(7, 5));
        var maw = fight.Spawn(Maw, tower.Place - new float3(away, 0, 0));
        // Taken right after he has come, before he can have begun to chew, as the measure of his
        // closed shell.
        var closed = fight.Get<EntityNumber>(maw.Entity).Value.Armor;
        var least = closed;
        // Eleven seconds are longer than his round of nine, so one chewing must fall into them.
        // The least of the readings, one a second, keeps it even though the shell closes again.
        for (var seconds = 0; seconds < 11; seconds++)
        {
            fight.Heal(Maw, BoltTower);
            fight.Play(1);
            least = MathF.Min(least, fight.Get<EntityNumber>(maw.Entity).Value.Armor);
        }
        Assert.Equal(isOpen ? 20 : closed, least);
        // Without the tower there is nothing left to chew on, and after five seconds the full
        // armour must be back.
        fight.Remove(tower);
        fight.Play(5);
        Assert.Equal(closed, fight.Get<EntityNumber>(maw.Entity).Value.Armor);
        Assert.Empty(fight.Errors);
    }

    /// <summary>A pulse tower wears armour away from its second star on.</summary>
    [Fact]
    public void The_plates_of_the_crane_fall_open_for_a_while_once_something_wears_them()
    {
        using var fight = Fight.WithoutWaves("2-6", PulseTower);
        var place = new int2(6, 5);
        fight.PlayCard(PulseTower, place);
        var tower = fight.Units.Single(unit => unit.Kind == PulseTower);
        var crane = fight.Spawn(Crane, tower.Place + new float3(3, 0, 0));
        var closed = ReadArmour();
        fight.PlayUntil(() => fight.Blows.Exists(blow => blow.To == Crane), 5);
        // The first star only has to hurt him: a second after a blow the armour must be unchanged,
        // so that the later drop is due to the second star.
        fight.Play(1);
        Assert.Equal(closed, ReadArmour());

        // The same card on the same cell gives the tower its second star.
        fight.PlayCard(PulseTower, place);
        fight.PlayUntil(() => ReadArmour() < closed / 20, 5);
        fight.Play(2);
        // Were the plates to open anew with each wearing, the losses would add up and push the
        // armour far below zero.
        Assert.True(ReadArmour() > -closed, "They fall open again and again.");
        fight.Remove(tower);
        // By now at least 17 seconds have passed since the drop was seen and the plates must still
        // be open; ten seconds later they must be closed. The time they stay open lies between the
        // two.
        fight.Play(15);
        Assert.NotEqual(closed, ReadArmour());
        fight.Play(10);
        Assert.Equal(closed, ReadArmour());
        Assert.Empty(fight.Errors);

        float ReadArmour()
        {
            // Each reading also heals the tower, which is why the waits that read the armour need
            // no healing of their own.
            fight.Heal(PulseTower);
            return fight.Get<EntityNumber>(crane.Entity).Value.Armor;
        }
    }

    /// <summary>He stands in the middle of a short stretch, so that the boss comes straight at him.</summary>
    [Fact]
    public void A_hero_in_the_way_does_not_hold_up_the_crane()
    {
        using var fight = Fight.WithoutWaves("2-6", Mason);
        var corners = fight.World.Context!.GetComponent<EnemyWays>()!.data.Ways[0].Corners;
        // The place halfway between two corners is turned into a ground cell, as cards are played
        // on cells. The crane starts one corner earlier, so his way to corner 8 leads over the
        // hero.
        fight.PlayCard(Mason, fight.Ground.Local2Index(fight.Ground.ToLocal((corners[7] + corners[8]) / 2)));
        var crane = fight.Spawn(Crane, corners[6], fight.Find<VertexPathComponent>());
        fight.PlayUntil(() =>
        {
            // The hero is healed too, so that the crane cannot get by simply because he has slain
            // him.
            fight.Heal(Mason, Crane);
            return float3.Distance(fight.Get<Translation>(crane.Entity).Value, corners[8]) < 1;
        }, 40);
        Assert.Empty(fight.Errors);
    }

    /// <param name="level">The boss's own.</param>
    /// <param name="boss">Who prepares his great blow.</param>
    /// <param name="begins">The seconds from his coming to that.</param>
    /// <param name="x">Where he stands, from the bastion.</param>
    /// <param name="z">How far behind the bastion that is.</param>
    /// <param name="away">How far from the tower he stands: nothing else is as strong there.</param>
    /// <param name="share">Of his attack, how much the blow is worth before the tower's defence.</param>
    [Theory]
    [InlineData("2-6", Crane, 18, -8, 6, 4, 2.2f)]
    [InlineData("3-6", Furnace, 19, 0, 10, 9, 1.2f)]
    public void The_light_of_the_bastion_breaks_off_the_great_blow_of_a_boss(
        string level, int boss, float begins, float x, float z, float away, float share)
    {
        // Both runs differ only in the light. The first proves that the blow does come at that
        // time, without which its absence in the second would mean nothing.
        Assert.Equal((true, false), (Strikes(isHeld: false), Strikes(isHeld: true)));

        bool Strikes(bool isHeld)
        {
            using var fight = Fight.WithoutWaves(level, BoltTower);
            var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
            var place = bastion.Place + new float3(x, 0, z);
            // The tower is placed from the boss's position back to the nearest cell, so that the
            // distance is the one at which only the great blow is this strong.
            var tower = fight.Build(BoltTower, fight.Ground.Local2Index(fight.Ground.ToLocal(place - new float3(away, 0, 0))));
            var unit = fight.Spawn(boss, place);
            var expected = share * fight.Get<EntityNumber>(unit.Entity).Value.Attack
                / (1 + 0.01f * fight.Get<EntityNumber>(tower.Entity).Value.Defence);
            // Plays one second into the preparation. What was struck until then is of no interest,
            // so the result is dropped.
            Play(begins + 1);
            if (isHeld)
            {
                // The light has to be charged and a step played before it can be used; the
                // assertion makes sure that it was really released.
                fight.ChargeLight();
                Play(0.1f);
                Assert.True(fight.World.GetEcsSystem<CombatMapMainSystem>()!.StartInteractSkill(bastion.Entity));
            }
            var hasStruck = Play(6);
            Assert.Empty(fight.Errors);
            return hasStruck;

            bool Play(float seconds)
            {
                var isStrong = false;
                for (var end = fight.Seconds + seconds; fight.Seconds < end; fight.Play(fight.World.Tick.Delta))
                {
                    fight.Heal(boss, BoltTower, Bastion);
                    // A hundredth is allowed for rounding. A share of 2.2, an attack of 100 and a
                    // defence of 10 expect 200, so blows up to 198 are taken for ordinary ones.
                    isStrong |= fight.Blows.Exists(blow => (blow.From, blow.To) == (boss, BoltTower) && blow.Damage > 0.99f * expected);
                }
                return isStrong;
            }
        }
    }

    [Fact]
    public void The_magnet_of_the_crane_draws_shots_off_their_way_before_his_great_blow()
    {
        using var fight = Fight.WithoutWaves("2-6", BoltTower);
        var tower = fight.Build(BoltTower, new(5, 6));
        fight.Spawn(Brute, tower.Place + new float3(0, 0, 5));
        fight.Play(1);
        fight.Spawn(Crane, tower.Place - new float3(6, 0, 0));
        // The three counts follow one another in the same fight, so their order matters: 18
        // seconds of free shooting, 3 in which the magnet draws nearly everything away, and 5 in
        // which the shots arrive again.
        Assert.InRange(CountBlows(18), 12, 60);
        Assert.InRange(CountBlows(3), 0, 2);
        Assert.InRange(CountBlows(5), 3, 20);
        Assert.Empty(fight.Errors);

        int CountBlows(float seconds)
        {
            var count = 0;
            for (var end = fight.Seconds + seconds; fight.Seconds < end; fight.Play(fight.World.Tick.Delta))
            {
                // All three are healed at every step, since a fallen tower or target would also
                // end the blows and look like the work of the magnet.
                fight.Heal(Crane, BoltTower, Brute);
                count += fight.Blows.Count(blow => (blow.From, blow.To) == (BoltTower, Brute));
            }
            return count;
        }
    }

    [Theory]
    [InlineData("2-2", Spitter)]
    [InlineData("3-2", Hornet)]
    [InlineData("2-6", Crane)]
    public void Whoever_shoots_aims_at_the_bulwark_before_all_others(string level, int enemy)
    {
        using var fight = Fight.WithoutWaves(level, BoltTower, Bulwark);
        // The bolt tower is the nearer one to the enemy, so a blow at the Bulwark behind it cannot
        // come from choosing the nearest.
        var tower = fight.Build(BoltTower, new(6, 5));
        fight.Build(Bulwark, new(7, 5));
        fight.Spawn(enemy, tower.Place - new float3(2, 0, 0));
        fight.PlayUntil(() =>
        {
            fight.Heal(enemy);
            return fight.Blows.Exists(blow => (blow.From, blow.To) == (enemy, Bulwark));
        }, 8);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void No_wall_saves_the_bastion_from_whoever_has_come_to_it()
    {
        using var fight = Fight.WithoutWaves("2-2", Bulwark);
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
        fight.Spawn(Spitter, bastion.Place - new float3(0, 0, 4));
        // The wall goes 6 from the bastion on the same side where the enemy stands at 4, so he is
        // already past it.
        fight.PlayCard(Bulwark, fight.Ground.Local2Index(fight.Ground.ToLocal(bastion.Place - new float3(0, 0, 6))));
        fight.PlayUntil(() =>
        {
            fight.Heal(Spitter, Bulwark);
            // The wall must still stand when the bastion is struck, or the blow might only show
            // that the wall was gone.
            return fight.Units.Exists(unit => unit.Kind == Bulwark)
                && fight.Blows.Exists(blow => (blow.From, blow.To) == (Spitter, Bastion));
        }, 12);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_mender_heals_the_hurt_around_it_unless_it_is_held()
    {
        using var fight = Fight.WithoutWaves("2-6");
        // The mender stands 3 from the one and 9 from the other, which sets them on either side of
        // its reach.
        var (near, far) = (fight.Spawn(Brute, new(-10, 0, 3)), fight.Spawn(Brute, new(-10, 0, 9)));
        var mender = fight.Spawn(Mender, new(-10, 0, 0));
        var most = fight.Get<EntityNumber>(near.Entity).Value.MAX_HP;
        fight.SetHp(near, 100);
        fight.SetHp(far, 100);
        fight.Play(5);
        // Two healings fit into five seconds, each worth 6 percent of the full hit points: with
        // 1000 of them, 100 becomes 220. The tolerance of 3 takes up rounding.
        Assert.Equal(100 + 2 * 0.06f * most, Hp(near), 3f);
        Assert.Equal(100, Hp(far));

        // The mender is held by adding the state directly. The seven seconds after it are longer
        // than the five that brought two healings, so a healing that went on would show.
        fight.World.Values->Accessor.GetStatus(fight.World.Values->Nodes[mender.Entity])->Add(ActorStatusType.CannotAttack, 1);
        var before = Hp(near);
        fight.Play(7);
        Assert.Equal(before, Hp(near));
        Assert.Empty(fight.Errors);

        int Hp(Unit unit) => fight.Get<EntityResources>(unit.Entity).Hp;
    }

    [Fact]
    public void Others_near_a_guard_have_more_armour_and_resistance_as_long_as_he_stands()
    {
        using var fight = Fight.WithoutWaves("远征8");
        var (near, far) = (fight.Spawn(Brute, new(0, 0, 5)), fight.Spawn(Brute, new(0, 0, 12)));
        var guard = fight.Spawn(Guard, float3.Zero);
        // Read before the first step is played, while the guard has not yet had time to change
        // anything.
        var (bare, own) = (Walls(near), Walls(guard));
        fight.Play(3);
        // Armour and resistance are compared as one pair, so both must rise by exactly 25. The one
        // 12 away gets nothing, and neither does the guard himself.
        Assert.Equal(bare + new float2(25), Walls(near));
        Assert.Equal(bare, Walls(far));
        Assert.Equal(own, Walls(guard));
        fight.SetHp(guard, 0);
        // The gain must not vanish at once but within this time, so a bit more than a second is
        // granted after the fall.
        fight.Play(1.5f);
        Assert.Equal(bare, Walls(near));
        Assert.Empty(fight.Errors);

        float2 Walls(Unit unit)
        {
            var numbers = fight.Get<EntityNumber>(unit.Entity).Value;
            return new(numbers.Armor, numbers.SpellResistance);
        }
    }

    /// <summary>The gate has closed by then, and the fight isn't over before they have come.</summary>
    [Theory]
    [InlineData("远征5", Carrier, 5, 2)]
    [InlineData("3-6", Furnace, 4, 14.5f)]
    public void Lice_come_out_and_go_on_along_the_way(string level, int enemy, int count, float seconds)
    {
        using var fight = Fight.WithoutWaves(level);
        var gate = fight.Find<VertexPathComponent>();
        var unit = fight.Spawn(enemy, fight.Get<Translation>(gate).Value, leader: gate);
        // The gate goes once the enemy has come through it, so the lice have to find their way
        // without it.
        fight.World.Values->Nodes[gate]->SetDispose();
        fight.Play(2);
        if (enemy == Carrier)
            fight.SetHp(unit, 0);
        fight.PlayUntil(() => fight.Enemies.Count(one => one.Kind == Louse) == count, seconds);
        var louse = fight.Enemies.First(one => one.Kind == Louse);
        fight.Play(1);
        // The louse found above keeps the place it had then, so the distance to its present one is
        // the way of one second. At least 1.5 means that it walks and is not stuck.
        Assert.InRange(float3.Distance(louse.Place, fight.Get<Translation>(louse.Entity).Value), 1.5f, 6);
        Assert.Equal(CombatStatus.Combat, fight.Status);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_boss_stands_until_he_has_roared_and_has_fallen_before_the_fight_is_over()
    {
        using var fight = Fight.WithoutWaves("1-6");
        var gate = fight.Find<VertexPathComponent>();
        var boss = fight.Spawn(Maw, fight.Get<Translation>(gate).Value, gate);
        fight.Play(2);
        // Compares exactly, as he may not move at all during the first two seconds; in the next
        // two he must have gone 1 to 3.
        Assert.Equal(boss.Place, Place());
        fight.Play(2);
        Assert.InRange(float3.Distance(boss.Place, Place()), 1, 3);

        // With the gate gone and the boss at zero nothing else keeps the fight open, so the status
        // shows whether his fall is waited for.
        fight.World.Values->Nodes[gate]->SetDispose();
        fight.SetHp(boss, 0);
        fight.Play(2.5f);
        Assert.Equal(CombatStatus.Combat, fight.Status);
        Assert.Empty(fight.Errors);

        float3 Place() => fight.Get<Translation>(boss.Entity).Value;
    }

    [Fact]
    public void The_fire_of_the_white_furnace_is_out_when_he_has_fallen()
    {
        using var fight = Fight.WithoutWaves("3-6");
        var furnace = fight.Spawn(Furnace, new(20, 0, 18));
        fight.Play(3);
        var body = fight.World.GetEcsSystem<ActorBodySystem>()!.FindBody(furnace.Entity.Index)!;
        // The parts are gathered in a list while he stands, so that the same ones can be looked at
        // after his fall.
        var parts = ((InstancingAppearance)body.Appearance!.Appearance!).Renderers.OfType<InstancingEntityCommon>().ToList();
        // Needed because the check of all parts would pass on an empty list.
        Assert.NotEmpty(parts);
        Assert.All(parts, part => Assert.Equal(1, part.Color.X));

        fight.SetHp(furnace, 0);
        fight.Play(3);
        Assert.All(parts, part => Assert.InRange(part.Color.X, 0, 0.2f));
        Assert.Empty(fight.Errors);
    }

    /// <summary>The bastion's light holds for 3 seconds.</summary>
    [Theory]
    [InlineData("1-6", Brute, 3)]
    [InlineData("3-4", Guard, 1.2f)]
    [InlineData("1-6", Maw, 1.2f)]
    public void Guards_and_bosses_are_held_for_less_than_half_the_time(string level, int enemy, float seconds)
    {
        using var fight = Fight.WithoutWaves(level);
        var rules = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        var unit = fight.Spawn(enemy, bastion.Place + new float3(0, 0, 7));
        fight.Play(3);
        fight.ChargeLight();
        fight.Play(0.1f);
        Assert.True(rules.StartInteractSkill(bastion.Entity));
        // The clock starts only when the hold is seen, so the time the light takes to reach him
        // doesn't count.
        fight.PlayUntil(IsHeld, 2);
        var begun = fight.Seconds;
        fight.PlayUntil(() => !IsHeld(), 4);
        // The Brute bears the full 3 seconds, Guard and Maw 1.2, which is 40 percent of it. The
        // tolerance covers the steps at which the state is read.
        Assert.Equal(seconds, fight.Seconds - begun, 0.15f);

        bool IsHeld() => fight.Get<ActorStatusComponent>(unit.Entity) is var status
            && status.HasStatus(ActorStatusType.CannotMove) && status.HasStatus(ActorStatusType.CannotAttack);
    }

    [Theory]
    [InlineData("2-6", Mender)]
    [InlineData("远征8", Guard)]
    public void What_enemies_do_for_each_other_leaves_nothing_to_the_garbage_collector(string level, int helper)
    {
        using var fight = Fight.WithoutWaves(level);
        fight.Mute();
        fight.Spawn(helper, new(-8, 0, 0));
        var hurt = fight.Spawn(Brute, new(-10, 0, 0));
        // A first round of the same length lets buffers grow and code be prepared, so that the
        // measured one shows only what recurs.
        Play(12);
        Garbage.AssertNone(() => Play(12));

        void Play(int seconds)
        {
            for (var end = fight.Seconds + seconds; fight.Seconds < end;)
            {
                // Written straight through the pointer, because this loop runs inside the measured
                // action and should not make garbage of its own.
                fight.World.Values->Accessor.GetResources(fight.World.Values->Nodes[hurt.Entity])->Hp = 1000;
                fight.Play(0.1f);
            }
        }
    }

    /// <summary>The lice that come out of it push it away.</summary>
    [Fact]
    public void The_white_furnace_comes_back_to_the_bastion_when_it_was_pushed_out_of_reach()
    {
        using var fight = Fight.WithoutWaves("3-6");
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion);
        var furnace = fight.Spawn(Furnace, bastion.Place + new float3(8, 0, -6), fight.Find<VertexPathComponent>());
        fight.PlayUntil(IsBastionStruck, 12);
        var away = new Translation { Value = bastion.Place + new float3(8, 0, -10) };
        // Moves him from 10 to nearly 13 away from the bastion, which stands in for the pushing of
        // the lice.
        fight.World.EntityManager.Set(furnace.Entity, away);
        // Blows that were already on their way can land in these two seconds; only one after them
        // proves that he has come back.
        fight.Play(2);
        fight.PlayUntil(IsBastionStruck, 20);
        Assert.Empty(fight.Errors);

        bool IsBastionStruck()
        {
            fight.Heal(Furnace, Bastion);
            return fight.Blows.Exists(blow => (blow.From, blow.To) == (Furnace, Bastion));
        }
    }

    private sealed class Near : IEqualityComparer<float>
    {
        public bool Equals(float a, float b) => MathF.Abs(a - b) < 0.01f;

        /// <summary>
        /// Values that count as equal must have equal hashes. Nearness can't be put into a hash, so
        /// all share one.
        /// </summary>
        public int GetHashCode(float value) => 0;
    }
}
