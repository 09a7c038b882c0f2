using System.Globalization;
using System.Text;
using Engine.Content;
using Game.Data;

namespace Gallery.Tests.Screens;

/// <summary>
/// The cards, buildings, studies, levels and tasks that the pictures of screens show. Some screens list them all: without this, whatever
/// comes along would change their pictures.
/// </summary>
internal static class KnownRows
{
    private static readonly string Tables = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../content/tables"));

    private static readonly Dictionary<string, string> Keys = new()
    {
        ["CardBaseInfo"] = "2001-2016",
        ["CityBuildBaseInfo"] = "10010-10140",
        ["TechnologyTree"] = "1001-1008 1011-1014 1021-1024 1031-1034 1041-1044 1051-1054 1061-1064 1071-1073",
        ["ChapterSectionLevel"] = "50000000-50000017 50000100-50000117 50000200-50000217 50000900-50000907",
        ["TaskMain"] = "101-112 201-217 301-305 401-406 411-415 421-423 501-508 511-513 601-604",
    };

    /// <summary>Opens the packed content. Of these tables it has only the rows above, as they are now.</summary>
    public static LocalCatalog Open(string file)
    {
        var catalog = new LocalCatalog(file) { Prepared = [] };
        foreach (var (table, keys) in Keys)
        {
            var known = keys.Split(' ').Select(range => range.Split('-').Select(Read).ToArray()).ToArray();
            var source = Path.Combine(Tables, table + ".csv");
            // Two lines stand above the rows.
            var lines = File.ReadLines(source).Where((line, i) =>
                i < 2 || Read(line[..line.IndexOf(',')]) is var key && known.Any(range => key >= range[0] && key <= range[1]));
            var text = Encoding.UTF8.GetBytes(string.Join('\n', lines));
            catalog.Prepared[catalog.Find(table)!.PreparedKey] = new TableKind().Pack(text, source, catalog);
        }
        return catalog;
    }

    private static int Read(string number) => int.Parse(number, CultureInfo.InvariantCulture);
}
