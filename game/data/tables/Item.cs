namespace Game.Data;

public partial class ItemEntityGen
{
    /// <summary>The ingredients of the item; null if it can't be made.</summary>
    public List<ItemInfo>? GetSynthesisList() =>
        Synthesis.Length == 0 ? null : [.. Synthesis.Split('|').Where(entry => Cells.ReadPair(entry) != null).Select(Cells.ReadItem)];
}

public partial class ItemDBModelGen
{
    /// <summary>Reads a list of items such as 30003,60;30004,120.</summary>
    public static List<ItemInfo> ReadResItemByString(string cell)
    {
        var items = new List<ItemInfo>(4);
        if (cell is "" or "null")
            return items;
        foreach (var entry in cell.Split(';', '|'))
        {
            var parts = entry.Split(',');
            if (parts.Length != 2 || !Cells.TryRead(parts[0], out int id) || !Cells.TryRead(parts[1], out int count))
                throw new FormatException("Item列表配置出现错误，可能没有按照格式配表，请排查");
            items.Add(new(id, count));
        }
        return items;
    }
}
