/*
 * Checks how a pattern is compared with the map: its variants, its rules for single tiles, the
 * search for the nearest place and the limits on what is built. Data is authored as
 * TiledPatternData, and GetPattern turns it into the form that the map takes, which tests may
 * still change before matching. Find tries one pattern from every tile and collects the places to
 * build on, while the other tests ask about single tiles or one position.
 */
using Engine.Maths;
using Framework.Map;
using Framework.World;

namespace Framework.Tests.Map;

public sealed class TiledPatternTests
{
    private const TiledPatternOptions AllVariants =
        TiledPatternOptions.XRevertable | TiledPatternOptions.YRevertable | TiledPatternOptions.Rotable;

    /// <summary>An arrangement that looks different from each side. Only the field in it is built on.</summary>
    private static readonly string[] Harbour = ["=~~", "=.#"];

    /// <summary>
    /// Block names a rule for each cell, near row first: 1, 0, 2 stands for "=.#" and 1, 3, 3 for
    /// "=~~". The offset 1,0 is the cell of the field, whose rule is left unset.
    /// </summary>
    private static readonly TiledPatternData HarbourPattern = new()
    {
        patternSize = new(3, 2),
        offset = new(1, 0),
        Rule1 = Layer(TileLayerMask.Path),
        Rule2 = Layer(TileLayerMask.Obstacle),
        Rule3 = Layer(TileLayerMask.River),
        Block = [1, 0, 2, 1, 3, 3],
    };

    [Theory]
    [InlineData(false, 0)]
    [InlineData(false, 1)]
    [InlineData(false, 2)]
    [InlineData(false, 3)]
    [InlineData(true, 0)]
    [InlineData(true, 1)]
    [InlineData(true, 2)]
    [InlineData(true, 3)]
    public void A_pattern_is_found_in_all_its_variants_with_the_place_to_build_on(bool mirrored, int quarters)
    {
        var sketch = mirrored ? [.. Harbour.Select(row => new string([.. row.Reverse()]))] : Harbour;
        for (var i = 0; i < quarters; i++)
            sketch = Turn(sketch);
        // Empty tiles surround the sketch, two columns on the left, one on the right and one row
        // on the far side, so the arrangement begins at 2,0 and a search can't succeed just by
        // starting at the origin.
        using var stage = new TileStage([.. sketch.Select(row => $",,{row},").Prepend(new(',', sketch[0].Length + 3))]);
        var y = sketch.Length - 1 - Array.FindIndex(sketch, row => row.Contains('.'));
        // The real position of the field after turning. One quarter makes "~#", "~.", "==" of the
        // harbour, and the field lies at 3,1, while the variants below report 2,1.
        var x = sketch[^(y + 1)].IndexOf('.') + 2;

        // Variants keep the place at its offset, which only changes its axes with them.
        var place = quarters % 2 == 0 ? new int2(3, 0) : new(2, 1);
        // Several starting tiles may lead to the same place, but no second place may turn up.
        Assert.Equal(place, Assert.Single(Find(stage.Map, AllVariants).Distinct()));
        Assert.Equal(quarters == 0 && !mirrored, Find(stage.Map, 0).Count == 1);
        // Without variants it turns with its tile, against the clock.
        foreach (ref var tile in stage.Map.Tiles)
            tile.Direction = (TileDirection)quarters;
        // A turned tile turns the pattern with it, so the real field is found in all four
        // directions. Turning never yields a mirror image, so the mirrored sketches fail.
        Assert.Equal(!mirrored, Find(stage.Map, 0).Contains(new(x, y)));
        // The direction of the tiles is left out here, so only the sketch as it was authored fits.
        Assert.Equal(quarters == 0 && !mirrored, Find(stage.Map, TiledPatternOptions.IgnoreDirection).Count == 1);
    }

    /// <summary>The tile is a field, taken by a building or free.</summary>
    [Theory]
    [InlineData(TiledItemMatchOptions.MatchTile, TileLayerMask.Field, true, true)]
    [InlineData(TiledItemMatchOptions.MatchTile | TiledItemMatchOptions.InverseTileMatch, TileLayerMask.Field, false, false)]
    [InlineData(TiledItemMatchOptions.InverseTileMatch, TileLayerMask.Field, true, true)]
    [InlineData(TiledItemMatchOptions.MatchEmptyTile, TileLayerMask.Field, false, false)]
    [InlineData(TiledItemMatchOptions.MatchTile | TiledItemMatchOptions.MatchEmptyOccupier, TileLayerMask.Field, false, true)]
    [InlineData(TiledItemMatchOptions.MatchEmptyOccupier | TiledItemMatchOptions.InverseOccupierMatch, TileLayerMask.Field, true, false)]
    [InlineData(TiledItemMatchOptions.MatchTile | TiledItemMatchOptions.MatchEmptyOccupier | TiledItemMatchOptions.SuccessIfAny,
        TileLayerMask.Road, false, true)]
    [InlineData(TiledItemMatchOptions.MatchOccupier, TileLayerMask.Field, true, false)]
    [InlineData(TiledItemMatchOptions.MatchOccupier | TiledItemMatchOptions.InverseOccupierMatch, TileLayerMask.Field, false, true)]
    public void A_rule_looks_at_the_tile_and_at_who_stands_there(
        TiledItemMatchOptions options, TileLayerMask layers, bool taken, bool free)
    {
        using var stage = new TileStage([".."]);
        stage.Build(stage.Rect(0, 0));
        // Without sizes the pattern covers one tile, so each call of Fits asks about exactly that
        // tile.
        var pattern = new TiledPatternData().GetPattern();
        var buildings = new EntityFilterCombination(0, new EntityFilterEntry(EntityMatchType.Id, TileStage.Building));
        pattern.Rules[0] = new() { Options = options, TileLayerFilter = layers, OccupierFilter = buildings };
        // An inverse flag does nothing without the match that it inverts, so InverseTileMatch
        // alone accepts both tiles. With SuccessIfAny one fulfilled condition is enough: the free
        // field passes although it is no road.
        Assert.Equal(taken, Fits(0, 5));
        Assert.Equal(free, Fits(1, 5));

        stage.Map.PreOccupy(stage.Rect(1, 0), 5);
        // A reservation beats any rule up to its last frame, 5. From 6 on the rule decides again.
        Assert.False(Fits(1, 5));
        Assert.Equal(free, Fits(1, 6));

        unsafe bool Fits(int x, int frame) => stage.Map.Matching(pattern, x, 0, stage.World.World.Values->Nodes, default, frame, out _);
    }

    [Fact]
    public unsafe void The_nearest_free_place_is_found()
    {
        using var stage = new TileStage(["....", "....", "####"]);
        stage.Build(stage.Rect(1, 1, 2, 1));
        var pattern = new TiledPatternData { patternSize = new(2, 1), tileSize = new(2, 1), Options = AllVariants }.GetPattern();
        Assert.True(stage.Map.GetCanOccupierNearestTiled(
            pattern, stage.Map.IndexCenter(new(3, 1)), stage.World.World.Values->Nodes, 9, out var rect));
        // The place pointed at is 3,1. Its left neighbour is taken and the row nearer than it is
        // all obstacles, which the unset rule refuses. So the pattern is turned, 2 by 1 becomes 1
        // by 2, and reaches to the far side.
        Assert.Equal(stage.Rect(3, 1, 1, 2), rect);
        // No tile of this map is a river, so the search must fail and hand back an empty rect.
        pattern.Rules[0].TileLayerFilter = TileLayerMask.River;
        Assert.False(stage.Map.GetCanOccupierNearestTiled(pattern, default, stage.World.World.Values->Nodes, 9, out rect));
        Assert.True(rect.IsEmpty);
    }

    [Theory]
    [InlineData(1, 0, 1)]
    [InlineData(-1, 0, 1)]
    [InlineData(0, 0, 3)]
    public void What_stands_on_a_pattern_lies_inside_it(int x, int y, int size) => Assert.Throws<ArgumentException>(
        () => new TiledPatternData { patternSize = new(1, 2), offset = new(x, y), tileSize = new(1, size) }.GetPattern());

    private static TiledItemMatchData Layer(TileLayerMask mask) => new() { Options = TiledItemMatchOptions.MatchTile, TileMask = mask };

    /// <summary>Against the clock, as seen from above.</summary>
    private static string[] Turn(string[] sketch) =>
        [.. Enumerable.Range(1, sketch[0].Length).Select(i => new string([.. sketch.Select(row => row[^i])]))];

    private static unsafe List<int2> Find(NativeTiledMap map, TiledPatternOptions options)
    {
        var pattern = HarbourPattern.GetPattern();
        pattern.Options = options;
        var found = new List<int2>();
        for (var i = 0; i < map.Count; i++)
        {
            // Nodes can be left out because no rule of the harbour looks at occupiers. Each
            // starting tile gives one place at most.
            if (!map.Matching(pattern, i % map.Cells.x, i / map.Cells.x, default, default, 9, out var rect))
                continue;
            // The rect is the tile to build on, not the whole 3 by 2 pattern.
            Assert.Equal(new int2(1, 1), rect.Size);
            found.Add(rect.Min);
        }
        return found;
    }
}
