/*
 * Shows the skills of one card and raises the selected one. The screen keeps the selected id in
 * _currentSelected, and builds one item per skill for the list; a tap on a cell comes back through
 * ChangeSkillDescription. SetSkillData then reads the state of that skill from CardDataManager and
 * stores it, and OnUpgradeClick decides by this stored state. After a successful upgrade the items
 * are built anew, so texts, materials and state follow the new level. The cells of skills and of
 * materials query the managers themselves.
 */
using Engine.Machine;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>The parameter of the screen of skills: a card, and the skill that is selected first.</summary>
public class SkillDetailDescriptionMount
{
    public PlayerCardInfo Info = null!;

    /// <summary>The skill's id.</summary>
    public int SelectSkillIndex;
}

/// <summary>An item of the list of skills.</summary>
public class SkillDetailDescriptionItem
{
    public PlayerCardInfo Info = null!;
    public CardSkillEntityGen Skill = null!;
    /// <summary>
    /// Equals Skill.Id == _currentSelected. The name of the skill and the place of the flash are
    /// found through this flag, so both must change together.
    /// </summary>
    public bool IsSelect;
}

/// <summary>Describes the skills of a card at the current and at the next level, and upgrades them.</summary>
public class SkillDetailDescriptionMountView : SkillDetailDescriptionMountViewBase
{
    private const string upgradeButtonClikcSuccess = SoundEvents.SkillUpgraded;
    private const string upgradeButtonClikcFail = SoundEvents.Refused;

    private CardDataManager _cards = null!;
    private ItemDataManager _items = null!;
    private CommonTipManger _tips = null!;
    private PlayerCardInfo _card = null!;
    private IUiRect[] _stars = [];
    private List<SkillDetailDescriptionItem> _skills = [];
    private int _currentSelected;
    /// <summary>
    /// The state of the selected skill as of the last SetSkillData. Clicks rely on it, so call
    /// SetSkillData after changing the selection or the skill's level.
    /// </summary>
    private UpgradeSkillState _upgradeSkillState;
    private bool _lacksGears;

    /// <summary>The frame of the last upgrade. Another click in the same frame doesn't count.</summary>
    private int _upgradeFrame = -1;

    /// <summary>The level at which the card lets the skill rise.</summary>
    private int NeededLevel => _cards.GetUpgradeSkillLevelNeedsEntityGen(_card.Key, _currentSelected)!.UnlockLevel;

    public override object MakeExample(RunnableNode context)
    {
        var card = CardExample.Make(context);
        return new SkillDetailDescriptionMount { Info = card, SelectSkillIndex = card.CardBaseInfo.Skills[1] };
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _stars = [m_Star1, m_Star2, m_Star3];
    }

    public override void OnStart()
    {
        base.OnStart();
        var shown = Parameter as SkillDetailDescriptionMount ?? throw new Exception("There is no card whose skills could be shown.");
        _cards = Context.Require<CardDataManager>();
        _items = Context.Require<ItemDataManager>();
        _tips = Context.Require<CommonTipManger>();
        // Must come before ListSkills fills the list: the cells fetch the screen from Extra when
        // they refresh, and throw if it is missing.
        m_SkillList.Extra = this;
        _card = shown.Info;
        _currentSelected = shown.SelectSkillIndex;
        ListSkills();
        m_UI_FXImage.Active = false;
    }

    /// <summary>Selects another skill.</summary>
    public void ChangeSkillDescription(int skillId)
    {
        if (skillId == _currentSelected)
            return;
        // Set before SetSkillData, which reads it. The list object stays the same and only the
        // flags of its items change, so it is assigned again to pass them on.
        _currentSelected = skillId;
        foreach (var item in _skills)
            item.IsSelect = item.Skill.Id == skillId;
        m_SkillList.Datacontext = _skills;
        SetSkillData();
    }

    protected override void OnCloseClick() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();

    protected override void OnUpgradeClick()
    {
        // A missing card is refused first, whatever the stored state says. MaxLevel has no branch
        // here, because SetSkillData hides the button in that state.
        if (!_card.PlayerData.HaveCard)
            Refuse(TipIds.CardMissing);
        else if (_upgradeSkillState == UpgradeSkillState.MaterialNotEnough)
        {
            Refuse(TipIds.SkillMaterialsMissing);
            if (_lacksGears)
                GuideMarks.TellOfGears(Context);
        }
        else if (_upgradeSkillState == UpgradeSkillState.None)
            Refuse(TipIds.CardLevelTooLow, NeededLevel);
        else if (_upgradeSkillState == UpgradeSkillState.CanUpgrade && _upgradeFrame != GameTime.Frame)
            Upgrade();
    }

    private void Upgrade()
    {
        // The manager has the last word. If it returns false, nothing on the screen changes and no
        // sound is played.
        if (!_cards.UpgradeCardSkill(_card.Key, _currentSelected))
            return;
        _upgradeFrame = GameTime.Frame;
        // Sent after the data has changed, so that listeners read the new level.
        UIEventSystemExtend.Broadcast(UIDefines.CardDescriptionPanel.Name);
        // Builds the items anew but keeps the selection, which comes from _currentSelected.
        // PlaceEffect searches these items, so it has to run later.
        ListSkills();
        AudioManager.Instance?.PlayUIByEvent(upgradeButtonClikcSuccess, 1);
        // Turned off first, so that turning it on below is a real change even if the flash of the
        // last upgrade is still active. It also moves while hidden.
        m_UI_FXImage.Active = false;
        PlaceEffect();
        m_UI_FXImage.Active = true;
    }

    /// <summary>Brings the flash of an upgrade to the skill that has risen.</summary>
    private void PlaceEffect()
    {
        var cells = new List<UiListcell>();
        // This collects cells from the whole panel, so the index alone could match one of another
        // list. Extra, which is this screen for the list of skills, tells them apart.
        m_Panel.Transform!.GameObject.GetComponentsInChildren(cells);
        var index = _skills.FindIndex(item => item.IsSelect);
        if (cells.Find(cell => cell.Context?.Extra == this && cell.Index == index) is not { } chosen)
            return;
        var effect = m_UI_FXImage.Transform!;
        // Only X comes from the cell. With the effect at (10, 20, 0) and the cell at X 300, the
        // effect moves to (300, 20, 0).
        effect.Position = new(chosen.Transform.Position.X, effect.Position.Y, effect.Position.Z);
    }

    private void Refuse(int tip, params object[] arguments)
    {
        AudioManager.Instance?.PlayUIByEvent(upgradeButtonClikcFail, 1);
        _tips.ShowTip(tip, arguments);
    }

    private void ListSkills()
    {
        // OfType also drops null entries, so each item has a skill.
        _skills = _cards.GetSkillInfoList(_card.Key).OfType<CardSkillEntityGen>()
            .Select(skill => new SkillDetailDescriptionItem { Info = _card, Skill = skill, IsSelect = skill.Id == _currentSelected })
            .ToList();
        m_SkillList.Datacontext = _skills;
        SetSkillData();
    }

    private void SetSkillData()
    {
        // Empty if the selected id isn't among the card's skills.
        m_SkillName.Text = _skills.Find(item => item.IsSelect)?.Skill.Name ?? "";
        m_SourceText.Text = _cards.GetSkillDescWithNumber(_card.Key, _currentSelected, false);
        _upgradeSkillState = _cards.GetUpgradeSkillState(_card.Key, _currentSelected, out var materials);
        var star = _cards.GetSkillUnlockStar(_currentSelected);
        // With star 2, the first two stars are lit and the third is not; with 0, none is.
        for (var i = 0; i < _stars.Length; i++)
            _stars[i].Active = i < star;
        // True only if gears are needed and too few are owned, such as 3 of 5. Without a list of
        // materials the comparison with true gives false, and m_NeedList keeps its old content.
        _lacksGears = materials?.Exists(needed => needed.Key == ItemIds.Gear && _items.GetItemNum(needed.Key) < needed.Num) == true;
        if (materials != null)
            m_NeedList.Datacontext = materials;
        var canGrow = _upgradeSkillState is UpgradeSkillState.CanUpgrade or UpgradeSkillState.MaterialNotEnough;
        m_UpgradePartNode.Active = m_UpgradeText.Active = canGrow;
        // Despite its name, this tip also appears when the card's level is too low; the text below
        // tells the two cases apart.
        m_MaxTip.Active = !canGrow;
        m_Upgrade.Active = _upgradeSkillState != UpgradeSkillState.MaxLevel;
        GrayEffect.Set(m_Upgrade, !_card.PlayerData.HaveCard || _upgradeSkillState != UpgradeSkillState.CanUpgrade);
        // NeededLevel is not evaluated at the last level, since it relies on finding an entry for
        // the next rise.
        if (canGrow)
            m_UpgradeText.Text = "[下一级]\n" + _cards.GetSkillDescWithNumber(_card.Key, _currentSelected, true);
        else
            m_MaxTip.Text = _upgradeSkillState == UpgradeSkillState.MaxLevel ? "已升到最高等级。" : $"卡牌升到{NeededLevel}级后，技能还能再升。";
    }
}

/// <summary>Says on a skill's icon what it waits for.</summary>
internal static class SkillLimit
{
    /// <summary>The level that the card needs before the skill can rise, or that the skill is at its last one; else nothing.</summary>
    public static string Name(CardDataManager cards, int card, int skill) => cards.GetUpgradeSkillState(card, skill, out _) switch
    {
        UpgradeSkillState.MaxLevel => "满级",
        UpgradeSkillState.None => $"卡牌{cards.GetUpgradeSkillLevelNeedsEntityGen(card, skill)?.UnlockLevel}级",
        _ => "",
    };
}

/// <summary>
/// A cell of the list of skills. It asks for the state of its own skill, as the state stored in the
/// screen belongs to the selected one.
/// </summary>
public class SkillDetailDescriptionBusiness : SkillDetailDescriptionBusinessBase<SkillDetailDescriptionItem>
{
    private SkillDetailDescriptionMountView _screen = null!;

    protected override void OnRefresh()
    {
        base.OnRefresh();
        _screen = GetExtra<SkillDetailDescriptionMountView>() ?? throw new Exception(" SkillDetailDescription列表未设置Extra");
        var card = data!.Info;
        var skill = data.Skill;
        m_Level.Text = Digits.Of(card.PlayerData.SkillLevel[skill.Id]);
        m_Selected.Active = m_SelectedArrow.Active = data.IsSelect;
        m_Icon.Asset = skill.IconAssets.AssetGuid();
        var state = Context!.Require<CardDataManager>().GetUpgradeSkillState(card.Key, skill.Id, out _);
        m_UpgradeTip.Active = state == UpgradeSkillState.CanUpgrade;
        // Marks both a skill at its last level and one that waits for the card's level; m_Limit
        // says which.
        m_Max.Active = state is UpgradeSkillState.None or UpgradeSkillState.MaxLevel;
        m_Limit.Text = SkillLimit.Name(Context!.Require<CardDataManager>(), card.Key, skill.Id);
        m_GrayTip.Active = false;
    }

    protected override void OnClickClick() => _screen.ChangeSkillDescription(data!.Skill.Id);
}

/// <summary>A material for the next level of a skill, and how many of it the player has.</summary>
public class SkillUpgradeNeedsItemBusiness : SkillUpgradeNeedsItemBusinessBase<ItemInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == ItemInfo.Null)
            throw new Exception("SkillUpgradeNeedsItemBusiness接收到了空的item数据");
        var items = Context!.Require<ItemDataManager>();
        m_Icon.Asset = items.GetItemInfo(data.Key)?.Icon.AssetGuid() ?? "";
        var owned = items.GetItemNum(data.Key);
        // With 3 owned of 5 needed, only the 3 is colored red; with 5 of 5, the whole text is
        // white.
        m_Tip.Text = owned < data.Num ? $"<color=#ff6a66>{owned}</color>/{data.Num}" : $"<color=white>{owned}/{data.Num}</color>";
    }

    protected override void OnNeedsClickClick()
    {
        var isMissing = Context!.Require<ItemDataManager>().GetItemNum(data.Key) < data.Num;
        // TellOfGears is called only for gears of which too few are owned. If it returns false, or
        // in the other cases, the item's introduction opens instead.
        if (!isMissing || data.Key != ItemIds.Gear || !GuideMarks.TellOfGears(Context))
            CommonIntroducePanelView.ShowItem(Context, m_NeedsClick, data.Key);
    }
}
