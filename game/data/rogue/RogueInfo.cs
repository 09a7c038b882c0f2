using System.Globalization;
using Framework.Base;

namespace Game.Data;

/// <summary>The buffs that a card has collected in a run through the breach.</summary>
public class RogueInfo : IDataElement<int>, IComparable<RogueInfo>
{
    /// <summary>The card's id.</summary>
    public int Key { get; set; }

    public List<int> Buffs = [];

    /// <summary>Buffs that the card gets in the next fight.</summary>
    public List<int> NewBuffs = [];

    /// <summary>Buffs that the card has got in the present fight. They aren't saved.</summary>
    public List<int> AddedBuffs = [];

    /// <summary>Null where the text was never written by <see cref="ToString"/>. Parts that are no numbers are left out.</summary>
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

    /// <summary>The new buffs are at work in the present fight.</summary>
    public void NewBuffAdded() => AddedBuffs.AddRange(NewBuffs);

    /// <summary>The fight was won: the card keeps what it has got there.</summary>
    public void SaveAddedBuff()
    {
        if (AddedBuffs.Count == 0)
            return;
        Buffs.AddRange(AddedBuffs);
        NewBuffs.Clear();
        AddedBuffs.Clear();
    }

    /// <summary>As it is saved, such as 101|5-6-|7-.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Key}|{Write(Buffs)}|{Write(NewBuffs)}");

    private static string Write(List<int> buffs) => string.Concat(buffs.Select(buff => $"{buff}-"));

    private static List<int> ReadBuffs(string text) => Cells.ReadNumbers(text.Replace('-', '|'));
}
