using Game.Data;

namespace Game.Screens;

/// <summary>Writes amounts into the fields of head-up displays, in smaller letters if there are many of them.</summary>
internal static class StockText
{
    /// <summary>The size of the letters, and for how many of them there is room in the field of a stock, and in that of money.</summary>
    private const int Size = 24, Room = 10, MoneyRoom = 6;

    /// <summary>The amount and the limit of an item.</summary>
    public static string Of(ItemDataManager items, int item)
    {
        var text = items.DescribeStock(item);
        return Fit(text, text.Length);
    }

    /// <summary>An amount of coins or diamonds, which have no limit to show.</summary>
    public static string OfMoney(int count)
    {
        var text = Digits.Of(count);
        return Fit(text, text.Length, MoneyRoom);
    }

    /// <param name="text">The text, which may have colours.</param>
    /// <param name="length">The number of its visible letters.</param>
    /// <param name="room">For how many letters the field has room.</param>
    public static string Fit(string text, int length, int room = Room) =>
        length > room ? $"<size={Size * room / length}>{text}</size>" : text;
}
