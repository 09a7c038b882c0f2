/*
 * Fights with cards that bear marks and checks what the marks do to numbers, blows, states and
 * energy, and what a run carries from one level to the next. Begin writes the marks into saves
 * that the Fight reads, and waits for combat. Prepare then puts up the bolt tower with an enemy
 * before it. The tests move the fight on with PlayUntil, whose condition often acts as well: it
 * heals, weakens or removes units at each check, so that the fight stays in the state the test
 * needs. Share and MarksOf read the result from the unit's components and child nodes.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>What cards bear in the breach, in one of its fights.</summary>
public sealed unsafe class MarkTests
{
    /// <summary>
    /// Lancer is the card's number here, 2011, not the hero's number 2101 that HeroScreenTests
    /// uses.
    /// </summary>
    private const int BoltTower = 2001, MortarTower = 2002, PulseTower = 2005, FurnaceTower = 2007, RailGun = 2010, Lancer = 2011;
    private const int Runner = 3001, Ram = 3002, Wasp = 3003, Maw = 3101;
    /// <summary>
    /// MarksOf takes whatever child has an Id from Steel to Dusk, so these two must remain the
    /// lowest and the highest.
    /// </summary>
    private const int Steel = 95001, Edge = 95002, Quick = 95003, Far = 95004, Lining = 95005, Warm = 95006, Point = 95007, Thin = 95008,
        Remelt = 95009, Chain = 95010, HeavyFeet = 95011, BigOnes = 95012,
        Skyward = 95013, Kindling = 95014, Thrift = 95015, Gargoyle = 95016,
        Double = 95017, Dusk = 95018;
    /// <summary>
    /// Seconds of the fight that a wait may take when its event has no set time.
    /// </summary>
    private const float Longest = 90;

    /// <summary>A tile beside the way, and one on it.</summary>
    private static readonly int2 Bend = new(5, 7), OnTheWay = new(3, 8);

    [Fact]
    public void Each_unit_bears_each_mark_once_whatever_happens_to_it()
    {
        // Edge is in here twice on purpose. Begin cuts the eight in half, so one Edge counts as
        // borne since earlier fights and the other as new, and both must be found on the tower.
        int[] marks = [Steel, Edge, Quick, Far, Lining, Warm, Dusk, Edge];
        using var fight = Begin("远征1", (BoltTower, marks), (Lancer, [Steel]));
        fight.PlayCard(BoltTower, Bend);
        fight.PlayCard(Lancer, OnTheWay);
        Check(warm: 0.4f);
        // The second card raises the tower that stands there. Its marks must not double, and its
        // shares must stay the same, as they are measured against the numbers of the new level.
        fight.PlayCard(BoltTower, Bend);
        Check(warm: 0.4f);

        var hero = fight.Units.Single(unit => unit.Kind == Lancer);
        fight.SetHp(hero, 0);
        fight.Play(1);
        Assert.Equal(0, fight.Get<EntityResources>(hero.Entity).Hp);
        fight.PlayUntil(() => fight.Get<EntityResources>(hero.Entity).Hp > 0, Longest);
        // Time enough for Warm to run out, after which its 0.4 of attack is gone and its node no
        // longer among the marks.
        fight.Play(21);
        Assert.Equal([Steel], MarksOf(fight, Lancer));
        Assert.Equal(1.25f, Share(fight, Lancer, EntityNumberTypes.MAX_HP), 1e-3f);
        // Check reads this variable, so the shorter list is what it expects from here on.
        marks = [.. marks.Where(mark => mark != Warm)];
        Check(warm: 0);
        Assert.Empty(fight.Errors);

        void Check(float warm)
        {
            // Both lists are sorted but keep their duplicates, so a mark that is missing or borne
            // once too often fails.
            Assert.Equal(marks.Order(), MarksOf(fight, BoltTower).Order());
            Assert.Equal(1.4f, Share(fight, BoltTower, EntityNumberTypes.MAX_HP), 1e-3f);
            // Additions to attack are summed, 1.55 and Warm's 0.4 making 1.95, while the two cuts
            // in attack time are multiplied: 0.87 * 0.87 is about 0.757.
            Assert.Equal(1.55f + warm, Share(fight, BoltTower, EntityNumberTypes.Attack), 1e-3f);
            Assert.Equal(0.87f * 0.87f, Share(fight, BoltTower, EntityNumberTypes.AttackTime), 1e-3f);
            var tower = fight.Units.Single(unit => unit.Kind == BoltTower);
            var numbers = fight.Get<EntityNumber>(tower.Entity).Value;
            Assert.Equal(fight.Get<EntityNumberOrigin>(tower.Entity).Value.Defence + 25, numbers.Defence);
            // The trigger by which the tower sees must grow with the range: its X from 22 to 25.3,
            // while Y stays 6.
            Assert.Equal(22 * 1.15f, fight.Get<PhysicsTrigger>(tower.Entity).Shape.Values.X);
            Assert.Equal(6, fight.Get<PhysicsTrigger>(tower.Entity).Shape.Values.Y);
            // A higher maximum must come with the HP to fill it, or the tower would look wounded.
            Assert.True(tower.Hp > 0.99f * numbers.MAX_HP);
        }
    }

    /// <param name="mark">The mark.</param>
    /// <param name="level">A level in which the enemy is known.</param>
    /// <param name="enemy">Who is struck.</param>
    /// <param name="share">What is done to him once more, as a share of the blow before.</param>
    [Theory]
    [InlineData(BigOnes, "远征4", Maw, 0.35f)]
    [InlineData(Skyward, "远征1", Wasp, 0.5f)]
    [InlineData(Double, "远征1", Runner, 1)]
    public void A_mark_adds_to_blows(int mark, string level, int enemy, float share)
    {
        var (plain, _) = Strike([]);
        var (marked, repeated) = Strike([mark]);
        // The mark must add at least one blow and at most about one for each plain blow; the 2
        // leaves room for blows at the edge of the 15 seconds.
        Assert.InRange(marked - plain, 1, plain + 2);
        // The added blows must be found among those with the right damage. Ordinary blows can
        // match by chance, above all with a share of 1, so the upper bound is the number of blows
        // struck.
        Assert.InRange(repeated, marked - plain, marked);

        (int Blows, int Repeated) Strike(int[] marks)
        {
            using var fight = Begin(level, (BoltTower, marks));
            Prepare(fight, enemy);
            var before = new List<Blow>();
            var (blows, repeated) = (0, 0);
            var (end, frame) = (fight.Seconds + 15, 0);
            fight.PlayUntil(() =>
            {
                // Neither side may fall within the 15 seconds, or the two runs could not be
                // compared.
                fight.Heal(BoltTower, enemy);
                // The condition can be asked more than once in a frame, and the same blows would
                // then be counted again.
                if (frame == fight.World.Time.Frame)
                    return false;
                frame = fight.World.Time.Frame;
                var struck = fight.Blows.FindAll(blow => blow.From == BoltTower && blow.To == enemy);
                blows += struck.Count;
                // A blow counts as repeated if its damage is the share of one in the frame looked
                // at just before: with 0.35, a blow of 100 is followed by one of 35. A frame
                // without blows empties that memory.
                repeated += struck.Count(blow => before.Exists(last => MathF.Abs(blow.Damage - share * last.Damage) < 0.01f));
                before = struck;
                return fight.Seconds >= end;
            }, Longest);
            Assert.Empty(fight.Errors);
            return (blows, repeated);
        }
    }

    [Fact]
    public void Every_fourth_attack_strikes_another_one()
    {
        using var fight = Begin("远征1", (BoltTower, [Chain]));
        var first = Prepare(fight, Runner);
        // Three away from the runner, near enough for a blow to go over to it.
        fight.Spawn(Wasp, first.Place + new float3(0, 0, 3));
        var (attacks, frame) = (0, 0);
        fight.PlayUntil(() =>
        {
            fight.Heal(Runner, Wasp);
            // Counted before the wasp is looked for, so that the fourth attack is included even if
            // both are struck in the same frame. More than four end the wait early and fail the
            // count below.
            if (frame != fight.World.Time.Frame)
                attacks += fight.Blows.Exists(blow => blow.To == Runner) ? 1 : 0;
            frame = fight.World.Time.Frame;
            return fight.Blows.Exists(blow => blow.To == Wasp) || attacks > 4;
        }, Longest);
        Assert.Equal(4, attacks);
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(HeavyFeet, "减速")]
    [InlineData(Kindling, "燃烧")]
    public void A_mark_leaves_a_state_on_whom_its_bearer_strikes(int mark, string state)
    {
        using var fight = Begin("远征1", (BoltTower, [mark]));
        var target = Prepare(fight, Runner);
        var states = new HashSet<string>();
        fight.PlayUntil(() =>
        {
            // The runner must live until a blow has left the state on him.
            fight.Heal(Runner);
            states.UnionWith(fight.StatesOf(target));
            return states.Contains(state);
        }, Longest);
        Assert.Empty(fight.Errors);
    }

    /// <param name="card">A card whose own skill leaves the same state.</param>
    /// <param name="mark">The mark.</param>
    /// <param name="state">The state's name.</param>
    [Theory]
    [InlineData(PulseTower, HeavyFeet, "减速")]
    [InlineData(FurnaceTower, Kindling, "燃烧")]
    public void What_a_mark_leaves_adds_to_what_skills_leave(int card, int mark, string state)
    {
        using var fight = Begin("远征1", (card, [mark]));
        fight.PlayCard(card, Bend);
        var target = fight.Spawn(Runner, fight.Ground.IndexCenter(Bend) + new float3(3, 0, 0));
        fight.PlayUntil(() =>
        {
            fight.Heal(Runner);
            // The same name has to be there twice at the same time: once from the card's own skill
            // and once from the mark. One that merely replaced the other would leave the count at
            // 1.
            return fight.StatesOf(target).Count(name => name == state) == 2;
        }, 10);
        Assert.Empty(fight.Errors);
    }

    /// <param name="card">A tower that strikes whoever stands in an area.</param>
    [Theory]
    [InlineData(PulseTower)]
    [InlineData(RailGun)]
    public void Whom_a_tower_sees_farther_off_it_also_strikes(int card)
    {
        using var fight = Begin("远征1", (card, [Far]));
        fight.PlayCard(card, Bend);
        var tower = fight.Units.Single(unit => unit.Kind == card);
        var range = fight.Get<EntityNumberOrigin>(tower.Entity).Value.Range;
        // The line around the held card shows it, too.
        var row = fight.World.Require<CardDataManager>().GetCardNumber(card, 1)!;
        Assert.Equal(1.15f * range, fight.World.GetEcsSystem<CombatMapMainSystem>()!.GetRange(row), 1e-3f);
        // Between the plain range and the one with the mark, 1.15 times as far, so the ram can be
        // struck only if the area of the blow has grown along with the sight.
        var target = fight.Spawn(Ram, tower.Place + new float3(1.12f * range, 0, 0));
        fight.PlayUntil(() =>
        {
            // Others who come nearer would draw the tower's blows. They are told apart by entity,
            // so another ram goes, too.
            fight.Enemies.FindAll(enemy => enemy.Entity != target.Entity).ForEach(fight.Remove);
            return fight.Blows.Exists(blow => (blow.From, blow.To) == (card, Ram));
        }, 10);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Walls_count_for_less_and_kills_give_back()
    {
        // Fifteen marks, of which Begin puts seven into the earlier half and eight into the new
        // one. Thrift is borne twelve times.
        using var fight = Begin("远征1", (BoltTower, [Point, Thin, Remelt, .. Enumerable.Repeat(Thrift, 12)]));
        Prepare(fight, Runner);
        var tower = fight.Units.Single(unit => unit.Kind == BoltTower);
        var values = fight.Get<EntityBlackboard>(tower.Entity);
        Assert.Equal(-30, values.GetProperty<float>(15));
        Assert.Equal(-30, values.GetProperty<float>(13));

        // Without the level's own energy, whatever the player has above zero must come from kills.
        var player = StopEnergy(fight);
        fight.SetHp(tower, 100);
        fight.PlayUntil(() =>
        {
            // With 1 HP the next blow kills, so the tower doesn't have to wear anybody down.
            foreach (var enemy in fight.Enemies)
                fight.SetHp(enemy, 1);
            return fight.Get<EntityResources>(player).Mp > 0;
        }, Longest);
        // It was set to 100 before, so the kills must have given back at least 36.
        Assert.True(fight.Get<EntityResources>(tower.Entity).Hp >= 136);
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_bastion_is_whole_in_each_level_unless_its_damage_comes_along(bool isCarried)
    {
        // The saves are texts under the manager's prefix and the name of the property; the
        // interpolated bool becomes True or False. 700 of 1400 is half, which is what the bastion
        // must begin with if the damage is carried.
        var saves = new Dictionary<string, string>
        {
            [RogueDataManager.LocalSaveName + nameof(RogueDataManager.IsFirst)] = "False",
            [RogueDataManager.LocalSaveName + nameof(RogueDataManager.BaseHp)] = "700",
            [RogueDataManager.LocalSaveName + nameof(RogueDataManager.BaseHpMax)] = "1400",
            [RogueDataManager.LocalSaveName + nameof(RogueDataManager.SaveBaseHp)] = $"{isCarried}",
        };
        using var fight = new Fight("远征1", saves, [BoltTower]);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        var bastion = fight.World.GetEcsSystem<CombatMapMainSystem>()!.Bastion;
        var most = (int)fight.Get<EntityNumber>(bastion).Value.MAX_HP;
        Assert.Equal(isCarried ? most / 2 : most, fight.Get<EntityResources>(bastion).Hp);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_run_can_add_energy_every_three_seconds()
    {
        var saves = new Dictionary<string, string>
        {
            [RogueDataManager.LocalSaveName + nameof(RogueDataManager.ResourceAutoAdd)] = "True",
        };
        using var fight = new Fight("远征1", saves, [BoltTower]);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // The level's own energy is taken away first, so what is counted comes from the run's
        // setting.
        var player = StopEnergy(fight);
        fight.Play(10);
        // Ten seconds hold three whole intervals, and a fourth point may fall in if one had
        // already begun.
        Assert.InRange(fight.Get<EntityResources>(player).Mp, 3, 4);
        fight.SetEnergy(12);
        fight.Play(4);
        Assert.Equal(12, fight.Get<EntityResources>(player).Mp);
        Assert.Empty(fight.Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_three_units_with_most_stars_come_along_and_begin_with_one_if_the_player_wants_that(bool isCarried)
    {
        using var fight = new Fight("远征1", MortarTower, PulseTower, BoltTower, RailGun, Lancer);
        var run = fight.World.Require<RogueDataManager>();
        run.SaveData = isCarried;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(MortarTower, new(5, 2));
        fight.PlayCard(PulseTower, new(5, 3));
        // Bolt tower three times, rail gun twice and, below, the lancer twice: levels 2, 1 and 1.
        // The mortar tower stays at 0 and the pulse tower is removed, so the first three are those
        // to come along.
        foreach (var card in new[] { BoltTower, BoltTower, BoltTower, RailGun, RailGun })
            fight.PlayCard(card, card == RailGun ? new(5, 4) : Bend);
        fight.PlayCard(Lancer, OnTheWay);
        fight.PlayCard(Lancer, OnTheWay);
        fight.Remove(fight.Units.Single(unit => unit.Kind == PulseTower));
        fight.Play(0.1f);
        // PayOut keeps the units for the next level, so it has to come after the plays and the
        // removal and before GetInfo reads the save.
        fight.World.GetEcsSystem<CombatMapMainSystem>()!.PayOut();
        // Whoever starts the game anew reads all of this again.
        run.GetInfo();

        // The snapshot of the next level is pushed first, as Restart goes on from there.
        fight.World.Require<SnapshotManager>().Push(fight.Levels.GenerateCombatSnapshot(fight.Levels.NowChapterLevelID + 1));
        fight.Restart();
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.Play(0.5f);
        var units = fight.Units.FindAll(unit => unit.Kind is > 2000 and < 2100);
        Assert.Equal(isCarried ? [BoltTower, RailGun, Lancer] : [], units.Select(unit => unit.Kind).Order());
        // They come along as kinds, not with their stars: level 0 is one star.
        Assert.All(units, unit => Assert.Equal(0, fight.Get<EntityLevel>(unit.Entity).Value));
        // Together they guard the enemies' ways from the gates to the bastion.
        Assert.All(fight.World.Context!.GetComponent<EnemyWays>()!.data.Ways.SelectMany(way => way.Walk()), step => Assert.Equal(
            isCarried, units.Exists(unit => float3.Distance(unit.Place, step) < fight.Get<EntityNumber>(unit.Entity).Value.Range)));
        // All others can be called again.
        Assert.Equal(isCarried ? 12 : 15, fight.Hand.UsesLeft);
        Assert.DoesNotContain(null, fight.Hand.Slots);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_repaired_ruin_takes_nobodys_place_among_those_who_come_along()
    {
        using var fight = new Fight("远征7", MortarTower, PulseTower, BoltTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(MortarTower, new(3, 0));
        fight.PlayCard(PulseTower, new(6, 0));
        fight.PlayCard(BoltTower, new(9, 0));
        var level = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        // Spawned below the player's node, like a unit of his own, and given level 2, while the
        // three towers were played once each. Picked by stars alone, it would come first.
        var ruin = fight.World.Values->Spawner.Spawn(OriginalNumberInitManager.OldTurret, level.Nodes[level.MainPlayer]);
        ruin.Writer.Write(new EntityLevel(2));
        // It needs a tile of its own, (12, 0), away from the towers. The components are written
        // before Finish completes the spawn.
        ruin.Writer.WriteRaw(TileOccupier.Raw(new(fight.Find<TiledMap>(), TileDirection.Up, new(12, 0), new(1, 1)), notRotateWithRect: true));
        ruin.Finish();
        fight.Play(0.2f);
        // Shows that the ruin really is among the player's units, so its absence from the save
        // below isn't due to a failed spawn.
        Assert.Contains(fight.Units, unit => unit.Kind == OriginalNumberInitManager.OldTurret);
        level.PayOut();
        var saved = fight.World.Require<RogueDataManager>().SaveSnapshot;
        Assert.Equal([BoltTower, MortarTower, PulseTower], Enumerable.Range(0, saved.EntityCount).Select(i => saved[i].Id).Order());
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Who_should_fall_stands_as_stone_for_three_seconds_once()
    {
        using var fight = Begin("远征1", (Lancer, [Gargoyle]));
        fight.PlayCard(Lancer, OnTheWay);
        var hero = fight.Units.Single(unit => unit.Kind == Lancer);
        // Weaken returns true in any case, so it runs at each check before IsStone is asked.
        fight.PlayUntil(() => Weaken() && IsStone(), Longest);
        Assert.Equal(1, fight.Get<EntityResources>(hero.Entity).Hp);
        var since = fight.Seconds;
        // The blow that ends him can come in the very tick in which he is flesh again.
        var hp = 0;
        // While he is stone his HP is noted at each check, and the last value noted is the one
        // compared. Reading it after the wait could already show the deadly blow.
        fight.PlayUntil(() =>
        {
            if (!IsStone())
                return true;
            hp = fight.Get<EntityResources>(hero.Entity).Hp;
            return false;
        }, 4);
        Assert.InRange(fight.Seconds - since, 2.8f, 3.2f);
        Assert.Equal(1, hp);
        // The mark works once: without further weakening, he now has to fall for good at 0.
        fight.PlayUntil(() => fight.Get<EntityResources>(hero.Entity).Hp == 0, Longest);
        Assert.Empty(fight.Errors);

        bool Weaken()
        {
            // With no more than 2 HP left, a single blow should be enough to fell him, which is
            // what sets off the mark.
            if (fight.Get<EntityResources>(hero.Entity).Hp > 2)
                fight.SetHp(hero, 2);
            return true;
        }

        bool IsStone() => fight.Get<ActorStatusComponent>(hero.Entity).HasStatus(ActorStatusType.ImmuneDamage);
    }

    /// <summary>The player's cards, and what they bear: half of it since earlier fights.</summary>
    private static Fight Begin(string level, params (int Card, int[] Marks)[] formation)
    {
        // The save's key is the prefix and the card's number, so a card may stand in the formation
        // just once; a second one makes ToDictionary throw. An odd count puts the extra mark into
        // the new half: a single mark is new, and of 15 seven are old.
        var saves = formation.ToDictionary(bearer => RogueDataManager.LocalSaveName + bearer.Card, bearer => new RogueInfo
        {
            Key = bearer.Card,
            Buffs = [.. bearer.Marks.Take(bearer.Marks.Length / 2)],
            NewBuffs = [.. bearer.Marks.Skip(bearer.Marks.Length / 2)],
        }.ToString());
        var fight = new Fight(level, saves, [.. formation.Select(bearer => bearer.Card)]);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        return fight;
    }

    /// <summary>Puts the tower up, and somebody before it who stays there.</summary>
    private static Unit Prepare(Fight fight, int enemy)
    {
        // The tile depends on the level: Bend in the one numbered FirstLevel + 900 and (4, 5) in
        // others. The enemy is put three along x from that tile's centre, and he is what is
        // returned, not the tower.
        var place = fight.Levels.NowChapterLevelID == LevelDataManger.FirstLevel + 900 ? Bend : new(4, 5);
        fight.PlayCard(BoltTower, place);
        return fight.Spawn(enemy, fight.Ground.IndexCenter(place) + new float3(3, 0, 0));
    }

    /// <summary>Takes away the energy that every level gives, which would hide any other.</summary>
    private static Entity StopEnergy(Fight fight)
    {
        var player = fight.World.GetEcsSystem<CombatMapMainSystem>()!.MainPlayer;
        // The level's energy comes from a passive skill below the player's node, and the first
        // such child is disposed of. The energy is set to 0 afterwards, and the player is returned
        // so that a test can read his Mp.
        var source = EntityNode.GetFirstFilterChild(fight.World.Values->Nodes[player], CommonFilterUtil.PassiveSkillFilter);
        fight.World.Values->Nodes[source]->SetDispose();
        fight.SetEnergy(0);
        return player;
    }

    private static List<int> MarksOf(Fight fight, int card)
    {
        var marks = new List<int>();
        // Marks hang as child nodes below the unit's own, beside other children, and one that is
        // borne twice is listed twice. Single throws unless exactly one unit of the kind is there.
        foreach (EntityNode* child in fight.World.Values->Nodes[fight.Units.Single(unit => unit.Kind == card).Entity]->Children)
        {
            if (child->Id is >= Steel and <= Dusk)
                marks.Add(child->Id);
        }
        return marks;
    }

    /// <summary>What has become of a number, as a share of what the tables say.</summary>
    private static float Share(Fight fight, int card, EntityNumberTypes type)
    {
        var unit = fight.Units.Single(unit => unit.Kind == card).Entity;
        // The current number divided by the one before marks, at the unit's present level: 1.25 is
        // a quarter more, 0.87 is 13% less.
        return fight.Get<EntityNumber>(unit).Value[type] / fight.Get<EntityNumberOrigin>(unit).Value[type];
    }
}
