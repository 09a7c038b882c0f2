using System.Runtime.InteropServices;
using Engine.Objects;
using static SDL.SDL3;

namespace Engine.Machine;

/// <summary>The machine that the program runs on.</summary>
public static class Device
{
    private const string IdentifierKey = "Device_Identifier";
    private const string ModelFile = "/sys/devices/virtual/dmi/id/product_name";

    private static int _collections;
    private static bool _memoryIsLow;

    /// <summary>
    /// A name for this machine that is made up at the first start and kept, since none has a number that all platforms tell.
    /// </summary>
    public static string Identifier
    {
        get
        {
            var stored = Preferences.Current.GetString(IdentifierKey);
            if (stored.Length > 0)
                return stored;
            var made = Guid.NewGuid().ToString("N");
            Preferences.Current.SetString(IdentifierKey, made);
            return made;
        }
    }

    public static string Model { get; } = FindModel();

    /// <summary>The first language that the player's system prefers, such as "de" or "zh_TW"; empty where it names none.</summary>
    public static unsafe string Language
    {
        get
        {
            var locales = SDL_GetPreferredLocales(null);
            if (locales == null || locales[0] == null)
                return "";
            var language = Marshal.PtrToStringUTF8((nint)locales[0]->language);
            var country = Marshal.PtrToStringUTF8((nint)locales[0]->country);
            SDL_free(locales);
            return country == null ? language! : language + "_" + country;
        }
    }

    /// <summary>
    /// Raised once when the machine's memory runs short, and again only after it had recovered. Listeners are called at the start of the
    /// next frame.
    /// </summary>
    public static event Action? LowMemory;

    /// <summary>
    /// Looks at the memory after each full collection, where the runtime has just measured it. Called every frame.
    /// </summary>
    public static void WatchMemory()
    {
        var collections = GC.CollectionCount(2);
        if (collections == _collections)
            return;
        _collections = collections;
        var memory = GC.GetGCMemoryInfo(GCKind.Any);
        NoticeMemory(memory.MemoryLoadBytes >= memory.HighMemoryLoadThresholdBytes);
    }

    internal static void NoticeMemory(bool isLow)
    {
        if (isLow && !_memoryIsLow && LowMemory is { } listeners)
            FrameLoop.Post(listeners);
        _memoryIsLow = isLow;
    }

    private static string FindModel()
    {
        try
        {
            if (File.Exists(ModelFile))
                return File.ReadAllText(ModelFile).Trim();
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Warning($"The device's model can't be read: {exception.Message}");
        }
        return RuntimeInformation.OSDescription;
    }
}
