/*
 * Checks how skills launch on request, what refuses or ends them and how they share places and
 * masters, in a simulated world. Each test makes its own SkillStage, as some need another capacity
 * or workers, gives skills to heroes, asks for them and then reads the notes or counts the running
 * routines. A request made with Ask names the next frame, so a tick has to follow it, and the
 * first launch is expected at stage.Frame + 1. The notes are static and pile up until
 * ActionNotes.Read empties them.
 */
using Engine.Entities;
using Framework.Tests.Actions;
using Framework.World;
using Tests.Shared;
using static Framework.Tests.Combat.SkillStage;

namespace Framework.Tests.Combat;

public sealed unsafe class SkillTests
{
    private const int Strike = 2000;
    private const int Parry = 2001;
    private const int Rush = 2002;

    /// <summary>
    /// Ask can only name the next frame, so this request is built by hand for the third one. Six
    /// ticks show that the skill launches neither before that frame nor again after it.
    /// </summary>
    [Fact]
    public void A_request_counts_in_the_frame_that_it_names()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track(Note(1)));
        var input = new LauncherInput();
        input.Launch(hero, stage.Frame + 3, default(float4), EntityAbbr.Null);
        stage.Stage.Set(skill, input);
        stage.Stage.Tick(6);
        Assert.Equal($"{input.Frame}:1", ActionNotes.Read());
    }

    /// <summary>
    /// 0.1 s are three ticks, so of seven requests in a row the first, fourth and seventh launch
    /// and those in between come to nothing.
    /// </summary>
    [Fact]
    public void A_skill_cools_down()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track($$"""{{Note(1)}}, { "$type": "SkillCooldownAction", "Value": 0.1 }"""));
        var first = stage.Frame + 1;
        AskOften(stage, skill, hero, 7);
        Assert.Equal($"{first}:1 {first + 3}:1 {first + 6}:1", ActionNotes.Read());
    }

    /// <summary>
    /// The track is over in the frame in which it starts, but the only instance allowed stays taken
    /// through the next one. Of four requests the first and the third launch.
    /// </summary>
    [Fact]
    public void One_that_has_ended_still_counts_in_the_frame_after_that()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track(Note(1)), """ "MaxInstance": 1, """);
        var first = stage.Frame + 1;
        AskOften(stage, skill, hero, 4);
        Assert.Equal($"{first}:1 {first + 2}:1", ActionNotes.Read());
    }

    /// <summary>
    /// The first row shows that the skill launches at all, so that the refusal in the second is due
    /// to the status.
    /// </summary>
    [Theory]
    [InlineData("", false, true)]
    [InlineData("", true, false)]
    [InlineData(""" "Options": "IgnoreCannotAttack", """, true, true)]
    public void Who_can_not_attack_launches_only_what_ignores_that(string options, bool isStunned, bool launches)
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track(Note(1)), options);
        if (isStunned)
            stage.Status(hero).Add(ActorStatusType.CannotAttack, 1);
        stage.Ask(skill, hero);
        stage.Stage.Tick();
        Assert.Equal(launches, ActionNotes.Read() != "");
    }

    /// <summary>
    /// A condition's answer holds for the frame after the one in which it runs. It first lets the
    /// skill pass at first + 2, so the launch comes at first + 3, where the condition runs again,
    /// ahead of the skill. Written inline or shared as an asset, it must behave alike.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Conditions_decide_about_the_next_frame(bool areShared)
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        // It comes into the world in the next frame and is asked for the first time in the one after that.
        var first = stage.Frame + 2;
        var conditions = $$"""
            { "Action": { "_Actions": [ { "$type": "ReturnActionWrapper" }, {{Note(2, $", \"Until\": {first + 2}")}} ] } }
            """;
        stage.Kinds.Read($$"""{ "$type": "LauncherConditionDataAsset", "$id": 3000, "data": {{conditions}} }""");
        var skill = stage.Give(hero, Strike, Track(Note(1)), "", areShared
            ? """, { "$type": "LauncherConditionRefWrapper", "Asset": "3000" }"""
            : $$""", { "$type": "LauncherConditionWrapper", "data": {{conditions}} }""");
        AskOften(stage, skill, hero, 4);
        Assert.Equal($"{first}:2 {first + 1}:2 {first + 2}:2 {first + 3}:2 {first + 3}:1", ActionNotes.Read());
    }

    [Fact]
    public void A_skill_waits_for_the_mana_of_its_master()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track(Note(1)), "", """
            , { "$type": "LauncherConditionWrapper", "data": { "Action": { "_Actions": [ {
                "$type": "SkillActorResourcesNumberComparerAction",
                "ResourceType": "Mp", "Compare": "Equal, Greater", "Times": 0, "Plus": 10
            } ] } } }
            """);
        stage.Stage.Tick();
        // Meanwhile it cools down.
        stage.Stage.Set(skill, stage.Stage.Get<RoutineLauncher>(skill) with { CoolingDown = 3 });
        AskOften(stage, skill, hero, 3);
        Assert.Equal("", ActionNotes.Read());
        // Set replaces the whole component, so Hp has to be given along with Mp. Exactly 10 Mp is
        // enough, as Equal is allowed. The first of the next two ticks only lets the condition
        // find the mana; the second launches.
        stage.Stage.Set(hero, new EntityResources { Hp = 1, Mp = 10 });
        AskOften(stage, skill, hero, 2);
        Assert.Equal($"{stage.Frame}:1", ActionNotes.Read());
    }

    /// <summary>
    /// Ask sends the input (1, 2, 3, 4), so Index 2 reads 3. The number whom is the place of the
    /// named relative among hero, parent and group, and only that one may end up with Attack 3.
    /// </summary>
    [Theory]
    [InlineData("Self", 0)]
    [InlineData("Parent", 1)]
    [InlineData("Group", 2)]
    public void A_track_runs_on_the_relative_that_it_names_and_knows_what_was_aimed_at(string relation, int whom)
    {
        using var stage = new SkillStage();
        var (parent, group) = (stage.Spawn(Hero), stage.Spawn(Hero));
        var hero = stage.Spawn(Hero, parent, group);
        var skill = stage.Give(hero, Strike, Track("""
            { "$type": "SkillSetEntityNumberAction", "Type": "Attack", "Value": { "Scope": "RoutineInput", "Index": 2 } }
            """, $$""", "Relation": "{{relation}}" """));
        stage.Ask(skill, hero);
        stage.Stage.Tick();
        var attacks = new[] { hero, parent, group }.Select(entity => stage.Stage.Get<EntityNumber>(entity).Value.Attack);
        Assert.Equal(Enumerable.Range(0, 3).Select(i => i == whom ? 3f : 0), attacks);
    }

    [Fact]
    public void A_track_ends_when_its_target_is_less_alive_than_required()
    {
        using var stage = new SkillStage();
        var (hero, enemy) = (stage.Spawn(Hero), stage.Spawn(Hero));
        // ToArray spawns the skills once and right here; a lazy sequence would spawn them anew
        // each time it is walked.
        var skills = new[] { "MustAlive", "NotDispose" }.Select((level, i) =>
            stage.Give(hero, Strike + i, Track(Last(i), $$""", "Apply2": "Target", "Require": "{{level}}" """))).ToArray();
        foreach (var skill in skills)
            stage.Ask(skill, hero, enemy);
        stage.Stage.Tick();
        Assert.Equal([1, 1], skills.Select(stage.CountRunning));

        // Both tracks would last a minute, so here it is the target that ends one. The enemy is
        // dead but not disposed of, which fails MustAlive and still satisfies NotDispose.
        stage.Stage.World.Values->Accessor.GetLived(stage.Stage.Node(enemy))->Kill(0);
        stage.Stage.Tick(3);
        Assert.Equal([0, 1], skills.Select(stage.CountRunning));
    }

    /// <summary>
    /// One skill launches on request, the other by its timer in every frame. Each row switches one
    /// way off and names the skill that is still heard.
    /// </summary>
    [Theory]
    [InlineData(SystemTag.SkillInputProcessor, 2)]
    [InlineData(SystemTag.SkillPassiveProcessor, 1)]
    public void Requests_and_events_can_be_switched_off(SystemTag tag, int launched)
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var active = stage.Give(hero, Strike, Track(Note(1)));
        stage.Give(hero, Parry, Track(Note(2)), "", Listener("Self", "ON_TIMER", 0.034f));
        ActionNotes.Read();
        stage.Stage.World.Values->Enabled.SetSystemEnabled(tag, false);
        stage.Ask(active, hero);
        stage.Stage.Tick();
        Assert.Equal($"{stage.Frame}:{launched}", ActionNotes.Read());
    }

    /// <summary>
    /// The passive skill has no SoloPriority and takes no part in the contest, though it is asked
    /// for first, at frame + 1. Then a 5 gets the master at frame + 2, the equal 5 is turned away
    /// at frame + 3, and the 6 takes over at frame + 4, where skill 0 exits.
    /// </summary>
    [Fact]
    public void A_master_turns_only_to_what_is_more_important()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skills = new[] { 5, 5, 6 }
            .Select((priority, i) => stage.Give(hero, Strike + i, Track(Last(i)), $$""" "SoloPriority": {{priority}}, """)).ToArray();
        var passive = stage.Give(hero, 2010, Track(Last(9)));
        var frame = stage.Frame;
        foreach (var skill in skills.Prepend(passive))
        {
            stage.Ask(skill, hero);
            stage.Stage.Tick();
        }
        // Cuts a note such as 7:0Exit0 down to :0, so :1 would show that skill 1 had run.
        Assert.DoesNotContain(":1", ActionNotes.All.Select(note => note[note.IndexOf(':')..][..2]));
        Assert.Single(ActionNotes.All, note => note.StartsWith($"{frame + 4}:0Exit"));
        Assert.Equal(6, stage.Stage.Get<SoloTaskComponent>(hero).Priority);
        ActionNotes.Read();

        // The interruption ends what holds the master, at frame + 5, and spares the passive skill,
        // which goes on updating.
        stage.Status(hero).Add(ActorStatusType.InterruptSkill, 1);
        stage.Stage.Tick(2);
        Assert.Equal([$"{frame + 5}:2Exit2", $"{frame + 5}:9Update9", $"{frame + 6}:9Update9"], ActionNotes.All.Order());
        Assert.True(stage.Stage.Get<SoloTaskComponent>(hero).IsIdle);
        Assert.Equal(0, stage.CountRunning(skills[2]));
        Assert.Equal(1, stage.CountRunning(passive));
    }

    /// <summary>
    /// Runs five rounds in a pool of two: if a skill that goes kept its place, the third launch
    /// would find none.
    /// </summary>
    [Fact]
    public void Whoever_goes_ends_what_it_has_under_way()
    {
        using var stage = new SkillStage(capacity: 2);
        var hero = stage.Spawn(Hero);
        stage.WriteSkill(Strike, Track(Last(1)), """ "SoloPriority": 1, """);
        for (var i = 0; i < 5; i++)
        {
            var skill = stage.Spawn(Strike, hero);
            stage.Ask(skill, hero);
            stage.Stage.Tick(2);
            Assert.False(stage.Stage.Get<SoloTaskComponent>(hero).IsIdle);
            ActionNotes.Read();
            stage.Stage.Node(skill)->SetDispose();
            stage.Stage.Tick();
            Assert.Equal($"{stage.Frame}:1Exit1", ActionNotes.Read());
            Assert.True(stage.Stage.Get<SoloTaskComponent>(hero).IsIdle);
        }
    }

    /// <summary>
    /// Interruption and disposal are two reasons to end, one tick apart; the second must not run
    /// the exit again.
    /// </summary>
    [Fact]
    public void What_was_interrupted_ends_once_also_if_its_skill_goes_at_once()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var skill = stage.Give(hero, Strike, Track(Last(1)), """ "SoloPriority": 1, """);
        stage.Ask(skill, hero);
        stage.Stage.Tick();
        stage.Status(hero).Add(ActorStatusType.InterruptSkill, 1);
        stage.Stage.Tick();
        stage.Stage.Node(skill)->SetDispose();
        stage.Stage.Tick(2);
        Assert.Single(ActionNotes.All, note => note.Contains("Exit"));
    }

    /// <summary>
    /// One instance takes up to eight targets: 11 make two instances, of 8 and 3, unless
    /// MaxInstance 1 leaves it at the first 8. MaxInstance 0 sets no such limit, but only 128
    /// targets are taken, which fills 16 instances, and the excess is reported. With a capacity of
    /// 64 the pool does not get in the way.
    /// </summary>
    [Theory]
    [InlineData(0, 5, 1, 0)]
    [InlineData(8, 5, 1, 8)]
    [InlineData(11, 5, 2, 11)]
    [InlineData(11, 1, 1, 8)]
    [InlineData(200, 0, 16, 128)]
    public void Targets_are_dealt_with_by_eights(int targets, int most, int instances, int reached)
    {
        using var stage = new SkillStage(capacity: 64);
        var hero = stage.Spawn(Hero);
        // The lasting track keeps each instance running, so that it can still be counted after the
        // tick.
        var tracks = $"{TargetTrack(Note(1))}, {Track(Last(2))}";
        var skill = stage.Give(hero, Strike, tracks, $""" "MaxInstance": {most}, """, Listener("Parent", "ON_COLLISION_ENTER"));
        if (targets == 0)
            stage.Ask(skill, hero);
        for (var i = 0; i < targets; i++)
            stage.Stage.Entities.GetBuffer<CollisionEvent>(hero).Add(new() { Enter = stage.Frame, Exit = -1, To = hero });
        stage.Stage.Tick();
        Assert.Equal(instances, stage.CountRunning(skill));
        Assert.Equal(reached, ActionNotes.All.Count(note => note.EndsWith(":1")));
        if (targets > 128)
            Assert.Equal("Target count 200 out of limitation 128", stage.Stage.ReadError());
    }

    /// <summary>
    /// Ten targets need a second instance for the last two. Since the enemies are distinct, one
    /// that was passed over would show.
    /// </summary>
    [Fact]
    public void Each_of_many_targets_is_reached()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var enemies = Enumerable.Range(0, 10).Select(_ => stage.Spawn(Hero)).ToList();
        stage.Give(hero, Strike, TargetTrack("""{ "$type": "SkillSetEntityNumberAction", "Type": "Attack", "Value": 3 }"""), "",
            Listener("Parent", "ON_COLLISION_ENTER"));
        foreach (var enemy in enemies)
            stage.Stage.Entities.GetBuffer<CollisionEvent>(hero).Add(new() { Enter = stage.Frame, Exit = -1, To = enemy });
        stage.Stage.Tick();
        Assert.All(enemies, enemy => Assert.Equal(3, stage.Stage.Get<EntityNumber>(enemy).Value.Attack));
    }

    [Fact]
    public void Full_pools_refuse_one_launch_say_so_once_and_harm_nobody()
    {
        using var stage = new SkillStage(capacity: 2);
        var hero = stage.Spawn(Hero);
        var skills = new[] { Strike, Parry, Rush }.Select(id => stage.Give(hero, id, Track(Last(id)))).ToArray();
        for (var i = 0; i < 5; i++)
        {
            // Only skills that are not running are asked for, so the two that found a place keep
            // one instance each, while the third asks again in every round.
            foreach (var skill in skills)
            {
                if (stage.CountRunning(skill) == 0)
                    stage.Ask(skill, hero);
            }
            stage.Stage.Tick();
        }
        Assert.Equal([1, 1, 0], skills.Select(stage.CountRunning));
        Assert.Contains("All 2 places for a NativeRoutine are taken", stage.Stage.ReadError());

        stage.Stage.Node(skills[0])->SetDispose();
        stage.Stage.Tick();
        stage.Ask(skills[2], hero);
        stage.Stage.Tick();
        Assert.Equal([1, 1], skills.Skip(1).Select(stage.CountRunning));
    }

    /// <summary>
    /// Five requests fall into one tick and four go wrong, each in its own way: a master that is
    /// gone, no master, a target that is gone, and a kill aimed at the group of a skill spawned
    /// without one. Only skills[3] may leave a note.
    /// </summary>
    [Fact]
    public void What_goes_wrong_with_one_skill_harms_no_other()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var enemy = stage.Spawn(Hero);
        stage.WriteSkill(Strike, Track(Note(1)));
        stage.WriteSkill(Parry, Track("""{ "$type": "SkillKillAction", "Entity": { "Value": "Launcher", "Relation": "Group" } }"""));
        var skills = Enumerable.Range(0, 4).Select(_ => stage.Spawn(Strike, hero)).ToArray();
        var throwing = stage.Spawn(Parry, hero);
        // The entity goes during the next ticks, but its handle is kept and used below as one that
        // no longer matches.
        stage.Stage.Node(enemy)->SetDispose();
        stage.Stage.Tick(2);
        ActionNotes.Read();

        stage.Ask(skills[0], enemy);
        stage.Ask(skills[1], default);
        stage.Ask(skills[2], hero, enemy);
        stage.Ask(throwing, hero);
        stage.Ask(skills[3], hero);
        stage.Stage.Tick();
        Assert.Equal($"{stage.Frame}:1", ActionNotes.Read());
        var errors = string.Join('\n', stage.Stage.Errors);
        Assert.Equal(4, stage.Stage.Errors.Count);
        Assert.Contains($"{(EntityAbbr)enemy} doesn't match Node", errors);
        Assert.Contains("The request names no master.", errors);
        Assert.Contains($"{(EntityAbbr)enemy} doesn't match Entity", errors);
        Assert.Contains($"Routine {Parry} of {(EntityAbbr)throwing}, track 0: KillAction has failed.", errors);
        stage.Stage.Errors.Clear();
    }

    [Theory]
    [InlineData(0)]
    [InlineData(4)]
    public void Of_several_skills_at_once_the_most_important_gets_the_master(int workers)
    {
        // 128 places are enough for all 80 skills, so a skill loses by its priority and not to a
        // full pool.
        using var stage = new SkillStage(capacity: 128, workers);
        var heroes = Enumerable.Range(0, 20).Select(_ => stage.Spawn(Hero)).ToArray();
        var skills = new List<Entity>();
        // Kinds with other components lie in other chunks, which other workers visit.
        foreach (var more in new[] { "", "ActorRotateWrapper", "EntityResourceWrapper", "TargetTriggerWrapper" })
        {
            // Gives 1 to 4, as each round adds one skill per hero: 0 / 20 + 1, then 20 / 20 + 1
            // and so on.
            var priority = skills.Count / heroes.Length + 1;
            stage.WriteSkill(Strike + priority, Track("""{ "$type": "SkillWaitingActionWrapper", "options": "WaitingLocally" }"""),
                $""" "SoloPriority": {priority}, """, more == "" ? "" : $$""", { "$type": "{{more}}" }""");
            skills.AddRange(heroes.Select(hero => stage.Spawn(Strike + priority, hero)));
        }
        // Skills lie in blocks of 20 in the order of the heroes, so the remainder finds the owner:
        // skill 45 belongs to hero 5. All requests name the same frame.
        for (var i = 0; i < skills.Count; i++)
            stage.Ask(skills[i], heroes[i % heroes.Length]);
        stage.Stage.Tick(2);
        Assert.All(heroes, hero => Assert.Equal(4, stage.Stage.Get<SoloTaskComponent>(hero).Priority));
        Assert.Equal(heroes.Length, skills.Sum(stage.CountRunning));
    }

    /// <summary>
    /// Each skill launches every three ticks and waits for six, so its instances overlap and keep
    /// coming and going. The first 60 ticks get one-time allocations out of the way; the 20 that
    /// are measured still hold several launches of each skill.
    /// </summary>
    [Fact]
    public void Skills_that_come_and_go_leave_no_garbage()
    {
        using var stage = new SkillStage();
        var hero = stage.Spawn(Hero);
        var wait = """{ "$type": "SkillWaitingActionWrapper", "Value": 0.2, "options": "WaitingLocally" }""";
        stage.WriteSkill(Strike, Track(wait), "", Listener("Self", "ON_TIMER", 0.1f));
        for (var i = 0; i < 10; i++)
            stage.Spawn(Strike, hero);
        stage.Stage.Tick(60);
        Garbage.AssertNone(() => stage.Stage.Tick(20));
    }

    /// <summary>
    /// A request counts only in the frame that it names, so it is renewed before each tick. The
    /// requests cover the given number of frames, starting at stage.Frame + 1.
    /// </summary>
    private static void AskOften(SkillStage stage, Entity skill, Entity master, int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            stage.Ask(skill, master);
            stage.Stage.Tick();
        }
    }
}
