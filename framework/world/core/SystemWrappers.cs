using Engine.Content;
using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>The authored settings of a system, which create it when the world is initialised.</summary>
[Authored]
public interface ICombatSystemWrapper
{
    bool Enabled { get; }

    /// <summary>Whether <see cref="CreateUnmanaged"/> makes the system, and not <see cref="Create"/>.</summary>
    bool Unmanaged { get; }

    CombatSystem? Create();
    SystemHandle CreateUnmanaged(EntityWorld world);
}

/// <summary>Decides which types of worlds get a system or a component.</summary>
public interface ICombatRuntimeTypeFilter
{
    bool CanRun(CombatRuntimeType type);
}

/// <summary>A system wrapper that adds components to the world's singleton.</summary>
public interface ISingletonArchetypeBuilder
{
    void BuildArchetype(List<ComponentType> types);
}

/// <summary>The wrappers of a group's systems, in the order in which they update.</summary>
public class CombatSystemList : PolySerializedList<ICombatSystemWrapper>;

/// <summary>The settings of a managed system.</summary>
public abstract class CombatSystemWrapper : ICombatSystemWrapper
{
    /// <summary>Whether worlds get the system.</summary>
    public bool m_Enabled = true;

    public bool Enabled => m_Enabled;

    public bool Unmanaged => false;

    /// <summary>Creates the system; null if the wrapper only carries settings.</summary>
    public abstract CombatSystem? Create();

    public SystemHandle CreateUnmanaged(EntityWorld world) => throw new NotSupportedException($"{GetType().Name} makes a managed system.");
}

/// <summary>Creates a system and passes these settings to it, if it takes any.</summary>
public abstract class CombatSystemWrapper<T> : CombatSystemWrapper where T : CombatSystem, new()
{
    public override CombatSystem Create()
    {
        var system = MakeSystem();
        (system as IConfiguredSystem)?.Configure(this);
        return system;
    }

    /// <summary>Makes the system without its settings.</summary>
    protected virtual T MakeSystem() => new();
}

/// <summary>The settings of an unmanaged system, which lies in the world's memory.</summary>
public abstract class UnmanagedCombatSystemWrapper : ICombatSystemWrapper
{
    /// <summary>Whether worlds get the system.</summary>
    public bool m_Enabled = true;

    public bool Enabled => m_Enabled;

    public virtual bool Unmanaged => true;

    public virtual CombatSystem? Create() => null;

    public abstract SystemHandle CreateUnmanaged(EntityWorld world);
}

/// <summary>Creates a system. Settings reach it as static parameters before its create step, or are written into it right after.</summary>
public abstract class UnmanagedCombatSystemWrapper<T> : UnmanagedCombatSystemWrapper where T : unmanaged, IUnmanagedSystem
{
    public override SystemHandle CreateUnmanaged(EntityWorld world)
    {
        InitializeParameter();
        var system = world.Add<T>();
        UpdateData(ref world.Get<T>(system));
        ClearParameter();
        return system;
    }

    /// <summary>Sets the static parameters that the system's create step reads.</summary>
    protected virtual void InitializeParameter() { }

    /// <summary>Writes settings into the new system.</summary>
    protected virtual void UpdateData(ref T system) { }

    protected virtual void ClearParameter() { }
}

public static class WrapperHelper
{
    /// <summary>Adds a component, or the element type of a buffer, to those of an archetype.</summary>
    public static void Attach<T>(this List<ComponentType> types)
    {
        if (!types.Contains(ComponentType.ReadWrite<T>()))
            types.Add(ComponentType.ReadWrite<T>());
    }
}
