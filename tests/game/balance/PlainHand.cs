namespace Game.Tests;

/// <summary>The cards that a player has when he comes to a level.</summary>
/// <param name="Owned">All of them.</param>
/// <param name="Trained">The six that he has raised.</param>
public sealed record PlainHand(List<int> Owned, List<TrainedCard> Trained)
{
    /// <summary>A pulse and arrows, and what others like better: a wall that holds enemies, and light for the strongest.</summary>
    private static readonly int[] Slowing = [2005, 2014], Holding = [2006, 2004];

    /// <summary>The same for whoever has raised the wall and the light, as far as he has them.</summary>
    public PlainHand Hold()
    {
        var gone = Slowing.Where(card => Trained.Exists(member => member.Card == card));
        var come = Holding.Where(card => Owned.Contains(card) && !Trained.Exists(member => member.Card == card));
        var swaps = gone.Zip(come).ToDictionary();
        return this with
        {
            Trained = Trained.ConvertAll(member => member with { Card = swaps.GetValueOrDefault(member.Card, member.Card) }),
        };
    }
}
