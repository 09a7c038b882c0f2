using System.Text.Json;

namespace Engine.Content;

/// <summary>
/// Where an asset lies beside its catalog, its size and SHA-256, and the GUIDs of the assets that have to be there before it can be made.
/// </summary>
public sealed record ContentEntry(string Guid, string Address, string Kind, string File, long Size, string Hash, string[] Needs);

/// <summary>The list of packed assets, as it lies beside them.</summary>
public sealed record ContentCatalog(string Name, ContentEntry[] Entries)
{
    private static readonly JsonSerializerOptions Options = new() { WriteIndented = true, RespectRequiredConstructorParameters = true };

    public byte[] Write() => JsonSerializer.SerializeToUtf8Bytes(this, Options);

    /// <summary>Everything in it comes from outside: a file that would lie elsewhere is refused.</summary>
    public static ContentCatalog Read(byte[] json, string file)
    {
        ContentCatalog? catalog;
        try { catalog = JsonSerializer.Deserialize<ContentCatalog>(json, Options); }
        catch (JsonException exception) { throw new ContentException($"{file}:{exception.LineNumber + 1}: {exception.Message}", exception); }
        foreach (var entry in catalog?.Entries ?? throw new ContentException($"{file}: the catalog is empty"))
        {
            if (entry.File.Length == 0 || entry.File != Path.GetFileName(entry.File) || entry.File is "." or "..")
                throw new ContentException($"{file}: the asset {entry.Address} can't lie at '{entry.File}'");
        }
        return catalog;
    }
}
