/*
 * Checks how the behavior system of a world lets units think: how often, in which order, with how
 * many trees, and through errors, pauses and disposal. A test writes a tree and a unit kind with
 * Write, asks for units with Request or Spawn, ticks the stage and compares what the leaves left
 * in ActionNotes. The notes are static and Read empties them, so a read before a tick throws away
 * what came earlier. The expected numbers rest on 30 ticks to a second.
 */
using Engine.Entities;
using Engine.Jobs;
using Framework.Ai;
using Framework.Tests.Actions;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Behaviors;

/// <summary>Units with authored minds.</summary>
public sealed unsafe class BehaviorSystemTests : IDisposable
{
    private const int Unit = 1000;
    private const int Tree = 2000;

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(
        new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 1024 }, new BehaviorSystemWrapper());

    public BehaviorSystemTests() => ActionNotes.Read();

    public void Dispose()
    {
        // The stage goes first, because its units were made from the kinds that are taken away
        // next.
        _stage.Dispose();
        _kinds.Dispose();
    }

    /// <summary>A loop at the root runs twice at first.</summary>
    [Theory]
    [InlineData(""" "Delay": 0.5 """, "15 15 18 21 24")]
    [InlineData(""" "UpdateRate": 0.2 """, "6 6 12 18 24")]
    [InlineData(""" "UpdateRate": 0, "Delay": 0.8 """, "24 24 25")]
    public void A_unit_thinks_at_its_own_rate_when_its_delay_is_over(string rate, string ages)
    {
        // At 30 ticks a second a delay of 0.5 puts the first thought at age 15, and the rate used
        // when none is written adds one every 3 ticks. A rate of 0.2 without a delay starts at age
        // 6. A rate of 0 means every tick, so a delay of 0.8 gives 24 and then 25.
        Write(Leaf(1), rate);
        var born = _stage.Get<EntityLived>(Spawn()).Birth;
        _stage.Tick(25);
        var expected = ages.Split(' ').Select(age => $"{born + int.Parse(age)}:1");
        Assert.Equal(string.Join(' ', expected), ActionNotes.Read());
    }

    [Fact]
    public void A_unit_without_the_ability_to_think_keeps_nobody_else_from_it()
    {
        Write(Leaf(1));
        var entities = new[] { Spawn(), Spawn(), Spawn() };
        // The third unit was born in the tick before, so its first thought, with two runs, falls
        // into this one. From here on a unit leaves one note a tick.
        _stage.Tick();
        _stage.Set(entities[1], _stage.Get<EntityAbilitySwitch>(entities[1]) with { Value = 0 });
        ActionNotes.Read();
        _stage.Tick();
        Assert.Equal(2, ActionNotes.Read().Split(' ').Length);
        _stage.World.SetSystemsEnabled(SystemTagMask.AiSystem, false);
        _stage.Tick();
        Assert.Equal("", ActionNotes.Read());
    }

    /// <summary>A mind may change what the next one sees. A chunk holds some ninety of these units.</summary>
    [Fact]
    public void Units_in_different_chunks_think_one_after_the_other_even_with_several_workers()
    {
        JobSystem.WorkerCount = 4;
        Write("""{ "$type": "SignTask" }""");
        var units = Enumerable.Range(0, 400).Select(_ => Request()).ToArray();
        // Two ticks bring forth the units and pass their first thought, in which the root runs
        // twice. After that each unit signs once a tick, and the signatures have to follow the
        // order of the requests.
        _stage.Tick(2);
        var order = string.Join(' ', units.Select(unit => Find(unit).Index));
        for (var i = 0; i < 3; i++)
        {
            ActionNotes.Read();
            _stage.Tick();
            Assert.Equal(order, ActionNotes.Read());
        }
    }

    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    public void There_are_trees_for_512_and_who_is_disposed_gives_its_own_back(int workers)
    {
        JobSystem.WorkerCount = workers;
        Write(Leaf(1));
        var entities = Enumerable.Range(0, 512).Select(_ => Request()).ToArray();
        _stage.Tick();
        // The 512 units before it hold all the places, so this one is born without a tree and the
        // stage reports it.
        Request();
        _stage.Tick();
        Assert.Matches("can't get its tree 2000: All 512 places for a NativeBehaviorTree are taken", _stage.ReadError());

        _stage.Node(Find(entities[7]))->SetDispose();
        _stage.Tick(3);
        Request();
        _stage.Tick(2);
        ActionNotes.Read();
        _stage.Tick();
        // 511 of the first units go on and one tree stands in the place that was given back, which
        // makes 512 notes in a tick.
        Assert.Equal(512, ActionNotes.Read().Split(' ').Length);
    }

    [Fact]
    public void A_unit_whose_tree_is_missing_or_whose_action_throws_is_named_once_and_goes_on()
    {
        // The text for the trees closes one quoted id and opens another, so the unit lists 3000
        // and then 2000. Task 1 leaves its note before it throws. The throw counts as a failure,
        // so the selector goes on to task 2.
        Write($$"""
            { "$type": "SelectorTask", "Children": [ { "$type": "AnswerTask", "Id": 1, "Throws": true }, {{Leaf(2)}} ] }
            """, trees: "3000\", \"2000");
        Spawn();
        Assert.Contains("can't get its tree 3000: Behavior Is Null 3000", _stage.ReadError());
        _stage.Tick(3);
        Assert.Contains("AnswerAction in the tree of EntityAbbr", _stage.ReadError());
        // The tick inside Spawn brings no thought yet. The three ticks after it give two runs, one
        // and one, which makes the pair 1, 2 four times.
        Assert.Equal([1, 2, 1, 2, 1, 2, 1, 2], ActionNotes.Read().Split(' ').Select(note => int.Parse(note.Split(':')[1])));
    }

    [Fact]
    public void One_can_read_why_a_unit_does_what_it_does()
    {
        Write("""
            { "$type": "SelectorTask", "Children": [
              { "$type": "SequenceTask",
                "Children": [ { "$type": "IsAiStateNode", "Mask": "Fighting" }, { "$type": "ClearEntityTargetNode" } ] },
              { "$type": "InverterTask", "Children": [ { "$type": "WaitActionNode", "Time": 0.1 } ] } ] }
            """);
        var unit = Spawn();
        Assert.Equal("Repeater: Running", BehaviorReport.Describe(_stage.World, unit).Split('\n')[0]);
        _stage.Tick(2);
        // The report shows the converted nodes, so the inverter appears as Return. The sequence
        // was refused a tick earlier and carries no result any more; only the path down to the
        // wait has one.
        Assert.Equal("""
            Repeater: Running
              Selector: Running
                Sequence
                  IsAiStateAction
                  ClearEntityTargetAction
                Return: Running
                  WaitAction: Running

            """, BehaviorReport.Describe(_stage.World, unit));
        // Waiting takes more than its three ticks, and ends in a refusal here.
        _stage.Tick(3);
        // The repeater has started over by now, so the condition was asked anew and its answer
        // shows.
        Assert.Contains("IsAiStateAction: Failed", BehaviorReport.Describe(_stage.World, unit));
        Assert.Equal("", BehaviorReport.Describe(_stage.World, _stage.World.Singleton));
    }

    [Fact]
    public void Units_wait_in_the_time_of_their_world()
    {
        Write($$"""{ "$type": "SequenceTask", "Children": [ { "$type": "WaitActionNode", "Time": 0.2 }, {{Leaf(1)}} ] }""");
        Spawn();
        _stage.World.Pause(this);
        _stage.Tick(20);
        _stage.World.Resume(this);
        // The first of these ticks begins the wait, and a wait of 0.2 needs more than the six that
        // follow. Had the twenty paused ticks counted, there would be notes already.
        _stage.Tick(7);
        Assert.Equal("", ActionNotes.Read());
        _stage.World.PlaySpeed = 3;
        // At triple speed four ticks cover twelve ticks of world time. That is enough for the end
        // of this wait and for one more of some seven ticks, but not for a third: two notes.
        _stage.Tick(4);
        Assert.Equal(2, ActionNotes.Read().Split(' ').Length);
    }

    [Fact]
    public void Thinking_makes_no_garbage()
    {
        Write("""
            { "$type": "SelectorTask", "Children": [
              { "$type": "InverterTask", "Children": [ { "$type": "SkillSelectSubEntityActionNode" } ] },
              { "$type": "HasTargetNode" }, { "$type": "SelectTargetFromSensorAndHostilityNode" }, { "$type": "SelectAvailableSkillNode" },
              { "$type": "ActorStatusConditionNode", "Wrapper": { "StatusMask": "Dead" } }, { "$type": "WaitActionNode", "Time": 0.1 } ] }
            """);
        for (var i = 0; i < 100; i++)
            Request();
        // A hundred ticks put the spawning and the first thoughts behind the units before garbage
        // is measured.
        _stage.Tick(100);
        _stage.Wind(1 / 20.0);
        Garbage.AssertNone(_stage.World.Update);
    }

    private static string Leaf(int id) => $$"""{ "$type": "AnswerTask", "Id": {{id}}, "Answer": "Succeed" }""";

    /// <summary>Authors a tree that does something again and again, and a kind that has it for its mind.</summary>
    private void Write(string task, string rate = """ "UpdateRate": 0 """, string trees = "2000")
    {
        // Double braces take in a value, while single ones belong to the JSON. The task hangs
        // below an endless repeater, so the mind doesn't come to an end by itself.
        _kinds.Read($$"""
            { "$type": "BehaviorTreeAsset", "$id": {{Tree}},
              "Root": { "$type": "RepeaterTask", "RepeatForever": { "Value": true }, "Children": [ {{task}} ] } }
            """);
        _kinds.Read($$"""
            { "$type": "EntityDataAsset", "$id": {{Unit}}, "data": { "Name": "Unit", "components": [
                { "$type": "EntityStaticWrapper" }, { "$type": "ActorEntityWrapper" },
                { "$type": "EntityBehaviorWrapper", "Assets": [ "{{trees}}" ], {{rate}} } ] } }
            """);
    }

    /// <summary>
    /// Asks for a unit and returns its instance id. The entity comes with the next tick, so Find is
    /// of use only after one.
    /// </summary>
    private int Request()
    {
        var request = _stage.World.EntitySystem.Spawner.Spawn(Unit);
        request.Finish();
        return request.InstanceId;
    }

    private Entity Find(int instance) => _stage.World.EntitySystem.Nodes.IdEntities[instance];

    private Entity Spawn()
    {
        var instance = Request();
        _stage.Tick();
        return Find(instance);
    }
}
