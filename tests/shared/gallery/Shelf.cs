using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Framework.App;
using Game.Start;

namespace Gallery.Tests;

/// <summary>The models of the game, for tests that want something to look at. They come from the packed content.</summary>
public static class Shelf
{
    public static readonly string CatalogFile =
        Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../Client/release/content/catalog.json"));

    private static readonly LocalCatalog Catalog = new(CatalogFile);
    private static readonly Dictionary<string, EngineObject> Assets = [];

    static Shelf()
    {
        ContentAssembly.Register(typeof(GameApp).Assembly);
        ContentAssembly.Register(typeof(Init).Assembly);
    }

    /// <summary>Puts a model, or any other template, into the scene.</summary>
    public static GameObject Put(string name) => Lifetime.Instantiate(Find(name));

    public static Scene Open(string scene)
    {
        var handle = Catalog.LoadScene(scene);
        handle.WaitForCompletion();
        return handle.Result ?? throw new InvalidOperationException($"There is no scene {scene}.", handle.Exception);
    }

    public static GameObject Find(string name) => Load<GameObject>(name);

    /// <summary>Kept for all tests.</summary>
    public static T Load<T>(string name) where T : EngineObject
    {
        if (!Assets.TryGetValue(name, out var asset))
        {
            var handle = Catalog.Load<T>(name);
            handle.WaitForCompletion();
            Assets.Add(name, asset = handle.Result ?? throw new InvalidOperationException($"There is no {name}.", handle.Exception));
        }
        return (T)asset;
    }

    /// <summary>Where authors keep content of one kind.</summary>
    public static string Folder(string kind) => Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content", kind));

    /// <summary>Moves the model to this place of the picture and makes it as large as its area allows.</summary>
    public static void Fit(GameObject model, Camera camera, float2 place, float2 area)
    {
        float2 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (var part in Parts(model))
        {
            foreach (var corner in part.Mesh!.Positions)
            {
                var seen = camera.View.Point(part.Transform.ToWorld(corner));
                min = float2.Min(min, new(seen.X, seen.Y));
                max = float2.Max(max, new(seen.X, seen.Y));
            }
        }
        var size = MathF.Min(area.X / (max.X - min.X), area.Y / (max.Y - min.Y));
        var shift = place - (min + max) / 2 * size;
        model.Transform.LocalScale = new(size);
        model.Transform.Position = camera.Transform.Right * shift.X + camera.Transform.Up * shift.Y;
    }

    private static List<MeshRenderer> Parts(GameObject model)
    {
        var parts = new List<MeshRenderer>();
        model.GetComponentsInChildren(parts);
        return parts;
    }
}
