using Engine.Content;
using Framework.Base;

namespace Framework.World;

/// <summary>Settings for nodes of worlds that make no component.</summary>
public abstract class SettingsOnlyWrapper : ConfigurableComponentWrapper
{
    public override IConfigurableComponent Create() => null!;
}

/// <summary>Components that the kinds of some categories get or lose. Nothing reads them yet.</summary>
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

/// <summary>It makes no system.</summary>
public class CombatSnapGenerationSystemWrapper : CombatSystemWrapper
{
    public override CombatSystem? Create() => null;
}

/// <summary>What a kind would like to hear of the world. Nothing reads it yet.</summary>
public class SystemEventListenerWrapper : ControllerWrapper
{
    public SystemEventMask Listen;

    /// <summary>In percent.</summary>
    public float Probability = 100;
    public EntityFilterCombinationAssetReference? Filter;
}
