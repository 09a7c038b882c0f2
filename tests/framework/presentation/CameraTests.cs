/*
 * Drives the orthographic view control, and the camera manager that is put on top of it, and
 * checks the results in world units. The constructor builds one active camera of size 5 at 16:9,
 * and the tests push it about with finger moves in pixels, zoom steps, animations and behaviour
 * nodes. The tests of the manager call AddManager, which hands it _camera and _view as its main
 * pair. Animations and resizes take effect with the frames that a test runs, so results are read
 * after a loop of frames.
 */
using Engine.Drawing;
using Engine.Entities;
using Engine.Input;
using Engine.Machine;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Tests;
using Framework.Ai;
using Framework.Presentation;
using Framework.Tests.Behaviors;
using Tests.Shared;

namespace Framework.Tests.Presentation;

/// <summary>A camera that shows 10 units from the lower to the upper edge, of a world that is twice as large.</summary>
public sealed class CameraTests : IDisposable
{
    /// <summary>
    /// The initializer runs before the constructor's body, so this clock is in place when the first
    /// frame runs; Dispose lets go of it after the camera.
    /// </summary>
    private readonly FastClock _clock = new();
    private readonly GameObject _host = new("Camera");
    private readonly Camera _camera;
    private readonly CameraAdaptOrthographic _view;

    /// <summary>
    /// Size 5 is half the height: 10 units fill 1080 pixels, so one unit is 108 pixels, and at 16:9
    /// half the width is 8.889. The numbers in the tests follow from these.
    /// </summary>
    public CameraTests()
    {
        // Tests that ran before have left windows of their own behind.
        InputQueue.Resize(1920, 1080);
        // A resize is queued and takes effect with a frame, so without this one the view would
        // start from the old window.
        FrameLoop.Run();
        // The host sleeps while its components are filled in, so that they start up with their
        // final values.
        _host.SetActive(false);
        _camera = _host.AddComponent<Camera>();
        _camera.IsOrthographic = true;
        _camera.OrthographicSize = 5;
        _camera.Aspect = 16 / 9f;
        _view = _host.AddComponent<CameraAdaptOrthographic>();
        // Against a screen of 1920 x 1080 this makes half extents of 17.778 by 10 units, twice
        // those of the view.
        _view.WorldAspect = new(3840, 2160);
        // Times the size of 5 this allows sizes from 2.5 to 7.5.
        _view.ScaleRange = new(0.5f, 1.5f);
        _host.SetActive(true);
    }

    public void Dispose()
    {
        Lifetime.DestroyNow(_host);
        _clock.Dispose();
    }

    [Fact]
    public void The_view_follows_the_finger_and_stops_at_the_edge_of_the_world()
    {
        // The finger drags the world along: 108 pixels to the left bring the camera one unit to
        // the right.
        _view.MoveView(new(-108, 0), rangeLimit: true);
        Assert.Equal(1, _camera.Transform.Position.X, 0.001);
        // The centre stops where the edges meet, at 17.778 - 8.889 = 8.889 across and 10 - 5 = 5
        // down.
        _view.MoveView(new(-100000, 100000), rangeLimit: true);
        Assert.Equal(8.889, Math.Round(_camera.Transform.Position.X, 3));
        Assert.Equal(-5, Math.Round(_camera.Transform.Position.Y, 3));
    }

    [Fact]
    public void The_view_keeps_to_the_finger_on_a_screen_of_any_size()
    {
        InputQueue.Resize(1280, 720);
        FrameLoop.Run();
        // With 720 pixels for 10 units one unit is 72 pixels, so this drag is again worth exactly
        // 1.
        _view.MoveView(new(-72, 0), rangeLimit: true);
        InputQueue.Resize(1920, 1080);
        FrameLoop.Run();
        Assert.Equal(1, _camera.Transform.Position.X, 0.001);
    }

    [Fact]
    public void Zoom_stops_at_its_range_and_keeps_the_view_inside_the_world()
    {
        // A positive step makes the view smaller. 9 goes far beyond the range and ends at 5 * 0.5
        // = 2.5, with half a width of 4.444.
        _view.ScaleView(9);
        Assert.Equal(2.5, _camera.OrthographicSize, 0.001);
        _view.MoveView(new(-100000, 0), rangeLimit: true);
        Assert.Equal(17.778 - 4.444, _camera.Transform.Position.X, 0.001);
        // The camera still stands at the right edge, at 13.333. Growing to 7.5 makes half the
        // width 13.333, so the centre must be pulled back to 17.778 - 13.333 = 4.444.
        for (var i = 0; i < 10; i++)
            _view.ScaleView(-5);
        Assert.Equal(7.5, _camera.OrthographicSize, 0.001);
        Assert.Equal(17.778 - 13.333, _camera.Transform.Position.X, 0.001);
    }

    [Fact]
    public void Of_two_animations_the_last_one_wins()
    {
        // The last argument is the scale to end at: 0.5 would lead to size 2.5, the 1.5 below
        // leads to 7.5.
        _view.SetCameraAnim(2, EaseAlgorithm.Linear, float.NaN, 0.5f);
        Run(10);
        _view.SetCameraAnim(1, EaseAlgorithm.Linear, float.NaN, 1.5f);
        Run(70);
        // A small zoom and 60 more frames would bring a first animation that still runs to light,
        // as the size would head for 2.5. The tolerance of 0.1 has room for this step.
        _view.ScaleView(0.01f);
        Run(60);
        Assert.Equal(7.5, _camera.OrthographicSize, 0.1);

        static void Run(int frames)
        {
            for (var i = 0; i < frames; i++)
                FrameLoop.Run();
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_narrow_window_shows_the_designed_width(bool isMoving)
    {
        if (isMoving)
            _view.SetCameraAnim(0.5f, EaseAlgorithm.Linear, 0.5f, float.NaN);
        FrameLoop.Run();
        // If the view is moving, its shape changes after one frame of the animation, and the 60
        // frames below give it time to end.
        _camera.Aspect = 4 / 3f;
        for (var i = 0; i < 60; i++)
            FrameLoop.Run();
        // Half the width has to stay 8.889, so at 4:3 the size must have grown from 5 to 6.667.
        Assert.Equal(5 * 16 / 9f, _camera.OrthographicSize * _camera.Aspect, 0.001);
    }

    [Fact]
    public void A_window_shows_exactly_the_same_after_it_had_another_shape()
    {
        var (aspect, size) = (_camera.Aspect, _camera.OrthographicSize);
        // The shapes go from narrower than 16:9 to wider, so both ways of fitting are left and
        // entered again.
        for (var other = 1f; other < 3; other += 0.1f)
        {
            _camera.Aspect = other;
            FrameLoop.Run();
            _camera.Aspect = aspect;
            FrameLoop.Run();
            // Compared without a tolerance: a size worked out from the one before, not from the
            // design, would gather rounding errors over the rounds.
            Assert.Equal(size, _camera.OrthographicSize);
        }
    }

    [Fact]
    public void A_story_moves_the_view_and_brings_it_back()
    {
        var manager = AddManager();
        var story = manager.GameObject.AddComponent<BehaviorTree>();

        // The node is done at its first tick and the view goes on moving without it, hence the 70
        // frames before the result is read.
        Assert.Equal(1,
            Play(new CameraMoveNode { CameraMoveOffsetDelta = new() { Value = new(-108, 0) }, CameraScale = new() { Value = 0.5f } }));
        for (var i = 0; i < 70; i++)
            FrameLoop.Run();
        Assert.Equal(1, Math.Round(manager.Position.X, 3));
        Assert.Equal(2.5, Math.Round(manager.OrthographicSize, 3));
        manager.Shake(9, 0.5f);
        manager.Shake(9, 0.1f);
        FrameLoop.Run();
        // A shake displaces this transform, while manager.Position stays the point without it. The
        // distance shows the shake, and exact equality 40 frames later shows that nothing of it is
        // left.
        var view = manager.VirtualCameras[0].VirtualCamera.Transform;
        Assert.InRange(float3.Distance(view.Position, manager.Position), 0.001f, 0.5f);
        for (var i = 0; i < 40; i++)
            FrameLoop.Run();
        Assert.Equal(manager.Position, view.Position);
        var start = GameTime.Time;
        // Other than the move, the reset keeps the story running until the view is back, so the
        // time that Play took is the length of the way back.
        Play(new CameraResetNode());
        Assert.InRange(GameTime.Time - start, 2, 2.2f);
        Assert.Equal(0, Math.Round(manager.Position.X, 3));
        Assert.Equal(5, Math.Round(manager.OrthographicSize, 3));
        manager.SetCameraAnim(0.5f, EaseAlgorithm.Linear, float.NaN, 0.5f);
        Play(new WaitCameraStopNode());
        Assert.Equal(2.5, manager.OrthographicSize, 0.1);

        // Runs one node as a whole story and returns its ticks. The frame comes before the tick,
        // so the node sees what the camera has done meanwhile.
        int Play(BehaviorTask task)
        {
            story.Source = new() { Root = task };
            story.Begin();
            var ticks = 0;
            foreach (var _ in Waiting.Until("The end of the story", () => story.Status != TaskReturn.Running))
            {
                FrameLoop.Run();
                story.Tick();
                ticks++;
            }
            return ticks;
        }
    }

    [Fact]
    public void A_view_that_is_kept_still_heeds_no_finger()
    {
        var manager = AddManager();
        // The kept round must come first: the free one moves the camera for good, and its position
        // would no longer be 0.
        foreach (var isFree in new[] { false, true })
        {
            manager.AllowChange = isFree;
            manager.MoveView(new(-108, 0), rangeLimit: true);
            manager.PinchView(100);
            FrameLoop.Run();
            Assert.Equal((isFree, isFree), (manager.Position.X != 0, manager.OrthographicSize != 5));
        }
    }

    [Fact]
    public void The_view_follows_whoever_walks_until_he_stands()
    {
        var manager = AddManager();
        using var stage = new TaskStage();
        var run = stage.Start("""{ $CameraFollowNode, "Entity": { "Scope": "Track", "Index": 8 } }""");
        var place = stage.World.Get<Translation>(stage.Near).Value;
        var frames = 0;
        // The walker goes 60 steps of 0.1, which is 6 units, and then stands. The run has to end
        // 15 to 60 frames after that, and the limit of 300 keeps a run without end from hanging
        // the test.
        for (; run.Status == TaskReturn.Running && frames < 300; frames++)
        {
            if (frames < 60)
                place.X += 0.1f;
            stage.World.Set(stage.Near, new Translation { Value = place });
            stage.World.Wind(1 / 30.0);
            stage.Tick(run);
        }
        Assert.Equal(TaskReturn.Success, run.Status);
        Assert.InRange(frames, 75, 120);
        Assert.Equal(place.X, manager.Position.X, 0.1);
    }

    [Fact]
    public unsafe void Another_camera_follows_whoever_has_a_model_of_his_own()
    {
        var manager = AddManager();
        var near = new GameObject("Near", _host).AddComponent<VirtualCamera>();
        manager.VirtualCameras.Add(new() { State = WorldCameraState.CombatNearFollow, VirtualCamera = near });
        using var bodies = new BodyStage();
        var model = new GameObject("hero");
        new GameObject("skin", model).AddComponent<SkinnedMeshRenderer>();
        bodies.AddKind(1, new BodyAppearanceWrapper { Asset = new(bodies.AddModel(5, model)) });
        bodies.AddKind(2);
        var (hero, ghost) = (bodies.Spawn(1), bodies.Spawn(2));
        bodies.Stage.Tick();
        // Kind 2 was added without an appearance, so there is nothing to follow and the node
        // fails.
        Assert.Equal(TaskReturn.Failure, Follow(ghost));
        Assert.Equal(TaskReturn.Success, Follow(hero));
        Assert.Equal(WorldCameraState.CombatNearFollow, manager.CurState);
        Assert.StartsWith("hero", near.Follow!.GameObject.Name);

        // Gives the node its surroundings as variables under the helper's keys and ticks it once.
        // The status is read before the context is disposed of, and each call adds a tree of its
        // own, so the two runs share no state.
        TaskReturn Follow(Entity entity)
        {
            using var context = new SharedBehaviorContext(entity);
            var world = new SharedBehaviorEx();
            *world.Data = new(bodies.Stage.World.Values, bodies.Stage.World.Singleton);
            var run = manager.GameObject.AddComponent<BehaviorTree>();
            run.Source = new() { Root = new CameraFollowByVirtualCameraNode { State = WorldCameraState.CombatNearFollow } };
            run.SetVariable(SharedBehaviorHelper.ContextKey, context);
            run.SetVariable(SharedBehaviorHelper.ExKey, world);
            run.SetVariable(SharedBehaviorHelper.BuilderKey, new SharedBuildBehaviorContext { World = bodies.Stage.World });
            run.SetVariable(SharedBehaviorHelper.SceneKey, new SharedRunnableNode());
            run.Begin();
            run.Tick();
            return run.Status;
        }
    }

    /// <summary>The main camera, which shows what the other one would.</summary>
    private CameraManager AddManager()
    {
        // Main stays inactive until its list has a virtual camera, so that the manager does not
        // wake up to an empty one. Both objects hang below _host, which Dispose destroys.
        var main = new GameObject("Main", _host);
        main.SetActive(false);
        main.AddComponent<Camera>();
        main.AddComponent<CameraRig>();
        var manager = main.AddComponent<CameraManager>();
        manager.VirtualCameras.Add(new() { VirtualCamera = new GameObject("Virtual", _host).AddComponent<VirtualCamera>() });
        main.SetActive(true);
        manager.SetAsMain(_camera, _view);
        return manager;
    }
}
