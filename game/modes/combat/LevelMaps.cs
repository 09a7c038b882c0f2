/*
 * Declares what levels are built from: a component that puts one map into a scene, the settings of
 * a tower-defence map, a level node with its asset types, and markers for enemy origins. Only the
 * single map does work of its own: its wrapper names the map as an asset, and OnStart reads that
 * map's info and attaches a node made from it. The other types mostly carry data or tell by their
 * type alone what they are.
 */
using Engine.Content;
using Engine.Drawing;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Game.Modes;

public class LevelSingleCombatWrapper : ConfigurableComponentWrapper<LevelSingleCombat>, IAssetCollector
{
    public MapNodeAssetReference? map;

    /// <summary>
    /// OnStart only reads the map's info and doesn't load it, so the map has to be named here.
    /// </summary>
    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [map]);
}

/// <summary>Adds a single map to its scene.</summary>
public class LevelSingleCombat : ConfigurableComponent<LevelSingleCombatWrapper>
{
    private MapNode _map = null!;

    public override void OnStart()
    {
        base.OnStart();
        // Checked before the node is made, so a missing map stops the start with nothing added to
        // the scene.
        var info = ConfigsManager.Instance.Read<MapNodeInfo>(data.map.GetAssetIdentity())
            ?? throw new InvalidOperationException("The scene's map isn't loaded.");
        // The type decides which components and systems take part: Normal admits the tower-defence
        // settings below, while those for testing heroes refuse it.
        _map = new(InstanceIDHelper.Get, info, CombatRuntimeType.Normal);
        Context.AddComponent(_map);
    }
}

public class TowerDefenceMapMainWrapper : ConfigurableComponentWrapper<TowerDefenceMapMain>, ICombatRuntimeTypeFilter, IAssetCollector
{
    public string? MainUI;
    public int MaxWave = 10;
    public int InitBuildResource;
    public int WaveBuildResource = 6;
    public int BuildResourceLimit = 6;
    public int BuildResourceMax = 6;
    public int StartBuildRefreshTimes;
    public int WaveBuildRefreshTimes = 2;
    public int WaveBuildRefreshTimesLimit = 6;
    public int AutoPickupDropTime = 5;
    public List<EntityDataAssetReference> Props = [];
    public List<EntityDataAssetReference> Builds = [];
    public List<AssetReference<Sprite>> StateImgs = [];
    public AppearanceAssetReference? UI_3D;
    public AppearanceAssetReference? BaseModel;
    public AppearanceAssetReference? HeroModel;
    public EntityFilterCombinationAssetReference? PropRefreshFilter;
    public int PropCountLimit = 6;
    public float DelayMoveTime = -1;
    public float3 HeroMovePos;

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    /// <summary>
    /// The single references may be unset and are then passed on as null. MainUI is a plain name
    /// and isn't collected.
    /// </summary>
    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, [UI_3D, PropRefreshFilter, BaseModel, HeroModel, .. Props, .. Builds, .. StateImgs]);
}

/// <summary>Holds the settings of a tower-defence map. Their assets are loaded with it.</summary>
public class TowerDefenceMapMain : ConfigurableComponent<TowerDefenceMapMainWrapper>;

/// <summary>Creates no system. It exists only because the system lists of some worlds contain it.</summary>
public class TowerDefenceMapMainSystemWrapper : CombatSystemWrapper, ICombatRuntimeTypeFilter
{
    public override CombatSystem? Create() => null;

    /// <summary>
    /// Wider than the test of the settings, which accept Normal alone: a type added to the
    /// enumeration would be accepted here and refused there.
    /// </summary>
    public bool CanRun(CombatRuntimeType type) => type is not (CombatRuntimeType.Simulation or CombatRuntimeType.RoleTest);
}

/// <summary>A level as a node with components.</summary>
public class CombatLevelInfo : ConfigurableNodeInfo
{
    public ConfigurableComponentList components = [];

    /// <summary>
    /// Hands out the field's own list, so a change made through the property also changes the
    /// field.
    /// </summary>
    public override IList<IConfigurableComponentWrapper> Components => components;
}

public class CombatLevelAsset : ConfigAsset<CombatLevelInfo>;

public class CombatLevelAssetReference(string guid = "") : ConfigAssetReference<CombatLevelAsset>(guid);

/// <summary>
/// Pairs the info of a level with the id of this one node; several nodes can be made from the same
/// info.
/// </summary>
public class CombatLevelNode(int uid, CombatLevelInfo info) : ConfigurableNode<CombatLevelInfo>(uid, info);

/// <summary>The marker types say where enemies come from in an authored scene. They have no settings.</summary>
[Authored]
public class MonsterGenerationItemBase;

public class MonsterGenerationItem : MonsterGenerationItemBase;

public class MonsterGenerationRandomItem : MonsterGenerationItemBase;

/// <summary>
/// Doesn't derive from MonsterGenerationItemBase, so a search for that type won't find it.
/// </summary>
[Authored]
public class MonsterGeneratorOnPath;

/// <summary>
/// Compares by value, so two gears of 2 are equal. The value can be changed after creation, but
/// only in the copy at hand.
/// </summary>
public record struct Gear(float value);
