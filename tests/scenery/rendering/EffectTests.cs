/*
 * Draws screen effects over a small scene of three models and compares the frames with stored
 * pictures or with each other. The constructor puts up camera and models, and xUnit makes a new
 * object for each test, so every one begins with the same scene. A test adds the features it needs
 * through Add, runs the gallery for a frame and then looks at what was drawn. Features and the
 * quick setting live in the static pipeline, from where Dispose removes them.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Presentation;
using Framework.Rendering;

namespace Gallery.Tests.Rendering;

public sealed class EffectTests : IDisposable
{
    private readonly Gallery _gallery = new(480, 270);
    /// <summary>
    /// What Add has put into the pipeline, kept so that Dispose can take it out even if a test
    /// fails halfway.
    /// </summary>
    private readonly List<RendererFeature> _features = [];

    public EffectTests()
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.FieldOfView = 30;
        camera.ClearColour = Colour.FromHex("#5E7482");
        camera.Transform.Rotation = Mathematics.FromEuler(new(20, 0, 0));
        // Steps back by 12 along the view from (0, 1, 0), so that this point stays in the middle
        // whatever the angle.
        camera.Transform.Position = new float3(0, 1, 0) - camera.Transform.Forward * 12;
        foreach (var (model, x) in new[] { ("worker", -3f), ("energy_plant", 0.5f), ("tower_bolt", 3.6f) })
        {
            var thing = Shelf.Put(model);
            thing.Transform.Position = new(x, 0, 0);
            thing.Transform.Rotation = Mathematics.FromEuler(new(0, 180, 0));
        }
    }

    [Fact]
    public void A_blur_looks_the_same_computed_or_drawn()
    {
        Add(new BlitScreenFeature { BlitQueue = BlitQueue.BeforeUI, Event = InjectionPoint.AfterPostProcessing });
        _gallery.Run();
        var sharp = Gallery.Look();
        var shaders = new GameObject("Shaders");
        // Inactive while the shaders are handed over, so that the register is switched on with its
        // list already filled.
        shaders.SetActive(false);
        shaders.AddComponent<ShaderRegister>().computes = [ComputeShader.Find("GaussianBlur")!];
        shaders.SetActive(true);
        var blur = BlitScreenManager.Instance.AddSingleton<GaussianBlurSubpass>(BlitQueue.BeforeUI)!;
        blur.Weight = 1;
        blur.UseCompute = false;
        _gallery.Run();
        var drawn = Gallery.Look();

        blur.UseCompute = true;
        _gallery.Run();
        // The frame is already drawn, so the look below still shows the blur. Taken out before the
        // assertions, the pass can't outlive a failure.
        BlitScreenManager.Instance.RemovePass(blur);

        var computed = Gallery.Look();
        // Without this, two pictures that weren't blurred at all would pass the comparison below.
        Assert.True(DistanceOf(sharp, drawn) > 3, "Nothing was blurred.");
        Assert.InRange(DistanceOf(drawn, computed), 0, 0.5);
        _gallery.ShouldLookLike("blur");
    }

    [Theory]
    [InlineData("effects", false)]
    [InlineData("effects-quick", true)]
    public void Outlines_liquids_hot_air_and_a_border(string picture, bool isQuick)
    {
        Pipeline.IsQuick = isQuick;
        Add(new SSOutlineFeature());
        Add(new LiquidFeature());
        Add(new SSDistortionRenderingFeture());
        Add(new BoundRenderingFeature());
        // Marks the parts of the worker in the stencil. The effects further down are chosen by the
        // layers of their quads instead.
        Outline("worker");
        var vessel = PutQuad("Liquid", "Kelvor/Liquid", new(-1.4f, 0.6f, -1), 1);
        // Only the object and its material are wanted from the quad. Its mesh is replaced by the
        // pipe.
        vessel.Mesh = MakeVessel();
        PutQuad("Distortion", "Unlit", new(3.6f, 1.5f, -2), 1.6f).SharedMaterial!.Colour = new(0.9f, 0.5f, 0.5f, 1);
        PutQuad("BoundInner", "Unlit", new(0, 1, -1.5f), 8.6f).Transform.LocalScale = new(8.6f, 3.8f, 1);
        PutQuad("BoundOuter", "Unlit", new(0, 1, 5), 30).SharedMaterial!.Colour = Colour.Black;

        _gallery.Run();

        _gallery.ShouldLookLike(picture);
    }

    [Fact]
    public void The_edge_of_the_picture_flashes_when_the_base_is_struck()
    {
        Add(new BlitScreenFeature { BlitQueue = BlitQueue.BeforeUI, Event = InjectionPoint.AfterPostProcessing });
        _gallery.Run();
        var edge = new GameObject("Edge").AddComponent<ScreenEdge>();
        _gallery.Run();
        // Looked at with the edge already there but at rest, so that the comparison at the end
        // covers its idle state as well.
        var before = Gallery.Look();

        edge.Flash();
        _gallery.Run();
        _gallery.ShouldLookLike("struck");

        // One frame more than the whole ones that fit into the flash: 0.55 seconds at 0.1 a frame
        // would make 5 + 1 = 6, after which it is over.
        _gallery.Run((int)(edge.Seconds / Gallery.FrameSeconds) + 1);
        // Byte for byte, since a flash that has ended must leave no trace.
        Assert.Equal(before.Pixels, Gallery.Look().Pixels);
    }

    [Fact]
    public void A_line_goes_round_a_single_thing()
    {
        var manager = new OutlineManager();
        manager.Initialize();
        manager.OnStart();
        _gallery.Run();
        var plain = Gallery.Look();
        var parts = PartsOf("tower_bolt");
        var first = parts.ConvertAll(part => manager.RegisterOutline(Colour.Black, 9, part));
        first.ForEach(manager.UnRegisterOutlines);
        // Given back a second time on purpose, which must change nothing. An entry that became
        // free twice could be handed out to two parts.
        first.ForEach(manager.UnRegisterOutlines);
        var lines = parts.ConvertAll(part => manager.RegisterOutline(Colour.FromHex("#F2A93B"), 3, part));
        // The same entries come back, in any order and none twice, so what is given back is used
        // again. The black lines of 9 must not show in the picture either.
        Assert.Equal(first.ToHashSet(), [.. lines]);
        // Registrations are brought to the frame here, so this has to come after them and before
        // the run.
        manager.LateUpdate();
        _gallery.Run();
        _gallery.ShouldLookLike("outline");

        lines.ForEach(manager.UnRegisterOutlines);
        manager.LateUpdate();
        _gallery.Run();
        Assert.Equal(plain.Pixels, Gallery.Look().Pixels);
        manager.OnEnd();
        manager.Destroy();
    }

    public void Dispose()
    {
        // Features and the quick setting are static and would otherwise change the pictures of
        // later tests.
        _features.ForEach(Pipeline.Remove);
        Pipeline.IsQuick = false;
        _gallery.Dispose();
    }

    /// <summary>
    /// The average difference of two values at the same place, from 0 for equal pictures up to 255.
    /// </summary>
    private static double DistanceOf(Picture a, Picture b) => a.Pixels.Zip(b.Pixels, (x, y) => Math.Abs(x - y)).Average();

    private static void Outline(string model)
    {
        foreach (var part in PartsOf(model))
            part.Materials[0].SetInt(ShaderProperty.Id("_StencilWrite"), (int)StencilMask.Outline);
        var setter = new GameObject("Outline").AddComponent<SSOutlineSetter>();
        setter.OutlineColor = Colour.FromHex("#F2A93B");
        setter.InnerColor = Colour.FromHex("#F2A93B40");
        setter.Thickness = 4;
        // The setter was switched on when it was added, before it had colours and thickness. Off
        // and on again makes it take them over.
        setter.GameObject.SetActive(false);
        setter.GameObject.SetActive(true);
    }

    /// <summary>
    /// Finds the model among the roots of the base scene by its name and throws if it isn't there.
    /// The constructor has put up the three that can be asked for.
    /// </summary>
    private static List<MeshRenderer> PartsOf(string model)
    {
        var parts = new List<MeshRenderer>();
        Scenes.Base.Roots.First(root => root.Name == model).GetComponentsInChildren(parts);
        return parts;
    }

    /// <summary>
    /// The layer also gives the object its name. Each quad gets a material of its own, so a caller
    /// may change the colour without touching others.
    /// </summary>
    private static MeshRenderer PutQuad(string layer, string shader, float3 place, float size)
    {
        var quad = new GameObject(layer) { Layer = Layers.Find(layer) }.AddComponent<MeshRenderer>();
        (quad.Mesh, quad.SharedMaterial) = (Mesh.Quad, new(Shader.Find(shader)!));
        quad.Transform.Position = place;
        quad.Transform.LocalScale = new(size);
        return quad;
    }

    /// <summary>A pipe with twelve sides, filled up to the middle.</summary>
    private static Mesh MakeVessel()
    {
        const int sides = 12;
        var positions = new List<float3>();
        var normals = new List<float3>();
        var indices = new List<int>();
        // Goes round to 12 inclusive. The thirteenth pair lies on the first, so the last side
        // needs no jump back to index 0. That makes 26 corners.
        for (var i = 0; i <= sides; i++)
        {
            var (x, z) = (MathF.Sin(i * MathF.Tau / sides), MathF.Cos(i * MathF.Tau / sides));
            // Even indices are at the bottom and odd ones at the top, each with a normal pointing
            // outwards. The first side thus uses the triangles 0, 3, 1 and 3, 0, 2, and all twelve
            // need 72 indices.
            positions.AddRange([new(x * 0.5f, 0, z * 0.5f), new(x * 0.5f, 2, z * 0.5f)]);
            normals.AddRange([new(x, 0, z), new(x, 0, z)]);
            if (i < sides)
                indices.AddRange([i * 2, i * 2 + 3, i * 2 + 1, i * 2 + 3, i * 2, i * 2 + 2]);
        }
        var vessel = new Mesh { Name = "Vessel", Positions = positions.ToArray(), Normals = normals.ToArray() };
        vessel.SetIndices(indices.ToArray());
        return vessel;
    }

    private void Add(RendererFeature feature)
    {
        _features.Add(feature);
        Pipeline.Add(feature);
    }
}
