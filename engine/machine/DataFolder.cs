using Engine.Window;

namespace Engine.Machine;

/// <summary>The folder that keeps what the player must not lose.</summary>
public static class DataFolder
{
    /// <summary>What the player is told when nothing can be kept there.</summary>
    public const string Unwritable = "游戏数据无法保存，请检查磁盘空间和写入权限。";

    // What the systems answer where another program holds a file.
    private const int HeldOnLinux = 11;
    private const int HeldOnWindows = unchecked((int)0x80070020);

    private static string? _path;

    /// <summary>The lock on the folder, held as long as the program runs.</summary>
    private static FileStream? _lock;

    public static string Path => _path ?? throw new InvalidOperationException("The program has not named its data folder yet.");

    /// <summary>Chooses the folder of this name among the player's application data, and makes it where it is missing.</summary>
    public static void UseNamed(string name)
    {
        try
        {
            Use(System.IO.Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), name));
            // Two programs would overwrite each other's preferences.
            _lock?.Dispose();
            _lock = new(System.IO.Path.Combine(Path, "running"), FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        }
        catch (IOException exception) when (exception.HResult is HeldOnLinux or HeldOnWindows)
        {
            throw new PlatformException("游戏已经在运行。");
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"There is no place to keep the game's data: {exception.Message}");
            throw new PlatformException(Unwritable);
        }
    }

    public static void Use(string path) => _path = Directory.CreateDirectory(path).FullName;
}
