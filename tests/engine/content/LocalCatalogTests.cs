using System.Text;
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests.Content;

public sealed class LocalCatalogTests : IDisposable
{
    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("catalog");
    private readonly List<ContentEntry> _entries = [];

    static LocalCatalogTests() => TypeTable.Register(typeof(Basket).Assembly);

    public void Dispose() => _folder.Delete(recursive: true);

    [Fact]
    public void AnAssetIsLoadedOnceAndLivesAsLongAsALoadOfIt()
    {
        Add("note", ".txt", "hello");
        Add("basket", ".json", """{ "$type": "Basket", "Note": "note" }""", "note");
        var catalog = Open();

        var first = catalog.Load<Basket>("basket");
        var second = catalog.Load<Basket>(GuidOf("basket"));
        var wrong = catalog.Load<TextAsset>("basket");
        var calls = new List<string>();
        first.Completed += _ => calls.Add("first");
        second.Completed += _ => calls.Add("second");
        Assert.False(first.IsDone);
        RunUntil(() => first.IsDone && second.IsDone && wrong.IsDone);

        Assert.Equal(["first", "second"], calls);
        Assert.Same(first.Result, second.Result);
        Assert.Equal("hello", first.Result!.Note!.Text);
        Assert.Equal((AssetStatus.Succeeded, null), (wrong.Status, wrong.Result));
        first.Completed += _ => calls.Add("late");
        Assert.Equal("late", calls[^1]);

        var (basket, note) = (first.Result, first.Result.Note);
        catalog.Release(wrong);
        catalog.Release(first);
        Assert.False(basket.IsDestroyed);
        catalog.Release((EngineObject)basket);
        Assert.True(basket.IsDestroyed && note.IsDestroyed);
    }

    [Fact]
    public void AReleasedRequestNeverCallsBack()
    {
        Add("note", ".txt", "hello");
        var catalog = Open();
        var handle = catalog.Load<TextAsset>("note");
        handle.Completed += _ => Assert.Fail("It was released.");
        catalog.Release(handle);
        var next = catalog.Load<TextAsset>("note");
        next.WaitForCompletion();
        Assert.Equal("hello", next.Result!.Text);
        FrameLoop.Run();
        catalog.Release(next);
    }

    [Theory]
    [InlineData("missing", "There is no asset missing")]
    [InlineData("damaged", "the file is damaged")]
    [InlineData("broken", "broken:1: $type: there is no type Nothing")]
    [InlineData("dependent", "dependent needs broken, which failed")]
    public void WhatCantBeLoadedFailsWithItsName(string key, string problem)
    {
        Add("damaged", ".txt", "hello");
        File.WriteAllText(Path.Combine(_folder.FullName, _entries[0].File), "hell");
        Add("broken", ".json", """{ "$type": "Nothing" }""");
        Add("dependent", ".json", """{ "$type": "Basket", "Inner": "broken" }""", "broken");
        var catalog = Open();
        var handle = catalog.Load<Basket>(key);
        RunUntil(() => handle.IsDone);
        Assert.Equal(AssetStatus.Failed, handle.Status);
        Assert.Contains(problem, handle.Exception!.Message);
        catalog.Release(handle);
    }

    [Fact]
    public void EachLoadOfASceneHasObjectsOfItsOwn()
    {
        Add("yard", ".scene", """{ "objects": [ { "name": "tree", "children": [ { "name": "leaf" } ] } ] }""");
        var catalog = Open();
        var (one, two) = (catalog.LoadScene("yard"), catalog.LoadScene("yard"));
        RunUntil(() => one.IsDone && two.IsDone);
        Assert.NotSame(one.Result!.Roots[0], two.Result!.Roots[0]);
        Assert.Contains(one.Result, Scenes.Loaded);
        catalog.UnloadScene(one.Result);
        catalog.UnloadScene(two);
        Assert.DoesNotContain(one.Result, Scenes.Loaded);
        Assert.DoesNotContain(two.Result, Scenes.Loaded);
        Assert.Null(Scenes.Find("tree"));
    }

    [Theory]
    [InlineData("../secret")]
    [InlineData("/etc/passwd")]
    [InlineData("..")]
    public void ACatalogCantLeadOutOfItsFolder(string file)
    {
        _entries.Add(new(GuidOf("x"), "x", ".txt", file, 1, "", []));
        Assert.Throws<ContentException>(() => Open());
    }

    private static string GuidOf(string address) => Convert.ToHexStringLower(Encoding.UTF8.GetBytes(address.PadRight(16, '_')));

    private static void RunUntil(Func<bool> done) => Assert.True(SpinWait.SpinUntil(() =>
    {
        FrameLoop.Run();
        return done();
    }, TimeSpan.FromSeconds(20)));

    private void Add(string address, string kind, string text, params string[] needs)
    {
        var file = address + kind;
        File.WriteAllText(Path.Combine(_folder.FullName, file), text);
        _entries.Add(new(GuidOf(address), address, kind, file, Encoding.UTF8.GetByteCount(text), "", Array.ConvertAll(needs, GuidOf)));
    }

    private LocalCatalog Open()
    {
        var file = Path.Combine(_folder.FullName, "catalog.json");
        File.WriteAllBytes(file, new ContentCatalog("test", [.. _entries]).Write());
        return new(file);
    }
}
