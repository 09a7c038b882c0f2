using Engine.Content;
using Engine.Objects;
using Framework.App;
using Game.Start;

namespace Gallery.Tests;

/// <summary>The models of the game, for tests that want something to look at. They come from the packed content.</summary>
public static class Shelf
{
    private static readonly LocalCatalog Catalog = new(Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/content/catalog.json")));
    private static readonly Dictionary<string, GameObject> Templates = [];

    static Shelf()
    {
        FrameworkContent.Register();
        TypeTable.Register(typeof(GameContent).Assembly);
        GameContent.AddKinds();
    }

    /// <summary>Puts a model, or any other template, into the scene.</summary>
    public static GameObject Put(string name) => Lifetime.Instantiate(Find(name));

    public static Scene Open(string scene)
    {
        var handle = Catalog.LoadScene(scene);
        handle.WaitForCompletion();
        return handle.Result ?? throw new InvalidOperationException($"There is no scene {scene}.", handle.Exception);
    }

    public static GameObject Find(string name)
    {
        if (!Templates.TryGetValue(name, out var template))
        {
            var handle = Catalog.Load<GameObject>(name);
            handle.WaitForCompletion();
            Templates.Add(name, template = handle.Result ?? throw new InvalidOperationException($"There is no model {name}.", handle.Exception));
        }
        return template;
    }
}
