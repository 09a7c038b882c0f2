using Engine.Drawing;
using Engine.Drawing.Models;
using Engine.Objects;

namespace Gallery.Tests;

/// <summary>The models of the game, for tests that want something to look at. Each is read once.</summary>
public static class Shelf
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/models"));
    private static readonly Palette Palette = Palette.Parse(File.ReadAllText(Path.Combine(Folder, "palette.json")));
    private static readonly Dictionary<string, ModelData> Models = [];

    /// <summary>What all models are painted with.</summary>
    public static Material Material { get; } = new(Shader.Find("Lit")!) { Name = "Palette", MainTexture = Palette.Texture };

    /// <summary>Puts a model into the scene.</summary>
    public static GameObject Put(string name)
    {
        if (!Models.TryGetValue(name, out var model))
            Models.Add(name, model = TextModel.Parse(name, File.ReadAllText(Path.Combine(Folder, name + ".json")), Palette));
        return model.MakeObject(Material);
    }
}
