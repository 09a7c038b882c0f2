/*
 * Bakes the worker and a hand-made running clip into one mesh and material, then draws 25 copies
 * of it with a single instanced request. Each copy takes its pose from a frame number in the
 * property block. The test checks the number of draws first and the picture after.
 */
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public class CrowdTests
{
    [Fact]
    public void A_crowd_runs_each_in_its_own_pose_and_is_one_draw()
    {
        using var gallery = new Gallery();
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.ClearColour = Colour.FromHex("#5E7482");
        camera.FieldOfView = 24;
        camera.Transform.Rotation = Mathematics.FromEuler(new(40, -30, 0));
        camera.Transform.Position = camera.Transform.Forward * -26;
        var worker = Shelf.Put("worker");
        var model = BakedModel.Bake(worker, [new AnimationClip
        {
            Name = "run",
            Seconds = 0.8f,
            Tracks = [Swing("leg_left", 40), Swing("leg_right", -40), Swing("arm_left", -50), Swing("arm_right", 50)],
        }]);
        Lifetime.DestroyNow(worker);

        const int side = 5;
        var run = model.Clips[0];
        var places = new float4x4[side * side];
        var frames = new float[places.Length];
        for (var i = 0; i < places.Length; i++)
        {
            places[i] = float4x4.Transformation(new((i % side - 2) * 2, 0, (i / side - 2) * 2), Mathematics.FromEuler(new(0, 100, 0)), float3.One);
            // The first column stands, the others run, each a little later than the one before.
            frames[i] = i % side == 0 ? 0 : run.First + i * 3 % run.Count;
        }
        var block = new PropertyBlock();
        block.SetFloats(ShaderProperty.Id("_frame"), frames);
        DrawRequests.DrawInstanced(model.Mesh, 0, model.Material, places, block);
        gallery.Run();

        Assert.Single(Gallery.Device.Draws, draw => draw.Call.Mesh != Mesh.Quad);
        gallery.ShouldLookLike("crowd");
        Lifetime.DestroyNow(model);
    }

    /// <summary>
    /// The last key repeats the first and falls on the clip's 0.8 seconds, so the swing loops
    /// without a jump. Negative degrees put a limb half a cycle out of step with its partner.
    /// </summary>
    private static AnimationTrack Swing(string part, float degrees) => new()
    {
        Part = part,
        Value = AnimatedValue.Rotation,
        Keys = [new(0, new(degrees, 0, 0)), new(0.4f, new(-degrees, 0, 0)), new(0.8f, new(degrees, 0, 0))],
    };
}
