using System.Text;
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests;

/// <summary>The styles and icons of the game, straight from the content folder, for screens that a test writes.</summary>
public sealed class GameLooks : IAssetResolver
{
    public static readonly string Folder = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content"));

    private readonly Dictionary<string, EngineObject> _assets = [];

    /// <summary>Further assets that the screens name.</summary>
    public void Add(string address, EngineObject asset) => _assets.Add(address, asset);

    /// <summary>The template of a screen or a list item.</summary>
    public GameObject Read(string xml, string file = "screen.xml") => (GameObject)Create(".xml", Encoding.UTF8.GetBytes(xml), file);

    string IAssetResolver.FindGuid(AuthoredValue reference) => reference.Text;

    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type)
    {
        var name = reference.Text;
        if (name.Length == 0)
            return null;
        if (_assets.TryGetValue(name, out var asset))
            return asset;
        var file = name.Split('/') is [var folder, var picture] ? $"{(folder == "icon" ? "icons" : "styles")}/{picture}.svg" : $"styles/{name}.styles";
        asset = Create(Path.GetExtension(file), File.ReadAllBytes(Path.Combine(Folder, file)), file);
        _assets.Add(name, asset);
        return asset;
    }

    private EngineObject Create(string extension, byte[] bytes, string file)
    {
        var kind = AssetKind.Find(extension)!;
        return kind.Create(kind.Prepare(bytes, file), this);
    }
}
