using Engine.Entities;

namespace Framework.World;

public interface ICombatSystem;

/// <summary>Runs once a frame, before the ticks that are due.</summary>
public interface IInputUpdate
{
    void InputUpdate();
}

/// <summary>Runs once a frame, after the ticks that were due, also while the world is paused.</summary>
public interface IRenderUpdate
{
    void RenderUpdate();
}

/// <summary>
/// A managed system that runs on the main thread: for what is shown, for the player's hand, and for the rules of a map. It creates its
/// queries in its create step, and updates once a tick.
/// </summary>
public abstract unsafe class CombatSystem : WorldSystem, ICombatSystem
{
    /// <summary>A number for the system's own use.</summary>
    public int SystemId { get; set; }

    public CombatWorld World { get; internal set; } = null!;

    public CombatTime Time => World.Time;

    public CombatTick Tick => World.Tick;

    /// <summary>The world's nodes; empty before the first tick.</summary>
    public EntityNodeStorage Nodes => World.Values->Nodes;

    /// <inheritdoc cref="Nodes"/>
    public EntityAccessor Accessor => World.Values->Accessor;

    /// <summary>For work before the first system of the group. No group asks for it yet.</summary>
    public virtual void BeforeGroupUpdate() { }

    /// <summary>For work behind the last system of the group. No group asks for it yet.</summary>
    public virtual void AfterGroupUpdate() { }

    public static ComponentType RW<T>() => ComponentType.ReadWrite<T>();

    public static ComponentType RO<T>() => ComponentType.ReadOnly<T>();

    public static ComponentType EX<T>() => ComponentType.Excluded<T>();
}

/// <summary>A system that reads its settings from the wrapper that made it.</summary>
public abstract class CombatSystem<TWrapper> : CombatSystem, IConfiguredSystem where TWrapper : ICombatSystemWrapper
{
    public TWrapper data = default!;

    void IConfiguredSystem.Configure(ICombatSystemWrapper settings) => data = (TWrapper)settings;
}

/// <summary>A system that takes its settings from the wrapper that made it.</summary>
internal interface IConfiguredSystem
{
    void Configure(ICombatSystemWrapper settings);
}
