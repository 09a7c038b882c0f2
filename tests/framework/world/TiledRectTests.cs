/*
 * Checks how a rectangle of tiles turns about an origin tile in four directions, and how rects,
 * masks and bounds answer at their edges. Sizes are passed as size minus one, and both corners of
 * a rect belong to it.
 */
using Engine.Maths;
using Framework.World;
using static Framework.World.TileDirection;

namespace Framework.Tests.World;

public class TiledRectTests
{
    /// <summary>A pattern of 3 × 2 cells is turned on tile (5, 5), and a part of it along.</summary>
    [Theory]
    [InlineData(Up, 5, 5, 7, 6)]
    [InlineData(Left, 4, 5, 5, 7)]
    [InlineData(Bottom, 3, 4, 5, 5)]
    [InlineData(Right, 5, 3, 6, 5)]
    public void A_pattern_turns_with_its_tile(TileDirection direction, int minX, int minY, int maxX, int maxY)
    {
        var sizeMinus = new int2(2, 1);
        // Cell (x, y) goes to (5 + x, 5 + y) for Up, (5 - y, 5 + x) for Left, (5 - x, 5 - y) for
        // Bottom and (5 + y, 5 - x) for Right. The origin and the local size stay unturned.
        TileIterator.GetRect(default, direction, new(5, 5), sizeMinus, new(1, 0), new(1, 1), out var outer, out var inner);

        Assert.Equal(new int2(minX, minY), (int2)outer.Min);
        Assert.Equal(new int2(maxX, maxY), (int2)outer.Max);
        Assert.Equal(new int2(5, 5), outer.LocalOrigin);
        Assert.Equal(new int2(3, 2), outer.LocalSize);
        Assert.Equal(new int2(2, 2), inner.Size);
        Assert.Equal(inner, TileIterator.GetSubRect(outer, new(1, 0), new(1, 1)));

        // Each tile leads back to the cell that lies on it.
        for (var x = 0; x < outer.Size.x; x++)
        {
            for (var y = 0; y < outer.Size.y; y++)
            {
                // For Left, tile (0, 0) of the outer rect is (4, 5), where cell (0, 1) lies.
                var cell = TileIterator.GetPatternIndex(direction, new(x, y), outer.Size - new int2(1, 1));
                Assert.InRange(cell.x, 0, 2);
                Assert.InRange(cell.y, 0, 1);
                Assert.Equal(outer.Min + new int2(x, y), TileIterator.GetSubRect(outer, cell, default).Min);
            }
        }
    }

    [Theory]
    [InlineData(0, 0, 0, 0, false, false)]
    [InlineData(3, 0, 2, 0, true, false)]
    [InlineData(-1, 0, 2, 0, true, true)]
    [InlineData(0, 0, 4, 0, false, true)]
    public void A_rect_is_empty_or_lies_partly_outside(int minX, int minY, int maxX, int maxY, bool empty, bool outside)
    {
        // With bounds of 4 the last tile inside is 3. A negative minimum makes a rect empty even
        // if its maximum is greater.
        var rect = new TiledRect(new int2(minX, minY), new(maxX, maxY), default, Up);
        Assert.Equal(empty, rect.IsEmpty);
        Assert.Equal(outside, rect.OutOfBounds(new(4, 4)));
    }

    [Fact]
    public void Masks_tell_what_they_hold()
    {
        Assert.True(TiledRect.Empty.IsEmpty);
        Assert.True((TileLayerMask.Road | TileLayerMask.Field).Has(TileLayer.Field));
        // Status bits name what is left out, the reverse of layer bits, so the default mask lets
        // Candidate pass.
        Assert.False((TileStatusMask.Candidate | TileStatusMask.Selected).Has(TileStatus.Candidate));
        Assert.True(default(TileStatusMask).Has(TileStatus.Candidate));
        Assert.False(new TiledBound { HalfSize = new(1) }.Contain(new(1, 0, 0)));
        Assert.True(new TiledBound { HalfSize = new(1) }.Contain(new(0.9f, 0, 0)));
    }
}
