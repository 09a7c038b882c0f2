using Engine.Machine;
using Engine.Maths;

namespace Game.Data;

/// <summary>Weighted items, of which one is drawn at a time.</summary>
internal sealed class WeightedItems
{
    private readonly List<ItemInfo> _items = [];
    private readonly List<int> _weights = [];

    /// <summary>
    /// Reads entries of id, count and weight, or of id and weight alone. Null if an entry has too few parts. Entries with other errors are
    /// skipped.
    /// </summary>
    public static WeightedItems? Read(string list, bool hasCounts)
    {
        var read = new WeightedItems();
        foreach (var entry in list.Split('|'))
        {
            var parts = entry.Split('-');
            if (parts.Length < (hasCounts ? 3 : 2))
                return null;
            var count = 1;
            var isWhole = Cells.TryRead(parts[0], out int id) && (!hasCounts || Cells.TryRead(parts[1], out count));
            if (!isWhole || !Cells.TryRead(parts[hasCounts ? 2 : 1], out int weight))
                continue;
            read._items.Add(new(id, count));
            read._weights.Add(weight);
        }
        return read;
    }

    /// <summary>Whether so many of an item can be drawn at once.</summary>
    public bool MayGive(ItemInfo wanted) => _items.Exists(item => item.Key == wanted.Key && item.Num >= wanted.Num);

    /// <summary>Draws an item; the empty item if there is none with a weight.</summary>
    public ItemInfo Draw(bool mayRepeat)
    {
        var place = DrawPlace(_weights);
        if (place < 0)
            return ItemInfo.Null;
        if (!mayRepeat)
            _weights[place] = 0;
        return _items[place];
    }

    /// <summary>
    /// Draws an index by its weight, or -1. The seed is the current time, so draws in the same tick of the clock have the same result.
    /// </summary>
    public static int DrawPlace(IReadOnlyList<int> weights)
    {
        SharedRandom.SetSeed((int)GameTime.Clock.UtcNow.ToLocalTime().Ticks);
        var rest = SharedRandom.Next(weights.Sum());
        for (var place = 0; place < weights.Count; place++)
        {
            rest -= weights[place];
            if (rest < 0)
                return place;
        }
        return -1;
    }
}
