/*
 * Checks behavior trees that run on the main thread as components of a game object. Read turns
 * JSON into a tree asset, Run gives a copy of it to a new BehaviorTree on the one object of the
 * test and begins it, and the test then calls Tick itself. NotingTask is the usual leaf: it writes
 * to a static list, which is emptied before each test, so the joined text tells the order of
 * starts, answers and ends. The last test puts native actions into such a tree and hands them
 * their surroundings as named variables.
 */
using System.Text;
using Engine.Content;
using Engine.Objects;
using Framework.Ai;
using Framework.Tests.Actions;
using Framework.Tests.World;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Behaviors;

/// <summary>Notes what happens to it, and answers one letter a tick: Running, Success, Failure, Inactive or an eXception.</summary>
public class NotingTask : MonoBehaviorNode
{
    public static readonly List<string> Notes = [];

    public string Name = "";
    /// <summary>
    /// One letter for each update, taken in turn and from the front again after the last. The text
    /// mustn't be empty, as its length is the divisor.
    /// </summary>
    public string Answers = "S";
    public SharedInt Ticks = new();

    private int _next;

    public override void OnStart() => Notes.Add($"{Name}(");

    public override TaskReturn OnUpdate()
    {
        Ticks.Value++;
        var answer = Answers[_next++ % Answers.Length];
        // Noted before the answer is given, so an X stands in the notes although the update
        // throws.
        Notes.Add($"{answer}");
        return answer switch
        {
            'R' => TaskReturn.Running,
            'S' => TaskReturn.Success,
            'F' => TaskReturn.Failure,
            'I' => TaskReturn.Inactive,
            _ => throw new InvalidOperationException($"{Name} broke"),
        };
    }

    public override void OnEnd() => Notes.Add(")");
}

public sealed class BehaviorTreeTests : IDisposable
{
    private readonly GameObject _thing = new("behavior");

    /// <summary>
    /// The reader has to find task types by the names in the JSON, so both assemblies are
    /// registered before the first asset is read.
    /// </summary>
    static BehaviorTreeTests()
    {
        ContentAssembly.Register(typeof(BehaviorTask).Assembly);
        ContentAssembly.Register(typeof(NotingTask).Assembly);
    }

    public BehaviorTreeTests() => NotingTask.Notes.Clear();

    /// <summary>
    /// The runs are components of this object and go with it.
    /// </summary>
    public void Dispose() => Lifetime.DestroyNow(_thing);

    /// <summary>Every tick is a group of notes.</summary>
    [Theory]
    [InlineData("Sequence: a=S b=RS c=S", "a(S)b(R|S)c(S)", TaskReturn.Success)]
    [InlineData("Sequence: a=I b=F c=S", "a(I)b(F)", TaskReturn.Failure)]
    [InlineData("Selector: a=F b=RS c=S", "a(F)b(R|S)", TaskReturn.Success)]
    [InlineData("Selector: a=F b=I", "a(F)b(I)", TaskReturn.Failure)]
    [InlineData("Selector: -a=S b=F", "b(F)", TaskReturn.Failure)]
    [InlineData("Sequence: -a=F", "", TaskReturn.Success)]
    [InlineData("Parallel: a=RRS b=S c=RS", "a(Rb(S)c(R|RS)|S)", TaskReturn.Success)]
    [InlineData("Parallel: a=R b=RF", "a(Rb(R|RF))", TaskReturn.Failure)]
    [InlineData("Repeater: a=F", "a(F)|a(F)|a(F)", TaskReturn.Success)]
    [InlineData("Repeater: a=RS", "a(R|S)a(R|S)a(R|S)", TaskReturn.Success)]
    [InlineData("UntilSuccess: a=FIS", "a(F)|a(I)|a(S)", TaskReturn.Success)]
    [InlineData("UntilFailure: a=SF", "a(S)|a(F)", TaskReturn.Success)]
    [InlineData("ReturnSuccess: -a=S b=F", "b(F)", TaskReturn.Success)]
    [InlineData("ReturnFailure: a=RS", "a(R|S)", TaskReturn.Failure)]
    [InlineData("Inverter: a=S", "a(S)", TaskReturn.Failure)]
    [InlineData("Inverter: a=I", "a(I)", TaskReturn.Success)]
    [InlineData("Sequence: a=RX b=S", "a(R|X)", TaskReturn.Failure)]
    public void Control_tasks_run_what_is_below_them_and_answer(string tree, string notes, TaskReturn outcome)
    {
        // A row names the control task and then its leaves as name=answers, with a minus before
        // those that are switched off. In the notes a bracket opens at a start and closes at an
        // end. Below Parallel, a(Rb(S)c(R|RS)|S) says that b ended in the first tick, c in the
        // second and a in the third.
        var (kind, leaves) = tree.Split(": ") is [var first, var rest] ? (first, rest.Split(' ')) : default;
        var children = leaves.Select(leaf => leaf.TrimStart('-').Split('=') is [var name, var answers]
            ? $$"""
                { "$type": "NotingTask", "Name": "{{name}}", "Answers": "{{answers}}",
                  "Disabled": {{(leaf[0] == '-' ? "true" : "false")}} }
                """
            : "");
        // A loop begins its child once a tick at most. With a=F each of the three runs ends in the
        // tick it began in, so the next has to wait: a(F)|a(F)|a(F). With a=RS a run ends one tick
        // later, and the next begins in that same tick: a(R|S)a(R|S)a(R|S).
        var count = kind == "Repeater" ? """, "Count": { "Value": 3 }""" : "";
        var run = Run($$"""{ "$type": "{{kind}}Task", "Children": [ {{string.Join(",", children)}} ] {{count}} }""");

        foreach (var _ in Waiting.Until("The end of the tree", () => run.Status != TaskReturn.Running))
        {
            run.Tick();
            NotingTask.Notes.Add("|");
        }
        // A bar follows each tick, the last one included, so the end is trimmed. A tree without a
        // leaf that is switched on then reads as empty text.
        Assert.Equal(notes, string.Concat(NotingTask.Notes).TrimEnd('|'));
        Assert.Equal(outcome, run.Status);
    }

    [Fact]
    public void An_interrupted_run_ends_its_tasks_from_below_and_the_next_begins_anew()
    {
        var run = Run("""
            { "$type": "RepeaterTask", "RepeatForever": { "Value": true }, "Children": [
              { "$type": "SequenceTask",
                "Children": [ { "$type": "NotingTask", "Name": "a" }, { "$type": "NotingTask", "Name": "b", "Answers": "R" } ] } ] }
            """);
        run.Tick();
        // Only b is still running, so switching the object off closes its bracket and no other.
        _thing.SetActive(false);
        Assert.Equal("a(S)b(R)", string.Concat(NotingTask.Notes));
        Assert.Equal(TaskReturn.Inactive, run.Status);
        // This tick adds nothing, as the object is off. The final text shows that, and also that
        // Begin starts at a again; its last bracket is open because b still runs.
        run.Tick();
        _thing.SetActive(true);
        run.Begin();
        run.Tick();
        Assert.Equal("a(S)b(R)a(S)b(R", string.Concat(NotingTask.Notes));
    }

    [Fact]
    public void Tasks_share_the_variables_of_their_own_run_only_and_code_finds_them_by_name()
    {
        const string Shared = """
            { "$type": "SequenceTask", "Children": [
              { "$type": "NotingTask", "Ticks": { "$ref": "n" } },
              { "$type": "NotingTask", "Ticks": { "$ref": "n" } } ] }
            """;
        var asset = Read(Shared);
        // Both tasks refer to the key n and count in one variable, which makes 2 after a tick.
        // Each run has its own copy of the asset, so the other one stays at 0.
        var (one, other) = (Run(asset), Run(asset));
        one.Tick();
        Assert.Equal(2, one.GetVariable("Ticks")!.GetValue());
        Assert.Equal(0, other.GetVariable("Ticks")!.GetValue());

        var everybodys = new SharedString { Value = "north" };
        // SetVariable keeps the very object it is given, so two runs that get the same one see
        // each other's changes.
        one.SetVariable("Way", everybodys);
        other.SetVariable("Way", everybodys);
        one.GetVariable("Way")!.SetValue("south");
        Assert.Equal("south", other.GetVariable("Way")!.GetValue());
        // Names are compared with their case.
        Assert.Null(one.GetVariable("way"));
    }

    [Fact]
    public unsafe void Native_actions_run_on_the_main_thread_too()
    {
        using var stage = new WorldStage();
        var tower = stage.Create();
        var skill = stage.Create(parent: tower);
        using var context = new SharedBehaviorContext(tower);
        var world = new SharedBehaviorEx();
        *world.Data = new() { Time = new(7), Nodes = stage.World.Values->Nodes, Accessor = stage.World.Values->Accessor };
        var run = Run("""
            { "$type": "SequenceTask", "Children": [
              { "$type": "AnswerTask", "Id": 1, "Answer": "Succeed" },
              { "$type": "SkillSelectSubEntityActionNode", "Write": { "Scope": "Track", "Index": 3 } },
              { "$type": "AnswerTask", "Id": 2, "Answer": "Running", "IsTold": true } ] }
            """);
        // Run has begun the tree already. The tasks look for these variables only when they are
        // ticked, so it isn't too late to set them.
        run.SetVariable(SharedBehaviorHelper.ContextKey, context);
        run.SetVariable(SharedBehaviorHelper.ExKey, world);
        run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = stage.World });
        ActionNotes.Read();
        run.Tick();
        run.Tick();
        run.End();
        // The time was filled in once and nobody moves it on, so each note says 7. Action 2 hears
        // Enter and is updated in both ticks; ending the run from outside adds no Exit note.
        Assert.Equal("7:1 7:2Enter 7:2 7:2", ActionNotes.Read());
        Assert.Equal(skill, context.Data->Track.Blackboard.Get<EntityAbbr>(3));

        // A variable of the wrong type under this name must make the task fail with a message, and
        // not throw out of Tick.
        run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedInt());
        run.Begin();
        run.Tick();
        Assert.Equal(TaskReturn.Failure, run.Status);
        Assert.Contains("AnswerTask needs the variable Builder of its tree, a SharedBuildBehaviorContext", stage.ReadError());
    }

    /// <summary>
    /// Each tree gets one integer variable. References in the JSON use its key n, while code finds
    /// it by its name Ticks.
    /// </summary>
    private static BehaviorTreeAsset Read(string root) =>
        (BehaviorTreeAsset)new RecordReader(null!).ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes($$"""
            { "$type": "BehaviorTreeAsset",
              "Variables": [ { "$type": "SharedInt", "$key": "n", "Name": "Ticks" } ], "Root": {{root}} }
            """), "tree.json"));

    private BehaviorTree Run(string root) => Run(Read(root));

    private BehaviorTree Run(BehaviorTreeAsset asset)
    {
        var run = _thing.AddComponent<BehaviorTree>();
        run.Source = Lifetime.Instantiate(asset);
        run.Begin();
        return run;
    }
}
