using Engine.Entities;
using Engine.Maths;
using Framework.Base;
using Framework.Map;
using Framework.Presentation;
using Framework.World;
using Game.Data;

namespace Game.Modes;

// This part finds buildings for the player, and moves them.
public unsafe partial class CityMainSystem
{
    /// <summary>The distance up to which buildings can be tapped, in units.</summary>
    private const float PickDistance = 1000;

    private EntityQuery _bodies, _buildQuery;

    /// <summary>All buildings, also ruins and those under construction.</summary>
    internal FoundEntities Buildings => new(_buildQuery);

    /// <summary>How many buildings of a type stand in the city or are being built. Ruins don't count.</summary>
    public int CountBuildings(int type)
    {
        var count = 0;
        foreach (var building in Buildings)
        {
            var id = Nodes[building]->Id;
            count += BuildingIds.TypeOf(id) == type && !BuildingIds.IsRuin(id) ? 1 : 0;
        }
        return count;
    }

    /// <summary>Whether there is a building of a type that is no building site any more, and no ruin.</summary>
    public bool IsStanding(int type)
    {
        foreach (var building in Buildings)
        {
            var id = Nodes[building]->Id;
            if (BuildingIds.TypeOf(id) == type && BuildingIds.LevelOf(id) > 0 && !BuildingIds.IsRuin(id))
                return true;
        }
        return false;
    }

    /// <summary>How far the work on a building is.</summary>
    public ConstructionStateType GetState(EntityNode* building) => Accessor.Get<ConstructionState>(building)->StateType;

    /// <summary>Whether a building does something that the player has started, such as a study.</summary>
    public bool IsWorking(EntityNode* building) =>
        Accessor.Get<CityTimer>(building, safety: true) is var timer && timer != null && !timer->AutoStart && timer->Started;

    /// <summary>Whether the player may move a building.</summary>
    public bool CanMove(EntityNode* building) => !BuildingIds.IsRuin(building->Id) && _buildings.GetEditablePos(building->TypeId);

    /// <summary>The nearest building on a line of sight, or none.</summary>
    /// <param name="sight">The line from the camera.</param>
    /// <param name="selectIfHit">Whether to mark the building as selected.</param>
    /// <param name="distance">How far the line reaches, in units.</param>
    public Entity Pick(Ray sight, bool selectIfHit, float distance = PickDistance)
    {
        var filter = EntityFilterCombination.CreateByClassifyFilter(CommonFilterUtil.TargetFilter);
        return World.GetEcsSystem<TargetSelectionSystem>()!
            .SelectSync(_bodies, sight, filter, distance, Nodes[MainPlayer], selectIfHit).Result.Entity;
    }

    /// <summary>Lifts a building off its tiles, and returns its old position and rotation. False if it doesn't stand on any.</summary>
    public bool SetOccupierRectEmpty(EntityNode* building, out float3 position, out Quaternion rotation)
    {
        position = default;
        rotation = CityBuildingRotation.Zero;
        if (building == null)
            return false;
        var tiles = Accessor.Get<TileOccupier>(building, safety: true);
        if (tiles == null || tiles->Rect.IsEmpty || tiles->MapEntity.IsNull)
            return false;
        Accessor.GetTiledMap(Nodes, tiles->MapEntity).Restore(tiles->Rect, building);
        rotation = Accessor.GetRotation(building)->Value;
        position = Map.BoundRect(tiles->Rect).Center;
        *Accessor.Get<OldTileOccupier>(building) = new() { Rect = tiles->Rect, Rotation = rotation };
        tiles->MapEntity = default;
        tiles->Rect = TiledRect.Empty;
        // The building's worker walks to the new place.
        if (Nodes.TryGet(Accessor.Get<OccupyWorkEntity>(building)->Value, out var worker, EntityRequireLevel.NotDispose))
            Accessor.Get<RobotEntity>(worker)->WorkState = CityWorkState.Normal;
        return true;
    }

    /// <summary>Returns a lifted building to its old place.</summary>
    public void ResetOccupierRect(EntityNode* building, Quaternion rotation)
    {
        var jump = EntityNode.GetFirstFilterChild(building, CommonFilterUtil.JumpSkillFilter);
        var old = Accessor.Get<OldTileOccupier>(building)->Rect;
        if (jump.IsNull || old.IsEmpty)
            return;
        if (!Nodes.TryGet(jump, out var skill, EntityRequireLevel.NotDispose))
        {
            Log.Error("EndPlace but the operating entity is Null");
            return;
        }
        Accessor.GetInput(skill)->Launch(building, Time.Frame + 1, old, []);
        RotationEntity(building, false, rotation, true);
    }

    /// <summary>Rotates a building to the other side, or back to its old rotation.</summary>
    /// <param name="node">The building or its card.</param>
    /// <param name="isCard">Unused.</param>
    /// <param name="rotation">The old rotation.</param>
    /// <param name="isReset">Whether to restore the old rotation.</param>
    public void RotationEntity(EntityNode* node, bool isCard, Quaternion rotation, bool isReset)
    {
        var current = Accessor.GetRotation(node);
        if (!isReset)
            rotation = current->Value == CityBuildingRotation.Left ? CityBuildingRotation.Right : CityBuildingRotation.Left;
        current->Value = rotation;
    }

    public void ResetRotation(EntityNode* building) => Accessor.GetRotation(building)->Value = CityBuildingRotation.Left;

    public void ClearSelect(EntityNode* node) => Select(node, false);
}
