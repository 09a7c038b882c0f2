using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Tells the player in the city what he doesn't know yet, once it is seen.</summary>
internal sealed class CityNews(RunnableNode context)
{
    private readonly PlayerCityDataManager _playerCityDataManager = context.Require<PlayerCityDataManager>();
    private readonly LevelRewardsDBModelGen _playerLevelManager = context.Require<LevelRewardsDBModelGen>();
    private readonly TechnologyDataManager _technologyDataManager = context.Require<TechnologyDataManager>();
    private readonly CommonTipManger _commonTipManger = context.Require<CommonTipManger>();

    /// <summary>The last study of which the player was told; 0 before the first.</summary>
    private int _toldStudy;

    /// <summary>Tells of a damaged save, and of a new level, which most players reach in fights. Called once a frame.</summary>
    public void Update()
    {
        var (known, level) = (_playerCityDataManager.KnownLevel, _playerCityDataManager.PlayerLevel);
        if (level <= known && !_playerCityDataManager.IsDamageNews || UIHelper.IsShow(context, UIDefines.CombatLoading))
            return;
        if (_playerCityDataManager.IsDamageNews)
        {
            _playerCityDataManager.IsDamageNews = false;
            CommonConfirmPanelView.OpenConfirmPanelView(context, _commonTipManger.Get(TipIds.CityDamaged), null, null);
        }
        if (level <= known)
            return;
        _playerCityDataManager.KnownLevel = level;
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.LevelUp, 1);
        var rewards = _playerLevelManager.GetRewards(known, level);
        _commonTipManger.ShowTip(TipIds.MayorRisen, [level, context.Require<ItemDataManager>().Describe(rewards)]);
    }

    /// <summary>Tells once of a finished study, unless another notice is being read.</summary>
    public void TellOfStudy(int technology)
    {
        if (technology == _toldStudy
            || UIHelper.IsShow(context, UIDefines.CombatLoading) || UIHelper.IsShow(context, UIDefines.CombatTipInfoPanel))
            return;
        _toldStudy = technology;
        _commonTipManger.ShowTip(TipIds.StudyDone, [_technologyDataManager.GetTechnologyTreeEntityGen(technology)!.Name]);
    }
}
