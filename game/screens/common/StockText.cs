using Game.Data;

namespace Game.Screens;

/// <summary>Writes amounts into the fields of head-up displays, in smaller letters if there are many of them.</summary>
internal static class StockText
{
    /// <summary>The size of the letters, and for how many of them a field has room.</summary>
    private const int Size = 24, Room = 10;

    /// <summary>The amount and the limit of an item.</summary>
    public static string Of(ItemDataManager items, int item)
    {
        var text = items.DescribeStock(item);
        return Fit(text, text.Length);
    }

    /// <param name="text">The text, which may have colours.</param>
    /// <param name="length">The number of its visible letters.</param>
    public static string Fit(string text, int length) => length > Room ? $"<size={Size * Room / length}>{text}</size>" : text;
}
