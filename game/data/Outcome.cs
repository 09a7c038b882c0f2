namespace Game.Data;

/// <summary>A notice: its number in the table with the values for its text, or a complete text.</summary>
public record CommonTipObject(int Type, object[]? Objects)
{
    public const int ReadyText = -1;
}

/// <summary>
/// The answer of a rule to what the player wants. A rule checks, takes and gives as one: either all of that is done, or nothing has
/// changed.
/// </summary>
/// <param name="IsDone">Whether it is done.</param>
/// <param name="Notice">Why it isn't; null if that needs no words.</param>
/// <param name="Got">The items that the player got for it.</param>
public record Outcome(bool IsDone, CommonTipObject? Notice, List<ItemInfo> Got)
{
    public static Outcome Done(params List<ItemInfo> got) => new(true, null, got);

    public static Outcome Refuse() => new(false, null, []);

    public static Outcome Refuse(int tip, params object[] words) => new(false, new(tip, words), []);

    public static Outcome Refuse(string text) => Refuse(CommonTipObject.ReadyText, text);
}
