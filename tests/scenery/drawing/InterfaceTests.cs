/*
 * Checks the interface shader pixel by pixel: exact colours, blending, point filtering and
 * clipping. AddCamera makes scene units equal to pixels, so the numbers given to a Box are the
 * ones looked up in the picture. A Box enters the static list of sorted draws when it is made and
 * is asked to record itself while the frame is drawn. It must therefore be disposed, or it would
 * stay in the list for later tests.
 */
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;

namespace Gallery.Tests.Drawing;

public class InterfaceTests
{
    private static readonly int ClipRect = ShaderProperty.Id("_ClipRect");

    [Fact]
    public void Authored_colours_appear_to_the_last_bit_and_mix_as_the_screen_shows_them()
    {
        using var gallery = new Gallery(320, 200);
        AddCamera(Colour.FromHex("#1B2730"));
        using var amber = new Box(new(10, 10, 50, 50), Colour.FromHex("#F2A93B"));
        // The alpha 0x80 is 128 / 255. For red that gives 244 * 0.502 + 27 * 0.498 = 136, the 0x88
        // expected below.
        using var scrim = new Box(new(100, 10, 50, 50), Colour.FromHex("#F4F1E880"));
        gallery.Run();

        var picture = Gallery.Look();

        Assert.Equal((0x1B, 0x27, 0x30), picture[5, 5]);
        Assert.Equal((0xF2, 0xA9, 0x3B), picture[30, 30]);
        // Half of each, as in a picture editor.
        Assert.Equal((0x88, 0x8C, 0x8C), picture[120, 30], (wanted, seen) =>
            Math.Abs(wanted.Item1 - seen.Item1) <= 1 && Math.Abs(wanted.Item2 - seen.Item2) <= 1
                && Math.Abs(wanted.Item3 - seen.Item3) <= 1);
    }

    [Fact]
    public void Pictures_keep_their_pixels_and_nothing_is_drawn_outside_the_clip()
    {
        using var gallery = new Gallery(320, 200);
        AddCamera(Colour.Black);
        var texture = new Texture2D(2, 2) { Filter = TextureFilter.Point };
        texture.SetPixels([10, 20, 30, 255, 40, 50, 60, 255, 70, 80, 90, 255, 100, 110, 120, 255]);
        // Each of the four texels fills 50 by 50 pixels. The clip ends at x = 75, so 74 is the
        // last column seen, and at (75, 75) the fourth texel gives way to the black ground.
        using var box = new Box(new(0, 0, 100, 100), Colour.White) { Texture = texture, Clip = new(0, 0, 75, 100) };
        gallery.Run();

        var picture = Gallery.Look();

        Assert.Equal((10, 20, 30), picture[25, 25]);
        Assert.Equal((40, 50, 60), picture[74, 25]);
        Assert.Equal((70, 80, 90), picture[25, 75]);
        Assert.Equal((0, 0, 0), picture[75, 75]);
    }

    /// <summary>A camera for which one unit is one pixel from the lower left corner.</summary>
    private static void AddCamera(float4 ground)
    {
        var camera = new GameObject("Camera").AddComponent<Camera>();
        camera.IsInterface = true;
        camera.IsOrthographic = true;
        camera.OrthographicSize = 100;
        camera.ClearColour = ground;
        // The middle of a window of 320 by 200. Together with a half height of 100 this holds only
        // for that size.
        camera.Transform.Position = new(160, 100, -10);
    }

    private sealed class Box : SortedDraw, IDisposable
    {
        private readonly Mesh _mesh = new();
        private readonly Material _material = new(Shader.Find("Interface")!);
        private readonly PropertyBlock _block = new();

        public Box(Rect area, float4 colour)
        {
            var (min, max) = (area.Min, area.Max);
            // Lower left, upper left, upper right, lower right. The texture coordinates follow the
            // same order, and the two triangles share the diagonal from 0 to 2.
            _mesh.Positions = [new(min, 0), new(min.X, max.Y, 0), new(max, 0), new(max.X, min.Y, 0)];
            _mesh.Uv = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)];
            _mesh.Colours = [colour, colour, colour, colour];
            _mesh.SetIndices([0, 1, 2, 2, 3, 0]);
            SortedDraws.Add(this);
        }

        public Texture? Texture { set => _material.MainTexture = value; }
        public float4 Clip { set => _block.SetVectors(ClipRect, [value]); }

        public override void Record(CommandList commands) => commands.DrawMesh(_mesh, float4x4.Identity, _material, block: _block);

        public void Dispose() => SortedDraws.Remove(this);
    }
}
