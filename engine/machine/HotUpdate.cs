using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;
using System.Runtime.Loader;
using System.Security.Cryptography;
using Engine.Window;

namespace Engine.Machine;

public enum MetadataMode { Consistent, SuperSet }

public enum MetadataResult { Ok, BadImage }

/// <summary>Takes in assemblies that arrive as content.</summary>
public static class HotUpdate
{
    /// <summary>Holds the SHA-256 of every image that may run, one a line. It ships beside the program, never with the images.</summary>
    public const string RecordFile = "assemblies.sha256";

    private static readonly Lazy<HashSet<string>> Recorded = new(() =>
        [.. File.ReadLines(Path.Combine(AppContext.BaseDirectory, RecordFile)).Select(line => line.Trim())]);

    /// <summary>Whether the program was shipped with this very image.</summary>
    public static bool IsRecorded(byte[] image) => Recorded.Value.Contains(Convert.ToHexStringLower(SHA256.HashData(image)));

    /// <summary>
    /// Loads an assembly image. Where this very image is loaded already, that assembly is returned: a second copy would have types
    /// and statics of its own. A new one is loaded from a private file, since only a file keeps its precompiled code.
    /// </summary>
    public static Assembly Load(byte[] image)
    {
        var (name, module) = Identify(image);
        foreach (var loaded in AssemblyLoadContext.Default.Assemblies)
        {
            if (loaded.GetName().Name == name && loaded.ManifestModule.ModuleVersionId == module)
                return loaded;
        }
        return AssemblyLoadContext.Default.LoadFromAssemblyPath(Keep(name + ".dll", image));
    }

    /// <summary>
    /// Takes further metadata for code that was compiled ahead of time. This runtime compiles while it runs and needs none, so
    /// the image is only checked.
    /// </summary>
    public static MetadataResult LoadMetadata(byte[] image, MetadataMode mode)
    {
        try
        {
            Identify(image);
            return MetadataResult.Ok;
        }
        catch (BadImageFormatException)
        {
            return MetadataResult.BadImage;
        }
    }

    private static string Keep(string file, byte[] image)
    {
        try
        {
            var folder = Directory.CreateDirectory(Path.Combine(DataFolder.Path, "assemblies"));
            if (!OperatingSystem.IsWindows())
                folder.UnixFileMode = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute;
            var path = Path.Combine(folder.FullName, file);
            if (!File.Exists(path) || !image.AsSpan().SequenceEqual(File.ReadAllBytes(path)))
                AtomicFile.Write(path, image);
            return path;
        }
        catch (Exception exception) when (exception is IOException or UnauthorizedAccessException)
        {
            ConsoleLog.Error($"{file} can't be kept among the player's data: {exception.Message}");
            throw new PlatformException(DataFolder.Unwritable);
        }
    }

    private static (string Name, Guid Module) Identify(byte[] image)
    {
        using var file = new PEReader(new MemoryStream(image));
        if (!file.HasMetadata)
            throw new BadImageFormatException("The image holds no assembly.");
        var metadata = file.GetMetadataReader();
        return (metadata.GetString(metadata.GetAssemblyDefinition().Name), metadata.GetGuid(metadata.GetModuleDefinition().Mvid));
    }
}
