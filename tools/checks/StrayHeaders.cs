namespace Tools;

/// <summary>A file that was moved or deleted without its header would lose its GUID, and with it whatever refers to it.</summary>
public sealed class StrayHeaders : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from header in Directory.GetFiles(content.Root, "*" + ContentFolder.HeaderEnding, SearchOption.AllDirectories)
            .Order(StringComparer.Ordinal)
        where !File.Exists(header[..^ContentFolder.HeaderEnding.Length])
        select $"{Path.GetRelativePath(content.Root, header)}: the file that this header belongs to is missing";
}
