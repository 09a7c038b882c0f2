using Engine.Content;
using Engine.Objects;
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

/// <summary>The names that authors see for the numbers of fighters. Tools read it, and nothing else does.</summary>
public class EntityNumberDefinitionAsset : ScriptableAsset
{
    /// <summary>The file with the declarations of the numbers.</summary>
    public string CodePath = "Runtime/Framework/CombatSystem/Number/EntityNumberDefinition";
    public Definition[] Definitions = [];

    [Authored]
    public class Definition
    {
        public string Key = "";
        public string Display = "";
    }
}
