using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

public class PropertyInfoMountData
{
    public PlayerCardInfo Info = null!;

    /// <summary>Whether to show what the next level adds, with a button for the upgrade.</summary>
    public bool IsUpgrade;

    /// <summary>The screen of the card, which performs the upgrade; null if there is none.</summary>
    public CardDescriptionPanelView? View;
}

/// <summary>Shows all numbers of a card, and the skill whose limit rises with the next level.</summary>
public class PropertyInfoMountView : PropertyInfoMountViewBase
{
    /// <summary>The number of properties in a row.</summary>
    private const int Columns = 3;

    private PropertyInfoMountData? _data;

    public override object MakeExample(RunnableNode context) =>
        new PropertyInfoMountData { Info = CardExample.Make(context), IsUpgrade = true };

    public override void OnStart()
    {
        base.OnStart();
        _data = Parameter as PropertyInfoMountData;
        if (_data == null)
            return;
        var card = _data.Info;
        var isUpgrade = _data.IsUpgrade;
        var cards = Context.Require<CardDataManager>();
        var icons = Context.Require<CommonResManger>();
        m_Name.Text = card.CardBaseInfo.Name;
        m_Icon.Asset = card.CardBaseInfo.SmallIconAssets;
        m_Cost.Text = Digits.Of(card.CardBaseInfo.Cost);
        m_Quality.Asset = CardFace.FindSmallFrame(Context, card.CardBaseInfo.Quality);
        var properties = CardProperties.List(cards, icons, card, CardPropertyTypeFilter.Everything, isUpgrade ? 1 : 0);
        m_PropertyList.Datacontext = properties;
        ShowLines((properties.Count - 1) / Columns + 1);
        m_UpgradeButton.Active = m_Price.Active = isUpgrade;
        if (isUpgrade)
            m_Gold.Text = Digits.Of(cards.GetCardNumber(card.Key, card.PlayerData.CardLevel + 1)!.MoneyCount);
        ShowUnlockedSkill(cards.GetCardLevelUpgradeUnlockSkill(card.Key), card);
    }

    protected override void OnCloseClick() => Handle!.Close(true);

    protected override void OnClose2Click() => Handle!.Close(true);

    protected override void OnUpgradeButtonClick()
    {
        if (_data?.View is not { } screen || !screen.UpgradeCard())
            return;
        Handle!.Close(true);
        RoutineManager.Instance.Start(screen.PlayUpgradeEffect());
    }

    /// <summary>Shows a line above each row of properties.</summary>
    private void ShowLines(int rows)
    {
        IUiRect[] lines = [m_Line1, m_Line2, m_Line3, m_Line4, m_Line5];
        for (var i = 0; i < lines.Length; i++)
            lines[i].Active = i < rows;
    }

    private void ShowUnlockedSkill(CardLevelUpgradeUnlockSkillData? unlocked, PlayerCardInfo card)
    {
        m_SkillCapUnlock.Active = unlocked?.SkillEntity != null;
        if (unlocked?.SkillEntity is not { } skill)
            return;
        m_SkillName.Text = skill.Name;
        m_SkillUnLockTip.Text = string.Format(m_SkillUnLockTip.Format, unlocked.UnlockSkillLevel);
        m_CurrentSkillLevel.Text = Digits.Of(card.PlayerData.SkillLevel[skill.Id]);
    }
}
