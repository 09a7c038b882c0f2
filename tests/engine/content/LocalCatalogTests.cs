/*
 * Runs LocalCatalog against real files in a temporary folder. Add writes an asset file and notes
 * its entry; Open writes the noted entries to catalog.json and opens it, so an asset added later
 * stays unknown until Write runs and the file is loaded again. Loads finish either while RunUntil
 * turns the frame loop or inside WaitForCompletion, and the tests mix both. The frame loop, the
 * list of loaded scenes and Visitor.Arrived are static and outlive a single test.
 */
using System.Security.Cryptography;
using System.Text;
using Engine.Content;
using Engine.Objects;
using Tests.Shared;

namespace Engine.Tests.Content;

public sealed class LocalCatalogTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test case, so folder and entries start empty and Dispose
    /// removes just that case's files.
    /// </summary>
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("catalog");
    private readonly List<ContentEntry> _entries = [];

    static LocalCatalogTests() => ContentAssembly.Register(typeof(Basket).Assembly);

    public void Dispose() => _folder.Delete(recursive: true);

    [Fact]
    public void An_asset_is_loaded_once_and_lives_as_long_as_a_load_of_it()
    {
        Add("note", ".txt", "hello");
        Add("basket", ".json", """{ "$type": "Basket", "Note": "note" }""", "note");
        var catalog = Open();

        // Three loads share one basket: by address, by GUID, and one that asks for a type it
        // isn't. Each of them counts.
        var first = catalog.Load<Basket>("basket");
        var second = catalog.Load<Basket>(GuidOf("basket"));
        var wrong = catalog.Load<TextAsset>("basket");
        var calls = new List<string>();
        first.Completed += _ => calls.Add("first");
        second.Completed += _ => calls.Add("second");
        // A load doesn't finish inside Load, which leaves time to subscribe before the first frame
        // runs.
        Assert.False(first.IsDone);
        RunUntil(() => first.IsDone && second.IsDone && wrong.IsDone);

        Assert.Equal(["first", "second"], calls);
        Assert.Same(first.Result, second.Result);
        Assert.Equal("hello", first.Result!.Note!.Text);
        // A type that doesn't fit is no failed load: the status is Succeeded, the result is null,
        // and the handle still has to be given back.
        Assert.Equal(AssetStatus.Succeeded, wrong.Status);
        Assert.Null(wrong.Result);
        // Subscribing to a finished handle calls back at once, without a further frame.
        first.Completed += _ => calls.Add("late");
        Assert.Equal("late", calls[^1]);

        var (basket, note) = (first.Result, first.Result.Note);
        catalog.Release(wrong);
        catalog.Release(first);
        // Two of three loads are back, so the basket lives; the third goes back through the asset
        // itself. The note was loaded as a need of the basket and dies with it.
        Assert.False(basket.IsDestroyed);
        catalog.Release((EngineObject)basket);
        Assert.True(basket.IsDestroyed && note.IsDestroyed);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Loads_count_whether_they_are_given_back_by_handle_or_by_asset(bool handleFirst)
    {
        Add("note", ".txt", "hello");
        var catalog = Open();
        var (byAsset, byHandle) = (catalog.Load<TextAsset>("note"), catalog.Load<TextAsset>("note"));
        byAsset.WaitForCompletion();
        var note = byAsset.Result!;
        // With handleFirst true the order is 0 then 1, otherwise 1 then 0. Both ways must take one
        // from the same count of two, so the note survives the first return and dies with the
        // second.
        Action[] returns = [() => catalog.Release(byHandle), () => catalog.Release((EngineObject)note)];
        returns[handleFirst ? 0 : 1]();
        Assert.False(note.IsDestroyed);
        returns[handleFirst ? 1 : 0]();
        Assert.True(note.IsDestroyed);
    }

    [Fact]
    public void A_released_request_never_calls_back()
    {
        Add("note", ".txt", "hello");
        var catalog = Open();
        var handle = catalog.Load<TextAsset>("note");
        handle.Completed += _ => Assert.Fail("It was released.");
        catalog.Release(handle);
        var next = catalog.Load<TextAsset>("note");
        next.WaitForCompletion();
        Assert.Equal("hello", next.Result!.Text);
        // A further frame gives a callback that is still queued the chance to fire and fail the
        // test.
        FrameLoop.Run();
        catalog.Release(next);
    }

    [Theory]
    [InlineData("unknown", "There is no asset unknown")]
    [InlineData("lost", "lost.txt")]
    [InlineData("damaged", "damaged.txt (damaged) is damaged")]
    [InlineData("broken", "broken.json:1: $type: there is no type Nothing")]
    [InlineData("dependent", "dependent needs broken, which failed")]
    [InlineData("head", "head needs tail, which failed: tail needs head, which needs it in turn")]
    public void What_cant_be_loaded_fails_with_its_name(string key, string problem)
    {
        Add("damaged", ".txt", "hello");
        // "jello" is as long as "hello", so the size in the entry still matches and the hash has
        // to reveal the change.
        File.WriteAllText(PathOf("damaged.txt"), "jello");
        Add("lost", ".txt", "hello");
        File.Delete(PathOf("lost.txt"));
        Add("broken", ".json", """{ "$type": "Nothing" }""");
        Add("dependent", ".json", """{ "$type": "Basket", "Inner": "broken" }""", "broken");
        // Head and tail need each other, so a load that simply waited for its needs would never
        // end; the catalog has to notice the circle and fail.
        Add("head", ".json", """{ "$type": "Basket", "Inner": "tail" }""", "tail");
        Add("tail", ".json", """{ "$type": "Basket", "Inner": "head" }""", "head");
        var catalog = Open();
        // One handle is waited for and the other finishes in the frame loop; both ways must end in
        // Failed.
        var (patient, hasty) = (catalog.Load<Basket>(key), catalog.Load<Basket>(key));
        hasty.WaitForCompletion();
        Assert.True(hasty.IsDone);
        RunUntil(() => patient.IsDone);
        Assert.Equal(AssetStatus.Failed, patient.Status);
        Assert.Equal(AssetStatus.Failed, hasty.Status);
        Assert.Contains(problem, patient.Exception!.Message);
        catalog.Release(patient);
        catalog.Release(hasty);
    }

    [Fact]
    public void Who_hears_of_an_asset_may_wait_for_another()
    {
        Add("note", ".txt", "hello");
        Add("basket", ".json", """{ "$type": "Basket", "Note": "note" }""", "note");
        var catalog = Open();
        var note = catalog.Load<TextAsset>("note");
        var first = catalog.Load<Basket>("basket");
        var second = catalog.Load<Basket>("basket");
        // Waits nest here: waiting for second loads the note, whose callback waits for first,
        // whose callback waits for second again. Each inner wait has to finish its handle while an
        // outer one is still under way.
        note.Completed += _ => first.WaitForCompletion();
        Basket? heard = null;
        first.Completed += _ =>
        {
            second.WaitForCompletion();
            heard = second.Result;
        };
        second.WaitForCompletion();
        var basket = first.Result!;
        Assert.Same(basket, heard);
        foreach (var handle in new AssetHandle[] { note, first, second })
            catalog.Release(handle);
        Assert.True(basket.IsDestroyed);
    }

    [Fact]
    public void Each_load_of_a_scene_has_objects_of_its_own()
    {
        Add("yard", ".scene", """{ "objects": [ { "name": "tree", "children": [ { "name": "leaf" } ] } ] }""");
        var catalog = Open();
        var (one, two) = (catalog.LoadScene("yard"), catalog.LoadScene("yard"));
        RunUntil(() => one.IsDone && two.IsDone);
        Assert.NotSame(one.Result!.Roots[0], two.Result!.Roots[0]);
        Assert.Contains(one.Result, Scenes.Loaded);
        // One scene goes by itself and the other by its handle; both ways have to take it out of
        // Scenes.Loaded.
        catalog.UnloadScene(one.Result);
        catalog.UnloadScene(two);
        Assert.DoesNotContain(one.Result, Scenes.Loaded);
        Assert.DoesNotContain(two.Result, Scenes.Loaded);
        Assert.Null(Scenes.Find("tree"));
    }

    [Fact]
    public void A_scene_may_be_unloaded_by_what_comes_to_life_in_it()
    {
        Add("hall", ".scene", """{ "objects": [ { "components": [ { "$type": "Visitor" } ] } ] }""");
        var catalog = Open();
        // Unloads the scene from OnCreated, while the load is still bringing it to life. The wait
        // must return all the same, and the scene mustn't be listed afterwards.
        Visitor.Arrived = scene => catalog.UnloadScene(scene);
        catalog.LoadScene("hall").WaitForCompletion();
        Assert.DoesNotContain(Scenes.Loaded, scene => scene.Name == "hall");
    }

    [Fact]
    public void A_scene_that_cant_be_copied_fails_and_leaves_nothing_behind()
    {
        Add("cellar", ".scene", """{ "objects": [ { "components": [ { "$type": "Hermit" } ] } ] }""");
        var catalog = Open();
        // The copy made for each load fails at the field Cave, and no half-made scene may stay in
        // Scenes.Loaded.
        var (cellar, again) = (catalog.LoadScene("cellar"), catalog.LoadScene("cellar"));
        RunUntil(() => cellar.IsDone && again.IsDone);
        Assert.Contains("Hermit.Cave can't be copied", cellar.Exception!.Message);
        Assert.DoesNotContain(Scenes.Loaded, scene => scene.Name == "cellar");
        catalog.Release(cellar);
        catalog.Release(again);
    }

    [Fact]
    public void The_roots_of_a_scene_find_each_other_when_they_come_to_life()
    {
        // The first root refers to one written after it, so keys have to be resolved across roots,
        // and the second root must be in the scene before OnCreated runs on the first.
        Add("street", ".scene", """
            { "objects": [
              { "components": [ { "$type": "Neighbour", "Other": "#right" } ] },
              { "$key": "right", "components": [ { "$type": "Neighbour" } ] }
            ] }
            """);
        var catalog = Open();
        var street = catalog.LoadScene("street");
        street.WaitForCompletion();
        var left = street.Result!.Roots[0].GetComponent<Neighbour>()!;
        Assert.Same(street.Result.Roots[1], left.Other!.GameObject);
        Assert.True(left.HasMetOther);
        catalog.Release(street);
        Assert.False(street.Result.IsLoaded);
    }

    /// <summary>
    /// The first three entries name files outside the catalog's folder; the others have a null, a
    /// missing member or broken JSON. The constructor must refuse them before anything can be
    /// loaded.
    /// </summary>
    [Theory]
    [InlineData(
        """{ "Entries": [ { "Guid": "1", "Address": "a", "Kind": ".txt", "File": "../secret", "Size": 1, "Hash": "", "Needs": [] } ] }""")]
    [InlineData(
        """{ "Entries": [{ "Guid": "1", "Address": "a", "Kind": ".txt", "File": "/etc/hosts", "Size": 1, "Hash": "", "Needs": [] } ] }""")]
    [InlineData(
        """{ "Entries": [ { "Guid": "1", "Address": "a", "Kind": ".txt", "File": "..", "Size": 1, "Hash": "", "Needs": [] } ] }""")]
    [InlineData(
        """{ "Entries": [ { "Guid": null, "Address": "a", "Kind": ".txt", "File": "a", "Size": 1, "Hash": "", "Needs": [] } ] }""")]
    [InlineData(
        """{ "Entries": [ { "Guid": "1", "Address": "a", "Kind": ".txt", "File": "a", "Size": 1, "Hash": "", "Needs": [ null ] } ] }""")]
    [InlineData("""{ "Entries": [ { "Guid": "1", "Address": "a" } ] }""")]
    [InlineData("""{ "Entries": [ null ] }""")]
    [InlineData("""{ "Entries": [ """)]
    [InlineData("null")]
    public void A_broken_catalog_is_refused_with_its_name(string json)
    {
        File.WriteAllText(PathOf("catalog.json"), json);
        Assert.Contains("catalog.json", Assert.Throws<ContentException>(() => new LocalCatalog(PathOf("catalog.json"))).Message);
    }

    [Fact]
    public void A_further_catalog_adds_its_assets_and_keeps_those_that_are_there()
    {
        Add("note", ".txt", "hello");
        var catalog = Open();
        var note = catalog.Load<TextAsset>("note");
        note.WaitForCompletion();
        // The open catalog doesn't know the letter until the rewritten file is loaded into it.
        Add("letter", ".txt", "dear");
        Write();
        // Loading the same file twice must add nothing twice, and a missing file fails its handle
        // instead of throwing.
        foreach (var file in new[] { "catalog.json", "catalog.json", "nowhere.json" })
        {
            var further = catalog.LoadContentCatalog(PathOf(file));
            further.WaitForCompletion();
            Assert.Equal(file == "nowhere.json", further.Status == AssetStatus.Failed);
        }
        // The keys hold GUIDs beside addresses. A GUID here has 32 characters, so a length below
        // 10 leaves just the addresses.
        Assert.Equal(["letter", "note"], Assert.Single(catalog.Locators).Where(key => key.Length < 10).Order());
        var (again, letter) = (catalog.Load<TextAsset>("note"), catalog.Load<TextAsset>("letter"));
        letter.WaitForCompletion();
        Assert.Same(note.Result, again.Result);
        Assert.Equal("dear", letter.Result!.Text);
    }

    /// <summary>
    /// Turns an address of up to 16 ASCII characters into 32 hex digits: note is padded with twelve
    /// underscores and gives 6e6f7465 followed by twelve times 5f.
    /// </summary>
    private static string GuidOf(string address) => Convert.ToHexStringLower(Encoding.UTF8.GetBytes(address.PadRight(16, '_')));

    /// <summary>
    /// Runs a frame before each look at done, and fails the test once Waiting.Patience has run out.
    /// </summary>
    private static void RunUntil(Func<bool> done) => Assert.True(SpinWait.SpinUntil(() =>
    {
        FrameLoop.Run();
        return done();
    }, Waiting.Patience));

    private string PathOf(string file) => Path.Combine(_folder.FullName, file);

    /// <summary>
    /// Size and hash are taken from the text given here, so a test that changes the file afterwards
    /// has an asset that no longer matches its entry. Needs are addresses and may name assets that
    /// are added later.
    /// </summary>
    private void Add(string address, string kind, string text, params string[] needs)
    {
        var (file, bytes) = (address + kind, Encoding.UTF8.GetBytes(text));
        File.WriteAllBytes(PathOf(file), bytes);
        var hash = Convert.ToHexStringLower(SHA256.HashData(bytes));
        _entries.Add(new(GuidOf(address), address, kind, file, bytes.Length, hash, Array.ConvertAll(needs, GuidOf)));
    }

    private void Write() => File.WriteAllBytes(PathOf("catalog.json"), new ContentCatalog([.. _entries]).Write());

    private LocalCatalog Open()
    {
        Write();
        return new(PathOf("catalog.json"));
    }
}

public class Neighbour : Behaviour
{
    public Neighbour? Other;

    public bool HasMetOther { get; private set; }

    /// <summary>
    /// Compares scenes as the object comes to life, so it records whether Other was in place by
    /// then. Without an Other the left side is null, which gives false for an object in a scene.
    /// </summary>
    protected override void OnCreated() => HasMetOther = Other?.GameObject.Scene == GameObject.Scene;
}

/// <summary>Has a field that neither is authored nor says that it isn't.</summary>
public class Hermit : Behaviour
{
    public Random Cave = new();
}

public class Visitor : Behaviour
{
    /// <summary>
    /// Static because the catalog makes the Visitor, so a test has no instance to prepare before
    /// the load.
    /// </summary>
    public static Action<Scene>? Arrived { get; set; }

    protected override void OnCreated() => Arrived?.Invoke(GameObject.Scene!);
}
