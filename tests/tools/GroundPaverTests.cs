/*
 * Checks which rectangles GroundPaver makes of a small map of tile heights, starting from given
 * tiles.
 */
using Engine.Maths;

namespace Tools.Tests;

public sealed class GroundPaverTests
{
    [Fact]
    public void Ground_ends_where_a_unit_would_touch_something_and_leaves_out_what_it_can_not_reach()
    {
        // The far side first. What lies lower is still ground.
        string[] rows = ["...", "~~~", "..="];
        // Tiles are 4 wide, and 1 is kept from edges and holes but not from lower ground: two
        // tiles, 0 to 8, give 1 to 8.
        GroundPiece near = new(new(1, 1), new(8, 3), 0), low = new(new(8, 1), new(11, 3), -1), far = new(new(1, 9), new(11, 11), 0);
        Assert.Equal([near, low], GroundPaver.Pave([new(0, 0)], FindHeight));
        Assert.Equal([near, low, far], GroundPaver.Pave([new(0, 0), new(2, 2)], FindHeight));

        float? FindHeight(int2 tile) => tile.x is < 0 or > 2 || tile.y is < 0 or > 2 ? null : rows[2 - tile.y][tile.x] switch
        {
            '.' => 0,
            '=' => -1,
            _ => null,
        };
    }
}
