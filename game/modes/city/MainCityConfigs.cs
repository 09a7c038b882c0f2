using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Game.Modes;

public class MainCityConfigsWrapper : ConfigurableComponentWrapper<MainCityConfigs>, ICombatRuntimeTypeFilter, IAssetCollector
{
    /// <summary>The name of the city's screen.</summary>
    public string MainUI = "";

    /// <summary>The distance in pixels between a touch and the selected building up to which the touch drags it.</summary>
    public float EditorDragingLimit;

    /// <summary>The kinds of entities that are loaded with the city.</summary>
    public List<EntityDataAssetReference> Builds = [];

    /// <inheritdoc cref="Builds"/>
    public List<EntityDataAssetReference> Heros = [];

    public bool CanRun(CombatRuntimeType type) => type == CombatRuntimeType.Normal;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [.. Builds, .. Heros]);
}

/// <summary>Holds the settings of the city on the node of its map.</summary>
public class MainCityConfigs : ConfigurableComponent<MainCityConfigsWrapper>
{
    /// <summary>Saves the city when it is left.</summary>
    public override void OnEnd()
    {
        base.OnEnd();
        CityMainSystem.Instance?.CityDataSelectSystem.Finish();
    }
}
