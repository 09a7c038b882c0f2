using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>What a place does to the numbers of those who fight there. Nothing reads it yet.</summary>
public class CombatNumberModifierWrapper : ConfigurableComponentWrapper<CombatNumberModifier>
{
    public EntityNumberElements Plus;
    public EntityNumberElements Times;
}

public class CombatNumberModifier : ConfigurableComponent<CombatNumberModifierWrapper>;

/// <summary>It makes no component.</summary>
public class FormulaRegisterWrapper : SettingsOnlyWrapper
{
    public int Capacity = 256;
}
