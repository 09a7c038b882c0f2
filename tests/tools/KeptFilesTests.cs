/*
 * Checks that packing with kept results gives the same files as packing from nothing. The test
 * writes a small content folder and then changes one thing after another through Change. After
 * each change CompareWithFresh packs with what is kept, deletes that, packs again into an empty
 * folder and compares names and hashes. The second packing fills the kept folder again, so each
 * change starts from the results of the content before it.
 */
using System.Security.Cryptography;
using System.Text;
using Engine.Content;
using Framework.App;
using Game.Start;

namespace Tools.Tests;

public sealed class KeptFilesTests : IDisposable
{
    /// <summary>
    /// Packer.Pack is not given this path, so it has to be the folder in which the packer itself
    /// keeps its results. It outlives a run of the tests.
    /// </summary>
    private static readonly string Kept = Path.Combine(AppContext.BaseDirectory, "kept");
    private static readonly string Authored = Path.Combine(AppContext.BaseDirectory, "../../../../content");

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("kept");

    static KeptFilesTests()
    {
        ContentAssembly.Register(typeof(GameApp).Assembly);
        ContentAssembly.Register(typeof(Init).Assembly);
    }

    public void Dispose() => _folder.Delete(recursive: true);

    /// <summary>A place is painted with the models of its scenery, which move as their clips say; sounds and pictures are kept.</summary>
    [Fact]
    public void After_each_change_the_same_is_packed_as_from_nothing()
    {
        // The files build on each other, so that a change has to reach what is made from them:
        // Field uses Yard, Yard uses mill, mill uses turn, and the table names coin and face.
        Copy("sound/effects/error.ogg", "ring.ogg");
        Copy("pictures/wreck.webp", "face.webp");
        Copy("icons/coin.svg", "coin.svg");
        Write("kit.styles", "<styles><colour name='gold' is='#F0B54A'/><element name='view' components='UiPanel'/></styles>");
        Write("Shop.xml", "<view/>");
        Write("turn.clips", Clips(90));
        Write("mill.model", Model("stone"));
        Write("Yard.template", """
            { "components": [ { "$type": "JoinedScenery" } ], "children": [ { "template": "mill" } ] }
            """);
        Write("Field.place", """
            { "view": { "Distance": 84 }, "ground": [ { "$type": "TileGround", "Tiles": [ ".=" ] } ], "scenery": "Yard" }
            """);
        Write("CardFeature.csv", "Id,Name,IconAssets\nint,string,sprite\n1,直射,coin\n2,范围,face\n");
        Write("Master.json", """{ "$type": "MixerGroup" }""");
        Write("Steps.json", """{ "$type": "MixerGroup", "Parent": "Master" }""");

        CompareWithFresh("nothing");
        Change("a model", () => Write("mill.model", Model("amber")));
        // The model that uses these clips stays as it is, so only its dependence on them can bring
        // the change into the pack.
        Change("clips", () => Write("turn.clips", Clips(45)));
        Change("a picture", () => Copy("pictures/debris.webp", "face.webp"));
        Change("a table", () => Write("CardFeature.csv", "Id,Name,IconAssets\nint,string,sprite\n1,直射,face\n"));
        Change("styles", () => Write("kit.styles", "<styles><element name='view' components='UiPanel'/></styles>"));
        Change("a new sound", () => Copy("sound/effects/drag_start.ogg", "bell.ogg"));
        Change("another name for a sound", () => Rename("ring.ogg", "gong.ogg"));
        // The template has to follow in the same step, since Pack accepts no problems and the name
        // mill is gone.
        Change("another name for a model", () =>
        {
            Rename("mill.model", "tower.model");
            Write("Yard.template", """{ "components": [ { "$type": "JoinedScenery" } ], "children": [ { "template": "tower" } ] }""");
        });
        Change("another place for a record", () => Rename("Steps.json", "sound/Steps.json"));
        // The table lets go of the picture before the next packing. Deleting a header that does
        // not exist does nothing.
        Change("no picture", () =>
        {
            Write("CardFeature.csv", "Id,Name,IconAssets\nint,string,sprite\n1,直射,coin\n");
            File.Delete(PathOf("face.webp"));
            File.Delete(PathOf("face.webp.meta"));
        });
    }

    private static string Model(string colour) => $$"""
        { "about": "", "clips": "turn", "tiles": [1, 1],
          "parts": [ { "name": "wing", "shapes": [ { "box": [1, 1, 1], "color": "{{colour}}" } ] } ] }
        """;

    private static string Clips(int angle) =>
        $$"""{ "clips": { "idle": { "seconds": 1, "parts": { "wing": { "turn": [[0, 0, 0, 0], [1, 0, {{angle}}, 0]] } } } } }""";

    private void Change(string what, Action change)
    {
        change();
        CompareWithFresh(what);
    }

    private void CompareWithFresh(string change)
    {
        // Has to come before Kept is deleted, as this is the packing that may use it. Its target
        // is never emptied here, so a file that is left over from earlier content shows up as a
        // difference.
        var after = Pack("packed");
        // Nothing is kept that this content has no use for.
        var kept = Directory.GetFiles(Kept).Length;
        Directory.Delete(Kept, recursive: true);
        // Creates the folder first, because deleting one that does not exist would throw in the
        // first round.
        Directory.CreateDirectory(PathOf("../fresh")).Delete(recursive: true);
        var fresh = Pack("fresh");
        // Names the differences from both sides: a file with other contents appears twice, with
        // each of its hashes.
        Assert.True(fresh.SequenceEqual(after),
            $"After {change}, other files are packed than from nothing: "
            + string.Join(", ", fresh.Except(after).Concat(after.Except(fresh))));
        Assert.Equal(Directory.GetFiles(Kept).Length, kept);
    }

    /// <summary>The packed files with their contents.</summary>
    private List<string> Pack(string target)
    {
        var folder = Path.Combine(_folder.FullName, target);
        Assert.Empty(Packer.Pack(PathOf(""), folder, Path.Combine(_folder.FullName, "record"), complete: true));
        // The ordinal order makes the lists comparable, whatever order the file system gives.
        return [.. Directory.GetFiles(folder).Order(StringComparer.Ordinal)
            .Select(file => $"{Path.GetFileName(file)} {Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(file)))}")];
    }

    private string PathOf(string file) => Path.Combine(_folder.FullName, "content", file);

    private void Copy(string authored, string file)
    {
        Directory.CreateDirectory(PathOf(""));
        File.Copy(Path.Combine(Authored, authored), PathOf(file), overwrite: true);
    }

    /// <summary>
    /// Takes the header beside the file along, if there is one, so that nothing but the name
    /// changes.
    /// </summary>
    private void Rename(string from, string to)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(PathOf(to))!);
        File.Move(PathOf(from), PathOf(to));
        if (File.Exists(PathOf(from + ContentFolder.HeaderEnding)))
            File.Move(PathOf(from + ContentFolder.HeaderEnding), PathOf(to + ContentFolder.HeaderEnding));
    }

    /// <summary>
    /// Writes a file with a guid made from its name, so the guid stays the same when the file is
    /// written again. A renamed file keeps the guid of its old name. The text must not be empty,
    /// and an object needs at least one member after the inserted one. "&lt;view/&gt;" becomes
    /// "&lt;view guid='…'/&gt;", and "&lt;styles&gt;" becomes "&lt;styles guid='…'&gt;".
    /// </summary>
    private void Write(string file, string text)
    {
        Directory.CreateDirectory(PathOf(""));
        var guid = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(file)));
        // Tables have it beside them.
        text = text[0] switch
        {
            '{' => text.Insert(1, $" \"$guid\": \"{guid}\","),
            '<' => text.Insert(text.IndexOfAny([' ', '/', '>']), $" guid='{guid}'"),
            _ => text,
        };
        File.WriteAllText(PathOf(file), text);
    }
}
