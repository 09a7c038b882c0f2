using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

/// <summary>What levels have in common: their screen, their models, and who counts as what.</summary>
public class MapConfigData : IdentityData, IAssetCollector
{
    public string MainUI = "MainCombatUI";

    /// <summary>Seconds after which a drop is picked up by itself.</summary>
    public int AutoPickupDropTime = 5;

    /// <summary>Whether several slots may offer the same card.</summary>
    public bool CanRefereshSameProp = true;

    public AppearanceAssetReference? UI_3D;
    public AppearanceAssetReference? BaseModel;
    public AppearanceAssetReference? HeroModel;

    /// <summary>Whom the screen counts when it offers cards anew.</summary>
    public EntityFilterCombinationAssetReference? PropRefreshFilter;

    public EntityFilterCombinationAssetReference? MonsterFilter;

    /// <summary>Broken buildings.</summary>
    public EntityFilterCombinationAssetReference? BrokenFilter;

    /// <summary>How many cards a level draws from.</summary>
    public int PropCountLimit = 6;

    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, [UI_3D, BaseModel, HeroModel, PropRefreshFilter, MonsterFilter, BrokenFilter]);
}

public class MapConfigAsset : ConfigAsset<MapConfigData>;

public class MapConfigAssetReference(string guid = "") : ConfigAssetReference<MapConfigAsset>(guid);

/// <summary>When waves come through a gate, for the marker above it.</summary>
[Authored]
public class WaveInfo
{
    public float3 pos;

    /// <summary>For each wave the second at which it begins, and how many it lasts.</summary>
    public List<float2> timer = [];

    /// <summary>How far the wave of this moment is. False between waves.</summary>
    public bool GetProgress(float time, out float progress)
    {
        progress = 1;
        foreach (var wave in timer)
        {
            if (wave.X > time || time > wave.X + wave.Y)
                continue;
            progress = (time - wave.X) / wave.Y;
            return true;
        }
        return false;
    }
}

[ConfigurableComponent("Combat", "CombatMapMain", ConfigurableComponentUsage.Scene, "")]
public class CombatMapMainWrapper : ConfigurableComponentWrapper, ICombatRuntimeTypeFilter, IAssetCollector
{
    public MapConfigAssetReference MapConfig = new();

    /// <inheritdoc cref="CombatMapMain.AutoRefresh"/>
    public bool AutoRefresh = true;

    /// <inheritdoc cref="CombatMapMain.AutoStartCombat"/>
    public bool AutoStartCombat = true;

    public List<WaveInfo> monsterWaveInfos = [];

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => assets.Add(MapConfig);

    public override IConfigurableComponent Create() => new CombatMapMain(this);
}

/// <summary>The settings of a level, on its map's node.</summary>
public class CombatMapMain(CombatMapMainWrapper settings) : ConfigurableComponent
{
    public readonly MapConfigData data = ConfigsManager.Instance.Read<MapConfigData>(settings.MapConfig.GetKey())
        ?? throw new InvalidOperationException("A level's map has no configuration.");

    /// <summary>The screen fills its slots by itself once the preparation is over.</summary>
    public bool AutoRefresh { get; set; } = settings.AutoRefresh;

    /// <summary>The fight begins without the player's word.</summary>
    public bool AutoStartCombat { get; } = settings.AutoStartCombat;

    public List<WaveInfo> MonsterWaveInfos { get; } = [.. settings.monsterWaveInfos];
}
