namespace Engine.Machine;

/// <summary>Writes files so that a reader finds the old or the new content, whenever the program dies.</summary>
public static class AtomicFile
{
    /// <param name="path">The file's path.</param>
    /// <param name="content">What is to stand in it.</param>
    /// <param name="pathBefore">Where the old content is kept; null if nobody needs it any more.</param>
    public static void Write(string path, ReadOnlySpan<byte> content, string? pathBefore = null)
    {
        // A link goes on leading to its file.
        if (File.Exists(path))
            path = File.ResolveLinkTarget(path, returnFinalTarget: true)?.FullName ?? path;
        var beside = path + ".new";
        try
        {
            using (var file = new FileStream(beside, FileMode.Create, FileAccess.Write, FileShare.None, bufferSize: 0))
            {
                file.Write(content);
                file.Flush(flushToDisk: true);
            }
            if (pathBefore != null && File.Exists(path))
                File.Replace(beside, path, pathBefore);
            else
                File.Move(beside, path, overwrite: true);
        }
        catch (IOException)
        {
            // On a full disk, half a file would take what room is left.
            File.Delete(beside);
            throw;
        }
    }

    /// <summary>Moves a damaged file out of the way, where its owner can still look at it, and tells where.</summary>
    public static string SetAside(string path)
    {
        for (var number = 1; ; number++)
        {
            var aside = $"{path}.damaged-{number}";
            if (Path.Exists(aside))
                continue;
            File.Move(path, aside);
            return aside;
        }
    }
}
