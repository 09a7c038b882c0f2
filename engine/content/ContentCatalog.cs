using System.Text.Json;

namespace Engine.Content;

/// <summary>
/// Where an asset lies beside its catalog, its size and SHA-256, and the GUIDs of the assets that have to be there before it can be made.
/// </summary>
public sealed record ContentEntry(string Guid, string Address, string Kind, string File, long Size, string Hash, string[] Needs);

/// <summary>The list of packed assets, as it lies beside them.</summary>
public sealed record ContentCatalog(ContentEntry[] Entries)
{
    private static readonly JsonSerializerOptions Options =
        new() { WriteIndented = true, RespectRequiredConstructorParameters = true, RespectNullableAnnotations = true };

    public byte[] Write() => JsonSerializer.SerializeToUtf8Bytes(this, Options);

    /// <summary>Everything in the file comes from outside: an asset that would lie elsewhere is refused.</summary>
    public static ContentCatalog Read(string file)
    {
        ContentCatalog? catalog;
        try
        {
            catalog = JsonSerializer.Deserialize<ContentCatalog>(File.ReadAllBytes(file), Options);
        }
        catch (JsonException exception)
        {
            throw new ContentException($"{file}:{exception.LineNumber + 1}: {exception.Message}", exception);
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            throw new ContentException($"The catalog can't be read: {exception.Message}", exception);
        }
        foreach (var entry in catalog?.Entries ?? throw new ContentException($"{file}: the catalog is empty"))
        {
            if (entry is null || Array.Exists(entry.Needs, need => need is null))
                throw new ContentException($"{file}: the catalog has a gap at {entry?.Address ?? "an asset"}");
            if (entry.File.Length == 0 || entry.File != Path.GetFileName(entry.File) || entry.File is "." or "..")
                throw new ContentException($"{file}: the asset {entry.Address} can't lie at '{entry.File}'");
        }
        return catalog;
    }
}
