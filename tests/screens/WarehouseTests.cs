/*
 * Opens an item's description over the warehouse and checks that a tap beside them closes only the
 * upper screen, while a tap on the description closes nothing.
 */
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The warehouse, over the city.</summary>
public sealed class WarehouseTests : ScreenJourney
{
    [Fact]
    public void A_tap_beside_the_warehouse_or_one_of_its_items_puts_only_that_away()
    {
        var beside = new float2(20, 300);
        Open<ItemWarehousePanelView>(UIDefines.ItemWarehousePanel);
        var item = Open<ShowItemInfoPanelView>(UIDefines.ShowItemInfoPanel, new ItemInfo(ItemIds.Coin, 5));
        Touch(ScreenOf(Find(item, "descibe")).Center);
        Run(30);
        Assert.True(IsOpen(UIDefines.ShowItemInfoPanel));
        Touch(beside);
        WaitFor("the item's end", () => !IsOpen(UIDefines.ShowItemInfoPanel));
        // Gives the same tap thirty more frames to reach the warehouse, which has to stay open.
        Run(30);
        Assert.True(IsOpen(UIDefines.ItemWarehousePanel));
        Touch(beside);
        WaitFor("the warehouse's end", () => !IsOpen(UIDefines.ItemWarehousePanel));
        Assert.Empty(Errors);
    }
}
