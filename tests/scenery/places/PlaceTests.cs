/*
 * Opens places of the game as scenes, draws them into a window and compares the result with stored
 * pictures, or checks rules about draw counts, free ground and borders. A test calls Show, which
 * makes the gallery, adds the shadow feature, opens the scene and runs the wanted frames. What
 * Show puts into _gallery and _scene is what Dispose later takes down, so a test calls it once and
 * first. FindWay reads the tile map straight from the place's file, so the check of the ways
 * doesn't depend on what was drawn.
 */
using System.Text.Json;
using Engine.Drawing;
using Engine.Objects;
using Framework.Rendering;

namespace Gallery.Tests.Places;

/// <summary>The places of the game as the player sees them, with all that makes their light.</summary>
public sealed class PlaceTests : IDisposable
{
    /// <summary>The part of the window that the cards cover, from its lower left corner.</summary>
    private const float CardsWidth = 0.356f, CardsHeight = 0.22f;

    /// <summary>
    /// The length of a tile's side in world units. In the file a tile is one character.
    /// </summary>
    private const float TileSize = 2;

    private readonly ShadowMapRendererFeature _shadows = new();
    private readonly BoundRenderingFeature _bright = new();
    private Gallery _gallery = null!;
    private Scene? _scene;

    /// <summary>
    /// The names of files such as "2-3.place" without their ending. The ordinal order keeps the
    /// list of cases the same, whatever order the file system returns.
    /// </summary>
    public static TheoryData<string> Levels =>
        [.. Directory.GetFiles(Shelf.Folder("places"), "?-?.place")
            .Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)];

    [Fact]
    public void The_title()
    {
        Show("title", 960, 540);
        _gallery.ShouldLookLike("title");
    }

    /// <summary>Its woods and cliffs are instances. Once the view stands still, they belong to the ground's picture.</summary>
    [Fact]
    public void The_world_map()
    {
        Pipeline.IsQuick = true;
        Pipeline.Add(_bright);
        Show("world", 960, 540, frames: 6);
        // No flash is like another.
        Scenes.Find("Lightning of the breach")!.SetActive(false);
        // Drops the draws of the frames before, so that the check below sees just those of the
        // next frame, when the trees must already come from the kept picture.
        Gallery.Device.Forget();
        _gallery.Run();
        Assert.DoesNotContain(Gallery.Device.Draws, draw => draw.Call.Mesh.Name == "tree");
        _gallery.ShouldLookLike("world");
    }

    [Theory]
    [InlineData("city", false, 1)]
    [InlineData("city-quick", true, 1)]
    [InlineData("city-enlarged", true, 0.75f)]
    public void The_city(string picture, bool isQuick, float scale)
    {
        Pipeline.IsQuick = isQuick;
        Pipeline.WorldScale = scale;
        Show("city", 960, 540);
        _gallery.ShouldLookLike(picture);
    }

    [Theory]
    [MemberData(nameof(Levels))]
    public void Levels_are_drawn_in_few_goes_and_their_ways_pass_the_cards(string level)
    {
        Show(level, 640, 360);
        // Quads don't count here. The lower bound of 1 makes a level that draws nothing fail.
        Assert.InRange(Gallery.Device.Draws.Count(draw => draw.Call.Mesh != Mesh.Quad), 1, 8);
        Assert.DoesNotContain(FindWay(level), corner =>
        {
            // Screen points count from the lower left here, as the cards do: at 640 by 360 they
            // cover x below 227.84 and y below 79.2.
            var seen = Camera.Main!.WorldToScreen(corner);
            return seen.X < 640 * CardsWidth && seen.Y < 360 * CardsHeight;
        });
        _gallery.ShouldLookLike(level);
    }

    /// <summary>Shadows reach to the edges, and the haze is as in the first view.</summary>
    [Fact]
    public void A_wide_window_from_as_far_away_as_a_player_can_go()
    {
        Show("2-1", 1120, 480, frames: 0);
        var view = Camera.Main!.Transform;
        // Backs away along the line of sight until the camera is 13% higher. Forward.Y is negative
        // as the camera looks down, so a height of 10 becomes 11.3.
        view.Position -= view.Forward * (0.13f * view.Position.Y / -view.Forward.Y);
        _gallery.Run();
        _gallery.ShouldLookLike("wide");
    }

    [Fact]
    public void The_ground_reaches_to_the_edges_of_the_widest_window()
    {
        Show("city", 1280, 360);
        var picture = Gallery.Look();
        for (var y = 0; y < picture.Height; y++)
        {
            Assert.NotEqual((0, 0, 0), picture[0, y]);
            Assert.NotEqual((0, 0, 0), picture[picture.Width - 1, y]);
        }
    }

    public void Dispose()
    {
        // The scene is still null if Show failed before opening it.
        if (_scene != null)
        {
            // Otherwise its worlds would end in the next frame, which doesn't come.
            while (_scene.Roots.Count > 0)
                Lifetime.DestroyNow(_scene.Roots[^1]);
            Scenes.Unload(_scene);
        }
        Pipeline.Remove(_shadows);
        Pipeline.Remove(_bright);
        _gallery.Dispose();
    }

    /// <summary>The corners of all tiles on which enemies walk.</summary>
    private static List<float3> FindWay(string level)
    {
        using var place = JsonDocument.Parse(File.ReadAllText(Path.Combine(Shelf.Folder("places"), level + ".place")));
        var tiles = place.RootElement.GetProperty("ground")[0].GetProperty("Tiles");
        var rows = tiles.EnumerateArray().Select(row => row.GetString()!).ToList();
        var corners = new List<float3>();
        for (var row = 0; row < rows.Count; row++)
        {
            for (var column = 0; column < rows[row].Length; column++)
            {
                if (rows[row][column] != '=')
                    continue;
                // The map is centred on the origin, with its first row farthest along +Z. With 12
                // rows of 20 tiles, the first tile starts at (-20, 0, 12), and its other corners
                // lie at x = -18 and z = 10.
                var corner = new float3(column - rows[row].Length / 2f, 0, rows.Count / 2f - row) * TileSize;
                corners.AddRange([corner, corner + new float3(TileSize, 0, 0), corner - new float3(0, 0, TileSize),
                    corner + new float3(TileSize, 0, -TileSize)]);
            }
        }
        return corners;
    }

    private void Show(string place, int width, int height, int frames = 1)
    {
        _gallery = new(width, height);
        Pipeline.Add(_shadows);
        Shelf.Put("Effects");
        _scene = Shelf.Open("place/" + place);
        _gallery.Run(frames);
    }
}
