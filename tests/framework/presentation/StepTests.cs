/*
 * Runs presentation steps on bodies of a BodyStage and reads the result off the body: its colour,
 * visibility, material, place or the model standing in for it. A test spawns a body, registers a
 * step with RpRegister to get its index, adds a PresentationEvent with that index to the body's
 * native events and ticks the stage, which carries the event out. Steps can also come from
 * authored event and status assets, which must exist before the kind that names them is spawned.
 * Helpers at the end build the kinds, the paint step and the models.
 */
using Engine.Drawing;
using Engine.Entities;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

public sealed unsafe class StepTests : IDisposable
{
    private const int Runner = 3001;

    private readonly BodyStage _stage = new();

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// Looked up anew at each use, so after a body has gone and another was spawned this is the new
    /// one.
    /// </summary>
    private ActorBody Body => _stage.Bodies[0];

    /// <summary>
    /// Reads the colour of the first instanced renderer, which is 1 while no step paints it. The
    /// cast needs a body drawn by instancing, so this can't be used after SpawnOwnModel, whose body
    /// has a CommonAppearance.
    /// </summary>
    private float Red => ((InstancingAppearance)Body.Appearance!.Appearance!).GetRenderer<InstancingEntityCommon>(0)!.Color.X;

    [Fact]
    public void The_most_important_colour_is_seen_and_in_the_end_its_own()
    {
        Spawn();
        var steps = new[] { Paint(0.2f, priority: 1, seconds: 0.3f),
            Paint(0.4f, priority: 2, seconds: 0.1f), Paint(0.6f, priority: 1, seconds: 0.2f) };
        // GetIndex registers a step when it first sees it and gives the same index when asked
        // again, hence 1 twice. Other tests rely on this order when they run step 0 or 1 by
        // number.
        var register = _stage.Bodies.RpRegister!;
        Assert.Equal([0, 1, 2, 1], new[] { 0, 1, 2, 1 }.Select(i => register.GetIndex(steps[i])));

        Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
        Assert.Equal(0.2f, Play());
        // Both start in the same tick. The paint of 0.4 wins by its priority of 2, although the
        // paint of 0.6 with priority 1 was started after it.
        Body.Native.Events.Add(PresentationEvent.Run(1, 2, 100, 0));
        Body.Native.Events.Add(PresentationEvent.Run(2, 3, 100, 0));
        Assert.Equal(0.4f, Play());
        // The second one is over; of the others the later one counts, then the one that still lasts.
        Assert.Equal(0.6f, Play(4));
        // Stop names the same index and running number as the Run that started the step, here 2
        // and 3.
        Body.Native.Events.Add(PresentationEvent.Stop(2, 3));
        Assert.Equal(0.2f, Play());
        Assert.Equal(1, Play(6));
    }

    [Fact]
    public void A_step_waits_while_its_world_is_stopped()
    {
        Spawn();
        Body.Native.Events.Add(PresentationEvent.Run(_stage.Bodies.RpRegister!.GetIndex(Paint(0.3f)), 1, 100, 0));
        Assert.Equal(0.3f, Play());
        _stage.Stage.World.Stop(this);
        // Sixty frames of 0.05 s are 3 s, far more than the 0.5 s the paint lasts, so the colour
        // would be gone if the step's time went on. Stop and Resume are given the same object,
        // this test.
        for (var i = 0; i < 60; i++)
            _stage.Stage.RunFrame(0.05);
        Assert.Equal(0.3f, Red);
        _stage.Stage.World.Resume(this);
        Assert.Equal(1, Play(20));
    }

    [Fact]
    public void Events_and_statuses_show_what_is_authored_for_them()
    {
        // The assets are joined by the keys that Add returns: the birth event leads to the hiding
        // step, the status Selected to the two paints. Both equal paints have to go when the
        // status goes.
        var hidden = BodyStage.Add(8001, new PresentationData { Actions = { new RpHide() } });
        var painted = BodyStage.Add(8002, new PresentationData { Actions = { Paint(0.5f), Paint(0.5f) } });
        var events = BodyStage.Add(8003, new EventRpData { Events = [new() { Index = EntityEventType.ON_BIRTH, Asset = new(hidden) }] });
        var statuses = BodyStage.Add(8004,
            new StatusRpData { Events = [new() { Index = ActorStatusType.Selected, Asset = new(painted) }] });
        var entity = Spawn(new() { EventRpAsset = new(events), StatusRpAsset = new(statuses) });
        Play();
        Assert.False(Body.Visible);
        Play(20);
        Assert.True(Body.Visible);

        Select(entity, true);
        // Twenty ticks are enough to end a paint of 0.5 s elsewhere in these tests, yet after 200
        // the colour is still there: a status keeps its steps alive until it is taken away, and
        // then one tick clears them.
        Assert.Equal(0.5f, Play(200));
        Select(entity, false);
        Assert.Equal(1, Play());
    }

    [Fact]
    public void A_skill_that_paints_over_a_status_leaves_nothing_of_its_colour_behind()
    {
        var painted = BodyStage.Add(8001, new PresentationData { Actions = { Paint(0.5f) } });
        var statuses = BodyStage.Add(8002,
            new StatusRpData { Events = [new() { Index = ActorStatusType.Selected, Asset = new(painted) }] });
        var entity = Spawn(new() { StatusRpAsset = new(statuses) });
        Select(entity, true);
        Assert.Equal(0.5f, Play(2));
        // Both paints have priority 0, so the later one covers the status. When its 0.2 s are
        // over, the status colour of 0.5 must return, and after deselecting the body's own 1 and
        // not a remembered 0.2.
        Body.Native.Events.Add(PresentationEvent.Run(_stage.Bodies.RpRegister!.GetIndex(Paint(0.2f, seconds: 0.2f)), 1, 100, 0));
        Assert.Equal(0.2f, Play(2));
        Assert.Equal(0.5f, Play(20));
        Select(entity, false);
        Assert.Equal(1, Play());
    }

    [Fact]
    public void A_body_under_steady_fire_flashes_now_and_then_and_does_not_flicker()
    {
        const int seconds = 2;
        var flash = BodyStage.Add(8001, new PresentationData { Actions = { Paint(0.5f, seconds: 0.06f) } });
        var events = BodyStage.Add(8002, new EventRpData { Events = [new() { Index = EntityEventType.ON_STURCT, Asset = new(flash) }] });
        Spawn(new() { EventRpAsset = new(events) });
        var (flashes, before) = (0, 1f);
        // The event is raised in each tick for two seconds of world time. A flash is counted where
        // red falls below its value of the tick before, so one that is restarted before it has
        // ended adds nothing to the count.
        for (var i = 0; i < seconds / _stage.Stage.World.Tick.Delta; i++)
        {
            Body.Native.Events.Add(PresentationEvent.RunEvent(EntityEventType.ON_STURCT));
            var now = Play();
            flashes += now < before ? 1 : 0;
            before = now;
        }
        // Four to five flashes a second, 8 to 10 here, mean that a new one starts about every 0.2
        // to 0.25 s, although a flash lasts just 0.06 s.
        Assert.InRange(flashes, 4 * seconds, 5 * seconds);
    }

    [Fact]
    public void A_body_that_goes_leaves_no_step_behind_for_the_next_one_and_steps_leave_no_garbage()
    {
        var entity = Spawn();
        var register = _stage.Bodies.RpRegister!;
        // A duration of 100 s makes sure that the paint is still running when its body is
        // disposed, so a step handed on to the next body would show as 0.3 instead of 1.
        register.GetIndex(Paint(0.3f, seconds: 100));
        register.GetIndex(new RpShakeModel { Amplitude = float3.One, m_Duration = 0.05f });
        Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
        Assert.Equal(0.3f, Play());
        _stage.Stage.Node(entity)->SetDispose();
        _stage.Stage.Tick();
        Assert.Equal(0, _stage.Bodies.Count);
        _stage.Spawn(Runner);
        Assert.Equal(1, Play());

        // A hundred runs come first, so that whatever is set up once, on first use, doesn't count
        // as garbage in the measured run.
        for (var i = 0; i < 100; i++)
            Shake();
        Garbage.AssertNone(Shake);

        void Shake()
        {
            Body.Native.Events.Add(PresentationEvent.Run(1, 1, 100, 0));
            _stage.Stage.Tick();
        }
    }

    /// <summary>A shell explodes in its last tick, and the next picture may come late.</summary>
    [Fact]
    public void What_a_body_is_asked_for_before_it_goes_is_still_seen()
    {
        var entity = Spawn();
        var register = _stage.Bodies.RpRegister!;
        var step = Paint(0.3f);
        // The event and the disposal fall into the same tick, after which there is no body left to
        // read a colour from. The test therefore asks the register whether the step was seen.
        Body.Native.Events.Add(PresentationEvent.Run(register.GetIndex(step), 1, 100, 0));
        _stage.Stage.Node(entity)->SetDispose();
        _stage.Stage.Tick();
        Assert.Equal(0, _stage.Bodies.Count);
        Assert.Contains(step, register.Seen);
    }

    /// <summary>
    /// Each row holds a step, the look before it and the look during it, written as Look writes
    /// them: material name, whether the renderer is enabled, render queue and _ZWrite.
    /// </summary>
    public static TheoryData<RpAbstractAction, string, string> MaterialSteps { get; } = new()
    {
        { new RpMaterialSettings { Queue = 2500, ZWrite = false }, "skin True 2000 1", "skin True 2500 0" },
        { new RpReplaceMaterials { _material = new(Shader.Find("Lit")!) { Name = "ice" } }, "skin True 2000 1", "ice True 2000 1" },
        { new RpSwitchRender { Name = "part" }, "skin True 2000 1", "skin False 2000 1" },
    };

    [Theory]
    [MemberData(nameof(MaterialSteps))]
    public void A_model_of_its_own_looks_as_before_when_a_step_has_ended(RpAbstractAction step, string before, string during)
    {
        SpawnOwnModel();
        (step as IInitializable)?.Initialize();
        _stage.Bodies.RpRegister!.GetIndex(step);
        // The second round starts from what the first one left behind, so a step that restores its
        // model incompletely, or works just once, fails here.
        for (var i = 0; i < 2; i++)
        {
            Assert.Equal(before, Look());
            Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
            _stage.Stage.Tick();
            Assert.Equal(during, Look());
            _stage.Stage.Tick(20);
        }
        Assert.Equal(before, Look());

        // Reads the shared material of the first renderer, so it follows a replaced material as
        // well as a changed one. The cast needs the model made by SpawnOwnModel.
        string Look()
        {
            var renderer = ((CommonAppearance)Body.Appearance!.Appearance!).Renderers[0];
            var material = renderer.SharedMaterial!;
            return $"{material.Name} {renderer.Enabled} {material.RenderQueue} {material.GetInt(ShaderProperty.Id("_ZWrite"))}";
        }
    }

    /// <summary>
    /// Offset and scale are told through RestoreWileExit to undo themselves at the end; the shake
    /// is given no such setting and must come back all the same.
    /// </summary>
    public static TheoryData<RpAbstractAction> MovingSteps { get; } =
    [
        new RpShakeModel { Mode = ShakeMode.Sin, Amplitude = float3.One, RateHZ = new(2) },
        new RpOffset { Offset = float3.One, RestoreWileExit = true },
        new RpScale { Scale = new(2), RestoreWileExit = true },
    ];

    [Theory]
    [MemberData(nameof(MovingSteps))]
    public void A_body_is_back_in_its_place_and_size_when_a_step_has_ended(RpAbstractAction step)
    {
        Spawn();
        var (place, scale) = (Body.Position, Body.Scale);
        _stage.Bodies.RpRegister!.GetIndex(step);
        Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
        _stage.Stage.Tick(3);
        // The pairs differ as soon as either place or scale has changed, so one check serves the
        // three steps. At the end both must be exactly equal again.
        Assert.NotEqual((place, scale), (Body.Position, Body.Scale));
        _stage.Stage.Tick(40);
        Assert.Equal((place, scale), (Body.Position, Body.Scale));
    }

    [Fact]
    public void Another_model_stands_in_for_a_body_until_the_step_ends_or_the_body_goes()
    {
        var entity = Spawn();
        var other = _stage.AddModel(2);
        _stage.Bodies.RpRegister!.GetIndex(new RpReplaceModel { Asset = new(other), m_Duration = 0.2f });
        _stage.Stage.Set(entity, new Translation { Value = new(5, 0, 0) });
        Replace();
        var standIn = Body.Appearance!.StandIn!;
        Assert.Equal((_stage.Ids[other], new(5, 0, 0), true), (standIn.Key, standIn.Position, standIn.Visible));
        Assert.False(Body.Appearance.Appearance!.IsSeen);
        // What is mounted there is seen as before.
        Assert.True(Body.GetDummy(DummyId.TOP)!.Visible);
        // The step lasts 0.2 s and is over after ten ticks. The second replacement below is cut
        // short by the disposal instead, and the body spawned after it must show its own model.
        _stage.Stage.Tick(10);
        AssertOwn();

        Replace();
        _stage.Stage.Node(entity)->SetDispose();
        _stage.Stage.Tick();
        Assert.False(standIn.Visible);
        _stage.Spawn(Runner);
        AssertOwn();

        void Replace()
        {
            Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
            _stage.Stage.Tick();
        }

        void AssertOwn()
        {
            Assert.Null(Body.Appearance!.StandIn);
            Assert.True(Body.Appearance.Appearance!.IsSeen);
        }
    }

    [Fact]
    public void Of_two_models_that_stand_in_the_later_one_is_seen_and_falls_with_the_body()
    {
        // This kind also has an animator, which the trigger below needs; the kind made by Spawn is
        // given none.
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(AddFalling(1)) },
            new BodyInstancingAnimatorWrapper(), new BodyPresentationWrapper());
        _stage.Spawn(Runner);
        var others = new[] { AddFalling(2), AddFalling(3) };
        for (var i = 0; i < others.Length; i++)
        {
            _stage.Bodies.RpRegister!.GetIndex(new RpReplaceModel { Asset = new(others[i]), m_Duration = 100 });
            Body.Native.Events.Add(PresentationEvent.Run(i, i + 1, 100, 0));
        }
        _stage.Stage.Tick();
        Assert.Equal(_stage.Ids[others[1]], Body.Appearance!.StandIn!.Key);
        Body.Animator!.SetTrigger(Animator.Id("Fall"));
        _stage.Stage.Tick();
        // Frame 1 is the single frame of the clip Fall, so a trigger set on the body's animator
        // has reached the model that stands in.
        Assert.Equal(1, ((InstancingAppearance)Body.Appearance.StandIn).Animator!.Frame);

        Body.Native.Events.Add(PresentationEvent.Stop(1, 2));
        _stage.Stage.Tick();
        Assert.Equal(_stage.Ids[others[0]], Body.Appearance.StandIn!.Key);
    }

    [Fact]
    public void A_line_comes_round_a_model_of_its_own_and_goes()
    {
        SpawnOwnModel();
        _stage.Bodies.RpRegister!.GetIndex(new RpOutline { Width = 4, m_Duration = 2 });
        var lines = _stage.Stage.World.FindComponent<OutlineManager>(true)!.Elements;
        Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
        var widths = new List<float>();
        _stage.Stage.Tick();
        // The elements are read again after each tick, so the widths trace the whole life of the
        // line. It has to start below 4, be exactly 4 in the middle and be below 4 again at the
        // last sample.
        foreach (var _ in Waiting.Until("The end of the line", () => lines.Count == 0))
        {
            widths.AddRange(lines.Select(line => line.Material.GetFloat(ShaderProperty.Id("_Width"))));
            _stage.Stage.Tick();
        }
        Assert.InRange(widths[0], 0, 3.9f);
        Assert.Equal(4, widths[widths.Count / 2]);
        Assert.InRange(widths[^1], 0, 3.9f);
    }

    [Fact]
    public void A_clip_that_a_model_lacks_is_logged_once()
    {
        Spawn();
        _stage.Bodies.RpRegister!.GetIndex(new RpAnimator { trigger = "Dance", m_Duration = 0.1f });
        for (var i = 0; i < 2; i++)
        {
            // The step asks for a trigger that the model lacks. Ten ticks outlast its 0.1 s, so it
            // has ended before it is started again.
            Body.Native.Events.Add(PresentationEvent.Run(0, 1, 100, 0));
            Play(10);
        }
        Assert.EndsWith("it has no such clip", _stage.Stage.ReadError());
    }

    /// <summary>A baked model that stands in its first frame and lies in the second.</summary>
    private string AddFalling(int id)
    {
        var part = new GameObject("part").AddComponent<MeshRenderer>();
        (part.Mesh, part.SharedMaterial) = (new() { Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!));
        var animator = part.GameObject.AddComponent<SkinningAnimator>();
        // Each clip has one frame and Fall has index 1, so the animator's frame number alone tells
        // which clip is shown.
        animator.Clips = [new() { Name = "Stand", Count = 1, FrameStep = 1 }, new() { Name = "Fall", Index = 1, Count = 1, FrameStep = 1 }];
        animator.Controller = new() { States = [new() { Animation = "Stand" }, new() { Key = "Fall", Animation = "Fall" }] };
        return _stage.AddModel(id, part.GameObject);
    }

    /// <summary>With a trail it can't be one of a crowd.</summary>
    private void SpawnOwnModel()
    {
        // The material is named skin because Look prints that name and MaterialSteps expects it.
        var part = new GameObject("part").AddComponent<MeshRenderer>();
        (part.Mesh, part.SharedMaterial) =
            (new() { Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!) { Name = "skin" });
        part.GameObject.AddComponent<TrailRenderer>();
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1, part.GameObject)) },
            new BodyPresentationWrapper());
        _stage.Spawn(Runner);
    }

    /// <summary>
    /// Defines the kind Runner and spawns its first body. Without an argument the body gets an
    /// empty presentation part, with no authored events or statuses. For a further body, tests call
    /// _stage.Spawn, as the kind is known by then.
    /// </summary>
    private Entity Spawn(BodyPresentationWrapper? presentation = null)
    {
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) }, presentation ?? new());
        return _stage.Spawn(Runner);
    }

    private void Select(Entity entity, bool isOn)
    {
        var status = _stage.Stage.Get<ActorStatusComponent>(entity);
        status.Set(ActorStatusType.Selected, isOn);
        _stage.Stage.Set(entity, status);
    }

    /// <summary>
    /// Returns red as it is after the last tick. At least one tick is needed for events that were
    /// just added to take effect.
    /// </summary>
    private float Play(int ticks = 1)
    {
        _stage.Stage.Tick(ticks);
        return Red;
    }

    /// <summary>
    /// One colour key at time 0 and a constant vibration keep the colour steady for the whole
    /// duration, so tests can compare it exactly in whichever tick they look. Green and blue are 0,
    /// and red alone tells the steps apart.
    /// </summary>
    private static RpAlbedo Paint(float red, int priority = 0, float seconds = 0.5f) => new()
    {
        Color = new() { Keys = [new(0, new(red, 0, 0, 1))] },
        Vibrate = new() { Type = VibrateType.Constant },
        m_Priority = priority,
        m_Duration = seconds,
    };
}
