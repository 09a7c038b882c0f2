/*
 * Copies item amounts, the name, the level and the experience from the data managers into the text
 * elements and the bar that its owner supplies. Begin subscribes the handlers and then calls them
 * once, so the elements are filled before the first change; afterwards the managers' notifications
 * drive each update. The handlers read the current value from the managers, and nothing is cached
 * here. End takes the same handlers off again, so each Begin needs its End.
 */
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>Shows the player's items, name and level on the screen of the city, and keeps them up to date.</summary>
internal sealed class PlayerReadouts(RunnableNode context)
{
    private readonly ItemDataManager _itemDataManager = context.Require<ItemDataManager>();
    private readonly PlayerCityDataManager _playerCityDataManager = context.Require<PlayerCityDataManager>();
    private readonly LevelRewardsDBModelGen _playerLevelManager = context.Require<LevelRewardsDBModelGen>();

    /// <summary>Where the number of each item stands.</summary>
    public required Dictionary<int, IUiText> Items { get; init; }

    public required IUiText Name { get; init; }
    public required IUiText Level { get; init; }

    /// <summary>The experience, and how much the next level needs.</summary>
    public required IUiText Experience { get; init; }

    public required IUiProgress ExperienceBar { get; init; }

    /// <summary>
    /// The handlers are called directly after subscribing because a subscription alone only reports
    /// later changes.
    /// </summary>
    public void Begin()
    {
        _itemDataManager.AddChangedListen(ResourcesUpdate);
        _itemDataManager.AddChangedListen(onExpChange);
        _playerCityDataManager.OnPlayerNameChange += onNameUpdate;
        _playerCityDataManager.OnPlayerLevelChange += onLevelUpdate;
        foreach (var item in Items.Keys)
            ResourcesUpdate(item);
        onNameUpdate(_playerCityDataManager.PlayerName);
        onLevelUpdate(_playerCityDataManager.PlayerLevel);
        onExpChange(ItemIds.PlayerExperience);
    }

    /// <summary>
    /// Mirrors Begin handler by handler. One left out here would stay registered and go on writing
    /// to these elements.
    /// </summary>
    public void End()
    {
        _itemDataManager.RemoveChangedListen(ResourcesUpdate);
        _itemDataManager.RemoveChangedListen(onExpChange);
        _playerCityDataManager.OnPlayerNameChange -= onNameUpdate;
        _playerCityDataManager.OnPlayerLevelChange -= onLevelUpdate;
    }

    /// <summary>
    /// Changes of items without an entry in Items are ignored, so the listener can receive the key
    /// of any item.
    /// </summary>
    private void ResourcesUpdate(int item)
    {
        if (Items.TryGetValue(item, out var text))
            text.Text = item switch
            {
                ItemIds.Coin or ItemIds.Diamond => StockText.OfMoney(_itemDataManager.GetItemNum(item)),
                ItemIds.Battery => Digits.Of(_itemDataManager.GetItemNum(item)),
                _ => GetWarehouseData(item),
            };
    }

    /// <summary>The stock and the capacity of the warehouses; red if they are full. Without a city or a warehouse there is none.</summary>
    private string GetWarehouseData(int item)
    {
        var count = _itemDataManager.GetItemNum(item);
        var room = _itemDataManager.GetMax(item);
        // Without a positive capacity only the stock is shown. Past this check, a stock that
        // reaches the capacity turns red: 50 of 50 does, 49 of 50 doesn't.
        if (room <= 0)
            return Digits.Of(count);
        var text = count != 0 && count >= room ? $"<color=red>{count}</color>/{room}" : $"{count}/{room}";
        // The length is added up from the two numbers and the slash, because the text itself may
        // contain colour tags that the player doesn't see.
        var length = Digits.Of(count).Length + 1 + Digits.Of(room).Length;
        return StockText.Fit(text, length);
    }

    private void onNameUpdate(string name) => Name.Text = _playerCityDataManager.PlayerName;

    private void onLevelUpdate(int level) => Level.Text = Digits.Of(_playerCityDataManager.PlayerLevel);

    private void onExpChange(int item)
    {
        // Shares the item listener with ResourcesUpdate, so changes of other items arrive here too
        // and are dropped.
        if (item != ItemIds.PlayerExperience)
            return;
        var count = _itemDataManager.GetItemNum(item);
        var needed = _playerLevelManager.getLevelData(_playerCityDataManager.PlayerLevel).toNextExp;
        // The cast keeps the fraction: 30 of 120 fills a quarter of the bar.
        ExperienceBar.Progress = (float)count / needed;
        Experience.Text = $"{count}/{needed}";
    }
}
