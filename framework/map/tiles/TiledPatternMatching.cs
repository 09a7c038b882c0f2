using Engine.Maths;
using Framework.World;

namespace Framework.Map;

/// <summary>Matches patterns with maps. It only reads, so several jobs may search at once.</summary>
public static unsafe class TiledPatternMatching
{
    /// <summary>Whether the pattern, or one of its allowed variants, fits with its first cell on a tile.</summary>
    /// <param name="map">The map to search.</param>
    /// <param name="pattern">The pattern to match.</param>
    /// <param name="x">The x of the tile, which must lie on the map.</param>
    /// <param name="y">The y of the tile.</param>
    /// <param name="nodes">The nodes of all entities, for rules about occupiers.</param>
    /// <param name="ignoredOccupier">An occupier that the rules ignore.</param>
    /// <param name="frame">The frame for which reserved tiles don't match.</param>
    /// <param name="rect">The part of the map that would be occupied. It is only valid if the result is true.</param>
    public static bool Matching(this NativeTiledMap map, in TiledPattern pattern, int x, int y, EntityNodeStorage nodes,
        EntityAbbr ignoredOccupier, int frame, out TiledRect rect)
    {
        rect = default;
        if (pattern.IsEmpty)
            return false;
        var search = new Search(map, new(x, y), nodes, ignoredOccupier, frame);
        if (search._Matching(pattern, out rect))
            return true;
        if (pattern.XRevertable)
        {
            var mirrored = pattern.XReverse();
            if (search._Matching(mirrored, out rect) || (pattern.YRevertable && search.FitsAnyTurn(mirrored.YReverse(), out rect)))
                return true;
            if (pattern.Rotable && search._Matching(mirrored.Rotate(), out rect))
                return true;
        }
        if (pattern.YRevertable && search.FitsAnyTurn(pattern.YReverse(), out rect))
            return true;
        return pattern.Rotable && search._Matching(pattern.Rotate(), out rect);
    }

    /// <summary>Finds the place nearest to a point where the pattern fits.</summary>
    public static bool GetCanOccupierNearestTiled(this NativeTiledMap map, in TiledPattern pattern, float3 pos, EntityNodeStorage nodes,
        int frame, out TiledRect rect)
    {
        rect = TiledRect.Empty;
        var best = float.MaxValue;
        for (var i = 0; i < map.Count; i++)
        {
            if (!map.Matching(pattern, i % map.Cells.x, i / map.Cells.x, nodes, default, frame, out var found))
                continue;
            var distance = Mathematics.Length(map.RectCenter(found) - pos);
            if (distance >= best)
                continue;
            best = distance;
            rect = found;
        }
        return !rect.IsEmpty;
    }

    /// <summary>Tests the variants of a pattern on one tile.</summary>
    private readonly struct Search(NativeTiledMap map, int2 index, EntityNodeStorage nodes, EntityAbbr ignoredOccupier, int frame)
    {
        /// <summary>Tests the pattern as it is, and rotated by 90 degrees if that is allowed.</summary>
        public bool FitsAnyTurn(in TiledPattern pattern, out TiledRect rect) =>
            _Matching(pattern, out rect) || (pattern.Rotable && _Matching(pattern.Rotate(), out rect));

        public bool _Matching(in TiledPattern pattern, out TiledRect rect)
        {
            rect = default;
            if (!map.Validate(index))
                throw new IndexOutOfRangeException($"{index.x},{index.y}");
            var one = new int2(1, 1);
            var direction = pattern.HasOptions(TiledPatternOptions.IgnoreDirection) ? TileDirection.Up : map[index]->Direction;
            TileIterator.GetRect(
                map.Entity, direction, index, pattern.PatternSize - one, pattern.TileOffset, pattern.TileSize - one,
                out var outer, out var inner);
            if (!map.Validate(outer))
                return false;
            for (var y = 0; y < outer.Size.y; y++)
            {
                var row = map.GetRow(outer, outer.Min.y + y);
                for (var x = 0; x < row.Length; x++)
                {
                    var cell = TileIterator.GetPatternIndex(direction, new(x, y), outer.Size - one);
                    if (!_MatchItem(row[x], pattern.GetTiledItemMatch(cell.x + cell.y * pattern.PatternSize.x)))
                        return false;
                }
            }
            rect = inner;
            return true;
        }

        private bool _MatchItem(in NativeTile tile, in TiledItemMatch rule)
        {
            if (tile.IsLocking(frame))
                return false;
            var asksTile = Has(rule, TiledItemMatchOptions.MatchTile | TiledItemMatchOptions.MatchEmptyTile);
            var asksOccupier = Has(rule, TiledItemMatchOptions.MatchOccupier | TiledItemMatchOptions.MatchEmptyOccupier);
            if (!asksTile && !asksOccupier)
                return true;
            var isTile = asksTile && FitsLayer(tile, rule) != Has(rule, TiledItemMatchOptions.InverseTileMatch);
            var isOccupier = asksOccupier && FitsOccupier(tile, rule) != Has(rule, TiledItemMatchOptions.InverseOccupierMatch);
            return Has(rule, TiledItemMatchOptions.SuccessIfAny)
                ? isTile || isOccupier
                : isTile == asksTile && isOccupier == asksOccupier;
        }

        private static bool FitsLayer(in NativeTile tile, in TiledItemMatch rule) =>
            Has(rule, TiledItemMatchOptions.MatchTile) ? rule.TileLayerFilter.Has(tile.Layer) : tile.Layer == TileLayer.Empty;

        private bool FitsOccupier(in NativeTile tile, in TiledItemMatch rule)
        {
            if (!Has(rule, TiledItemMatchOptions.MatchOccupier))
                return tile.Occupied.IsNull;
            var occupier = tile.Occupied == ignoredOccupier ? null : nodes[tile.Occupied];
            return rule.OccupierFilter.Pass(occupier, occupier);
        }

        private static bool Has(in TiledItemMatch rule, TiledItemMatchOptions option) => (rule.Options & option) != 0;
    }
}
