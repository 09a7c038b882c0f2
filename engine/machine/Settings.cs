using System.Text.Json;

namespace Engine.Machine;

/// <summary>
/// What an installation sets, not a player: the addresses of services and their keys. They stand in settings.json beside the
/// program; an environment variable CITY_NAME goes before the entry NAME. What is not set is an empty text.
/// </summary>
public static class Settings
{
    private static readonly Lazy<Dictionary<string, string?>> Stored = new(Read);

    public static string Get(string name) =>
        Environment.GetEnvironmentVariable("CITY_" + name) ?? Stored.Value.GetValueOrDefault(name) ?? "";

    private static Dictionary<string, string?> Read()
    {
        var path = Path.Combine(AppContext.BaseDirectory, "settings.json");
        try
        {
            if (File.Exists(path))
                return JsonSerializer.Deserialize<Dictionary<string, string?>>(File.ReadAllBytes(path)) ?? [];
        }
        catch (Exception exception) when (exception is JsonException or IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"The settings in {path} can't be read and count as not set: {exception.Message}");
        }
        return [];
    }
}
