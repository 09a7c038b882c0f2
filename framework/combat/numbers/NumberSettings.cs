using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>Changes the numbers of all fighters at a place. Not used yet.</summary>
public class CombatNumberModifierWrapper : ConfigurableComponentWrapper<CombatNumberModifier>
{
    public EntityNumberElements Plus;
    public EntityNumberElements Times;
}

public class CombatNumberModifier : ConfigurableComponent<CombatNumberModifierWrapper>;

/// <summary>Settings that create no component.</summary>
public class FormulaRegisterWrapper : SettingsOnlyWrapper
{
    public int Capacity = 256;
}
