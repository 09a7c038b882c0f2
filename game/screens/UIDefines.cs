/*
 * Declares a key for each screen and finds the class behind it by name. The fields call the small
 * factories, which fix the type of screen and pass on to Declare; it looks for the business class
 * by reflection and puts a MissingScreen in its place if there is none. All of this happens in the
 * static initialiser, which UIDefinesInit sets off at start through Init. HasView tells the two
 * kinds of key apart without opening anything.
 */
using System.Runtime.CompilerServices;
using Framework.Base;
using Framework.Ui;

namespace Game.Screens;

/// <summary>
/// The keys of all screens. Nearly each opens the view of its name with the business class named after it. One that has no view yet
/// refuses to open, and says so.
/// </summary>
public static class UIDefines
{
    public static readonly UIKey TDGuide_1 = Independent("TDGuide_1", UiLayers.Top);
    public static readonly UIKey DialogPanel = Normal("DialogPanel");
    public static readonly UIKey CommonExpChangePanel = Normal("CommonExpChangePanel");
    /// <summary>
    /// The string counts, not the field: this key looks for TechnologyTreePanelView.
    /// </summary>
    public static readonly UIKey TechnologyTree = Normal("TechnologyTreePanel");
    public static readonly UIKey PropAwardShowUI = Normal("PropAwardShowUI");
    public static readonly UIKey MoveDialogPanel = Normal("MoveDialogPanel");
    public static readonly UIKey NewEnemyInfoPanel = Normal("NewEnemyInfoPanel");
    public static readonly UIKey MainCombatUI = Page("MainCombatUI");
    /// <summary>
    /// An inner screen takes the layer of its mount, from SubScreenLayers, where other screens take
    /// one of UiLayers or none.
    /// </summary>
    public static readonly UIKey SkillDetailDescriptionMount = Inner(
        "SkillDetailDescriptionMount", SkillDetailDescriptionMountLayer.Instance);
    public static readonly UIKey CityBuildPanel = Inner("CityBuildPanel", CityBuildPanelViewLayer.Instance);
    public static readonly UIKey HeroMoveLine = Normal("HeroMoveLine");
    public static readonly UIKey CharacterSimpleInfo = Inner("CharacterSimpleInfo", CharacterInfoMount.Instance);
    public static readonly UIKey AgeTipsPanel = Normal("AgeTipsPanel");
    public static readonly UIKey UnlockTechnologyTip = Normal("UnlockTechnologyTip");
    public static readonly UIKey RoleAddBuff = Normal("RoleAddBuff");
    public static readonly UIKey CardItemTmp = Inner("CardItemTmp", CardItemTmpItemTmpMount.Instance);
    public static readonly UIKey LevelUpAwardPanel = Popup("LevelUpAwardPanel", UiLayers.Normal);
    public static readonly UIKey ItemWarehousePanel = Normal("ItemWarehousePanel");
    public static readonly UIKey CommonConfirmWithFunctionPanel = Normal("CommonConfirmWithFunctionPanel", UiLayers.Top);
    public static readonly UIKey SelfIntroduceChangePanel = Normal("SelfIntroduceChangePanel");
    /// <summary>
    /// Declare adds View to any name, even to one that ends in it, so the class sought here is
    /// CheckUpdateViewView.
    /// </summary>
    public static readonly UIKey CheckUpdateView = Normal("CheckUpdateView");
    /// <summary>
    /// The only key declared as global.
    /// </summary>
    public static readonly UIKey CombatLoading = Independent("CombatLoading", UiLayers.Loading, global: true);
    public static readonly UIKey MapMainUI = Page("MapMainUI");
    public static readonly UIKey GetMaterialFromChapterPanel = Normal("GetMaterialFromChapterPanel");
    public static readonly UIKey TechnologyBuildUpgradeMount = Inner(
        "TechnologyBuildUpgradeMount", TechnologyBuildUpgradeMountLayer.Instance);
    public static readonly UIKey TechnologyInfo = Normal("TechnologyInfo");
    public static readonly UIKey PropUpgradeSkillInfo = Normal("PropUpgradeSkillInfo");
    public static readonly UIKey LevelSelectPanel = Normal("LevelSelectPanel");
    public static readonly UIKey CombatTipInfoPanel = Independent("CombatTipInfoPanel", UiLayers.Popup);
    public static readonly UIKey HeroDescription = Normal("HeroDescription");
    public static readonly UIKey CombatAward = Normal("CombatAward");
    public static readonly UIKey PrinterUIView = Normal("PrinterUIView");
    public static readonly UIKey ShowItemInfoPanel = Normal("ShowItemInfoPanel");
    public static readonly UIKey NewCardFormationPanel = Page("NewCardFormationPanel");
    public static readonly UIKey TaskMainPanel = Normal("TaskMainPanel");
    public static readonly UIKey CityBuildTipMount = Inner("CityBuildTipMount", CityBuildTipMountLayer.Instance);
    /// <summary>
    /// This key and BuildUpgradeSkill are the only ones declared with multinstance.
    /// </summary>
    public static readonly UIKey CommonFlyEffectListUI = Normal("CommonFlyEffectListUI", multinstance: true);
    public static readonly UIKey CardFormationPanel = Normal("CardFormationPanel");
    public static readonly UIKey SingleDialogPanel = Normal("SingleDialogPanel");
    public static readonly UIKey RogueBuffChoose = Normal("RogueBuffChoose");
    public static readonly UIKey PropertyInfoMount = Inner("PropertyInfoMount", PropertyInfoMountLayer.Instance);
    public static readonly UIKey BuildDescriptionPanel = Inner("BuildDescriptionPanel", BuildDescriptionPanelMount.Instance);
    public static readonly UIKey NewCardItemMount = Inner("NewCardItemMount", NewCardItemMountLayer.Instance);
    public static readonly UIKey HeroFomation = Normal("HeroFomation");
    public static readonly UIKey CommonIntroducePanel = Popup("CommonIntroducePanel", UiLayers.Top);
    public static readonly UIKey PlayerNameChangePanel = Normal("PlayerNameChangePanel");
    /// <summary>
    /// The key after this one opens the same view under another name. It is built by hand, since
    /// Declare would look for a class called NoviceMaskViewView.
    /// </summary>
    public static readonly UIKey NewGuidePanel = Popup("NewGuidePanel", UiLayers.Top);

    /// <summary>Points at something in a story, as the guide does elsewhere.</summary>
    public static readonly UIKey NoviceMaskView =
        new("NoviceMaskView", new UiBusinessWrapper<NewGuidePanelView>(), EnumUiType.Independent, UiLayers.Top) { View = "NewGuidePanel" };

    public static readonly UIKey ChapterLevelMapPanel = Normal("ChapterLevelMapPanel");
    public static readonly UIKey HeroControlContainer = Inner("HeroControlContainer", HeroControlContainerMount.Instance);
    public static readonly UIKey Rogue = Normal("Rogue");
    public static readonly UIKey ShowSecondProducingMount = Inner("ShowSecondProducingMount", ShowSecondProducingMountLayer.Instance);
    public static readonly UIKey CardDescriptionPanel = Page("CardDescriptionPanel");
    public static readonly UIKey PlayerInfoPanel = Normal("PlayerInfoPanel");
    public static readonly UIKey TaskComplete = Popup("TaskComplete", UiLayers.Normal);
    public static readonly UIKey RoleReplaceMount = Inner("RoleReplaceMount", RoleReplaceMountLayer.Instance);
    public static readonly UIKey CityMainUI = Page("CityMainUI");
    public static readonly UIKey TowerStartPanel = Page("TowerStartPanel");
    public static readonly UIKey PMPanel = Normal("PMPanel");
    public static readonly UIKey CommonConfirmPanel = Normal("CommonConfirmPanel", UiLayers.Top);
    public static readonly UIKey DataProcessingSubPanel = Normal("DataProcessingSubPanel");
    public static readonly UIKey BuildUpgradeSkill = Normal("BuildUpgradeSkill", multinstance: true);
    public static readonly UIKey DataProcessingCenterUIView = Normal("DataProcessingCenterUIView");
    public static readonly UIKey ShopPanel = Normal("ShopPanel");
    public static readonly UIKey CombatComplete = Normal("CombatComplete");
    public static readonly UIKey ChapterEnd = Normal("ChapterEnd", UiLayers.Top);
    public static readonly UIKey CityBuildInfoMount = Inner("CityBuildInfoMount", CityBuildInfoMountLayer.Instance);
    public static readonly UIKey CardUpgradeMount = Inner("CardUpgradeMount", CardUpgradeMountLayer.Instance);
    public static readonly UIKey RogueGroupState = Normal("RogueGroupState");

    /// <summary>Registers the keys, which their fields alone would do only when one of them is read.</summary>
    public static void Init() => RuntimeHelpers.RunClassConstructor(typeof(UIDefines).TypeHandle);

    /// <summary>Whether the screen can be opened.</summary>
    public static bool HasView(UIKey key) => key.BusinessProvider is not MissingScreen;

    /// <summary>
    /// Without a layer, null goes on to UIKey; the keys that need a certain one, such as the
    /// confirmation panels on Top, name it.
    /// </summary>
    private static UIKey Normal(string name, UiLayer? layer = null, bool multinstance = false) =>
        Declare(name, EnumUiType.Normal, layer, multinstance: multinstance);

    private static UIKey Page(string name) => Declare(name, EnumUiType.Newpage, null);

    /// <summary>
    /// Unlike Normal and Page, a popup has to name its layer, as the keys here use both Normal and
    /// Top.
    /// </summary>
    private static UIKey Popup(string name, UiLayer layer) => Declare(name, EnumUiType.Popup, layer);

    private static UIKey Inner(string name, UiLayer layer) => Declare(name, EnumUiType.Subui, layer);

    private static UIKey Independent(string name, UiLayer layer, bool global = false) =>
        Declare(name, EnumUiType.Independent, layer, global);

    /// <summary>
    /// Runs while the class is being initialised. An exception here would make every later use of
    /// UIDefines fail with a TypeInitializationException, not just the one key.
    /// </summary>
    private static UIKey Declare(string name, EnumUiType type, UiLayer? layer, bool global = false, bool multinstance = false)
    {
        // CardDescriptionPanel leads to Game.Screens.CardDescriptionPanelView. The search is
        // case-sensitive, covers this assembly only and returns null if it finds nothing. So a
        // view that is renamed or moved to another namespace still compiles, but its key turns
        // into a missing screen.
        var business = typeof(UIDefines).Assembly.GetType($"{typeof(UIDefines).Namespace}.{name}View");
        // The wrapper's type argument is known only at run time, so the generic type is closed and
        // created by reflection. The class found must meet the constraints of UiBusinessWrapper,
        // or MakeGenericType throws.
        var provider = business == null
            ? new MissingScreen(name)
            : (IUiBusinessProvider)Activator.CreateInstance(typeof(UiBusinessWrapper<>).MakeGenericType(business))!;
        return new(name, provider, type, layer, global, multinstance);
    }

    /// <summary>
    /// Takes the place of a provider, so that a key without a view can still be declared and
    /// registered. HasView recognises it by its type.
    /// </summary>
    private sealed class MissingScreen(string name) : IUiBusinessProvider
    {
        /// <summary>
        /// Throws only when a business is asked for, so one missing view doesn't keep the other
        /// screens from being registered.
        /// </summary>
        public IUiBusiness Create() => throw new NotImplementedException($"The screen {name} can't open: it has no view file yet");
    }
}

/// <summary>
/// Adds nothing of its own; it closes the generic wrapper over UIDefinesInit.
/// </summary>
public class UIDefinesInitWrapper : ConfigurableComponentWrapper<UIDefinesInit>;

/// <summary>Registers all screens before any of them opens.</summary>
public class UIDefinesInit : ConfigurableComponent
{
    /// <summary>
    /// The builder is initialised before the keys are registered. The static initialiser runs once
    /// at most, so a second start would call InitializeBuilder again but register nothing new, and
    /// neither does Init if a key was read earlier.
    /// </summary>
    public override void OnStart()
    {
        base.OnStart();
        UIBuilder.InitializeBuilder();
        UIDefines.Init();
    }
}
