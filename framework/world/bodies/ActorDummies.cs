using Engine.Entities;

namespace Framework.World;

/// <summary>The points of an actor that others aim at or shoot from.</summary>
public struct ActorStaticDummies : IEntityComponent
{
    public ActorStaticDummy Head;
    public ActorStaticDummy Chest;
    public ActorStaticDummy Shoot;

    public readonly ActorStaticDummy this[ActorStaticDummyType type] => Get(type);

    public readonly ActorStaticDummy Get(ActorStaticDummyType type) => type switch
    {
        ActorStaticDummyType.Head => Head,
        ActorStaticDummyType.Chest => Chest,
        ActorStaticDummyType.Shoot => Shoot,
        _ => default,
    };
}

/// <summary>Marks the entity of a player.</summary>
public struct PlayerComponent : IEntityComponent;

/// <summary>Marks what the player can interact with.</summary>
public struct Interactable : IEntityComponent;
