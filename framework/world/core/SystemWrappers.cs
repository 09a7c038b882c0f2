using Engine.Content;
using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>The authored settings of one system, which make it when its world is initialised.</summary>
[Authored]
public interface ICombatSystemWrapper
{
    bool Enabled { get; }

    /// <summary>Which of the two below makes the system.</summary>
    bool Unmanaged { get; }

    CombatSystem? Create();
    SystemHandle CreateUnmanaged(EntityWorld world);
}

/// <summary>Leaves a system or a component out of some kinds of worlds.</summary>
public interface ICombatRuntimeTypeFilter
{
    bool CanRun(CombatRuntimeType type);
}

/// <summary>A system wrapper whose system keeps something on the world's singleton.</summary>
public interface ISingletonArchetypeBuilder
{
    void BuildArchetype(List<ComponentType> types);
}

/// <summary>The wrappers of a group's systems, in the order in which they update.</summary>
public class CombatSystemList : PolySerializedList<ICombatSystemWrapper>;

/// <summary>The settings of a system that is an object.</summary>
public abstract class CombatSystemWrapper : ICombatSystemWrapper
{
    /// <summary>Whether worlds get the system.</summary>
    public bool m_Enabled = true;

    public bool Enabled => m_Enabled;

    public bool Unmanaged => false;

    /// <summary>Null where the wrapper only carries settings.</summary>
    public abstract CombatSystem? Create();

    public SystemHandle CreateUnmanaged(EntityWorld world) => throw new NotSupportedException($"{GetType().Name} makes a managed system.");
}

/// <summary>Makes a system and hands it these settings, if it takes any.</summary>
public abstract class CombatSystemWrapper<T> : CombatSystemWrapper where T : CombatSystem, new()
{
    public override CombatSystem Create()
    {
        var system = new T();
        (system as IConfiguredSystem)?.Configure(this);
        return system;
    }
}

/// <summary>The settings of a system that is a value in the world's memory.</summary>
public abstract class UnmanagedCombatSystemWrapper : ICombatSystemWrapper
{
    /// <summary>Whether worlds get the system.</summary>
    public bool m_Enabled = true;

    public bool Enabled => m_Enabled;

    public virtual bool Unmanaged => true;

    public virtual CombatSystem? Create() => null;

    public abstract SystemHandle CreateUnmanaged(EntityWorld world);
}

/// <summary>Makes a system. Settings reach it before its create step, as static parameters, or right after it.</summary>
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

    /// <summary>Writes what the create step reads into the static parameters of the system.</summary>
    protected virtual void InitializeParameter() { }

    /// <summary>Writes into the new system itself.</summary>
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
