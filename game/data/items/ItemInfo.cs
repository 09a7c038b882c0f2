using Framework.Base;

namespace Game.Data;

/// <summary>An item and its amount.</summary>
public record struct ItemInfo(int Key, int Num) : IDataElement<int>, IComparer<ItemInfo>
{
    /// <summary>The empty item.</summary>
    public static readonly ItemInfo Null;

    public ItemInfo(int key) : this(key, 0) { }

    /// <summary>Reads a text that <see cref="ToString"/> has written. For any other text both numbers are -1.</summary>
    public ItemInfo(string text) : this(-1, -1)
    {
        if (Cells.ReadPair(text) is { } read)
            (Key, Num) = (read.x, read.y);
    }

    public readonly int Compare(ItemInfo x, ItemInfo y) => x.Key.CompareTo(y.Key);

    public override readonly string ToString() => $"{Key}-{Num}";
}
