/*
 * Plays a long random fight and checks that the places for running routines and the solo state of
 * heroes survive it. Six kinds of skills are written from a few actions, then every frame refills
 * the heroes and skills, does one random thing to them and ticks. After each tick a hero may name
 * as its solo routine only one that a living skill still has. At the end everybody is disposed of,
 * and as many new skills as there are places must run at once, which fails if a place was lost on
 * the way.
 */
using Engine.Entities;
using Framework.World;
using static Framework.Tests.Combat.SkillStage;

namespace Framework.Tests.Combat;

public sealed unsafe class RandomSkillTests
{
    /// <summary>
    /// Goes to the stage as its number of places and is asked for again at the end, so both have to
    /// stay the same number.
    /// </summary>
    private const int Capacity = 24;

    /// <summary>Skills that last, wait, fail and throw, and bodies that are struck, stunned, interrupted, reset and taken away.</summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(0, 2)]
    [InlineData(4, 3)]
    public void Whatever_happens_no_routine_is_lost_and_nobody_stays_busy(int workers, int seed)
    {
        using var stage = new SkillStage(Capacity, workers);
        // The seed fixes the order of the random choices, so a failing case can be played again.
        var random = new Random(seed);
        var wait = """{ "$type": "SkillWaitingActionWrapper", "Value": 0.2, "options": "WaitingGlobally" }""";
        var loop = $$"""{ "$type": "NativeLoopContainer", "m_Duration": 0.3, "Loop": 3, "_Actions": [ {{wait}} ] }""";
        var hit = """{ "$type": "HitActionWrapper", "To": "Master", "Value": 1 }""";
        var fail = """{ "$type": "ReturnActionWrapper", "Return": "Failed" }""";
        var wrong = """{ "$type": "SkillKillAction", "Entity": { "Value": "Launcher", "Relation": "Group" } }""";
        string[] actions = [wait, loop, $"{loop}, {fail}", $"{hit}, {wait}", $"{wait}, {wrong}", fail];
        for (var i = 0; i < actions.Length; i++)
        {
            // The second track takes its action from the other end of the array, so that different
            // fates meet in one skill. Kind 2004, with i = 4, waits and then fails on its own
            // track, loops on the target's, and has SoloPriority 0 and MaxInstance 1.
            stage.WriteSkill(2000 + i, $"{Track(actions[i])}, {TargetTrack(actions[^(i + 1)])}",
                $""" "SoloPriority": {i % 4}, "MaxInstance": {i % 3}, """, Listener("Parent", "ON_STURCT, ON_TIMER, ON_RESET", 0.3f, 50));
        }

        var heroes = new List<Entity>();
        var skills = new List<Entity>();
        for (var frame = 0; frame < 1500; frame++)
        {
            // Refilling comes before the random picks: it guarantees that neither list is empty
            // when an index is drawn from it.
            if (heroes.Count < 6)
                heroes.Add(stage.Spawn(Hero));
            if (skills.Count < 40)
                skills.Add(stage.Spawn(2000 + random.Next(actions.Length), heroes[random.Next(heroes.Count)]));
            var hero = heroes[random.Next(heroes.Count)];
            // Five of the twenty numbers disturb somebody, and the other fifteen ask a skill to
            // run, so skills are mostly busy when a disturbance comes.
            switch (random.Next(20))
            {
                case 0:
                    stage.Stage.Node(hero)->SetDispose();
                    break;
                case 1:
                    stage.Stage.Node(skills[random.Next(skills.Count)])->SetDispose();
                    break;
                case 2:
                    stage.Stage.Node(skills[random.Next(skills.Count)])->SetReset();
                    break;
                case 3:
                    stage.Status(hero).Set(ActorStatusType.InterruptSkill, random.Next(2) == 0);
                    break;
                case 4:
                    stage.Status(hero).Set(ActorStatusType.CannotAttack, random.Next(2) == 0);
                    break;
                default:
                    stage.Ask(skills[random.Next(skills.Count)], hero, heroes[random.Next(heroes.Count)]);
                    break;
            }
            stage.Stage.Tick();
            // Those who are gone leave the lists before their components are read below.
            heroes.RemoveAll(one => !Lives(stage, one));
            skills.RemoveAll(one => !Lives(stage, one));
            // The 0 stands for a hero with no solo routine. A skill that was just removed adds
            // nothing here, so a hero still naming its routine is caught.
            var running = skills.SelectMany(one => stage.Stage.Entities.GetBuffer<LaunchedRoutine>(one).AsSpan().ToArray())
                .Select(one => (int)one.Index.GetRaw).Append(0).ToHashSet();
            Assert.All(heroes, one => Assert.Contains(stage.Stage.Get<SoloTaskComponent>(one).SoloInstance, running));
        }
        // Proves that the failing action was really reached; the next line then allows no errors
        // but this one and a lack of places.
        Assert.Contains(stage.Stage.Errors, error => error.Contains("KillAction has failed"));
        Assert.All(stage.Stage.Errors, error => Assert.Matches("places for .* are taken|KillAction has failed", error));
        stage.Stage.Errors.Clear();

        // All places are free again.
        foreach (var one in heroes.Concat(skills))
            stage.Stage.Node(one)->SetDispose();
        stage.Stage.Tick(2);
        var last = stage.Spawn(Hero);
        stage.WriteSkill(2100, string.Join(',', Enumerable.Repeat(Track(Last(1)), 4)));
        var all = Enumerable.Range(0, Capacity).Select(_ => stage.Spawn(2100, last)).ToArray();
        foreach (var one in all)
            stage.Ask(one, last);
        stage.Stage.Tick();
        Assert.Equal(Capacity, all.Sum(stage.CountRunning));
    }

    /// <summary>
    /// Asks for more than existence: whoever is marked for disposal no longer counts.
    /// </summary>
    private static bool Lives(SkillStage stage, Entity entity) =>
        stage.Stage.World.Values->Nodes.TryGet(entity, out _, EntityRequireLevel.NotDispose);
}
