/*
 * Fills the profile from the city and item managers and keeps it current while it is open. OnStart
 * subscribes one Show method to each change and then calls the same methods once with the present
 * values, so first display and later updates share one path. OnEnd removes these subscriptions.
 * Editing happens in separate panels, from which nothing is returned here; changes arrive through
 * the events.
 */
using Engine.Input;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows the player's name, level and introduction.</summary>
public class PlayerInfoPanelView : PlayerInfoPanelViewBase
{
    private PlayerCityDataManager cityDataManager = null!;
    private ItemDataManager itemDataManager = null!;
    private CommonTipManger commonTipManger = null!;
    private LevelRewardsDBModelGen playerLevelManager = null!;

    public override object? MakeExample(RunnableNode context)
    {
        // The panel takes no parameter, so the example is written into the managers that OnStart
        // reads.
        context.Require<PlayerCityDataManager>().PlayerIntroduce = "白天修桥，晚上看灯。城里的每一颗铆钉我都认得。";
        context.Require<ItemDataManager>().Update(new(ItemIds.PlayerExperience, 24), true);
        return null;
    }

    public override void OnStart()
    {
        base.OnStart();
        cityDataManager = Context.Require<PlayerCityDataManager>();
        itemDataManager = Context.Require<ItemDataManager>();
        commonTipManger = Context.Require<CommonTipManger>();
        playerLevelManager = Context.Require<LevelRewardsDBModelGen>();
        cityDataManager.OnPlayerNameChange += ShowName;
        cityDataManager.OnPlayerIntroduceChange += ShowIntroduction;
        cityDataManager.OnPlayerLevelChange += ShowLevel;
        // This listener is told of other items too; ShowExperience filters them by their id.
        itemDataManager.AddChangedListen(ShowExperience);
        m_IdTxt.Text = PlayerDataManger.Instance.Uid;
        ShowName(cityDataManager.PlayerName);
        ShowIntroduction(cityDataManager.PlayerIntroduce);
        ShowLevel(cityDataManager.PlayerLevel);
        ShowExperience(ItemIds.PlayerExperience);
    }

    public override void OnEnd()
    {
        // The managers are shared with other screens, so a handler left behind would go on writing
        // to a closed panel.
        cityDataManager.OnPlayerNameChange -= ShowName;
        cityDataManager.OnPlayerIntroduceChange -= ShowIntroduction;
        cityDataManager.OnPlayerLevelChange -= ShowLevel;
        itemDataManager.RemoveChangedListen(ShowExperience);
        base.OnEnd();
    }

    protected override void OnXbtnClick() => Handle!.Close(false);

    protected override void OnBesideClick() => Handle!.Close(false);

    protected override void OnNameBtnClick() => UIHelper.Show(Context, UIDefines.PlayerNameChangePanel);

    protected override void OnEditBtnClick() => UIHelper.Show(Context, UIDefines.SelfIntroduceChangePanel);

    protected override void OnCopyBtnClick()
    {
        Clipboard.Text = m_IdTxt.Text;
        commonTipManger.ShowTip(TipIds.Copied);
    }

    private void ShowName(string name) => m_nameTxt.Text = name;

    /// <summary>
    /// The placeholder exists only on the screen; the stored introduction stays empty.
    /// </summary>
    private void ShowIntroduction(string introduction) => m_describTxt.Text = introduction.Length > 0 ? introduction : "未填写自我介绍";

    private void ShowLevel(int level) => m_levelTxt.Text = m_levelTxt2.Text = Digits.Of(level);

    private void ShowExperience(int item)
    {
        if (item != ItemIds.PlayerExperience)
            return;
        var count = itemDataManager.GetItemNum(item);
        var needed = playerLevelManager.getLevelData(cityDataManager.PlayerLevel).toNextExp;
        // The pattern comes from Format, not from Text, which this assignment overwrites with the
        // finished numbers.
        m_ExpNumText.Text = string.Format(m_ExpNumText.Format, count, needed);
        // The cast keeps the fraction: 24 of 100 gives 0.24, where whole-number division would
        // give 0.
        m_ExpProgress.Progress = (float)count / needed;
    }
}
