using Engine.Entities;
using Framework.World;

namespace Game.Modes;

/// <summary>A card in one of the player's slots, as the combat screen and its console show it.</summary>
public sealed class UsableItem
{
    /// <summary>The card's entity, a child of the player's.</summary>
    public Entity Entity { get; init; }

    /// <summary>The id of the entity's kind.</summary>
    public int Id { get; init; }

    /// <summary>The type id, which is also that of the card's building.</summary>
    public int TypeId { get; init; }

    /// <summary>The card's unit, which may have fallen; null before it was built.</summary>
    public Entity Unit { get; init; }

    /// <summary>The number of stars that the unit has; 0 if it doesn't live.</summary>
    public int Count { get; init; }

    /// <summary>Whether the unit has fallen. A hero comes back by himself, and his card can't be played until then.</summary>
    public bool HasFallen => Unit != Entity.Null && Count == 0;

    /// <summary>The seconds until a fallen hero comes back; 0 for all others.</summary>
    public int SecondsToReturn { get; set; }

    /// <summary>The price in build energy.</summary>
    public int Cost { get; init; }

    /// <summary>Whether the player can pay the price.</summary>
    public bool ResourceEnough { get; set; }

    /// <summary>Whether the unit lives and the card would give it another star.</summary>
    public bool Upgrade { get; init; }

    public EntityDescription? Description { get; init; }

    public EntityData? Data { get; init; }
}
