using System.Runtime.InteropServices;

namespace Engine.Drawing.OpenGl;

/// <summary>
/// Lets the C library keep memory that the driver frees. Without a graphics card it takes some megabytes for each draw; asking the system
/// for them anew every time took longer than the drawing itself.
/// </summary>
internal static partial class DriverMemory
{
    /// <summary>The numbers of the settings in the GNU C library.</summary>
    private const int TrimThreshold = -1, MapThreshold = -3;

    private const int LargestMapThreshold = 32 << 20;

    public static void Keep()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetOption(MapThreshold, LargestMapThreshold);
            _ = SetOption(TrimThreshold, int.MaxValue);
        }
        // C libraries other than that of GNU know no such settings.
        catch (TypeLoadException) { }
    }

    /// <summary>Gives back what nobody uses now, which <see cref="Keep"/> else keeps for ever.</summary>
    public static void Release()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try { _ = Trim(0); }
        catch (TypeLoadException) { }
    }

    [LibraryImport("libc", EntryPoint = "malloc_trim")]
    private static partial int Trim(nint kept);

    [LibraryImport("libc", EntryPoint = "mallopt")]
    private static partial int SetOption(int option, int value);
}
