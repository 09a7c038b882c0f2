/*
 * Tests how models and particles are shown in screens, by what the recording device was told to
 * draw and by the state of the stage. A UiFXImage plays its asset through the UiFXWorld of its
 * scene: models stand between canvases or are drawn on a shared sheet, and particles become part
 * of the canvas. Stopped models are kept and handed out again, so several tests play, stop and
 * play once more. The pipeline starts with the device before anything is drawn and stops after the
 * stage is disposed. To look at a single frame, tests call Forget and then Run.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;
using Framework.App;
using Framework.Assets;
using Framework.Ui;
using Tests.Shared;

namespace Framework.Tests.Ui;

/// <summary>Models and particles in the screens of a scene. The screen is 1920 by 1080, and 14.4 units of the world high.</summary>
public sealed class ScreenModelTests : IDisposable
{
    private const string Hero = "hero-guid", Smoke = "smoke-guid";

    private readonly UiStage _stage = new();
    private readonly RecordingDevice _device = new();
    private readonly UiFXWorld _world;
    private readonly UiFXImage _image;

    public ScreenModelTests()
    {
        Pipeline.Start(_device);
        _stage.Catalog.Provide(Hero, () => MakeHero());
        _world = _stage.Focus.GetComponent<UiFXWorld>()!;
        _image = AddImage(UiFXType.Normal);
    }

    public void Dispose()
    {
        _stage.Dispose();
        Pipeline.Stop();
    }

    [Theory]
    [InlineData(UiFXType.AbsoluteBottom, 0)]
    [InlineData(UiFXType.RelativeBottom, 39)]
    [InlineData(UiFXType.RelativeTop, 41)]
    [InlineData(UiFXType.Normal, 60)]
    [InlineData(UiFXType.AbsoluteTop, 32767)]
    public void A_model_is_drawn_at_its_depth_also_when_it_was_shown_at_another_before(UiFXType type, int order)
    {
        // Played once as Normal and put away, so that the model below is a used one whose old
        // order must not stay.
        _image.Play(Hero);
        var model = _world.GetComponent<UiFX>()!.Appearance;
        _image.Stop();

        // The mount is at 40 and the image at 60. The relative types give 40 - 1 = 39 and 40 + 1 =
        // 41, Normal takes 60 itself, and the absolute ones take the ends, 0 and 32767, the
        // largest short.
        _image.DepthParent = new UiMount { Depth = 40 };
        _image.Type = type;
        _image.Play(Hero);
        // Set after Play, so a model that is already shown has to follow the change.
        _image.Depth = 60;

        Assert.Same(model, _world.GetComponent<UiFX>()!.Appearance);
        var group = model!.GameObject.GetComponentInParent<SortingGroup>()!;
        Assert.Equal(order, group.Order);
        Assert.Equal(Layers.Find("UI"), model.GameObject.Layer);
        Assert.True(group.IsActiveAndEnabled);
    }

    [Fact]
    public void A_model_stands_between_the_canvases_where_its_image_is()
    {
        foreach (var order in (int[])[10, 30])
        {
            var panel = UiStage.Place<Image>(_stage.Root.GameObject, 0, 0, order, 10);
            var canvas = panel.GameObject.AddComponent<UiCanvas>();
            canvas.HasOwnSorting = true;
            canvas.SortingOrder = order;
        }
        _image.Depth = 20;
        _image.Transform.LocalPosition = new(150, -75, 0);
        _image.Play(Hero);
        _image.SetScaleRate(2);
        _device.Forget();
        _stage.Run();

        // Draws of the plain quad are left out. The rest must come in the order of depth: 10, 20,
        // 30.
        var drawn = _device.Draws.Where(draw => draw.Call.Mesh != Mesh.Quad).ToList();
        Assert.Equal(["Canvas", "hero", "Canvas"], drawn.Select(draw => draw.Call.Mesh.Name));
        // Column c3 holds the place: 150 / 75 = 2 and -75 / 75 = -1. Column c0 is the x axis of
        // the model, which half a turn makes negative and the scale rate makes 2 long.
        var place = drawn[1].Matrices[0];
        // 75 pixels are a unit. The model has turned to the viewer.
        Assert.Equal(2, MathF.Round(place.c3.X, 3));
        Assert.Equal(-1, MathF.Round(place.c3.Y, 3));
        Assert.Equal(-2, MathF.Round(place.c0.X, 3));
    }

    [Fact]
    public void The_next_one_who_shows_a_model_gets_the_same_without_the_old_colours()
    {
        var colour = ShaderProperty.Id("_BaseColor");
        var shown = new List<AppearanceAsset>();
        _image.OnFXLoadComplete = shown.Add;
        _image.Play(Hero);
        // Spoils the shown copy, so the white further down can only come from a reset.
        shown[0].Meshes[0].Materials[0].SetColour(colour, Colour.Black);
        var second = AddImage(UiFXType.Normal);
        second.OnFXLoadComplete = shown.Add;
        second.Play(Hero);
        Assert.NotSame(shown[0], shown[1]);

        // Stopping hides the model and keeps it for the next Play, which adds the third entry to
        // the list.
        _image.Stop();
        Assert.False(shown[0].GameObject.IsActiveInHierarchy);
        _image.Play(Hero);

        Assert.Same(shown[0], shown[2]);
        Assert.True(shown[2].GameObject.IsActiveInHierarchy);
        Assert.Equal(Colour.White, shown[2].Meshes[0].Materials[0].GetColour(colour));
        // Three plays and two models, yet the asset was loaded once.
        Assert.Single(_stage.Catalog.Loads, Hero);
    }

    [Fact]
    public void Nothing_is_left_of_the_models_of_a_scene_that_has_gone()
    {
        var held = _stage.Catalog.Held.Count;
        _image.Play(Hero);
        var idle = AddImage(UiFXType.RenderTexture);
        idle.Play(Hero);
        // When the scene goes, one model is in use and one is put away, so both kinds have to be
        // cleaned up.
        idle.Stop();
        var roots = Scenes.Base.Roots.Count(root => root.Name is "FXRoot");
        SceneManager.Instance!.RunAsync("Combat");
        _stage.Run(2);

        Assert.True(Lifetime.IsMissing(_world.FXRoot));
        Assert.Equal(held, _stage.Catalog.Held.Count);
        // The earlier count was of FXRoot alone. This one takes in hero as well, so a model left
        // loose among the roots makes the numbers differ.
        Assert.Equal(roots, Scenes.Base.Roots.Count(root => root.Name is "FXRoot" or "hero"));
    }

    [Fact]
    public void A_model_that_comes_after_its_image_has_closed_waits_for_the_next()
    {
        var shown = 0;
        _image.OnFXLoadComplete = _ => shown++;
        // Nothing is provided under this name, so Play has to wait and Stop comes before the
        // model.
        _image.Play("late-guid");
        _image.Stop();
        _stage.Catalog.Answer("late-guid", MakeHero());
        _stage.Run();
        Assert.Equal(0, shown);
        // No new answer is given: the model that came late was kept, and it is shown within this
        // call.
        _image.Play("late-guid");
        Assert.Equal(1, shown);
    }

    [Fact]
    public void A_model_that_comes_after_its_scene_has_gone_leaves_nothing()
    {
        _image.Play("late-guid");
        _image.Stop();
        SceneManager.Instance!.RunAsync("Combat");
        _stage.Run(2);
        // Lines from the change of scene are dropped, so that only what the late answer adds is
        // checked.
        _stage.Journal.Errors.Clear();
        _stage.Catalog.Answer("late-guid", MakeHero());
        _stage.Run(2);

        Assert.Empty(_stage.Journal.Errors);
        Assert.DoesNotContain(Scenes.Base.Roots, root => root.Name is "hero");
    }

    /// <summary>
    /// Against 1080 by 1920, a screen of 1080 by 2400 is narrower by 1920 / 2400 = 0.8. The rate
    /// that was set is multiplied by this, 0.8 * 3 = 2.4, and stays 3 where the image does not
    /// adapt.
    /// </summary>
    [Theory]
    [InlineData(1080, 2400, true, 0.8f)]
    [InlineData(1080, 1920, true, 1)]
    [InlineData(1080, 2400, false, 1)]
    public void Models_are_smaller_on_narrow_screens_where_they_are_to_adapt(int width, int height, bool adapts, float rate)
    {
        _device.WindowSize = (width, height);
        _stage.Run();
        _image.AutoAdaptionScale = adapts;
        _image.Play(Hero);
        _image.SetScaleRate(3);
        Assert.Equal(rate * 3, _world.GetComponent<UiFX>()!.ScaleRate, 4);
    }

    [Fact]
    public void Cells_of_a_sheet_are_taken_from_the_lower_left_on()
    {
        // Only whole cells count: 100 / 16 gives 6 and 50 / 16 gives 3, so there are 18.
        var cells = new UiFXSheet.Elements(new(100, 50), 16);
        Assert.Equal(6u, cells.NumX);
        Assert.Equal(3u, cells.NumY);
        Assert.Equal(18u, cells.NumUseful);
        Assert.True(cells.FindSpace(2, 2, out var x, out var y));
        // FindSpace only looks; this call takes the place, and 18 - 4 = 14 cells are left. The
        // searches below are not followed by it, so two of them get the same place, x 2.
        cells.SetAreaUseful(x, y, 2, 2, false);
        Assert.Equal(0u, x);
        Assert.Equal(0u, y);
        Assert.Equal(14u, cells.NumUseful);
        Assert.True(cells.FindSpace(2, 2, out x, out y));
        Assert.Equal(2u, x);
        Assert.Equal(0u, y);
        Assert.True(cells.FindSpace(2, 1, out x, out y));
        Assert.Equal(2u, x);
        Assert.Equal(0u, y);
        // Wider than the 6 cells of the sheet. Both places are then the largest uint, so the
        // result has to be checked before they are used.
        Assert.False(cells.FindSpace(7, 1, out x, out y));
        Assert.Equal(uint.MaxValue, x);
        Assert.Equal(uint.MaxValue, y);
        cells.SetAreaUseful(0, 0, 2, 2, true);
        Assert.True(cells.FindSpace(6, 3, out x, out y));
    }

    [Fact]
    public void The_sheet_grows_with_what_is_shown_on_it_and_each_effect_has_a_picture_of_its_own()
    {
        // At 32 / 0.64 = 50 pixels a unit, this model is 30 by 15. It stands in the middle of 32
        // by 16 pixels, which leaves margins of 1 and 0.5.
        _stage.Catalog.Provide("small-guid", () => MakeHero(size: new(0.6f, 0.3f)));
        var first = _world.Play("small-guid", UiFXType.RenderTexture);
        // 32 pixels are 0.64 units: one over the other.
        var second = _world.Play("small-guid", UiFXType.RenderTexture);
        Assert.Equal((32, new Rect(1, 0.5f, 30, 15)), Look(first));
        Assert.Equal((32, new Rect(1, 16.5f, 30, 15)), Look(second));

        // Two areas of 32 by 16 have filled the sheet, so the third makes it grow to a width of
        // 64.
        var third = _world.Play("small-guid", UiFXType.RenderTexture);
        var rects = new[] { first, second, third }.Select(effect => Look(effect).Rect).ToList();
        Assert.Equal(64, Look(third).Width);
        Assert.Equal(3, rects.Distinct().Count());

        _world.Stop(second);
        Assert.Null(_world.GetSprite(second));
        Assert.Contains("Cannot find UiFx MapObject", _stage.Journal.ReadError(), StringComparison.Ordinal);
        Assert.Equal(rects[1], Look(_world.Play("small-guid", UiFXType.RenderTexture)).Rect);

        static float Round(float pixels) => MathF.Round(pixels, 1);

        (int Width, Rect Rect) Look(UiFX effect)
        {
            var sprite = _world.GetSprite(effect)!;
            // The coordinates are a share of the texture's width, so they have to match the
            // present texture after the sheet has grown.
            Assert.Equal(sprite.Rect.X / sprite.Texture.Width, sprite.GetOuterUV().X);
            var rect = sprite.Rect;
            return (sprite.Texture.Width, new(Round(rect.X), Round(rect.Y), Round(rect.Width), Round(rect.Height)));
        }
    }

    [Fact]
    public void Particles_are_a_part_of_the_canvas_that_costs_no_memory_while_it_stands()
    {
        _stage.Catalog.Provide(Smoke, () => MakeSmoke());
        var behind = UiStage.Place<Image>(_stage.Root.GameObject, 0, 0, 1920, 1080);
        var image = AddImage(UiFXType.BakedMesh);
        image.Transform.LocalPosition = new(150, 0, 0);
        image.Play(Smoke);
        _stage.Run(2);

        var particles = image.Transform.GetChild(0).GetComponent<UiParticleRenderer>()!;
        _device.Forget();
        _stage.Run();
        var drawn = Assert.Single(_device.Draws, draw => draw.Call.Material.Name == "UI/Particles");
        // One particle is a quad, so its corners are the last four positions. Whatever shares the
        // mesh comes before them.
        var part = drawn.Call.Mesh.Positions.ToArray()[^4..];
        // One unit is 75 pixels. The smoke rises 2 units above its object, in the middle of the screen and 150 pixels to the right.
        Assert.Equal(1110 - 37.5f, part.Min(at => at.X));
        Assert.Equal(540 + 150 - 37.5f, part.Min(at => at.Y));
        Assert.False(particles.IsHit(new(1110, 690)));
        Assert.Equal(behind.GameObject, UiEventSystem.FindHit(new(1110, 690))?.GameObject);

        // What the device records would count as memory too, so recording stops, and 30 frames
        // pass before the measure to let the stage settle.
        _device.IsRecording = false;
        _stage.Run(30);
        var standing = Garbage.Of(() => _stage.Run(10));
        var other = particles.m_ParticleSystem!.GetComponent<ParticleRenderer>()!;
        // While the canvas draws the particles their own renderer is off, or they would be drawn
        // twice. After Stop it has to be on again.
        Assert.False(other.Enabled);
        image.Stop();
        _stage.Run(30);
        Assert.True(other.Enabled);
        // The same ten frames without particles are the measure, so what the rest of the stage
        // allocates does not matter.
        Assert.Equal(Garbage.Of(() => _stage.Run(10)), standing);
        Assert.Equal(0, image.Transform.ChildCount);
    }

    /// <summary>The image moves a unit to the right, and what the particles are in is enlarged twice.</summary>
    [Theory]
    [InlineData(ParticleSpace.Local, 75)]
    [InlineData(ParticleSpace.World, 0)]
    public void Particles_move_with_their_image_or_stay_where_they_were_born(ParticleSpace space, float way)
    {
        _stage.Catalog.Provide(Smoke, () => MakeSmoke(space, count: 5000));
        var image = AddImage(UiFXType.BakedMesh);
        image.Play(Smoke);
        var particles = image.Transform.GetChild(0).GetComponent<UiParticleRenderer>()!;
        particles.scale *= 2;
        _stage.Run(2);
        var before = Look();
        image.Transform.LocalPosition += new float3(75, 0, 0);
        _stage.Run();
        // Local particles go the whole unit of 75 pixels with the image, and those of the world
        // stay. The doubled scale must not change the way.
        Assert.Equal(way, Look() - before, 1);

        float Look()
        {
            _device.Forget();
            _stage.Run();
            // The particles stand still in one point, so a single corner tells how far they have
            // moved.
            return Assert.Single(_device.Draws, draw => draw.Call.Material.Name == "UI/Particles").Call.Mesh.Positions[^1].X;
        }
    }

    [Theory]
    [InlineData(ParticleScaling.Hierarchy)]
    [InlineData(ParticleScaling.Local)]
    [InlineData(ParticleScaling.Shape)]
    public void Particles_that_hang_in_the_canvas_have_the_size_that_is_asked_for(ParticleScaling scaling)
    {
        var smoke = Lifetime.Instantiate(MakeSmoke()).Transform.GetChild(0);
        smoke.GetComponent<ParticleSystem>()!.Scaling = scaling;
        smoke.SetParent(_image.Transform, keepWorldPlace: false);
        smoke.GameObject.AddComponent<UiParticleRenderer>().scale = 50;
        _stage.Run(2);
        _device.Forget();
        _stage.Run();
        var drawn = Assert.Single(_device.Draws, draw => draw.Call.Material.Name == "UI/Particles").Call.Mesh.Positions;
        // Corners 0 and 2 lie across from each other, so their distance in x is the width: one
        // unit at a scale of 50.
        Assert.Equal(50, drawn[2].X - drawn[0].X, 2);
    }

    [Fact]
    public void A_material_of_particles_that_masks_can_cut_is_used_itself_and_its_animated_values_are_copied()
    {
        var (grey, colour) = (ShaderProperty.Id("_GrayEffect"), ShaderProperty.Id("_Color"));
        var paint = new Material(Shader.Find("Interface")!) { Name = "Paint" };
        _stage.Catalog.Provide(Smoke, () => MakeSmoke(material: paint));
        var image = AddImage(UiFXType.BakedMesh);
        image.Play(Smoke);
        var particles = image.Transform.GetChild(0).GetComponent<UiParticleRenderer>()!;
        Assert.Same(paint, particles.Material);

        // The list of properties is set while the object is off, so that it is taken up when the
        // object comes on again.
        particles.GameObject.SetActive(false);
        particles.m_AnimatableProperties = [new() { m_Name = "_GrayEffect", m_Type = ShaderPropertyType.Float }];
        particles.GameObject.SetActive(true);
        paint.SetFloat(grey, 0.5f);
        paint.SetColour(colour, Colour.Black);
        _stage.Run();
        // Only the listed value comes over. Paint is black by now, so the white shows that the
        // particles use a material of their own here and that unlisted values are not copied.
        Assert.Equal(0.5f, particles.Material!.GetFloat(grey));
        Assert.Equal(Colour.White, particles.Material.GetColour(colour));
    }

    private static GameObject MakeHero(float2 size = default)
    {
        var hero = GameObject.CreateTemplate("hero");
        var part = new GameObject("body", hero).AddComponent<MeshRenderer>();
        part.Mesh = new() { Name = "hero", Positions = [default, float3.UnitY, float3.UnitX] };
        part.SharedMaterial = new(Shader.Find("Lit")!);
        if (size != default)
            hero.AddComponent<UiFxModel>().UnitSize = size;
        return hero;
    }

    /// <summary>Particles of one unit that stand 2 units above their object.</summary>
    private static GameObject MakeSmoke(ParticleSpace space = ParticleSpace.Local, int count = 1, Material? material = null)
    {
        var smoke = GameObject.CreateTemplate("smoke");
        var system = new GameObject("puff", smoke).AddComponent<ParticleSystem>();
        system.Transform.LocalPosition = new(0, 2, 0);
        // No steady flow and just one burst, with the limit set to match, so count particles are
        // born. They do not move and live for long, which keeps their corners in the mesh
        // predictable.
        system.Rate = 0;
        system.Shape = EmitterShape.Point;
        system.Speed = default;
        system.Size = new(1);
        system.Lifetime = new(1000);
        system.Bursts = [new() { Count = count }];
        system.MaxParticles = count;
        system.Space = space;
        system.GameObject.AddComponent<ParticleRenderer>().SharedMaterial = material ?? new(Shader.Find("Unlit")!);
        return smoke;
    }

    private UiFXImage AddImage(UiFXType type)
    {
        // Fills the root, so LocalPosition counts from the middle of the screen.
        var area = UiStage.Fill(new GameObject("Image", _stage.Root.GameObject));
        area.Layer = Layers.Find("UI");
        var image = area.AddComponent<UiFXImage>();
        image.Type = type;
        image.SetContext(_stage.Focus);
        return image;
    }
}
