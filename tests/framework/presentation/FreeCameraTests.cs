/*
 * Drives the free camera through the queued input of keys, pointer and wheel, and reads where its
 * transform ends up. Queued input takes effect when a frame runs, so each test queues first, runs
 * the frame loop and then compares rounded values. The steady clock makes the distance per frame
 * predictable.
 */
using Engine.Input;
using Engine.Maths;
using Engine.Objects;
using Engine.Tests;
using Framework.Presentation;

namespace Framework.Tests.Presentation;

public sealed class FreeCameraTests : IDisposable
{
    private readonly FastClock _clock = new() { IsSteady = true };
    private readonly FreeCameraX _camera = new GameObject("Camera").AddComponent<FreeCameraX>();

    public FreeCameraTests()
    {
        _camera._resetTrans = new(0, 3, 0);
        _camera._resetAngles = new(30, 90, 0);
        _camera.m_speed = 60;
        FrameLoop.Run();
        // The pointer gets a known position before a test begins, as Move works relative to it.
        InputQueue.MovePointer(new(100, 100));
        FrameLoop.Run();
    }

    private Transform Place => _camera.Transform;

    public void Dispose()
    {
        // The input queue is static, so keys still held here would reach into the next test.
        InputQueue.LoseFocus();
        FrameLoop.Run();
        Lifetime.DestroyNow(_camera.GameObject);
        _clock.Dispose();
    }

    [Fact]
    public void Keys_and_the_wheel_move_it_but_the_wheel_not_too_far()
    {
        InputQueue.Press(Key.W);
        InputQueue.Press(Key.Right);
        FrameLoop.Run();
        // At speed 60 one frame moves the camera by one unit along each axis whose key is held.
        Assert.Equal(new(1, 0, 1), Round(Place.Position));
        // Losing the focus lets go of both keys, so X stays at 1 while the wheel turns.
        InputQueue.LoseFocus();
        TurnWheel(4);
        // Four notches add two units. Twenty would add ten, and such a move is refused as a whole,
        // not shortened.
        Assert.Equal(new(1, 0, 3), Round(Place.Position));
        TurnWheel(20);
        Assert.Equal(new(1, 0, 3), Round(Place.Position));
    }

    [Fact]
    public void The_first_turn_starts_from_the_authored_angles()
    {
        InputQueue.Press(PointerButton.Right);
        Move(300);
        // The 300 pixels of the first move are swallowed; otherwise the view would jump when a
        // turn begins.
        Assert.Equal(new(30, 90, 0), Round(Mathematics.ToEuler(Place.LocalRotation)));
        Move(-20);
        // Twenty pixels to the left turn it by five degrees, a quarter of a degree for each pixel.
        Assert.Equal(new(30, 85, 0), Round(Mathematics.ToEuler(Place.LocalRotation)));
        _camera.viewMode = CamViewMode.TOP;
        FrameLoop.Run();
        // Looking straight down, yaw and roll cannot be told apart, so the pitch alone is
        // compared.
        Assert.Equal(90, Mathematics.ToEuler(Place.LocalRotation).X, 0.01);
    }

    [Fact]
    public void A_fixed_one_only_goes_back()
    {
        _camera.viewMode = CamViewMode.LIMIT;
        InputQueue.Press(Key.W);
        InputQueue.Press(PointerButton.Right);
        Move(50);
        TurnWheel(1);
        Assert.Equal(default, Place.Position);
        Assert.Equal(Quaternion.Identity, Place.Rotation);
        InputQueue.Press(Key.Space);
        // Press and release fall into the same frame, and the reset must still be noticed.
        InputQueue.Release(Key.Space);
        FrameLoop.Run();
        Assert.Equal(new(0, 3, 0), Place.Position);
        Assert.Equal(new(30, 90, 0), Round(Mathematics.ToEuler(Place.LocalRotation)));
    }

    private static float3 Round(float3 place) => new(MathF.Round(place.X, 2), MathF.Round(place.Y, 2), MathF.Round(place.Z, 2));

    private static void Move(float pixels)
    {
        InputQueue.MovePointer(Pointer.Position + new float2(pixels, 0));
        FrameLoop.Run();
    }

    private static void TurnWheel(float notches)
    {
        InputQueue.TurnWheel(new(0, notches));
        FrameLoop.Run();
    }
}
