/*
 * Gives each mount that can host an inner screen a layer type of its own, with one shared
 * instance. UIDefines passes these instances to the keys of its inner screens, and the string
 * handed to UiLayer names the mount.
 */
using Framework.Ui;

namespace Game.Screens;

/// <summary>A mount in the view of the screen that hosts another one.</summary>
public abstract class SubScreenLayer<T>(string mount) : UiLayer(mount) where T : new()
{
    /// <summary>
    /// A generic class has its static members once for each type argument. Since each layer passes
    /// itself as T, each gets its own instance; a class that passed another one would share that
    /// one's.
    /// </summary>
    public static T Instance { get; } = new();
}

public class SkillDetailDescriptionMountLayer() : SubScreenLayer<SkillDetailDescriptionMountLayer>("SkillDetailDescriptionMountLayer");
/// <summary>
/// The mount's name is independent of the class name, so renaming the class leaves it as it is.
/// </summary>
public class CityBuildPanelViewLayer() : SubScreenLayer<CityBuildPanelViewLayer>("CityBuildPanelMount");
public class CharacterInfoMount() : SubScreenLayer<CharacterInfoMount>("CharacterInfoMount");
public class CardItemTmpItemTmpMount() : SubScreenLayer<CardItemTmpItemTmpMount>("CardItemTmpMount");
public class TechnologyBuildUpgradeMountLayer() : SubScreenLayer<TechnologyBuildUpgradeMountLayer>("TechnologyBuildUpgradeMountLayer");
public class CityBuildTipMountLayer() : SubScreenLayer<CityBuildTipMountLayer>("CityBuildTipMountLayer");
public class PropertyInfoMountLayer() : SubScreenLayer<PropertyInfoMountLayer>("PropertyInfoMountLayer");
public class BuildDescriptionPanelMount() : SubScreenLayer<BuildDescriptionPanelMount>("BuildDescriptionMount");
public class NewCardItemMountLayer() : SubScreenLayer<NewCardItemMountLayer>("NewCardItemMountLayer");
public class HeroControlContainerMount() : SubScreenLayer<HeroControlContainerMount>("HeroControlMount");
public class ShowSecondProducingMountLayer() : SubScreenLayer<ShowSecondProducingMountLayer>("ShowSecondProducingMountLayer");
public class RoleReplaceMountLayer() : SubScreenLayer<RoleReplaceMountLayer>("RoleReplaceMountLayer");
public class CityBuildInfoMountLayer() : SubScreenLayer<CityBuildInfoMountLayer>("CityBuildInfoMountLayer");
public class CardUpgradeMountLayer() : SubScreenLayer<CardUpgradeMountLayer>("CardUpgradeMountLayer");
