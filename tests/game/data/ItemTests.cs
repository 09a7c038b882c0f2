/*
 * Checks how the item manager adds, pays, saves, announces and lists items. Each test gets three
 * item rows, an empty preference file in a temporary folder and a freshly started manager. Changes
 * first gather in the controller's Changed collection; Update, called once per frame, then saves
 * them and tells the listeners. Tests therefore look at amounts right after a call, but at saved
 * strings and announcements only after Update.
 */
using Engine.Machine;
using Framework.Services;
using Game.Data;

namespace Game.Tests.Data;

/// <summary>Coins, of which one may have 10, steel, which warehouses store, and a key in another tab.</summary>
public sealed class ItemTests : IDisposable
{
    private const int Coin = 7, Steel = 8, Key = 9;
    private const int Plenty = int.MaxValue;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("items");
    private readonly TableNode _node = new();
    private readonly ItemDataManager _items;

    public ItemTests()
    {
        Preferences.Current = new(Path.Combine(_folder.FullName, "preferences.json"));
        new PlayerDataManger().Initialize();
        // Key has the same classification and tab as Coin but not inPack, and is therefore missing
        // from the warehouse lists.
        _node.Add<ItemDBModelGen, ItemEntityGen>(
            new ItemEntityGen { Id = Coin, MaxStackNum = 10, classification = 1, subClassification = 11, inPack = true, Quality = 2 },
            new ItemEntityGen
            {
                Id = Steel,
                MaxStackNum = Plenty,
                ItemType = 9,
                classification = 1,
                subClassification = 12,
                inPack = true,
            },
            new ItemEntityGen { Id = Key, MaxStackNum = 1, classification = 1, subClassification = 11 });
        // Tab 12 stands before 11 on purpose, so that the order of the table can be told from the
        // order of the ids.
        _node.Add<ItemSubClassificationDBModelGen, ItemSubClassificationEntityGen>(
            new ItemSubClassificationEntityGen { Id = 12, MasterClassificationId = 1 },
            new ItemSubClassificationEntityGen { Id = 11, MasterClassificationId = 1 });
        _items = (ItemDataManager)new ItemDataManagerWrapper().Create();
        _node.AddComponent(_items);
        _node.Initialize();
        _items.OnStart();
    }

    public void Dispose()
    {
        _items.Destroy();
        _folder.Delete(recursive: true);
    }

    /// <summary>
    /// Without alwaysAdd, 5 coins on top of 8 are refused whole, and no surplus is reported. With
    /// it, 2 are taken and 3 reported. Someone who already has 12, more than the maximum, keeps
    /// them and gets nothing. In the last row the plain sum would overflow an int: there is room
    /// for 1, so Plenty - 1 is the surplus.
    /// </summary>
    [Theory]
    [InlineData(Coin, 8, 5, false, false, 8, 0)]
    [InlineData(Coin, 8, 5, true, true, 10, 3)]
    [InlineData(Coin, 8, 2, false, true, 10, 0)]
    [InlineData(Coin, 12, 1, true, true, 12, 1)]
    [InlineData(Steel, Plenty - 1, Plenty, true, true, Plenty, Plenty - 1)]
    public void One_has_no_more_than_there_is_room_for_and_never_less_for_getting_some(
        int item, int had, int more, bool alwaysAdd, bool isAdded, int has, int surplus)
    {
        // Sets the amount directly, past the maximum if need be, which is how a coin stock of 12
        // comes about.
        _items.Update(new(item, had), false);
        Assert.Equal(isAdded, _items.Controller.AddItem(item, more, out var lost, alwaysAdd));
        Assert.Equal(has, _items.GetItemNum(item));
        Assert.Equal(surplus, lost);
    }

    /// <summary>
    /// The stock is 5 of each. An item named twice has to be added up before anything is taken: 3 +
    /// 3 coins are too many although each 3 could be paid, while 2 + 3 use up the stock exactly. A
    /// price of 0 counts as paid.
    /// </summary>
    [Theory]
    [InlineData("7-3 8-2", true, 2, 3)]
    [InlineData("7-3 8-6", false, 5, 5)]
    [InlineData("7-3 7-3", false, 5, 5)]
    [InlineData("7-2 7-3", true, 0, 5)]
    [InlineData("7-0", true, 5, 5)]
    public void One_pays_the_whole_price_or_nothing(string price, bool isPaid, int coins, int steel)
    {
        _items.AddItems([new(Coin, 5), new(Steel, 5)]);
        Assert.Equal(isPaid, _items.RemoveItems([.. price.Split(' ').Select(item => new ItemInfo(item))]));
        Assert.Equal(coins, _items.GetItemNum(Coin));
        Assert.Equal(steel, _items.GetItemNum(Steel));
    }

    [Fact]
    public void Wrong_amounts_and_unknown_items_change_nothing()
    {
        // Even an amount of 0 fails for an unknown item, so the id is checked whatever the amount.
        var (negative, unknown) =
            (Record.Exception(() => _items.AddItem(Coin, -1, true)), Record.Exception(() => _items.AddItem(5, 0, true)));
        Assert.Equal("num Cannot be less than 0", negative?.Message);
        Assert.Equal("AddItem failed. There is no article with ID:5 in the Item table", unknown?.Message);
        Assert.ThrowsAny<Exception>(() => _items.RemoveItems([new(Coin, -1)]));
        // The known item comes first in the list. It must not be added before the unknown one is
        // found, and the checks below see neither coins nor a pending change.
        Assert.ThrowsAny<Exception>(() => _items.AddItems([new(Coin, 1), new(5, 1)]));
        Assert.Equal(0, _items.GetItemNum(Coin));
        Assert.Equal(0, _items.Controller.Changed.Count);
    }

    [Fact]
    public void A_change_is_saved_and_told_once_in_a_frame_also_one_that_a_listener_makes()
    {
        var told = new List<string>();
        // A listener that throws must not keep the next one from being told, nor end the update.
        _items.AddChangedListen(_ => throw new InvalidOperationException("a broken listener"));
        _items.AddChangedListen(id =>
        {
            // Notes the saved string at the moment of the call, which proves that saving comes
            // before telling.
            told.Add($"{id} {Saved(id)}");
            if (id == Coin)
                _items.AddItem(Steel, 1, true);
        });
        _items.AddItem(Coin, 1, true);
        _items.AddItem(Key, 1, true);
        _items.AddItem(Coin, 2, true);
        Assert.Equal("", Saved(Coin));
        // Several frames give the Steel that the listener adds time to be told as well, and would
        // reveal an announcement that comes twice. The two additions of coins arrive as one, with
        // the sum of 3.
        for (var frame = 0; frame < 3; frame++)
            _items.Update();
        Assert.Equal(["7 7-3", "9 9-1", "8 8-1"], told);
    }

    [Fact]
    public void A_damaged_record_costs_no_other()
    {
        PlayerDataManger.Instance.SetString("L_ItemInfos7", "7-x");
        PlayerDataManger.Instance.SetString("L_ItemInfos8", "8-12");
        // The record of Key names item 8. It must count neither for Key nor for Steel, which keeps
        // its 12.
        PlayerDataManger.Instance.SetString("L_ItemInfos9", "8-1");
        _items.GetInfo();
        Assert.Equal(0, _items.GetItemNum(Coin));
        Assert.Equal(12, _items.GetItemNum(Steel));
        Assert.Equal(0, _items.GetItemNum(Key));
        // Reading the saves is no change, so there is nothing to save or tell afterwards.
        Assert.Equal(0, _items.Controller.Changed.Count);
    }

    [Fact]
    public void The_warehouse_shows_items_by_their_tabs()
    {
        // Tab 0 stands for every tab of the classification. The player owns none of these items,
        // so an amount of 0 doesn't hide them. With true the order agrees with the tab table, 12
        // before 11; with false it follows the item rows.
        Assert.Equal([Steel, Coin], _items.GetItemInfoWithClassification(1, 0, true).Select(item => item.Id));
        Assert.Equal([Coin, Steel], _items.GetItemInfoWithClassification(1, 0, false).Select(item => item.Id));
        Assert.Equal([Coin], _items.GetItemInfoWithClassification(1, 11, true).Select(item => item.Id));
        // The argument is not the number in the ItemType column: 0 finds Steel, whose row says 9.
        Assert.Equal([Steel], _items.GetItemInfosWithItemType(0).Select(item => item.Id));
        var tabs = new List<ItemSubClassificationEntityGen>();
        _items.getSubClassifyBy(1, tabs);
        Assert.Equal([12, 11], tabs.Select(tab => tab.Id));
        Assert.Equal(10, _items.GetMax(Coin));
        // For Steel, GetMax reports 0 until UpdateMax has set a value, whatever MaxStackNum says.
        // Coin keeps the 10 from its row and refuses an update.
        Assert.Equal(0, _items.GetMax(Steel));
        Assert.False(_items.Controller.UpdateMax(Coin, 5));
        Assert.True(_items.Controller.UpdateMax(Steel, 500));
        Assert.Equal(500, _items.GetMax(Steel));
    }

    private static string Saved(int item) => PlayerDataManger.Instance.GetString($"L_ItemInfos{item}");
}
