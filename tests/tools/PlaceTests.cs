/*
 * Packs small landscapes written as text and checks what the packer makes of them. Each test
 * writes its content into a temporary folder through Write, runs Pack and reads the messages it
 * returns, an empty list meaning that there is nothing to report. The first test then loads the
 * packed scene through Show and counts mesh corners by colour and direction. Show reads what Pack
 * has left in the folder, so Pack has to run first.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.App;
using Game.Start;

namespace Tools.Tests;

public sealed class PlaceTests : IDisposable
{
    /// <summary>
    /// COLOUR is replaced with a colour name before the text is written, so one model serves for
    /// differently coloured blocks. Without a chamfer the box has plain faces of four corners each,
    /// which the counts below rely on.
    /// </summary>
    private const string Model = """
        { "about": "A block.", "tiles": [1, 1],
          "parts": [ { "name": "block", "shapes": [ { "box": [1, 1, 1], "color": "COLOUR", "chamfer": 0 } ] } ] }
        """;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("place");

    /// <summary>
    /// Runs once for the class, whereas xUnit makes a new instance, and so a new _folder, for each
    /// test.
    /// </summary>
    static PlaceTests()
    {
        ContentAssembly.Register(typeof(GameApp).Assembly);
        ContentAssembly.Register(typeof(Init).Assembly);
    }

    public void Dispose() => _folder.Delete(recursive: true);

    /// <summary>A way runs beside water. A block stands on the land behind them.</summary>
    [Fact]
    public void A_place_is_one_mesh_without_what_nobody_sees_and_is_painted_anew_when_its_scenery_changes()
    {
        Write("block.model", Model.Replace("COLOUR", "amber"));
        Write("Scenery.template", """
            { "components": [ { "$type": "JoinedScenery", "Tints": { "block": { "Light": 0.5 } } } ],
              "children": [ { "template": "block", "position": [0, 0, 2] } ] }
            """);
        Write("Shore.place", """
            {
              "view": { "Position": [0, 64, -54], "Rotation": [50, 0, 0], "Distance": 84 },
              "ground": [ { "$type": "TileGround", "Tiles": [ ",,,", "===", "~~~" ],
                "Field": "#808080", "Wild": "#408040", "Slab": "#C0C0C0", "Water": [[0, 0, 3, 1]] } ],
              "scenery": "Scenery"
            }
            """);
        Assert.Empty(Pack());

        // An unjoined block would show up in surfaces under its own mesh name, so finding Water
        // alone proves the joining.
        var mesh = Show(out var surfaces);
        var (positions, amber) = (mesh.Positions.ToArray(), Colour.FromHex("#F2A93B") * 0.5f);
        Assert.Equal(["Water"], surfaces);
        // The slabs of the way lie deeper than the land, and nothing is painted under the water.
        Assert.Contains(positions, place => MathF.Abs(place.Y + 0.35f) < 0.001f && MathF.Abs(place.Z) < 1);
        // The view stands at Z -54 and looks down towards positive Z, so it sees the top and the
        // near side of the block. Those keep their four corners, while the far side must have
        // none. The colour is halved because the scenery tints the block with Light 0.5.
        Assert.Equal(4, CountCorners(mesh, amber, new(0, 1, 0)));
        Assert.Equal(4, CountCorners(mesh, amber, new(0, 0, -1)));
        Assert.Equal(0, CountCorners(mesh, amber, new(0, 0, 1)));

        // Only the model changes here; the place and its scenery stay as written, and the second
        // Pack works on the same packed and record folders as the first.
        Write("block.model", Model.Replace("COLOUR", "blue"));
        Assert.Empty(Pack());
        Assert.Equal(4, CountCorners(Show(out _), Colour.FromHex("#4F86B5") * 0.5f, new(0, 1, 0)));
    }

    /// <summary>The way has been moved away from the gate, to where one of the blocks stands, and the view looks elsewhere.</summary>
    [Fact]
    public void A_copied_landscape_is_told_what_stands_on_the_way_and_which_gates_are_lost()
    {
        Write("block.model", Model.Replace("COLOUR", "amber"));
        Write("enemy_gate.model", Model.Replace("COLOUR", "blue"));
        Write("Scenery.template", """
            { "components": [ { "$type": "JoinedScenery" } ], "children": [
              { "template": "block", "position": [0, 0, 2] },
              { "template": "block", "position": [0, 0, 0] } ] }
            """);
        Write("Shore.place", """
            { "ground": [ { "$type": "TileGround", "Tiles": [ ",,,", "A==", ",,," ] } ], "scenery": "Scenery",
              "view": { "Position": [-40, 64, -54], "Rotation": [50, 0, 0], "Distance": 84 },
              "objects": [
                { "template": "enemy_gate", "position": [-2, -0.35, 2] } ] }
            """);
        // The whole list is compared, order included. Tiles are 2 units wide and centred on the
        // origin: the block at [0, 0, 0] covers column 1, row 1, and the A in column 0, row 1
        // expects its gate at X -2, Z 0. The gate given stands at Z 2, so it counts both as
        // missing there and as a gate without a way.
        Assert.Equal(
        [
            "Scenery.template:4: children[1]: block on the enemies' way, at [1, 1] of Shore.place",
            "Shore.place:4: objects: the gate at [0, 1] is missing: its enemy_gate has the position [-2, -0.35, 0]",
            "Shore.place:3: view: the gate at [0, 1] lies beyond the edge of the screen",
            "Shore.place:5: objects[0]: no way begins at this gate",
        ], Pack());

        Write("Shore.template", """{ "$address": "ShoreScenery" }""");
        // The earlier mistakes are still in the files, so only the first message is compared.
        Assert.Equal("Shore.place:2: scenery: nothing needs Shore.template; is it ShoreScenery?", Pack()[0]);
    }

    /// <summary>
    /// Overwrites a file of the same name, which is how a test changes a model between two packs.
    /// </summary>
    private void Write(string file, string text) =>
        File.WriteAllText(Path.Combine(_folder.CreateSubdirectory("content").FullName, file), text);

    private IReadOnlyList<string> Pack() =>
        Packer.Pack(Path.Combine(_folder.FullName, "content"), Path.Combine(_folder.FullName, "packed"),
            Path.Combine(_folder.FullName, "record"), complete: true);

    private Mesh Show(out string[] surfaces)
    {
        var handle = new LocalCatalog(Path.Combine(_folder.FullName, "packed", "catalog.json")).LoadScene("Shore");
        handle.WaitForCompletion();
        var meshes = new List<MeshRenderer>();
        foreach (var root in handle.Result!.Roots)
            root.GetComponentsInChildren(meshes);
        Scenes.Unload(handle.Result);
        surfaces = [.. meshes.Select(part => part.Mesh!.Name).Where(name => name is not ("Place" or "Shadows"))];
        return meshes.Find(part => part.Mesh!.Name == "Place")!.Mesh!;
    }

    /// <summary>
    /// Counts a corner only if both its colour and its normal match within 0.01. The fourth colour
    /// component is ignored, so halving a whole colour, alpha included, does not spoil the match.
    /// </summary>
    private static int CountCorners(Mesh mesh, float4 colour, float3 normal)
    {
        var count = 0;
        for (var i = 0; i < mesh.VertexCount; i++)
        {
            var difference = mesh.Colours[i] - colour;
            count += new float3(difference.X, difference.Y, difference.Z)
                .Length() < 0.01f && (mesh.Normals[i] - normal).Length() < 0.01f ? 1 : 0;
        }
        return count;
    }
}
