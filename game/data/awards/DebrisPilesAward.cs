namespace Game.Data;

/// <summary>What a worker may find in a heap of debris.</summary>
public partial class DebrisPilesAwardEntityGen
{
    /// <summary>The empty item where nothing is found.</summary>
    public void GetExpandAward(out ItemInfo item) =>
        item = WeightedItems.Read(AwardList, hasCounts: true)?.Draw(mayRepeat: true) ?? ItemInfo.Null;
}
