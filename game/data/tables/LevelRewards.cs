using System.Globalization;

namespace Game.Data;

/// <summary>What the player needs for the next level, and gets for it.</summary>
public partial class LevelRewardsEntityGen
{
    /// <summary>Read when the level is first asked for.</summary>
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

    public bool HaveNextLevel(int currentLevel) => Have(currentLevel + 1);
}
