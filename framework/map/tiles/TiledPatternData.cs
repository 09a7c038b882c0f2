using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>The authored rule for a tile and its occupier.</summary>
[Authored]
public class TiledItemMatchData
{
    public TiledItemMatchOptions Options;
    public TileLayerMask TileMask;
    public EntityFilterCombinationAssetReference? OccupierFilterAsset;

    public TiledItemMatch Native => new()
    {
        Options = Options,
        TileLayerFilter = TileMask,
        OccupierFilter = EntityFilterCombinationAssetHelper.Get(OccupierFilterAsset),
    };
}

/// <summary>
/// An authored pattern of tiles to search for, and the part of it that is then occupied. By default it is a single free field.
/// </summary>
public class TiledPatternData : IdentityData, IAssetCollector
{
    public TiledPatternOptions Options;
    public int2 patternSize = new(1, 1);

    /// <summary>The first cell and the size of the part that is occupied.</summary>
    public int2 offset;
    public int2 tileSize = new(1, 1);

    /// <summary>The priority among overlapping matches, of which only the highest remains.</summary>
    public int Priority;
    public TiledItemMatchData Rule0 = new()
    {
        Options = TiledItemMatchOptions.MatchTile | TiledItemMatchOptions.MatchEmptyOccupier,
        TileMask = TileLayerMask.Field,
    };
    public TiledItemMatchData Rule1 = new();
    public TiledItemMatchData Rule2 = new();
    public TiledItemMatchData Rule3 = new();

    /// <summary>The index of each cell's rule, row by row. Cells that are left out have the first rule.</summary>
    public int[] Block = [];

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets,
        [Rule0.OccupierFilterAsset, Rule1.OccupierFilterAsset, Rule2.OccupierFilterAsset, Rule3.OccupierFilterAsset]);
}

public static class TiledPatternDataHelper
{
    /// <summary>Compiles the pattern. If the occupied part has no size, the result is empty and fits nowhere.</summary>
    public static TiledPattern GetPattern(this TiledPatternData data)
    {
        if (data.tileSize.x <= 0 || data.tileSize.y <= 0)
            return default;
        var (end, size) = (data.offset + data.tileSize, data.patternSize);
        if (data.offset.x < 0 || data.offset.y < 0 || size.x < end.x || size.y < end.y)
            throw new ArgumentException("What stands on a pattern must lie inside it.");
        var pattern = new TiledPattern
        {
            Options = data.Options,
            Priority = data.Priority,
            TileOffset = data.offset,
            TileSize = data.tileSize,
        };
        pattern.Rules[0] = data.Rule0.Native;
        pattern.Rules[1] = data.Rule1.Native;
        pattern.Rules[2] = data.Rule2.Native;
        pattern.Rules[3] = data.Rule3.Native;
        pattern.SetBlock(size, data.Block);
        return pattern;
    }
}
