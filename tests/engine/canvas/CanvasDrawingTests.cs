/*
 * Checks what the canvas sends to the graphics device. Each test builds a small scene on its own
 * CanvasStage, runs frames and reads the recorded draws: their number and order, their meshes and
 * their clip rectangles. Positions are given to the stage from the upper left, while the recorded
 * ones count from the lower left. GlyphAtlas.Shared outlives a single stage, so the tests on it
 * compare with the size or generation they found at their start. Look turns the draws into a list
 * of triangle corners for the tests that count letters or compare whole pictures.
 */
using Engine.Canvas;
using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;
using Engine.Text;
using Tests.Shared;

namespace Engine.Tests.Canvas;

public class CanvasDrawingTests
{
    /// <summary>
    /// Its two layers give 32 vertices a box, on which the test of the edges counts. The round
    /// corners matter too, as they keep a box from hiding the world behind it.
    /// </summary>
    private static readonly BoxSprite Panel = new(new BoxLayer { Corner = 8 }, new BoxLayer { Corner = 8, Line = 2 });

    [Fact]
    public void Boxes_and_texts_are_one_draw_until_a_picture_or_a_mask_comes_between()
    {
        using var stage = new CanvasStage();
        stage.Add<Image>(0, 0, 100, 50).Sprite = Panel;
        stage.Add<Label>(0, 0, 100, 50).Text = "城市";
        stage.Add<Image>(100, 0, 100, 50).Sprite = Panel;
        stage.Run();
        Assert.Single(stage.Device.Draws);

        var picture = stage.Add<Image>(50, 0, 100, 50);
        picture.Sprite = new(new Texture2D(4, 4));
        var mask = stage.Add<RectMask>(0, 100, 100, 50);
        stage.Add<Image>(0, 0, 400, 400, mask).Sprite = Panel;
        stage.Run();
        // The picture with its own unnamed texture parts the first boxes and texts from the masked
        // box, which makes three draws.
        Assert.Equal(["Glyphs", "", "Glyphs"], stage.Device.Draws.Select(draw => draw.Call.Source!.Name));
        // The mask begins 100 below the top of 1080 and is 50 high, so it reaches from 1080 - 150
        // = 930 up to 980.
        Assert.Equal([0, 930, 100, 980], stage.Device.Draws[2].Arrays[ShaderProperty.Id("_ClipRect")]);

        picture.GameObject.SetActive(false);
        // With the mask far outside the window and the picture off, only the first shared draw is
        // left.
        mask.RectTransform.AnchoredPosition = new(0, 5000);
        stage.Run();
        Assert.Single(stage.Device.Draws);
    }

    [Theory]
    [InlineData(1920, 1080)]
    [InlineData(1366, 768)]
    [InlineData(1279, 713)]
    public void Edges_lie_on_whole_pixels_and_neighbours_touch(int width, int height)
    {
        using var stage = new CanvasStage(width, height);
        // At a width of 1920 the second box ends at 76.6, just where the third begins. Both edges
        // must go to the same pixel, or a gap or an overlap would show.
        for (var i = 0; i < 7; i++)
            stage.Add<Image>(10 + i * 33.3f, 20, 33.3f, 41).Sprite = Panel;
        stage.Run();

        var places = stage.Device.Draws[0].Call.Mesh.Positions.ToArray();
        Assert.All(places, place => Assert.Equal(place.X, MathF.Round(place.X), 0.01f));
        Assert.All(places, place => Assert.Equal(place.Y, MathF.Round(place.Y), 0.01f));
        // Each box has two coats of 16 vertices.
        for (var i = 1; i < 7; i++)
            Assert.Equal(places[(i * 32)..].Take(32).Min(place => place.X),
                places[((i - 1) * 32)..].Take(32).Max(place => place.X), 0.01f);
    }

    [Fact]
    public void A_frame_without_changes_allocates_nothing()
    {
        using var stage = new CanvasStage();
        Fill(stage, 2000);
        // A device that records would allocate for its own lists and spoil the measurement.
        Pipeline.Start(new RecordingDevice { IsRecording = false });
        // Frames that build meshes and glyphs for the first time may allocate, so they have to
        // pass before the measured one.
        stage.Run(5);

        Garbage.AssertNone(FrameLoop.Run);
    }

    [Fact]
    public void Texts_stay_whole_while_the_window_changes_its_size()
    {
        const int letters = 500;
        using var stage = new CanvasStage();
        for (var i = 0; i < letters; i++)
        {
            // Forty labels of 48 fill a row of 1920. The last one, number 499, stands at 912 and
            // 960 and so is still inside the 1080 of height.
            var label = stage.Add<Label>(i % 40 * 48, i / 40 * 80, 48, 48);
            label.Font = new(48, 48);
            label.Text = ((char)('一' + i)).ToString();
        }
        // So many new letters take more time than one frame gives them.
        stage.Run();
        foreach (var _ in Waiting.Until("All letters", () => CountLetters() >= letters))
            stage.Run();

        // Unlike after the first filling, nothing waits here: the very first frame at a new height
        // must already show all letters. The repeated 980 looks at the frames after the size has
        // come to rest.
        foreach (var height in new[] { 1000, 990, 980, 980, 980 })
        {
            stage.Device.WindowSize = (1920, height);
            stage.Run();
            Assert.Equal(letters, CountLetters());
        }

        // A letter is a quad of two triangles and so has 6 corners in the list.
        int CountLetters() => Look(stage).Count / 6;
    }

    [Fact]
    public void Texts_that_were_hidden_while_the_atlas_was_emptied_still_show_their_letters()
    {
        using var stage = new CanvasStage();
        var label = stage.Add<Label>(0, 0, 200, 50);
        label.Text = "钢石之城";
        stage.Run();
        label.GameObject.SetActive(false);
        var other = stage.Add<Label>(0, 0, 3000, 200);
        other.Font = new(120, 0);
        var generation = GlyphAtlas.Shared.Generation;
        foreach (var step in Waiting.Until("A new generation of glyphs", () => GlyphAtlas.Shared.Generation != generation, 1000))
        {
            // Each step asks for 20 other large letters, until the atlas has no room left and
            // starts a new generation without the hidden label's letters.
            other.Text = string.Concat(Enumerable.Range('一' + step * 20, 20).Select(code => (char)code));
            stage.Run();
        }
        other.GameObject.SetActive(false);

        label.GameObject.SetActive(true);
        stage.Run(2);
        var shown = stage.Device.Draws[0].Call.Mesh.Uv.ToArray();
        // Forces the label to build its vertices anew. If the places in the atlas are the same as
        // before, the label had already noticed the new generation when it was shown again.
        label.SetVerticesDirty();
        stage.Run();

        Assert.Equal(stage.Device.Draws[0].Call.Mesh.Uv.ToArray(), shown);
    }

    /// <summary>
    /// With 1 the letters are already drawn in their usual size before they grow; with 0 the first
    /// frame meets them at 80 times that size. In neither case may the atlas be emptied for them.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(0)]
    public void A_text_as_large_as_the_screen_leaves_the_others_their_room(int framesBefore)
    {
        using var stage = new CanvasStage();
        var generation = GlyphAtlas.Shared.Generation;
        var label = stage.Add<Label>(0, 0, 1900, 100);
        label.Text = "钢石之城的工人们";
        stage.Run(framesBefore);

        label.Transform.LocalScale = new(80);
        stage.Run(10);

        Assert.Equal(generation, GlyphAtlas.Shared.Generation);
    }

    [Fact]
    public void The_atlas_grows_when_one_screen_needs_more_and_not_when_old_letters_fill_it()
    {
        using var stage = new CanvasStage();
        var label = stage.Add<Label>(0, 0, 1900, 100);
        label.Font = new(100, 100);
        label.MostLines = 0;
        var size = GlyphAtlas.Shared.Texture.Width;
        // A letter of 100 by 100 takes about 10,000 pixels. An atlas of 1000 a side would thus
        // hold 100 letters: the loop then shows 200, but only 25 at a time, and old ones can make
        // room. The 125 shown at once afterwards can't fit, so the width must double.
        var fitting = size * size / 10_000;
        for (var next = 0; next < fitting * 2; next += fitting / 4)
            Show(next, fitting / 4);
        Assert.Equal(size, GlyphAtlas.Shared.Texture.Width);

        Show(0, fitting * 5 / 4);
        Assert.Equal(size * 2, GlyphAtlas.Shared.Texture.Width);

        // Waits until all letters are drawn, since the size of the atlas says nothing while some
        // are still missing.
        void Show(int first, int count)
        {
            label.Text = string.Concat(Enumerable.Range('一' + first, count).Select(code => (char)code));
            stage.Run();
            foreach (var _ in Waiting.Until("All letters", () => Look(stage).Count >= count * 6))
                stage.Run();
        }
    }

    [Fact]
    public void A_canvas_that_is_gone_leaves_no_mesh_behind()
    {
        using var stage = new CanvasStage();
        var panel = stage.Add<UiCanvas>(0, 0, 100, 100);
        panel.HasOwnSorting = true;
        stage.Add<Image>(0, 0, 50, 50, panel);
        stage.Run();
        // Kept from before the panel is destroyed, because afterwards no draw leads to its mesh
        // any more.
        var mesh = stage.Device.Draws[0].Call.Mesh;

        Lifetime.Destroy(panel.GameObject);
        stage.Run(2);

        Assert.True(mesh.IsDestroyed);
    }

    [Fact]
    public void A_picture_needs_no_more_than_an_object_below_a_canvas()
    {
        using var stage = new CanvasStage();
        var thing = new GameObject("Thing", stage.Canvas.GameObject);
        stage.Run();
        // The plain object has already been through a frame when the image comes, so the image has
        // to bring along whatever else it needs.
        thing.AddComponent<Image>();
        stage.Run();

        Assert.Single(stage.Device.Draws);
    }

    [Fact]
    public void Groups_fade_what_lies_below_and_a_faded_one_costs_no_drawing()
    {
        using var stage = new CanvasStage();
        var group = stage.Add<CanvasGroup>(0, 0, 100, 100);
        stage.Add<Image>(0, 0, 100, 100, group).Colour = new(1, 1, 1, 0.5f);
        stage.Run();
        group.Alpha = 0.5f;
        stage.Run();
        // The group's 0.5 times the image's own 0.5 gives 0.25. The group changes after a first
        // frame, so colours already built must follow it.
        Assert.All(stage.Device.Draws[0].Call.Mesh.Colours.ToArray(), colour => Assert.Equal(0.25f, colour.W));

        group.Alpha = 0;
        stage.Run();
        Assert.Empty(stage.Device.Draws);
    }

    [Fact]
    public void The_world_is_drawn_only_while_some_of_it_can_be_seen()
    {
        using var stage = new CanvasStage(1366, 768);
        new GameObject("World").AddComponent<Camera>();
        var thing = new GameObject("Thing").AddComponent<MeshRenderer>();
        thing.Mesh = Mesh.Quad;
        thing.SharedMaterial = new(Shader.Find("Lit")!);
        thing.Transform.Position = new(0, 0, 5);
        // A window of 1366 by 768 makes the canvas 1366 / 768 * 1080 = 1920.94 wide. A page of
        // 1920 would leave a strip of the world open, hence 1921.
        var group = stage.Add<CanvasGroup>(0, 0, 1921, 1080);
        var page = stage.Add<Image>(0, 0, 1921, 1080, group);
        GameTime.MarkSceneStart();
        stage.Run();
        Assert.True(IsDrawn(), "A new scene gets ready behind what covers it.");

        stage.Run(60);
        stage.Run();
        Assert.False(IsDrawn());
        // A page that is a little transparent or too narrow lets the world be drawn again, and
        // only the full one hides it. The last case comes after the others to show that hiding
        // works a second time, now without the delay of a new scene.
        foreach (var (alpha, width, isSeen) in new[] { (0.9f, 1921, true), (1, 1000, true), (1, 1921, false) })
        {
            group.Alpha = alpha;
            page.RectTransform.SizeDelta = new(width, 1080);
            stage.Run();
            Assert.Equal(isSeen, IsDrawn());
        }
        page.Sprite = Panel;
        stage.Run();
        Assert.True(IsDrawn(), "Round corners show what is behind.");

        bool IsDrawn() => stage.Device.Draws.Any(draw => draw.Call.Material == thing.SharedMaterial);
    }

    [Fact]
    public void A_line_break_shows_nothing_of_its_own()
    {
        using var stage = new CanvasStage();
        var label = stage.Add<Label>(0, 0, 200, 200);
        label.Text = "钢\n\n石";
        label.MostLines = 0;
        stage.Run();
        // Two letters have four vertices each; the two line breaks between them add none.
        Assert.Equal(2 * 4, stage.Device.Draws[0].Call.Mesh.VertexCount);
    }

    [Fact]
    public void A_copy_is_drawn_like_its_original()
    {
        using var stage = new CanvasStage();
        var label = stage.Add<Label>(0, 0, 200, 50);
        label.Text = "钢石之城";
        stage.Run();
        var vertices = stage.Device.Draws[0].Call.Mesh.VertexCount;

        Lifetime.Instantiate(label, stage.Canvas.Transform);
        stage.Run();

        // The copy shares the draw with its original, so that one mesh must hold the vertices of
        // both.
        Assert.Equal(vertices * 2, stage.Device.Draws[0].Call.Mesh.VertexCount);
    }

    [Fact]
    public void Canvases_are_drawn_by_their_order_and_then_as_they_stand_in_the_tree()
    {
        using var stage = new CanvasStage();
        var orders = new[] { 20, 0, 20, 32767, 40 };
        for (var i = 0; i < orders.Length; i++)
        {
            var canvas = stage.Add<UiCanvas>(0, 0, 100, 100);
            (canvas.HasOwnSorting, canvas.SortingOrder) = (true, orders[i]);
            stage.Add<Image>(i * 100, 0, 50, 50, canvas);
        }
        stage.Run();

        // The canvases stand at 0, 100, 200, 300 and 400, so the first X tells which one is drawn.
        // Sorted by order they are 0, 20, 20, 40 and 32767; the two with 20 keep their order in
        // the tree, 0 before 200.
        Assert.Equal([100, 0, 200, 400, 300], stage.Device.Draws.Select(draw => draw.Call.Mesh.Positions[0].X));
    }

    [Fact]
    public void A_canvas_that_is_off_hides_what_lies_below_it()
    {
        using var stage = new CanvasStage();
        var inner = stage.Add<UiCanvas>(0, 0, 100, 100);
        // The area between image and canvas makes sure that switching off reaches further than the
        // direct children.
        stage.Add<Image>(0, 0, 100, 100, stage.Add<Area>(0, 0, 100, 100, inner));
        inner.Enabled = false;
        stage.Run();
        Assert.Empty(stage.Device.Draws);
        // The point is the middle of the image, 50 below the top of 1080. What isn't drawn must
        // not catch clicks either.
        Assert.Null(UiEventSystem.FindHit(new(50, 1030)));

        inner.Enabled = true;
        stage.Run();
        Assert.Single(stage.Device.Draws);
    }

    /// <summary>
    /// The height is 1080 as long as the width then comes to at least 1440. A window of 1080 by
    /// 2160 would be only 540 wide that way, so it gets 1440, and its height grows to 1440 * 2160 /
    /// 1080 = 2880.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 1920, 1080)]
    [InlineData(2400, 1080, 2400, 1080)]
    [InlineData(1024, 768, 1440, 1080)]
    [InlineData(1080, 2160, 1440, 2880)]
    public void The_canvas_is_as_wide_as_the_window_but_never_too_narrow_for_a_popup(
        int width, int height, float canvasWidth, float canvasHeight)
    {
        using var stage = new CanvasStage(width, height);
        var clicks = 0;
        var corner = stage.Add<Image>(canvasWidth - 50, canvasHeight - 50, 50, 50).GameObject.AddComponent<Button>();
        corner.Clicked.Add(_ => clicks++);
        stage.Run();
        stage.Tap(canvasWidth - 5, canvasHeight - 5);
        Assert.Equal(new float2(canvasWidth, canvasHeight), stage.Canvas.RectTransform.Rect.Size);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void What_is_drawn_depends_only_on_what_is_there_now()
    {
        using var stage = new CanvasStage();
        var things = new List<UiBehaviour> { stage.Add<Image>(0, 0, 900, 900) };
        // The fixed seed repeats the same steps in each run, so a failure can be found again.
        var random = new Random(3);
        for (var step = 0; step < 400; step++)
        {
            var thing = things[random.Next(things.Count)];
            var (x, y) = (random.Next(300), random.Next(300));
            switch (random.Next(8))
            {
                case 0: things.Add(stage.Add<Image>(x, y, 90, 60, thing)); break;
                case 1: things.Add(stage.Add<RectMask>(x, y, 200, 200, thing)); break;
                case 2: things.Add(stage.Add<CanvasGroup>(x, y, 50, 50, thing)); break;
                case 3:
                    var canvas = stage.Add<UiCanvas>(x, y, 50, 50, thing);
                    (canvas.HasOwnSorting, canvas.SortingOrder) = (true, random.Next(5));
                    things.Add(canvas);
                    break;
                case 4: thing.GameObject.SetActive(!thing.GameObject.IsActive); break;
                case 5: thing.Enabled = !thing.Enabled; break;
                case 6: thing.Transform.SiblingIndex = 0; break;
                // The alpha is 0, 0.5 or 1, so images that can't be seen occur too. For things
                // that are no images, 7 falls through to the default and moves them directly below
                // the canvas.
                case 7 when thing is Image image: image.Colour = new(1, 1, 1, random.Next(3) / 2f); break;
                default: thing.Transform.SetParent(stage.Canvas.Transform); break;
            }
            stage.Run();
            var drawn = Look(stage);

            // Switching the whole canvas off and on makes it build its picture afresh. The picture
            // reached by small changes must equal this one corner by corner; a difference means
            // that some change was not passed on.
            stage.Canvas.Enabled = false;
            stage.Run();
            stage.Canvas.Enabled = true;
            stage.Run();
            Assert.Equal(Look(stage), drawn);
        }
    }

    /// <summary>All corners of all triangles in the order in which they are drawn.</summary>
    private static List<(float3 Place, float4 Colour, float Clip)> Look(CanvasStage stage)
    {
        var corners = new List<(float3, float4, float)>();
        foreach (var (call, _, _, arrays) in stage.Device.Draws)
        {
            // Goes by the indices and not by the vertices, so two pictures are equal when the same
            // triangles come in the same order, however they are divided into draws.
            var part = call.Mesh.GetSubMesh(call.SubMesh);
            foreach (var index in call.Mesh.Indices.Slice(part.FirstIndex, part.IndexCount))
                corners.Add((call.Mesh.Positions[index], call.Mesh.Colours[index], arrays[ShaderProperty.Id("_ClipRect")].Sum()));
        }
        return corners;
    }

    private static void Fill(CanvasStage stage, int count)
    {
        // A step of two adds a box and a label at the same place, so count is the number of both
        // together. With 2000 they fill 25 columns and 40 rows, the last ending at 1860 and 1038,
        // inside 1920 by 1080.
        for (var i = 0; i < count; i += 2)
        {
            stage.Add<Image>(i % 50 * 38, i / 50 * 26, 36, 24).Sprite = Panel;
            stage.Add<Label>(i % 50 * 38, i / 50 * 26, 36, 24).Text = i.ToString();
        }
    }
}
