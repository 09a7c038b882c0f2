/*
 * Buys in the shop by touching its goods at their place on the screen and answering the question
 * that follows. Give sets what the player owns, Ask touches an item, Answer presses buttons of the
 * question, and the tests then compare the counts of items with what the screens show. Goods must
 * be scrolled into view before Ask, as it touches a real position.
 */
using Engine.Canvas;
using Engine.Objects;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The shop, over the city.</summary>
public sealed class ShopTests : ScreenJourney
{
    private const int Drawing = 10002;
    /// <summary>
    /// Tabs are counted from 1, while the lists on the screen are counted from 0, hence the "tab -
    /// 1" further down.
    /// </summary>
    private const int Supplies = 1, Workshop = 3, Treasures = 4;

    [Fact]
    public void A_purchase_takes_and_gives_once()
    {
        // Shared experience is set to 0 so that the 60 counted later can come only from the
        // purchase.
        Give(new(ItemIds.Coin, 3000), new(ItemIds.SharedExperience, 0));
        var shop = Open<ShopPanelView>(UIDefines.ShopPanel);
        var steel = Items.GetItemNum(ItemIds.Steel);
        // The shop sells more steel than the warehouses hold.
        Ask(shop, Supplies, 104);
        var question = Text(WaitForScreen<CommonConfirmPanelView>(UIDefines.CommonConfirmPanel), "Tips");
        Assert.All(["钢材×3000", "建造和升级时使用", "2400金币"], word => Assert.Contains(word, question));
        // Two presses pay once: 3000 - 2400 = 600.
        Answer("OK", "OK");
        Assert.Equal(600, Items.GetItemNum(ItemIds.Coin));
        Assert.Equal(steel + 3000, Items.GetItemNum(ItemIds.Steel));
        // The second tap of a double click doesn't put away what it has brought.
        WaitFor("the award", () => IsOpen(UIDefines.TaskComplete));
        // Touches the middle of the screen right after the award has opened. It must still be
        // there afterwards to be closed by hand.
        Touch(new float2(640, 360));
        WaitForScreen<TaskCompleteView>(UIDefines.TaskComplete).Handle!.Close(false);
        Assert.Equal("600", Text(shop, "CoinNum"));

        Ask(shop, 2, 201);
        // The OK arrives after the question was cancelled and must buy nothing.
        Answer("Cancel", "OK");
        Assert.Equal(600, Items.GetItemNum(ItemIds.Coin));
        Assert.Equal(0, Items.GetItemNum(ItemIds.SharedExperience));

        // Exactly what it costs is enough; afterwards nothing is left for another one.
        Ask(shop, 2, 201);
        Answer("OK");
        Assert.Equal(0, Items.GetItemNum(ItemIds.Coin));
        Assert.Equal(60, Items.GetItemNum(ItemIds.SharedExperience));
        WaitForScreen<TaskCompleteView>(UIDefines.TaskComplete).Handle!.Close(false);
        Ask(shop, 2, 201);
        // With no coins left the tip comes at once, and the question isn't even asked.
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.False(IsOpen(UIDefines.CommonConfirmPanel));
        Assert.Empty(Errors);
    }

    [Fact]
    public void What_is_left_of_the_diamonds_is_seen_after_a_purchase()
    {
        Give(new ItemInfo(ItemIds.Diamond, 60));
        var shop = Open<ShopPanelView>(UIDefines.ShopPanel);
        // The last tab lies out of sight at first, and a touch reaches only what is in view.
        shop.ScrollToTypePos(Treasures);
        Run(30);
        Ask(shop, Treasures, 401);
        Answer("OK");
        // The purchase costs 40 of the 60. The 20 that remain are fewer than the price, which
        // therefore has to turn red.
        Assert.Equal("20", Text(shop, "DiamondNum"));
        // They aren't enough for another one.
        Assert.Contains("red", FindGoods(shop, Treasures, 401, "ItemNum").GetComponent<Label>()!.Text);
        Assert.Empty(Errors);
    }

    /// <summary>The money may be gone meanwhile, and of some things one may have only so many.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1000, 9999)]
    public void What_can_not_be_paid_or_kept_is_not_sold(int coinsLeft, int drawings)
    {
        // The first case loses its coins while the question is open. The second keeps them but
        // already has as many drawings as allowed.
        Give(new(ItemIds.Coin, 1000), new(Drawing, drawings));
        var shop = Open<ShopPanelView>(UIDefines.ShopPanel);
        shop.ScrollToTypePos(Workshop);
        Run(30);
        Ask(shop, Workshop, 303);
        // Changed after the question was asked, so the price has to be checked again when OK is
        // pressed.
        Items.Update(new(ItemIds.Coin, coinsLeft), true);
        Answer("OK");
        Assert.Equal(coinsLeft, Items.GetItemNum(ItemIds.Coin));
        Assert.Equal(drawings, Items.GetItemNum(Drawing));
        WaitFor("the tip", () => IsOpen(UIDefines.CombatTipInfoPanel));
        Assert.False(IsOpen(UIDefines.TaskComplete));
        Assert.Empty(Errors);
    }

    /// <summary>The button that buys comes up where some goods lie.</summary>
    [Fact]
    public void The_last_of_some_quick_taps_answers_nothing()
    {
        Clock.IsSteady = true;
        Give(new ItemInfo(ItemIds.Coin, 9000));
        var shop = Open<ShopPanelView>(UIDefines.ShopPanel);
        Ask(shop, 2, 202);
        // Remembers where OK appears, then cancels. The same place is touched later, when goods
        // lie there.
        var button = ScreenOf(Find(WaitForScreen<CommonConfirmPanelView>(UIDefines.CommonConfirmPanel), "OK")).Center;
        Answer("Cancel");
        foreach (var place in new[] { button, new float2(320, 250) })
        {
            Touch(place);
            WaitFor("the question", () => IsOpen(UIDefines.CommonConfirmPanel));
            // Four more taps, three frames apart, fall on the question that has just come up. None
            // may buy or cancel, wherever they land.
            for (var tap = 0; tap < 4; tap++)
            {
                Touch(place);
                Run(3);
            }
            Run(30);
            Assert.Equal(9000, Items.GetItemNum(ItemIds.Coin));
            Assert.True(IsOpen(UIDefines.CommonConfirmPanel));
            Answer("Cancel");
        }
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_chosen_tab_follows_the_goods_that_are_seen()
    {
        var shop = Open<ShopPanelView>(UIDefines.ShopPanel);
        var view = Find(shop, "AllGoodsListScrollViewRect");
        Assert.Equal(Supplies, shop.CurShopType);
        foreach (var tab in new[] { Treasures, Workshop, Supplies, Treasures })
        {
            Touch(ScreenOf(Find(Find(shop, "GoodsTypeBtnList"), tab - 1, "GoodsTypeBtn")).Center);
            // The chosen tab must hold in each of the 40 frames, also while the list scrolls past
            // the tabs in between.
            for (var frame = 0; frame < 40; frame++)
            {
                Assert.Equal(tab, shop.CurShopType);
                RunFrame();
            }
        }
        // The last tab touched was the rightmost, so the list has to stand at its very end.
        Assert.Equal(1, view.GetComponent<ScrollView>()!.NormalizedPosition.X);

        // A drag that begins on something to buy scrolls, and asks nothing.
        var (left, right) = (ScreenOf(view).Center with { X = 60 }, ScreenOf(view).Center with { X = ScreenOf(view).Max.X - 60 });
        Touch(left, right);
        Touch(left, right);
        Run(60);
        Assert.Equal(Supplies, shop.CurShopType);
        Assert.False(IsOpen(UIDefines.CommonConfirmPanel));
        Assert.Empty(Errors);
    }

    /// <summary>Taps something to buy.</summary>
    private static void Ask(ShopPanelView shop, int tab, int goods) => Touch(ScreenOf(FindGoods(shop, tab, goods, "Mask")).Center);

    private static RectTransform FindGoods(ShopPanelView shop, int tab, int goods, string part)
    {
        var group = Find(Find(shop, "AllGoodsList"), tab - 1, "TypeGoodsList");
        // The place of an item is its index among the rows of its tab, so the screen must list
        // them in the order of the table.
        var rows = Scene.FindComponent<ShopDBModelGen>(true)!.Values.Where(row => row.Type == tab).ToList();
        return Find(group, rows.FindIndex(row => row.Id == goods), part);
    }

    private static void Answer(params string[] keys)
    {
        // The question is looked up once and gets all of the keys, even if the first has closed
        // it. This is how a double click, or an OK after Cancel, is played.
        var question = WaitForScreen<CommonConfirmPanelView>(UIDefines.CommonConfirmPanel);
        foreach (var key in keys)
            question.OnClicked(key);
        RunFrame();
    }
}
