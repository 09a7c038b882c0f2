using System.Globalization;

namespace Game.Data;

/// <summary>The experience that the player needs for the next level, and the rewards for reaching it.</summary>
public partial class LevelRewardsEntityGen
{
    /// <summary>The rewards, which are read at the first access.</summary>
    public List<ItemInfo>? toNextRewards;

    public void ConvertReward()
    {
        toNextRewards = [];
        foreach (var entry in toNextReward.Split(';', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = entry.Split(',');
            toNextRewards.Add(new(int.Parse(parts[0], CultureInfo.InvariantCulture), int.Parse(parts[1], CultureInfo.InvariantCulture)));
        }
    }
}

public partial class LevelRewardsDBModelGen
{
    public LevelRewardsEntityGen getLevelData(int level)
    {
        var row = GetData(level) ?? throw new KeyNotFoundException($"There is no level {level} of the player.");
        if (row.toNextRewards == null)
            row.ConvertReward();
        return row;
    }

    /// <summary>All that the player gets for rising from one level to another.</summary>
    public List<ItemInfo> GetRewards(int from, int to) =>
    [
        .. Enumerable.Range(from, to - from).SelectMany(level => getLevelData(level).toNextRewards!)
            .GroupBy(reward => reward.Key).Select(rewards => new ItemInfo(rewards.Key, rewards.Sum(reward => reward.Num))),
    ];

    public bool HaveNextLevel(int currentLevel) => Have(currentLevel + 1);
}
