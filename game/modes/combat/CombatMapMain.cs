using Engine.Content;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

/// <summary>The settings that levels have in common: their screen, their models and their filters.</summary>
public class MapConfigData : IdentityData, IAssetCollector
{
    public string MainUI = "MainCombatUI";

    /// <summary>The seconds after which a drop is picked up automatically.</summary>
    public int AutoPickupDropTime = 5;

    /// <summary>Whether several slots may contain the same card.</summary>
    public bool CanRefereshSameProp = true;

    public AppearanceAssetReference? UI_3D;
    public AppearanceAssetReference? BaseModel;
    public AppearanceAssetReference? HeroModel;

    /// <summary>The filter for entities that the screen counts when it draws new cards.</summary>
    public EntityFilterCombinationAssetReference? PropRefreshFilter;

    public EntityFilterCombinationAssetReference? MonsterFilter;

    /// <summary>The filter for broken buildings.</summary>
    public EntityFilterCombinationAssetReference? BrokenFilter;

    /// <summary>The number of cards from which a level draws.</summary>
    public int PropCountLimit = 6;

    public void CollectAssets(List<AssetReference> assets) =>
        AssetCollectorHelper.Collect(assets, [UI_3D, BaseModel, HeroModel, PropRefreshFilter, MonsterFilter, BrokenFilter]);
}

public class MapConfigAsset : ConfigAsset<MapConfigData>;

public class MapConfigAssetReference(string guid = "") : ConfigAssetReference<MapConfigAsset>(guid);

/// <summary>The times of the waves at a gate, for the marker above it.</summary>
[Authored]
public class WaveInfo
{
    public float3 pos;

    /// <summary>The start and the duration of each wave in seconds.</summary>
    public List<float2> timer = [];

    /// <summary>The progress of the current wave. False between two waves.</summary>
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

/// <summary>Holds the settings of a level on the node of its map.</summary>
public class CombatMapMain(CombatMapMainWrapper settings) : ConfigurableComponent
{
    public readonly MapConfigData data = ConfigsManager.Instance.Read<MapConfigData>(settings.MapConfig.GetKey())
        ?? throw new InvalidOperationException("A level's map has no configuration.");

    /// <summary>Whether the screen fills the slots automatically after the preparation.</summary>
    public bool AutoRefresh { get; set; } = settings.AutoRefresh;

    /// <summary>Whether the fight starts automatically.</summary>
    public bool AutoStartCombat { get; } = settings.AutoStartCombat;

    public List<WaveInfo> MonsterWaveInfos { get; } = [.. settings.monsterWaveInfos];
}
