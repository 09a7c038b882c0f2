using Framework.Actions;
using Framework.World;

namespace Framework.Map;

/// <summary>Moves an entity to other tiles, or frees its tiles. If another entity occupies the new ones, nothing changes.</summary>
public unsafe struct ResetOccupierTiledRectAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<TiledRect> Rect;
    public bool NotRotateWithRect;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var occupier = call.Accessor.Get<TileOccupier>(entity);
        var rect = call.Get(Rect);
        var isNone = rect.IsEmpty || rect.Map.IsNull;
        lock (TilePlaces.Taking)
        {
            var map = isNone ? default : call.Accessor.GetTiledMap(call.Context->Nodes, rect.Map);
            if (!isNone)
                map.CheckFree(rect, entity);
            if (!occupier->Rect.IsEmpty && call.Accessor.TryGetTiledMap(call.Context->Nodes, occupier->MapEntity, out var old))
                old.Restore(occupier->Rect, entity);
            (occupier->MapEntity, occupier->Rect) = (default, TiledRect.Empty);
            if (isNone)
                return NativeActionNodeReturn.Succeed;
            map.Occupy(rect, entity);
            occupier->MapEntity = rect.Map;
            occupier->Rect = rect;
            map.Place(rect, NotRotateWithRect, out *call.Accessor.GetTranslation(entity), ref *call.Accessor.GetRotation(entity));
        }
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillResetOccupierTiledRectAction : NativeInstantWrapper<ResetOccupierTiledRectAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public bool NotRotateWithRect;

    /// <summary>The new tiles; an empty rect only frees the old ones. By default they are those at which the skill was aimed.</summary>
    public VariableInfo<TiledRect> Rect = VariableInfo<TiledRect>.Blackboard(0, RoutineScope.RoutineInput);
}
