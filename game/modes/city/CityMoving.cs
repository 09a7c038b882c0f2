using Engine.Machine;
using Framework.Map;
using Framework.Presentation;
using Framework.World;

namespace Game.Modes;

// This part moves buildings, and selects and moves heroes.
public unsafe partial class CityMainSystem
{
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
            ConsoleLog.Error("EndPlace but the operating entity is Null");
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

    /// <summary>Selects or deselects a hero, with all members of his group.</summary>
    public void HeroSelect(EntityAbbr hero, bool select)
    {
        if (!Nodes.TryGet(hero, out var node, EntityRequireLevel.MustAlive))
            return;
        if (node->Group.IsNull)
            Select(node, select);
        else if (Nodes.TryGet(node->Group, out var group, EntityRequireLevel.NotDispose))
            ChangeAllMemberToSelected(group, select);
    }

    public void ChangeAllMemberToSelected(EntityNode* group, bool select)
    {
        if (group == null)
            return;
        foreach (EntityNode* member in group->Members)
        {
            ChangeAllMemberToSelected(member, select);
            if (CommonFilterUtil.HeroFilter.Have(member->Classify) || CommonFilterUtil.SummonerFilter.Have(member->Classify))
                Select(member, select);
        }
    }

    /// <summary>The skill that moves a hero or his group. Null if none is ready.</summary>
    public EntityNode* GetHeroMoveSkill(EntityAbbr heroGroup)
    {
        while (Nodes.TryGet(heroGroup, out var node, EntityRequireLevel.NotDispose))
        {
            var rush = EntityNode.GetFirstFilterChild(node, CommonFilterUtil.RushSkillFilter);
            if (Nodes.TryGet(rush, out var skill, EntityRequireLevel.NotDispose) && IsReady(skill))
                return skill;
            heroGroup = node->Group;
        }
        return null;
    }

    /// <summary>Lets the player choose where a hero goes. Null if the hero can't be moved now.</summary>
    public ISelectionPointer? StartMove(EntityAbbr hero, float2 point)
    {
        var skill = GetHeroMoveSkill(hero);
        if (skill == null || World.GetEcsSystem<OperationInputSystem>() is not { } input
            || !Nodes.TryGet(hero, out var target, EntityRequireLevel.NotDispose))
            return null;
        var operation = Accessor.GetOperational(skill)->Operation;
        return input.Begin(point, Nodes[skill->Parent]->Entity, skill->Entity, operation, target->Entity, showTiled: false);
    }

    private void Select(EntityNode* node, bool select)
    {
        var status = Accessor.GetStatus(node, safety: true);
        if (status != null)
            status->Set(ActorStatusType.Selected, select);
    }

    private bool IsReady(EntityNode* skill)
    {
        var launcher = Accessor.GetLauncher(skill, safety: true);
        return launcher != null && launcher->Active && Accessor.GetOperational(skill, safety: true) != null;
    }
}
