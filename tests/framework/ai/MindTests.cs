/*
 * Sets two hostile kinds of unit against each other and checks that they share out their targets,
 * strike, and choose again when a target falls. The constructor writes one kind per side through
 * Write, which derives the ids of filter and tree from the id of the kind, and WriteMind joins
 * tree, sensor and skill into a unit that can be spawned. A third kind gets a tree that can only
 * fail. Tests spawn units, tick the stage and read targets, action notes, reported errors or the
 * behaviour report.
 */
using Engine.Entities;
using Framework.Ai;
using Framework.Tests.Actions;
using Framework.Tests.Combat;
using Framework.World;

namespace Framework.Tests.Ai;

/// <summary>Units of two sides, each of which locks an enemy and strikes at him, as their tree says.</summary>
public sealed class MindTests : IDisposable
{
    private const int Red = 2000;
    private const int Blue = 2001;

    private readonly SkillStage _skills;

    public MindTests()
    {
        // The systems are listed in the order in which a unit uses them: it senses, its tree
        // decides, and the launch input that the tree leaves is carried out.
        _skills = new(minds: [new ActorSensorSystemWrapper(), new BehaviorSystemWrapper(), new AiLaunchSystemWrapper()]);
        _skills.Kinds.Read("""
            { "$type": "EntityTargetEvaluatorAsset", "$id": 4000, "data": { "Evaluators": [
                { "$type": "EntityTargetLockableEvaluator", "MustRequire": true },
                { "$type": "EntityTargetDistanceEvaluator", "Options": "MinFirst" } ] } }
            """);
        Write(Red, Blue);
        Write(Blue, Red);
    }

    public void Dispose() => _skills.Dispose();

    [Fact]
    public void Fighters_spread_over_their_enemies_and_strike_and_one_without_a_mind_harms_nobody()
    {
        // Each red faces a blue 2 away, within the skill's MaxRange of 3, so nobody has to move to
        // strike.
        var reds = Enumerable.Range(0, 3).Select(i => Spawn(Red, new(i, 0, 0))).ToArray();
        var blues = Enumerable.Range(0, 3).Select(i => Spawn(Blue, new(i, 0, 2))).ToArray();
        // The skill of this one reads what nobody has written.
        Spawn(Blue + 1, new(30, 0, 0));
        _skills.Stage.Tick(5);

        var targets = reds.Select(red => _skills.Stage.Get<EntityTarget>(red).Value).ToArray();
        // Both lists are sorted by Value, so equality means that three reds hold three different
        // blues, whichever red took which.
        Assert.Equal(blues.Select(blue => (EntityAbbr)blue).OrderBy(blue => blue.Value), targets.OrderBy(target => target.Value));
        Assert.All(reds, red => Assert.Contains(blues, blue => _skills.Stage.Get<EntityTarget>(blue).Value == (EntityAbbr)red));
        // Three reds and three blues strike in the current frame, which makes 6 notes. A strike by
        // the unit at 30 would make the count 7.
        Assert.Equal(6, ActionNotes.Read().Split(' ').Count(note => note.StartsWith($"{_skills.Frame}:")));
        Assert.Matches("AiLaunchInputAction in the tree of .* has failed", _skills.Stage.ReadError());
    }

    [Fact]
    public unsafe void Who_held_one_that_falls_takes_the_next_that_comes()
    {
        var red = Spawn(Red, default);
        var blue = Spawn(Blue, new(0, 0, 2));
        _skills.Stage.Tick(5);
        Assert.Equal((EntityAbbr)blue, _skills.Stage.Get<EntityTarget>(red).Value);
        _skills.Stage.Node(blue)->SetDispose();
        // The hold must be gone before the next blue is spawned; otherwise the last check could
        // not tell a new choice from the old one.
        _skills.Stage.Tick(2);
        Assert.Equal(default, _skills.Stage.Get<EntityTarget>(red).Value);
        blue = Spawn(Blue, new(0, 0, 2));
        _skills.Stage.Tick(5);
        Assert.Equal((EntityAbbr)blue, _skills.Stage.Get<EntityTarget>(red).Value);
    }

    [Fact]
    public void One_reads_whom_a_unit_has_refused()
    {
        var red = Spawn(Red, default);
        // A distance of 9 lies within the VisionRadius of 20 but beyond the strike range of 3: the
        // red can find the blue, and the refused lock must show up in the report.
        Spawn(Blue, new(0, 0, 9));
        _skills.Stage.Tick(3);
        Assert.Contains("SetAiLockAction: Failed", BehaviorReport.Describe(_skills.Stage.World, red));
    }

    private Entity Spawn(int kind, float3 place)
    {
        var unit = _skills.Spawn(kind);
        _skills.Stage.Set(unit, new Translation { Value = place });
        return unit;
    }

    /// <summary>
    /// Ids follow from the kind: Red, 2000, gets filter 2100 and tree 2200, Blue gets 2101 and
    /// 2201. Evaluator 4000 is shared and must have been read before.
    /// </summary>
    private void Write(int kind, int enemy)
    {
        _skills.Kinds.Read($$"""
            { "$type": "EntityFilterCombinationAsset", "$id": {{kind + 100}},
              "data": { "_filters": [ { "MatchType": "Id", "Asset": "{{enemy}}" } ] } }
            """);
        // The selector tries the strike first. Without a hold its sequence fails at IsLockingNode,
        // and the second sequence looks for a target and locks it, so that a later round can
        // strike.
        WriteMind(kind, $$"""
            { "$type": "SequenceTask", "Children": [
              { "$type": "IsLockingNode", "Write": { "Scope": "Track" } },
              { "$type": "SelectAvailableSkillNode", "Write": { "Scope": "Track", "Index": 1 } },
              { "$type": "InAttackRangeNode", "Skill": { "Scope": "Track", "Index": 1 } },
              { "$type": "AiLaunchInputNode", "Skill": { "Scope": "Track", "Index": 1 } } ] },
            { "$type": "SequenceTask", "Children": [
              { "$type": "SelectTargetBySensorNode", "Filter": "{{kind + 100}}", "Evaluator": "4000", "Write": { "Scope": "Track" } },
              { "$type": "SetAiLockNode", "Write": { "Scope": "Track" } } ] }
            """);
        // True just for the call that writes Blue, so kind 2002 is written once. Its tree launches
        // from Index 9, which no node fills, and that gives the error the first test looks for.
        if (enemy == Red)
            WriteMind(kind + 1, """{ "$type": "AiLaunchInputNode", "Skill": { "Scope": "Track", "Index": 9 } }""");
    }

    private void WriteMind(int kind, string tasks)
    {
        _skills.Kinds.Read($$"""
            { "$type": "BehaviorTreeAsset", "$id": {{kind + 200}}, "Root": { "$type": "RepeaterTask", "RepeatForever": { "Value": true },
              "Children": [ { "$type": "SelectorTask", "Children": [ {{tasks}} ] } ] } }
            """);
        // The note carries the id of the kind, and UpdateRate 0 on sensor and behaviour leaves no
        // set interval between rounds, so a few ticks are enough for a test.
        _skills.Write(kind, $$"""
            { "$type": "ActorEntityWrapper" }, { "$type": "PhysicsBodySphereWrapper", "Features": "Visible" },
            { "$type": "ActorSensorWrapper", "VisionRadius": 20, "UpdateRate": 0, "Options": "ExcludeSelf" },
            { "$type": "AiLaunchWrapper" },
            { "$type": "EntityBehaviorWrapper", "Assets": [ "{{kind + 200}}" ], "UpdateRate": 0 }
            """, $$"""
            { "Asset": { "data": { "Name": "Blow", "components": [ { "$type": "EntityStaticWrapper" },
              { "$type": "OperatableWrapper", "Operation": { "Type": "Target", "MaxRange": 3, "Ai": { "Options": "AutoTargeting" } } },
              { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ {{SkillStage.Track(SkillStage.Note(kind))}} ] } } } ] } } }
            """);
    }
}
