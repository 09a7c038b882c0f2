/*
 * Plays fights and checks that what the content names reaches the player: effects, sounds, clips,
 * a spreading ring and the styles of the numbers. The long test loads records with Load, then
 * brings on units and gives them marks and supplies through its local helpers, while Look gathers
 * the bastion's clips in one shared set. Afterwards FindUnseen walks the loaded records with
 * FindSteps and leaves out whatever the PresentationRegister has in Seen, so it must run when the
 * fight has done its part. The shorter tests each build a fight of their own.
 */
using System.Collections;
using System.Reflection;
using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Combat;
using Framework.Presentation;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Tests;

/// <summary>What content names for fights arrives at the player.</summary>
public sealed unsafe class ShownTests
{
    private const int Bastion = 3800, Lancer = 2011;
    private const int Runner = 3001, Spitter = 3007, Hornet = 3011, Mender = 3008, Canister = 3009, Deflector = 3013, Crane = 3102, Furnace = 3103;
    /// <summary>
    /// Both ends belong to the marks, which makes 18 kinds. LastStar is how many times the long
    /// test raises its units and also the level that they must then have.
    /// </summary>
    private const int FirstMark = 95001, LastMark = 95018, LastStar = 2;

    private static readonly int[] Cards = [.. Enumerable.Range(2001, 16)];
    /// <summary>
    /// The range gives 3001 to 3014, so with the three added there are 17 kinds, one more than
    /// there are cards.
    /// </summary>
    private static readonly int[] Enemies = [.. Enumerable.Range(Runner, 14), 3101, Crane, Furnace];
    /// <summary>
    /// These are compared with EntityData.Name, so they must match the names in the content letter
    /// for letter.
    /// </summary>
    private static readonly string[] Supplies = ["电池", "修理包", "充能"];
    private static readonly int2 Middle = new(6, 5), Ruin = new(7, 6);

    /// <summary>In one fight everybody does all that he can, so that whatever is never seen has a fault.</summary>
    [Fact]
    public void Each_effect_sound_and_clip_that_a_card_an_enemy_a_mark_or_a_supply_names_is_seen()
    {
        using var fight = new Fight("1-5", Cards);
        // This comes before the first spawn, because the enemies need their records loaded and
        // their numbers entered.
        Load(fight);
        var rules = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        rules.AutoStartCombat = false;
        var clips = new HashSet<string>();
        // Look answers true in every case and stands in the condition for what it notes: the
        // bastion's clip is recorded whenever the condition is tested, until combat begins.
        fight.PlayUntil(() => Look(fight, rules.Bastion, clips) && fight.Status == CombatStatus.Combat, 8);

        fight.SetEnergy(4);
        Play(0.1f);
        // The press is aimed 2.2 above the middle of the tile in the world, and then moved by 20
        // along the second axis of the screen.
        fight.Touch(Fight.See(fight.Ground.IndexCenter(Ruin) + new float3(0, 2.2f, 0)) + new float2(0, 20));
        Play(0.2f);
        // ConvertAll keeps the order of Cards, so units[0] is the one of card 2001, on whom the
        // steps below rely.
        var units = Array.ConvertAll(Cards, Place);
        // The tower that shoots rivets stays with whoever comes first, and he throws them back.
        fight.Spawn(Deflector, units[0].Place + new float3(1, 0, 1));
        Play(1);
        // There are 17 enemies for 16 units, so the remainder brings the last one, at index 16,
        // back to units[0].
        for (var i = 0; i < Enemies.Length; i++)
            fight.Spawn(Enemies[i], units[i % units.Length].Place + new float3(1, 0, 1));
        for (var star = 1; star <= LastStar; star++)
        {
            Array.ForEach(units, Raise);
            // Raise sets the launch two frames ahead, so the fight has to run before the next star
            // can be asked for.
            Play(2);
        }
        Assert.All(units, unit => Assert.Equal(LastStar, fight.Get<EntityLevel>(unit.Entity).Value));

        fight.World.Values->Accessor.GetStatus(fight.World.Values->Nodes[units[0].Entity])->Set(ActorStatusType.Selected, true);
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        // Among the towers nobody who shoots comes to it.
        fight.Spawn(Spitter, bastion.Place + new float3(0, 0, 6));
        fight.Spawn(Hornet, bastion.Place + new float3(0, 0, -6));
        fight.Spawn(Crane, bastion.Place + new float3(6, 0, 0));
        // Nor does anybody there come to his great blow, which all of them break off, or live long enough to mend others.
        fight.Spawn(Furnace, bastion.Place + new float3(0, 0, 30));
        fight.Spawn(Mender, bastion.Place + new float3(3, 0, 30));
        fight.Spawn(Runner, bastion.Place - new float3(4, 0, 0));
        // All marks go to units[0], which is why the end of the fight treats this unit apart from
        // the others.
        for (var mark = FirstMark; mark <= LastMark; mark++)
            Give(mark, units[0].Entity);
        // The supplies belong to the player and not to a unit. The bastion is passed as the group,
        // which makes Give write a place beside it.
        foreach (var supply in ConfigsManager.Instance.GetAll().OfType<EntityData>().Where(kind => Supplies.Contains(kind.Name)))
            Give(supply.Key, rules.MainPlayer, bastion);
        for (var round = 0; round < 4; round++)
        {
            foreach (var unit in units.Append(bastion))
            {
                // Fury and Mp are filled anew in every round, whatever the last skill left. The
                // with expression keeps the other resources, among them Hp, as they are.
                fight.World.EntityManager.Set(unit.Entity, fight.Get<EntityResources>(unit.Entity) with { Fury = 1000, Mp = 100 });
                rules.StartInteractSkill(unit.Entity);
            }
            Play(9);
        }
        // Each falls by a blow, which some survive for a moment: a burst reaches the one with the marks, one of which heals.
        var canister = fight.Spawn(Canister, units[0].Place + new float3(1, 0, 1));
        // One point of health lets nearly any blow fell a unit. The bastion keeps a quarter, since
        // its clips are still needed for the victory.
        foreach (var unit in fight.Units.Where(unit => unit.Camp == EntityCamp.CampA))
            fight.SetHp(unit, unit.Kind == Bastion ? unit.Hp / 4 : 1);
        fight.SetHp(canister, 0);
        // Ten steps of 0.1 seconds make about one second in which units[0] is put back to 1 again
        // and again. Healing is off, as Play would otherwise lift the living to 60 percent.
        for (var i = 0; i < 10; i++)
        {
            fight.SetHp(units[0], 1);
            Play(0.1f, isHealing: false);
        }
        Play(2, isHealing: false);
        // Whoever is left falls now, but not the bastion, which has to stand when the fight is
        // declared won.
        foreach (var unit in fight.Units.Where(unit => unit.Kind != Bastion))
            fight.SetHp(unit, 0);
        Play(7, isHealing: false);
        // The end is set by hand, so the clip of victory doesn't depend on how the waves went.
        fight.World.SetSingleton(new CombatMapMainComponent(CombatStatus.Succeed));
        Wait(30);
        // The bastion falls last, after its victory was looked at for 30 frames, so that its death
        // can be noted as well.
        fight.SetHp(bastion, 0);
        Wait(60);

        Assert.Empty(FindUnseen(fight));
        // The set is compared as a whole in ordinal order, so a clip too many fails just as a
        // missing one does. It holds the bastion's clips alone, since the calls of Look in this
        // test pass no other unit.
        Assert.Equal("alarm attack death hurt idle place skill victory", string.Join(" ", clips.Order(StringComparer.Ordinal)));
        Assert.Empty(fight.Errors);

        // Where there is room for it, near the middle.
        Unit Place(int card)
        {
            // Energy and the first place in the hand are set for every card, so neither cost nor
            // the draw decides what can be played. Card 2001 becomes prop 20010.
            fight.SetEnergy(12);
            fight.Hand.ChangeProp(0, 10 * card);
            Play(0.1f);
            // The predicate itself plays the card, and the search ends at the first tile that
            // answers Played. Tiles are tried in growing squares around Middle: (8, 6) lies max(2,
            // 1) = 2 away from (6, 5).
            Assert.Contains(Enumerable.Range(0, 144).Select(i => new int2(i % 12, i / 12)).OrderBy(tile =>
                Math.Max(Math.Abs(tile.x - Middle.x), Math.Abs(tile.y - Middle.y))), tile => fight.Hand.Play(0, tile) == CardPlay.Played);
            Play(0.3f);
            // Single demands that the card has brought exactly one unit of its kind.
            return fight.Units.Single(unit => unit.Kind == card);
        }

        void Raise(Unit unit)
        {
            // The skill that raises a unit is a child node of it, found by its filter. The launch
            // is written into its input and then set on the skill's entity, to come due two frames
            // later.
            var skill = fight.World.Values->Nodes[EntityNode.GetFirstFilterChild(
                fight.World.Values->Nodes[unit.Entity], CommonFilterUtil.EvolutionSkillFilter)];
            var input = fight.Get<LauncherInput>(skill->Entity);
            input.Launch(unit.Entity, fight.World.Time.Frame + 2, default(float4), []);
            fight.World.EntityManager.Set(skill->Entity, input);
        }

        void Give(int kind, Entity parent, Unit group = default)
        {
            var request = fight.World.Values->Spawner.Spawn(
                kind, new EntitySerialized((EntityAbbr)parent), new EntitySerialized((EntityAbbr)group.Entity));
            // Without a group no place is written. With one, the place has to go into the request
            // before Finish closes it.
            if (group != default)
                request.Writer.Write(new Translation { Value = group.Place + new float3(5, 0, 0) });
            request.Finish();
            Play(0.1f);
        }

        void Wait(int frames)
        {
            // Counts frames and not seconds, and leaves health alone. The clip is noted before
            // each step, so what the last step brings is not looked at here.
            for (; frames > 0 && Look(fight, bastion.Entity, clips); frames--)
                fight.Wait(1);
        }

        // Nobody falls, and nobody is whole.
        void Play(float seconds, bool isHealing = true)
        {
            // The end is reckoned on the fight's own clock. The second added to the limit below
            // leaves room for the condition to come true first.
            var end = fight.Seconds + seconds;
            fight.PlayUntil(() =>
            {
                // Runs at every test of the condition, not once per call. Units at 0 are passed
                // over, so nobody who fell is brought back. The cast cuts off the fraction: a
                // maximum of 101 gives 60.
                foreach (var unit in fight.Units.Where(unit => isHealing && unit.Hp > 0))
                    fight.SetHp(unit, (int)(0.6f * fight.Get<EntityNumber>(unit.Entity).Value.MAX_HP));
                return Look(fight, rules.Bastion, clips) && fight.Seconds >= end;
            }, seconds + 1);
        }
    }

    [Theory]
    [InlineData(CombatStatus.Succeed, "victory")]
    [InlineData(CombatStatus.Failed, "fail")]
    public void Heroes_show_how_the_fight_has_ended(CombatStatus end, string clip)
    {
        using var fight = Fight.WithoutWaves("1-1", Lancer);
        fight.PlayCard(Lancer, new(7, 5));
        fight.Play(1);
        var hero = fight.Units.Find(unit => unit.Kind == Lancer).Entity;
        // Setting the status directly ends the fight at once, so both outcomes can be tried
        // without playing one to its end.
        fight.World.SetSingleton(new CombatMapMainComponent(end));
        var clips = new HashSet<string>();
        // The clip is looked at after every single frame, as a short one could slip by between
        // wider steps. Other clips may turn up too; the test asks just for the wanted one.
        for (var frame = 0; frame < 30; frame++)
        {
            fight.Wait(1);
            Look(fight, hero, clips);
        }
        Assert.Contains(clip, clips);
    }

    [Fact]
    public void The_wave_of_light_strikes_whomever_its_ring_comes_to_and_is_a_deed_with_nobody_near()
    {
        // After so many seconds the ring leaves the bastion, and grows by so many units a second.
        const float start = 0.08f, speed = 20;
        using var fight = new Fight("1-1", Cards[0]);
        var rules = fight.World.GetEcsSystem<CombatMapMainSystem>()!;
        rules.AutoStartCombat = false;
        fight.PlayUntil(() => fight.Status == CombatStatus.Combat, 8);
        var heard = fight.Listen();
        var bastion = fight.Units.Find(unit => unit.Kind == Bastion);
        // Nobody has been spawned yet, and Launch itself asserts that the skill starts. The two
        // seconds after it let this first ring run out before the runners appear.
        Launch();
        fight.Play(2);

        var struck = Array.ConvertAll(new[] { 4, 8, 11, 13 }, away => fight.Spawn(Runner, bastion.Place - new float3(away, 0, 0)));
        var begun = Launch();
        var rings = new float[struck.Length];
        // In 1.5 seconds the ring would cover (1.5 - 0.08) * 20 = 28.4 units, so the runner at 13
        // is missed because of its reach and not for want of time.
        var end = fight.Seconds + 1.5f;
        fight.PlayUntil(() =>
        {
            for (var i = 0; i < rings.Length; i++)
            {
                // The test for 0 keeps the first moment at which a runner can't move. One who is
                // held 0.48 seconds after the sound gives 20 * (0.48 - 0.08) = 8.
                if (rings[i] == 0 && fight.Get<ActorStatusComponent>(struck[i].Entity).HasStatus(ActorStatusType.CannotMove))
                    rings[i] = speed * (fight.Seconds - begun - start);
            }
            return fight.Seconds >= end;
        }, 3);
        // The last runner must keep his 0, which puts the reach between 11 and 13. The allowance
        // of 1.5 units is 0.075 seconds of the ring's growth.
        Assert.Equal(new float[] { 4, 8, 11, 0 }, rings, (distance, ring) => MathF.Abs(distance - ring) < 1.5f);
        Assert.Empty(fight.Errors);

        float Launch()
        {
            // Sounds of an earlier launch are dropped first, or the wait below would end at once
            // and give too early a start.
            heard.Clear();
            fight.ChargeLight();
            fight.Play(0.1f);
            Assert.True(rules.StartInteractSkill(bastion.Entity));
            fight.PlayUntil(() => heard.Contains("base_skill"), 0.4f);
            return fight.Seconds;
        }
    }

    [Fact]
    public void Numbers_tell_hits_on_the_own_units_heals_magic_and_great_hits_apart()
    {
        using var fight = new Fight("1-1");
        var styles = fight.World.FindSystem<FlutterSystem>()!.data.Styles;
        (HitClassify, HitStatus, EntityCamp, string)[] hits =
        [
            (HitClassify.Physics, HitStatus.Nothing, EntityCamp.CampA, "-{0}"),
            (HitClassify.Magic, HitStatus.Killed, EntityCamp.CampA, "-{0}"),
            (HitClassify.RegainHp, HitStatus.Nothing, EntityCamp.CampA, "+{0}"),
            (HitClassify.Fire, HitStatus.Nothing, EntityCamp.CampB, ""),
            (HitClassify.Physics, HitStatus.Critical, EntityCamp.CampB, "{0}!"),
        ];
        // Several styles may pass for one hit, and the first in the list counts, so the order of
        // the styles is tested along with their formats.
        foreach (var (kind, status, camp, format) in hits)
            Assert.Equal(format, styles.First(style => style.Pass(kind, status, camp)).Style.Format);
        // A plain physical hit on CampB must find no style whatever, which is different from
        // finding one and reading its format.
        Assert.DoesNotContain(styles, style => style.Pass(HitClassify.Physics, HitStatus.Nothing, EntityCamp.CampB));
    }

    /// <summary>Loads all enemies and marks, and gives the enemies their numbers.</summary>
    private static void Load(Fight fight)
    {
        var context = fight.World.Context!;
        var level = fight.Levels.CurrentLevel!;
        // Each enemy's row is read, converted for the chapter of the current level and entered
        // under the enemy's kind.
        foreach (var enemy in Enemies)
        {
            var numbers = context.FindComponent<MonsterNumberDBModelGen>(true)!.GetData(UnitNumberIds.At(enemy, 1));
            context.FindComponent<OriginalNumberManager>(true)!.UpdateNumber(enemy, 0, level.GetChapterMonsterNumber(numbers));
        }
        // Loading starts by hand, so that all kinds are in the list before Progress is first asked
        // for.
        var loader = new ContentLoaderAsync(
            context.FindComponent<ConfigsManager>(true)!, context.FindComponent<ResourcesCenter>(true)!, autoStart: false);
        foreach (var kind in Enemies.Concat(Enumerable.Range(FirstMark, LastMark - FirstMark + 1)))
            loader.AddConfig(kind);
        loader.StartLoad();
        Journey.WaitFor("the others", () => loader.Progress >= 1);
    }

    /// <summary>Notes which clip a unit plays.</summary>
    private static bool Look(Fight fight, Entity unit, HashSet<string> clips)
    {
        var body = fight.World.GetEcsSystem<ActorBodySystem>()!.FindBody(unit.Index);
        // A unit without a body, or one whose appearance isn't instanced or has no animator, adds
        // nothing and is no failure.
        if (body?.Appearance?.Appearance is not InstancingAppearance { Animator: { } animator } look)
            return true;
        // Clips lie one after another in a common run of frames. One with Index 40 and Count 20
        // covers 40 to 59, and frame 60 already belongs to the next. First throws if no clip
        // covers the frame.
        var played = ConfigsManager.Instance.Read<AppearanceAsset>(look.Key)!._skinningAnimator!.Clips!
            .First(clip => animator.Frame >= clip.Index && animator.Frame < clip.Index + clip.Count);
        clips.Add(played.Name);
        return true;
    }

    /// <summary>The steps of all loaded records that nobody has seen, each with the name of its record.</summary>
    private static List<string> FindUnseen(Fight fight)
    {
        var seen = fight.World.FindComponent<PresentationRegister>(true)!.Seen;
        // A lookup answers an unknown key with an empty sequence, so a record without an address
        // is still reported instead of breaking the report.
        var addresses = ContentCatalog.Read(Path.Combine(AssetCatalog.RuntimePath, "catalog.json")).Entries
            .ToLookup(entry => IDAssetManager.Instance[entry.Guid], entry => entry.Address);
        return [.. from record in ConfigsManager.Instance.GetAll()
                   from step in FindSteps(record)
                   where !seen.Contains(step)
                   select $"{addresses[record.Key].FirstOrDefault()} {(record as ComponentsData)?.Name}: {step}"];
    }

    /// <summary>
    /// Walks public instance fields by reflection, and the order of the cases matters: a string is
    /// also a sequence, so it must be caught before the lists. References to assets and engine
    /// objects end the walk, which keeps it inside one record. A step is returned whole and not
    /// searched further. Structs, System types and classes without a namespace yield nothing. The
    /// recursion relies on records that don't refer back to themselves.
    /// </summary>
    private static IEnumerable<IRpAction> FindSteps(object? value) => value switch
    {
        null or string or AssetReference or EngineObject => [],
        IRpAction step => [step],
        IEnumerable list => list.Cast<object?>().SelectMany(FindSteps),
        _ when value.GetType() is { IsClass: true, Namespace: { } space } type && !space.StartsWith("System", StringComparison.Ordinal) =>
            type.GetFields(BindingFlags.Public | BindingFlags.Instance).SelectMany(field => FindSteps(field.GetValue(value))),
        _ => [],
    };
}
