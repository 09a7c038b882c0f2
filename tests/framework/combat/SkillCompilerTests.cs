/*
 * Tests how skills written as JSON are compiled into the world's shared templates, and some
 * actions that work on the skill itself. Most tests write a kind, spawn it under a hero, ask it to
 * run and tick the stage, then read the launcher's component or the notes that Note actions leave
 * behind. Compiled skills are held by one SkillTemplateManager, and entities refer to them by
 * index. That is why sharing, failure and growth of its storage are checked here.
 */
using Framework.Combat;
using Framework.Tests.Actions;
using Framework.World;
using static Framework.Tests.Combat.SkillStage;

namespace Framework.Tests.Combat;

public sealed unsafe class SkillCompilerTests : IDisposable
{
    /// <summary>
    /// The outermost brace is left open: whoever uses it may add more, such as an Id, and has to
    /// close it.
    /// </summary>
    private const string Condition = """{ "Action": { "_Actions": [ { "$type": "ReturnActionWrapper" } ] }""";

    /// <summary>A stage whose templates have room for 16 slots at first.</summary>
    private readonly SkillStage _stage = new(capacity: 1);

    private SkillTemplateManager Skills => _stage.Stage.World.GetSingleton<SkillTemplateManager>();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void What_several_kinds_share_is_compiled_once()
    {
        var hero = _stage.Spawn(Hero);
        // Must be known before the two kinds that refer to it by its id are spawned.
        _stage.Kinds.Read($$"""
            { "$type": "RoutineAsset", "$id": 3000, "data": { "Priority": 7, "Action": { "_Actions": [ {{Track(Note(1))}} ] } } }
            """);
        var condition = $$""", { "$type": "LauncherConditionWrapper", "data": {{Condition}}, "Id": 9 } }""";
        _stage.Write(2000, """{ "$type": "LauncherRefWrapper", "Asset": "3000" }""" + condition);
        _stage.Write(2001, """{ "$type": "LauncherRefWrapper", "Asset": "3000" }""" + condition);
        var skills = new[]
        {
            _stage.Spawn(2000, hero),
            _stage.Spawn(2001, hero),
            _stage.Give(hero, 2002, Track(Note(1)), "", $$""", { "$type": "LauncherConditionWrapper", "data": {{Condition}} } }"""),
            _stage.Give(hero, 2003, Track(Note(1)), "", $$""", { "$type": "LauncherConditionWrapper", "data": {{Condition}} } }"""),
        };
        // The first two refer to one asset and share its routine. The last two have the same text
        // but are compiled separately: an equal text is not enough.
        Assert.Equal([0, 0, 1, 2], skills.Select(skill => _stage.Stage.Get<RoutineLauncher>(skill).RoutineIndex));
        // The conditions follow the same pattern: those with Id 9 are one, and the two without an
        // Id stay apart.
        Assert.Equal(3, skills.Select(skill => _stage.Stage.Get<LauncherCondition>(skill).Index).Distinct().Count());
        Assert.Equal(7, _stage.Stage.Get<RoutineLauncher>(skills[0]).Priority);
        Assert.Equal(3000, Skills[0].Id);
    }

    [Fact]
    public void A_skill_that_can_not_be_compiled_leaves_nothing_behind()
    {
        // The first track is good and the second is not, so compiling fails when something may
        // already have been added that has to be taken back.
        _stage.WriteSkill(2000, $$"""{{Track(Note(1))}}, {{Track("""{ "$type": "ActionSubSequence" }""")}}""");
        // Each new try must fail with the same message. The errors are cleared in between so that
        // the first one is from this try.
        for (var i = 0; i < 3; i++)
        {
            _stage.Stage.World.EntitySystem.Spawner.Spawn(2000).Finish();
            _stage.Stage.Tick();
            Assert.Contains("ActionSubSequence can't run in a routine of a world", _stage.Stage.Errors[0]);
            _stage.Stage.Errors.Clear();
        }
        Assert.Equal(0, Skills.NativeArray.Length);
        Assert.Equal(0, Skills.Actions.Count);
    }

    [Fact]
    public void Skills_stay_what_they_are_when_others_need_more_room()
    {
        var hero = _stage.Spawn(Hero);
        var first = _stage.Give(hero, 2000, Track(Note(1)));
        // With ids from 2 to 41 it has far more actions than the 16 slots there are at first, so
        // the storage grows after the first skill was compiled.
        var long1 = _stage.Give(hero, 2001, Track(string.Join(',', Enumerable.Range(2, 40).Select(id => Note(id)))));
        foreach (var (skill, notes) in new[] { (first, 1), (long1, 40) })
        {
            _stage.Ask(skill, hero);
            _stage.Stage.Tick(2);
            Assert.Equal(notes, ActionNotes.All.Count);
            // Reading also empties the notes; otherwise the second round would count 41.
            ActionNotes.Read();
        }
    }

    [Fact]
    public void A_track_that_has_only_conditions_ends()
    {
        var hero = _stage.Spawn(Hero);
        // The disabled action is left out, so the condition is all that remains and nothing after
        // it could end the track.
        var track = Track($$"""{{Note(1)}}, { "$type": "Note", "m_Enabled": false }""", """, "ConditionNodes": 1""");
        var skill = _stage.Give(hero, 2000, track);
        _stage.Ask(skill, hero);
        _stage.Stage.Tick(2);
        Assert.Equal($"{_stage.Frame - 1}:1", ActionNotes.Read());
        Assert.Equal(0, _stage.CountRunning(skill));
    }

    /// <summary>
    /// Seconds become frames at 30 a second. The skill first sets 2 seconds, which is 60 frames;
    /// Set replaces them and Plus adds to them, so 0.5 gives 75 and -0.5 gives 45. A time shorter
    /// than a frame gives 0.
    /// </summary>
    [Theory]
    [InlineData("Set", 1.5f, 45)]
    [InlineData("Set", 0.01f, 0)]
    [InlineData("Plus", 0.5f, 75)]
    [InlineData("Plus", -0.5f, 45)]
    public void A_skill_sets_its_own_cool_down(string operation, float seconds, int frames)
    {
        var hero = _stage.Spawn(Hero);
        var skill = _stage.Give(hero, 2000, Track($$"""
            { "$type": "SkillCooldownAction", "Value": 2 },
            { "$type": "SkillCooldownAction", "Operation": "{{operation}}", "Value": {{seconds}} }
            """));
        _stage.Ask(skill, hero);
        _stage.Stage.Tick();
        Assert.Equal(frames, _stage.Stage.Get<RoutineLauncher>(skill).CoolingDown);
    }

    /// <summary>
    /// The cool down is 1 second, so 30 frames are compared with a value that is already in frames.
    /// The note comes after the comparison and is written only if that passes.
    /// </summary>
    [Theory]
    [InlineData("Equal", 30, true)]
    [InlineData("Equal", 29, false)]
    [InlineData("Greater, Equal", 0, true)]
    [InlineData("Less", 30, false)]
    public void A_skill_compares_its_cool_down(string compare, int frames, bool passes)
    {
        var hero = _stage.Spawn(Hero);
        var skill = _stage.Give(hero, 2000, Track($$"""
            { "$type": "SkillCooldownAction", "Value": 1 },
            { "$type": "SkillLauncherCoolDownCompareAction", "Compare": "{{compare}}", "Value": {{frames}} }, {{Note(1)}}
            """));
        _stage.Ask(skill, hero);
        _stage.Stage.Tick();
        Assert.Equal(passes, ActionNotes.Read() != "");
    }

    [Fact]
    public void A_skill_switches_itself_off()
    {
        var hero = _stage.Spawn(Hero);
        var skill = _stage.Give(hero, 2000, Track($$"""{{Note(1)}}, { "$type": "SkillSetLauncherStatusAction", "Value": true }"""));
        // The first run still writes its note before it switches the skill off; the four later
        // requests must do nothing.
        for (var i = 0; i < 5; i++)
        {
            _stage.Ask(skill, hero);
            _stage.Stage.Tick();
        }
        Assert.Single(ActionNotes.All);
        Assert.False(_stage.Stage.Get<RoutineLauncher>(skill).Active);
    }

    [Fact]
    public void Skills_are_found_by_their_type()
    {
        var hero = _stage.Spawn(Hero);
        // ToArray matters here: Select is lazy, and without it each use of skills would write and
        // spawn them anew.
        var skills = new[] { "MainAttack", "Fury", "MainAttack" }.Select((type, i) =>
        {
            _stage.Write(2000 + i, """{ "$type": "LauncherWrapper", "data": { } }""", life: $$"""
                , "Classifies": [ { "$type": "EntityTypeSegment", "Value": "Accessory" },
                    { "$type": "AccessoryTypeSegment", "Value": "Skill" }, { "$type": "SkillTypeSegment", "Value": "{{type}}" } ]
                """);
            return _stage.Spawn(2000 + i, hero);
        }).ToArray();
        var owner = _stage.Stage.Node(hero);
        // Two skills are of this type, and the one spawned last is found.
        Assert.True(SkillTypeHelper.Find(owner, SkillType.MainAttack)->Entity == skills[2]);
        Assert.True(SkillTypeHelper.Find(owner, SkillTypeFilter.Fury | SkillTypeFilter.Cure)->Entity == skills[1]);
        Assert.True(SkillTypeHelper.Find(owner, SkillType.Cure) == null);
        // The search goes through what the given node owns: a skill has none of its own and does
        // not find its neighbours.
        Assert.True(SkillTypeHelper.Find(_stage.Stage.Node(skills[0]), SkillType.Fury) == null);
        Assert.True(SkillTypeHelper.FuryFilter.Have(_stage.Stage.Node(skills[1])->Classify));
        Assert.False(SkillTypeHelper.AttackFilter.Have(_stage.Stage.Node(skills[1])->Classify));
    }
}
