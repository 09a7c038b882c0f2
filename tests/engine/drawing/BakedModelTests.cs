using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Drawing;

public class BakedModelTests
{
    [Fact]
    public void Each_part_keeps_its_place_its_light_and_its_front_even_where_it_is_mirrored()
    {
        var model = GameObject.CreateTemplate("crab");
        foreach (var (name, scale) in new[] { ("right", 1f), ("left", -1f) })
        {
            var claw = new GameObject(name, model).AddComponent<MeshRenderer>();
            (claw.Mesh, claw.SharedMaterial, claw.Transform.LocalScale) = (DrawingStage.NewMesh("claw"), DrawingStage.NewMaterial(), new(scale, 1, 1));
            claw.Mesh.Uv2 = [new(0.5f, 0), new(0.5f, 0), new(0.5f, 0)];
        }

        var baked = BakedModel.Bake(model, []).Mesh;

        Assert.Equal([new(0, 0, 0), new(0, 1, 0), new(1, 0, 0), new(0, 0, 0), new(0, 1, 0), new(-1, 0, 0)], baked.Positions.ToArray());
        Assert.Equal([new(0.5f, 0), new(0.5f, 0), new(0.5f, 0), new(0.5f, 1), new(0.5f, 1), new(0.5f, 1)], baked.Uv2.ToArray());
        for (var i = 0; i < 6; i += 3)
        {
            var (a, b, c) = (baked.Positions[baked.Indices[i]], baked.Positions[baked.Indices[i + 1]], baked.Positions[baked.Indices[i + 2]]);
            Assert.True(Mathematics.Cross(b - a, c - a).Z < 0, "It is clockwise from the front.");
        }
    }
}
