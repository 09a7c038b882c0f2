namespace Game.Data;

/// <summary>The items that a worker may find in a pile of debris.</summary>
public partial class DebrisPilesAwardEntityGen
{
    /// <summary>Draws an item; the empty item if nothing is found.</summary>
    public void GetExpandAward(out ItemInfo item) =>
        item = WeightedItems.Read(AwardList, hasCounts: true)?.Draw(mayRepeat: true) ?? ItemInfo.Null;

    /// <summary>Whether a worker may find so many of an item.</summary>
    public bool MayHold(ItemInfo wanted) => WeightedItems.Read(AwardList, hasCounts: true)?.MayGive(wanted) == true;
}
