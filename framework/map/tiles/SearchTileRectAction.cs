using Engine.Content;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>The tiles around which a search takes place.</summary>
public enum TileRectSearchRelative
{
    /// <summary>The tiles that the entity occupies.</summary>
    MyOccupied,
    /// <summary>The tiles at which the skill was aimed.</summary>
    SkillInput,
}

public enum TileRectSearchSpace
{
    /// <summary>The search uses the axes of the rect.</summary>
    Relative,
    /// <summary>The search uses the axes of the map.</summary>
    Absolute,
}

/// <summary>Finds a place for a pattern around some tiles: the one that is nearest to the centre of the search area.</summary>
public unsafe struct SearchTileRectAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public TileRectSearchRelative Relative;
    public TileRectSearchSpace Space;
    public int2 Start;
    public int2 Count;
    public TiledPattern Require;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var around = Relative == TileRectSearchRelative.SkillInput
            ? call.Track->Root->Input.Get<TiledRect>(0)
            : call.Accessor.Get<TileOccupier>(entity)->Rect;
        var map = call.Accessor.GetTiledMap(call.Context->Nodes, around.Map);
        var window = Space == TileRectSearchSpace.Absolute
            ? new(around.Map, around.Direction, around.Min - Start, Count)
            : TileIterator.GetSubRect(around, Start, Count - new int2(1, 1));
        using var places = new TilePlaces(call, map, Require, window);
        if (places.Found.Count == 0)
            return NativeActionNodeReturn.Failed;
        var middle = map.RectCenter(window);
        var nearest = places.Found.Get(0);
        foreach (var place in places.Found.AsArray())
        {
            if (DistanceSq(place) < DistanceSq(nearest))
                nearest = place;
        }
        call.Set(Write, nearest);
        return NativeActionNodeReturn.Succeed;

        float DistanceSq(TiledRect place) => (map.RectCenter(place) - middle).LengthSquared();
    }
}

public class SkillSearchTileRectAction : NativeInstantWrapper<SearchTileRectAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public TileRectSearchRelative Relative;
    public TileRectSearchSpace Space;

    /// <summary>
    /// The first tile of the search area, relative to the tiles around which it lies. On the axes of the map it is subtracted.
    /// </summary>
    public int2 Start;

    /// <summary>The size of the search area in tiles.</summary>
    public int2 Count = new(1, 1);

    /// <summary>The pattern that must fit.</summary>
    public TiledPatternData Require = new();
    public BlackboardIndexTileRect Write;

    public void CollectAssets(List<AssetReference> assets) => Require.CollectAssets(assets);

    protected override void SetNativeData(ref SearchTileRectAction data, in NativeActionCreateEssential essential) => data = new()
    {
        Entity = Entity,
        Relative = Relative,
        Space = Space,
        Start = Start,
        Count = Count,
        Require = Require.GetPattern(),
        Write = Write,
    };
}

/// <summary>The places in a part of a map where a pattern fits.</summary>
internal readonly unsafe struct TilePlaces : IDisposable
{
    /// <summary>A lock that lets only one skill at a time search for tiles and reserve them.</summary>
    public static readonly Lock Taking = new();

    public readonly UnmanagedList<TiledRect> Found = new(16, AllocatorKind.Temporary);

    /// <param name="call">The call of the searching action.</param>
    /// <param name="map">The map to search.</param>
    /// <param name="pattern">The pattern that must fit.</param>
    /// <param name="window">The tiles on which the pattern may begin. There are no places if the first one lies before the map.</param>
    public TilePlaces(in NativeActionCall call, NativeTiledMap map, in TiledPattern pattern, TiledRect window)
    {
        if (window.IsEmpty)
            return;
        for (int y = window.Min.y; y <= window.Max.y; y++)
        {
            for (int x = window.Min.x; x <= window.Max.x; x++)
            {
                if (map.Matching(pattern, x, y, call.Context->Nodes, default, call.Time.Frame, out var place))
                    Found.Add(place);
            }
        }
    }

    public void Dispose() => Found.Dispose();
}
