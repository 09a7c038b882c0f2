using System.Security.Cryptography;
using System.Text;
using Engine.Machine;

namespace Tools;

/// <summary>
/// Packed files of earlier runs, by what they were made of, so that only what has changed is packed anew. Each has also become an asset
/// once.
/// </summary>
public sealed class KeptFiles
{
    private static readonly string Folder = Path.Combine(AppContext.BaseDirectory, "kept");

    private readonly HashSet<string> _used = [];

    /// <summary>The name for the packed form of a file. The recipe is all besides the file that it depends on.</summary>
    public static string NameOf(AssetSource source, string recipe) =>
        Convert.ToHexStringLower(SHA256.HashData([.. source.Bytes, .. Encoding.UTF8.GetBytes(recipe + source.File)]));

    public byte[]? Find(string name)
    {
        _used.Add(name);
        var path = Path.Combine(Folder, name);
        return File.Exists(path) ? File.ReadAllBytes(path) : null;
    }

    public void Add(string name, byte[] packed)
    {
        var path = Path.Combine(Folder, name);
        if (File.Exists(path))
            return;
        Directory.CreateDirectory(Folder);
        AtomicFile.Write(path, packed);
    }

    /// <summary>Removes what this run had no use for.</summary>
    public void Shorten()
    {
        if (!Directory.Exists(Folder))
            return;
        foreach (var file in Directory.GetFiles(Folder).Where(file => !_used.Contains(Path.GetFileName(file))))
            File.Delete(file);
    }
}
