using Engine.Machine;

namespace Tools;

/// <summary>
/// The assets that content names before anybody has made them. Their list gets shorter as they come; whatever else is missing is a fault.
/// </summary>
public sealed class AwaitedAssets(string path)
{
    public const string FileName = "awaited.txt";

    private readonly string[] _lines = File.Exists(path) ? File.ReadAllLines(path) : [];
    private readonly HashSet<string> _missing = [];

    /// <summary>How many of them are missing so far.</summary>
    public int Count => _missing.Count;

    /// <summary>Whether this missing asset, which content names, is on the list.</summary>
    public bool Covers(string name)
    {
        var isListed = Array.IndexOf(_lines, name) >= 0;
        if (isListed)
            _missing.Add(name);
        return isListed;
    }

    /// <summary>Removes the assets from the list that exist by now, or that nothing names any more.</summary>
    public void Shorten()
    {
        var left = Array.FindAll(_lines, line => line.StartsWith('#') || _missing.Contains(line));
        if (left.Length < _lines.Length)
            AtomicFile.Write(path, [.. left.SelectMany(line => System.Text.Encoding.UTF8.GetBytes(line + "\n"))]);
    }
}
