/*
 * Checks how target evaluators score three fixed targets as seen by one unit. The constructor
 * builds the scene once per test, with distances, health, targets, paths and states chosen so that
 * the kinds of evaluator tell the three apart. Score and Order both go through Evaluate, which
 * stores the given JSON as an evaluator asset, reads back its native block and runs it on each
 * target. Score turns the results into a short text in the order hero, monster, box, and Order
 * turns them into a ranking.
 */
using System.Globalization;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Ai;

/// <summary>
/// A unit of camp A looks at three others of camp B: a wounded hero 3 away who attacks it, a sound monster 6 away who attacks the hero and
/// is fighting, and a neutral box 10 above it who attacks nobody.
/// </summary>
public sealed unsafe class TargetEvaluatorKindTests : IDisposable
{
    /// <summary>
    /// These two are constants because attribute arguments must be, and the rows of the theory
    /// insert them into their JSON.
    /// </summary>
    private const string Monsters = """{ "$type": "CharacterTypeFilterSegment", "Value": "Monster" }""";
    private const string Others = """{ "$type": "EntityCampFilterSegment", "Value": "CampB" }""";

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new();
    private readonly Entity _master;
    private readonly Entity[] _targets;

    public TargetEvaluatorKindTests()
    {
        // Health is given out of a MAX_HP of 100, so 25, 100 and 50 give the same scores as
        // amounts with Max 100 and as ratios: 0.25, 1 and 0.5.
        _master = Create(default, CharacterType.Hero, EntityCamp.CampA, 100);
        // Distance scores use squares: at 3 and 6 away with Max 10 the expected values are 9/100 =
        // 0.09 and 36/100 = 0.36. With MinFirst and Max 6 the hero gets 1 - 9/36 = 0.75.
        var hero = Create(new(3, 0, 0), CharacterType.Hero, EntityCamp.CampB, 25);
        var monster = Create(new(0, 0, 6), CharacterType.Monster, EntityCamp.CampB, 100);
        var box = Create(new(0, 10, 0), CharacterType.Box, EntityCamp.Neutral, 50);
        // The expected scores are written in this order, so a change here changes the meaning of
        // every row.
        _targets = [hero, monster, box];
        // Create has given each unit an empty target. The hero and the monster get theirs here,
        // once the units they point at exist, and the box keeps the empty one.
        _stage.Set(hero, new EntityTarget(_master));
        _stage.Set(monster, new EntityTarget(hero));
        // The patrol evaluator is expected to give 0.25 for the 500 that remain here, and to
        // reject both the monster with 1001 and the box, which has no path.
        _stage.Set(hero, new VertexPathRefComponent { Remain = 500 });
        _stage.Set(monster, new VertexPathRefComponent { Remain = 1001 });
        var fighting = default(ActorStatusComponent);
        fighting.Set(ActorStatusType.Fighting, true);
        _stage.Set(monster, fighting);
        _stage.Refresh();
    }

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    /// <summary>Scores are parts of the best one; who is no target has none.</summary>
    [Theory]
    [InlineData("""Distance", "Max": 10""", "0.09 0.36 1")]
    [InlineData("""Distance", "Max": 6, "Options": "MinFirst, InvalidOutOfRange" """, "0.75 0 -")]
    [InlineData("""Distance", "Min": 4, "Max": 6, "Options": "MinFirst" """, "1 0 0")]
    [InlineData("""Distance", "Min": 6, "Max": 6""", "- 0 -")]
    [InlineData("""DistanceCondition", "Value": 6""", "1 0 0")]
    [InlineData("""DistanceCondition", "Value": 6, "CompareType": "Equal, Greater", "FailedExit": true""", "- 1 1")]
    [InlineData("DistanceNumberCondition\"", "1 0 0")]
    [InlineData("""DistanceNumberCondition", "Value": "MAX_NONE", "FailedExit": true""", "- - -")]
    [InlineData("""Resources", "Max": 100""", "0.25 1 0.5")]
    [InlineData("""Resources", "Min": 30, "Max": 70, "Options": "MinFirst" """, "1 0 0.5")]
    [InlineData("""Resources", "Min": 30, "Max": 70, "Options": "InvalidOutOfRange" """, "- - 0.5")]
    [InlineData("ResourcesRatio\"", "0.25 1 0.5")]
    [InlineData("""ResourcesRatio", "Max": 0.5, "Options": "MinFirst, InvalidOutOfRange" """, "0.5 0 0")]
    [InlineData("ResourcesRatioCondition\"", "0 1 0")]
    [InlineData("""ResourcesRatioCondition", "Options": "MinFirst" """, "1 0 1")]
    [InlineData("""ResourcesRatioCondition", "Compare": "Less", "Options": "InvalidOutOfRange" """, "1 - -")]
    [InlineData($$"""Classify", "High": [ {{Monsters}} ], "Low": [ {{Others}} ]""", "0.5 1 -")]
    [InlineData($$"""Classify", "High": [ {{Monsters}} ], "Options": "MinFirst" """, "1 0 1")]
    [InlineData("""State", "Statuses": [ "Moving", "Fighting, Angry" ]""", "1 0.5 1")]
    [InlineData("""State", "Statuses": [ "Moving" ], "Options": "InvalidOutOfRange" """, "1 - 1")]
    [InlineData("""AttackingTarget", "Array": [ { "Type": "IsNull" }, { "Type": "IsMySelf" } ]""", "0.5 - 1")]
    [InlineData($$"""AttackingTarget", "Array": [ { "Type": "IsClassify", "Filter": [ {{Others}} ] }, { "Type": "IsAny" } ]""",
        "0.5 1 0.5")]
    [InlineData("Lockable\"", "0 0 1")]
    [InlineData("""Lockable", "MustRequire": true""", "- - 1")]
    public void Every_kind_prefers_what_it_says(string evaluator, string scores) =>
        Assert.Equal(scores, Score($$"""{ "$type": "EntityTarget{{Insert(evaluator)}} }"""));

    [Fact]
    public void Ways_and_lists_of_kinds_have_names_of_their_own()
    {
        // These type names do not follow the pattern that Insert completes, so they are written
        // out in full.
        Assert.Equal("0.25 - -", Score("""{ "$type": "VertexPathPatrolEvaluatorWrapper" }"""));
        Assert.Equal("0 1 0", Score($$"""
            { "$type": "EntityClassifyEvaluatorWrapper", "Classifies": [ { "Filter": [ {{Monsters}} ] } ], "Options": "" }
            """));
    }

    [Fact]
    public void The_other_camp_is_that_of_whoever_looks()
    {
        // The looking unit now belongs to camp B itself. The filter for CampB is expected to match
        // nobody any more, although hero and monster have not changed camp.
        _stage.Node(_master)->Classify = new EntityClassify(EntityCamp.CampB);
        Assert.Equal("- - -", Score($$"""{ "$type": "EntityTargetClassifyEvaluator", "High": [ {{Others}} ] }"""));
    }

    [Fact]
    public void Lots_are_the_same_for_a_pair_in_a_frame()
    {
        const string lots = """{ "$type": "EntityTargetRandomEvaluator" }""";
        var drawn = Score(lots, frame: 7);
        // The seed is made of the frame and the two instances, so the same frame repeats its draw
        // and another frame changes it. The check for three distinct values shows that the target
        // counts as well.
        Assert.Equal(drawn, Score(lots, frame: 7));
        Assert.NotEqual(drawn, Score(lots, frame: 8));
        Assert.Equal(3, drawn.Split(' ').Distinct().Count());
    }

    [Fact]
    public void The_first_evaluator_decides_before_the_next() =>
        Assert.Equal([1, 2, 0], Order("""
            { "$type": "EntityTargetDistanceConditionEvaluator", "CompareType": "Greater", "Value": 4 },
            { "$type": "EntityTargetResourcesEvaluator" }
            """));

    /// <summary>All names but those of two kinds begin and end alike.</summary>
    private static string Insert(string evaluator) => evaluator.Insert(evaluator.IndexOf('"'), "Evaluator");

    private Entity Create(float3 position, CharacterType type, EntityCamp camp, int hp)
    {
        var entity = _stage.Create();
        // One number holds three groups of bits: the entity type from bit 0, the character type
        // from bit 4 and the camp from bit 28. That leaves four bits for camps; a shift of 32
        // would wrap round to bit 0.
        _stage.Node(entity)->Classify = (1u << (int)EntityType.Character) | (1u << (4 + (int)type)) | (1u << (28 + (int)camp));
        _stage.Set(entity, new Translation { Value = position });
        _stage.Set(entity, new EntityResources { Hp = hp });
        // Range 5 lies between the hero at 3 and the monster at 6, so the condition that compares
        // distance with a number of the unit passes the hero alone.
        _stage.Set(entity, new EntityNumber(new() { MAX_HP = 100, Range = 5 }));
        _stage.Set(entity, new ActorStatusComponent());
        _stage.Set(entity, new EntityTarget());
        _stage.Set(entity, new AiSettingsComponent(AiOptions.Lockable | AiOptions.BeLockable, 5));
        return entity;
    }

    /// <summary>
    /// A rejected target prints as a dash to keep it apart from a valid score of 0. Other scores
    /// are divided by Best and rounded to four places, with a point as separator whatever the
    /// culture of the machine.
    /// </summary>
    private string Score(string evaluators, int frame = 1) => string.Join(' ', Evaluate(evaluators, frame).Select(score => score switch
    {
        BlobEvaluators.Rejected => "-",
        0 => "0",
        BlobEvaluators.Best => "1",
        _ => (score / (double)BlobEvaluators.Best).ToString("0.####", CultureInfo.InvariantCulture),
    }));

    /// <summary>
    /// Gives indices into _targets, best first, with ties in their original order. For a distance
    /// over 4 followed by health, the hero at 3 fails and comes last, and the monster with 100
    /// beats the box with 50: 1, 2, 0.
    /// </summary>
    private int[] Order(string evaluators)
    {
        var scores = Evaluate(evaluators, 1);
        return [.. Enumerable.Range(0, scores.Length).OrderByDescending(i => scores[i])];
    }

    private long[] Evaluate(string evaluators, int frame)
    {
        // The asset is stored under id 1 on every call, so a test may score several evaluators in
        // a row, and each call reads what it has just written.
        _kinds.Read($$"""{ "$type": "EntityTargetEvaluatorAsset", "$id": 1, "data": { "Evaluators": [ {{evaluators}} ] } }""");
        var block = ConfigsManager.Instance.Read<EntityTargetEvaluatorData>(1)!.Native;
        var master = _stage.Node(_master);
        return Array.ConvertAll(_targets, entity =>
        {
            var target = _stage.Node(entity);
            // Made anew for each pair, so a draw does not depend on how many targets were scored
            // before.
            var random = DeterministicRandom.Create(frame, master->Instance, target->Instance);
            return block.Evaluate(master, target, &_stage.World.Values->Accessor, &random);
        });
    }
}
