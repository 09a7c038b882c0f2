/*
 * Translates between path forms, lists folders, and reads, writes, moves and deletes files. The
 * Safe methods first settle empty or missing paths, then run their work inside Try, which turns
 * any exception into a logged error and a false result. Writes meet in Write and reads in Read;
 * both reset the file's attributes before they touch its content. The listings, DeleteDirectory
 * and the two folder-making helpers run outside Try when called directly, so their exceptions
 * reach the caller.
 */
using System.Text;
using Engine.Content;
using Engine.Machine;

namespace Framework.Base;

/// <summary>
/// Paths of the content, and file operations that make missing folders, overwrite read-only files, and report a failure in the log
/// instead of throwing it.
/// </summary>
public static class FileUtils
{
    /// <summary>
    /// The closing slash belongs to the prefix, so cutting it off leaves a path without a leading
    /// slash.
    /// </summary>
    private const string PackagePath = "Assets/GameResources/";

    /// <summary>UTF-8 without a byte-order mark, which refuses text that it can't encode.</summary>
    private static readonly UTF8Encoding Utf8 = new(encoderShouldEmitUTF8Identifier: false, throwOnInvalidBytes: true);

    public static string FormatToEnginePath(string path) => path.Replace('\\', '/');

    public static string FormatToSysFilePath(string path) => path.Replace('/', '\\');

    /// <summary>
    /// Linux is the fallback for whatever is none of the three tested systems.
    /// </summary>
    public static string GetPlatform() =>
        OperatingSystem.IsWindows() ? "Windows"
        : OperatingSystem.IsAndroid() ? "Android"
        : OperatingSystem.IsIOS() ? "iOS"
        : "Linux";

    public static bool IsMobile() => OperatingSystem.IsAndroid() || OperatingSystem.IsIOS();

    public static string? FullPathToAssetPath(string full_path)
    {
        var path = FormatToEnginePath(full_path);
        var root = FormatToEnginePath(AssetCatalog.RuntimePath);
        return path.StartsWith(root, StringComparison.Ordinal) ? "Assets" + path.Replace(root, "") : null;
    }

    /// <summary>The file extension with its dot, in lower case.</summary>
    public static string GetFileExtension(string path) => Path.GetExtension(path).ToLowerInvariant();

    /// <summary>
    /// Extensions need their dot and lower case, since they are compared with what GetFileExtension
    /// returns. With [".png"], "A.PNG" is kept when exclude is false and dropped when it is true.
    /// Null extensions keep all files, whatever exclude says.
    /// </summary>
    public static string[]? GetSpecifyFilesInFolder(string? path, string[]? extensions, bool exclude)
    {
        var files = GetSpecifyFilesInFolder(path, "*");
        return extensions == null ? files : files?.Where(file => extensions.Contains(GetFileExtension(file)) != exclude).ToArray();
    }

    /// <summary>
    /// Searches subfolders too. An empty path gives null, but a folder that doesn't exist throws.
    /// </summary>
    public static string[]? GetSpecifyFilesInFolder(string? path, string pattern) =>
        string.IsNullOrEmpty(path) ? null : Directory.GetFiles(path, pattern, SearchOption.AllDirectories);

    public static string[]? GetAllFilesInFolder(string? path) => GetSpecifyFilesInFolder(path, null, false);

    public static string[] GetAllDirsInFolder(string path) => Directory.GetDirectories(path, "*", SearchOption.AllDirectories);

    public static void CheckFileAndCreateDirWhenNeeded(string? filePath) => CheckDirAndCreateWhenNeeded(Path.GetDirectoryName(filePath));

    public static void CheckDirAndCreateWhenNeeded(string? folderPath)
    {
        // A bare file name has an empty folder part and a root has none, so there is nothing to
        // make. An existing folder is left as it is.
        if (!string.IsNullOrEmpty(folderPath))
            Directory.CreateDirectory(folderPath);
    }

    public static bool SafeWriteAllBytes(string? outFile, byte[] bytes) => Write(nameof(SafeWriteAllBytes), outFile, () => bytes);

    /// <summary>
    /// The last line gets a line break as well: two lines give two breaks.
    /// </summary>
    public static bool SafeWriteAllLines(string? outFile, string[] lines) => Write(nameof(SafeWriteAllLines), outFile,
        () => Utf8.GetBytes(string.Concat(lines.Select(line => line + Environment.NewLine))));

    public static bool SafeWriteAllText(string? outFile, string text) =>
        Write(nameof(SafeWriteAllText), outFile, () => Utf8.GetBytes(text));

    public static byte[]? SafeReadAllBytes(string? inFile) => Read(nameof(SafeReadAllBytes), inFile, File.ReadAllBytes);

    public static string[]? SafeReadAllLines(string? inFile) => Read(nameof(SafeReadAllLines), inFile, File.ReadAllLines);

    public static string? SafeReadAllText(string? inFile) => Read(nameof(SafeReadAllText), inFile, File.ReadAllText);

    /// <summary>Deletes a folder with all that it holds. Of a link only the link goes, not what it leads to.</summary>
    public static void DeleteDirectory(string dirPath)
    {
        var folder = new DirectoryInfo(dirPath);
        if (folder.LinkTarget == null)
        {
            // The folder must be empty before the final Delete, which is not recursive. Files go
            // through the helper so that a read-only one doesn't stop it.
            foreach (var file in folder.GetFiles())
                Delete(file.FullName);
            foreach (var inner in folder.GetDirectories())
                DeleteDirectory(inner.FullName);
        }
        folder.Delete();
    }

    /// <summary>
    /// An empty path counts as success. Otherwise the folder exists and is empty afterwards, even
    /// if it was missing before.
    /// </summary>
    public static bool SafeClearDir(string? folderPath) =>
        string.IsNullOrEmpty(folderPath) || Try($"SafeClearDir failed! path = {folderPath} with err = ", () =>
    {
        if (Directory.Exists(folderPath))
            DeleteDirectory(folderPath);
        Directory.CreateDirectory(folderPath);
    });

    public static bool SafeDeleteDir(string? folderPath) => !Directory.Exists(folderPath) ||
        Try($"SafeDeleteDir failed! path = {folderPath} with err: ", () => DeleteDirectory(folderPath));

    public static bool SafeDeleteFile(string? filePath) => !File.Exists(filePath) ||
        Try($"SafeDeleteFile failed! path = {filePath} with err: ", () => Delete(filePath));

    public static bool SafeRenameFile(string? sourceFileName, string destFileName)
    {
        if (string.IsNullOrEmpty(sourceFileName))
            return false;
        // A missing source counts as success here, whereas SafeCopyFile returns false for it.
        if (!File.Exists(sourceFileName) || IsSame(sourceFileName, destFileName))
            return true;
        return Try($"SafeRenameFile failed! path = {sourceFileName} with err: ", () =>
        {
            ClearAttributes(sourceFileName);
            Replace(sourceFileName, destFileName);
        });
    }

    public static bool SafeCopyFile(string? fromFile, string toFile)
    {
        if (!File.Exists(fromFile))
            return false;
        return IsSame(fromFile, toFile) || Try($"SafeCopyFile failed! formFile = {fromFile}, toFile = {toFile}, with err = ", () =>
        {
            CheckFileAndCreateDirWhenNeeded(toFile);
            // The copy is made next to the target and then moved over it, so a copy that breaks
            // off halfway leaves the old target whole.
            var beside = toFile + ".new";
            try
            {
                File.Copy(fromFile, beside, overwrite: true);
                Replace(beside, toFile);
            }
            finally
            {
                // After a successful move there is nothing left here, and deleting a missing file
                // does nothing. After a failure this removes the partial copy.
                File.Delete(beside);
            }
        });
    }

    public static string PackagePathToAssetsPath(string assetPath) => PackagePath + assetPath;

    public static bool IsPackagePath(string assetPath) => assetPath.StartsWith(PackagePath, StringComparison.Ordinal);

    /// <summary>
    /// "Assets/GameResources/ui/a.png" becomes "ui/a.png". Any other path is logged and returned
    /// unchanged.
    /// </summary>
    public static string AssetsPathToPackagePath(string assetPath)
    {
        if (IsPackagePath(assetPath))
            return assetPath[PackagePath.Length..];
        Log.Error("Asset path is not a package path!");
        return assetPath;
    }

    /// <summary>
    /// The content comes as a function so that it is built inside Try: text that can't be encoded
    /// gives false, and AtomicFile is never called.
    /// </summary>
    private static bool Write(string operation, string? path, Func<byte[]> content) => !string.IsNullOrEmpty(path) &&
        Try($"{operation} failed! path = {path} with err = ", () =>
        {
            CheckFileAndCreateDirWhenNeeded(path);
            if (File.Exists(path))
                ClearAttributes(path);
            AtomicFile.Write(path, content());
        });

    /// <summary>
    /// Null means either a missing file, which is not logged, or a failed read, which is. An empty
    /// file gives an empty result instead.
    /// </summary>
    private static T? Read<T>(string operation, string? path, Func<string, T> read) where T : class
    {
        T? content = null;
        if (File.Exists(path))
        {
            Try($"{operation} failed! path = {path} with err = ", () =>
            {
                ClearAttributes(path);
                content = read(path);
            });
        }
        return content;
    }

    /// <summary>
    /// The message goes to Log.Error without arguments, so braces in a path are not taken for
    /// placeholders. Nothing is logged until a logger is installed, but the result still tells of
    /// the failure.
    /// </summary>
    private static bool Try(string message, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception exception)
        {
            Log.Error(message + exception.Message);
            return false;
        }
    }

    private static void Delete(string path)
    {
        ClearAttributes(path);
        File.Delete(path);
    }

    /// <summary>Replaces a file. The old one goes only once the new one exists, since a link may make them the same.</summary>
    private static void Replace(string source, string target)
    {
        // Setting attributes on a missing file throws, hence the check.
        if (File.Exists(target))
            ClearAttributes(target);
        File.Move(source, target, overwrite: true);
    }

    private static void ClearAttributes(string path)
    {
        if (new FileInfo(path).LinkTarget == null)
            File.SetAttributes(path, FileAttributes.Normal);
    }

    /// <summary>
    /// Relative parts are resolved first, so "a/../b.txt" equals "b.txt". Links are not followed,
    /// and names that differ in case count as different.
    /// </summary>
    private static bool IsSame(string a, string b) => Path.GetFullPath(a) == Path.GetFullPath(b);
}
