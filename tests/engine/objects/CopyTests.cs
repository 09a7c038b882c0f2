/*
 * Checks what Lifetime.Instantiate copies, what it shares and what it leaves out. Machine gathers
 * the kinds of field that matter: references into and out of the copied tree, records,
 * collections, events and unmarked classes. The main test fills one Machine, copies it and
 * compares the last copy with the source. Plan does the same for an asset without a GameObject,
 * and the last test checks which moments a copied template goes through before the call returns.
 */
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests.Objects;

public sealed class CopyTests : Stage
{
    [Authored]
    private class Step
    {
        public int Number;
        public Step? Next;
        public Actor? Target;
    }

    /// <summary>
    /// Carries no Authored mark of its own, yet is copied as a LoudStep and not cut down to Step.
    /// Its private readonly field, which only a constructor can set, has to arrive as well.
    /// </summary>
    private sealed class LoudStep : Step
    {
        private readonly float _volume;

        public LoudStep() { }

        public LoudStep(float volume) => _volume = volume;

        public float Volume => _volume;
    }

    /// <summary>Stands for something big that lives in the program and must never be copied along.</summary>
    private sealed class Service;

    [Authored]
    private sealed class Route : List<Step>
    {
        public string Title = "";
    }

    private struct Link
    {
        public string Key;
        public Component? End;
    }

    /// <summary>
    /// An engine object that is neither component nor asset: copies share the reference to it, and
    /// asking for a copy of it directly throws ArgumentException.
    /// </summary>
    private sealed class Sheet : EngineObject;

    private sealed class Machine : Behaviour
    {
        public readonly List<int> Made = [];
        public Service? Owner { get; set; }
        public event Action? Ran;

        public GameObject? Arm;
        public Sheet? Picture;
        public Transform? Elsewhere;
        public List<Actor?> Actors = [];
        public Link[] Links = [];
        public int[][] Table = [];
        public Dictionary<string, Step> Steps = new(StringComparer.OrdinalIgnoreCase);
        [NonSerialized] public int Counter;
        private Route _route = [];
        /// <summary>
        /// Service isn't marked Authored, so the copy's list has to be there but empty, although
        /// Prepare put one entry into the source's list.
        /// </summary>
        private readonly List<Service> _services = [];
        private Step? _current;
        private float3 _speed;

        public void Prepare(Step current, float3 speed)
        {
            _current = current;
            _speed = speed;
            _route = new() { current };
            _route.Title = "home";
            _services.Add(new());
        }

        /// <summary>
        /// Lets the test see private fields. The first and third items must be one and the same
        /// step, which shows that identity survives across separate fields.
        /// </summary>
        public (Step?, float3, Step, string, int) State => (_current, _speed, _route[0], _route.Title, _services.Count);

        public int RunAll()
        {
            Ran?.Invoke();
            return ++Counter;
        }
    }

    private sealed class Plan : ScriptableAsset
    {
        public Step Data = new();
        public Sheet? Picture;
    }

    /// <summary>Fields are copied one by one at first, and by compiled code once there have been many copies.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(200)]
    public void A_copied_tree_refers_to_itself_where_the_original_does_and_shares_what_lies_outside(int copies)
    {
        var outside = new GameObject("outside");
        var original = GameObject.CreateTemplate("machine");
        var arm = new GameObject("arm", original) { Layer = 5 };
        // From here on arm.Transform is the RectTransform, so this has to come before Links takes
        // its reference to arm.Transform.
        arm.AddComponent<RectTransform>().SizeDelta = new(30, 40);
        // An inactive arm keeps its Actor from noting any moments, which the later check for empty
        // notes depends on.
        arm.SetActive(false);
        var actor = arm.AddComponent<Actor>();
        actor.Enabled = false;
        var machine = original.AddComponent<Machine>();
        machine.Arm = arm;
        machine.Picture = new Sheet();
        machine.Elsewhere = outside.Transform;
        machine.Actors.AddRange([actor, null]);
        machine.Links = [new() { Key = "arm", End = arm.Transform }];
        machine.Table = [[1, 2], [3]];
        machine.Made.Add(7);
        machine.Owner = new();
        machine.Counter = 3;
        machine.Ran += () => Note("the original's listener");
        var loop = new LoudStep(0.5f) { Number = 1, Target = actor };
        // Closes a ring: step 1 leads to step 2 and back to step 1. A copier that didn't remember
        // what it had already copied would never come to an end here.
        loop.Next = new() { Number = 2, Next = loop };
        machine.Steps["First"] = loop;
        machine.Prepare(loop.Next, new(1, 2, 3));

        var copy = machine;
        // Each round copies the source again, not the previous copy, and only the last result is
        // checked. With 200 rounds that one comes from the compiled path.
        for (var i = 0; i < copies; i++)
            copy = Lifetime.Instantiate(machine, outside.Transform);

        Assert.Equal("machine", copy.Name);
        Assert.Equal(outside.Transform, copy.Transform.Parent);
        var copiedArm = copy.Transform.GetChild(0).GameObject;
        Assert.NotSame(arm, copiedArm);
        Assert.Equal(5, copiedArm.Layer);
        Assert.False(copiedArm.IsActive);
        Assert.Equal(new float2(30, 40), ((RectTransform)copiedArm.Transform).SizeDelta);
        var copiedActor = copiedArm.GetComponent<Actor>();
        Assert.False(copiedActor!.Enabled);
        Assert.Same(copiedArm, copy.Arm);
        Assert.Same(machine.Picture, copy.Picture);
        Assert.Same(outside.Transform, copy.Elsewhere);
        Assert.Equal([copiedActor, null], copy.Actors);
        Assert.Equal("arm", copy.Links[0].Key);
        Assert.Equal(copiedArm.Transform, copy.Links[0].End);
        Assert.Equal(machine.Table, copy.Table);
        Assert.NotSame(machine.Table[0], copy.Table[0]);
        Assert.Equal([7], copy.Made);
        Assert.Null(copy.Owner);
        // The source's Counter is 3, but the field is NonSerialized, so the copy counts from 0 and
        // returns 1. RunAll also raises Ran; the empty notes below prove that the listener wasn't
        // carried over.
        Assert.Equal(1, copy.RunAll());
        Assert.Equal("", Read());

        // The key was stored as "First", so finding it as "FIRST" needs a dictionary that still
        // ignores case.
        var step = Assert.IsType<LoudStep>(copy.Steps["FIRST"]);
        Assert.NotSame(loop, step);
        Assert.Equal(1, step.Number);
        Assert.Equal(0.5f, step.Volume);
        Assert.Equal(copiedActor, step.Target);
        Assert.Same(step, step.Next!.Next);
        Assert.Equal((step.Next, new float3(1, 2, 3), step.Next, "home", 0), copy.State);
    }

    [Fact]
    public void A_copied_data_asset_has_records_of_its_own_and_outlives_the_original()
    {
        var plan = new Plan { Name = "plan", Data = { Number = 4 }, Picture = new() };
        var copy = Lifetime.Instantiate(plan);
        // Changing the source after the copy tells a record of its own from a shared one: the copy
        // must still say 4.
        plan.Data.Number = 5;
        Lifetime.DestroyNow(plan);
        Assert.Equal("plan", copy.Name);
        Assert.Equal(4, copy.Data.Number);
        Assert.Equal(plan.Picture, copy.Picture);
        Assert.False(Lifetime.IsMissing(copy));
        Assert.Throws<ArgumentException>(() => Lifetime.Instantiate(plan.Picture));
    }

    [Theory]
    [InlineData(true, "copy.created copy.enabled")]
    [InlineData(false, "")]
    public void The_copy_of_an_active_template_lives_when_the_call_returns(bool active, string moments)
    {
        var template = GameObject.CreateTemplate("copy");
        template.AddComponent<Actor>();
        template.SetActive(active);
        // Making the template itself active sets off no moments. Those read after Instantiate
        // therefore belong to the copy alone, and started isn't among them because no frame has
        // run.
        Assert.Equal("", Read());
        Lifetime.Instantiate(template);
        Assert.Equal(moments, Read());
    }
}
