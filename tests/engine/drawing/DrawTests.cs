/*
 * Checks what a frame sends to the device: which things are drawn, in which order, how they are
 * gathered into instanced draws and with which state. Most tests put renderers in front of the
 * stage's camera, which stands at the origin and looks along z, then run one frame with Draw and
 * read the recorded draws. Things also reach the frame as direct requests through DrawRequests and
 * as entries in SortedDraws, for which Batch is a small example. The last test checks that running
 * frames allocates nothing.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Tests.Shared;

namespace Engine.Tests.Drawing;

public sealed class DrawTests : IDisposable
{
    private static readonly int BaseColour = ShaderProperty.Id("_BaseColor");

    private readonly DrawingStage _stage = new();

    [Fact]
    public void What_stands_there_many_times_is_drawn_in_one_go_and_only_where_it_is_seen()
    {
        var material = DrawingStage.NewMaterial();
        Mesh[] meshes = [DrawingStage.NewMesh("house"), DrawingStage.NewMesh("tree"), DrawingStage.NewMesh("lamp")];
        // The three meshes take turns from z = 5 to 304, so each has 100 places. The nearest of
        // each stand at 5, 6 and 7, which gives the order house, tree, lamp.
        for (var i = 0; i < 300; i++)
            DrawingStage.Put(meshes[i % 3], material, new(0, 0, 5 + i));
        // Neither of these two may appear: one stands behind the camera, the other on layer 3,
        // which the mask leaves out.
        DrawingStage.Put(meshes[0], material, new(0, 0, -5));
        DrawingStage.Put(meshes[0], material, new(0, 0, 5)).GameObject.Layer = 3;
        _stage.Camera.LayerMask = ~(1u << 3);

        var draws = _stage.Draw();

        Assert.Equal(["house", "tree", "lamp"], draws.Select(draw => draw.Call.Mesh.Name));
        Assert.All(draws, draw => Assert.Equal(100, draw.Matrices.Length));
        Assert.Equal(300, draws.SelectMany(draw => draw.Matrices).DistinctBy(matrix => matrix.Translation).Count());
    }

    [Fact]
    public void Of_a_large_mesh_only_the_cells_are_drawn_that_a_view_sees_and_in_one_go()
    {
        var ground = new Mesh
        {
            Name = "ground",
            Positions = [.. Enumerable.Range(-10, 40).SelectMany(i => new float3[] { new(0, -1, i), new(0, 1, i), new(1, 0, i) })],
        };
        // Forty triangles, one at each z from -10 to 29, fall into cells that are 5 deep. With the
        // far plane at 12 the view meets the cells that begin at 0, 5 and 10, so 15 triangles.
        ground.SplitIntoCells(5);
        DrawingStage.Put(ground, DrawingStage.NewMaterial(), default);
        _stage.Camera.FarPlane = 12;

        var seen = Assert.Single(_stage.Draw()).Call.Seen;

        // The view meets the cells from the camera's place up to 15.
        Assert.Equal(15 * 3, seen.Span[0].IndexCount);
        // The three cells lie next to each other among the indices, so they are joined into one
        // range and need one draw.
        Assert.Equal(1, seen.Length);
        // The range begins with the triangle at z = 0; the cells behind the camera are left out.
        Assert.Equal(10, ground.Positions[ground.Indices[seen.Span[0].FirstIndex]].Z + 10);
    }

    [Fact]
    public void Opaque_things_come_first_from_front_to_back_then_transparent_ones_from_back_to_front()
    {
        var opaque = DrawingStage.NewMaterial();
        var glass = new Material(opaque) { RenderQueue = 3000 };
        var bars = new Material(opaque) { RenderQueue = 2900 };
        Mesh wall = DrawingStage.NewMesh("wall"), floor = DrawingStage.NewMesh("floor"),
            pane = DrawingStage.NewMesh("pane"), smoke = DrawingStage.NewMesh("smoke"), bar = DrawingStage.NewMesh("bar");
        DrawingStage.Put(pane, glass, new(0, 0, 10));
        DrawingStage.Put(smoke, glass, new(0, 0, 20));
        DrawingStage.Put(pane, glass, new(0, 0, 30));
        DrawingStage.Put(pane, glass, new(0, 0, 31));
        // The queue counts before the distance: at z = 5 the bar is nearest of all, yet its 2900
        // puts it before the glass at 3000.
        DrawingStage.Put(bar, bars, new(0, 0, 5));
        DrawingStage.Put(wall, opaque, new(0, 0, 40));
        DrawingStage.Put(floor, opaque, new(0, 0, 6));

        var draws = _stage.Draw();

        // Panes at 31 and 30 are neighbours in the order and share a draw. The pane at 10 needs
        // its own, because the smoke at 20 has to come between them.
        Assert.Equal(["floor 6", "wall 40", "bar 5", "pane 31 30", "smoke 20", "pane 10"],
            draws.Select(draw => $"{draw.Call.Mesh.Name} {string.Join(' ', draw.Matrices.Select(matrix => matrix.Translation.Z))}"));
    }

    [Fact]
    public void Transparent_parts_at_one_distance_keep_their_order_when_something_else_goes()
    {
        var glass = new Material(DrawingStage.NewMaterial()) { RenderQueue = 3000 };
        Mesh bottom = DrawingStage.NewMesh("bottom"), top = DrawingStage.NewMesh("top");
        // Put first so that its removal leaves a gap before the other two. Filling that gap with
        // the last entry would swap bottom and top, which are equally far away.
        var other = DrawingStage.Put(DrawingStage.NewMesh("other"), glass, new(0, 0, 20));
        DrawingStage.Put(bottom, glass, new(0, 0, 10));
        DrawingStage.Put(top, glass, new(0, 0, 10));
        Assert.Equal(["other", "bottom", "top"], _stage.Draw().Select(draw => draw.Call.Mesh.Name));

        Lifetime.DestroyNow(other.GameObject);
        Assert.Equal(["bottom", "top"], _stage.Draw().Select(draw => draw.Call.Mesh.Name));
    }

    [Fact]
    public void A_request_keeps_what_its_arrays_held_at_the_call()
    {
        var mesh = DrawingStage.NewMesh("bar");
        var material = DrawingStage.NewMaterial();
        var block = new PropertyBlock();
        var matrices = new float4x4[2];
        // Longer than the two matrices on purpose: the draw takes 2 colours of 4 numbers, the 8
        // expected below, and ignores the rest.
        var colours = new float4[5];
        // The renderer reuses its arrays for the next draw of the same frame, and leaves the second block without colours.
        for (var i = 1; i <= 2; i++)
        {
            matrices.AsSpan().Fill(DrawingStage.At(i, 0, 5));
            colours.AsSpan().Fill(new(i));
            block.Clear();
            block.SetVectors(BaseColour, i == 1 ? colours : []);
            DrawRequests.DrawInstanced(mesh, 0, material, matrices, block);
        }

        var draws = _stage.Draw();

        // The first draw still has 1 although the arrays held 2 by the time the frame ran, so the
        // call has to copy them.
        Assert.Equal([1, 1], draws[0].Matrices.Select(matrix => (int)matrix.Translation.X));
        Assert.Equal([2, 2], draws[1].Matrices.Select(matrix => (int)matrix.Translation.X));
        Assert.Equal(Enumerable.Repeat(1f, 8), draws[0].Arrays[BaseColour]);
        Assert.Empty(draws[1].Arrays);
        // A request holds for one frame only; without a new call nothing is drawn.
        Assert.Empty(_stage.Draw());
    }

    [Fact]
    public void State_is_read_from_the_numbers_of_the_material_when_it_is_drawn()
    {
        var renderer = DrawingStage.Put(DrawingStage.NewMesh("unit"), DrawingStage.NewMaterial(), new(0, 0, 5));
        Assert.Equal(RenderState.Default, _stage.Draw()[0].Call.State);

        // Reading Materials gives the renderer a copy of its own, and the changes below go to that
        // copy.
        var own = renderer.Materials[0];
        own.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.OneMinusSourceAlpha);
        own.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        own.SetInt(ShaderProperty.Id("_StencilWrite"), 5);
        own.SetInt(ShaderProperty.Id("ColorMask"), 7);

        // Nothing announces the change; the next frame has to read the numbers again. The stencil
        // number 5 serves as both reference and write mask, and the colour mask 7 stands for red,
        // green and blue without alpha.
        var state = _stage.Draw()[0].Call.State;
        Assert.Equal(RenderState.Default with
        {
            Target = BlendFactor.OneMinusSourceAlpha,
            WritesDepth = false,
            Stencil = new(5, CompareFunction.Always, StencilOperation.Replace, WriteMask: 5),
            Channels = ColourChannels.Red | ColourChannels.Green | ColourChannels.Blue,
        }, state);
    }

    [Fact]
    public void A_renderer_s_own_materials_are_copies_and_its_copies_begin_with_the_shared_ones()
    {
        var shared = DrawingStage.NewMaterial();
        var renderer = DrawingStage.Put(DrawingStage.NewMesh("unit"), shared, new(0, 0, 5));
        // This makes the renderer's own copy, so the red reaches neither the shared material nor
        // the renderer instantiated afterwards.
        renderer.Materials[0].SetColour(BaseColour, new(1, 0, 0, 1));

        var copy = Lifetime.Instantiate(renderer);

        Assert.Equal(Colour.White, shared.GetColour(BaseColour));
        Assert.NotSame(shared, renderer.SharedMaterial);
        Assert.Same(shared, copy.SharedMaterial);
        Assert.Same(renderer.Mesh, copy.Mesh);
    }

    [Fact]
    public void The_interface_is_one_list_of_canvases_and_models()
    {
        var mesh = DrawingStage.NewMesh("batch");
        var model = DrawingStage.Put(DrawingStage.NewMesh("hero"), DrawingStage.NewMaterial(), new(0, 0, 5));
        var group = model.GameObject.AddComponent<SortingGroup>();
        group.Order = 20;
        // Without its material a part isn't drawn.
        var lost = DrawingStage.NewMaterial();
        DrawingStage.Put(mesh, lost, default).Transform.Parent = model.Transform;
        Lifetime.DestroyNow(lost);
        // The model is now a part of the shelf's group too, but only one of the two draws it.
        model.Transform.Parent = new GameObject("shelf").AddComponent<SortingGroup>().Transform;
        using var above = new Batch(mesh) { Order = 40 };
        // It has the same order as the hero, so the lower sequence decides and puts it underneath.
        using var below = new Batch(mesh) { Order = 20, Sequence = -1 };
        // The camera's mask of 1 lets only layer 0 through, so this one is missing from the draws.
        using var hidden = new Batch(mesh) { Order = 30, Layer = 5 };
        _stage.Camera.IsInterface = true;
        _stage.Camera.LayerMask = 1;

        var draws = _stage.Draw();

        Assert.Equal(["batch", "hero", "batch"], draws.Select(draw => draw.Call.Mesh.Name));
        var (clear, hero) = (_stage.Device.Log.ToList().FindLastIndex(line => line.StartsWith("clear Depth")),
            _stage.Device.Log.ToList().FindIndex(line => line.Contains("hero")));
        // Depth is cleared right before the model, so nothing drawn earlier can hide parts of it.
        Assert.Equal(hero - 1, clear);
    }

    [Fact]
    public void A_hero_that_changes_clothes_shows_both_sides_of_the_new_ones_at_once()
    {
        var hero = new GameObject("hero").AddComponent<SkinnedMeshRenderer>();
        hero.SharedMaterials = [DrawingStage.NewMaterial("cloth"), DrawingStage.NewMaterial("lining")];
        hero.Bones = [hero.Transform];
        hero.Transform.Position = new(0, 0, 5);
        // The second round changes the mesh of a renderer that has already been drawn, and one
        // frame has to be enough to show it.
        foreach (var clothes in (string[])["coat", "armour"])
        {
            hero.Mesh = DrawingStage.NewMesh(clothes);
            // The same triangle twice with opposite winding: the first part is the outside in
            // cloth, the second the inside in lining.
            hero.Mesh.SetIndices([0, 1, 2, 2, 1, 0], new SubMesh(0, 3), new SubMesh(3, 3));
            // All three corners hang fully on bone 0, the renderer's own transform.
            hero.Mesh.Skin = new([.. Enumerable.Repeat(new BoneWeights(default, new(1, 0, 0, 0)), 3)], [float4x4.Identity]);
            Assert.Equal([(clothes, "cloth"), (clothes, "lining")], _stage.Draw()
                .Select(draw => (draw.Call.Mesh.Name, draw.Call.Material.Name)));
        }
    }

    [Fact]
    public void After_warming_up_a_frame_allocates_nothing()
    {
        var material = DrawingStage.NewMaterial();
        var glass = new Material(material) { RenderQueue = 3000 };
        Mesh[] meshes = [DrawingStage.NewMesh("house"), DrawingStage.NewMesh("tree")];
        for (var i = 0; i < 200; i++)
            DrawingStage.Put(meshes[i % 2], i % 5 == 0 ? glass : material, new(0, 0, 5 + i));
        // The recorder would allocate for each draw it notes. The 50 frames before the measurement
        // let lists and buffers reach their size.
        _stage.Device.IsRecording = false;
        for (var i = 0; i < 50; i++)
            _stage.RunFrame();

        Garbage.AssertNone(() =>
        {
            for (var i = 0; i < 10; i++)
                _stage.RunFrame();
        });
    }

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// Enters the sorted draws when it is made and leaves them when disposed. The list is shared,
    /// so a batch that isn't disposed would turn up in later tests.
    /// </summary>
    private sealed class Batch : SortedDraw, IDisposable
    {
        private readonly Mesh _mesh;
        private readonly Material _material = new(Shader.Find("Interface")!);

        public Batch(Mesh mesh)
        {
            _mesh = mesh;
            SortedDraws.Add(this);
        }

        public override void Record(CommandList commands) => commands.DrawMesh(_mesh, float4x4.Identity, _material);

        public void Dispose() => SortedDraws.Remove(this);
    }
}
