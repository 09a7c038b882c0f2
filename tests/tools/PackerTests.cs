/*
 * Checks the content packer from end to end: a test writes small source files into a folder of its
 * own, packs them and compares the problems that come back, or loads the packed assets through
 * their catalog and looks at them. Nearly all tests go through Write, which puts text below
 * Source, and Pack, which runs the packer from Source to Target and returns its problems as text.
 * Load then reads one asset from the result. Expected problems are compared word for word, at
 * least at their beginning or end, so a new wording in the packer needs the same change here. A
 * few types at the end exist so that content in the tests can name them.
 */
using System.Text;
using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Drawing;
using Engine.Motion;
using Engine.Objects;
using Engine.Sound;
using Framework.App;
using Framework.Assets;
using Framework.Combat;
using Framework.Ui;
using Framework.World;
using Game.Start;

namespace Tools.Tests;

/// <summary>
/// The test runner makes a new instance for each test and for each row of InlineData, so none of
/// them sees the files of another. Within one test the folder stays, and several calls of Pack
/// build on each other.
/// </summary>
public sealed class PackerTests : IDisposable
{
    /// <summary>
    /// The smallest set of elements with which a list can be written: the list, its holder for
    /// items, one item and a text in it. Both tests about lists use it, so a change to a name here
    /// must be followed in their XML.
    /// </summary>
    private const string ListStyles = """
        <styles>
          <element name="view" components="UiPanel"/>
          <element name="list" components="UiList"/>
          <element name="items" components="UiListitemTemplate"/>
          <element name="item" components="UiListitem"/>
          <element name="text" components="Label"/>
        </styles>
        """;

    /// <summary>
    /// Holds all that a test writes: the sources, the packed files and the record that the packer
    /// keeps between runs. It is made together with the instance, before the test's first line.
    /// </summary>
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("packer");

    /// <summary>
    /// Runs once, before the first instance, since the registered assemblies are shared by the
    /// whole process. It has to come before any call of Pack, because content names its types by
    /// text, as in "$type": "MixerGroup".
    /// </summary>
    static PackerTests()
    {
        ContentAssembly.Register(typeof(GameApp).Assembly);
        // This assembly is registered for the types at the end of the file: a case below names
        // ForgetfulAsset as its "$type", and another writes UnwrittenBusinessWrapper as an
        // element.
        ContentAssembly.Register(typeof(PackerTests).Assembly);
        ContentAssembly.Register(typeof(Init).Assembly);
    }

    /// <summary>
    /// Doesn't exist at first: Write makes it with the first file. A test that writes bytes itself
    /// has to create it beforehand.
    /// </summary>
    private string Source => Path.Combine(_folder.FullName, "content");
    /// <summary>
    /// No test creates this folder. It is left to the packer, so that its absence after a refused
    /// run shows that nothing was written.
    /// </summary>
    private string Target => Path.Combine(_folder.FullName, "packed");

    /// <summary>
    /// Deletes the packed files and the record along with the sources. Being called after a failed
    /// test too, it leaves nothing that could change a later run.
    /// </summary>
    public void Dispose() => _folder.Delete(recursive: true);

    /// <summary>
    /// Goes the whole way of new content: refused without GUIDs, completed, packed again as it
    /// stands, and loaded. The order matters, since the first Pack must meet files that nobody has
    /// completed yet.
    /// </summary>
    [Fact]
    public void New_content_is_refused_until_it_is_completed_and_then_loads()
    {
        Write("notes/hello.txt", "hello");
        // Six files are written but five problems expected below: this one, whose name begins with
        // a dot, must be passed over and not asked for a GUID.
        Write("notes/.hello.txt.swp", "an editor's own");
        Write("town/Lamp.template",
            """{ "name": "lamp", "children": [ { "name": "bulb", "components": [ { "$type": "AudioSource" } ] } ] }""");
        // The camera follows "#lamp/bulb": the part before the slash is the "$key" of the first
        // object, the rest is the path to a child inside it. The bulb comes from the template
        // Lamp, so the reference can be resolved only once that template's children are there.
        Write("town/Street.scene", """
            { "objects": [
              { "template": "Lamp", "$key": "lamp" },
              { "name": "camera", "components": [ { "$type": "VirtualCamera", "Follow": "#lamp/bulb" } ] }
            ] }
            """);
        Write("configs/Login.json", """{ "$type": "AppDomainAsset", "data": { "Name": "Login" } }""");
        // App names Login by its file name and has the number 7, while Login has no "$id". The end
        // of the test compares the two numbers.
        Write("configs/App.json", """{ "$type": "AppDataAsset", "$id": 7, "data": { "DomainAssets": [ "Login" ] } }""");

        Assert.Equal(5, Pack().Count(problem => problem.Contains("has no GUID yet")));
        Assert.False(Directory.Exists(Target));
        // Completing writes the missing GUIDs and packs in the same run. The Pack after it has no
        // leave to complete anything, so it passes only if the GUIDs were kept from this run.
        Assert.Empty(Pack(complete: true));
        Assert.Empty(Pack());

        var catalog = new LocalCatalog(Path.Combine(Target, "catalog.json"));
        var app = Load<AppDataAsset>(catalog, "App");
        Assert.Equal("Login", app.data.DomainAssets[0].data.Name);
        Assert.Equal("hello", Load<TextAsset>(catalog, "hello").Text);
        var street = catalog.LoadScene("Street");
        street.WaitForCompletion();
        // Roots come in the order of the "objects" in the scene file: the lamp first, the camera
        // second.
        var (lamp, camera) = (street.Result!.Roots[0], street.Result.Roots[1].GetComponent<VirtualCamera>()!);
        Assert.Equal("lamp", lamp.Name);
        // Asks for the same object and not for an equal one: the camera has to follow the bulb of
        // this very scene, not another copy made from the template.
        Assert.Same(lamp.Transform.Find("bulb"), camera.Follow);
        catalog.UnloadScene(street);
        // The manifest's order isn't relied on. Sorted, the authored 7 comes first, because a
        // number that the packer gives starts at 1 << 24, which is 16777216.
        var numbers = Load<IDAssetMapAsset>(catalog, "ConfigsManifest").elements.Select(pair => pair.Id).Order().ToArray();
        Assert.Equal(7, numbers[0]);
        // The other config has a number of its own, which no table gives.
        Assert.InRange(numbers[1], 1 << 24, int.MaxValue);
    }

    /// <summary>
    /// Packs a shader, a material and a model with clips, and expects the list of shader variants
    /// that they need, stored under an address of its own. A variant is compared as its shader's
    /// name, its keywords and its use.
    /// </summary>
    [Fact]
    public void The_ways_in_which_content_is_drawn_are_packed_with_it()
    {
        Write("shaders/Glow.glsl", "@shader Hud/Bar\n@pass Forward");
        Write("shaders/Common.glsl", "// for others");
        // Its keyword is what brings "Lit _DETAIL Single" into the expected list; without this
        // material no variant there would have a keyword.
        Write("stone.material", """{ "shader": "Lit", "keywords": ["_DETAIL"] }""");
        // The clip turns "arm", and post.model below has a part of that name. Any other name would
        // be reported, as the cases for clips further down show.
        Write("wave.clips",
            """{ "clips": { "wave": { "seconds": 1, "parts": { "arm": { "turn": [[0, 0, 0, 0], [1, 0, 90, 0]] } } } } }""");
        Write("post.model", """
            { "clips": "wave", "about": "", "tiles": [1, 1],
              "parts": [{ "name": "arm", "shapes": [{ "box": [1, 1, 1], "color": "stone" }] }] }
            """);
        Assert.Empty(Pack(complete: true));

        var packed = Load<ShaderVariantCollection>(new(Path.Combine(Target, "catalog.json")), GlobalPrecacheMgr.ADDRESSPATH);
        var variants = packed.Variants.Select(variant => $"{variant.Shader.Name} {string.Join(' ', variant.Keywords)} {variant.Use}");
        // The two blanks in "Hud/Bar  Instanced" are right: with no keywords the join gives empty
        // text between two separators. The ordinal sort puts a blank before "_", so "Lit  Single"
        // comes before "Lit _DETAIL Single" in every culture.
        Assert.Equal(["Hud/Bar  Instanced", "Lit  Moving", "Lit  Single", "Lit _DETAIL Single", "ShadowCaster  Moving"],
            variants.Order(StringComparer.Ordinal));
    }

    /// <summary>
    /// A run with a problem must leave Target alone, even for files that are fine by themselves.
    /// The good file is changed together with the broken one, so a packer that wrote whatever it
    /// could would yield "good bye" here.
    /// </summary>
    [Fact]
    public void Broken_content_leaves_what_was_packed_before()
    {
        Write("hello.txt", "hello");
        Assert.Empty(Pack(complete: true));
        Write("hello.txt", "good bye");
        Write("broken.json", "{");
        Assert.Single(Pack(complete: true));
        Assert.Equal("hello", Load<TextAsset>(new(Path.Combine(Target, "catalog.json")), "hello").Text);
    }

    /// <summary>
    /// One broken file must give one problem. The comma after "MixerGroup" is missing in a.json, so
    /// it has no type that b.json's Parent could be checked against; b.json mustn't be reported for
    /// that.
    /// </summary>
    [Fact]
    public void Who_names_a_file_that_cant_be_read_isnt_blamed()
    {
        Write("a.json", """{ "$type": "MixerGroup" "$id": 5 }""");
        Write("b.json", """{ "$type": "MixerGroup", "Parent": "a" }""");
        Assert.StartsWith("a.json:1: this is no JSON", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// The same rule for tables: the row names the skill 21011, which Tower.json defines inside
    /// itself, but that file is refused for the unknown field "Nmae". Assert.Single fails if
    /// CardSkill.csv is reported as well.
    /// </summary>
    [Fact]
    public void A_table_that_names_a_skill_in_a_broken_file_isnt_blamed()
    {
        Write("Tower.json", """
            { "$type": "EntityDataAsset",
              "data": { "NestedChildren": [ { "Asset": { "data": { "Id": 21011, "Nmae": "" } } } ] } }
            """);
        Write("CardSkill.csv", "Id,Name,Des,EntityID\nint,string,string,string\n20011,铆,打。,21011\n");
        Assert.StartsWith("Tower.json:3: ", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// Packing also clears away what an earlier run packed and the sources no longer have. A file
    /// that the packer didn't write has to survive this, though it lies in the same folder.
    /// </summary>
    [Fact]
    public void Only_what_was_packed_is_removed()
    {
        Write("hello.txt", "hello");
        Assert.Empty(Pack(complete: true));
        var before = Directory.GetFiles(Target).Length;
        File.WriteAllText(Path.Combine(Target, "mine.txt"), "a file of the author's");
        Directory.Delete(Source, recursive: true);
        Directory.CreateDirectory(Source);
        // With no sources left there is nothing to complete, so the run without that leave has to
        // succeed as well.
        Assert.Empty(Pack());
        // The counts match because two changes cancel out: mine.txt has come and one packed file
        // has gone. With nothing removed there would be one file more than before.
        Assert.Equal(before, Directory.GetFiles(Target).Length);
        Assert.True(File.Exists(Path.Combine(Target, "mine.txt")));
    }

    /// <summary>The second line, since each new file gets its GUID first.</summary>
    [Theory]
    [InlineData("a.json", """{ "$type": "MixerGroup", "Parent": "nobody" }""", "a.json:2: Parent: there is no asset nobody")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "Parent": "note" }""", "a.json:2: Parent: note is a TextAsset and no MixerGroup")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "Parent": "a" }""", "a.json:2: Parent: a.json would be a part of itself")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "Parent": "b" }""", "b.json:2: Parent: a.json would be a part of itself")]
    [InlineData("a.json", """{ "$type": "Mixer" }""", "a.json:1: $type: there is no type Mixer")]
    [InlineData("a.json", """{ "$type": "MixerGruop" }""", "a.json:1: $type: there is no type MixerGruop; is it MixerGroup?")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "$id": -1 }""", "a.json: the number -1 stands for no asset")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "$id": 5 }""", "c.json: a.json has the same number, 5")]
    [InlineData("a.json", """{ "$type": "EntityDataAsset", "data": { "NestedChildren": [ { "Asset": { "data": { "Id": 5 } } } ] } }""",
        "a.json:2: data.NestedChildren[0].Asset.data.Id: c.json has the same number, 5")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "$address": "note" }""", "note.txt: a.json has the same address: note")]
    [InlineData("pictures/yard.txt", "", "yard.place: pictures/yard.txt has the same address: yard; "
        + "pictures/yard.txt.meta needs another \"$address\", such as picture/yard")]
    [InlineData("a.json", """{ "$type": "ForgetfulAsset", "Notes": [ {} ] }""",
        "a.json: InvalidOperationException: Tools.Tests.ForgetfulAsset.Notes can't be copied")]
    [InlineData("a.json", """{ "$guid": "12" }""", "a.json:1: $guid must have 32 hexadecimal digits")]
    [InlineData("a.json", """{ "$type": "MixerGroup" """, "a.json:1: this is no JSON")]
    [InlineData("a.json", "[]", "a.json:1: a record belongs here")]
    [InlineData("a.json",
        """{ "$type": "AppDomainAsset", "data": { "components": [ { "$type": "UiWindowWrapper", "View": "note" } ] } }""",
        "a.json:2: data.components[0].View: note is a TextAsset and no GameObject")]
    [InlineData("a.json", """{ "$type": "EntityDataAsset", "$id": 6, "data": { "Name": "Ghost" } }""",
        "a.json: The kind 6 can't be made. System.Exception: Ghost has no EntityStaticWrapper")]
    [InlineData("a.json", """
        { "$type": "EntityDataAsset", "data": { "components": [ { "$type": "EntityStaticWrapper" },
        { "$type": "CommonBodyWrapper", "data": { "components": [ { "$type": "BodyAppearanceWrapper", "Asset": "note" } ] } } ] } }
        """, "a.json:3: data.components[1].data.components[0].Asset: note is a TextAsset and no GameObject")]
    [InlineData("a.json", """
        { "$type": "MapNodeAsset", "data": { "components": [ { "$type": "ChapterLevelMapConfigWrapper", "MainUI": "MapMianUI" } ] } }
        """, "a.json:2: data.components[0].MainUI: there is no screen MapMianUI; is it MapMainUI?")]
    [InlineData("a.template", """{ "template": "a" }""", "a.template:2: template: a.template would be a part of itself")]
    [InlineData("a.scene", """{ "objects": [ {}, { "scale": "big" } ] }""", "a.scene:2: objects[1].scale: a list belongs here")]
    [InlineData("a.ogg", "no sound", "a.ogg: ")]
    [InlineData("a.model", """{ "about": "", "clips": "nobody", "tiles": [1, 1], "parts": [] }""",
        "a.model:2: clips: there is no asset nobody")]
    [InlineData("legs.clips", """{ "clips": { "walk": { "seconds": 1, "parts": { "lag": { "turn": [[0, 0, 0, 0]] } } } } }""",
        "walker.model:2: clips: the model has no part lag, which its clips move")]
    [InlineData("a.model", """{ "about": "", "tiles": [1, 1], "parts": [ { "name": "SHOOT" }, { "name": "leg" }, { "name": "SHOOT" } ] }""",
        "a.model:2: parts[2].name: SHOOT is the name of another part, too, and only one of them is found")]
    [InlineData("all.clips", """{ "clips": { "walk": { "seconds": 1, "parts": { "lag": { "turn": [[0, 0, 0, 0]] } } } } }""",
        "all.clips:2: clips.walk.parts.lag: no model has a part of this name")]
    [InlineData("a.clips", """{ "like": [ "" ] }""", "a.clips:2: like[0]: the name of a file is missing")]
    [InlineData("a.csv", "Id,Name\nint\n1,a\n", "a.csv:2: Id: this row has 1 cells in place of 2")]
    [InlineData("a.city", """{ "Place": "yard" }""", "a.city: IndexOutOfRangeException: ")]
    [InlineData("a.level", "{}", "a.level:1: it names no Place")]
    [InlineData("a.level", """{ "Place": "nowhere" }""", "a.level:1: Place: there is no place nowhere")]
    [InlineData("a.level", """{ "Place": "c" }""", "a.level:1: Place: c has no tiles")]
    [InlineData("a.level", """{ "Place": "yard" }""", "a.level:1: it has no Map")]
    [InlineData("yard.place", """{ "ground": [ { "$type": "TileGround", "Tiles": [ "...", ".." ] } ] }""",
        "yard.place:2: ground[0].Tiles[1]: this row has 2 tiles, and the first one 3")]
    [InlineData("a.level",
        """{ "Place": "yard", "Map": 9, "Gates": [ { "Way": [[0, 0], [1, 0]], "Waves": [ { "Monster": "mouse" } ] } ] }""",
        "a.level:1: Gates[0].Waves[0]: a wave has a Count of enemies")]
    [InlineData("a.level",
        """{ "Place": "yard", "Map": 9, "Gates": [ { "Way": [[0, 0], [1, 0]], "Waves": [ { "Monster": "mouse", "Count": 1 } ] } ] }""",
        "a.level:1: Gates[0].Way[1]: a way ends 2 tiles before the Bastion")]
    [InlineData("a.level", """
        { "Place": "yard", "Map": 9, "Gates": [ { "Way": [[0, 0], [1, 0]], "Waves": [ { "Monster": "mouse", "Count": 2 } ] } ] }
        """, "a.level:1: Gates[0].Waves[0]: its enemies would come all at once")]
    [InlineData("a.level", """
        { "Place": "yard", "Map": 9, "Gates": [ { "Way": [[0, 0], [1, 0]], "Waves": [ { "Monster": "mouse", "Count": 1, "At": -1 } ] } ] }
        """, "a.level:1: Gates[0].Waves[0]: a wave can't come before the fight")]
    [InlineData("a.level", """{ "Place": "yard", "Map": 9, "Ruins": [[1, 0], [2, 0]] }""",
        "a.level:1: Ruins[1]: a ruin stands on open ground")]
    [InlineData("a.level", """{ "Place": "yard", "Map": 9, "Gates": [ {} ] }""", "a.level:1: Gates[0]: a way has at least two ends")]
    [InlineData("a.level", """{ "Place": "yard", "Map": 9, "Gates": [ { "Way": [[0, 0], [1, 0]] } ] }""",
        "a.level:1: Gates[0]: a gate has at least one wave")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "$address": "🛠" }""", "a.json:2: the game's typeface has no letter 🛠 (U+1F6E0)")]
    [InlineData("a.json", """
        { "$type": "EntityDataAsset", "data": { "Name": "Blow", "components": [ { "$type": "EntityStaticWrapper" },
          { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ { "$type": "NativeActionSequence", "_Actions": [
            { "$type": "SkillPresentationInstant", "Action": { "$type": "RpAnimator", "trigger": "Attack", "m_Duration": 1 } }
          ] } ] } } } ] } }
        """, "a.json:3: data.components[1]: nobody hears this skill")]
    [InlineData("a.json", """
        { "$type": "RoutineAsset", "data": {
          "Scope": "MasterNumber", "Index": "Beauty" } }
        """, "a.json:3: Index: MasterNumber has no slot Beauty")]
    [InlineData("slots.json", """{ "MasterProperty": { "CritDamage": 2 } }""",
        "slots.json:1: MasterProperty.CritDamage: the game's code has 1 for this slot")]
    [InlineData("a.json",
        """{ "$type": "PresentationAsset", "data": { "Actions": [ { "$type": "RpPlayAudioByEvent", "AudioEvent": "rung" } ] } }""",
        "a.json:2: data.Actions[0].AudioEvent: there is no AudioInfo rung; is it ring?")]
    [InlineData("bang.ogg", "", "bang.ogg: nothing plays this sound before AudioInfo has a row with the Asset bang")]
    [InlineData("a.json", """{ "$type": "MixerGroup", "Parent": "CardNumber.Range" }""", "a.json: without an $id")]
    [InlineData("a.doc", "", "a.doc: there is no kind of asset for .doc files")]
    [InlineData("a.txt.meta", "{}", "a.txt.meta: the file that this header belongs to is missing")]
    [InlineData("note.txt.meta", """{ "$adress": "letter" }""", "note.txt.meta:1: $adress: a header has no such field")]
    public void Each_fault_is_named_with_its_file_and_field(string file, string text, string problem)
    {
        // The table of sounds is written for the cases that are about it. It has one row, ring:
        // near enough to "rung" to be suggested, and no row for the sound bang.
        if (text.Contains("AudioEvent") || file == "bang.ogg")
            Write("AudioInfo.csv", "Name\nstring\nring\n");
        // The second half of a circle: a.json has b as its Parent, and b.json has a. The other
        // cases do without it, since this file alone would name an asset a that may not be a
        // MixerGroup.
        if (text.Contains("\"Parent\": \"b\""))
            Write("b.json", """{ "$type": "MixerGroup", "Parent": "a" }""");
        // From here on come the files that a case may clash with or refer to. This one holds the
        // number 5, so a second 5 is a duplicate, and being a mixer group it also serves as a
        // "Place" without tiles.
        Write("c.json", """{ "$type": "MixerGroup", "$id": 5 }""");
        // An enemy for the levels. A case that names it as the Monster of a wave gets past the
        // question whether that enemy exists, and reaches the fault it is about.
        Write("mouse.json", """{ "$type": "EntityDataAsset", "data": { "components": [ { "$type": "EntityStaticWrapper" } ] } }""");
        // An asset of a type that the tested fields don't take, and the owner of the address
        // "note", which one case claims a second time.
        Write("note.txt", "hello");
        // One row of two open tiles, [0, 0] and [1, 0]. So a way from the first to the second is
        // possible, while a ruin at [2, 0] lies outside.
        Write("yard.place", """{ "ground": [ { "$type": "TileGround", "Tiles": [ ".." ] } ] }""");
        // The model takes its movements from legs and has the one part "leg". The cases with clips
        // for "lag" are faults because of this name.
        Write("walker.model", """{ "about": "", "clips": "legs", "tiles": [1, 1], "parts": [ { "name": "leg" } ] }""");
        // The case with uneven rows gets a level that stands on this yard. Cases for a.level write
        // that file themselves, further down.
        if (file == "yard.place")
            Write("a.level", """{ "Place": "yard" }""");
        // For the case all.clips, legs takes over the clips of all, so the unknown part gets to
        // the walker in two steps: walker.model names legs, and legs names all. The problem must
        // still be reported at all.clips, where "lag" is written. Otherwise the list is empty.
        Write("legs.clips", $$"""{ "like": [ {{(file == "all.clips" ? "\"all\"" : "")}} ], "clips": {} }""");
        // The tested file comes last, so a case for yard.place or legs.clips replaces the one
        // written above. The sound is copied from the game's content, as its case is about the
        // missing row in AudioInfo and needs a file that can be read. The path climbs four folders
        // from the test's output folder.
        if (file == "bang.ogg")
            File.Copy(Path.Combine(AppContext.BaseDirectory, "../../../../content/sound/effects/arc_zap.ogg"), Path.Combine(Source, file));
        else
            Write(file, text);
        // One fault may bring others with it, so the expected problem has to be among those found,
        // not alone. The beginning is enough, since some messages go on with text that comes from
        // elsewhere, such as the one for a.ogg.
        Assert.Contains(Pack(complete: true), found => found.StartsWith(problem, StringComparison.Ordinal));
    }

    /// <summary>
    /// A suggestion must be of use where the name stands. "grup" brings up group, and so does
    /// "sound/group", which has a folder too many. "noten" is as near to note, but note is a
    /// TextAsset and no Parent could take it, so the message ends without a suggestion.
    /// </summary>
    [Theory]
    [InlineData("grup", "; is it group?")]
    [InlineData("sound/group", "; is it group?")]
    [InlineData("noten", "")]
    [InlineData("sound/note", "")]
    public void A_wrong_name_brings_up_a_similar_one_that_would_be_accepted(string name, string suggestion)
    {
        Write("group.json", """{ "$type": "MixerGroup" }""");
        Write("note.txt", "hello");
        Write("a.json", $$"""{ "$type": "MixerGroup", "Parent": "{{name}}" }""");
        Assert.Equal($"a.json:2: Parent: there is no asset {name}{suggestion}", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// A listener for contacts on itself needs a trigger with a size: a cylinder with Diameter 0
    /// counts as none. Listening to the Parent passes without one, as the contacts aren't its own.
    /// ON_TIMER asks for a Timer in the same way.
    /// </summary>
    [Theory]
    [InlineData("Self", "ON_COLLISION_ENTER", "", "Shot waits for contacts, but its trigger is missing or has no size")]
    [InlineData("Self", "ON_COLLISION_ENTER", """, { "$type": "TargetTriggerWrapper" }""", null)]
    [InlineData("Self", "ON_COLLISION_ENTER", """, { "$type": "PhysicsTriggerCylinderWrapper", "Diameter": 0 }""",
        "Shot waits for contacts, but its trigger is missing or has no size")]
    [InlineData("Parent", "ON_COLLISION_ENTER", "", null)]
    [InlineData("Self", "ON_TIMER", "", "Shot waits for ON_TIMER, but has no Timer")]
    public void A_skill_can_hear_what_it_waits_for(string listen, string happening, string more, string? problem)
    {
        Write("a.json", $$"""
            { "$type": "EntityDataAsset",
              "data": { "Name": "Shot", "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherEventListenerWrapper", "Listen": "{{listen}}", "Events": "{{happening}}" } {{more}} ] } }
            """);
        // SingleOrDefault gives null when nothing was found, which is what the good cases expect,
        // and throws when there is more than one problem.
        Assert.Equal(problem == null ? null : $"a.json:3: data: {problem}", Pack(complete: true).SingleOrDefault());
    }

    /// <summary>
    /// A blow on a track that doesn't say whom it applies to would hit its owner. Giving the track
    /// an Apply2 settles it, even "Master", for then it is no mistake; so does the Function
    /// PlusResources on the blow. Only the case with neither is refused.
    /// </summary>
    [Theory]
    [InlineData("", "", true)]
    [InlineData(""" "Apply2": "Target", """, "", false)]
    [InlineData(""" "Apply2": "Master", """, "", false)]
    [InlineData("", """, "Function": "PlusResources" """, false)]
    public void Nobody_strikes_himself_by_mistake(string track, string blow, bool isRefused)
    {
        // The blow lies in a file of its own, so the check has to follow the reference from the
        // track. The problem is expected at the track in a.json, where Apply2 could be written.
        Write("Blow.json", $$"""
            { "$type": "SkillActionGroupAsset", "data": { "Actions": [ { "$type": "HitActionWrapper", "Value": 5 {{blow}} } ] } }
            """);
        Write("a.json", $$"""
            { "$type": "RoutineAsset", "data": { "Action": { "_Actions": [
              { "$type": "NativeActionSequence", {{track}}
                "_Actions": [ { "$type": "SkillGroupActionRefWrapper", "Asset": "Blow" } ] } ] } } }
            """);
        const string Problem = "a.json:3: data.Action._Actions[0]: whoever has this skill would strike himself";
        // Asks for this one problem and lets others pass, because the good cases are about its
        // absence and not about content without any fault.
        Assert.Equal(isRefused, Pack(complete: true).Any(found => found.StartsWith(Problem, StringComparison.Ordinal)));
    }

    /// <summary>
    /// A field may hold a small calculation with a column of a table in place of a number. The unit
    /// 2099 reads the row 2099001, whose Range is 2.6: 2 * 2.6 is 5.2, and 1.5 * 2.6 + 1 is 4.9.
    /// </summary>
    [Theory]
    [InlineData("2 * CardNumber.Range", 5.2f)]
    [InlineData("1.5*CardNumber.Range + 1", 4.9f)]
    public void A_unit_takes_numbers_from_its_first_row(string authored, float read)
    {
        // The rows stand in the wrong order on purpose. Taking the first line of the table would
        // use the Range 3 and give 6 and 5.5, so "first" has to mean the lowest Id of the unit.
        Write("tables/CardNumber.csv", "Id,Name,Range\nint,string,float\n2099002,塔,3\n2099001,塔,2.6\n");
        WriteTower(authored);
        Assert.Empty(Pack(complete: true));
        var tower = Load<EntityDataAsset>(new(Path.Combine(Target, "catalog.json")), "Tower");
        Assert.Equal(read, tower.data.Read<PhysicsTriggerCylinderWrapper>()!.Diameter);

        WriteTower("CardNumber.Reach");
        Assert.Equal("Tower.json:4: \"CardNumber.Reach\": CardNumber has no column Reach", Assert.Single(Pack(complete: true)));

        // Keeps the "$id" 2099 in both versions, as it ties the tower to its rows in the table.
        // The value is put in quotes, since a calculation is authored as text even where the field
        // is a number.
        void WriteTower(string diameter) => Write("Tower.json", $$"""
            { "$type": "EntityDataAsset", "$id": 2099, "data": { "Name": "Tower", "components": [
              { "$type": "EntityStaticWrapper" },
              { "$type": "PhysicsTriggerCylinderWrapper", "Diameter": "{{diameter}}" } ] } }
            """);
    }

    /// <summary>Actions stand in routines, wherever those stand.</summary>
    [Theory]
    [InlineData(""" "$type": "SkillKillAction", "Delta": "soon" """, ".Delta: a number of type Single belongs here")]
    [InlineData(""" "$type": "SkillSpawnEntityAction", "Entity": "note" """, ".Entity: note is a TextAsset and no EntityDataAsset")]
    [InlineData(""" "$type": "SkillSpawnEntityAction" """, ": The new entity is to have the camp of its Parent, but there is none.")]
    [InlineData(""" "$type": "SkillKillAction", "Entity": { "Scope": "Track", "Index": 16 } """,
        ".Entity: Track has the places 0 to 15, but this value takes 1 from 16 on")]
    [InlineData(""" "$type": "SkillGetPositionAction", "Write": { "Scope": "Track", "Index": 14 } """,
        ".Write: Track has the places 0 to 15, but this value takes 3 from 14 on")]
    [InlineData(""" "$type": "SkillWaitingActionWrapper", "Value": { "Scope": "MasterNumber", "Index": "Armor" } """, null)]
    [InlineData(""" "$type": "SkillGetPositionAction", "Write": { "Scope": "World" } """, ".Write: write to World isn't allowed")]
    [InlineData(""" "$type": "SkillWaitingActionWrapper", "Value": { "Scope": "MasterOriginNumber" } """,
        ".Value: Get Blackboard from MasterOriginNumber ERROR")]
    [InlineData(""" "$type": "SkillKillAction", "Entity": { "Scope": "MasterNumber" } """,
        ".Entity: can't read EntitySerialized from entity number")]
    [InlineData(""" "$type": "SkillWaitingActionWrapper", "m_Time": -1 """,
        ": An action can't last from -1 s to -1 s: the clock goes from 0 to 2184 s.")]
    [InlineData(""" "$type": "SkillActorStatusAction", "m_Duration": 3600 """,
        ": An action can't last from 0 s to 3600 s: the clock goes from 0 to 2184 s.")]
    [InlineData(
        """ "$type": "SkillGroupActionWrapper", "Bodies": [{ "$type": "SkillConsumeItemAction", "Items": [{}, {}, {}, {}, {}] }] """,
        ".Bodies[0]: An action can't take more than 4 kinds of things, but there are 5.")]
    [InlineData(
        """ "$type": "NativeLoopContainer", "_Actions": [{ "$type": "SkillKillAction", "m_Time": 1 }, { "$type": "SkillMoveAction" }] """,
        "._Actions[1]: it lasts and is only reached after 1 s, when its time is over: m_Time must be 1")]
    [InlineData(""" "$type": "SkillGroupActionWrapper", "Bodies": [{ "$type": "SkillActorStatusAction" }] """,
        ".Bodies[0]: it lasts, so a group, a condition or a loop of one frame can't begin it: it belongs among the actions of the track")]
    [InlineData(""" "$type": "NativeLoopContainer", "_Actions": [{ "$type": "SkillWaitingActionWrapper" }] """,
        "._Actions[0]: a wait inside another action ends the track: it belongs among the actions of that")]
    [InlineData(""" "$type": "SkillKillAction" """, null)]
    public void An_action_that_cant_run_is_named(string action, string? problem)
    {
        // Has the wrong type for the case that spawns "note": the file exists, so the complaint is
        // about its type and not about a missing asset.
        Write("note.txt", "hello");
        // The case fills in the fields of one action, which stands in a sequence inside a routine.
        // Its line is the second here and the third once the GUID is in.
        Write("a.json", $$"""
            { "$type": "RoutineAsset",
              "data": { "Action": { "_Actions": [ { "$type": "NativeActionSequence", "_Actions": [ { {{action}} } ] } ] } } }
            """);
        // Compares the full list, so a good action gives no problem and a bad one exactly one.
        // Each text continues the path to the action, either with a field or with a colon. For a
        // position written from place 14 on, three places are needed, 14 to 16, and the last of
        // these is beyond 15.
        Assert.Equal(problem == null ? [] : [$"a.json:3: data.Action._Actions[0]._Actions[0]{problem}"], Pack(complete: true));
    }

    /// <summary>
    /// Checks an action against the model that will show it: the clip it triggers, the point where
    /// an effect is mounted, the part that turns to aim. The message lists what the model does
    /// have, so the right name can be picked from it.
    /// </summary>
    [Theory]
    [InlineData("""{ "$type": "SkillPresentationInstant", "Action": { "$type": "RpAnimator", "trigger": "Atack" } }""",
        ".Action: Walker (walker) has no clip Atack, but Attack, Skill")]
    [InlineData("""{ "$type": "SkillPresentationInstant", "Action": { "$type": "RpPlayFXMap", "Info": { "Mount": "SHOOT" } } }""",
        ".Action: Walker (walker) has no point SHOOT, but ROOT, TOP, CHEST")]
    [InlineData("""{ "$type": "SkillRotateAction", "Type": "Head" }""", ": Walker (walker) aims, but has no part ROTATION")]
    [InlineData("""{ "$type": "SkillRotateAction", "Type": "Head" }""", ": Walker (walker) has a model without clips", false)]
    public void Nobody_is_to_show_what_his_model_lacks(string action, string problem, bool hasClips = true)
    {
        WriteWalker();
        // Replaces the model from WriteWalker by one that names no clips. legs.clips stays in the
        // folder, but the walker no longer uses it.
        if (!hasClips)
            Write("walker.model", """{ "about": "", "tiles": [1, 1], "parts": [ { "name": "leg" } ] }""");
        File.Copy(Path.Combine(AppContext.BaseDirectory, "../../../../content/pictures/wreck.webp"), Path.Combine(Source, "wreck.webp"));
        Write("Walker.json", $$"""
            { "$type": "EntityDataAsset", "data": { "Name": "Walker", "components": [ { "$type": "EntityStaticWrapper" },
              { "$type": "CommonBodyWrapper", "data": { "components": [ { "$type": "BodyAppearanceWrapper", "Asset": "walker" } ] } } ],
              "NestedChildren": [ { "Asset": { "data": { "Name": "Skill", "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "LauncherWrapper", "data": { "Action": { "_Actions": [ { "$type": "NativeActionSequence", "_Actions": [
                  {{action}} ] } ] } } } ] } } } ] } }
            """);
        // Later runs know the picture already, and must find the same.
        for (var run = 0; run < 2; run++)
        {
            // The path to the nested skill is long, so just the file, the line and the end of the
            // path with its message are compared.
            Assert.Contains(Pack(complete: true), found => found.StartsWith("Walker.json:6: ", StringComparison.Ordinal)
                && found.Contains($"_Actions[0]._Actions[0]{problem}"));
        }
    }

    /// <summary>
    /// A state is shown on a unit that it is attached to, and its own file names no model. So its
    /// point is looked up on the units that could carry it: TOP is found on the walker, SHOOT on
    /// nobody.
    /// </summary>
    [Theory]
    [InlineData("TOP", null)]
    [InlineData("SHOOT", "Slow.json:4: data.components[1].data[0].Actions[0]: Walker (walker) has no point SHOOT, but ROOT, TOP, CHEST")]
    public void A_state_shows_what_one_of_the_sides_can_show(string point, string? problem)
    {
        WriteWalker();
        Write("Walker.json", """
            { "$type": "EntityDataAsset", "data": { "Name": "Walker", "components": [ { "$type": "EntityStaticWrapper" },
              { "$type": "CombatRoleNumberWrapper" },
              { "$type": "CommonBodyWrapper", "data": { "components": [ { "$type": "BodyAppearanceWrapper", "Asset": "walker" } ] } } ] } }
            """);
        Write("Slow.json", $$"""
            { "$type": "EntityDataAsset", "data": { "Name": "Slow", "components": [ { "$type": "EntityStaticWrapper" },
              { "$type": "AccessoryAttachmentWrapper", "data": [ { "$type": "AccessoryPresentationAttachmentWrapper", "Actions": [
                { "$type": "RpPlayFX", "Info": { "Mount": "{{point}}" } } ] } ] } ] } }
            """);
        Assert.Equal(problem, Pack(complete: true).SingleOrDefault());
    }

    /// <summary>
    /// A guide refers to things in other files by a key or a number: elements of screens, screens,
    /// story steps, props and cards. Each reference is looked up there, and a near miss gets a
    /// suggestion, as "city/mop" gets city/map.
    /// </summary>
    [Theory]
    [InlineData(""" "$type": "PointAtElement", "Key": "city/map" """, null)]
    [InlineData(""" "$type": "PointAtElement", "Key": "city/card-12" """, null)]
    [InlineData(""" "$type": "PointAtElement", "Key": "city/mop" """, ".Key: no screen has an element city/mop; is it city/map?")]
    [InlineData(""" "$type": "ShowUI", "UIName": { "Value": "ChapterEdn" } """,
        ".UIName.Value: there is no screen ChapterEdn; is it ChapterEnd?")]
    [InlineData(""" "$type": "TellAfterLevel", "LevelId": 5, "Story": "End" """, null)]
    [InlineData(""" "$type": "TellAfterLevel", "LevelId": 6, "Story": "End" """, ".Story: whoever closes the game before that never sees it: "
        + "the Steps of app/CityScene.json need one with the GuideId 20 and the Step 6")]
    [InlineData(""" "$type": "IsPropUsed", "PropId": 20011 """, ".PropId: no card has the prop 20011; is it 20010?")]
    [InlineData(""" "$type": "IsInFormation", "CardId": 2002 """, ".CardId: there is no CardBaseInfo 2002")]
    public void What_a_guide_points_at_is_there(string task, string? problem)
    {
        // One key is complete, "city/map". The other is the beginning of the keys that list items
        // get, so "city/card-12" is accepted although no file has it in full.
        Write("Map.template", """
            { "components": [ { "$type": "UniqueObject", "Key": "city/map" } ],
              "children": [ { "components": [ { "$type": "UniqueListItemObject", "ListItemKey": "city/card-" } ] } ] }
            """);
        // The single card has the Id 2001 and the prop 20010. Hence the prop 20011 is refused with
        // 20010 as a suggestion, and so is the card 2002.
        Write("CardBaseInfo.csv", "Id,PropId\nint,int\n2001,20010\n");
        Write("End.json", """{ "$type": "StoryAsset" }""");
        // The Step 5 of the guide 20 is what makes the case with LevelId 5 pass. For LevelId 6
        // there is no such step, and the message asks for one.
        Write("City.json", """
            { "$type": "SceneDataAsset", "data": { "components": [ { "$type": "NoviceGuideBehaviorManagerWrapper", "Steps": [
              { "GuideId": 20, "Step": 5, "Behavior": "Guide" } ] } ] } }
            """);
        Write("Guide.json", $$"""{ "$type": "BehaviorTreeAsset", "Root": { "$type": "SequenceTask", "Children": [ { {{task}} } ] } }""");
        // Problems of the other files are left out, as these are there just to be looked up. More
        // than one in the guide would make SingleOrDefault throw.
        var found = Pack(complete: true).SingleOrDefault(line => line.StartsWith("Guide.json", StringComparison.Ordinal));
        // Cuts off all up to and including "Children[0]", so a case needs to state only the field
        // and the message. When nothing was found, the null goes through to be compared with the
        // expected null.
        Assert.Equal(problem, found?[(found.IndexOf("Children[0]", StringComparison.Ordinal) + "Children[0]".Length)..]);
    }

    /// <summary>
    /// The steps of a scene must differ in their GuideId. With 20 beside 19 all is well; a second
    /// 19 is named at the later step, Steps[1], and the earlier one isn't blamed.
    /// </summary>
    [Theory]
    [InlineData(20, null)]
    [InlineData(19, "Scene.json:4: data.components[0].Steps[1]: Guide has the same GuideId")]
    public void A_new_guide_silences_no_other(int id, string? problem)
    {
        Write("Guide.json", """{ "$type": "BehaviorTreeAsset", "Root": { "$type": "IsFighting" } }""");
        Write("Scene.json", $$"""
            { "$type": "SceneDataAsset", "data": { "components": [ { "$type": "NoviceGuideBehaviorManagerWrapper", "Steps": [
              { "GuideId": 19, "Behavior": "Guide" },
              { "GuideId": {{id}}, "Behavior": "Guide" } ] } ] } }
            """);
        Assert.Equal(problem, Pack(complete: true).SingleOrDefault());
    }

    [Fact]
    public void A_speaker_has_a_clip_for_what_he_does_at_a_line()
    {
        WriteWalker();
        Write("Talk.csv", """
            Id,TalkText,RightSpeakerModelAsset,RightSpeakerModelAnimator,NextTalkId
            int,string,template,string,int
            1,好。,walker,Attack,2
            2,好。,walker,Atack,-1
            """);
        Assert.Equal("Talk.csv:4: RightSpeakerModelAnimator: walker has no clip Atack, but Attack", Assert.Single(Pack(complete: true)));
    }

    /// <summary>The tree is a unit's mind.</summary>
    [Theory]
    [InlineData(""" "Children": [ null ] """, ": a task below it is missing")]
    [InlineData(""" "Children": [ { "$type": "InverterTask" } ] """, ".Children[0]: a task below it is missing")]
    [InlineData(""" "$key": "top", "Children": [ { "$type": "InverterTask", "Children": [ { "$ref": "top" } ] } ] """,
        ": the task stands in its tree a second time")]
    [InlineData(""" "Children": [ { "$type": "DisabledInput" } ] """, ".Children[0]: Framework.Ai.DisabledInput is not supported")]
    [InlineData(""" "Children": [ { "$type": "Dream" } ] """, ".Children[0].$type: there is no type Dream")]
    [InlineData(""" "Children": [ { "$type": "SkillSelectSubEntityActionNode" } ] """, null)]
    [InlineData("deep", "more than 24 tasks stand inside each other")]
    public void A_mind_that_cant_run_is_named_by_its_task(string root, string? problem)
    {
        // An attribute can't hold a computed text, so the deep tree has a marker in its row, and
        // both the tree and its problem are built here.
        if (root == "deep")
        {
            // Each piece opens a task and leaves it open behind a comma, so the next piece can
            // follow as its Children. The 24 closing pieces below match these one to one; another
            // depth needs both numbers changed, and the one in the expected path too.
            var tasks = Enumerable.Repeat(""" "Children": [ { "$type": "InverterTask", """, 24);
            root = string.Concat(tasks) + """ "Children": [ { "$type": "SkillSelectSubEntityActionNode" } ] """
                + string.Concat(Enumerable.Repeat("} ]", 24));
            // The root is the first task, so the one reached by 24 steps of Children[0] is the
            // 25th on its path and the first beyond the limit. The task below it, the 26th, isn't
            // reached by the expected message.
            problem = string.Concat(Enumerable.Repeat(".Children[0]", 24)) + ": " + problem;
        }
        // Names the tree in the unit's behavior, which makes it a mind and not just a tree that
        // lies in the folder.
        Write("Unit.json", """
            { "$type": "EntityDataAsset", "data": { "Name": "Unit", "components": [
              { "$type": "EntityStaticWrapper" }, { "$type": "EntityBehaviorWrapper", "Assets": [ "Mind" ] } ] } }
            """);
        Write("Mind.json", $$"""
            { "$type": "BehaviorTreeAsset",
              "Root": { "$type": "SequenceTask", {{root}} } }
            """);
        var problems = Pack(complete: true);
        // A good tree must leave no problem at all. For a bad one the end of the message is
        // compared, from "Root" on, so the line and the start of the path don't matter.
        if (problem == null)
            Assert.Empty(problems);
        else
            Assert.Contains(problems, found => found.StartsWith("Mind.json:", StringComparison.Ordinal)
                && found.EndsWith($"Root{problem}", StringComparison.Ordinal));
    }

    /// <summary>
    /// Systems have to be listed behind those they need. The index in the message is that of the
    /// system which stands too early: in the second case Damage at [2] needs Skill, which follows
    /// at [4]. One that lacks several, as FX does, names them in one message.
    /// </summary>
    [Theory]
    [InlineData("EntityTemplate CombatSpawn Skill Damage FX", null)]
    [InlineData("EntityTemplate CombatSpawn Damage Behavior Skill", "[2]: DamageSystemWrapper belongs behind SkillSystemWrapper")]
    [InlineData("EntityTemplate CombatSpawn Skill Behavior", "[2]: SkillSystemWrapper belongs behind BehaviorSystemWrapper")]
    [InlineData("FX EntityTemplate CombatSpawn",
        "[0]: FXSystemWrapper belongs behind EntityTemplateSystemWrapper, CombatSpawnSystemWrapper")]
    [InlineData("CombatSpawn EntityTemplate", "[0]: CombatSpawnSystemWrapper belongs behind EntityTemplateSystemWrapper")]
    public void A_system_that_stands_before_those_it_needs_is_named(string order, string? problem)
    {
        // Turns the short names of a case into a JSON list: "Skill" becomes an entry with the type
        // SkillSystemWrapper. The order is kept, as it is what the test is about.
        var systems = string.Join(", ", order.Split(' ').Select(name => $$"""{ "$type": "{{name}}SystemWrapper" }"""));
        Write("a.json", $$"""
            { "$type": "CombatWorldAsset", "data": { "groups": [
              { "$type": "CombatSimulationGroupWrapper", "systems": [ {{systems}} ] } ] } }
            """);
        Assert.Equal(problem == null ? [] : [$"a.json:3: data.groups[0].systems{problem}"], Pack(complete: true));
    }

    /// <summary>
    /// An accessory has no routine, so an amount from that Scope can't be read, while
    /// TrackOriginNumber can. The second modifier has the plain number 5 in both cases, which must
    /// not be reported.
    /// </summary>
    [Theory]
    [InlineData("TrackOriginNumber", null)]
    [InlineData("Routine", "a.json:3: data.components[1].Modifers[0].Data: an accessory has no Routine")]
    public void An_accessory_takes_its_amount_from_itself_or_its_parent(string scope, string? problem)
    {
        Write("a.json", $$"""
            { "$type": "EntityDataAsset", "data": { "components": [ { "$type": "EntityStaticWrapper" },
                { "$type": "AccessoryNumberModiferWrapper", "Modifers": [ { "Data": { "Scope": "{{scope}}" } }, { "Data": 5 } ] } ] } }
            """);
        Assert.Equal(problem == null ? [] : [problem], Pack(complete: true));
    }

    /// <summary>The second time nothing may be left to complete.</summary>
    [Theory]
    [InlineData("a.json", "// 城 {old}\n{ /* } */ \"$type\": \"MixerGroup\" }")]
    [InlineData("a.template", "{ /* nothing */ }")]
    [InlineData("kit.styles", "<!-- <styles> --><styles/>")]
    public void A_guid_goes_to_the_root_whatever_comments_say(string file, string text)
    {
        // Each text has a trap in front of its root or within it: a brace in a comment, or a whole
        // tag that is commented out. A GUID put there would be lost to the reader, and the run
        // without completing would ask for it.
        Write(file, text);
        Assert.Empty(Pack(complete: true));
        Assert.Empty(Pack());
    }

    /// <summary>
    /// Completing rewrites source files, so one that can't be read as UTF-8 must be left out of
    /// that: decoding and saving it would destroy the author's characters for good. The bytes are
    /// therefore compared after the run.
    /// </summary>
    [Fact]
    public void A_file_in_another_encoding_is_refused_and_stays_as_it_was()
    {
        // Write can't be used here, as it would save the text as UTF-8. So the folder is created
        // by hand and the file written byte by byte.
        var path = Path.Combine(Directory.CreateDirectory(Source).FullName, "a.json");
        // The byte 0xB3 can only continue a character in UTF-8 and never begin one, so after the
        // blank it makes the file invalid. The rest is a mixer group with nothing wrong.
        byte[] text = [.. "// "u8, 0xB3, 0xC7, .. "\n{ \"$type\": \"MixerGroup\" }"u8];
        File.WriteAllBytes(path, text);
        Assert.Equal("a.json: this is no text in UTF-8", Assert.Single(Pack(complete: true)));
        Assert.Equal(text, File.ReadAllBytes(path));
    }

    /// <summary>
    /// Components of a derived template are matched by type and order. The first AudioSource
    /// changes the one from Lamp: it keeps the Volume 0.5 and gets the Pitch 2. The second finds no
    /// partner there, so it is added with the defaults, 1 and 1.
    /// </summary>
    [Fact]
    public void Components_of_a_template_are_changed_and_further_ones_of_their_type_added()
    {
        Write("Lamp.template", """{ "components": [ { "$type": "AudioSource", "Volume": 0.5 } ] }""");
        Write("Lamps.template",
            """{ "template": "Lamp", "components": [ { "$type": "AudioSource", "Pitch": 2 }, { "$type": "AudioSource" } ] }""");
        Assert.Empty(Pack(complete: true));
        var sources = new List<AudioSource>();
        Load<GameObject>(new(Path.Combine(Target, "catalog.json")), "Lamps").GetComponents(sources);
        Assert.Equal([(0.5f, 2f), (1f, 1f)], sources.Select(source => (source.Volume, source.Pitch)));
    }

    /// <summary>
    /// awaited.txt lists assets that may still be missing without being a fault. Each run that
    /// succeeds drops the names that are no longer waited for, so the list can't hide a later
    /// mistake under an old name.
    /// </summary>
    [Fact]
    public void The_list_of_what_is_still_to_come_gets_shorter()
    {
        const string Icon = "<svg viewBox='0 0 1 1'><path d='M0 0H1V1Z'/></svg>";
        const string Sheet = "Id,Name,IconAssets\nint,string,sprite\n1,直射,soon\n2,范围,later\n";
        // One name for each way to go: "soon" has its file, "unknown" is named by no content, and
        // "later" is named but still missing. Only the last remains, together with the comment
        // line.
        Write("awaited.txt", "# to come\nsoon\nlater\nunknown\n");
        Write("CardFeature.csv", Sheet);
        Write("soon.svg", Icon);
        Assert.Empty(Pack(complete: true));
        Assert.Equal("# to come\nlater\n", File.ReadAllText(Path.Combine(Source, "awaited.txt")));
        Write("CardFeature.csv", Sheet + "3,控制,never\n");
        Assert.Equal("CardFeature.csv:5: IconAssets: there is no asset never", Assert.Single(Pack()));
    }

    /// <summary>
    /// Two equal rows for the card 2099 look like a file that was copied along with its GUID. Other
    /// problems are allowed here; none may speak of a GUID, since rows have none that an author
    /// could change.
    /// </summary>
    [Fact]
    public void A_copied_row_of_a_card_isnt_taken_for_a_copied_file()
    {
        Write("Tower.json", """{ "$type": "EntityDataAsset", "$id": 2099, "data": { "Name": "塔", "Template": "tower" } }""");
        Write("CardBaseInfo.csv", "Id,Name,ModelAssets,PropScale\nint,string,template,float\n2099,塔,,1\n2099,塔,,1\n");
        Assert.DoesNotContain(Pack(complete: true), problem => problem.Contains("GUID"));
    }

    /// <summary>The place still shows a way along its farthest row.</summary>
    [Theory]
    [InlineData("[0, 2], [1, 2], [1, 0]", "A=.K .=.. .=#.", null)]
    [InlineData("[0, 1], [2, 1]", "...K A==. ..#.", null)]
    [InlineData("[0, 2], [2, 2], [2, 0]", "A==K ...= ..#.", "the way meets # at [2, 0], where nobody can walk")]
    [InlineData("[0, 2], [1, 0]", "", "a way goes along rows and columns of tiles")]
    [InlineData("[0, 2], [2, 2], [1, 2]", "", "Way[2]: a way goes on to another tile, and never straight back")]
    [InlineData("[0, 2], [2, 2], [2, 2]", "", "Way[2]: a way goes on to another tile, and never straight back")]
    [InlineData("[0, 2], [2, 2]", "", "Waves[0]: there is no enemy nobody")]
    public void A_way_is_changed_in_its_level_alone(string way, string drawn, string? problem)
    {
        // The first string is the farthest row, y = 2, and the last is y = 0. For the way [0, 2],
        // [1, 2], [1, 0] the start A stays, the tile [2, 2] turns back into open ground, and [1,
        // 1] and [1, 0] become way: "A=.K", ".=..", ".=#.".
        const string Before = """{ "ground": [ { "$type": "TileGround", "Tiles": [ "A==K", "....", "..#." ] } ] }""";
        Write("yard.place", Before);
        // No enemy is called nobody, so every case has at least this fault. It is the expected one
        // where the way is fine and already drawn; in the cases without an expected problem, the
        // place must be redrawn in spite of it.
        Write("first.level", $$"""
            { "Place": "yard", "Map": 9, "Gates": [ { "Way": [ {{way}} ], "Waves": [ { "At": 1, "Monster": "nobody", "Count": 1 } ] } ] }
            """);
        var problems = Pack(complete: true);

        var tiles = File.ReadAllText(Path.Combine(Source, "yard.place"));
        // Puts the short form of a case into the shape of the file: each blank becomes the end of
        // one string and the start of the next. The brackets make sure that the place has these
        // rows and no more.
        if (problem == null)
            Assert.Contains($"[ \"{drawn.Replace(" ", "\", \"")}\" ]", tiles);
        else
            Assert.Contains(problems, found => found.EndsWith(problem, StringComparison.Ordinal));
        // The old first row must be gone after a redrawing and still be there after a refusal. It
        // also stays in the last case, whose way is the one that was drawn before.
        Assert.Equal(problem != null, tiles.Contains("A==K"));
    }

    /// <summary>Dense ones walk in two files.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(5, 1)]
    [InlineData(5, 0.5f)]
    public void All_enemies_of_a_wave_come(int count, float every)
    {
        Write("yard.place", """{ "ground": [ { "$type": "TileGround", "Tiles": [ "==.K" ] } ] }""");
        Write("mouse.json", """{ "$type": "EntityDataAsset", "data": { "components": [ { "$type": "EntityStaticWrapper" } ] } }""");
        // Formats with the invariant culture, as 0.5 would become "0,5" under a culture with a
        // decimal comma, and the JSON would be broken.
        Write("a.level", FormattableString.Invariant($$"""
            { "Place": "yard", "Map": 9, "Bastion": [3, 0], "Gates": [ { "Way": [[0, 0], [1, 0]],
              "Waves": [ { "At": 1, "Monster": "mouse", "Count": {{count}}, "Every": {{every}} } ] } ] }
            """));
        // Reads the folder without packing it: the gate is an asset that the level generates and
        // that has no source file, so it is looked up by its address. Completing is needed, as the
        // files just written have no GUIDs.
        var gate = new ContentFolder(Source, complete: true).Find("level/a/gate1")!;
        var files = Regex.Matches(Encoding.UTF8.GetString(gate.Bytes), "\"Loop\": (\\d+)");
        // The enemies may be split over several loops, so their sum is compared. Five at intervals
        // of 0.5 may come in two loops, but these must add up to 5: an odd number mustn't lose one
        // by being halved.
        Assert.Equal(count, files.Sum(file => int.Parse(file.Groups[1].Value)));
    }

    /// <summary>
    /// The lines of a city and the rows of its table have to match both ways. The table has the one
    /// row 1015000, which belongs to the type 10150. The cases use single quotes, which are
    /// replaced before the file is written.
    /// </summary>
    [Theory]
    [InlineData("", "here belongs a line for 10150, of which the table CityBuildingConfig has rows")]
    [InlineData("{ 'Type': 10150 }, { 'Type': 10160 }", "[1]: the table CityBuildingConfig has no rows for 10160")]
    [InlineData("{ 'Type': 10150 }, { 'Type': 10150 }", "[1]: 10150 has another line above")]
    [InlineData("{ 'Type': 10150, 'Function': 'GoToUI' }", "[0]: without Functional among the Kinds, nobody gets to its GoToUI")]
    [InlineData("{ 'Type': 10150, 'Size': [0, 1] }", "[0]: a building stands on one tile at least")]
    [InlineData("{ 'Type': 10150, 'Size': [2, 1] }", "[0].Size: the model walker stands on more tiles", 2)]
    [InlineData("{ 'Type': 10150, 'Bubble': 'ShowTimer' }", "[0].Bubble: what it makes needs ShowWarehouse or ShowProducing",
        1, "30003,8,60")]
    public void A_building_has_a_line_in_the_city_and_rows_in_its_table(string lines, string problem, int tiles = 1, string made = "null")
    {
        WriteWalker(tiles);
        // The one building that stands there is right, so any problem comes from the lines under
        // test. The model written above has as many tiles as the case asks for, to be larger than
        // its line allows in one of them.
        WriteCity("""{ "Building": 1015000 }""", lines.Replace('\'', '"'), made);
        var found = Assert.Single(Pack(complete: true));
        // A problem of the whole list has a colon after "Buildings", one of a single line has an
        // index. Taking the colon out of the first kind lets both be appended to the same
        // beginning.
        Assert.Equal($"home.city:1: Buildings{problem}", found.Replace("Buildings: ", "Buildings"));
    }

    /// <summary>
    /// The first building is without a Tile and takes up [0, 0]. The second then fails for one
    /// reason per case: it has no row in the table, its tile is taken, or its tile lies outside the
    /// yard, which ends at [1, 0].
    /// </summary>
    [Theory]
    [InlineData("1015001, 'Tile': [1, 0]", "the table CityBuildingConfig has no row 1015001")]
    [InlineData("1015000, 'Tile': [0, 0]", "there is no open ground for it at [0, 0]")]
    [InlineData("1015000, 'Tile': [2, 0]", "there is no open ground for it at [2, 0]")]
    public void The_buildings_of_a_new_city_have_room(string second, string problem)
    {
        WriteWalker();
        WriteCity($$"""{ "Building": 1015000 }, { "Building": {{second.Replace('\'', '"')}} }""", """{ "Type": 10150 }""");
        Assert.Equal($"home.city:1: Standing[1]: {problem}", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// An enemy counts as met if a level's map brings it, directly or through another enemy. The
    /// map holds carrier, which holds runner, the enemy 7; with other in its place nobody brings
    /// the runner.
    /// </summary>
    [Theory]
    [InlineData("carrier", false)]
    [InlineData("other", true)]
    public void An_enemy_whom_no_level_brings_or_has_numbers_for_is_named(string brought, bool isUnmet)
    {
        Write("MonsterBaseInfo.csv", "Id,Name,WikiId\nint,string,int\n7,奔刃,0\n");
        // The columns are taken from the game's own table, so this test needs no change when the
        // table gets another one. The file is found four folders above the test's output folder.
        var levels = Path.Combine(AppContext.BaseDirectory, "../../../../content/tables/ChapterSectionLevel.csv");
        var columns = File.ReadLines(levels).Take(2).ToList();
        // Makes one row that is valid whatever the columns are: 1 for numbers, true for bool and
        // nothing for other types. MapId has to be 9, the number of the map written below, or the
        // level would lead to no enemies.
        var row = columns[0].Split(',').Zip(columns[1].Split(','), (name, type) => name == "MapId" ? "9" : type switch
        {
            "int" or "float" => "1",
            "bool" => "true",
            _ => "",
        });
        Write("ChapterSectionLevel.csv", $"{columns[0]}\n{columns[1]}\n{string.Join(',', row)}\n");
        WriteKind("map", 9, $$"""{ "Asset": "{{brought}}" }""");
        WriteKind("carrier", 8, """{ "Asset": "runner" }""");
        WriteKind("runner", 7, "");
        WriteKind("other", 6, "");

        var problems = Pack(complete: true);

        // The two problems exclude each other. If nobody brings the enemy, its own table is
        // blamed; if it comes, it needs numbers in the level, and the made-up row names none of
        // them, such as 7001 for the enemy 7.
        Assert.Equal(isUnmet, problems.Contains("MonsterBaseInfo.csv:3: Id: no level has this enemy, and none of its enemies brings it"));
        Assert.Equal(!isUnmet, problems.Contains(
            "ChapterSectionLevel.csv:3: MonsterNumberIndex: 奔刃 comes here, but this names none of its numbers, such as 7001"));

        // Writes an entity with a number and at most one child. An empty text gives an empty list,
        // so the chain ends there.
        void WriteKind(string name, int id, string children) => Write(name + ".json", $$"""
            { "$type": "EntityDataAsset", "$id": {{id}},
              "data": { "components": [ { "$type": "EntityStaticWrapper" } ], "Children": [ {{children}} ] } }
            """);
    }

    /// <summary>
    /// A view that is shown inside another needs a place there, either a mount named after it or a
    /// tab with its name. Host.xml offers first the one and then the other.
    /// </summary>
    [Fact]
    public void A_screen_inside_another_needs_its_mount_there()
    {
        Write("kit.styles", """
            <styles>
              <element name="view" components="UiPanel"/>
              <element name="mount" components="UiMount" ownKey="true"/>
              <element name="strip" components="TouchArea UiSound UiTab"/>
              <element name="tab" components="UiTabItem" ownKey="true"/>
            </styles>
            """);
        // The view holds the mount for itself. That mustn't count, as it could be shown there only
        // if it were shown already.
        Write("CardItemTmp.xml", "<view><mount key='CardItemTmpMount'/></view>");
        Assert.StartsWith("CardItemTmp.xml: no other view has the mount CardItemTmpMount", Assert.Single(Pack(complete: true)));
        Write("Host.xml", "<view><mount key='CardItemTmpMount'/></view>");
        Assert.Empty(Pack(complete: true));
        // Host no longer has the mount, but a tab with the key CardItemTmp, and that has to be
        // enough: the one problem left is about the tab Nothing. UiTabSubuiManager names the strip
        // whose tabs stand for views.
        Write("Host.xml",
            "<view><strip name='Strip'><tab key='CardItemTmp'/><tab key='Nothing'/></strip><UiTabSubuiManager tab='Strip'/></view>");
        Assert.Equal("Host.xml: there is no view Nothing, which a tab shows", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// Two views lie in the folder and nobody in the game's list of screens knows them. Window is
    /// opened by the App's UiWindowWrapper, so Shop alone is reported.
    /// </summary>
    [Fact]
    public void A_screen_that_the_game_does_not_know_is_named()
    {
        Write("kit.styles", "<styles><element name='view' components='UiPanel'/></styles>");
        Write("Window.xml", "<view/>");
        Write("Shop.xml", "<view/>");
        Write("App.json",
            """{ "$type": "AppDomainAsset", "data": { "components": [ { "$type": "UiWindowWrapper", "View": "Window" } ] } }""");
        Assert.Equal("Shop.xml: nothing can open this screen before game/screens/UIDefines.cs has a line for Shop",
            Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// With 100,000 elements inside each other, code that calls itself for each level would
    /// overflow the stack, which ends the whole process and can't be caught. So the depth has to be
    /// limited while reading, and the limit is 100.
    /// </summary>
    [Fact]
    public void A_screen_that_is_nested_too_deep_is_named_at_once()
    {
        Write("kit.styles", "<styles><element name='view' components='UiPanel'/></styles>");
        Write("Shop.xml", string.Concat(Enumerable.Repeat("<view>", 100_000).Concat(Enumerable.Repeat("</view>", 100_000))));
        Assert.StartsWith("Shop.xml:1: more than 100 elements stand inside each other", Assert.Single(Pack(complete: true)));
    }

    /// <summary>
    /// Here the screen is shallow, but its element contains itself, so filling it in would never
    /// end. The same limit stops it, and the styles are blamed, since Shop.xml has nothing wrong.
    /// </summary>
    [Fact]
    public void An_element_that_holds_itself_is_named()
    {
        Write("kit.styles", "<styles><element name='view' components='UiPanel'><view/></element></styles>");
        Write("Shop.xml", "<view/>");
        Assert.Equal("kit.styles:1: more than 100 elements stand inside each other", Assert.Single(Pack(complete: true)));
    }

    /// <summary>The class of this screen clicks its "xbtn".</summary>
    [Fact]
    public void A_control_is_what_the_class_of_its_screen_takes_it_for()
    {
        // The key xbtn is given to a plain text on purpose: it exists, so the fault isn't a
        // missing element but one that can't be pressed.
        Write("kit.styles", "<styles><element name='view' components='UiPanel'/><element name='text' components='Label'/></styles>");
        Write("AgeTipsPanel.xml", "<view><text key='xbtn'/></view>");
        Assert.Contains("AgeTipsPanel.xml:1: xbtn is a Label, which can't be used as IUiSelectable", Pack(complete: true));
    }

    /// <summary>The line of the button is named, and one that nobody sees may well do nothing.</summary>
    [Theory]
    [InlineData("OtherPrice",
        "AgeTipsPanel.xml:2: nothing happens when OtherPrice is pressed: the class AgeTipsPanelView has no OnOtherPriceClick")]
    [InlineData("OtherPrice' active='false", null)]
    [InlineData("Beside", null)]
    [InlineData("Shop'/><button key='Museum",
        "CityMainUI.xml:2: nothing happens when Museum is pressed: the class CityMainUIView has no OnMuseumClick", "CityMainUI")]
    public void A_button_does_something(string key, string? problem, string screen = "AgeTipsPanel")
    {
        // In these styles a button is what has the components TouchArea, UiSound and Button.
        // Without them the keys below would be mere names, and no click would be looked for.
        Write("kit.styles", """
            <styles>
              <element name='view' components='UiPanel'/>
              <element name='button' components='TouchArea UiSound Button'/>
              <element name='mount' components='UiMount' ownKey='true'/>
            </styles>
            """);
        Write("Host.xml", "<view><mount key='Normal'/></view>");
        Write($"{screen}.xml", $"<view>\n<button key='{key}'/></view>");
        // Other problems of these bare screens don't matter, so those about pressing are picked
        // out. With two buttons, Shop and Museum, just one such problem may remain, or
        // SingleOrDefault throws.
        Assert.Equal(problem, Pack(complete: true).SingleOrDefault(found => found.Contains("pressed")));
    }

    /// <summary>
    /// The widths of what stands in a row are added up: two groups of 80 make 160 and fit into 200,
    /// three make 240 and don't.
    /// </summary>
    [Theory]
    [InlineData(2, null)]
    [InlineData(3, "Shop.xml: the row Ways is 200 wide, but what stands in it 240")]
    public void A_row_has_room_for_what_stands_in_it(int parts, string? problem)
    {
        Write("kit.styles", """
            <styles>
              <element name='view' components='UiPanel'/>
              <element name='row' components='LinearLayout'/>
              <element name='group' components='Area'/>
            </styles>
            """);
        var inside = string.Concat(Enumerable.Repeat("<group width='80' height='80'/>", parts));
        Write("Shop.xml", $"<view><row name='Ways' width='200' height='80'>{inside}</row></view>");
        Assert.Equal(problem, Pack(complete: true).SingleOrDefault(found => found.Contains("row")));
    }

    /// <summary>
    /// A list makes its entries by copying an item that stands inside &lt;items&gt;. Holding an
    /// empty &lt;items&gt;, or an item beside it, gives it nothing to copy, and both get the same
    /// message.
    /// </summary>
    [Theory]
    [InlineData("<items><item/></items>", 0)]
    [InlineData("<items/>", 1)]
    [InlineData("<item/>", 1)]
    public void A_list_needs_an_item_to_copy(string inside, int problems)
    {
        Write("kit.styles", ListStyles);
        Write("Shop.xml", $"<view><list key='Wares'>{inside}</list></view>");
        // Counts one exact message and passes over others, since a list with an item but no class
        // to fill it is a fault as well, which the next test is about.
        Assert.Equal(problems, Pack(complete: true)
            .Count(problem => problem == "Shop.xml: the list view/Wares has no <items> with an item"));
    }

    /// <summary>
    /// An item needs a class that fills it, named by an element beside it. The three cases are none
    /// at all, one whose class isn't written yet, and a ready one that is given in JSON as the
    /// businessType of the template.
    /// </summary>
    [Theory]
    [InlineData("", "nothing fills the items item: <itemBusinessWrapper/> belongs beside them")]
    [InlineData("<UnwrittenBusinessWrapper/>", "nothing fills the items item before game/screens has a class UnwrittenBusiness")]
    [InlineData("<UiListitemTemplate>{ 'businessType': { '$type': 'TextItemBusinessWrapper' } }</UiListitemTemplate>", null)]
    public void Items_are_filled_by_their_class(string beside, string? problem)
    {
        Write("kit.styles", ListStyles);
        // Just the text of the case has its single quotes replaced, as JSON needs double ones;
        // those around the XML's attributes can stay.
        Write("Shop.xml",
            $"<view><list key='Wares'><items><item><text key='Title'/></item>{beside.Replace("'", "\"")}</items></list></view>");
        Assert.Equal(problem == null ? [] : [$"Shop.xml: {problem}"], Pack(complete: true));
    }

    /// <summary>
    /// Loads one asset by its address and waits for it, so a test can go on with the result in the
    /// next line. A null result isn't checked here and would show in the assertion that uses it.
    /// </summary>
    private static T Load<T>(LocalCatalog catalog, string key) where T : EngineObject
    {
        var handle = catalog.Load<T>(key);
        handle.WaitForCompletion();
        return handle.Result!;
    }

    /// <summary>
    /// Runs the packer and returns its problems, none meaning success. With complete it may write
    /// missing GUIDs into the sources, which new files need. The record lies beside Source and
    /// Target and lasts as long as the test, so a second call knows about the first.
    /// </summary>
    private IReadOnlyList<string> Pack(bool complete = false) =>
        Packer.Pack(Source, Target, Path.Combine(_folder.FullName, "record"), complete);

    /// <summary>A yard of two tiles, and a table with one building.</summary>
    private void WriteCity(string standing, string buildings, string made = "null")
    {
        Write("yard.place", """{ "ground": [ { "$type": "TileGround", "Tiles": [ ".." ] } ] }""");
        Write("HeroInfo.csv", "Id\nint\n");
        // The table's "made" goes into SpawnData between quotes, as a value such as 30003,8,60 has
        // commas that would otherwise start new cells. The building's model is walker, so a caller
        // has to use WriteWalker too.
        Write("CityBuildingConfig.csv", $"""
            Id,Name,BuildTime,SpawnData,CapacityData,ModelAsset
            int,string,int,string,string,template
            1015000,屋,9,"{made}",null,walker
            """);
        Write("home.city", $$"""{ "Place": "yard", "Standing": [ {{standing}} ], "Buildings": [ {{buildings}} ] }""");
    }

    /// <summary>
    /// A model with the one part leg and the one clip attack, whose parts are empty, so nothing
    /// moves. Tests rely on what it lacks: it has no SHOOT and no ROTATION. The model is as many
    /// tiles deep as wide.
    /// </summary>
    private void WriteWalker(int tiles = 1)
    {
        Write("walker.model",
            $$"""{ "about": "", "clips": "legs", "tiles": [{{tiles}}, {{tiles}}], "parts": [ { "name": "leg" } ] }""");
        Write("legs.clips", """{ "clips": { "attack": { "seconds": 1, "parts": {} } } }""");
    }

    /// <summary>
    /// Writes or replaces a source file as UTF-8 and creates the folders on its way, so
    /// "notes/hello.txt" needs no preparation. Replacing a file also drops the GUID that a run has
    /// put into it.
    /// </summary>
    private void Write(string file, string text)
    {
        var path = Path.Combine(Source, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }
}

/// <summary>An asset whose notes are authored, but nothing says so: every copy would lack them.</summary>
public sealed class ForgetfulAsset : ScriptableAsset
{
    /// <summary>
    /// Filled by the "Notes": [ {} ] of a case above. Note is a plain class without any mark for
    /// copying, and the expected problem gives this field's full name.
    /// </summary>
    public Note[] Notes = [];

    public sealed class Note;
}

/// <summary>What the build makes for a list item whose class nobody has written yet.</summary>
public class UnwrittenBusiness : UnwrittenBusinessBase<object>;

public abstract class UnwrittenBusinessBase<T> : AbstractItemBusiness<T>;

/// <summary>
/// Found by its name, since the test writes it as an element beside an item. Its type argument ties
/// it to UnwrittenBusiness, the class that the expected message asks for.
/// </summary>
public class UnwrittenBusinessWrapper : UiListitemBusinessProvider<UnwrittenBusiness>;
