using Engine.Window;

namespace Engine.Machine;

/// <summary>The folder that keeps what the player must not lose.</summary>
public static class DataFolder
{
    private static string? _path;

    /// <summary>Held as long as the program runs.</summary>
    private static FileStream? _lock;

    public static string Path => _path ?? throw new InvalidOperationException("The program has not named its data folder yet.");

    /// <summary>Chooses the folder of this name among the player's application data, and makes it where it is missing.</summary>
    public static void UseNamed(string name)
    {
        try
        {
            Use(System.IO.Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), name));
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            throw new PlatformException($"There is no place to keep the game's data: {exception.Message}");
        }
        // Two programs would overwrite each other's preferences.
        _lock?.Dispose();
        try { _lock = new(System.IO.Path.Combine(Path, "running"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None); }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            throw new PlatformException($"The game is running already, or can't write its data: {exception.Message}");
        }
    }

    public static void Use(string path) => _path = Directory.CreateDirectory(path).FullName;
}
