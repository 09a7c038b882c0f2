/*
 * Checks that animations move the parts of a model relative to their rest pose, both through an
 * Animator's state machine and through a single ClipPlayer. Most tests build a small soldier
 * controller, put it on a model with a leg and an arm, set parameters and let frames pass with
 * Play or RunFrame. They then compare the current state and the transforms with values worked out
 * from the clips' linear keys. One test reads a controller and its clip from JSON records instead,
 * and the last one checks that many animators run without garbage.
 */
using System.Text;
using Engine.Canvas;
using Engine.Content;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Motion;

public sealed class AnimatorTests : Stage
{
    private static readonly int Moving = Animator.Id("Moving");
    private static readonly int Attack = Animator.Id("Attack");

    /// <summary>
    /// Makes a clip with a single linear track, so the expected value at any time is plain
    /// interpolation between the two keys.
    /// </summary>
    private static AnimationClip Clip(string part, AnimatedValue value, float seconds, bool loops, params AnimationKey[] keys) => new()
    {
        Seconds = seconds,
        Loops = loops,
        Tracks = [new() { Part = part, Value = value, Ease = EaseAlgorithm.Linear, Keys = keys }],
    };

    /// <summary>Stands, walks while it moves, and strikes when told, from wherever it is.</summary>
    private static AnimatorController Soldier() => new()
    {
        Name = "soldier",
        Parameters = [new() { Name = "Moving" }, new() { Name = "Attack", Type = AnimatorParameterType.Trigger }],
        States =
        [
            new() { Name = "Idle", Transitions = [new() { To = "Walk", Fade = 0, Conditions = [new() { Parameter = "Moving" }] }] },
            new()
            {
                Name = "Walk",
                Clip = Clip("leg", AnimatedValue.Position, 0.5f, true, new(0, default), new(0.5f, new(0, 1, 0))),
                Transitions =
                [
                    new() { To = "Idle", Fade = 0, Conditions = [new() { Parameter = "Moving", Test = AnimatorTest.IsNotSet }] },
                ],
            },
            new()
            {
                Name = "Strike",
                Speed = 2,
                Clip = Clip("arm", AnimatedValue.Rotation, 1, false, new(0, default), new(1, new(0, 90, 0))),
                Transitions = [new() { To = "Idle", Fade = 0.2f, AtEnd = true }],
            },
        ],
        FromAnyState = [new() { To = "Strike", Fade = 0, Conditions = [new() { Parameter = "Attack" }] }],
    };

    /// <summary>
    /// Builds model, leg and arm, each the child of the one before. The leg rests at x = 5, which
    /// shows whether a clip adds to the rest or replaces it.
    /// </summary>
    private static Animator Make(AnimatorController? controller, out Transform leg, out Transform arm)
    {
        var model = new GameObject("model");
        leg = new GameObject("leg", model).Transform;
        arm = new GameObject("arm", leg.GameObject).Transform;
        leg.LocalPosition = new(5, 0, 0);
        var animator = model.AddComponent<Animator>();
        animator.Controller = controller;
        return animator;
    }

    [Fact]
    public void States_follow_the_parameters_and_move_the_parts_away_from_their_rest()
    {
        var soldier = Make(Soldier(), out var leg, out var arm);
        this.Play(0.1);
        Assert.Equal("Idle", soldier.Now.Name);
        // Idle has no clip, and such a state counts as played to its end.
        Assert.Equal(1, soldier.Now.NormalisedTime);

        soldier.SetBool(Moving, true);
        // The transition is taken within this frame, and Walk starts at time 0 without using up
        // the 0.1 seconds.
        RunFrame(0.1);
        this.Play(0.75);
        Assert.Equal("Walk", soldier.Now.Name);
        // 0.75 seconds of a 0.5 second loop make 1.5 rounds. The leg is half-way through the
        // second round, at y = 0.5, and keeps the 5 of its rest.
        Assert.Equal(1.5f, soldier.Now.NormalisedTime, 1e-4f);
        Assert.Equal(0.5f, leg.LocalPosition.Y, 1e-4f);
        Assert.Equal(5, leg.LocalPosition.X);

        soldier.SetTrigger(Attack);
        RunFrame(0.1);
        // Strike has just begun at 0; its clip lasts 1 second and runs at speed 2.
        Assert.Equal(new AnimatorMoment("Strike", 0, 1, 2), soldier.Now);
        // Strike has no track for the leg and fades in over no time, so the leg is back at its
        // rest at once.
        Assert.Equal(new float3(5, 0, 0), leg.LocalPosition);
        this.Play(0.25);
        // 0.25 seconds at speed 2 are half of the clip, and half of 90 degrees is 45.
        Assert.Equal(45, Mathematics.ToEuler(arm.LocalRotation).Y, 1e-3f);
        // Cleared before Strike ends, or Idle would lead straight on to Walk.
        soldier.SetBool(Moving, false);
        this.Play(0.25);
        // Strike is over after 0.5 seconds. The state reported is already Idle, although the arm
        // still fades out of the strike.
        Assert.Equal("Idle", soldier.Now.Name);
        this.Play(0.1);
        // Half of the 0.2 second fade has passed, so about half of the 90 degrees is left. The
        // range allows for the frame in which the fade began.
        Assert.InRange(Mathematics.ToEuler(arm.LocalRotation).Y, 40, 50);
        this.Play(0.2);
        Assert.Equal(Quaternion.Identity, arm.LocalRotation);
    }

    [Fact]
    public void States_without_a_clip_find_one_of_their_name()
    {
        var soldier = Soldier();
        var run = Clip("leg", AnimatedValue.Position, 0.5f, true, new(0, default), new(0.5f, new(0, 1, 0)));
        // The state is called Idle, so the clip is found without regard to case.
        run.Name = "idle";
        soldier.Clips = new([run]);
        Make(soldier, out var leg, out _);
        this.Play(0.25);
        Assert.Equal(0.5f, leg.LocalPosition.Y, 1e-4f);
    }

    [Fact]
    public void What_else_moves_a_part_moves_its_rest()
    {
        var soldier = Make(Soldier(), out var leg, out _);
        soldier.SetBool(Moving, true);
        RunFrame(0.1);
        this.Play(0.25);
        // After 0.25 seconds the animator had the leg at y = 0.5. A position written from outside
        // is taken as the new rest as it stands, without subtracting that offset.
        leg.LocalPosition = new(7, 0, 0);
        this.Play(0.125);
        // The walk has run for 0.375 of 0.5 seconds, so it adds 0.75 to the new rest.
        Assert.Equal(new float3(7, 0.75f, 0), leg.LocalPosition);
        soldier.SetBool(Moving, false);
        this.Play(0.1);
        leg.LocalPosition = new(9, 0, 0);
        this.Play(0.1);
        // Idle moves no part, so the animator must leave this position alone and not bring back
        // the rest of 7.
        Assert.Equal(new float3(9, 0, 0), leg.LocalPosition);
    }

    [Fact]
    public void A_pooled_model_starts_anew_and_a_trigger_set_while_it_is_off_counts()
    {
        var soldier = Make(Soldier(), out _, out var arm);
        soldier.SetTrigger(Attack);
        this.Play(0.25);
        soldier.GameObject.SetActive(false);
        // Switching the object off resets the state and the arm at once, without another frame.
        Assert.Equal("Idle", soldier.Now.Name);
        Assert.Equal(Quaternion.Identity, arm.LocalRotation);
        this.Play(0.1);
        // Set after the reset and before the object is on again, so it has to survive the
        // activation to start Strike.
        soldier.SetTrigger(Attack);
        soldier.GameObject.SetActive(true);
        this.Play(0.01);
        Assert.Equal("Strike", soldier.Now.Name);
    }

    [Fact]
    public void A_controller_that_arrives_late_takes_over_the_parameters()
    {
        var soldier = Make(null, out _, out _);
        // Without a controller there is no such parameter; setting it must not throw, and the
        // state's name is empty.
        soldier.SetBool(Moving, true);
        this.Play(0.1);
        Assert.Equal("", soldier.Now.Name);
        Assert.False(soldier.HasParameter(Moving));
        soldier.Controller = Soldier();
        soldier.SetBool(Moving, true);
        // This is a separate controller with the same parameter names. Moving keeps its value
        // across the exchange, so a single frame is enough to reach Walk.
        soldier.Controller = Soldier();
        RunFrame();
        Assert.Equal("Walk", soldier.Now.Name);
        Assert.True(soldier.GetBool(Moving));
    }

    [Fact]
    public void Names_that_lead_nowhere_are_reported_and_harm_nothing_else()
    {
        var controller = Soldier();
        // The misspelt names are intended: one transition leads to an unknown state, the other
        // asks for an unknown parameter. Neither may be taken.
        controller.States[0].Transitions[0].To = "Wlak";
        controller.FromAnyState[0].Conditions[0].Parameter = "Atack";
        var soldier = Make(controller, out _, out _);
        soldier.SetBool(Moving, true);
        soldier.SetTrigger(Attack);
        this.Play(0.1);
        Assert.Equal("Idle", soldier.Now.Name);
        // Play runs several frames, so a count of two also shows that each mistake is reported
        // once and not in each frame.
        Assert.Equal(2, Errors.Count);
        Assert.Contains(Errors, error => error.Contains("Wlak"));
        Assert.Contains(Errors, error => error.Contains("Atack"));
    }

    [Fact]
    public void A_clip_reports_its_end_and_leaves_the_parts_there_and_a_second_one_starts_from_the_same_rest()
    {
        var window = new GameObject("window");
        var close = window.AddComponent<ClipPlayer>();
        close.PlaysWhenEnabled = false;
        // An empty part name stands for the player's own object.
        close.Clip = Clip("", AnimatedValue.Scale, 0.5f, false, new(0, float3.One), new(0.5f, new(0.5f)));
        this.Play(0.1);
        Assert.False(close.IsPlaying);
        Assert.Equal(float3.One, window.Transform.LocalScale);

        close.Play();
        this.Play(0.25);
        Assert.True(close.IsPlaying);
        // Half-way from 1 to 0.5 the factor is 0.75, applied to a rest scale of 1.
        Assert.Equal(new float3(0.75f), window.Transform.LocalScale);
        // 0.55 seconds in all pass the clip's end at 0.5; the player stops and the last scale
        // stays.
        this.Play(0.3);
        Assert.False(close.IsPlaying);
        Assert.Equal(new float3(0.5f), window.Transform.LocalScale);

        var open = window.AddComponent<ClipPlayer>();
        open.Clip = Clip("", AnimatedValue.Scale, 0.1f, false, new(0, new(0.5f)), new(0.1f, float3.One));
        open.Play();
        this.Play(0.2);
        // The second clip ends at factor 1. Had it taken the 0.5 left by the first clip as its
        // rest, the window would end at 0.5.
        Assert.Equal(float3.One, window.Transform.LocalScale);

        open.Clip = Clip("", AnimatedValue.Opacity, 1, false, new(0, default), new(1, float3.One));
        open.Play();
        this.Play(0.25);
        // Nothing here added a CanvasGroup, so playing an opacity track must have provided one.
        Assert.Equal(0.25f, window.GetComponent<CanvasGroup>()!.Alpha);
    }

    [Fact]
    public void Controllers_and_clips_are_authored_as_records()
    {
        var files = new Files
        {
            ["nod"] = """
                { "$type": "AnimationClip", "Seconds": 0.5, "Tracks": [
                  { "Part": "arm", "Value": "Rotation",
                    "Keys": [ { "Time": 0, "Value": [0, 0, 0] }, { "Time": 0.5, "Value": [30, 0, 0] } ] } ] }
                """,
            ["guard"] = """
                { "$type": "AnimatorController",
                  "Parameters": [ { "Name": "Enter", "Type": "Trigger" } ],
                  "States": [ { "Name": "Idle" }, { "Name": "Nod", "Clip": "nod" } ],
                  "FromAnyState": [ { "To": "Nod", "Conditions": [ { "Parameter": "Enter" } ] } ] }
                """,
        };
        var guard = Make((AnimatorController)files.Read("guard"), out _, out var arm);
        guard.SetTrigger(Animator.Id("Enter"));
        // Nod takes 0.5 seconds and has no transition out, so after a whole second the arm still
        // holds the last key.
        this.Play(1);
        Assert.Equal(30, Mathematics.ToEuler(arm.LocalRotation).X, 1e-3f);
    }

    /// <summary>
    /// Serves records by name from memory. Each lookup parses the text again and returns a new
    /// object, a reference is its own GUID, and an unknown name throws from the dictionary.
    /// </summary>
    private sealed class Files : Dictionary<string, string>, IAssetResolver
    {
        public EngineObject Read(string name) =>
            new RecordReader(this).ReadAsset(AuthoredValue.Parse(Encoding.UTF8.GetBytes(this[name]), name));

        public string FindGuid(AuthoredValue reference) => reference.AsText();
        public EngineObject? Find(AuthoredValue reference, Type type) => Read(reference.AsText());
    }

    [Fact]
    public void A_crowd_makes_no_garbage()
    {
        var controller = Soldier();
        // All twenty animators share one controller, so the state of each must live in the
        // animator. Half of them walk and half stand.
        for (var i = 0; i < 20; i++)
            Make(controller, out _, out _).SetBool(Moving, i % 2 == 0);
        this.AssertNoGarbage();
    }
}
