/*
 * Sets heroes, towers and enemies at chosen places and checks whom they pick, strike, hold or
 * mend. The constructor brings the fight to combat and clears the field, the helpers at the end
 * place units and read their present state, and Dispose checks for errors after every test. A Unit
 * keeps the place that it had when it was looked up, while Place, Hp and Target ask the world
 * anew; many tests compare the two.
 */
using Engine.Entities;
using Engine.Maths;
using Framework.Map;
using Framework.Presentation;
using Framework.World;
using Game.Modes;

namespace Game.Tests;

/// <summary>Whom the player's units fight, and where, in a fight whose waves never come.</summary>
public sealed class UnitMindTests : IDisposable
{
    private const int BoltTower = 2001, MortarTower = 2002, MagnetTower = 2008, Lancer = 2011, Mason = 2012, Welder = 2013, Runner = 3001;
    /// <summary>
    /// Enough health to outlast a test, and a round mark as well: anything below it shows that the
    /// unit was struck.
    /// </summary>
    private const int Tough = 100_000;

    /// <summary>In the middle of the long part of the way, which the enemies come along the z axis.</summary>
    private static readonly int2 Post = new(7, 5);

    private readonly Fight _fight = new("1-1", BoltTower, MortarTower, MagnetTower, Lancer, Mason, Welder);

    public UnitMindTests()
    {
        // Set before combat begins, so that the rules don't start the waves among the units placed
        // here.
        _fight.World.GetEcsSystem<CombatMapMainSystem>()!.AutoStartCombat = false;
        _fight.PlayUntil(() => _fight.Status == CombatStatus.Combat, 8);
        // Bolt towers that stand there from the start would shoot at the enemies and spoil the
        // tests of who strikes whom.
        foreach (var tower in _fight.Units.FindAll(unit => unit.Kind == BoltTower))
            _fight.Remove(tower);
    }

    public void Dispose()
    {
        // xUnit builds and disposes one instance per test, so this check closes each of them.
        Assert.Empty(_fight.Errors);
        _fight.Dispose();
    }

    [Fact]
    public void A_hero_meets_whoever_comes_near_his_place_holds_him_there_and_goes_back()
    {
        var hero = PlayHero(Lancer, Post);
        var enemy = SpawnTough(hero.Place + new float3(0, 0, 7), walks: true);
        // Both must have chosen each other, as a hero who merely looks at a passing enemy doesn't
        // hold him.
        _fight.PlayUntil(() => Target(hero) == enemy.Entity && Target(enemy) == hero.Entity, 4);
        _fight.Play(0.3f);
        var held = Place(enemy);
        // The enemy set out 7 away and walks towards the hero. If he is stopped more than 2 away,
        // the hero has come out to meet him.
        Assert.True(held.Z - hero.Place.Z > 2);
        _fight.Play(2);
        // They push each other a little.
        Assert.InRange(float3.Distance(Place(enemy), held), 0, 1);

        _fight.SetHp(enemy, 0);
        _fight.Play(2);
        // The first place is read now, the second is where he was set down.
        Assert.InRange(float3.Distance(Place(hero), hero.Place), 0, 1);
    }

    [Fact]
    public void All_who_meet_a_hero_stand_apart_around_him_and_strike_him()
    {
        var hero = PlayHero(Mason, Post);
        var enemies = new List<Unit>();
        for (var i = 0; i < 5; i++)
        {
            // They come half a second apart, so that they don't start on one spot.
            enemies.Add(SpawnTough(hero.Place + new float3(0, 0, 7), walks: true));
            _fight.Play(0.5f);
        }
        // Given after they have come, so that he outlives the blows that are counted below.
        _fight.SetHp(hero, Tough);
        _fight.Play(4);
        var blows = 0;
        // 90 ticks of 1/30 second make 3 seconds, and the blows are read after every tick. With
        // five enemies the sum must lie between 10 and 20, which is two to four from each on
        // average.
        for (var tick = 0; tick < 90; tick++)
        {
            _fight.Play(1 / 30f);
            blows += _fight.Blows.Count(blow => (blow.From, blow.To) == (Runner, Mason));
        }
        Assert.InRange(blows, 2 * enemies.Count, 4 * enemies.Count);
        foreach (var enemy in enemies)
            Assert.All(enemies.Where(other => other != enemy), other => Assert.True(float3.Distance(Place(enemy), Place(other)) > 1.2f));
    }

    [Fact]
    public void Two_heroes_side_by_side_take_on_and_strike_one_enemy_each()
    {
        Unit[] heroes = [PlayHero(Lancer, Post), PlayHero(Mason, Post - new int2(0, 1))];
        var middle = (heroes[0].Place + heroes[1].Place) / 2;
        // Both stand 0.6 from the point halfway between the heroes, one on either side.
        Unit[] enemies = [SpawnTough(middle + new float3(0.6f, 0, 0)), SpawnTough(middle - new float3(0.6f, 0, 0))];
        _fight.Play(3);
        // Compared as sets, because it doesn't matter who takes whom. Two heroes on one enemy
        // would give a set of one and fail.
        Assert.Equal(enemies.Select(enemy => (EntityAbbr)enemy.Entity).ToHashSet(), heroes.Select(Target).ToHashSet());
        Assert.All(enemies, enemy => Assert.True(Hp(enemy) < Tough));
    }

    [Fact]
    public void A_hero_strikes_whom_he_holds_and_not_who_came_first()
    {
        var hero = PlayHero(Lancer, Post);
        var first = SpawnTough(hero.Place + new float3(0, 0, 1));
        _fight.PlayUntil(() => Hp(first) < Tough, 3);
        var held = SpawnTough(hero.Place + new float3(1, 0, 0));
        _fight.Play(0.3f);
        // Hero and second enemy are bound to each other by hand, in both directions, while the
        // hero is already busy with the first.
        _fight.World.EntityManager.Set(hero.Entity, new EntityTarget(held.Entity));
        _fight.World.EntityManager.Set(held.Entity, new EntityTarget(hero.Entity));
        // A blow at the first enemy may still be under way. It gets a second to land before his
        // health is made full, after which he must not lose a single point.
        _fight.Play(1);
        _fight.SetHp(first, Tough);
        _fight.Play(3);
        Assert.Equal(held.Entity, Target(hero));
        Assert.Equal(Tough, Hp(first));
        Assert.True(Hp(held) < Tough);
    }

    [Fact]
    public void A_hero_leaves_whom_he_holds_when_he_is_sent_away_and_guards_his_new_place()
    {
        var hero = PlayHero(Lancer, Post);
        var enemy = SpawnTough(hero.Place + new float3(0, 0, 2));
        _fight.PlayUntil(() => Target(hero) == enemy.Entity, 2);
        var aim = hero.Place - new float3(0, 0, 5.5f);
        // Two points make a drag, from where the hero is seen to where he shall go.
        _fight.Touch(Fight.See(Place(hero)), Fight.See(aim));
        _fight.Play(0.3f);
        // He has to let go soon after the order, and not when he arrives.
        Assert.True(Target(hero).IsNull);
        _fight.Play(4);
        Assert.InRange(float3.Distance(Place(hero), aim), 0, 1);
    }

    [Fact]
    public void A_press_right_beside_a_hero_means_him_and_his_ring_goes_when_he_falls()
    {
        var hero = PlayHero(Lancer, Post);
        var beside = Fight.See(Place(hero));
        var map = _fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        // Moves right until the hero himself is no longer hit. Since selectIfHit is false, the
        // search leaves the selection alone. The 10 added afterwards make sure that the press is
        // beside him and not on his edge.
        while (map.Pick(beside, CommonFilterUtil.HeroFilter, selectIfHit: false) != Entity.Null)
            beside.X++;
        beside.X += 10;
        _fight.Touch(beside);
        Assert.True(IsSelected());
        Assert.True(IsAiming());

        // Selection and aiming are kept in different places, the hero's status and the input
        // system's request, so both are checked after his fall.
        _fight.SetHp(hero, 0);
        _fight.Play(0.5f);
        Assert.False(IsSelected());
        Assert.False(IsAiming());

        // Nor does it come while he is gone.
        _fight.Touch(beside);
        _fight.Touch(beside);
        _fight.Play(0.2f);
        Assert.False(IsSelected());

        bool IsSelected() => _fight.Get<ActorStatusComponent>(hero.Entity).HasStatus(ActorStatusType.Selected);

        bool IsAiming() => _fight.World.GetEcsSystem<OperationInputSystem>()!.Request.Status != SelectionRequestStatus.None;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_fallen_hero_comes_back_whole(bool isOver)
    {
        // 17 seconds at 60 frames each, 1020 frames.
        const int frames = 17 * 60;
        var hero = PlayHero(Lancer, Post);
        var health = Hp(hero);
        _fight.SetHp(hero, 0);
        _fight.Play(1);
        // He must still be down after a second, or the last check would pass without any return.
        Assert.Equal(0, Hp(hero));
        // The second case declares the fight won while he is down, and he has to come back even
        // so.
        if (isOver)
            _fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
        _fight.Wait(frames);
        Assert.Equal(health, Hp(hero));
    }

    [Fact]
    public void A_tower_shoots_at_the_nearest_until_he_leaves_its_reach_even_if_somebody_comes_nearer()
    {
        var tower = _fight.Build(BoltTower, Post + new int2(1, 1));
        // The first is 5 away and the second 8, so the tower begins with the first.
        Unit[] enemies = [SpawnTough(tower.Place - new float3(5, 0, 0)), SpawnTough(tower.Place - new float3(8, 0, 0))];
        Assert.Equal([true, false], FindStruck());
        // Now the second is the nearer one, at 3 against 5, but the tower must stay with its
        // choice. At 14 the first is out of reach, and the tower changes over.
        Move(enemies[1], tower.Place - new float3(3, 0, 0));
        Assert.Equal([true, false], FindStruck());
        Move(enemies[0], tower.Place - new float3(14, 0, 0));
        Assert.Equal([false, true], FindStruck());

        bool[] FindStruck()
        {
            // The last shots still fly.
            _fight.Play(1);
            // Making all whole wipes out what earlier shots did, so the answer covers just the 2
            // seconds that follow.
            foreach (var enemy in enemies)
                _fight.SetHp(enemy, Tough);
            _fight.Play(2);
            return [.. enemies.Select(enemy => Hp(enemy) < Tough)];
        }
    }

    [Fact]
    public void The_mortar_hits_whoever_turns_while_the_stone_flies()
    {
        var corner = _fight.Ground.IndexCenter(new(7, 8));
        _fight.Build(MortarTower, Post + new int2(1, 0));
        // He starts 2 before the corner and walks along the path, so his direction changes soon
        // after he sets out.
        var enemy = _fight.Spawn(Runner, corner - new float3(2, 0, 0), _fight.Find<VertexPathComponent>());
        _fight.SetHp(enemy, Tough);
        _fight.Play(2.2f);
        Assert.True(Hp(enemy) < Tough);
    }

    [Fact]
    public void The_magnet_tower_holds_the_strongest_and_not_the_nearest()
    {
        var tower = _fight.Build(MagnetTower, Post + new int2(1, 1));
        // Both wait 50 away until the second has his double health, so that the tower can't choose
        // before the strengths differ. Then the weaker one is put nearer, at 4 against 8.
        Unit[] enemies = [SpawnTough(tower.Place - new float3(0, 0, 50)), SpawnTough(tower.Place - new float3(0, 0, 50))];
        _fight.SetHp(enemies[1], 2 * Tough);
        Move(enemies[0], tower.Place - new float3(4, 0, 0));
        Move(enemies[1], tower.Place - new float3(8, 0, 0));
        _fight.PlayUntil(() => enemies.Any(IsHeld), 10);
        // A little longer than needed for the first hold, so that a second one would show as well.
        _fight.Play(0.2f);
        Assert.Equal([false, true], enemies.Select(IsHeld));
    }

    [Fact]
    public void A_tower_that_is_set_down_among_enemies_has_no_skill_of_more_stars_for_them()
    {
        var place = _fight.Build(BoltTower, Post + new int2(1, 1)).Place;
        // Four enemies in a row, with offsets from -2 to 1, are there before the magnet tower. The
        // first is the strongest, and the exact list below allows no second one to be held.
        Unit[] enemies = [.. Enumerable.Range(-2, 4).Select(i => SpawnTough(place + new float3(-4, 0, i)))];
        _fight.SetHp(enemies[0], 2 * Tough);
        _fight.Build(MagnetTower, Post + new int2(1, 0));
        _fight.PlayUntil(() => enemies.Any(IsHeld), 10);
        _fight.Play(0.2f);
        Assert.Equal([true, false, false, false], enemies.Select(IsHeld));
    }

    [Fact]
    public void The_welder_mends_who_is_hurt_worst()
    {
        Unit[] towers = [_fight.Build(BoltTower, Post + new int2(1, 1)), _fight.Build(BoltTower, Post + new int2(1, 0))];
        _fight.SetHp(towers[0], 700);
        _fight.SetHp(towers[1], 100);
        PlayHero(Welder, Post);
        // Stops as soon as either tower gains. If the first still has 700, it was the other, with
        // 100, who was mended.
        _fight.PlayUntil(() => Hp(towers[0]) > 700 || Hp(towers[1]) > 100, 10);
        Assert.Equal(700, Hp(towers[0]));
    }

    private Unit PlayHero(int card, int2 tile)
    {
        // The energy is set so that the cost of a card never stops a test, and half a second
        // passes before the unit is looked up.
        _fight.SetEnergy(12);
        _fight.PlayCard(card, tile);
        _fight.Play(0.5f);
        return _fight.Units.Single(unit => unit.Kind == card);
    }

    private Unit SpawnTough(float3 place, bool walks = false)
    {
        // Without a path to follow he isn't sent along the way and stays near where the test puts
        // him.
        var enemy = _fight.Spawn(Runner, place, walks ? _fight.Find<VertexPathComponent>() : default);
        _fight.SetHp(enemy, Tough);
        return enemy;
    }

    /// <summary>
    /// Sets the place directly, so the unit jumps there without crossing what lies between.
    /// </summary>
    private void Move(Unit unit, float3 place) => _fight.World.EntityManager.Set(unit.Entity, new Translation { Value = place });

    private EntityAbbr Target(Unit unit) => _fight.Get<EntityTarget>(unit.Entity).Value;

    private float3 Place(Unit unit) => _fight.Get<Translation>(unit.Entity).Value;

    private int Hp(Unit unit) => _fight.Get<EntityResources>(unit.Entity).Hp;

    private bool IsHeld(Unit unit) => _fight.StatesOf(unit).Contains("定身");
}
