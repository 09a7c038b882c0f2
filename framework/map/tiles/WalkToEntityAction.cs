using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>
/// Makes an entity walk from tile to tile to another one, around all obstacles. The track can wait until it has arrived.
/// </summary>
public unsafe struct WalkToEntityAction : INativeAction
{
    /// <summary>Marks the stored next tile, because another action may have stored its data in the same place.</summary>
    private const int Marker = 10234568;

    private const TileLayerMask Walkable = TileLayerMask.Road | TileLayerMask.Field | TileLayerMask.Territory | TileLayerMask.Path;

    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Goal;

    /// <summary>The speed in units per second.</summary>
    public Variable<float> Speed;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var walker = call.GetEntity(Entity);
        var goal = call.Accessor.Get<TileOccupier>(call.GetEntity(Goal));
        // An entity that is being moved has no tiles.
        if (goal->Rect.IsEmpty)
            return NativeActionNodeReturn.Failed;
        var map = call.Accessor.GetTiledMap(call.Context->Nodes, goal->MapEntity);
        ref var position = ref call.Accessor.GetTranslation(walker)->Value;
        var kept = call.ReadData<NextTile>();
        if (kept.Marker != Marker || kept.MapVersion != map.Version)
        {
            if (!TryFindNext(map, position, goal->Rect, call.Time.Frame, out var next))
                return NativeActionNodeReturn.Succeed;
            kept = new(Marker, (short2)next, map.Version);
            call.KeepData(kept);
        }
        var way = map.IndexCenter(kept.Tile) - position;
        way.Y = 0;
        var step = call.Get(Speed) * call.Tick.Delta;
        var left = way.Length();
        if (left <= step)
            call.KeepData(default(NextTile));
        position += left <= step ? way : way * (step / left);
        if (CombatUtility.TryLook(way, out var look))
            call.Accessor.GetRotation(walker)->Value = look;
        return NativeActionNodeReturn.Failed;
    }

    /// <summary>
    /// Finds the next tile on the way. False if the entity has arrived: before the goal, where it can be seen, or else at another side.
    /// </summary>
    private static bool TryFindNext(NativeTiledMap map, float3 position, TiledRect goal, int frame, out int2 next)
    {
        var tile = map.Local2Index(map.ToLocal(position));
        var here = new int2(Math.Clamp(tile.x, 0, map.Cells.x - 1), Math.Clamp(tile.y, 0, map.Cells.y - 1));
        var end = new int2(Math.Clamp(here.x, goal.Min.x, goal.Max.x), Math.Clamp(here.y, goal.Min.y, goal.Max.y));
        var front = new int2(end.x, goal.Min.y - 1);
        var hasFront = map.Validate(front) && Walkable.Has(map[front]->Layer) && map[front]->IsFree(frame);
        next = here;
        if (hasFront ? here == front : Math.Abs(here.x - end.x) + Math.Abs(here.y - end.y) <= 1)
            return false;
        var path = new UnmanagedList<int2>(16, AllocatorKind.Temporary);
        map.AStarPathFind(here, hasFront ? front : end, ref path, frame, Walkable);
        if (path.Count > 1)
            next = path.Get(1);
        path.Dispose();
        return next != here;
    }

    /// <param name="Marker">See <see cref="WalkToEntityAction.Marker"/>.</param>
    /// <param name="Tile">The tile.</param>
    /// <param name="MapVersion">The version of the map for which the way was found.</param>
    private readonly record struct NextTile(int Marker, short2 Tile, int MapVersion);
}

public partial class SkillWalkToEntityAction : SkillNativeConditionWrapper<WalkToEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableEntitySelector Goal = VariableEntitySelector.ConstantMaster;
    public VariableInfo<float> Speed = 1;
}
