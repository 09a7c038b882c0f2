using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// The player's run through the breach: its levels, its settings, and what it has brought so far. Entering its levels is free.
/// </summary>
public class RogueView : RogueViewBase
{
    /// <summary>The most energy that a player can have in a fight, as content/entities/common/main-player.json says.</summary>
    private const int MostEnergy = 12;

    private LevelDataManger _levels = null!;
    private RogueDataManager _run = null!;
    private bool _isLeaving;

    public override object? MakeExample(RunnableNode context)
    {
        var levels = context.Require<LevelDataManger>();
        var run = levels.SelectRogueLevels();
        levels.UnLockLevel(run[0].Key);
        levels.PassLevel(run[0].Key, [true, true, false]);
        levels.PassLevel(run[1].Key, [true]);
        RogueExample.Make(context);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        _levels = Context.Require<LevelDataManger>();
        _run = Context.Require<RogueDataManager>();
        _isLeaving = _levels.CombatExit = false;
        m_SettingPanel.Active = false;
        m_ResourceAutoAdd.IsOn = _run.ResourceAutoAdd;
        m_ResourceSave.IsOn = _run.ResourceSaveToNext;
        m_BaseSave.IsOn = _run.SaveBaseHp;
        m_DataSave.IsOn = _run.SaveData;
        m_ResourceInitNum.Text = $"{_run.InitResourceNum}";
        ShowNumbers();
        m_RogueLevelItemList.Extra = this;
        m_RogueLevelItemList.Datacontext = _levels.SelectRogueLevels();
        // The player left before choosing a buff for the last victory.
        if (_run.OfferedBuffs.Count > 0)
            UIHelper.Show(Context, UIDefines.RogueBuffChoose);
    }

    /// <summary>Starts a level, or tells what the player needs first.</summary>
    public void StartCombat(LevelInfo level)
    {
        if (level.IsUnlock)
            FormationQuestion.Ask(Context, () => Start(level), () => UIHelper.Show(Context, UIDefines.NewCardFormationPanel));
        else
            NameLevelBefore(level.Key);
    }

    protected override void OnBackClick() => Handle!.Close(false);

    protected override void OnGroupStateClick() => UIHelper.Show(Context, UIDefines.RogueGroupState);

    protected override void OnSettingBtnClick() => m_SettingPanel.Active = true;

    protected override void OnCloseSettingClick()
    {
        m_SettingPanel.Active = false;
        m_ResourceInitNum.Text = $"{_run.InitResourceNum}";
        ShowNumbers();
    }

    protected override void OnBesideClick() => OnCloseSettingClick();

    protected override void OnResourceAutoAddChanged(bool value) => Set(ref _run.ResourceAutoAdd, value);

    protected override void OnResourceSaveChanged(bool value) => Set(ref _run.ResourceSaveToNext, value);

    protected override void OnBaseSaveChanged(bool value) => Set(ref _run.SaveBaseHp, value);

    protected override void OnDataSaveChanged(bool value) => Set(ref _run.SaveData, value);

    /// <summary>Ignores texts that aren't numbers.</summary>
    protected override void OnResourceInitNumChanged(string value)
    {
        if (int.TryParse(value, out var energy) && energy >= 0)
            Set(ref _run.InitResourceNum, Math.Min(energy, MostEnergy));
    }

    private void Set<T>(ref T setting, T value)
    {
        setting = value;
        _run.SaveToLocal();
    }

    /// <summary>Further taps don't count.</summary>
    private void Start(LevelInfo level)
    {
        if (_isLeaving)
            return;
        _isLeaving = true;
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.ExpeditionOpened, 1);
        _levels.OpenLevel(level.Key, useLoadingPanel: false);
    }

    /// <summary>Names the level that the player has to win first: the next one of the run, or the one that opens the breach.</summary>
    private void NameLevelBefore(int locked)
    {
        var rows = Context.Require<ChapterSectionLevelDBModelGen>();
        var before = rows.GetFrontLevel(locked)!;
        while (before.IsRogue && !_levels.GetLevelInfo(before.Id)!.IsUnlock)
            before = rows.GetFrontLevel(before.Id)!;
        Context.Require<CommonTipManger>().ShowTip(TipIds.LevelBefore, [before.Name]);
    }

    /// <summary>Shows the values that the settings carry over into the next level.</summary>
    private void ShowNumbers()
    {
        m_Won.Active = _run.IsWon;
        m_BaseHPRow.Active = m_BaseAttackRow.Active = _run is { SaveBaseHp: true, IsFirst: false, BaseHpMax: > 0 };
        m_InitResourceRow.Active = _run.ResourceSaveToNext;
        m_ResourceAddRow.Active = _run.ResourceAutoAdd;
        m_Fresh.Active = !_run.SaveBaseHp && !_run.ResourceSaveToNext && !_run.ResourceAutoAdd;
        m_BaseHP.Text = string.Format(m_BaseHP.Format, MathF.Ceiling(100f * _run.BaseHp / Math.Max(_run.BaseHpMax, 1)));
        m_BaseAttack.Text = string.Format(m_BaseAttack.Format, _run.BaseAttack);
        m_InitResource.Text = string.Format(m_InitResource.Format, _run.IsFirst ? _run.InitResourceNum : _run.CurResource);
        m_ResourceAdd.Text = string.Format(m_ResourceAdd.Format, _run.ResourceAutoAddNum, _run.ResourceAutoAddTimer);
    }
}

/// <summary>A level of the run.</summary>
public class RogueLevelItemBusiness : RogueLevelItemBusinessBase<LevelInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        var row = Context!.Require<ChapterSectionLevelDBModelGen>().GetData(data!.Key)!;
        m_Icon.Asset = row.IconAsset.AssetGuid();
        m_LevelName.Text = row.Name;
        m_Pass.Active = data.IsPass;
        m_Lock.Active = !data.IsUnlock;
        m_Next.Active = data.IsUnlock && !data.IsPass;
    }

    protected override void OnMaskClick() => GetExtra<RogueView>()!.StartCombat(data!);
}
