using Engine.Entities;
using Engine.Maths;
using Framework.Base;

namespace Framework.World;

/// <summary>How fast a world ticks.</summary>
public readonly record struct CombatTick : IEntityComponent
{
    /// <summary>Ticks in a second.</summary>
    public readonly int Rate;
    /// <summary>Seconds from one tick to the next.</summary>
    public readonly float Delta;

    public CombatTick(int rate)
    {
        Rate = rate;
        Delta = 1f / rate;
    }

    /// <summary>Nothing inside a world counts in seconds: what content says in seconds goes through here.</summary>
    public int Convert2Frame(float seconds) => Mathematics.ToInt(Rate * seconds);

    /// <summary>The same for a limit, which 0 or less takes away.</summary>
    public int Convert2Limit(float seconds) => seconds > 0 ? Convert2Frame(seconds) : int.MaxValue;
}

/// <summary>The number of the current tick; 0 before the first.</summary>
public record struct CombatTime(int Frame) : IEntityComponent;

/// <summary>What a world is for. Some systems and components are left out of some kinds.</summary>
public enum CombatRuntimeType
{
    Normal,
    /// <summary>A world that runs ahead beside another one.</summary>
    Simulation,
    RoleTest,
    Presentation,
}

public record struct CombatType(CombatRuntimeType Value) : IEntityComponent;

/// <summary>The node of a world, for systems that look for something in the tree above it.</summary>
public sealed class WorldNodeContext(RunnableNode value) : IManagedEntityComponent
{
    public RunnableNode Value { get; } = value;
}

/// <summary>The entity that the player plays as: the team of a fight, the owner of the city. Empty while there is none.</summary>
public record struct MainPlayerComponent(Entity Value) : IEntityComponent;
