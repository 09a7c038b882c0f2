using System.Text;
using Engine.Content;
using Engine.Objects;

namespace Engine.Tests;

/// <summary>The styles, icons and other content of the game, straight from its folder, for screens that a test shows.</summary>
public sealed class GameLooks : IAssetResolver
{
    private static readonly string Folder = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content"));

    private static readonly Lazy<Dictionary<string, string>> Files = new(FindFiles);

    private readonly Dictionary<string, EngineObject> _assets = [];

    /// <summary>Further assets that the screens name.</summary>
    public void Add(string address, EngineObject asset) => _assets.Add(address, asset);

    /// <summary>The template of a screen or a list item.</summary>
    public GameObject Read(string xml, string file = "screen.xml") => (GameObject)Create(".xml", Encoding.UTF8.GetBytes(xml), file);

    string IAssetResolver.FindGuid(AuthoredValue reference) => reference.Text;

    EngineObject? IAssetResolver.Find(AuthoredValue reference, Type type) =>
        reference.Text.Length == 0 ? null : Find(reference.Text) ?? throw reference.Error($"there is no asset {reference.Text}");

    private EngineObject? Find(string address)
    {
        if (_assets.TryGetValue(address, out var asset))
            return asset;
        if (!Files.Value.TryGetValue(address, out var file))
            return null;
        asset = Create(Path.GetExtension(file), File.ReadAllBytes(file), file);
        _assets.Add(address, asset);
        return asset;
    }

    private EngineObject Create(string extension, byte[] bytes, string file)
    {
        var kind = AssetKind.Find(extension)!;
        return kind.Create(kind.Prepare(bytes, file), this);
    }

    /// <summary>Lists the content files by their addresses: those in the headers beside them, or else their bare names.</summary>
    private static Dictionary<string, string> FindFiles()
    {
        var files = new Dictionary<string, string>();
        foreach (var file in Directory.GetFiles(Folder, "*", SearchOption.AllDirectories))
        {
            var header = file + ".meta";
            var address = File.Exists(header) ? AuthoredValue.Parse(File.ReadAllBytes(header), header)["$address"]?.Text : null;
            files.TryAdd(address ?? Path.GetFileNameWithoutExtension(file), file);
        }
        return files;
    }
}
