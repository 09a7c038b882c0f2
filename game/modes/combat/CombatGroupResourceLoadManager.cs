using Framework.Assets;
using Framework.Base;
using Framework.World;
using Game.Data;

namespace Game.Modes;

public class CombatGroupResourceLoadManagerWrapper : ConfigurableComponentWrapper<CombatGroupResourceLoadManager>, ICombatRuntimeTypeFilter
{
    public bool CanRun(CombatRuntimeType type) => type != CombatRuntimeType.Simulation;
}

/// <summary>
/// Loads the units of the player's formation, and their cards, along with the scene of the fight: a world that had to wait for them would
/// not always begin the same.
/// </summary>
public class CombatGroupResourceLoadManager : ConfigurableComponent<CombatGroupResourceLoadManagerWrapper>
{
    private ContentLoaderAsync? _loader;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        var cards = Context.FindComponent<CardDataManager>(true)!;
        _loader = new(Context.FindComponent<ConfigsManager>(true)!, Context.FindComponent<ResourcesCenter>(true)!, autoStart: false);
        foreach (var id in cards.GetSelectedFormationIds().Concat(cards.GetSelectFormationPropIds()))
            _loader.AddConfig(id);
        _loader.Join(group);
        _loader.StartLoad();
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        _loader?.UnloadConfigs();
    }
}
