/*
 * Plays battles of authored levels through the `Fight` helper and checks how they run and end: who
 * walks, shoots, flashes, is heard, holds tiles or keeps a level open. A test opens its fight in a
 * `using`, moves it on with `Play`, `PlayUntil` or `Wait`, and reads units, enemies and blows
 * again after each move, because places taken earlier serve as the old values to compare with. Two
 * tests run the same battle more than once and compare the results, so there frame numbers matter.
 * The drawing pipeline, the input queue, the job settings and the list of system wrappers outlive
 * a single step and are put back by the test that changes them.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Jobs;
using Engine.Maths;
using Engine.Memory;
using Engine.Motion;
using Engine.Objects;
using Framework.App;
using Framework.Map;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Modes;
using Game.Screens;
using Tests.Shared;

namespace Game.Tests;

public sealed unsafe class FightTests
{
    private const int Runner = 3001, Brute = 3002, Wasp = 3003, BoltTower = 2001, Bastion = 3800;
    /// <summary>
    /// The limit for waits that may span a whole level. It is only a bound, since `PlayUntil` ends
    /// as soon as its condition holds.
    /// </summary>
    private const float Longest = 200;

    [Fact]
    public void Enemies_walk_the_way_are_shot_at_and_the_level_is_won()
    {
        using var fight = new Fight("1-1");
        fight.Defend();
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        Assert.Empty(fight.Enemies);
        fight.PlayUntil(() => fight.Enemies.Count > 0, 5);
        Assert.Equal(3, fight.Units.Count(unit => unit.Kind == BoltTower));
        var first = fight.Enemies[0];
        Assert.Equal(Runner, first.Kind);
        fight.Play(1);
        // The enemy is looked up again by its entity, because `first` keeps the place from a
        // second ago. The difference is the way walked in one second: about 3 along X, with 0.4 to
        // spare.
        Assert.Equal(3, fight.Enemies.Find(enemy => enemy.Entity == first.Entity).Place.X - first.Place.X, 0.4f);

        fight.PlayUntil(() => fight.Blows.Count > 0, 10);
        Assert.Equal(BoltTower, fight.Blows[0].From);
        Assert.Equal(Runner, fight.Blows[0].To);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, Longest);
        Assert.Empty(fight.Enemies);
        Assert.Equal(1500, fight.Units.Single(unit => unit.Kind == Bastion).Hp);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void Arrows_show_the_way_of_a_wave_until_it_comes()
    {
        using var fight = new Fight("1-3");
        // The list is taken once, before the fight begins, and `Shown` reads its first two entries
        // by index. So the order counts: entry 0 belongs to the way of the first wave, entry 1 to
        // that of the wasps.
        var arrows = Scenes.Loaded.SelectMany(scene => scene.Roots).Where(root => root.Name == "EnemyWay").ToList();
        Assert.Equal((false, false), Shown());
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.Play(0.5f);
        Assert.Equal((true, false), Shown());
        var moving = new List<Animator>();
        foreach (var root in fight.World.Context!.GetComponent<MapScene>()!.Scene!.Roots)
            root.GetComponentsInChildren(moving, includeInactive: false);
        Assert.Single(moving, gate => gate.Now.Name == "Alarm");
        var device = new RecordingDevice();
        // The recording device must be in place before `Draw` is called, and it is stopped again
        // before the fight goes on. The two calls of `Draw` give the arrows' matrices one frame
        // apart.
        Pipeline.Start(device);
        var bastion = fight.Units.Single(unit => unit.Kind == Bastion).Place;
        var before = Draw();
        // This picks the arrow nearest to the bastion and keeps its index, not its matrix. The
        // same index is read from the next frame, so the comparison holds only as long as the
        // arrows keep their order within the draw.
        var last = Enumerable.Range(0, before.Length).MinBy(i => float3.Distance(before[i].Translation, bastion));
        var place = before[last].Translation;
        // The point one unit along the arrow's own Z axis. If it lies nearer to the bastion than
        // the arrow's origin does, the arrow points the right way.
        var tip = before[last].Point(float3.UnitZ);
        var next = Draw()[last].Translation;
        Pipeline.Stop();
        Assert.True(float3.Distance(tip, bastion) < float3.Distance(place, bastion), "It points away from the bastion.");
        Assert.True(float3.Distance(next, bastion) < float3.Distance(place, bastion), "It moves away from the bastion.");
        fight.PlayUntil(() => fight.Enemies.Count > 0, 5);
        fight.Play(0.5f);
        Assert.Equal((false, false), Shown());
        // Wasps come next.
        fight.Play(15);
        Assert.Equal((false, true), Shown());
        Assert.Empty(fight.Errors);

        float4x4[] Draw()
        {
            // Former draws are dropped first. Otherwise `First` could find the call of an earlier
            // frame, and the arrows would seem to stand still.
            device.Forget();
            fight.Wait(1);
            return device.Draws.First(draw => draw.Call.Material.Name == "EnemyWay").Matrices;
        }

        (bool, bool) Shown() => (arrows[0].IsActive, arrows[1].IsActive);
    }

    [Fact]
    public void Whoever_is_hit_flashes_for_a_moment()
    {
        using var fight = new Fight("1-1", BoltTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.PlayCard(BoltTower, new(5, 6));
        fight.PlayUntil(() => fight.Enemies.Count > 0, 10);
        var bodies = fight.World.GetEcsSystem<ActorBodySystem>()!;
        var first = fight.Enemies[0].Entity;
        fight.Play(0.1f);
        // The glow at rest, read after the body has had a moment to appear. Both waits after the
        // first blow work as checks: the glow has to rise above this value within 0.2 and return
        // to exactly this value within another 0.2.
        var dark = Glow();
        fight.PlayUntil(() => fight.Blows.Count > 0, 10);
        fight.PlayUntil(() => Glow() > dark, 0.2f);
        fight.PlayUntil(() => Glow() == dark, 0.2f);

        float Glow() => ((InstancingAppearance)bodies.FindBody(first.Index)!.Appearance!.Appearance!)
            .GetRenderer<InstancingEntityStandard>(0)!.EmissionColor.X;
    }

    [Fact]
    public void What_happens_in_a_fight_can_be_heard()
    {
        using var fight = new Fight("1-1");
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        // Listening starts before the tower is played, so that the sound of placing it is caught.
        // The collection goes on filling while the fight runs, which is why the waits below can
        // ask it again and again.
        var heard = fight.Listen();
        fight.PlayCard(BoltTower, new(5, 6));
        fight.PlayUntil(() => heard.Contains("base_alarm"), Longest);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, Longest);
        fight.Wait(2);
        // Only presence is checked, neither order nor number. The alarm is not in the list because
        // the wait for it above already demands it.
        string[] expected = [
            "place_prop", "countdown_3", "countdown_2", "countdown_1", "wave_start", "spawn", "bolt_shot", "enemy_hit", "enemy_die",
            "base_hit", "bastion_lost",
        ];
        Assert.Empty(expected.Except(heard));
    }

    [Fact]
    public void Without_defence_the_bastion_falls_and_nothing_is_won()
    {
        using var fight = new Fight("1-2");
        var edge = fight.World.Context!.GetComponent<BastionAlarm>()!.Edge;
        var redBar = City.Part(fight.Screen, "BaseHpLow").GameObject;
        // The alarm has two stages. First the edge flashes while neither danger nor the red bar is
        // shown, then danger begins, and the bar is looked at one frame later. Checking in this
        // order proves that the first stage doesn't already set off the second.
        fight.PlayUntil(() => edge.IsFlashing, Longest);
        Assert.False(edge.IsInDanger || redBar.IsActive);
        fight.PlayUntil(() => edge.IsInDanger, Longest);
        fight.Wait(1);
        Assert.True(redBar.IsActive);
        fight.PlayUntil(() => fight.Status == CombatStatus.End, Longest);
        Assert.False(edge.IsInDanger);
        Assert.NotEmpty(fight.Enemies);
        // The enemies stand around the bastion, not all in one place.
        var places = fight.Enemies.ConvertAll(enemy => enemy.Place);
        // Each place is compared with those before it in the list, so every pair is measured once
        // and no enemy is compared with himself.
        Assert.All(places, (place, i) => Assert.All(places.Take(i), other => Assert.True(float3.Distance(place, other) > 0.4f)));
        Assert.DoesNotContain(fight.Units, unit => unit.Kind == Bastion && unit.Hp > 0);
        Assert.False(fight.Levels.GetCurLevelPassInfo());
    }

    [Fact]
    public void An_enemy_whom_nobody_can_reach_keeps_no_level_from_ending()
    {
        using var fight = new Fight("1-3", BoltTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.Play(1);
        // Disposing of the gate's node stops further waves, so the wasp spawned next is the one
        // enemy who can keep the level open.
        fight.World.Values->Nodes[fight.Find<VertexPathComponent>()]->SetDispose();
        fight.Spawn(Wasp, fight.Units.Single(unit => unit.Kind == Bastion).Place + new float3(5, -9, 0));
        fight.Play(15);
        // The two waits enclose the end: 15 after the spawn the level must still be in combat, and
        // within 10 more it must be over. That the bastion stands shows that it did not end by
        // defeat.
        Assert.Equal(CombatStatus.Combat, fight.Status);
        fight.PlayUntil(() => fight.Status != CombatStatus.Combat, 10);
        Assert.True(fight.World.GetEcsSystem<CombatMapMainSystem>()!.IsBastionStanding);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void No_level_ends_while_somebody_is_still_on_his_way()
    {
        using var fight = new Fight("1-3", BoltTower);
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 5);
        fight.Play(1);
        var gate = fight.Find<VertexPathComponent>();
        // The brute is spawned before the gate is disposed of, because both his starting place and
        // the gate handed to him are read from that node.
        fight.Spawn(Brute, fight.Get<Translation>(gate).Value, gate);
        fight.World.Values->Nodes[gate]->SetDispose();
        fight.PlayUntil(() => fight.Blows.Exists(blow => (blow.From, blow.To) == (Brute, Bastion)), Longest);
        // The walk must last longer than the time after which an enemy out of reach no longer
        // keeps a level open. Without this check a short way would let the test pass without
        // proving anything.
        Assert.True(fight.Seconds > 30);
        Assert.Equal(CombatStatus.Combat, fight.Status);
        Assert.Empty(fight.Errors);
    }

    /// <summary>All of them, one after the other and from each gate.</summary>
    [Theory]
    [InlineData("1-4")]
    [InlineData("2-5")]
    [InlineData("3-3")]
    public void Enemies_come_when_the_file_of_their_level_says(string level)
    {
        var file = Path.Combine(AppContext.BaseDirectory, "../../../../content/levels", level + ".level");
        // Each wave gives one time for each of its enemies: `At` plus the index times `Every`. A
        // wave with `At` 5, `Every` 2 and `Count` 3 gives 5, 7 and 9. The times of all gates are
        // sorted together, since waves of different gates may overlap.
        var expected = (from gate in AuthoredValue.Parse(File.ReadAllBytes(file), level)["Gates"]!.Items
                        from wave in gate["Waves"]!.Items
                        from i in Enumerable.Range(0, wave["Count"]!.AsNumber<int>())
                        select wave["At"]!.AsNumber<float>() + i * wave["Every"]!.AsNumber<float>()).Order().ToList();
        using var fight = new Fight(level);
        var rules = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        var (met, times) = (new HashSet<Entity>(), new List<float>());
        // The condition does the work here. `met.Add` is true only for an enemy not seen before,
        // whose time is noted and who is removed at once. So nobody reaches the bastion, and the
        // level runs to its last wave.
        fight.PlayUntil(() =>
        {
            foreach (var enemy in fight.Enemies.Where(enemy => met.Add(enemy.Entity)))
            {
                times.Add(rules.FightTime);
                fight.Remove(enemy);
            }
            return fight.Status == CombatStatus.End;
        }, Longest);
        // The counts are compared first because `Zip` stops at the shorter list and would hide
        // missing or surplus enemies. The noted times need no sorting, as they were added while
        // the fight clock ran.
        Assert.Equal(expected.Count, times.Count);
        Assert.All(expected.Zip(times), pair => Assert.Equal(pair.First, pair.Second, 0.2f));
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public void A_level_that_ends_before_anything_stands_in_it_is_not_lost()
    {
        using var fight = new Fight("1-1");
        fight.Screen.OnClicked("RestartBtn");
        var world = fight.World;
        foreach (var _ in Waiting.Until("the first tick", () => world != fight.World && world.Time.Frame > 0))
        {
            fight.Wait(1);
            // While the new scene has no world yet, the old one is kept and the loop goes on. It
            // ends with the first tick of another world, early enough that no bastion has been
            // placed, which the next check confirms.
            world = SceneManager.Instance!.FocusScene?.GetComponent<MapNode>()?.GetComponent<CombatWorld>() ?? world;
        }
        Assert.Equal(Entity.Null, world.GetEcsSystem<CombatMapMainSystem>()!.Bastion);
        // Combat is forced on while the bastion is still null. The level then ends by itself, and
        // that must count as passed instead of taking the missing bastion for a fallen one.
        world.SetSingleton(new CombatMapMainComponent(CombatStatus.Combat));
        foreach (var _ in Waiting.Until("the end", () => world.GetSingleton<CombatMapMainComponent>().Status != CombatStatus.Combat))
            fight.Wait(1);
        Assert.True(world.Require<LevelDataManger>().GetCurLevelPassInfo());
    }

    [Fact]
    public void A_level_of_the_run_goes_like_any_other_in_a_world_of_its_own()
    {
        using var fight = new Fight("远征1");
        var systems = fight.World.Info.groups.Select(group => group.Systems).First(list => list.Any(IsUsual));
        var place = systems.IndexOf(systems.First(IsUsual));
        var usual = systems[place];
        // The wrapper is exchanged in the list itself, and the restart builds its world from that
        // list. The `finally` has to put the usual wrapper back, or later fights would get the
        // other system too.
        systems[place] = new RogueCombatMapMainSystemWrapper();
        try
        {
            fight.Restart();
            fight.PlayUntil(() => fight.Enemies.Count > 0, 30);
            // The system is looked up by its base type, while `IsType` accepts only the exact
            // class. So this proves that the exchanged wrapper took the place of the usual system.
            Assert.IsType<RogueCombatMapMainSystem>(fight.World.FindSystem<CombatMapMainSystem>());
            Assert.Empty(fight.Errors);
        }
        finally { systems[place] = usual; }

        static bool IsUsual(ICombatSystemWrapper system) => system is CombatMapMainSystemWrapper;
    }

    [Fact]
    public void Every_gate_sends_its_waves_and_flyers_take_the_straight_way()
    {
        using var fight = new Fight("1-4");
        fight.Play(23);
        Assert.Contains(fight.Enemies, enemy => enemy.Kind == Runner && enemy.Place.X < -2);
        Assert.Contains(fight.Enemies, enemy => enemy.Kind == Runner && enemy.Place.X > 6);
        foreach (var _ in Waiting.Until("The wasp", () => fight.Enemies.Exists(enemy => enemy.Kind == Wasp), 300))
        {
            // No towers are built here, so the bastion is healed each second to keep the level
            // from ending before the wasps come.
            fight.Heal(Bastion);
            fight.Play(1);
        }
        var first = fight.Enemies.Find(enemy => enemy.Kind == Wasp);
        for (var second = 0; second < 3; second++)
        {
            fight.Heal(Bastion);
            fight.Play(1);
        }
        // Only the ratio of X to Z is compared, so the speed doesn't matter: (10 - 6) / (4 - 11)
        // is about -0.57.
        var way = fight.Enemies.Find(enemy => enemy.Entity == first.Entity).Place - first.Place;
        // The way leads from the gate at 6, 11 to the bastion at 10, 4.
        Assert.Equal(4 / -7f, way.X / way.Z, 0.05f);

        // Where it ends, one can tell them apart.
        for (var second = 0; second < 15; second++)
        {
            fight.Heal(Bastion, Wasp);
            fight.Play(1);
        }
        var places = fight.Enemies.FindAll(enemy => enemy.Kind == Wasp).ConvertAll(wasp => wasp.Place);
        Assert.Equal(4, places.Count);
        // Every wasp must find exactly one place within 0.6, and that is her own. Two wasps closer
        // together would each find two.
        Assert.All(places, place => Assert.Single(places, other => float3.Distance(place, other) < 0.6f));
    }

    [Fact]
    public void A_level_that_is_restarted_begins_anew()
    {
        using var fight = new Fight("1-1");
        fight.Play(10);
        Assert.NotEmpty(fight.Enemies);
        fight.Restart();
        Assert.InRange(fight.Seconds, 0, 2);
        fight.Play(2);
        Assert.Empty(fight.Enemies);
        Assert.Single(fight.Units, unit => unit.Kind == Bastion);
        fight.Play(8);
        Assert.NotEmpty(fight.Enemies);
        Assert.Empty(fight.Errors);
    }

    [Fact]
    public unsafe void Towers_and_bastion_hold_the_tiles_on_which_they_stand()
    {
        using var fight = new Fight("1-1");
        fight.Defend();
        fight.Play(1);
        // The array comes from the persistent allocator, so it is disposed of by hand as soon as
        // the map has been read from it.
        var ground = fight.World.EntityManager.GetQuery(new QueryDescription().All<TiledMap>()).ToArray(AllocatorKind.Persistent);
        var map = fight.Get<TiledMap>(ground.Get(0)).Map;
        ground.Dispose();
        var taken = 0;
        foreach (var tile in map.Tiles)
            taken += tile.Occupied.IsNull ? 0 : 1;
        // Three towers hold one tile each and the bastion nine, which makes twelve. Tiles held by
        // anything else would raise the count.
        Assert.Equal(3 * 1 + 9, taken);
        foreach (var unit in fight.Units.Where(unit => unit.Kind is BoltTower or Bastion))
        {
            var tile = map[map.Local2Index(map.ToLocal(unit.Place))];
            Assert.Equal(unit.Entity, tile->Occupied);
            Assert.Equal(unit.Kind == Bastion ? TileLayer.Territory : TileLayer.Field, tile->Layer);
        }
        Assert.Empty(fight.Errors);
    }

    /// <summary>The player drags a tower and a hero to the map, sends the hero on and lets the bastion strike.</summary>
    [Fact]
    public void What_fingers_do_comes_again_from_the_operations_that_they_gave_to_the_world()
    {
        const int lancer = 2011, last = 1200;
        int2 bend = new(8, 6), way = new(7, 6), further = new(5, 10);
        // Each entry holds the frame in which something was done with a finger and the call that
        // does the same without one. The second fight goes through them in order, so they must be
        // added with rising frame numbers.
        var operations = new List<(int Frame, Action<Fight> Repeat)>();
        (List<Unit> Units, int Energy) end;
        using (var fight = Begin())
        {
            PlayCard(fight, BoltTower, bend);
            PlayCard(fight, lancer, way);
            fight.Play(1);
            var hero = fight.Units.Find(unit => unit.Kind == lancer);
            InputQueue.PutFinger(1, Fight.See(hero.Place + float3.UnitY));
            fight.Wait(1);
            InputQueue.MoveFinger(1, fight.At(bend));
            fight.WaitForScreen(UIDefines.HeroMoveLine);
            InputQueue.MoveFinger(1, fight.At(further));
            fight.Wait(1);
            InputQueue.LiftFinger(1);
            fight.Play(0.1f);
            Assert.False(fight.Shows(UIDefines.HeroMoveLine), "The line to where he is sent stays.");
            var (skill, order) = FindOrder(fight, hero.Entity);
            // The order carries a frame that lies `DELAY_INPUT` after the one in which it was
            // given. The delay is taken off again, so that the second fight sets the order as
            // early as the first one did.
            operations.Add((order.Frame - OperationInputSystem.DELAY_INPUT, other => other.World.EntityManager.Set(skill, order)));

            operations.Add((fight.World.Time.Frame, other => other.ChargeLight()));
            fight.ChargeLight();
            fight.Play(0.1f);
            operations.Add((fight.World.Time.Frame,
                other => Assert.True(other.World.GetEcsSystem<CombatMapMainSystem>()!.StartInteractSkill(other.Screen.BaseTower))));
            fight.Touch(Fight.See(fight.Screen.CombatConsole!.BaseSkillMeshRenderer.Transform.Position));
            end = End(fight);
            // If the hero had not moved, two equal ends would say nothing about his order.
            Assert.NotEqual(hero.Place, fight.Units.Find(unit => unit.Kind == lancer).Place);
        }
        using var again = Begin();
        foreach (var (frame, repeat) in operations)
        {
            // The wait is for one exact frame. Once the clock has passed it, the condition can't
            // come true any more.
            again.PlayUntil(() => again.World.Time.Frame == frame, Longest);
            repeat(again);
        }
        var (units, energy) = End(again);
        Assert.Equal(end.Units, units);
        Assert.Equal(end.Energy, energy);

        static Fight Begin()
        {
            var fight = new Fight("1-1", BoltTower, lancer);
            fight.RepeatCards();
            fight.PlayUntil(() => fight.Hand.Slots.All(card => card != null) && fight.Screen.CombatConsole!.CanOperation(), 8);
            return fight;
        }

        void PlayCard(Fight fight, int card, int2 tile)
        {
            // A card's id in the hand is ten times the kind of its unit: tower 2001 is card 20010.
            // The slot is recorded by its number, so both fights must have been dealt the same
            // hand.
            var slot = Enumerable.Range(0, Hand.SlotCount).First(i => fight.Hand.Slots[i]?.Id == 10 * card);
            InputQueue.PutFinger(1, fight.Slot(slot));
            fight.Wait(1);
            InputQueue.MoveFinger(1, fight.At(tile));
            fight.Wait(1);
            operations.Add((fight.World.Time.Frame, other => Assert.Equal(CardPlay.Played, other.Hand.Play(slot, tile))));
            InputQueue.LiftFinger(1);
            fight.PlayUntil(() => fight.Units.Exists(unit => unit.Kind == card), 1);
        }

        static (List<Unit>, int) End(Fight fight)
        {
            fight.PlayUntil(() => fight.World.Time.Frame == last, Longest);
            Assert.Empty(fight.Errors);
            return (fight.Units, fight.Hand.Energy);
        }
    }

    [Fact]
    public void The_same_fight_goes_the_same_way_with_any_number_of_workers_however_late_they_are()
    {
        // The run without workers is the measure. Those with one and eight workers must give the
        // same hash at each half second, so a difference also shows about when the fights parted.
        var alone = Play(0);
        Assert.All([1, 8], workers => Assert.Equal(alone, Play(workers)));

        static List<string> Play(int workers)
        {
            const int last = 600, longestDelay = 3000;
            int[] heroes = [2011, 2012, 2013, 2014];
            using var fight = new Fight("3-5", [BoltTower, .. heroes]);
            JobSystem.WorkerCount = workers;
            // Each batch is held up for a random time, which mixes the order in which workers
            // finish. Both settings are static and are reset in the `finally`, even when a check
            // fails.
            JobSystem.BatchBegins = workers == 0 ? null : () => Thread.SpinWait(Random.Shared.Next(longestDelay));
            try
            {
                fight.PlayUntil(() => fight.World.Time.Frame == 30, Longest);
                fight.Defend();
                foreach (var (i, hero) in heroes.Index())
                    fight.Build(hero, new(7 - i, 6));
                var moments = new List<string>();
                while (fight.World.Time.Frame < last)
                {
                    fight.Play(0.5f);
                    moments.Add(WorldBytes.Hash(fight.World));
                }
                return moments;
            }
            finally
            {
                JobSystem.BatchBegins = null;
                JobSystem.WorkerCount = 0;
            }
        }
    }

    /// <summary>The skill by which a hero is sent, and the order that it has got.</summary>
    private static unsafe (Entity Skill, LauncherInput Order) FindOrder(Fight fight, Entity hero)
    {
        // Goes from the hero's node to his first child that passes the rush skill filter, and
        // reads the order from that child's entity. It must be called after the order has arrived,
        // because the caller takes the frame from it.
        var node = fight.World.Values->Nodes[hero];
        var skill = fight.World.Values->Nodes[EntityNode.GetFirstFilterChild(node, CommonFilterUtil.RushSkillFilter)]->Entity;
        return (skill, fight.Get<LauncherInput>(skill));
    }
}
