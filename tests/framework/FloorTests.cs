/*
 * Checks the layering of the source tree by reading its C# files as plain text, so a name in a
 * comment or a string counts as a use too. Each query yields the offending files, and its test
 * passes when nothing is left. Paths start from Root, which relies on where this source lay when
 * it was compiled.
 */
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace Framework.Tests;

public class FloorTests
{
    /// <summary>The framework's README lists its floors from the ground up.</summary>
    [Fact]
    public void Each_floor_stands_only_on_those_below_it()
    {
        var readme = File.ReadAllText(Path.Combine(Root(), "framework/README.md"));
        var table = readme.Split("## ").Single(part => part.StartsWith("The floors", StringComparison.Ordinal));
        // Takes the words in backticks from the first cell of each table row. Their order in the
        // table becomes the height of a floor.
        var floors = Regex.Matches(table, @"(?<=^\|[^|]*`)\w+(?=`)", RegexOptions.Multiline).Select(floor => floor.Value).ToArray();
        // A folder missing from the table has floor -1, so its files are reported for naming any
        // Framework namespace. A used name missing from the table is -1 as well and passes. From
        // floor 1, using 0 or 1 is fine and 2 is reported.
        var above =
            from file in Directory.EnumerateFiles(Path.Combine(Root(), "framework"), "*.cs", SearchOption.AllDirectories)
            let path = Path.GetRelativePath(Path.Combine(Root(), "framework"), file)
            let floor = Array.IndexOf(floors, path.Split(Path.DirectorySeparatorChar)[0])
            from Match use in Regex.Matches(File.ReadAllText(file), @"\bFramework\.(\w+)")
            let used = Array.IndexOf(floors, use.Groups[1].Value.ToLowerInvariant())
            where floor < 0 || used > floor
            select $"{path} uses {use.Value}";

        Assert.Empty(above);
    }

    /// <summary>Whoever reads a rule needs to know no screen. Rules open screens by their names, and tell them by events.</summary>
    [Theory]
    [InlineData("data", "Data")]
    [InlineData("modes", "Data|Modes")]
    [InlineData("places", "Places")]
    public void The_games_rules_know_no_screens(string folder, string known)
    {
        // The lookahead ends at a word boundary: with "Data" known, Game.Data passes but a longer
        // name that merely begins with Data is reported.
        var others =
            from file in Directory.EnumerateFiles(Path.Combine(Root(), "game", folder), "*.cs", SearchOption.AllDirectories)
            from Match use in Regex.Matches(File.ReadAllText(file), $@"\bGame\.(?!({known})\b)\w+")
            select $"{Path.GetRelativePath(Root(), file)} uses {use.Value}";

        Assert.Empty(others);
    }

    /// <summary>Code that runs before the application has a logger writes to the engine's log instead.</summary>
    [Fact]
    public void Reports_go_through_the_log_that_can_be_replaced()
    {
        var past =
            from folder in new[] { "framework", "game" }
            from file in Directory.EnumerateFiles(Path.Combine(Root(), folder), "*.cs", SearchOption.AllDirectories)
            let path = Path.GetRelativePath(Root(), file)
            where !path.Contains("/start/") && !path.StartsWith("framework/base/log/", StringComparison.Ordinal)
            where File.ReadAllText(file).Contains("ConsoleLog.", StringComparison.Ordinal)
            select path;

        Assert.Empty(past);
    }

    /// <summary>
    /// Callers leave the argument out, so the compiler fills in this file's path. The three steps
    /// up strip the file name, then "framework", then "tests"; moving the file to another depth
    /// needs another count.
    /// </summary>
    private static string Root([CallerFilePath] string file = "") => Path.GetFullPath(Path.Combine(file, "../../.."));
}
