using System.Globalization;
using Engine.Maths;

namespace Game.Data;

/// <summary>Reads cells that contain several numbers.</summary>
internal static class Cells
{
    /// <summary>The integers between "|" characters. Anything else is skipped.</summary>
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

    /// <summary>The first two integers of an entry such as 30000-12, or null.</summary>
    public static int2? ReadPair(string entry)
    {
        var parts = entry.Split('-');
        return parts.Length >= 2 && TryRead(parts[0], out int first) && TryRead(parts[1], out int second) ? new(first, second) : null;
    }

    /// <summary>An item with its amount; the empty item if the cell is invalid.</summary>
    public static ItemInfo ReadItem(string cell) => ReadPair(cell) is { } item ? new(item.x, item.y) : ItemInfo.Null;

    public static bool TryRead(string text, out int number) => int.TryParse(text, CultureInfo.InvariantCulture, out number);

    /// <summary>The numbers between commas, up to the first invalid one.</summary>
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
