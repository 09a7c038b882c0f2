/*
 * Checks how figures of the same looks are gathered into instanced draws, and how they are
 * animated, coloured and turned. Load brings a template through the catalogue and the resource
 * manager, Put makes an instance of it and places it, and Draw runs the manager and one frame and
 * returns what the device recorded. The tests then read the matrices and the flat shader arrays of
 * those draws, where the values of one instance follow those of the one before. Templates are
 * either a single triangle from OnePart or the animated tower from MakeTower.
 */
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Engine.Tests;
using Framework.Assets;
using Framework.Base;
using Framework.Presentation;
using Framework.Tests.Rendering;
using Framework.World;
using Tests.Shared;

namespace Framework.Tests.Presentation;

public sealed class CrowdTests : IDisposable
{
    /// <summary>
    /// The arrays of a recorded draw are looked up by these ids.
    /// </summary>
    private static readonly int Colours = ShaderProperty.Id("_BaseColor"),
        Rims = ShaderProperty.Id("_RimColor"), Frames = ShaderProperty.Id("_frame");

    private readonly RenderingStage _stage = new();
    private readonly TestCatalog _catalog = new();
    private readonly InstancingRendererManager _manager = new();
    /// <summary>
    /// What Load has taken from the resource manager, kept so that Dispose can give it back.
    /// </summary>
    private readonly List<AppearanceAsset> _loaded = [];

    public CrowdTests() => _manager.Initialize();

    public void Dispose()
    {
        // The manager goes first, as its instances use the assets that are recycled next; the
        // catalogue and the stage, on which these rest, go last.
        _manager.Destroy();
        _loaded.ForEach(ResManager.Instance.RecycleRes);
        _catalog.Dispose();
        _stage.Dispose();
    }

    [Fact]
    public void A_crowd_is_one_draw_for_each_1023_and_everyone_keeps_their_own_colour()
    {
        var asset = Load(new OnePart("rock", Colour.White).Template);
        var all = Enumerable.Range(0, 1025).Select(i =>
        {
            var one = Put(asset, new(i, 0, 0));
            // The red value carries the index, so that a draw tells which instances it holds.
            one.GetRenderer<InstancingEntityStandard>(0)!.Color = new(i, 0, 0, 1);
            return one;
        }).ToArray();
        // Of 1025 one is hidden, which leaves 1024: a full draw with numbers 1 to 1023 and a
        // second one that holds number 1024 alone.
        all[0].Visible = false;

        var draws = Draw();
        Assert.Equal([1023, 1], draws.Select(draw => draw.Call.Count));
        Assert.Equal(1, draws[0].Matrices[0].Translation.X);
        Assert.Equal(1023, draws[0].Matrices[^1].Translation.X);
        Assert.Equal([1f, 1024f], draws.Select(draw => draw.Arrays[Colours][0]));

        // One fewer makes 1023, which just fits into a single draw again.
        _manager.Remove(all[1]);
        Assert.Equal(1023, Assert.Single(Draw()).Call.Count);
    }

    [Fact]
    public void Parts_that_differ_only_in_colour_share_a_renderer_and_a_lost_one_moves_no_other()
    {
        var (red, blue) = (new OnePart("red", new(1, 0, 0, 1)), new OnePart("blue", new(0, 0, 1, 1)));
        // The two now have the same mesh, and their materials differ in nothing but the colour.
        blue.Renderer.Mesh = red.Renderer.Mesh;
        var other = new OnePart("other", Colour.White);
        Put(Load(red.Template), default);
        Put(Load(other.Template), default);
        Put(Load(blue.Template), default);

        // Red and blue stand side by side in the first draw, four floats each, although another
        // model was put between them.
        Assert.Equal([1f, 0, 0, 1, 0, 0, 1, 1], Draw()[0].Arrays[Colours]);

        // The renderer that red and blue share loses its material, so neither of them is drawn any
        // more. The others must keep their own place, and a new one must still find room.
        Lifetime.DestroyNow(red.Renderer.SharedMaterial!);
        Put(Load(new OnePart("late", Colour.White).Template), default);
        Assert.Equal(["other", "late"], Draw().Select(draw => draw.Call.Mesh.Name));
    }

    [Fact]
    public void Figures_move_in_one_piece_aim_and_take_their_points_along()
    {
        // Base and head arrive as one mesh in one draw, since the parts are moved by the shader's
        // animation and not as objects.
        var tower = Put(Load(MakeTower()), default);
        var idle = Assert.Single(Draw());
        Assert.Equal("tower", idle.Call.Mesh.Name);
        Assert.True(idle.Call.Material.IsKeywordEnabled("SKINNING_ANIMATION"));
        Assert.False(idle.Call.Material.IsKeywordEnabled("_RIM"));

        tower.GetRenderer<InstancingEntityStandard>(0)!.Rim = new(1, 1, 1, 0.5f);
        // This turns forward, +Z, to -X. The muzzle, 2 before the head, therefore ends at 5 - 2 =
        // 3 across, while the body keeps its own rotation.
        var left = Mathematics.FromEuler(new(0, -90, 0));
        tower.Update(0.1f, new(5, 0, 0), Quaternion.Identity, float3.One, left, AppearanceOptions.FX | AppearanceOptions.HeadRotation);
        var aiming = Assert.Single(Draw());
        tower.Update(0.1f, new(5, 0, 0), Quaternion.Identity, float3.One, left, AppearanceOptions.FX | AppearanceOptions.HeadRotation);
        // The muzzle is 2 before a head at a height of 3.
        ShouldBeNear(new(3, 3, 0), tower[DummyId.SHOOT].Position);
        // The model has no point of this name, so the figure itself is given in its place, with
        // its own position.
        Assert.Equal(new float3(5, 0, 0), tower[DummyId.WEAPON].Position);
        Assert.Equal(tower, tower[DummyId.WEAPON]);
        Assert.True(aiming.Call.Material.IsKeywordEnabled("_RIM"));
        // A rim has four floats, and the fourth is the strength that was set above. A rim also
        // switches the keyword on, which was off while the tower was idle.
        Assert.Equal(0.5f, aiming.Arrays[Rims][3]);
        Assert.NotEqual(idle.Arrays[Frames], aiming.Arrays[Frames]);
    }

    [Fact]
    public void One_that_stands_in_for_another_has_its_colours_meanwhile()
    {
        var asset = Load(MakeTower());
        var (own, other) = (Put(asset, default), Put(asset, default));
        own.GetRenderer<InstancingEntityStandard>(0)!.Rim = new(1, 0, 0, 0.5f);
        // The borrowed rim shows in the draw but does not replace the one that the figure has
        // itself: null brings its 0 back.
        other.TakeColours(own);
        Assert.Equal([0.5f, 0.5f], FindRims());
        other.TakeColours(null);
        Assert.Equal([0.5f, 0], FindRims());

        // Cuts the flat array into one rim for each figure and keeps the fourth value, in the
        // order in which they were put.
        float[] FindRims() => [.. Assert.Single(Draw()).Arrays[Rims].Chunk(4).Select(rim => rim[3])];
    }

    [Fact]
    public void Figures_of_a_kind_do_not_move_in_step()
    {
        var asset = Load(MakeTower());
        for (var i = 0; i < 5; i++)
            Put(asset, new(i, 0, 0));
        var frames = Assert.Single(Draw()).Arrays[Frames];
        // Five figures were started alike and updated by the same time. If they began at the same
        // point of the clip, equal values would turn up here.
        Assert.Equal(frames.Length, frames.Distinct().Count());
    }

    [Fact]
    public void A_copy_of_a_figure_has_an_animator_with_the_same_triggers()
    {
        // A clone is played by its own animator on real objects, outside the manager. It must be
        // started and destroyed here, for nothing else knows of it.
        var copy = new CommonAppearance(Load(MakeTower()).Clone());
        copy.Start();
        _stage.Run();
        Assert.Equal("Idle", copy.Animator!.Now.Name);
        copy.Animator.SetTrigger(Animator.Id("Attack"));
        _stage.Run();
        Assert.Equal("Attack", copy.Animator.Now.Name);
        // Half a turn of the head brings the muzzle from z = 2 to z = -2, while the height of 3
        // stays.
        copy.Update(0, default, Quaternion.Identity, float3.One, Mathematics.FromEuler(new(0, 180, 0)), AppearanceOptions.HeadRotation);
        ShouldBeNear(new(0, 3, -2), copy.Dummys![DummyId.SHOOT].Position);
        copy.Destroy();
    }

    [Fact]
    public void A_frame_of_a_crowd_makes_no_garbage()
    {
        var asset = Load(MakeTower());
        var crowd = Enumerable.Range(0, 50).Select(i => Put(asset, new(i, 0, 0))).ToArray();
        // Keeping a record of the draws would itself take memory and spoil the measurement.
        _stage.Device.IsRecording = false;
        // The first rounds let buffers grow and code be compiled, so that what is measured is a
        // steady frame.
        for (var i = 0; i < 100; i++)
            Move();
        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 100; i++)
                Move();
        });

        // One frame of a walking crowd. It calls the manager and the frame loop itself, because
        // Draw would build a list for its result.
        void Move()
        {
            foreach (var one in crowd)
            {
                one.Update(0.02f, one.Position + new float3(0, 0, 0.1f), Quaternion.Identity,
                    float3.One, Quaternion.Identity, AppearanceOptions.Role);
                one.Animator!.Update(0.02f);
            }
            _manager.LateUpdate();
            FrameLoop.Run();
        }
    }

    /// <summary>
    /// An instance must be added and started before its first update, which also gives it its
    /// place; until then it has no position of its own to draw at.
    /// </summary>
    private InstancingAppearance Put(AppearanceAsset asset, float3 place)
    {
        var one = _manager.CreateInstance(asset);
        _manager.Add(one);
        one.Start();
        one.Update(0.02f, place, Quaternion.Identity, float3.One, Quaternion.Identity, AppearanceOptions.FX);
        return one;
    }

    /// <summary>
    /// LateUpdate comes before the frame, as it hands over the instances that the frame then draws.
    /// Draws of the plain quad are left out, since they belong to no figure.
    /// </summary>
    private List<RecordedDraw> Draw()
    {
        _manager.LateUpdate();
        _stage.Run();
        return [.. _stage.Device.Draws.Where(draw => draw.Call.Mesh != Mesh.Quad)];
    }

    private AppearanceAsset Load(GameObject template)
    {
        // The name of the template is the key it is loaded by, so templates that are used side by
        // side in a test have different names.
        _catalog.Provide(template.Name, template);
        _loaded.Add(ResManager.Instance.GetResAsync<AppearanceAsset>(template.Name).GetResult()!);
        return _loaded[^1];
    }

    private static void ShouldBeNear(float3 expected, float3 actual) =>
        Assert.True(float3.Distance(expected, actual) < 0.001f, $"{actual} is not {expected}.");

    /// <summary>
    /// Builds the tower from text the way assets are made. The clips come first, because the model
    /// refers to them and gets them from the resolver both when it is packed and when it is
    /// created. The head hangs below ROTATION_Y at a height of 3 and SHOOT sits 2 before it, which
    /// gives the positions that the tests expect.
    /// </summary>
    private static GameObject MakeTower()
    {
        const string clips = """
            { "clips": { "idle": { "seconds": 1, "loops": true, "parts": { "base": { "size": [[0, 1], [0.5, 1], [1, 1]] } } },
              "attack": { "seconds": 0.5, "hit": 0.5, "parts": { "base": { "size": [[0, 1], [0.5, 1.1], [1, 1]] } } } } }
            """;
        const string model = """
            { "about": "", "clips": "tower", "tiles": [1, 1], "parts": [
              { "name": "base", "shapes": [{ "box": [1, 3, 1], "color": "stone" }] },
              { "name": "ROTATION_Y", "parent": "base", "at": [0, 3, 0] },
              { "name": "head", "parent": "ROTATION_Y", "shapes": [{ "box": [0.2, 0.2, 2], "at": [0, 0, 1], "color": "steel" }] },
              { "name": "SHOOT", "parent": "head", "at": [0, 0, 2] } ] }
            """;
        var (clipKind, modelKind) = (AssetKind.Find(".clips")!, AssetKind.Find(".model")!);
        var set = new OneAsset(clipKind.Create(clipKind.Prepare(Encoding.UTF8.GetBytes(clips), "tower.clips"), new OneAsset(null)));
        return (GameObject)modelKind.Create(
            modelKind.Prepare(modelKind.Pack(Encoding.UTF8.GetBytes(model), "tower.model", set), "tower.model"), set);
    }

    /// <summary>
    /// Answers whatever is asked for with the same asset. That suits a model whose one reference is
    /// its clips; a second reference would get the clips as well.
    /// </summary>
    private sealed class OneAsset(EngineObject? asset) : IAssetResolver
    {
        public string FindGuid(AuthoredValue reference) => reference.Text;

        public EngineObject? Find(AuthoredValue reference, Type type) => asset;
    }

    /// <summary>A model with one part.</summary>
    private sealed class OnePart
    {
        public OnePart(string name, float4 colour)
        {
            // The renderer sits on a child of the template. Mesh and material are made anew for
            // each model, so two of them share a draw only after a test has given them the same
            // mesh.
            Template = GameObject.CreateTemplate(name);
            Renderer = new GameObject("part", Template).AddComponent<MeshRenderer>();
            (Renderer.Mesh, Renderer.SharedMaterial) =
                (new() { Name = name, Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!) { Colour = colour });
        }

        public GameObject Template { get; }
        public MeshRenderer Renderer { get; }
    }
}
