using System.Text.Json;

namespace Engine.Machine;

/// <summary>
/// What an installation sets, not a player: the addresses of services and their keys. They stand in settings.json beside the
/// program; an environment variable CITY_NAME goes before the entry NAME. What is not set is an empty text.
/// </summary>
public static class Settings
{
    private static readonly Lazy<Dictionary<string, string>> Stored =
        new(() => Read(Path.Combine(AppContext.BaseDirectory, "settings.json")));

    public static string Get(string name) =>
        Environment.GetEnvironmentVariable("CITY_" + name) ?? Stored.Value.GetValueOrDefault(name) ?? "";

    /// <summary>Numbers and truth values become the texts as which the file has them.</summary>
    internal static Dictionary<string, string> Read(string path)
    {
        try
        {
            if (!File.Exists(path))
                return [];
            var entries = JsonSerializer.Deserialize<Dictionary<string, JsonElement>>(File.ReadAllText(path)) ?? [];
            return entries.Where(entry => entry.Value.ValueKind != JsonValueKind.Null)
                .ToDictionary(entry => entry.Key, entry => Describe(entry.Value));
        }
        catch (Exception exception) when (exception is JsonException or IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"The settings in {path} can't be read and count as not set: {exception.Message}");
        }
        return [];
    }

    private static string Describe(JsonElement value) =>
        value.ValueKind == JsonValueKind.String ? value.GetString()! : value.GetRawText();
}
