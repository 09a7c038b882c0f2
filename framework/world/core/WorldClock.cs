using Engine.Entities;
using Engine.Maths;
using Framework.Base;

namespace Framework.World;

/// <summary>The tick rate of a world.</summary>
public readonly record struct CombatTick : IEntityComponent
{
    /// <summary>The number of ticks in a second.</summary>
    public readonly int Rate;
    /// <summary>The seconds from one tick to the next.</summary>
    public readonly float Delta;

    public CombatTick(int rate)
    {
        Rate = rate;
        Delta = 1f / rate;
    }

    /// <summary>Converts seconds to ticks. Content counts in seconds, but everything inside a world in ticks.</summary>
    public int Convert2Frame(float seconds) => Mathematics.ToInt(Rate * seconds);

    /// <summary>Converts a time limit in seconds to ticks. 0 or less means no limit.</summary>
    public int Convert2Limit(float seconds) => seconds > 0 ? Convert2Frame(seconds) : int.MaxValue;
}

/// <summary>The number of the current tick; 0 before the first.</summary>
public record struct CombatTime(int Frame) : IEntityComponent;

/// <summary>The purpose of a world. Some systems and components are left out of some types.</summary>
public enum CombatRuntimeType
{
    Normal,
    /// <summary>A world that runs ahead of another one, to show what will happen.</summary>
    Simulation,
    RoleTest,
    Presentation,
}

public record struct CombatType(CombatRuntimeType Value) : IEntityComponent;

/// <summary>The node of a world, through which systems find components in the tree above it.</summary>
public sealed class WorldNodeContext(RunnableNode value) : IManagedEntityComponent
{
    public RunnableNode Value { get; } = value;
}

/// <summary>The entity that the player controls: the team of a fight, or the owner of the city. Empty if there is none.</summary>
public record struct MainPlayerComponent(Entity Value) : IEntityComponent;
