using Engine.Drawing.Models;
using Engine.Objects;

namespace Gallery.Tests;

/// <summary>The models of the game, for tests that want something to look at. Each is read once.</summary>
public static class Shelf
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/models"));
    private static readonly Dictionary<string, GameObject> Templates = [];

    /// <summary>Puts a model into the scene.</summary>
    public static GameObject Put(string name)
    {
        if (!Templates.TryGetValue(name, out var template))
        {
            var text = File.ReadAllText(Path.Combine(Folder, name + ".model"));
            Templates.Add(name, template = TextModel.Parse(name, text, Palette.Shared).MakeTemplate(Palette.Shared.Material));
        }
        return Lifetime.Instantiate(template);
    }
}
