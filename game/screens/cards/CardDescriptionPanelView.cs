/*
 * Drives the screen of one card, which arrives as the screen's parameter. OnStart fetches the
 * managers, loads the model and fills the screen through SetPlayerData, which is called again
 * after each upgrade. Inner screens are opened with the card, some also with this view, so that
 * they can call back into its public methods; a risen skill is announced by an event under the
 * screen's name. The model arrives later through SetBaseModel, so whatever touches it must allow
 * for its absence. The list of skills reaches this view through Extra.
 */
using System.Collections;
using Engine.Canvas;
using Engine.Maths;
using Engine.Motion;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>
/// Shows a card: its turning model, its numbers, its skills and its bonds. From here the player upgrades the card and its skills.
/// </summary>
public class CardDescriptionPanelView : CardDescriptionPanelViewBase
{
    private const string QualityTitle = "稀有度：";

    /// <summary>The degrees by which the model turns for 60 pixels of a drag.</summary>
    private const float RotationSpeed = 20;

    /// <summary>
    /// After a drag whose last movement was longer than this, in pixels, the model turns on by this many times that movement, within this
    /// many seconds.
    /// </summary>
    private const float FastDrag = 50, Swing = -2, SwingSeconds = 0.3f;

    /// <summary>
    /// How long PlayUpgradeEffect waits before the new numbers appear.
    /// </summary>
    private const float UpgradeSeconds = 0.3f;

    /// <summary>Also seen in fights when a tower gets a star.</summary>
    private const string RiseEffect = "effect/upgrade_prop";

    private static readonly string[] QualityTips = ["普通", "稀有", "传说"];
    private static readonly int Show = Animator.Id("Show"), Rise = Animator.Id("Upgrade");

    private PlayerCardInfo _card = null!;
    private CardDataManager _cards = null!;
    private ItemDataManager _items = null!;
    private CommonResManger _icons = null!;
    private CommonTipManger _tips = null!;

    private UiFXImage _Fx = null!, _sparks = null!;
    /// <summary>
    /// The loaded model; null until the effect has finished loading and again after the screen has
    /// ended.
    /// </summary>
    private AppearanceAsset? _curObj;
    private IUiText[] qualityTips = [];

    /// <summary>The numbers of the next level; null at the last one.</summary>
    private CardNumberEntityGen? _nextLevel;

    /// <summary>
    /// Fetched once in OnStart and shown each time the bonds are opened; may be null.
    /// </summary>
    private List<FettersInfo>? _fettersDetailList;

    /// <summary>
    /// The swing's running total now and at the last step; the model turns by the difference.
    /// </summary>
    private float lastValue, rotateValue;
    private Tween? rotateTween;

    public override object MakeExample(RunnableNode context) => CardExample.Make(context);

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _Fx = m_Fx.Transform!.GetComponent<UiFXImage>()!;
        _sparks = m_Sparks.Transform!.GetComponent<UiFXImage>()!;
        qualityTips = [m_QualityTip1, m_QualityTip2, m_QualityTip3];
    }

    public override void OnStart()
    {
        base.OnStart();
        _cards = Context.Require<CardDataManager>();
        _items = Context.Require<ItemDataManager>();
        _icons = Context.Require<CommonResManger>();
        _tips = Context.Require<CommonTipManger>();
        // Must be set before SetPlayerData fills the list, since an item throws on refresh if it
        // finds no screen in Extra.
        m_SkillBaseDescList.Extra = this;
        _card = Parameter as PlayerCardInfo ?? throw new Exception("The screen of a card needs a card.");
        var card = _card.CardBaseInfo;
        // Attached before Play, so that a model that loads at once isn't missed.
        _Fx.OnFXLoadComplete += SetBaseModel;
        _Fx.Play(card.ModelAssets);
        _Fx.SetScaleRate(card.ShowModelScale);
        _Fx.Transform.Rotation = Mathematics.FromEuler(new(0, card.ShowModelRotateY, 0));
        m_Name.Text = card.Name;
        m_Feature.Text = _cards.GetFeature(card.Feature)?.Name ?? "";
        UIEventSystemExtend.AddListener(UIDefines.CardDescriptionPanel.Name, ShowRisenSkill);
        SetPlayerData();
        m_Fetters.Active = m_Flare.Active = false;
        var wanted = new List<object>();
        // If the player was sent here by a task for a skill's level, the second value of the list
        // is the skill, and its description opens at once.
        if (Context.Require<TaskDataManager>().GetGoto(TaskType.CardSkillLevelWithCount, wanted, true)
            && wanted is [_, int skill, ..])
            ShowSkillDescriptionMount(skill);
        _fettersDetailList = _cards.GetCardFettersInfos(_card.Key);
        m_FettersButtonActive.Active = _fettersDetailList is { Count: > 0 };
    }

    /// <summary>
    /// Takes back what OnStart attached. The swing is ended as well, because its steps would go on
    /// turning the model of a closed screen.
    /// </summary>
    public override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener(UIDefines.CardDescriptionPanel.Name, ShowRisenSkill);
        _Fx.OnFXLoadComplete -= SetBaseModel;
        _Fx.Stop();
        _sparks.Stop();
        _curObj = null;
        rotateTween?.Kill();
        base.OnEnd();
    }

    /// <summary>Updates everything that depends on the card's level, its skills and the player's items.</summary>
    public void SetPlayerData()
    {
        var card = _card.CardBaseInfo;
        var level = _card.PlayerData.CardLevel;
        var skills = _cards.GetSkillInfoList(_card.Key).OfType<CardSkillEntityGen>();
        // Each skill in the list needs an entry in SkillLevel, or the lookup throws. ToList builds
        // the items now, so they show the state at this moment and change only with the next call.
        m_SkillBaseDescList.Datacontext = skills.Select(skill => new SkillBaseDescItem(
            skill, _card.PlayerData.SkillLevel[skill.Id], _cards.GetUpgradeSkillState(_card.Key, skill.Id, out _),
            SkillLimit.Name(_cards, _card.Key, skill.Id))).ToList();
        m_BasePropertyInfoList.Datacontext =
            GetAllPropertyInfoItemList(CardPropertyTypeFilter.Everything & ~CardPropertyTypeFilter.Limits, 0, out _);
        m_LevelText.Text = Digits.Of(level);
        m_Quality.Asset = _icons.Get("TowerFormationPanel", $"desc_bg_quality_{card.Quality}");
        m_Desc.Text = card.Desc;
        // Quality counts from 1 and the tips from 0: a card of quality 2 shows the second tip,
        // with 稀有. A quality outside 1 to 3 shows none.
        for (var i = 0; i < qualityTips.Length; i++)
        {
            qualityTips[i].Active = card.Quality == i + 1;
            if (card.Quality == i + 1)
                qualityTips[i].Text = QualityTitle + QualityTips[i];
        }
        m_CostNum.Text = Digits.Of(card.Cost);
        ShowNextLevel(level + 1);
        m_Gold.Text = Digits.Of(_items.GetItemNum(ItemIds.Coin));
        m_DiamondCount.Text = Digits.Of(_items.GetItemNum(ItemIds.Diamond));
    }

    /// <summary>Lets the model leap in a shower of sparks, since the card has become stronger.</summary>
    public void Celebrate()
    {
        // Switched off first, because the flare may still be on from the last time and setting it
        // again would change nothing.
        m_Flare.Active = false;
        m_Flare.Active = true;
        _sparks.Play(RiseEffect);
        if (_curObj == null)
            return;
        foreach (var animator in _curObj.Animators)
            animator.SetTrigger(Rise);
    }

    /// <summary>Lists the numbers of the card; see <see cref="CardProperties"/>.</summary>
    public List<BasePropertyInfoItem> GetAllPropertyInfoItemList(CardPropertyTypeFilter typeFilter, int upgradeCount, out int count)
    {
        var rows = CardProperties.List(_cards, _icons, _card, typeFilter, upgradeCount);
        count = rows.Count;
        return rows;
    }

    /// <summary>Opens the skills of the card, with one of them selected.</summary>
    public void ShowSkillDescriptionMount(int id)
    {
        ShowFetters(false);
        // SelectSkillIndex receives the id of the skill, not its place in the list.
        var selection = new SkillDetailDescriptionMount { Info = _card, SelectSkillIndex = id };
        UIHelper.Show(Context, UIDefines.SkillDetailDescriptionMount, selection);
    }

    public bool UpgradeCard() => _cards.UpgradeCard(_card.Key);

    /// <summary>A routine that updates the screen after an upgrade, and lets the model appear again.</summary>
    public IEnumerator PlayUpgradeEffect()
    {
        yield return new WaitForSeconds(UpgradeSeconds);
        // The screen may have been closed during the wait; then there is nothing left to update.
        if (!runner.Started)
            yield break;
        SetPlayerData();
        if (_curObj != null)
            SetBaseModel(_curObj);
    }

    protected override void OnCloseClick()
    {
        UIHelper.Hide(Context, UIDefines.SkillDetailDescriptionMount);
        Handle!.Close();
    }

    protected override void OnHomeClick() => UIHelper.GetWindow(Context, false)!.ToRoot();

    protected override void OnPropertyClickClick() =>
        UIHelper.Show(Context, UIDefines.PropertyInfoMount, new PropertyInfoMountData { Info = _card, View = this });

    protected override void OnUpgradeClick()
    {
        ShowFetters(false);
        // The button reacts even when it is gray: at the last level, or without the card, a tip
        // says why nothing opens.
        if (_card.PlayerData.HaveCard && _nextLevel != null)
        {
            UIHelper.Show(Context, UIDefines.CardUpgradeMount, new CardUpgradeMountData { Info = _card, View = this });
            return;
        }
        _tips.ShowTip(_card.PlayerData.HaveCard ? TipIds.HighestLevel : TipIds.CardMissing);
    }

    protected override void OnFettersButtonClick() => ShowFetters(!m_Fetters.Active);

    protected override void OnGoldBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_GoldBtn, ItemIds.Coin);

    protected override void OnDiamondBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_DiamondBtn, ItemIds.Diamond);

    protected override void OnTouchClick() => ShowFetters(false);

    protected override void OnRotatePointer(UiPointerEventType type, PointerEventData? data)
    {
        switch (type)
        {
            case UiPointerEventType.Click:
                ShowFetters(false);
                break;
            case UiPointerEventType.BeginDrag:
                // A swing still running would turn the model against the finger.
                rotateTween?.Kill();
                break;
            case UiPointerEventType.Dragging:
                RotateModel(-data!.Delta.X);
                break;
            // A drag that ends with a movement of 50 pixels or less matches no case, and the model
            // stays where it is. After one of 60 the swing runs to -120, the same direction as the
            // drag, which is 40 degrees more.
            case UiPointerEventType.EndDrag when MathF.Abs(data!.Delta.X) > FastDrag:
                lastValue = rotateValue = 0;
                rotateTween = Tween.Run(0, Swing * data.Delta.X, SwingSeconds, value => rotateValue = value).OnStep(() =>
                {
                    // The tween delivers a total, while RotateModel expects a change. That is why
                    // both values are reset before each swing.
                    RotateModel(rotateValue - lastValue);
                    lastValue = rotateValue;
                });
                break;
        }
    }

    private void ShowRisenSkill()
    {
        SetPlayerData();
        Celebrate();
    }

    /// <summary>
    /// Takes the level after the current one. Exactly one of m_NotMax, m_Max and m_Missing is
    /// shown: the card can rise, is at its last level, or isn't the player's.
    /// </summary>
    private void ShowNextLevel(int level)
    {
        var card = _card.CardBaseInfo;
        var isMine = _card.PlayerData.HaveCard;
        _nextLevel = _cards.GetCardNumber(_card.Key, level);
        m_NotMax.Active = isMine && _nextLevel != null;
        m_Max.Active = isMine && _nextLevel == null;
        m_Missing.Active = !isMine;
        GrayEffect.Set(m_Upgrade, !m_NotMax.Active);
        // The check for an upgrade runs only for a card the player has and that has a next level.
        m_CardUpgradeTip.Active = isMine && _nextLevel != null && _cards.CheckCardUpgradeWithPizza(_card.Key).CanUpgrade;
        if (!isMine)
        {
            var levels = Context.Require<ChapterSectionLevelDBModelGen>();
            m_Source.Text = levels.GetData(_cards.GetUnlockChapterId(_card.Key))?.Name ?? "";
        }
        m_ExpBar.Progress = _cards.GetCurrentExpScale(_card.Key);
        m_ExpCount.Text = _nextLevel == null ? "" : $"{Digits.Of(_items.GetItemNum(card.ExpID))} / {Digits.Of(_nextLevel.ExpCount)}";
        if (_nextLevel == null)
            return;
        // The price in money is red if the player can't pay it.
        m_WhiteGold.Text = m_RedGold.Text = Digits.Of(_nextLevel.MoneyCount);
        // Having exactly the price is enough: 500 of 500 shows white. Just one of the two texts is
        // visible.
        m_WhiteGold.Active = _items.GetItemNum(card.MoneyID) >= _nextLevel.MoneyCount;
        m_RedGold.Active = !m_WhiteGold.Active;
    }

    private void ShowFetters(bool open)
    {
        m_Fetters.Active = open;
        if (open)
            m_FettersDetailList.Datacontext = _fettersDetailList;
    }

    private void RotateModel(float delta) => PlatformUIModelMount.Turn(_Fx.Transform, delta, RotationSpeed);

    /// <summary>Plays the animation in which the model appears.</summary>
    private void SetBaseModel(AppearanceAsset model)
    {
        // Called when the model has loaded and again by PlayUpgradeEffect, which makes the same
        // model appear once more.
        _curObj = model;
        foreach (var animator in model.Animators)
            RoutineManager.Instance.Start(ShowAtEndOfFrame(animator));
    }

    private static IEnumerator ShowAtEndOfFrame(Animator animator)
    {
        // The routine runs on the RoutineManager, not on this screen, so the animator may be gone
        // by the end of the frame.
        yield return WaitForEndOfFrame.Instance;
        if (!Lifetime.IsMissing(animator))
            animator.SetTrigger(Show);
    }
}

/// <summary>A skill of the card, with its level, whether it can be upgraded, and what keeps it from that.</summary>
public record SkillBaseDescItem(CardSkillEntityGen Skill, int Level, UpgradeSkillState State, string Limit);

/// <summary>A skill on the screen of its card. A tap opens its description.</summary>
public class SkillBaseDescItemBusiness : SkillBaseDescItemBusinessBase<SkillBaseDescItem>
{
    private PressAnimation _press = null!;
    private CardDescriptionPanelView _screen = null!;

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _press = new(m_Panel.Transform!.GetComponent<Animator>()!);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        // The screen puts itself into Extra in OnStart; without it a tap would have nowhere to go,
        // so the item fails here.
        _screen = GetExtra<CardDescriptionPanelView>() ?? throw new Exception(" SkillDetailDescription列表未设置Extra");
        m_Level.Text = Digits.Of(data!.Level);
        m_SkillIcon.Asset = data.Skill.IconAssets.AssetGuid();
        m_GreenTip.Active = data.State == UpgradeSkillState.CanUpgrade;
        // A skill with the state None is shown as complete too, not only one at its highest level.
        m_Max.Active = data.State is UpgradeSkillState.None or UpgradeSkillState.MaxLevel;
        m_Limit.Text = data.Limit;
        m_GrayTip.Active = false;
    }

    protected override void OnSkillButtonPointer(UiPointerEventType type, PointerEventData? data)
    {
        _press.Follow(type);
        // The parameter hides the field of the same name, so the item's skill has to be read
        // through this.
        if (type == UiPointerEventType.Click)
            _screen.ShowSkillDescriptionMount(this.data!.Skill.Id);
    }
}
