/*
 * Draws twenty-five workers with one instanced request and checks the picture under the name
 * "crowd". Matrices and frame numbers share an index, so places[i] and frames[i] belong to the
 * same worker. The request is made before gallery.Run, and the recorded draws are counted after
 * it.
 */
using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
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
        var model = Shelf.Find("worker").GetComponent<MovingModel>()!.Baked!;

        const int side = 5;
        var run = model.Clips.First(clip => clip.Name == "walk");
        var places = new float4x4[side * side];
        var frames = new float[places.Length];
        for (var i = 0; i < places.Length; i++)
        {
            // Index 7 is column 2 of row 1 and stands at (0, 0, -2). Its frame is run.First + 21 %
            // run.Count, and the remainder keeps it inside the clip.
            places[i] = float4x4.Transformation(new((i % side - 2) * 2, 0, (i / side - 2) * 2),
                Mathematics.FromEuler(new(0, 100, 0)), float3.One);
            // The first column stands, the others run, each a little later than the one before.
            frames[i] = i % side == 0 ? 0 : run.First + i * 3 % run.Count;
        }
        var block = new PropertyBlock();
        block.SetFloats(ShaderProperty.Id("_frame"), frames);
        DrawRequests.DrawInstanced(model.Mesh, 0, Palette.Shared.Material, places, block);
        gallery.Run();

        Assert.Single(Gallery.Device.Draws, draw => draw.Call.Mesh != Mesh.Quad);
        gallery.ShouldLookLike("crowd");
    }
}
