/*
 * Builds two triangles, one of them mirrored, under an inactive parent, joins them by activating
 * it, and reads the single recorded draw back to check its places, winding, normals and glow.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Framework.Tests.Rendering;

public sealed class SceneryTests : IDisposable
{
    private readonly RenderingStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Joined_things_stay_where_they_are_and_face_as_they_did()
    {
        var scenery = new GameObject("Scenery");
        // Stays inactive until both children and JoinedScenery are there, so that activation meets
        // the finished set.
        scenery.SetActive(false);
        scenery.Transform.Position = new(0, 0, 5);
        var paint = new Material(Shader.Find("Lit")!);
        foreach (var (x, scale) in new[] { (-1f, 1f), (1f, -1f) })
        {
            var thing = _stage.Put(new(x, 0, 5));
            thing.SharedMaterial = paint;
            thing.Transform.LocalScale = new(scale, 1, 1);
            // The child already stands at its world place and has to keep it: taken as local to
            // the parent, its z of 5 would become 10.
            thing.Transform.Parent = scenery.Transform;
            thing.GameObject.AddComponent<DimmedLights>().Glow = 0.5f;
            thing.Mesh!.Normals = [new(0, 0, -1), new(0, 0, -1), new(0, 0, -1)];
            thing.Mesh.Uv2 = [new(1, 0), new(1, 0), new(1, 0)];
        }
        scenery.AddComponent<JoinedScenery>();
        scenery.SetActive(true);

        _stage.Run();
        var drawn = Assert.Single(_stage.Device.Draws, draw => draw.Call.Material == paint);

        var mesh = drawn.Call.Mesh;
        var places = mesh.Positions.ToArray().Select(drawn.Matrices[0].Point).ToArray();
        // The second triangle is mirrored about x = 1, so its corner at local x = 1 lands at 0.
        Assert.Equal([new(-1, 0, 5), new(-1, 1, 5), new(0, 0, 5), new(1, 0, 5), new(1, 1, 5), new(0, 0, 5)], places);
        for (var i = 0; i < 6; i += 3)
        {
            var (a, b, c) = (places[mesh.Indices[i]], places[mesh.Indices[i + 1]], places[mesh.Indices[i + 2]]);
            // A scale of -1 reverses the winding. With indices 0, 1, 2 left as they are, the
            // second triangle's cross product would have z = 1 instead of -1, so the join has to
            // reorder them.
            Assert.True(Mathematics.Cross(b - a, c - a).Z < 0, "It is clockwise as the camera sees it.");
        }
        Assert.All(mesh.Normals.ToArray(), normal => Assert.Equal(new(0, 0, -1), normal));
        Assert.All(mesh.Uv2.ToArray(), glow => Assert.Equal(0.5f, glow.X));
    }
}
