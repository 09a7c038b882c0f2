/*
 * Lets the player choose how many levels to raise a card by, and pays for them. OnStart stores in
 * _result what the card manager allows, and SetUpgradeData turns a requested count into
 * _targetCount and redraws the texts, properties and buttons. Pointer events go through Press: a
 * click acts at once, while a long press only sets the state from which Update repeats the action.
 * Both ways end in Act, whose false result stops the repetition. After an upgrade, _result has to
 * be fetched again before SetUpgradeData, which takes its limits from it.
 */
using Engine.Canvas;
using Engine.Machine;
using Framework.Assets;
using Framework.Base;
using Framework.Services;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

public class CardUpgradeMountData
{
    public PlayerCardInfo Info = null!;

    /// <summary>The screen of the card, which is updated after upgrades; null if there is none.</summary>
    public CardDescriptionPanelView? View;
}

/// <summary>The buttons that repeat their action while they are held.</summary>
public enum OnPointerType { AddButton, ReduceButton, UpgradeButton }

/// <summary>Upgrades a card by as many levels as the player chooses.</summary>
public class CardUpgradeMountView : CardUpgradeMountViewBase, IUpdate
{
    /// <summary>The seconds between the actions of a held button, and between flashes.</summary>
    private const float RepeatSeconds = 0.1f, EffectSeconds = 0.5f;

    private CardUpgradeMountData _data = null!;
    /// <summary>
    /// Fetched in OnStart and after each successful upgrade; choosing another count doesn't refresh
    /// it.
    /// </summary>
    private CardUpgradeResult _result;
    /// <summary>
    /// The chosen number of levels: 0 at the highest level, 1 if the card can't be upgraded now,
    /// otherwise from 1 to _result.UpgradeCount.
    /// </summary>
    private int _targetCount;

    /// <summary>The card's numbers as they are shown. After an upgrade they count up from there.</summary>
    private List<BasePropertyInfoItem> _properties = [];

    private CardDataManager _cards = null!;
    private ItemDataManager _items = null!;
    private CommonTipManger _tips = null!;
    private CommonResManger _icons = null!;

    private OnPointerType _onPointerType;
    private bool _isLongPress;
    /// <summary>
    /// Cleared when the button is released or its repeated action is refused. Update then stays
    /// idle until the next long press sets it again.
    /// </summary>
    private bool _continue = true;

    /// <summary>Whether the held button has acted yet. In slow frames it may be released before.</summary>
    private bool _hasActed;

    /// <summary>
    /// The time since the last repeated action and since the last flash. A long press starts both
    /// at their full interval, so the next Update acts without waiting.
    /// </summary>
    private float _time, _effectTime;

    /// <summary>The frame of the last upgrade. Another click in the same frame doesn't count.</summary>
    private int _upgradeFrame = -1;

    private bool CanAdd => _result.CanUpgrade && _targetCount < _result.UpgradeCount;

    private bool CanReduce => _result.CanUpgrade && _targetCount > 1;

    public override object MakeExample(RunnableNode context) => new CardUpgradeMountData { Info = CardExample.Make(context) };

    public override void OnStart()
    {
        base.OnStart();
        _data = Parameter as CardUpgradeMountData ?? throw new Exception("There is no card to be raised.");
        _cards = Context.Require<CardDataManager>();
        _items = Context.Require<ItemDataManager>();
        _tips = Context.Require<CommonTipManger>();
        _icons = Context.Require<CommonResManger>();
        _result = _cards.CheckCardUpgradeWithPizza(_data.Info.Key);
        // With no earlier rows, OldData stays null in the first listing, so no number counts up
        // when the screen opens.
        _properties = [];
        SetUpgradeData(1);
        _isLongPress = false;
        _continue = true;
        m_UI_shengji.Active = false;
    }

    /// <summary>Repeats the action of a held button.</summary>
    public void Update()
    {
        if (!_isLongPress || !_continue)
            return;
        _time += GameTime.Delta;
        _effectTime += GameTime.Delta;
        if (_time >= RepeatSeconds)
        {
            // Starting from zero, not subtracting the interval, limits a held button to one action
            // a frame: a frame of 0.35 seconds gives one action, not three.
            _time = 0;
            // Set before Act, because Upgrade reads it to leave the flashing to the timer below.
            _hasActed = true;
            _continue = Act(_onPointerType);
        }
        // Checks _continue again, since the action just above may have been refused; a refused
        // action brings no flash.
        if (_continue && _effectTime >= EffectSeconds)
        {
            _effectTime = 0;
            Flash();
        }
    }

    protected override void OnCloseClick() => Handle!.Close(true);

    protected override void OnClose2Click() => Handle!.Close(true);

    /// <summary>
    /// SetUpgradeData cuts this down to _result.UpgradeCount.
    /// </summary>
    protected override void OnMaxButtonClick() => Add(int.MaxValue);

    /// <summary>
    /// SetUpgradeData raises -1 to 1, the smallest choice.
    /// </summary>
    protected override void OnMinButtonClick() => Choose(CanReduce, -1, TipIds.Least);

    protected override void OnNeedResBtnClick() => CommonIntroducePanelView.ShowItem(Context, m_NeedResBtn, ItemIds.SharedExperience);

    protected override void OnAddButtonPointer(UiPointerEventType type, PointerEventData? data) =>
        Press(OnPointerType.AddButton, type);

    protected override void OnReduceButtonPointer(UiPointerEventType type, PointerEventData? data) =>
        Press(OnPointerType.ReduceButton, type);

    protected override void OnUpgradeButtonPointer(UiPointerEventType type, PointerEventData? data) =>
        Press(OnPointerType.UpgradeButton, type);

    private void Press(OnPointerType button, UiPointerEventType type)
    {
        switch (type)
        {
            case UiPointerEventType.Down:
                _isLongPress = false;
                break;
            case UiPointerEventType.Up:
                // _isLongPress stays set here, so that the click which follows the release can
                // still be told from a short one.
                _continue = false;
                break;
            // The click at the end of a long press doesn't count, unless nothing has happened so far.
            case UiPointerEventType.Click when !_isLongPress || !_hasActed:
                Act(button);
                break;
            case UiPointerEventType.LongPress:
                _isLongPress = _continue = true;
                _hasActed = false;
                _onPointerType = button;
                _time = RepeatSeconds;
                _effectTime = EffectSeconds;
                break;
        }
    }

    /// <summary>Performs the action of a button. False if it wasn't possible.</summary>
    private bool Act(OnPointerType button) => button switch
    {
        OnPointerType.AddButton => Add(_targetCount + 1),
        OnPointerType.ReduceButton => Choose(CanReduce, _targetCount - 1, TipIds.Least),
        _ => Upgrade(),
    };

    private bool Add(int count)
    {
        // The first level beyond those that _result allows: at level 6 with an UpgradeCount of 3,
        // it is 10. If that level has no numbers, the refusal names the highest level as the
        // reason, otherwise a lack of shared experience.
        var next = _data.Info.PlayerData.CardLevel + _result.UpgradeCount + 1;
        return Choose(CanAdd, count, TipIds.MostLevels, _cards.GetCardNumber(_data.Info.Key, next) == null
            ? _tips.Get(TipIds.HighestLevel) : $"{_items.GetItemInfo(ItemIds.SharedExperience)!.Name}不足");
    }

    /// <summary>
    /// Applies the count, or shows the refusal with its reason. Returning canChoose ends the
    /// repetition at the first refusal, so a held button shows the tip once.
    /// </summary>
    private bool Choose(bool canChoose, int count, int refusal, params object[] reason)
    {
        if (canChoose)
            SetUpgradeData(count);
        else
            _tips.ShowTip(refusal, reason);
        return canChoose;
    }

    private bool Upgrade()
    {
        // Refuses without a tip, as the upgrade of this frame has already been done.
        if (_upgradeFrame == GameTime.Frame)
            return false;
        // The experience may suffice for more levels than the player's money.
        if (!_result.CanUpgrade || _cards.UpgradeCardWithPizza(_data.Info.Key, _targetCount) == 0)
        {
            _tips.ShowTip(_result.IsMax ? TipIds.HighestLevel : TipIds.CardMaterialsMissing);
            return false;
        }
        _upgradeFrame = GameTime.Frame;
        // The old result was worked out for the level and experience before the payment, so its
        // UpgradeCount no longer fits.
        _result = _cards.CheckCardUpgradeWithPizza(_data.Info.Key);
        SetUpgradeData(1);
        _data.View?.SetPlayerData();
        // A click flashes here. While a held button repeats, Update flashes instead, at most once
        // in EffectSeconds rather than with each level.
        if (!_isLongPress || !_hasActed)
            Flash();
        return true;
    }

    private void Flash()
    {
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.LevelUp, 1);
        // The element stays active after a flash, so setting it to true alone would change nothing
        // the next time.
        m_UI_shengji.Active = false;
        m_UI_shengji.Active = true;
        View!.DoTween("LevelRise", null);
        _data.View?.Celebrate();
    }

    private void SetUpgradeData(int requested)
    {
        var card = _data.Info;
        var level = card.PlayerData.CardLevel;
        // With an UpgradeCount of 4, int.MaxValue becomes 4 and -1 becomes 1. A card that can't be
        // upgraded yet still gets 1, which previews the cost of its next level; at the highest
        // level 0 leaves nothing to add up.
        _targetCount = _result.CanUpgrade ? Math.Max(Math.Min(_result.UpgradeCount, requested), 1) : _result.IsMax ? 0 : 1;
        m_Tip_max.Active = m_MaxActive.Active = _result.IsMax;
        m_UpgradePart.Active = m_UpgradeActive.Active = !_result.IsMax;
        m_UpgradeTargetTip.Text = $"LV.{Digits.Of(level + _targetCount)}";
        var owned = Digits.Of(_items.GetItemNum(ItemIds.SharedExperience));
        var missing = Math.Max(_cards.GetUpgradeNeedExp(card.Key, _targetCount), 0);
        // The owned experience is marked only if a next level exists but can't be reached now.
        m_HaveCount.Text = Mark(owned, !_result.IsMax && !_result.CanUpgrade) + "/" + Digits.Of(missing);
        var money = 0;
        // Each level has its own price: from level 6 with three levels chosen, those of 7, 8 and 9
        // are added. A level without numbers adds 0.
        for (var i = 1; i <= _targetCount; i++)
            money += _cards.GetCardNumber(card.Key, level + i)?.MoneyCount ?? 0;
        m_Money.Text = Mark(Digits.Of(money), _items.GetItemNum(card.CardBaseInfo.MoneyID) < money);
        m_UpgradeTip.Text = Digits.Of(level);
        m_UpgradeTipNext.Text = Digits.Of(level + _targetCount);
        ListProperties();
        SetButtonState();
    }

    private void ListProperties()
    {
        // This throws if the target level has no numbers, so _targetCount must be limited first. A
        // count of 0 compares the level with itself and shows no gains.
        var rows = CardProperties.List(
            _cards, _icons, _data.Info, CardPropertyTypeFilter.Hitpoints | CardPropertyTypeFilter.Damage, _targetCount);
        // Rows are matched by position, which relies on both listings having the same properties.
        // If only the chosen count changed, the old and new numbers are equal and nothing counts
        // up; only the gain differs.
        for (var i = 0; i < rows.Count && i < _properties.Count; i++)
            rows[i].OldData = _properties[i].PropertyData;
        m_PropertyList.Datacontext = _properties = rows;
    }

    private static string Mark(string count, bool isTooLittle) => isTooLittle ? $"<color=#ff6a66>{count}</color>" : count;

    /// <summary>
    /// Depends on _result and _targetCount, so it has to run after both are updated.
    /// </summary>
    private void SetButtonState()
    {
        GrayEffect.Set(m_UpgradeButton, !_result.CanUpgrade);
        GrayEffect.Set(m_AddButton, !CanAdd);
        GrayEffect.Set(m_MaxButton, !CanAdd);
        GrayEffect.Set(m_ReduceButton, !CanReduce);
        GrayEffect.Set(m_MinButton, !CanReduce);
    }
}
