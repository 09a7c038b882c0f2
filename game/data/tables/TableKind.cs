/*
 * Turns CSV bytes into a compact binary table at pack time and wraps such bytes in a text asset at
 * load time. Pack has ReadSheet split the text into rows of cells that know their place in the
 * source, then sends each data cell through Write, which picks the encoding by the type in the
 * second row. Values go out row by row without names or type marks, so a reader must know the
 * columns and their order. ReadSheet and ReadCell share one position and one line counter, passed
 * by reference.
 */
using System.Globalization;
using System.Text;
using Engine.Content;
using Engine.Drawing;
using Engine.Objects;
using Engine.Sound;
using Framework.Base;

namespace Game.Data;

/// <summary>
/// Packs tables, which are written as CSV files. The first line names the columns, the second their types: int, float, bool, string, or
/// the kind of asset that a cell refers to. Cells with commas, quotes or line breaks must be quoted.
/// </summary>
public sealed class TableKind : AssetKind
{
    /// <summary>
    /// Write looks here for any type that isn't a plain value, so a new kind of asset needs only an
    /// entry. The match is case-sensitive: "Sprite" is not found.
    /// </summary>
    private static readonly Dictionary<string, Type> AssetTypes = new()
    {
        ["sprite"] = typeof(Sprite),
        ["template"] = typeof(GameObject),
        ["audio"] = typeof(AudioClip),
        ["entity"] = typeof(ConfigAsset),
    };

    public override string Extension => ".csv";
    public override bool CanShare => true;
    public override Type AssetType => typeof(TextAsset);

    public override byte[] Pack(byte[] source, string file, IAssetResolver assets)
    {
        var rows = ReadSheet(source, file);
        if (rows.Count < 2)
            throw new ContentException($"{file}: a table begins with two lines, for the names of the columns and for their types");
        var names = rows[0];
        var types = rows[1];
        using var packed = new M_MemoryStream();
        // The two heading rows are not counted, so a sheet of five rows writes 3.
        packed.WriteInt(rows.Count - 2);
        packed.WriteInt(0);
        var problems = new List<string>();
        // Must precede the loop, which indexes the types by the column of each cell. A blank line
        // inside a table of several columns also fails here, as a row of one empty cell.
        if (rows.Find(row => row.Count != names.Count) is { } odd)
            throw odd[0].Error($"this row has {odd.Count} cells in place of {names.Count}");
        foreach (var row in rows[2..])
        {
            for (var column = 0; column < row.Count; column++)
            {
                // A bad cell writes nothing, which shifts the bytes after it. That does no harm,
                // because any problem discards the stream; going on only gathers further messages
                // for one report.
                try { Write(packed, types[column], row[column], assets); }
                catch (ContentException problem) { problems.Add(problem.Message); }
            }
        }
        return problems.Count == 0 ? packed.ToArray() : throw new ContentException(string.Join('\n', problems));
    }

    public override EngineObject Create(object prepared, IAssetResolver assets) => new TextAsset((byte[])prepared);

    private static void Write(M_MemoryStream packed, AuthoredValue type, AuthoredValue cell, IAssetResolver assets)
    {
        switch (type.Text)
        {
            case "int":
                var isWhole = int.TryParse(cell.Text, CultureInfo.InvariantCulture, out var whole);
                packed.WriteInt(isWhole ? whole : throw cell.Error($"'{cell.Text}' is no whole number"));
                break;
            case "float":
                var isNumber = float.TryParse(cell.Text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number);
                // The finite check also rejects "NaN" and numbers too large for a float, such as
                // 1e40, which parse as infinity.
                packed.WriteFloat(isNumber && float.IsFinite(number) ? number : throw cell.Error($"'{cell.Text}' is no number"));
                break;
            case "bool":
                var isTruth = bool.TryParse(cell.Text, out var truth);
                packed.WriteBool(isTruth ? truth : throw cell.Error($"'{cell.Text}' is neither true nor false"));
                break;
            case "string":
                // Rethrown as a content error with the cell's place, so that Pack can collect it
                // with the others.
                try { packed.WriteUTF8String(cell.Text); }
                catch (InvalidCastException exception) { throw cell.Error("this text is too long", exception); }
                break;
            default:
                var asset = AssetTypes.GetValueOrDefault(type.Text) ?? throw type.Error($"there is no type {type.Text} for columns");
                packed.WriteUTF8String(assets.FindGuid(cell, asset));
                break;
        }
    }

    public static List<List<AuthoredValue>> ReadSheet(byte[] source, string file)
    {
        var text = Encoding.UTF8.GetString(source).TrimStart('\uFEFF');
        // Decoding replaces invalid bytes with this character, so finding it reveals a wrong
        // encoding. A file that really contains the character is refused too.
        if (text.Contains('\uFFFD'))
            throw new ContentException($"{file}: this is no text in UTF-8");
        var rows = new List<List<AuthoredValue>>();
        var at = 0;
        var line = 1;
        while (at < text.Length)
        {
            var row = new List<AuthoredValue>();
            // Quoted cells can span lines, so the row's first line is kept for messages before
            // ReadCell advances the counter.
            var start = line;
            do
            {
                var column = rows.Count > 0 && row.Count < rows[0].Count ? rows[0][row.Count].Text : "";
                row.Add(AuthoredValue.Cell(file, start, column, ReadCell(file, text, ref at, ref line)));
            }
            while (at < text.Length && text[at++] == ',');
            line++;
            rows.Add(row);
        }
        return rows;
    }

    /// <summary>Reads a cell up to the comma or the line break behind it.</summary>
    private static string ReadCell(string file, string text, ref int at, ref int line)
    {
        var cell = new StringBuilder();
        var start = line;
        // Quotes are special only when they open the cell; in a"b the quote is kept as text.
        var isQuoted = at < text.Length && text[at] == '"';
        if (isQuoted)
            at++;
        for (; at < text.Length; at++)
        {
            if (isQuoted && text[at] == '"')
            {
                // A doubled quote stands for one: the first is skipped and the second appended, so
                // "a""b" gives a"b.
                if (at + 1 < text.Length && text[at + 1] == '"')
                    at++;
                else
                {
                    isQuoted = false;
                    continue;
                }
            }
            else if (!isQuoted && (text[at] is ',' or '\n'))
                break;
            if (text[at] == '\n')
                line++;
            cell.Append(text[at]);
        }
        // Without closing quotes the cell would include the rest of the table.
        if (isQuoted)
            throw new ContentException($"{file}:{start}: the quotes of a cell are never closed");
        // Lines may end with a carriage return before the line break, which would otherwise stick
        // to the last cell of the row.
        return cell.ToString().TrimEnd('\r');
    }
}
