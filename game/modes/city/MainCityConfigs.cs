using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

public class MainCityConfigsWrapper : ConfigurableComponentWrapper<MainCityConfigs>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The screen of the city.</summary>
    public string MainUI = "";

    /// <summary>Pixels between a touch and the chosen building, up to which the touch drags it.</summary>
    public float EditorDragingLimit;

    /// <summary>Kinds that are loaded with the city.</summary>
    public List<EntityDataAssetReference> Builds = [];

    /// <inheritdoc cref="Builds"/>
    public List<EntityDataAssetReference> Heros = [];

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [.. Builds, .. Heros]);
}

/// <summary>The settings of the city, on its map's node.</summary>
public class MainCityConfigs : ConfigurableComponent<MainCityConfigsWrapper>
{
    /// <summary>The city is saved as it is left.</summary>
    public override void OnEnd()
    {
        base.OnEnd();
        CityMainSystem.Instance?.CityDataSelectSystem.TrySave();
    }
}
