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
        var cards = Context.Require<CardDataManager>();
        _loader = new(Context.Require<ConfigsManager>(), Context.Require<ResourcesCenter>(), autoStart: false);
        var effects = Bonds.Find(cards).SelectMany(bond => bond.EffectIds).Where(effect => effect != 0);
        foreach (var id in cards.GetSelectedFormationIds().Concat(cards.GetSelectFormationPropIds()).Concat(effects))
            _loader.AddConfig(id);
        // The scene stays from level to level, and each victory may bring another buff.
        var levels = Context.Require<LevelDataManger>();
        if (levels.GetChapterSectionLevelConfigInfo(levels.NowChapterLevelID) is { IsRogue: true })
            Context.Require<BuffSkillInfoDBModelGen>().Values.ForEach(buff => _loader.AddConfig(buff.Id));
        _loader.Join(group);
        _loader.StartLoad();
    }

    public override void OnAsyncUnload(IAsyncGroup group)
    {
        base.OnAsyncUnload(group);
        _loader?.UnloadConfigs();
    }
}
