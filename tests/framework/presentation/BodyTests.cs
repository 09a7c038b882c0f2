/*
 * Checks the bodies that ActorBodySystem keeps for entities: how they move between ticks, how they
 * are reused, what they are told, how long they outlast their entity and what bars they show. Each
 * test registers kinds on a BodyStage, spawns entities and drives the world with Tick for whole
 * steps or RunFrame for a span of seconds. Results are read from the bodies, from the counts of a
 * NoteWrapper or, for bars, from the draws a RecordingDevice has kept. A device has to be started
 * before anything is drawn and stopped at the end of the test.
 */
using Engine.Drawing;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Engine.Objects;
using Framework.Presentation;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

public sealed unsafe class BodyTests : IDisposable
{
    private const int Runner = 3001, Ghost = 3002;

    private static readonly int Values = ShaderProperty.Id("INS_VALUES");

    private readonly BodyStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Bodies_move_evenly_between_ticks_whatever_the_rate_of_frames()
    {
        _stage.AddKind(Runner, new NoteWrapper());
        // The velocity holds a direction in its first three numbers and the speed in the last,
        // here 3 a second along X.
        var entity = _stage.Spawn(Runner, new(5, 0, 0), new(1, 0, 0, 3));
        var body = _stage.Bodies.FindBody(entity.Index)!;
        Assert.Equal(5, body.Position.X, 0.001f);
        var places = new List<float>();
        for (var i = 0; i < 300; i++)
        {
            _stage.Stage.RunFrame(1 / 144.0);
            places.Add(body.Position.X);
        }
        // The steps of the first ticks, before the entity moves, are left out.
        var steps = places.Zip(places.Skip(1), (from, to) => to - from).Skip(15).ToArray();
        // At speed 3 a frame of 1/144 s covers about 0.0208. A body that moved only with the ticks
        // would stand still in some frames and jump in others.
        Assert.All(steps, step => Assert.Equal(3 / 144f, step, 0.0005f));

        _stage.Stage.World.PlaySpeed = 0.5f;
        // This frame only lets the new pace take hold. The next one is measured and must cover
        // half as much, 1.5/144.
        _stage.Stage.RunFrame(1 / 144.0);
        var before = body.Position.X;
        _stage.Stage.RunFrame(1 / 144.0);
        Assert.Equal(1.5f / 144, body.Position.X - before, 0.0005f);
    }

    [Fact]
    public void A_body_turns_between_two_ticks_and_not_in_one_frame()
    {
        _stage.AddKind(Runner, new NoteWrapper());
        var entity = _stage.Spawn(Runner);
        var last = _stage.Stage.Get<TransformHistory>(entity);
        last.Value.Rotation = Mathematics.FromEuler(new(0, 90, 0));
        // Only the latest entry of the history is turned, which leaves the body a quarter turn to
        // make up.
        _stage.Stage.Set(entity, last);
        _stage.Stage.RunFrame(_stage.Stage.World.Tick.Delta * 0.5);
        var forward = Mathematics.Rotate(_stage.Bodies.FindBody(entity.Index)!.Rotation, float3.UnitZ);
        // Halfway, at 45 degrees, both parts would be about 0.71. Not having turned gives (0, 1)
        // and a full turn (1, 0), and the range shuts out both.
        Assert.InRange(forward.X, 0.1f, 0.99f);
        Assert.InRange(forward.Z, 0.1f, 0.99f);
    }

    [Fact]
    public void Ten_thousand_lives_share_a_few_bodies_and_leave_nothing_behind()
    {
        const int atOnce = 20;
        var note = new NoteWrapper();
        _stage.AddKind(Runner, note, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) });
        // The first round fills the pools, so the blocks are counted only after it. The 500 rounds
        // that follow must not add any.
        Live();
        var blocks = NativeMemory.CountLive(AllocatorKind.Persistent);
        for (var i = 0; i < 10_000 / atOnce; i++)
            Live();
        Assert.Equal(blocks, NativeMemory.CountLive(AllocatorKind.Persistent));
        // Only the first 20 were made. The later lives start and stop these again, which gives
        // 10,020 of each.
        Assert.Equal(atOnce, note.Made);
        Assert.Equal(10_000 + atOnce, note.Started);
        Assert.Equal(10_000 + atOnce, note.Stopped);

        void Live()
        {
            // Spawned directly, since BodyStage.Spawn would tick after every one and the twenty
            // are to arrive together.
            for (var i = 0; i < atOnce; i++)
                _stage.Stage.World.EntitySystem.Spawner.Spawn(Runner).Finish();
            _stage.Stage.Tick();
            Assert.Equal(atOnce, _stage.Bodies.Count);
            // All are marked before the tick, while the places in Bodies still stand.
            for (var i = 0; i < atOnce; i++)
                _stage.Stage.Node(Find(_stage.Bodies[i]))->SetDispose();
            _stage.Stage.Tick();
            Assert.Equal(0, _stage.Bodies.Count);
        }
    }

    [Fact]
    public void What_becomes_of_an_entity_is_told_to_its_body_once()
    {
        _stage.AddKind(Runner, new NoteWrapper()).DelayDispose = 0.2f;
        var entity = _stage.Spawn(Runner, default, new(0, 0, 1, 2));
        var body = _stage.Bodies.FindBody(entity.Index)!;
        // The body never stands there before its entity arrives.
        Assert.Equal("ON_BIRTH", Read());
        _stage.Stage.Tick();
        Assert.Equal("", Read());
        _stage.Stage.Set(entity, new EntityNumber(new() { MAX_HP = 80 }));
        _stage.Stage.Set(entity, new EntityResources { Hp = 20, Mp = 5 });
        _stage.Stage.Tick();
        // 20 of 80 is 0.25. Y is set to zero on the read side, so its value is left out of the
        // comparison.
        Assert.Equal(new(0.25f, 0, 0, 0), body.Native.Values with { Y = 0 });
        Assert.Equal(2, body.Native.Velocity);
        Assert.Equal((uint)ActorStatusMask.Moving, body.Native.Status);

        var lived = _stage.Stage.Get<EntityLived>(entity);
        // Changes the value that was read, which counts only once it is set on the entity again.
        lived.Kill(0);
        _stage.Stage.Set(entity, lived);
        _stage.Stage.Tick();
        Assert.Equal("ON_DEATH", Read());
        Assert.Equal(0, body.Native.Velocity);
        Assert.Equal(0u, body.Native.Status & (uint)ActorStatusMask.Moving);
        // The body lies there for a while, when its entity has long gone.
        _stage.Stage.Tick(3);
        // The 60 frames make 3 seconds, far more than the delay of 0.2, but a stopped world
        // doesn't let it run out. The entity is gone by then and the body is still counted.
        _stage.Stage.World.Stop(this);
        for (var i = 0; i < 60; i++)
            _stage.Stage.RunFrame(0.05);
        Assert.True(body.Entity.IsNull && _stage.Bodies.Count == 1);
        _stage.Stage.World.Resume(this);
        _stage.Stage.Tick(6);
        Assert.Equal(0, _stage.Bodies.Count);

        string Read()
        {
            var events = Enumerable.Range(0, body.Native.Events.Count).Select(i => body.Native.Events[i].EventType.ToString());
            var text = string.Join(" ", events);
            // Clearing makes each reading show only what came since the last one, and an empty
            // text means nothing did.
            body.Native.Events.Clear();
            return text;
        }
    }

    [Fact]
    public void One_that_takes_its_body_along_is_gone_at_once_also_if_nobody_ever_saw_it()
    {
        _stage.AddKind(Runner, new NoteWrapper()).DelayDispose = 100;
        var entity = _stage.Spawn(Runner);
        _stage.Bodies[0].Native.Id = 0;
        // Unlike a death, disposing of the node doesn't wait for the delay, even one of 100
        // seconds.
        _stage.Stage.Node(entity)->SetDispose();
        _stage.Stage.Tick();
        Assert.Equal(0, _stage.Bodies.Count);
    }

    [Fact]
    public void A_missing_model_is_named_and_harms_nobody_else()
    {
        var note = new NoteWrapper();
        // No model was added under 77. The note comes last in the list, so its count shows that
        // the parts after a failed one are started all the same.
        _stage.AddKind(Ghost, new BodyAppearanceWrapper { Asset = new($"{77:d32}") }, new BodyInstancingAnimatorWrapper(), note);
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) });
        for (var i = 0; i < 3; i++)
        {
            _stage.Spawn(Ghost);
            _stage.Spawn(Runner);
        }
        Assert.Equal(3, note.Started);
        // Of the six bodies only those of the three runners have an appearance to show.
        Assert.Equal(3, Enumerable.Range(0, 6).Count(i => _stage.Bodies[i].Appearance!.Appearance is { Visible: true }));
        // The first body is a ghost. Without a model it stands in for its own head point, so
        // callers still get a place.
        Assert.Same(_stage.Bodies[0], _stage.Bodies[0].GetDummy(Framework.Base.DummyId.HEAD));
        Assert.Contains(_stage.Stage.Errors, error => error.StartsWith("Kind 3002 ", StringComparison.Ordinal)
            && error.Contains("Appearance Is Null"));
        _stage.Stage.Errors.Clear();
    }

    [Fact]
    public void Those_for_whom_there_is_no_room_are_not_seen_and_live_on()
    {
        _stage.AddKind(Runner, new NoteWrapper());
        for (var i = 0; i < 170; i++)
            _stage.Stage.World.EntitySystem.Spawner.Spawn(Runner).Finish();
        _stage.Stage.Tick(5);
        Assert.Equal(160, _stage.Bodies.Count);
        // Ten find no room and five ticks go by, yet the error is reported only once.
        Assert.Contains("OutOfMemoryException", Assert.Single(_stage.Stage.Errors));
        _stage.Stage.Errors.Clear();
    }

    [Fact]
    public void Bars_show_what_was_lost_for_a_moment_and_only_above_who_is_hurt()
    {
        var device = new RecordingDevice();
        Pipeline.Start(device);
        new GameObject("Camera").AddComponent<Camera>();
        // A second bar, as that of the stars, doesn't make the first one faster.
        _stage.AddKind(Runner, [.. new[] { 7001, 7002 }.Select(bar =>
            new HudBloodBarWrapper { When = HudBloodShowWhen.NotFull, Offset = float3.UnitY, Asset = BodyStage.AddBar(bar) })]);
        var (hurt, whole) = (_stage.Spawn(Runner, new(3, 0, 0)), _stage.Spawn(Runner));
        foreach (var entity in new[] { hurt, whole })
        {
            _stage.Stage.Set(entity, new EntityNumber(new() { MAX_HP = 1000 }));
            _stage.Stage.Set(entity, new EntityResources { Hp = 1000 });
        }
        _stage.Stage.Tick();
        // Full health shows nothing with NotFull.
        Assert.Equal("", Look());
        _stage.Stage.Set(hurt, new EntityResources { Hp = 400 });
        _stage.Stage.Tick();
        // The slow part of the bar falls by 3 a second at first.
        Assert.Equal("3 1 0.4 0.9", Look());
        // After 30 ticks the slow part has come down to the true value and stops there.
        _stage.Stage.Tick(30);
        Assert.Equal("3 1 0.4 0.4", Look());
        _stage.Stage.Set(hurt, new EntityResources { Hp = 600 });
        _stage.Stage.Tick();
        // Healing lifts both parts at once, so the slow one never lies below the other.
        Assert.Equal("3 1 0.6 0.6", Look());
        // What is lost unseen is shown once the body is seen again.
        var body = _stage.Bodies.FindBody(hurt.Index)!;
        body.Visible = false;
        _stage.Stage.Set(hurt, new EntityResources { Hp = 200 });
        _stage.Stage.Tick(30);
        body.Visible = true;
        _stage.Stage.Tick();
        // The slow part waited at 0.6 while the body was hidden. In the first tick seen it falls
        // by about 0.07, less than the 0.1 before, as 0.4 was lost now and 0.6 then.
        Assert.Equal("3 1 0.2 0.53", Look());
        _stage.Stage.Node(hurt)->SetDispose();
        _stage.Stage.Tick(3);
        Assert.Equal("", Look());
        Pipeline.Stop();

        // Draws one frame in which no time passes, after forgetting the earlier ones, so looking
        // doesn't move the bars. Each bar reads as X, Y, health and slow part.
        string Look()
        {
            device.Forget();
            _stage.Stage.Wind(0);
            return string.Join("; ", device.Draws.Where(draw => draw.Call.Material.Shader.Name == "Hud/Bar").Select(draw =>
                Describe(draw.Matrices[0].Translation, draw.Arrays[Values])).Distinct());
        }

        static string Describe(float3 place, float[] values) =>
            FormattableString.Invariant($"{place.X} {place.Y} {values[0]:0.##} {values[1]:0.##}");
    }

    [Fact]
    public void The_bar_of_a_giant_whose_head_is_above_the_window_stays_in_it()
    {
        var device = new RecordingDevice();
        Pipeline.Start(device);
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.Transform.Position = new(0, 0, -10);
        // The offset puts the bar 50 above the body and, seen from a distance of 10, far out of
        // view. It has to be pulled back into the top tenth of the window without leaving the
        // middle.
        _stage.AddKind(Runner,
            new HudBloodBarWrapper { When = HudBloodShowWhen.AlwaysInWindow, Offset = new(0, 50, 0), Asset = BodyStage.AddBar(7001) });
        var giant = _stage.Spawn(Runner);
        _stage.Stage.Set(giant, new EntityNumber(new() { MAX_HP = 1000 }));
        _stage.Stage.Set(giant, new EntityResources { Hp = 1000 });
        _stage.Stage.Tick();
        device.Forget();
        _stage.Stage.Wind(0);
        var bar = device.Draws.Single(draw => draw.Call.Material.Shader.Name == "Hud/Bar").Matrices[0].Translation;
        var shown = camera.WorldToScreen(bar);
        Assert.InRange(shown.Y, camera.PixelHeight * 0.9f, camera.PixelHeight);
        Assert.Equal(camera.PixelWidth / 2f, shown.X, 1f);
        Pipeline.Stop();
    }

    [Fact]
    public void A_steady_fight_of_120_makes_no_garbage()
    {
        _stage.AddKind(Runner, new BodyAppearanceWrapper { Asset = new(_stage.AddModel(1)) }, new BodyInstancingAnimatorWrapper(),
            new HudBloodBarWrapper { Asset = BodyStage.AddBar(7001) });
        for (var i = 0; i < 120; i++)
            _stage.Spawn(Runner, default, new(0, 0, 1, 2));
        // Lets pools and lists grow to their full size first, so that the update measured below is
        // one of the steady state.
        _stage.Stage.Tick(100);
        _stage.Stage.Wind(1 / 20.0);
        Garbage.AssertNone(_stage.Stage.World.Update);
    }

    /// <summary>
    /// Goes from a body back to its entity, and fails if that is no longer there.
    /// </summary>
    private Entity Find(ActorBody body)
    {
        Assert.True(_stage.Stage.World.Values->Nodes.TryGet(body.Entity, out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    /// <summary>Counts what happens to the bodies of a kind.</summary>
    private sealed class NoteWrapper : IActorBodyComponentWrapper
    {
        /// <summary>
        /// Kept on the wrapper, which the bodies of a kind share, so the counts outlast each body.
        /// </summary>
        public int Made, Started, Stopped;

        public IActorBodyComponent Create()
        {
            Made++;
            return new Note(this);
        }
    }

    private sealed class Note(NoteWrapper data) : AbstractActorBodyComponent<NoteWrapper>(data)
    {
        /// <summary>
        /// Runs for every life of a reused body, while Create runs only when a new one is made.
        /// </summary>
        public override void OnStart() => data.Started++;

        public override void OnStop() => data.Stopped++;
    }
}
