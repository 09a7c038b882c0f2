/*
 * Fills a popup from the reward row passed as its parameter, and closes it on a tap. OnStart hands
 * the rewards to the list, and each list item lets its own WonItem draw and time its reward.
 */
using System.Globalization;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows the player's new level with its rewards, until it is tapped.</summary>
public class LevelUpAwardPanelView : LevelUpAwardPanelViewBase
{
    public override object MakeExample(RunnableNode context) => context.Require<LevelRewardsDBModelGen>().getLevelData(4);

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not LevelRewardsEntityGen reward)
            throw new Exception("The reward of the level is missing.");
        // The list is converted on first use; a row that already has it is taken as it is.
        if (reward.toNextRewards == null)
            reward.ConvertReward();
        m_TaskAwardList.Datacontext = reward.toNextRewards;
        // The row with ID 4 announces level 5.
        m_LevelTxt.Text = (reward.ID + 1).ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnTapClick() => Handle!.Close();
}

/// <summary>One of the rewards. They flip in one after another.</summary>
public class LevelUpAwardItemBusiness : LevelUpAwardItemBusinessBase<ItemInfo>
{
    private WonItem _card = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _card = new(Item, m_ItemContainer, m_AwardIcon, m_AwardNum, m_AwardFrame, m_ItemEffect, m_AwardPicture);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // The wait grows with the position: 0.2 s for the first reward, 0.4 s for the second, 0.6
        // s for the third.
        _card.Show(Context!, data, (Index + 1) * WonItem.Step, WonItem.FlipTime);
    }
}
