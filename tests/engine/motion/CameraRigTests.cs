/*
 * Checks that a camera with a rig takes its place and lens from the virtual camera with the
 * highest priority. The constructor gives the scene's camera its rig, the tests add virtual
 * cameras, and each frame then moves the real camera. The first choice applies at once, while a
 * later change blends over time.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Tests.Objects;

namespace Engine.Tests.Motion;

public sealed class CameraRigTests : Stage
{
    private readonly Camera _camera = new GameObject("camera").AddComponent<Camera>();

    public CameraRigTests() => _camera.GameObject.AddComponent<CameraRig>();

    private static VirtualCamera Add(string name, int priority, float3 position)
    {
        var camera = new GameObject(name).AddComponent<VirtualCamera>();
        camera.Priority = priority;
        camera.Transform.Position = position;
        return camera;
    }

    [Fact]
    public void The_camera_stands_where_the_highest_priority_is_and_glides_to_the_next()
    {
        var main = Add("main", int.MaxValue, new(0, 10, 0));
        main.Lens.FieldOfView = 30;
        var near = Add("near", 0, new(0, 2, 0));
        RunFrame();
        Assert.Equal(new float3(0, 10, 0), _camera.Transform.Position);
        Assert.Equal(30f, _camera.FieldOfView);

        main.Priority = 0;
        near.Priority = int.MaxValue;
        // A frame without time lets the rig notice the new priorities, so the blend starts here
        // and the next half second counts in full.
        RunFrame(0);
        this.Play(0.5);
        // Half-way, the height is between 10 and 2, so 6, and the field of view between 30 and the
        // other lens's 60, so 45.
        Assert.Equal(6, _camera.Transform.Position.Y, 1e-3f);
        Assert.Equal(45, _camera.FieldOfView, 1e-2f);
        this.Play(0.6);
        Assert.Equal(new float3(0, 2, 0), _camera.Transform.Position);
        Assert.Equal(60f, _camera.FieldOfView);
    }

    [Fact]
    public void It_follows_one_thing_and_looks_at_another_until_they_are_gone()
    {
        var hero = new GameObject("hero").Transform;
        var tower = new GameObject("tower").Transform;
        tower.Position = new(0, 0, 10);
        var camera = Add("near", 1, default);
        camera.Follow = hero;
        camera.FollowOffset = new(0, 10, 0);
        camera.LookAt = tower;
        RunFrame();
        Assert.Equal(new float3(0, 10, 0), _camera.Transform.Position);
        // From 10 above the origin to a tower 10 ahead, the view drops by 45 degrees.
        Assert.Equal(45, Mathematics.ToEuler(_camera.Transform.Rotation).X, 1e-3f);

        hero.Position = new(4, 0, 0);
        RunFrame(0.05);
        // Following is damped: after one short frame the camera has left 0 but hasn't reached 4.
        Assert.InRange(_camera.Transform.Position.X, 0.1f, 3.9f);
        this.Play(3);
        Assert.Equal(4, _camera.Transform.Position.X, 1e-3f);

        Lifetime.DestroyNow(hero.GameObject);
        Lifetime.DestroyNow(tower.GameObject);
        // Also lets four seconds pass with both targets destroyed; the camera must stay where it
        // last was.
        this.AssertNoGarbage();
        Assert.Equal(4, _camera.Transform.Position.X, 1e-3f);
    }
}
