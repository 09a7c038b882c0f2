/*
 * Plays each easy level outside the rogue ones with an idle and a thoughtful player, and gathers
 * what breaks the rule, so that one run names all wrong levels.
 */
using Game.Data;

namespace Game.Tests;

/// <summary>What holds in every level, however its numbers are tuned; <c>tools/balance</c> says by how much.</summary>
public sealed class BalanceTests
{
    [Fact]
    public void Each_level_is_won_at_the_second_try_by_whoever_thinks_and_lost_by_whoever_does_nothing()
    {
        using var fights = new PlainFights();
        var wrong = new List<string>();
        foreach (var level in fights.Levels.FindAll(level => level is { LevelDifficulty: (int)LevelDifficulty.Easy, IsRogue: false }))
        {
            if (fights.Play(level, PlainPlayer.Idle, 0).IsWon)
                wrong.Add($"{level.Name} is won by doing nothing");
            // The last argument, 0 or 1, tells the tries apart; the second is fought only after a
            // lost first.
            if (!fights.Play(level, PlainPlayer.Thoughtful, 0).IsWon && !fights.Play(level, PlainPlayer.Thoughtful, 1).IsWon)
                wrong.Add($"{level.Name} is lost twice with thought");
        }
        Assert.Empty(wrong);
    }
}
