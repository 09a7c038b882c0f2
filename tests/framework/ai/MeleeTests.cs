/*
 * Runs units with behaviour trees on a stage and checks who holds whom and who was struck. The
 * constructor registers a target filter, an evaluator, two trees and two kinds of unit as JSON, so
 * that a test has only to spawn units and tick the stage. A fighter's tree locks a target before
 * it strikes, while an enemy's tree waits until somebody has locked it. The outcome is read back
 * from EntityTarget and from the launcher input of a unit's skill.
 */
using Engine.Entities;
using Framework.Ai;
using Framework.Tests.Combat;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Ai;

/// <summary>Fighters that hold one enemy each, and enemies that strike back when they are held.</summary>
public sealed unsafe class MeleeTests : IDisposable
{
    private const int Fighter = 2001;
    private const int Enemy = 2002;
    /// <summary>
    /// Added to the id of a kind to get the id of its skill: 2001 + 3001 = 5002 for the fighter and
    /// 5003 for the enemy, clear of filter 5010 and evaluator 5110.
    /// </summary>
    private const int Claw = 3001;

    private readonly SkillStage _skills = new(
        minds: [new ActorSensorSystemWrapper(), new BehaviorSystemWrapper(), new AiLaunchSystemWrapper()]);

    public MeleeTests()
    {
        // The target is kept without an Index and the skill at Index 1 of the same scope, so that
        // writing one does not overwrite the other.
        const string chosen = """{ "Scope": "Track" }""", skill = """{ "Scope": "Track", "Index": 1 }""";
        const string strike = $$"""
            { "$type": "SelectAvailableSkillNode", "Write": {{skill}} }, { "$type": "AiLaunchInputNode", "Skill": {{skill}} }
            """;
        _skills.Kinds.Read($$"""
            { "$type": "EntityFilterCombinationAsset", "$id": 5010, "data": { "_filters": [ { "MatchType": "TypeId", "TypeId": {{Enemy}} } ] } }
            """);
        _skills.Kinds.Read("""
            { "$type": "EntityTargetEvaluatorAsset", "$id": 5110, "data": { "Evaluators": [
                { "$type": "EntityTargetLockableEvaluator", "MustRequire": true },
                { "$type": "EntityTargetDistanceEvaluator", "Options": "MinFirst, InvalidOutOfRange" } ] } }
            """);
        // The selector ends at IsLockingNode while a target is held, so a fighter searches anew
        // only when it holds nobody. The strike follows in the same sequence and so needs a hold
        // first.
        WriteMind(6010, $$"""
            { "$type": "SelectorTask", "Children": [ { "$type": "IsLockingNode" }, { "$type": "SequenceTask", "Children": [
                { "$type": "SelectTargetBySensorNode", "Filter": "5010", "Evaluator": "5110", "Write": {{chosen}} },
                { "$type": "SetAiLockNode", "Target": {{chosen}} } ] } ] },
            {{strike}}
            """);
        // No node here picks a target. The sequence gets past its first node only while the enemy
        // is held, and the test expects the holder to have become its target.
        WriteMind(6020, $$"""{ "$type": "IsLockedNode" }, {{strike}}""");
        WriteKind(Fighter, 6010);
        WriteKind(Enemy, 6020);
    }

    private WorldStage Stage => _skills.Stage;

    public void Dispose() => _skills.Dispose();

    [Fact]
    public void Each_fighter_holds_the_nearest_enemy_that_nobody_holds()
    {
        Entity[] fighters = [Spawn(Fighter, default), Spawn(Fighter, new(1, 0, 0)), Spawn(Fighter, new(2, 0, 0))];
        Entity[] enemies = [Spawn(Enemy, new(1, 0, 5)), Spawn(Enemy, new(1, 0, 2))];
        Stage.Tick(12);
        var held = Array.ConvertAll(fighters, TargetOf);
        Assert.Equal(3, held.Distinct().Count());
        // Two enemies for three fighters leave one fighter without a target. Sorted by Value,
        // default comes first and the enemies follow in the order they were spawned.
        Assert.Equal([default, (EntityAbbr)enemies[0], enemies[1]], held.Order(Comparer<EntityAbbr>.Create((a, b) => a.Value.CompareTo(b.Value))));
        // Goes full circle: from the enemy to its target, and from there to that unit's own
        // target, which must be the enemy again.
        Assert.All(enemies, enemy => Assert.Equal((EntityAbbr)enemy, TargetOf(Find(TargetOf(enemy)))));
        // Those who are near enough strike each other.
        Assert.Equal((EntityAbbr)enemies[1], LastVictim(Find(TargetOf(enemies[1]))));
        Assert.Equal(TargetOf(enemies[1]), LastVictim(enemies[1]));

        // Whoever held one that falls takes the next that comes.
        var freed = Find(TargetOf(enemies[1]));
        Stage.Node(enemies[1])->SetDispose();
        Stage.Tick(4);
        Assert.Equal(default, TargetOf(freed));
        // One unit away is well within both the skill's MaxRange of 2 and the VisionRadius of 6,
        // so the freed fighter can see it and strike it.
        var next = Spawn(Enemy, Stage.Get<Translation>(freed).Value + new float3(0, 0, 1));
        Stage.Tick(12);
        Assert.Equal((EntityAbbr)next, TargetOf(freed));
        Assert.Equal((EntityAbbr)freed, TargetOf(next));
    }

    private void WriteMind(int id, string tasks) => _skills.Kinds.Read($$"""
        { "$type": "BehaviorTreeAsset", "$id": {{id}}, "Root": { "$type": "RepeaterTask", "RepeatForever": { "Value": true },
            "Children": [ { "$type": "SequenceTask", "Children": [ {{tasks}} ] } ] } }
        """);

    private void WriteKind(int id, int mind) => _skills.Write(id, $$"""
        { "$type": "ActorEntityWrapper" }, { "$type": "PhysicsBodySphereWrapper", "Features": "Visible" },
        { "$type": "ActorSensorWrapper", "VisionRadius": 6, "UpdateRate": 0.1 }, { "$type": "AiLaunchWrapper" },
        { "$type": "EntityBehaviorWrapper", "Assets": [ "{{mind}}" ] }
        """, $$"""
        { "Asset": { "data": { "Id": {{id + Claw}}, "components": [ { "$type": "EntityStaticWrapper" },
            { "$type": "OperatableWrapper", "Operation": { "Type": "Target", "MaxRange": 2, "Ai": { "Options": "" } } },
            { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ {{SkillStage.Track(SkillStage.Note(1))}} ] } } } ] } } }
        """, life: $$""", "TypeId": {{id}}""");

    private Entity Spawn(int kind, float3 at)
    {
        var entity = _skills.Spawn(kind);
        Stage.Move(entity, at);
        return entity;
    }

    private EntityAbbr TargetOf(Entity entity) => Stage.Get<EntityTarget>(entity).Value;

    private EntityAbbr LastVictim(Entity fighter)
    {
        // Returns in the first round, so it reads the first input of the first child. A unit
        // without children gives default.
        foreach (EntityNode* skill in Stage.Node(fighter)->Children)
            return Stage.Get<LauncherInput>(skill->Entity)[0];
        return default;
    }

    private Entity Find(EntityAbbr entity) => Stage.World.Values->Nodes[entity]->Entity;
}
