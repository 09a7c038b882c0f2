/*
 * Opens the warehouse, printer and data centre panels of a city and works them through their own
 * properties and buttons, then checks the lists, texts and stock that result. Stock is prepared
 * with Items.Update, whose last argument true makes the number given the new amount. Where a
 * button could be pressed too often, it is clicked again at once, and the stock must show that
 * only one click took effect.
 */
using Framework.Ui;
using Game.Data;
using Game.Screens;

namespace Game.Tests;

/// <summary>The warehouse, the printer and the data centre of a city.</summary>
public sealed class CityStoreTests
{
    private const int Coin = 4001, Diamond = 30002, Steel = 30003, Stone = 30004, Gold = 30007;
    private const int Gear = 30011, Chip = 30012, Battery = 30013, Axle = 30016;
    private const int Sketch = 10002;

    [Fact]
    public void The_warehouse_shows_what_the_player_has_in_the_same_order_each_time()
    {
        using var city = new City();
        // The items are given in another order than the one expected, so the order on show must
        // come from the warehouse. The last one must turn up in none of the lists.
        foreach (var item in new[] { Steel, Coin, Diamond, Gold, Stone, Gear, Battery, Chip, 30015 })
            city.Items.Update(new(item, 5), true);
        var screen = city.Open<ItemWarehousePanelView>(UIDefines.ItemWarehousePanel);
        Assert.Equal([Diamond, Gold, Coin, Steel, Stone], Shown());
        Select("subClassify", 2);
        Assert.Equal([Gold, Steel, Stone], Shown());
        // The choices add up: the kind chosen before still holds, and this one turns the order
        // around.
        Select("QuaTab", 0);
        Assert.Equal([Steel, Stone, Gold], Shown());
        Select("bookMarkTabs", 1);
        Assert.Equal([Gear, Chip, Battery], Shown());
        Select("bookMarkTabs", 2);
        Assert.Empty(Shown());
        Select("bookMarkTabs", 0);
        // With -1 nothing is chosen. The full list is back although subClassify is not reset here,
        // so its choice has not lasted through these changes.
        Select("QuaTab", -1);
        Assert.Equal([Diamond, Gold, Coin, Steel, Stone], Shown());
        Assert.Empty(city.Errors);

        // Reads the keys in the order in which the list holds them, so the comparisons check order
        // as well as content.
        List<int> Shown() => [.. screen.GetProperty<IUiList>("Content")!.Datacontext!.Cast<ItemInfo>().Select(item => item.Key)];

        void Select(string key, int index)
        {
            screen.GetProperty<IUiSelectedIndex>(key)!.SelectedIndex = index;
            // Gives the panel a moment to refill its list before it is read.
            city.Play(0.1f);
        }
    }

    [Fact]
    public void The_printer_takes_a_drawing_only_for_a_thing_that_the_player_can_keep()
    {
        using var city = new City();
        var awards = new[] { Gear, Chip, Battery, Axle };
        city.Items.Update(new(Sketch, 1), true);
        var screen = city.Open<PrinterUIViewView>(UIDefines.PrinterUIView);
        // Three clicks meet one drawing. The first uses it up and the others must find none, so
        // there is exactly one award in the sum below.
        screen.OnClicked("Quality1");
        screen.OnClicked("Quality1");
        screen.OnClicked("Quality2");
        Assert.Equal(0, city.Items.GetItemNum(Sketch));
        Assert.Equal(1, awards.Sum(city.Items.GetItemNum));
        City.WaitForScreen(UIDefines.PropAwardShowUI);
        Assert.Equal("Have: 0", screen.GetProperty<IUiText>("Text1")!.Text);

        city.Items.Update(new(Sketch, 2), true);
        // Each possible award is at its maximum, so whichever the printer might choose, there is
        // no room, and both drawings must remain.
        foreach (var award in awards)
            city.Items.Update(new(award, city.Items.GetMax(award)), true);
        screen.OnClicked("Quality1");
        Assert.Equal(2, city.Items.GetItemNum(Sketch));
        Assert.Empty(city.Errors);
    }

    /// <param name="steel">How much steel there is; a drawing needs 250, and as much stone.</param>
    /// <param name="has">Drawings before. There is room for 9999.</param>
    /// <param name="most">How many can be made.</param>
    [Theory]
    [InlineData(250, 0, 1)]
    [InlineData(1300, 0, 5)]
    [InlineData(1300, 9997, 2)]
    [InlineData(249, 0, 0)]
    [InlineData(1300, 9999, 0)]
    public void The_data_centre_makes_just_as_many_drawings_as_it_takes_materials_for(int steel, int has, int most)
    {
        using var city = new City();
        // The smaller of two limits counts: 1300 steel gives 1300 / 250 = 5 drawings, but with
        // 9997 in stock there is room for only 2. The 2000 stone would do for 8 and is never the
        // limit here.
        city.Items.Update(new(Steel, steel), true);
        city.Items.Update(new(Stone, 2000), true);
        city.Items.Update(new(Sketch, has), true);
        var screen = city.Open<DataProcessingCenterUIViewView>(UIDefines.DataProcessingCenterUIView);
        City.Touch(City.Part(City.Cells(screen, "DrawingSynthesisList")[0], "SynthesisButton"));
        // When none can be made, a tip appears in place of the order panel, and there is nothing
        // more to test.
        if (most == 0)
        {
            City.WaitForScreen(UIDefines.CombatTipInfoPanel);
            Assert.False(City.Shows(UIDefines.DataProcessingSubPanel));
            return;
        }
        City.WaitForScreen(UIDefines.DataProcessingSubPanel);
        var order = city.Opened<DataProcessingSubPanelView>(UIDefines.DataProcessingSubPanel);
        // Directly after opening, a click on Add must leave the count at the limit and not above
        // it.
        order.OnClicked("Add");
        Assert.Equal($"{most}", order.GetProperty<IUiText>("Count")!.Text);
        // Ten clicks are more than the highest count of 5, so they also test that the count stops
        // at 1.
        for (var i = 0; i < 10; i++)
            order.OnClicked("Reduce");
        Assert.Equal("1", order.GetProperty<IUiText>("Count")!.Text);
        order.OnClicked("Add");
        // Add raises the count from 1 to 2, unless the limit is 1.
        var made = Math.Min(most, 2);
        // The second click must order nothing more. From 1300 steel, two drawings leave 800, and
        // 1500 of the stone.
        order.OnClicked("OK");
        order.OnClicked("OK");
        Assert.Equal(has + made, city.Items.GetItemNum(Sketch));
        Assert.Equal(steel - 250 * made, city.Items.GetItemNum(Steel));
        Assert.Equal(2000 - 250 * made, city.Items.GetItemNum(Stone));
        Assert.False(City.Shows(UIDefines.DataProcessingSubPanel));
        Assert.Empty(city.Errors);
    }
}
