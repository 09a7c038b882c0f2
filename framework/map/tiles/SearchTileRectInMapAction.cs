using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Map;

/// <summary>
/// Finds a random place for a pattern on a map, and reserves it until the next tick, so that a new entity can be spawned there.
/// </summary>
public unsafe struct SearchTileRectInMapAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public int2 Start;
    public int2 End;
    public bool PreOccupy;
    public TiledPattern Require;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        EntityAbbr entity = call.GetEntity(Entity);
        var map = call.Accessor.GetTiledMap(call.Context->Nodes, entity);
        var window = new TiledRect(
            IsNone(Start) ? default : Start, IsNone(End) ? map.Cells - new int2(1, 1) : End,
            entity, TileDirection.Up);
        lock (TilePlaces.Taking)
        {
            using var places = new TilePlaces(call, map, Require, window);
            if (places.Found.Count == 0)
                return NativeActionNodeReturn.Failed;
            var place = places.Found.Get(call.GetRandom().Next(0, places.Found.Count));
            call.Set(Write, place);
            if (PreOccupy)
                map.PreOccupy(place, call.Time.Frame);
        }
        return NativeActionNodeReturn.Succeed;
    }

    private static bool IsNone(int2 tile) => tile.x < 0 || tile.y < 0;

    /// <summary>Writes the centre of some tiles, at height 0.</summary>
    public struct GetTileRectCenterAction : INativeAction
    {
        public Variable<TiledRect> Rect;
        public BlackboardAccessor Write;

        public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
        {
            var rect = call.Get(Rect);
            call.Set(Write, call.Accessor.GetTiledMap(call.Context->Nodes, rect.Map).BoundRect(rect).Center);
            return NativeActionNodeReturn.Succeed;
        }
    }

    public class SkillGetTileRectCenterAction : NativeInstantWrapper<GetTileRectCenterAction>
    {
        public VariableInfo<TiledRect> Rect = new();
        public BlackboardIndexFloat3 Write;

        protected override void SetNativeData(ref GetTileRectCenterAction data, in NativeActionCreateEssential essential) =>
            data = new() { Rect = Rect, Write = Write };
    }
}

public class SkillSearchTileRectInMapAction : NativeInstantWrapper<SearchTileRectInMapAction>, IAssetCollector
{
    /// <summary>The entity of the map.</summary>
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The first and the last tile on which the pattern may begin. Below 0 they are those of the map.</summary>
    public int2 Start = new(-1, -1);
    public int2 End = new(-1, -1);
    public bool PreOccupy = true;

    /// <summary>The pattern that must fit.</summary>
    public TiledPatternData Require = new();
    public BlackboardIndexTileRect Write;

    public void CollectAssets(List<AssetReference> assets) => Require.CollectAssets(assets);

    protected override void SetNativeData(ref SearchTileRectInMapAction data, in NativeActionCreateEssential essential) => data = new()
    {
        Entity = Entity,
        Start = Start,
        End = End,
        PreOccupy = PreOccupy,
        Require = Require.GetPattern(),
        Write = Write,
    };
}
