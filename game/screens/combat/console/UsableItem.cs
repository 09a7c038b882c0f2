using Engine.Entities;
using Framework.World;

namespace Game.Screens;

/// <summary>A card that lies ready in one of the player's slots, as the combat screen and its console see it.</summary>
public sealed class UsableItem
{
    /// <summary>The card itself, a child of the player.</summary>
    public Entity Entity { get; init; }

    /// <summary>The kind of that entity.</summary>
    public int Id { get; init; }

    /// <summary>The type that the card shares with the building that it brings.</summary>
    public int TypeId { get; init; }

    /// <summary>0 while no building of that type stands; then one more than the index of its level.</summary>
    public int Count { get; init; }

    /// <summary>In build energy.</summary>
    public int Cost { get; init; }

    /// <summary>Whether the player has that much.</summary>
    public bool ResourceEnough { get; set; }

    /// <summary>Whether a building of that type stands, which the card then raises.</summary>
    public bool Upgrade { get; init; }

    public EntityDescription? Description { get; init; }

    public EntityData? Data { get; init; }
}
