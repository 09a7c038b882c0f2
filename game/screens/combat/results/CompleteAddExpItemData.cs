namespace Game.Screens;

/// <summary>What a won fight gave to a card, as the result shows it.</summary>
public class CompleteAddExpItemData
{
    /// <summary>The card's id.</summary>
    public int Key;

    /// <summary>How full the card's experience was before, from 0 to 1.</summary>
    public float Start;

    /// <summary>How full it is now, on the level that the card has reached.</summary>
    public float End;

    /// <summary>Levels gained.</summary>
    public int AddLevel;

    /// <summary>Experience gained.</summary>
    public int ExpCount;

    /// <summary>The card had its highest level already.</summary>
    public bool isMax;
}
