/*
 * Checks how layouts ask children for their sizes and place them, by building small trees on a
 * CanvasStage, running a frame and reading the rectangles that result. Reporter has no size and
 * only notes the layout calls it gets, so the order of a pass can be compared as one string.
 * Places below the upper edge have a negative Y.
 */
using Engine.Canvas;
using Engine.Objects;

namespace Engine.Tests.Canvas;

public class LayoutTests
{
    [Fact]
    public void Widths_are_asked_and_set_before_heights_children_asked_first_and_set_last()
    {
        using var stage = new CanvasStage();
        var parent = stage.Add<Reporter>(0, 0, 100, 100);
        var child = stage.Add<Reporter>(0, 0, 100, 100, parent);
        parent.Name = "p";
        child.Name = "c";
        // Set once objects and names are there; until then Reporter notes nothing.
        parent.Stage = stage;
        child.Stage = stage;

        // Only the child is marked, yet the parent takes part too, because it controls the layout
        // of what is in it.
        LayoutPass.Mark(child.RectTransform);
        stage.Run();

        Assert.Equal("c.askH p.askH p.setH c.setH c.askV p.askV p.setV c.setV", stage.Read());
    }

    [Fact]
    public void A_column_grows_with_its_texts_and_follows_children_that_come_and_go()
    {
        using var stage = new CanvasStage();
        var column = stage.Add<LinearLayout>(0, 0, 240, 50);
        column.IsVertical = true;
        column.Spacing = 8;
        column.Padding = new(10);
        // The fitter replaces the given height of 50 with what the column needs.
        column.GameObject.AddComponent<ContentFitter>().FitsHeight = true;
        var text = stage.Add<Label>(0, 0, 0, 0, column);
        text.Text = "升级期间不能开始新的研究";
        text.MostLines = 0;
        var box = stage.Add<RectTransform>(0, 0, 30, 40, column);
        stage.Run();

        // 220 units hold nine letters of 24: two lines of 36.
        Assert.Equal(new(220, 72), text.RectTransform.Rect.Size);
        Assert.Equal(10 + 72 + 8 + 40 + 10, column.RectTransform.Rect.Height);
        Assert.Equal(-90, box.AnchoredPosition.Y);

        // A hidden child gives up its spacing as well: 10 + 40 + 10 = 60.
        text.GameObject.SetActive(false);
        stage.Run();
        Assert.Equal(60, column.RectTransform.Rect.Height);
        Assert.Equal(-10, box.AnchoredPosition.Y);
    }

    /// <summary>
    /// Least sizes add up to 60, preferred ones to 300. At 400 the spare 100 goes to b, which alone
    /// is flexible. At 180 half of the 240 between the sums is there, so a gets 40 + 30 = 70 and b
    /// 20 + 90 = 110. At 20 both keep their least sizes and overflow the row.
    /// </summary>
    [Theory]
    // Room for the preferred sizes and more: what is flexible takes it.
    [InlineData(400, 100, 300)]
    [InlineData(300, 100, 200)]
    // Too little: both give way alike, down to their least sizes.
    [InlineData(180, 70, 110)]
    [InlineData(20, 40, 20)]
    public void A_row_shares_its_room(float room, float first, float second)
    {
        using var stage = new CanvasStage();
        var row = stage.Add<LinearLayout>(0, 0, room, 50);
        var a = stage.Add<LayoutElement>(0, 0, 0, 0, row);
        var b = stage.Add<LayoutElement>(0, 0, 0, 0, row);
        a.Min = new(40, 0);
        a.Preferred = new(100, 0);
        b.Min = new(20, 0);
        b.Preferred = new(200, 0);
        b.Flexible = new(1, 0);
        stage.Run();

        Assert.Equal(first, a.RectTransform.Rect.Width, 0.01f);
        Assert.Equal(second, b.RectTransform.Rect.Width, 0.01f);
        Assert.Equal(first, b.RectTransform.AnchoredPosition.X, 0.01f);
    }

    [Theory]
    [InlineData(false, 0, "0,0 100,0 200,0 0,100 100,100")]
    [InlineData(false, 2, "0,0 100,0 0,100 100,100 0,200")]
    [InlineData(true, 2, "0,0 0,100 100,0 100,100 200,0")]
    [InlineData(true, 2, "0,100 0,0 100,100 100,0 200,100", true)]
    public void A_grid_fills_rows_or_columns(bool columns, int count, string places, bool startsBelow = false)
    {
        using var stage = new CanvasStage();
        var grid = stage.Add<GridLayout>(0, 0, 390, 390);
        grid.CellSize = new(90);
        grid.Spacing = new(10);
        grid.FillsColumns = columns;
        grid.FixedCount = count;
        // Only the rows in use are turned over: with two of them the first cell lies at 100, not
        // at the foot of the 390.
        grid.StartsBelow = startsBelow;
        for (var i = 0; i < 5; i++)
            stage.Add<RectTransform>(0, 0, 10, 10, grid);
        // A count of 0 lets the width decide. Cells of 90 with gaps of 10 fit four times into 390,
        // but three times into 300, as the first case expects.
        if (count == 0)
            grid.RectTransform.SizeDelta = new(300, 390);
        stage.Run();

        // Y is taken from 0 instead of being negated, since a negated zero would print as -0.
        var found = Enumerable.Range(0, 5).Select(i => (RectTransform)grid.Transform.GetChild(i))
            .Select(cell => $"{cell.AnchoredPosition.X},{0 - cell.AnchoredPosition.Y}");
        Assert.Equal(places, string.Join(' ', found));
    }

    public sealed class Reporter : UiBehaviour, ILayoutElement, ILayoutController
    {
        [NonSerialized]
        public Engine.Tests.Objects.Stage? Stage;

        public float minWidth => 0;
        public float preferredWidth => 0;
        public float flexibleWidth => 0;
        public float minHeight => 0;
        public float preferredHeight => 0;
        public float flexibleHeight => 0;
        public int layoutPriority => 0;

        public void CalculateLayoutInputHorizontal() => Stage?.Note($"{Name}.askH");
        public void CalculateLayoutInputVertical() => Stage?.Note($"{Name}.askV");
        public void SetLayoutHorizontal() => Stage?.Note($"{Name}.setH");
        public void SetLayoutVertical() => Stage?.Note($"{Name}.setV");
    }
}
