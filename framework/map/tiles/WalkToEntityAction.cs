using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>
/// Lets an entity walk to another one that stands on tiles, from tile to tile around whatever else stands there. Holds up its track until
/// it is beside that one.
/// </summary>
public unsafe struct WalkToEntityAction : INativeAction
{
    /// <summary>Tells the next tile from what another action has kept at the same place.</summary>
    private const int Marker = 10234568;

    private const TileLayerMask Walkable = TileLayerMask.Road | TileLayerMask.Field | TileLayerMask.Territory | TileLayerMask.Path;

    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Goal;

    /// <summary>Units in a second.</summary>
    public Variable<float> Speed;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var walker = call.GetEntity(Entity);
        var goal = call.Accessor.Get<TileOccupier>(call.GetEntity(Goal));
        // One that is being moved has no place.
        if (goal->Rect.IsEmpty)
            return NativeActionNodeReturn.Failed;
        var map = call.Accessor.GetTiledMap(call.Context->Nodes, goal->MapEntity);
        ref var position = ref call.Accessor.GetTranslation(walker)->Value;
        var kept = call.ReadData<NextTile>();
        if (kept.Marker != Marker)
        {
            if (!TryFindNext(map, position, goal->Rect, call.Time.Frame, out var next))
                return NativeActionNodeReturn.Succeed;
            kept = new(Marker, (short2)next);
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

    /// <summary>False beside the tiles of the goal.</summary>
    private static bool TryFindNext(NativeTiledMap map, float3 position, TiledRect goal, int frame, out int2 next)
    {
        var tile = map.Local2Index(map.ToLocal(position));
        var here = new int2(Math.Clamp(tile.x, 0, map.Cells.x - 1), Math.Clamp(tile.y, 0, map.Cells.y - 1));
        var end = new int2(Math.Clamp(here.x, goal.Min.x, goal.Max.x), Math.Clamp(here.y, goal.Min.y, goal.Max.y));
        next = here;
        if (Math.Abs(here.x - end.x) + Math.Abs(here.y - end.y) <= 1)
            return false;
        var path = new UnmanagedList<int2>(16, AllocatorKind.Temporary);
        map.AStarPathFind(here, end, ref path, frame, Walkable);
        if (path.Count > 1)
            next = path.Get(1);
        path.Dispose();
        return next != here;
    }

    private readonly record struct NextTile(int Marker, short2 Tile);
}

public class SkillWalkToEntityAction : SkillNativeConditionWrapper<WalkToEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableEntitySelector Goal = VariableEntitySelector.ConstantMaster;
    public VariableInfo<float> Speed = 1;

    protected override void SetNativeData(ref WalkToEntityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Goal = Goal, Speed = Speed };
}
