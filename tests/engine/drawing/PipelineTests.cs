/*
 * Drives the whole pipeline through a DrawingStage and judges it by the draws, notes, errors and
 * device log that the stage collects. Feature and NotingPass hook test code into the stages of a
 * picture, KeptGround builds a scene for counting redrawn ground, and Marks and Cover stand for
 * things drawn after or over the world. Features, IsQuick and WorldScale belong to the static
 * Pipeline and outlive a test, so features go in through Add and Dispose puts everything back.
 * Most tests set up a scene, call Draw one or more times and compare what came out.
 */
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Engine.Tests.Drawing;

public sealed class PipelineTests : IDisposable
{
    private static readonly int Bump = ShaderProperty.Id("_SSBump");

    private readonly DrawingStage _stage = new();
    /// <summary>
    /// Remembers what was added to the static Pipeline, so that Dispose can take it out again.
    /// </summary>
    private readonly List<RendererFeature> _features = [];

    [Fact]
    public void Passes_run_at_their_points_in_the_order_in_which_they_were_added()
    {
        Add(new Feature(_stage, ("late", InjectionPoint.BeforePostProcessing),
            ("first", InjectionPoint.BeforeOpaques), ("second", InjectionPoint.BeforeOpaques)));
        Add(new Feature(_stage, ("third", InjectionPoint.BeforeOpaques), ("early", InjectionPoint.BeforePrePasses)));
        // Read before the picture is drawn, because the check below wants the notes to begin with
        // this picture's set-up.
        _stage.Read();

        _stage.Draw();

        // All passes are set up before the first one runs. Then each is configured and executed in
        // turn, and cleaning up follows when all have run. The three at BeforeOpaques keep the
        // order of adding, even across two features.
        const string setUp = "early.setup first.setup second.setup third.setup late.setup";
        const string run = "early.configure early.execute first.configure first.execute second.configure second.execute "
            + "third.configure third.execute late.configure late.execute";
        Assert.StartsWith($"{setUp} {run} early.cleanup first.cleanup", _stage.Read());
    }

    [Fact]
    public void What_a_cameras_object_draws_after_it_lies_over_the_finished_picture()
    {
        DrawingStage.Put(DrawingStage.NewMesh("house"), DrawingStage.NewMaterial(), new(0, 0, 5));
        var (marks, hidden) = (_stage.Camera.GameObject.AddComponent<Marks>(), _stage.Camera.GameObject.AddComponent<Marks>());
        marks.Mesh = DrawingStage.NewMesh("marks");
        // The disabled one has no mesh, so calling it would show up as an error or an extra draw.
        hidden.Enabled = false;

        var drawn = _stage.Draw();

        Assert.Equal(["house", "marks"], drawn.Select(draw => draw.Call.Mesh.Name));
        Assert.Same(Pipeline.Screen, drawn[1].Target);
        Assert.Empty(_stage.Errors);
    }

    [Fact]
    public void What_throws_costs_only_itself()
    {
        var headless = DrawingStage.NewMesh("headless");
        // All three vertices hang on bone 7 while the list of bones is empty, so skinning runs out
        // of the array's bounds.
        headless.Skin = new([.. Enumerable.Repeat(new BoneWeights(new(7, 0, 0, 0), new(1, 0, 0, 0)), 3)], []);
        var broken = new GameObject("broken").AddComponent<SkinnedMeshRenderer>();
        (broken.Mesh, broken.SharedMaterial) = (headless, DrawingStage.NewMaterial());
        Add(new Feature(_stage) { Adding = () => throw new InvalidOperationException("feature") });
        DrawingStage.Put(DrawingStage.NewMesh("house"), DrawingStage.NewMaterial(), new(0, 0, 5));
        Add(new Feature(_stage, ("broken", InjectionPoint.BeforeOpaques), ("sound", InjectionPoint.BeforeOpaques)));

        // The house is the one draw left: the broken renderer yields none, and neither failing
        // feature nor failing pass takes the house with it.
        Assert.Single(_stage.Draw());

        Assert.Contains("sound.execute", _stage.Read());
        // The errors come in the order of the stages: adding passes, then skinning, then executing
        // them. The message of the last is the name of the pass.
        Assert.Equal(
            ["System.InvalidOperationException: feature", "System.IndexOutOfRangeException: Index was outside the bounds of the array.",
            "System.InvalidOperationException: broken"], _stage.Errors);
    }

    [Fact]
    public void A_temporary_target_is_a_global_texture_while_it_lives_and_goes_with_the_camera()
    {
        Texture? seen = null;
        RenderTexture? drawnInto = null;
        var feature = new Feature(_stage, ("bump", InjectionPoint.BeforeOpaques));
        feature.Passes[0].Configuring = (pass, commands) =>
        {
            // The target is taken while configuring, since it must exist before the pass can
            // choose it and have it cleared.
            commands.GetTemporary(Bump, new(64, 32));
            pass.Choose(TargetId.Temporary(Bump), new(0.5f));
        };
        feature.Passes[0].Executing = frame =>
        {
            // Looked up while the pass runs, because the global is gone once the camera is done,
            // as the last check shows.
            seen = ShaderGlobals.GetTexture(Bump);
            var commands = CommandList.Take("bump");
            commands.DrawMesh(DrawingStage.NewMesh("step"), float4x4.Identity, DrawingStage.NewMaterial());
            frame.Submit(commands);
            commands.Return();
            // Submit has already reached the device here, so the last recorded draw is the one
            // just made and its target can be compared with the global texture.
            drawnInto = _stage.Device.Draws[^1].Target;
        };
        Add(feature);

        _stage.Draw();

        Assert.NotNull(seen);
        Assert.Same(seen, drawnInto);
        Assert.Contains("clear All <0.5, 0.5, 0.5, 0.5>", _stage.Device.Log);
        Assert.Null(ShaderGlobals.GetTexture(Bump));
    }

    [Fact]
    public void Seen_renderers_can_be_drawn_again_with_another_material()
    {
        var (unit, ground) = (DrawingStage.NewMesh("unit"), DrawingStage.NewMesh("ground"));
        DrawingStage.Put(unit, DrawingStage.NewMaterial(), new(0, 0, 5)).GameObject.Layer = 4;
        DrawingStage.Put(ground, DrawingStage.NewMaterial(), new(0, 0, 5));
        var shadow = DrawingStage.NewMaterial("Shadow");
        var feature = new Feature(_stage, ("casters", InjectionPoint.BeforeOpaques));
        feature.Passes[0].Executing = frame =>
        {
            var commands = CommandList.Take("casters");
            // The mask 1 << 4 lets through the unit on layer 4 and leaves out the ground. The
            // material and depth test given here replace those of the renderer.
            commands.DrawRenderers(frame.Seen,
                new() { OverrideMaterial = shadow, LayerMask = 1 << 4, Depth = (CompareFunction.Always, false) });
            frame.Submit(commands);
            commands.Return();
        };
        Add(feature);

        // The pass runs before the opaque objects, so its draw comes ahead of the normal draws of
        // unit and ground.
        var first = _stage.Draw()[0].Call;

        Assert.Equal(unit, first.Mesh);
        Assert.Equal(shadow, first.Material);
        Assert.Equal(CompareFunction.Always, first.State.Depth);
    }

    [Fact]
    public void While_the_camera_stands_still_a_slow_machine_draws_the_ground_only_where_a_shadow_moves()
    {
        var ground = new KeptGround(_stage, Add);
        // Nothing is kept yet, so the first picture draws all 40 rows.
        Assert.Equal(KeptGround.Rows, ground.CountDrawn());
        ground.Settle();
        ground.Unit.Transform.Position = new(0, 0, 27);
        // Ten rows are two cells of five: the one the shadow left, around z 12, and the one it
        // entered, around z 27.
        Assert.Equal(10, ground.CountDrawn());
        ground.Unit.Transform.Position = new(0, 0, 12);
        // The move back costs no ground in this picture.
        Assert.Equal(0, ground.CountDrawn());
        // It bends, say with its bones.
        ground.Unit.Mesh!.Positions = [new(0, 0, 15), new(0, 1, 15), new(1, 0, 15)];
        // The object still stands at z 12, but vertices at z 15 put its shape at z 27. So the new
        // shape has to be noticed without any change of the transform.
        Assert.Equal(10, ground.CountDrawn());
    }

    [Fact]
    public void Whatever_changes_the_look_of_the_ground_has_all_of_it_drawn_anew()
    {
        var ground = new KeptGround(_stage, Add);
        var camera = _stage.Camera;
        (string What, Action Change)[] changes = [
            ("view", () => camera.Transform.Position = new(0, 0, -1)),
            ("field of view", () => camera.FieldOfView = 70),
            ("window", () => _stage.Device.WindowSize = (1280, 720)),
            ("size of the picture", () => Pipeline.WorldScale = 0.5f),
            ("background", () => camera.ClearColour = new(0.5f)),
            ("light", () => camera.Light = new() { HazeStart = 5 }),
            ("keyword", () => ShaderGlobals.SetKeyword("_DETAIL", true)),
            ("material", () => ground.Renderer.SharedMaterial!.Colour = new(0.5f)),
            ("mesh", () => ground.Renderer.Mesh!.Colours = new float4[KeptGround.Rows * 3]),
            ("place", () => ground.Renderer.Transform.Position = new(0, -0.1f, 0)),
            ("shadows of what stands still", () => ground.HasNewShadows = true),
            ("no shadows on it", () => ground.Renderer.ReceivesShadows = false),
            ("no sun", () => ground.HasSun = false),
        ];
        foreach (var (what, change) in changes)
        {
            // Without settling, rows still being redrawn for the previous change would be counted
            // for this one.
            ground.Settle();
            change();
            // Compared by hand so that a failure can name the change that went unnoticed.
            Assert.True(ground.CountDrawn() == KeptGround.Rows, what);
        }
        // Keywords are global and Dispose does not reset this one, so it is switched off here.
        ShaderGlobals.SetKeyword("_DETAIL", false);
    }

    [Fact]
    public void A_camera_whose_picture_is_gone_draws_nothing()
    {
        DrawingStage.Put(DrawingStage.NewMesh("house"), DrawingStage.NewMaterial(), new(0, 0, 5));
        var picture = _stage.Camera.Target = new(64, 64);
        Assert.Single(_stage.Draw());

        // The camera still refers to the destroyed texture. It must then draw nothing at all,
        // rather than turn to the screen.
        Lifetime.DestroyNow(picture);

        Assert.Empty(_stage.Draw());
    }

    [Fact]
    public void A_picture_in_linear_light_gets_its_ground_in_linear_light_too()
    {
        _stage.Camera.Target = new(64, 64, TextureFormat.RgbaHalf);
        _stage.Camera.ClearColour = new(0.5f);

        _stage.Draw();

        // For a half-float target the clear colour has to reach the device with its value of 0.5
        // unchanged.
        Assert.Contains("clear All <0.5, 0.5, 0.5, 0.5>", _stage.Device.Log);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(1080, 2340)]
    public void Any_size_of_window_is_drawn_without_a_fault(int width, int height)
    {
        DrawingStage.Put(DrawingStage.NewMesh("house"), DrawingStage.NewMaterial(), new(0, 0, 5));
        _stage.Draw();
        _stage.Device.WindowSize = (width, height);
        // This request counts for one picture only. It makes the second draw beside the house, or
        // is dropped if the window has no size.
        DrawRequests.DrawInstanced(DrawingStage.NewMesh("old"), 0, DrawingStage.NewMaterial(), [DrawingStage.At(0, 0, 5)]);

        var drawn = _stage.Draw().Count;

        Assert.Empty(_stage.Errors);
        Assert.Equal(width > 0 ? 2 : 0, drawn);
        // With a window of 0 by 0 the camera keeps the size from the picture before, 1920 by 1080.
        Assert.Equal(width > 0 ? (width, height) : (1920, 1080), (_stage.Camera.PixelWidth, _stage.Camera.PixelHeight));
        // What was asked for while nobody could see it is not shown later.
        _stage.Device.WindowSize = (640, 360);
        Assert.Single(_stage.Draw());
    }

    public void Dispose()
    {
        Pipeline.IsQuick = false;
        Pipeline.WorldScale = 1;
        // Taken out before the stage is disposed, since the features hold on to it and the
        // pipeline would call them in later tests.
        foreach (var feature in _features)
            Pipeline.Remove(feature);
        _stage.Dispose();
    }

    private void Add(RendererFeature feature)
    {
        _features.Add(feature);
        Pipeline.Add(feature);
    }

    [Fact]
    public void Programs_are_warmed_up_behind_the_first_pictures_each_in_its_way()
    {
        const string text = """
            { "Variants": [
              { "Shader": "Lit", "Keywords": [ "_DETAIL" ], "Use": "Single" }, { "Shader": "Lit", "Keywords": [], "Use": "Moving" },
              { "Shader": "Kelvor/Liquid", "Keywords": [], "Use": "Instanced" } ] }
            """;
        // The collection is made the way the content system would do it: the kind is found by its
        // extension, Prepare turns the bytes into data and Create makes the asset from that.
        var kind = AssetKind.Find(".shadervariants")!;
        ((ShaderVariantCollection)kind.Create(kind.Prepare(Encoding.UTF8.GetBytes(text), "all.shadervariants"), null!)).WarmUp();
        // A camera that draws only the interface does no warming up; the work waits for a camera
        // that shows the world.
        _stage.Camera.IsInterface = true;
        Assert.Empty(_stage.Draw());

        _stage.Camera.IsInterface = false;
        // The scene is empty, so each draw in these four pictures comes from warming up. How they
        // are spread over the pictures is left open.
        var draws = Enumerable.Range(0, 4).SelectMany(_ => _stage.Draw()).Select(draw => draw.Call).ToList();
        // Three variants make four draws, because the liquid shader has two passes and each needs
        // its own.
        string[] expected = ["Lit 0", "Lit 0", "Kelvor/Liquid 0", "Kelvor/Liquid 1"];
        Assert.Equal(expected, draws.Select(call => $"{call.Material.Shader.Name} {call.Pass}"));
        Assert.Equal([true, false, false, false], draws.Select(call => call.Material.IsKeywordEnabled("_DETAIL")));
        // The moving variant is told by a mesh with motions, the single one by zero arrays; moving
        // and instanced both draw with one.
        Assert.Equal([false, true, false, false], draws.Select(call => call.Mesh.Motions != null));
        Assert.Equal([0, 1, 1, 1], draws.Select(call => call.Arrays));
    }

    [Fact]
    public void What_a_scene_will_show_later_is_drawn_once_while_the_world_is_covered()
    {
        var (stone, liquid) = (DrawingStage.NewMaterial("stone"), new Material(Shader.Find("Kelvor/Liquid")!));
        stone.WarmUp(ShaderUse.Moving);
        // This asks for the same program and use as the stone, so it must add no draw.
        DrawingStage.NewMaterial("the same again").WarmUp(ShaderUse.Moving);
        liquid.WarmUp(ShaderUse.Single);
        // The world is in plain view here, so the warming up holds back.
        Assert.Empty(_stage.Draw());

        new GameObject("interface").AddComponent<Camera>().IsInterface = true;
        var cover = new Cover();
        SortedDraws.Add(cover);
        // Four pictures are more than enough, so a draw repeated in a later one would show up in
        // the list.
        var draws = Enumerable.Range(0, 4).SelectMany(_ => _stage.Draw()).ToList();
        SortedDraws.Remove(cover);

        Assert.Equal([stone, liquid, liquid], draws.Select(draw => draw.Call.Material));
        Assert.Equal([0, 0, 1], draws.Select(draw => draw.Call.Pass));
    }

    [Fact]
    public void The_world_finds_its_textures_again_after_a_screen_has_hidden_it()
    {
        var size = new TargetDescription(7, 7);
        new GameObject("interface").AddComponent<Camera>().IsInterface = true;
        // Lets a hundred pictures pass before the texture is taken, so that the pool starts from a
        // settled state.
        Wait();
        var texture = RenderTexture.TakeTemporary(size);
        RenderTexture.ReturnTemporary(texture);
        var cover = new Cover();
        SortedDraws.Add(cover);
        // A hundred covered pictures must not age the returned texture: the same one comes back
        // afterwards.
        Wait();
        SortedDraws.Remove(cover);
        Assert.Same(texture, RenderTexture.TakeTemporary(size));

        // What nobody takes goes.
        RenderTexture.ReturnTemporary(texture);
        // The same wait with the world in view makes the pool let go of it.
        Wait();
        Assert.NotSame(texture, RenderTexture.TakeTemporary(size));

        void Wait()
        {
            for (var frame = 0; frame < 100; frame++)
                _stage.Draw();
        }
    }

    /// <summary>Rows of ground one behind the other, seen by a slow machine. A unit right above casts its shadow on them.</summary>
    private sealed class KeptGround
    {
        public const int Rows = 40;

        /// <summary>
        /// Swaps y and z, so that world height becomes depth: (0, 1, 12) turns into (0, 12, 1). The
        /// light thus runs straight down and a shadow keeps the x and z of its caster.
        /// </summary>
        private static readonly float4x4 Sun = new(float4.UnitX, float4.UnitZ, float4.UnitY, float4.UnitW);

        private readonly DrawingStage _stage;
        private readonly Culling _casters = new();

        public KeptGround(DrawingStage stage, Action<RendererFeature> add)
        {
            _stage = stage;
            // A static switch, which Dispose of the test class turns off again.
            Pipeline.IsQuick = true;
            var mesh = new Mesh
            {
                Name = "ground",
                Positions = [.. Enumerable.Range(1, Rows).SelectMany(i => new float3[] { new(0, -1, i), new(0, 1, i), new(1, 0, i) })],
            };
            // Cells of five rows are the smallest piece of ground that can be redrawn alone, hence
            // the tens in the test.
            mesh.SplitIntoCells(5);
            Renderer = DrawingStage.Put(mesh, DrawingStage.NewMaterial(), default);
            Unit = DrawingStage.Put(DrawingStage.NewMesh("unit"), DrawingStage.NewMaterial(), new(0, 0, 12));
            Unit.GameObject.Layer = 4;
            var feature = new Feature(stage, ("casters", InjectionPoint.BeforeOpaques));
            feature.Passes[0].Executing = CastShadows;
            add(feature);
        }

        public MeshRenderer Renderer { get; }
        public MeshRenderer Unit { get; }
        public bool HasSun { get; set; } = true;
        public bool HasNewShadows { get; set; }

        /// <summary>Draws until the ground is kept.</summary>
        public void Settle()
        {
            // Keeping the ground takes several pictures; the check then proves that a further one
            // draws none of it.
            for (var frame = 0; frame < 4; frame++)
                _stage.Draw();
            Assert.Equal(0, CountDrawn());
        }

        /// <summary>
        /// Draws one more picture and adds up the indices of the parts of the ground that were
        /// sent. Three indices make one triangle, so the result is in rows.
        /// </summary>
        public int CountDrawn() => _stage.Draw().Where(draw => draw.Call.Mesh == Renderer.Mesh)
            .Sum(draw => draw.Call.Seen.ToArray().Sum(part => part.IndexCount)) / 3;

        private void CastShadows(CameraFrame frame)
        {
            frame.HasNewShadows = HasNewShadows;
            // The flag holds for one picture, or the ground could never settle again.
            HasNewShadows = false;
            // Leaving MovingShadows unset is what makes the picture one without a sun.
            if (!HasSun)
                return;
            // Gathers only layer 4, so the unit casts a moving shadow and the ground does not.
            frame.Collect(_casters, frame.Camera.View, frame.Camera.Projection, 1 << 4);
            frame.MovingShadows = (_casters, Sun);
        }
    }

    /// <summary>
    /// Claims to hide everything beneath it yet records nothing, so it never shows up among the
    /// draws.
    /// </summary>
    private sealed class Cover : SortedDraw
    {
        public override bool CoversPicture => true;

        public override void Record(CommandList commands) { }
    }

    private sealed class Marks : Behaviour, ICameraDrawnHandler
    {
        public Mesh? Mesh { get; set; }

        public void OnCameraDrawn(CameraFrame frame)
        {
            var commands = CommandList.Take("marks");
            commands.DrawMesh(Mesh!, float4x4.Identity, DrawingStage.NewMaterial());
            frame.Submit(commands);
            commands.Return();
        }
    }

    private sealed class Feature(DrawingStage stage, params (string Name, InjectionPoint Event)[] passes) : RendererFeature
    {
        public NotingPass[] Passes { get; } = [.. passes.Select(pass => new NotingPass(stage, pass.Name) { Event = pass.Event })];

        public Action? Adding { get; init; }

        public override void Create() { }

        public override void AddPasses(CameraFrame frame)
        {
            // Runs ahead of the passes, so if it throws, none of this feature's passes are added.
            Adding?.Invoke();
            foreach (var pass in Passes)
                frame.Add(pass);
        }
    }

    private sealed class NotingPass(DrawingStage stage, string name) : RenderPass
    {
        public Action<NotingPass, CommandList>? Configuring { get; set; }
        public Action<CameraFrame>? Executing { get; set; }

        /// <summary>
        /// Gives the Configuring callback a way to set target and clear colour from outside the
        /// class.
        /// </summary>
        public void Choose(TargetId target, float4 colour)
        {
            ConfigureTarget(target);
            ConfigureClear(ClearFlags.All, colour);
        }

        public override void OnCameraSetup(CommandList commands, CameraFrame frame) => stage.Note(name + ".setup");

        public override void Configure(CommandList commands, CameraFrame frame)
        {
            stage.Note(name + ".configure");
            Configuring?.Invoke(this, commands);
        }

        public override void Execute(CameraFrame frame)
        {
            // Thrown before the note is made, so a broken pass leaves notes of set-up and
            // configuring but none of executing.
            if (name == "broken")
                throw new InvalidOperationException(name);
            stage.Note(name + ".execute");
            Executing?.Invoke(frame);
        }

        public override void OnCameraCleanup(CommandList commands) => stage.Note(name + ".cleanup");
    }
}
