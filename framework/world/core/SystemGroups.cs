using Engine.Content;
using Engine.Entities;
using Framework.Base;

namespace Framework.World;

/// <summary>The authored systems of one group. Worlds update their groups in the order of these wrappers.</summary>
[Authored]
public interface ICombatSystemGroupWrapper
{
    bool Enabled { get; }
    IList<ICombatSystemWrapper> Systems { get; }
    CombatSystemGroup? Create();
}

public class CombatSystemGroupList : PolySerializedList<ICombatSystemGroupWrapper>;

public abstract class CombatSystemGroupWrapper : ICombatSystemGroupWrapper
{
    /// <summary>Whether worlds get the group.</summary>
    public bool m_Enabled = true;

    public CombatSystemList systems = [];

    public bool Enabled => m_Enabled;

    public IList<ICombatSystemWrapper> Systems => systems;

    public abstract CombatSystemGroup? Create();
}

public abstract class CombatSystemGroupWrapper<T> : CombatSystemGroupWrapper where T : CombatSystemGroup, new()
{
    public override CombatSystemGroup Create() => new T { data = this };
}

public interface ICombatSystemGroup;

/// <summary>Systems that update one after another, in the order of their wrappers.</summary>
public abstract class CombatSystemGroup : SystemGroup, ICombatSystemGroup
{
    public ICombatSystemGroupWrapper data = null!;

    /// <summary>Appends an item for each system that a world of this kind gets.</summary>
    public void GenerateSystems(ICollection<SysItem> items, CombatRuntimeType type)
    {
        foreach (var wrapper in data.Systems)
        {
            if (wrapper is { Enabled: true } && (wrapper is not ICombatRuntimeTypeFilter filter || filter.CanRun(type)))
                items.Add(new(this, wrapper));
        }
    }
}

/// <summary>A system that a world is to have. The system itself is set once it was made, if it is managed.</summary>
public sealed class SysItem(CombatSystemGroup group, ICombatSystemWrapper wrapper)
{
    public CombatSystemGroup Group { get; } = group;
    public ICombatSystemWrapper Wrapper { get; } = wrapper;
    public CombatSystem? System { get; set; }
}

public class CombatInitializeGroup : CombatSystemGroup;
public class CombatInputGroup : CombatSystemGroup;
public class CombatSimulationGroup : CombatSystemGroup;
public class CombatPresentationGroup : CombatSystemGroup;
public class CombatOutputGroup : CombatSystemGroup;

public class CombatInitializeGroupWrapper : CombatSystemGroupWrapper<CombatInitializeGroup>;
public class CombatInputGroupWrapper : CombatSystemGroupWrapper<CombatInputGroup>;
public class CombatSimulationGroupWrapper : CombatSystemGroupWrapper<CombatSimulationGroup>;
public class CombatPresentationGroupWrapper : CombatSystemGroupWrapper<CombatPresentationGroup>;
public class CombatOutputGroupWrapper : CombatSystemGroupWrapper<CombatOutputGroup>;
