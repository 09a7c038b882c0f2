using System.Text;
using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Maths;

namespace Tools;

/// <summary>
/// Draws the ways of levels into the tiles of their places, so that a way is changed in its level alone. Where nobody walks any more,
/// the ground is open again.
/// </summary>
internal sealed partial class WayTiles(ContentFolder content)
{
    /// <summary>The signs of the tiles where ways begin.</summary>
    public const string Gates = "ABC";

    private const char Open = '.', Way = '=';
    private const string Walked = "=" + Gates;

    private readonly Dictionary<AssetSource, char[][]> _places = [];

    /// <summary>Takes up the ways of a level. Whatever else is wrong with it is named by those who read the rest.</summary>
    public void Add(AuthoredValue level)
    {
        if (level["Place"] is not { } name || content.Find(name.Text) is not { } place || !Tiles().IsMatch(ReadText(place)))
            return;
        if (!_places.TryGetValue(place, out var rows))
            _places.Add(place, rows = [.. ReadRows(place).Select(Clear)]);
        foreach (var (number, way) in level["Gates"]?.Items.Select(gate => gate["Way"]).OfType<AuthoredValue>().Index() ?? [])
        {
            var corners = way.Items.ConvertAll(ReadTile);
            for (var i = 1; i < corners.Count; i++)
                Draw(rows, way.Items[i], corners[i - 1], corners[i]);
            if (corners.Count > 1)
                rows[^(corners[0].y + 1)][corners[0].x] = Gates[Math.Min(number, Gates.Length - 1)];
        }
    }

    /// <summary>The places whose tiles have to change, with their new text.</summary>
    public IEnumerable<(AssetSource Place, string Text)> FindChanges()
    {
        foreach (var (place, rows) in _places)
        {
            var drawn = rows.Select(row => new string(row)).ToArray();
            if (drawn.SequenceEqual(ReadRows(place)))
                continue;
            var next = 0;
            var text = ReadText(place);
            var tiles = Tiles().Match(text).Groups[1];
            var changed = Row().Replace(tiles.Value, _ => $"\"{drawn[next++]}\"");
            yield return (place, text[..tiles.Index] + changed + text[(tiles.Index + tiles.Length)..]);
        }
    }

    /// <summary>A row without the ways that were drawn into it.</summary>
    private static char[] Clear(string row) => [.. row.Select(sign => Walked.Contains(sign) ? Open : sign)];

    private static void Draw(char[][] rows, AuthoredValue place, int2 from, int2 to)
    {
        if (from.x != to.x && from.y != to.y)
            throw place.Error("a way goes along rows and columns of tiles");
        var steps = Math.Abs(to.x - from.x) + Math.Abs(to.y - from.y);
        for (var i = 0; i <= steps; i++)
        {
            var (x, y) = (from.x + Math.Sign(to.x - from.x) * i, from.y + Math.Sign(to.y - from.y) * i);
            var row = rows.Length - 1 - y;
            if (row < 0 || row >= rows.Length || x < 0 || x >= rows[row].Length)
                throw place.Error($"the way leaves the map at [{x}, {y}]");
            if (rows[row][x] == Open)
                rows[row][x] = Way;
            if (!Walked.Contains(rows[row][x]))
                throw place.Error($"the way meets {rows[row][x]} at [{x}, {y}], where nobody can walk");
        }
    }

    private static int2 ReadTile(AuthoredValue corner)
    {
        var numbers = corner.AsNumbers(2);
        return new((int)numbers[0], (int)numbers[1]);
    }

    private static IEnumerable<string> ReadRows(AssetSource place) =>
        Row().Matches(Tiles().Match(ReadText(place)).Groups[1].Value).Select(row => row.Value.Trim('"'));

    private static string ReadText(AssetSource place) => Encoding.UTF8.GetString(place.Bytes);

    [GeneratedRegex("""
        "Tiles":\s*\[([^\]]*)\]
        """)]
    private static partial Regex Tiles();

    [GeneratedRegex("\"[^\"]*\"")]
    private static partial Regex Row();
}
