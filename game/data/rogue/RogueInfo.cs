using System.Globalization;

namespace Game.Data;

/// <summary>The buffs that a card has collected in a run through the breach.</summary>
public class RogueInfo : ISavedRecord<RogueInfo>, IComparable<RogueInfo>
{
    /// <summary>The card's id.</summary>
    public int Key { get; set; }

    public List<int> Buffs = [];

    /// <summary>The buffs that the card gets in the next fight.</summary>
    public List<int> NewBuffs = [];

    /// <summary>The buffs that the card got in the current fight. They aren't saved.</summary>
    public List<int> AddedBuffs = [];

    /// <summary>Reads a text that <see cref="ToString"/> has written; null for any other text. Invalid parts are skipped.</summary>
    public static RogueInfo? Read(string text)
    {
        var parts = text.Split('|');
        if (!Cells.TryRead(parts[0], out int key))
            return null;
        return new()
        {
            Key = key,
            Buffs = parts.Length > 1 ? ReadBuffs(parts[1]) : [],
            NewBuffs = parts.Length > 2 ? ReadBuffs(parts[2]) : [],
        };
    }

    public int CompareTo(RogueInfo? other) => Key.CompareTo(other?.Key ?? 0);

    /// <summary>Notes that the new buffs were applied in the current fight.</summary>
    public void NewBuffAdded() => AddedBuffs.AddRange(NewBuffs);

    /// <summary>Keeps the buffs of the current fight after a victory.</summary>
    public void SaveAddedBuff()
    {
        if (AddedBuffs.Count == 0)
            return;
        Buffs.AddRange(AddedBuffs);
        NewBuffs.Clear();
        AddedBuffs.Clear();
    }

    /// <summary>The text form for saves, such as 101|5-6-|7-.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Key}|{Write(Buffs)}|{Write(NewBuffs)}");

    private static string Write(List<int> buffs) => string.Concat(buffs.Select(buff => $"{buff}-"));

    private static List<int> ReadBuffs(string text) => Cells.ReadNumbers(text.Replace('-', '|'));
}
