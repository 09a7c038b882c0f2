namespace Game.Data;

/// <summary>The city while the player is there. Then it knows more than what is saved of it.</summary>
public interface IRunningCity
{
    /// <summary>The running city; null while the player is elsewhere.</summary>
    static IRunningCity? Current { get; set; }

    /// <summary>Saves the city as it is. False while something is paid for that doesn't exist yet.</summary>
    bool TrySave();

    /// <summary>Puts items into the warehouses, and what has no room there beside them. False if there are no warehouses yet.</summary>
    bool TryStore(List<ItemInfo> items);
}
