namespace Game.Screens;

/// <summary>The experience that a card got for a won fight, as the result shows it.</summary>
public class CompleteAddExpItemData
{
    /// <summary>The card's id.</summary>
    public int Key;

    /// <summary>The card's experience before, as a part of what the next level needs.</summary>
    public float Start;

    /// <summary>The card's experience now, as a part of what the next level needs.</summary>
    public float End;

    /// <summary>The number of gained levels.</summary>
    public int AddLevel;

    /// <summary>The amount of gained experience.</summary>
    public int ExpCount;

    /// <summary>Whether the card already had enough experience for the next level before, or had no next level.</summary>
    public bool isMax;
}
