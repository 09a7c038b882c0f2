/*
 * Checks trees that a BehaviorMonoRuntimeManager starts, ticks, stops and uses again.
 * StartBehavior takes the id of a tree and returns an index, by which a test reaches, ticks or
 * stops that run. AutoTick is off, so the first two tests move the runs on with Manager.Tick,
 * while in the third the run of a unit advances as the stage ticks. NotingTask and RestartingTask
 * work with static members, which have to be cleared or set before a run is ticked.
 */
using Engine.Memory;
using Framework.Ai;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Behaviors;

/// <summary>Trees that a scene runs on the main thread, by themselves or for the units of a world.</summary>
public sealed unsafe class MonoTreeTests : IDisposable
{
    private const int Tree = 2000;
    private const int Unit = 1000;

    private readonly EntityKinds _kinds = new();
    private readonly WorldStage _stage = new(CombatRuntimeType.Normal, new()
    {
        Name = "Stage",
        components = { new BehaviorMonoRuntimeManagerWrapper { AutoTick = false } },
        groups =
        {
            new CombatInitializeGroupWrapper { systems = { new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper() } },
            new CombatSimulationGroupWrapper { systems = { new MainThreadMindsWrapper() } },
        },
    });

    public MonoTreeTests() => NotingTask.Notes.Clear();

    private BehaviorMonoRuntimeManager Manager => _stage.World.FindComponent<BehaviorMonoRuntimeManager>(false)!;

    public void Dispose()
    {
        _stage.Dispose();
        _kinds.Dispose();
    }

    [Fact]
    public void A_tree_that_is_over_is_used_again()
    {
        Write("""{ "$type": "NotingTask", "Answers": "RS" }""");
        var (first, second) = (Manager.StartBehavior(Tree), Manager.StartBehavior(Tree));
        var (one, other) = (Manager[first], Manager[second]);
        Assert.NotSame(one, other);
        Manager.Tick();
        // Both runs have answered R. This one is stopped halfway, and the next tick lets the first
        // reach its S, so one ends by hand and the other by itself.
        Manager.Stop(second);
        Manager.Tick();
        Assert.False(one.IsRunning || other.IsRunning);
        Manager.Stop(first);

        // Trees are handed out again last in, first out: the first run was given up after the
        // second and comes back before it.
        Assert.Same(one, Manager[Manager.StartBehavior(Tree)]);
        Assert.Same(other, Manager[Manager.StartBehavior(Tree)]);
        Assert.Equal("behavior 3000 is null", Assert.Throws<Exception>(() => Manager.StartBehavior(3000)).Message);
    }

    /// <summary>A step of the guide does so when it leads to another one.</summary>
    [Fact]
    public void A_task_can_stop_its_own_tree_and_start_it_anew()
    {
        Write("""{ "$type": "RestartingTask" }, { "$type": "NotingTask", "Name": "never" }""");
        RestartingTask.Manager = Manager;
        RestartingTask.Current = Manager.StartBehavior(Tree);
        var run = Manager[RestartingTask.Current];
        // The old run is still inside its tick when the new one starts, so its tree can't be the
        // one handed out. The task answers Success, yet the stopped sequence must not go on to its
        // second child.
        Manager.Tick(RestartingTask.Current);
        Assert.NotSame(run, Manager[RestartingTask.Current]);
        Assert.True(Manager[RestartingTask.Current].IsRunning);
        Assert.Empty(NotingTask.Notes);
    }

    [Fact]
    public void Units_think_on_the_main_thread_where_their_world_says_so()
    {
        Write("""
            { "$type": "EntitySpawnNode", "EntityAsset": "1001", "Parent": "My",
              "Position": { "Value": [1, 2, 3] }, "Write": { "Scope": "Track" } },
            { "$type": "NotingTask", "Answers": "RS" },
            { "$type": "GetEntityPosNode", "Entity": { "Scope": "Track" }, "Pos": { "$ref": "place" } },
            { "$type": "NotingTask", "Answers": "R" }
            """);
        _kinds.Add(1001, new EntityStaticWrapper(), new ActorEntityWrapper());
        // At 30 ticks a second the delay is 6 ticks and the rate 3.
        _kinds.Add(Unit, new EntityStaticWrapper(),
            new EntityBehaviorWrapper { Assets = [new($"{Tree}")], UpdateRate = 0.1f, Delay = 0.2f });
        var request = _stage.World.EntitySystem.Spawner.Spawn(Unit);
        request.Finish();
        _stage.Tick();
        var unit = _stage.World.EntitySystem.Nodes.IdEntities[request.InstanceId];
        var run = Manager[_stage.Entities.GetBuffer<EntityBehavior>(unit)[0].Instance];
        // Ages 1 to 5 lie before the end of the delay. The four ticks after them hold two
        // thoughts: at age 6 the entity is spawned and the first noting task answers R; at age 9
        // it answers S, the position is read and the second one answers R.
        _stage.Tick(5);
        Assert.Empty(NotingTask.Notes);
        _stage.Tick(4);
        Assert.Equal("(RS)(R", string.Concat(NotingTask.Notes));
        Assert.Equal(new float3(1, 2, 3), run.Tree.GetVariable("Place")!.GetValue());

        // The last task would run on for good, so only the disposal of the unit can end this run.
        _stage.Node(unit)->SetDispose();
        _stage.Tick(2);
        Assert.False(run.IsRunning);
    }

    /// <summary>
    /// The tasks are a comma-separated list and become the children of one sequence. No repeater
    /// stands above it, so the tree is over when they are.
    /// </summary>
    private void Write(string tasks) => _kinds.Read($$"""
        { "$type": "BehaviorTreeAsset", "$id": {{Tree}}, "Variables": [ { "$type": "SharedVector3", "$key": "place", "Name": "Place" } ],
          "Root": { "$type": "SequenceTask", "Children": [ {{tasks}} ] } }
        """);

    private sealed class MainThreadMindsWrapper : BehaviorSystemWrapper
    {
        /// <summary>
        /// With false here the mind of a unit is a run of the manager, found by the Instance in the
        /// unit's EntityBehavior buffer.
        /// </summary>
        public override bool Unmanaged => false;
    }
}

/// <summary>Ends the run that it belongs to, and begins another one of the same tree.</summary>
public class RestartingTask : MonoBehaviorNode
{
    public static BehaviorMonoRuntimeManager Manager { get; set; } = null!;
    public static VersionedIndex Current { get; set; }

    public override TaskReturn OnUpdate()
    {
        // Stop needs the old index, so it comes before the line that overwrites Current.
        Manager.Stop(Current);
        // The number has to be the id under which the test writes its tree.
        Current = Manager.StartBehavior(2000);
        return TaskReturn.Success;
    }
}
