/*
 * Shows the player's items, name, level and experience while the city's screen is open, and tells
 * him news about them. BeginReadouts subscribes to the data managers, sends the current values
 * through the same handlers that later changes use, and then starts the tasks; EndReadouts undoes
 * this. A changed item reaches both ResourcesUpdate and onExpChange, and each picks out the ids it
 * shows. TellNews and TellOfStudy stand apart from this and hold their notices back while the
 * combat loading screen is shown.
 */
using Framework.Services;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

// The readouts of the player's items, name and level.
public partial class CityMainUIView
{
    /// <summary>The last study of which the player was told; 0 before the first.</summary>
    private int _toldStudy;

    private void BeginReadouts()
    {
        _itemDataManager.AddChangedListen(ResourcesUpdate);
        _itemDataManager.AddChangedListen(onExpChange);
        // Fills the counters before anything changes. Boost time is in the list although it has no
        // counter, since ResourcesUpdate turns it into the boost bar.
        foreach (var item in (ReadOnlySpan<int>)
        [
            ItemIds.Coin, ItemIds.Diamond, ItemIds.Energy, ItemIds.Steel, ItemIds.Stone,
            ItemIds.GoldEnergy, ItemIds.Battery, ItemIds.BoostTime,
        ])
            ResourcesUpdate(item);
        _playerCityDataManager.OnPlayerNameChange += onNameUpdate;
        _playerCityDataManager.OnPlayerLevelChange += onLevelUpdate;
        onNameUpdate(_playerCityDataManager.PlayerName);
        onLevelUpdate(_playerCityDataManager.PlayerLevel);
        onExpChange(ItemIds.PlayerExperience);
        BeginTasks();
    }

    private void EndReadouts()
    {
        // The tasks were started last and are stopped first.
        EndTasks();
        _itemDataManager.RemoveChangedListen(ResourcesUpdate);
        _itemDataManager.RemoveChangedListen(onExpChange);
        _playerCityDataManager.OnPlayerNameChange -= onNameUpdate;
        _playerCityDataManager.OnPlayerLevelChange -= onLevelUpdate;
    }

    protected override void OnEnergyMaskClick() => Introduce(m_EnergyMask, ItemIds.Energy);

    protected override void OnCoinMaskClick() => Introduce(m_CoinMask, ItemIds.Coin);

    protected override void OnDiamondMaskClick() => Introduce(m_DiamondMask, ItemIds.Diamond);

    protected override void OnSteelMaskClick() => Introduce(m_SteelMask, ItemIds.Steel);

    protected override void OnStoneMaskClick() => Introduce(m_StoneMask, ItemIds.Stone);

    protected override void OnGoldMaskClick() => Introduce(m_GoldMask, ItemIds.GoldEnergy);

    private void Introduce(IUiRect chip, int item) => CommonIntroducePanelView.ShowItem(Context, chip, item);

    /// <summary>
    /// An item without a counter, such as experience, changes no text but still has the group's red
    /// dot checked again.
    /// </summary>
    private void ResourcesUpdate(int item)
    {
        // Boost time changes in each tick, and no card costs it.
        if (item == ItemIds.BoostTime)
        {
            SetBoostEnergyProcess();
            return;
        }
        // Coins and diamonds are shown as money and batteries as a bare number; the other counters
        // also show how much the warehouses hold.
        if (FindReadout(item) is { } text)
            text.Text = item switch
            {
                ItemIds.Coin or ItemIds.Diamond => StockText.OfMoney(_itemDataManager.GetItemNum(item)),
                ItemIds.Battery => Digits.Of(_itemDataManager.GetItemNum(item)),
                _ => GetWarehouseData(item),
            };
        m_GroupRedDot.Active = _cardDataManager.CardSkillCanUpgrade();
    }

    private IUiText? FindReadout(int item) => item switch
    {
        ItemIds.Coin => m_Coin,
        ItemIds.Energy => m_Energy,
        ItemIds.Diamond => m_Diamond,
        ItemIds.Steel => m_SteelProducts,
        ItemIds.Stone => m_Stone,
        ItemIds.GoldEnergy => m_GoldEnergy,
        ItemIds.Battery => m_BoostEnergyNum,
        _ => null,
    };

    /// <summary>The stock and the capacity of the warehouses; red if they are full. Without a city or a warehouse there is none.</summary>
    private string GetWarehouseData(int item)
    {
        var count = _itemDataManager.GetItemNum(item);
        var room = _itemDataManager.GetMax(item);
        // Without a capacity there is nothing to compare with, so the count stands alone.
        if (room <= 0)
            return Digits.Of(count);
        var text = count != 0 && count >= room ? $"<color=red>{count}</color>/{room}" : $"{count}/{room}";
        // The length counts what the player sees, without the colour tags. For 500 of 500 that is
        // 3 + 1 + 3 = 7 characters, while the tagged text has 26.
        var length = Digits.Of(count).Length + 1 + Digits.Of(room).Length;
        return StockText.Fit(text, length);
    }

    /// <summary>
    /// The argument just fits the event; the name is read from the manager, as the level is below.
    /// </summary>
    private void onNameUpdate(string name) => m_PlayerName.Text = _playerCityDataManager.PlayerName;

    private void onLevelUpdate(int level) => m_CharacterLevel.Text = Digits.Of(_playerCityDataManager.PlayerLevel);

    /// <summary>Tells as soon as the city is seen of a damaged save, and of a new level, which most players reach in fights.</summary>
    private void TellNews()
    {
        var (known, level) = (_playerCityDataManager.KnownLevel, _playerCityDataManager.PlayerLevel);
        // Returning during combat loading leaves both the damage flag and KnownLevel untouched, so
        // the news is still there for the next call.
        if (level <= known && !_playerCityDataManager.IsDamageNews || UIHelper.IsShow(Context, UIDefines.CombatLoading))
            return;
        if (_playerCityDataManager.IsDamageNews)
        {
            // Cleared before the panel opens, so the next call doesn't tell of the same damage
            // again.
            _playerCityDataManager.IsDamageNews = false;
            CommonConfirmPanelView.OpenConfirmPanelView(Context, _commonTipManger.Get(TipIds.CityDamaged), null, null);
        }
        // Damage alone also gets this far; without a new level there is nothing more to tell.
        if (level <= known)
            return;
        // The local known keeps the old level for the rewards below. If it was 3 and the level is
        // now 5, one tip names level 5 and describes GetRewards(3, 5).
        _playerCityDataManager.KnownLevel = level;
        AudioManager.Instance?.PlayUIByEvent(SoundEvents.LevelUp, 1);
        _commonTipManger.ShowTip(TipIds.MayorRisen, [level, _itemDataManager.Describe(_playerLevelManager.GetRewards(known, level))]);
    }

    /// <summary>Tells once of a finished study, unless another notice is being read.</summary>
    public void TellOfStudy(int technology)
    {
        // A study held back here isn't remembered, so a later call can still tell of it. Just the
        // last one told is kept: after 7 and then 9, 7 would be told again.
        if (technology == _toldStudy
            || UIHelper.IsShow(Context, UIDefines.CombatLoading) || UIHelper.IsShow(Context, UIDefines.CombatTipInfoPanel))
            return;
        _toldStudy = technology;
        _commonTipManger.ShowTip(TipIds.StudyDone, [Context.Require<TechnologyTreeDBModelGen>().GetData(technology)!.Name]);
    }

    private void onExpChange(int item)
    {
        if (item != ItemIds.PlayerExperience)
            return;
        var count = _itemDataManager.GetItemNum(item);
        var needed = _playerLevelManager.getLevelData(_playerCityDataManager.PlayerLevel).toNextExp;
        // The cast keeps the fraction: 30 of 120 gives 0.25, where whole numbers would give 0.
        m_ExpProgress.Progress = (float)count / needed;
        m_ExpNumText.Text = $"{count}/{needed}";
    }
}
