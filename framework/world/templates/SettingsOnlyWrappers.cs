using Engine.Content;
using Framework.Base;

namespace Framework.World;

/// <summary>Settings for a world's node that create no component.</summary>
public abstract class SettingsOnlyWrapper : ConfigurableComponentWrapper
{
    public override IConfigurableComponent Create() => null!;
}

/// <summary>Components that are added to or removed from kinds with certain classifications. Not used yet.</summary>
public class EntityTemplateManagerWrapper : SettingsOnlyWrapper
{
    public int Capacity = 256;
    public ComponentAdditionItem[] Exclusion = [];
    public ComponentAdditionItem[] Additions = [];
}

[Authored]
public class ComponentAdditionItem
{
    public EntityClassifyFilterList Filters = [];
    public EntityComponentList Components = [];
}

public class UnmanagedEntityDataManagerWrapper : SettingsOnlyWrapper
{
    public int Capacity = 256;
}

public class SystemEventManagerWrapper : SettingsOnlyWrapper
{
    public int Capacity = 16;
}

/// <summary>Settings that create no system.</summary>
public class CombatSnapGenerationSystemWrapper : CombatSystemWrapper
{
    public override CombatSystem? Create() => null;
}

/// <summary>The events of the world that a kind listens to. Not used yet.</summary>
public class SystemEventListenerWrapper : ControllerWrapper
{
    public SystemEventMask Listen;

    /// <summary>The probability in percent.</summary>
    public float Probability = 100;
    public EntityFilterCombinationAssetReference? Filter;
}
