using System.Globalization;
using Engine.Maths;

namespace Game.Data;

/// <summary>Reads the numbers in cells that hold lists of them.</summary>
internal static class Cells
{
    /// <summary>The whole numbers between "|". Whatever else stands there is left out.</summary>
    public static List<int> ReadNumbers(string cell)
    {
        var numbers = new List<int>();
        foreach (var entry in cell.Split('|'))
        {
            if (TryRead(entry, out int number))
                numbers.Add(number);
        }
        return numbers;
    }

    /// <summary>The first two whole numbers of an entry such as 30000-12; null where they aren't there.</summary>
    public static int2? ReadPair(string entry)
    {
        var parts = entry.Split('-');
        return parts.Length >= 2 && TryRead(parts[0], out int first) && TryRead(parts[1], out int second) ? new(first, second) : null;
    }

    /// <summary>An item with its count; the empty one where it isn't there.</summary>
    public static ItemInfo ReadItem(string cell) => ReadPair(cell) is { } item ? new(item.x, item.y) : ItemInfo.Null;

    public static bool TryRead(string text, out int number) => int.TryParse(text, CultureInfo.InvariantCulture, out number);

    /// <summary>The numbers between commas, up to the first that is none.</summary>
    public static List<float> ReadPlace(string cell)
    {
        var place = new List<float>();
        foreach (var part in cell.Split(','))
        {
            if (!float.TryParse(part, NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
                break;
            place.Add(number);
        }
        return place;
    }
}
