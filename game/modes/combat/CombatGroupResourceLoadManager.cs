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
/// Loads the units and cards of the player's formation, the effects of their bonds, and in the breach all buffs, together with the fight's
/// scene. If the world had to wait for them, the same fight wouldn't always start the same way.
/// </summary>
public class CombatGroupResourceLoadManager : ConfigurableComponent<CombatGroupResourceLoadManagerWrapper>
{
    private ContentLoaderAsync? _loader;

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        _loader = new(Context.Require<ConfigsManager>(), Context.Require<ResourcesCenter>(), autoStart: false);
        FindFormation().ForEach(_loader.AddConfig);
        // The scene stays from level to level, and each victory may bring another buff.
        if (Context.Require<LevelDataManger>().CurrentLevel is { IsRogue: true })
            Context.Require<BuffSkillInfoDBModelGen>().Values.ForEach(buff => _loader.AddConfig(buff.Id));
        _loader.Join(group);
        _loader.StartLoad();
    }

    /// <summary>Lets the next level of the scene wait for the cards that have joined the formation since the last one.</summary>
    public void Renew() => FindFormation().ForEach(Context.Require<ContentLoader>().AddConfig);

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        _loader?.UnloadConfigs();
    }

    private List<int> FindFormation()
    {
        var cards = Context.Require<CardDataManager>();
        var effects = Bonds.Find(cards).SelectMany(bond => bond.EffectIds).Where(effect => effect != 0);
        return [.. cards.GetSelectedFormationIds(), .. cards.GetSelectFormationPropIds(), .. effects];
    }
}
