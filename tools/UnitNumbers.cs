using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Engine.Content;
using Game.Data;

namespace Tools;

/// <summary>
/// The tables with the numbers of units. Where a unit's file needs one of them, it names the column, as in "2 * CardNumber.Range". Packed
/// files have the number itself, from the unit's first row.
/// </summary>
public sealed partial class UnitNumbers(string root)
{
    private readonly Dictionary<string, List<List<AuthoredValue>>> _tables = [];

    /// <summary>Puts the numbers in place of all columns that a file names. Everything else stays as it is.</summary>
    public byte[] Resolve(byte[] json, string file, int? unit)
    {
        // One letter for each byte, so that all others come back unchanged.
        var text = Encoding.Latin1.GetString(json);
        if (!Column().IsMatch(text))
            return json;
        if (unit == null)
            throw new ContentException($"{file}: without an $id, it has no rows to take numbers from");
        var row = $"{UnitNumberIds.At(unit.Value, 1)}";
        return Encoding.Latin1.GetBytes(Column().Replace(text, match =>
        {
            var line = 1 + text.AsSpan(0, match.Index).Count('\n');
            var (table, column) = (match.Groups["table"].Value, match.Groups["column"].Value);
            var cells = ReadTable(table).Find(cells => cells[0].Text == row);
            var cell = cells?.Find(cell => cell.Name == column) ?? throw new ContentException($"{file}:{line}: {match.Value}: "
                + (cells == null ? $"there is no {table} {row}"
                    : $"{table} has no column {column}{Spelling.Suggest(column, cells.Select(cell => cell.Name))}"));
            // Sums of decimal numbers are exact.
            return decimal.TryParse(cell.Text, CultureInfo.InvariantCulture, out var number)
                ? (Read(match.Groups["factor"], 1) * number + Read(match.Groups["more"], 0)).ToString(CultureInfo.InvariantCulture)
                : throw cell.Error($"'{cell.Text}' is no number");
        }));
    }

    private static decimal Read(Group number, int otherwise) =>
        number.Success ? decimal.Parse(number.Value, CultureInfo.InvariantCulture) : otherwise;

    private List<List<AuthoredValue>> ReadTable(string table)
    {
        var file = $"tables/{table}.csv";
        if (!_tables.TryGetValue(file, out var rows))
            _tables.Add(file, rows = TableKind.ReadSheet(File.ReadAllBytes(Path.Combine(root, file)), file));
        return rows;
    }

    [GeneratedRegex("""
        "((?<factor>\d+(\.\d+)?) *\* *)?(?<table>CardNumber|MonsterNumber)\.(?<column>\w+)( *\+ *(?<more>\d+(\.\d+)?))?"
        """)]
    private static partial Regex Column();
}
