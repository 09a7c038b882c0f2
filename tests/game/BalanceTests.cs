namespace Game.Tests;

/// <summary>One level of each chapter stands for all; <c>tools/balance</c> plays the others.</summary>
public sealed class BalanceTests
{
    [Fact]
    public void A_level_is_won_at_the_second_try_by_whoever_thinks_and_lost_by_whoever_does_nothing()
    {
        using var fights = new PlainFights();
        foreach (var name in new[] { "1-2/1", "2-3/1", "3-1/1" })
        {
            var level = fights.Find(name);
            Assert.False(fights.Play(level, PlainPlayer.Idle, 0).IsWon, name);
            Assert.True(fights.Play(level, PlainPlayer.Thoughtful, 0).IsWon || fights.Play(level, PlainPlayer.Thoughtful, 1).IsWon, name);
        }
    }
}
