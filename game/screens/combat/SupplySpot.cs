using Engine.Entities;
using Engine.Objects;
using Framework.Presentation;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>
/// Keeps the box that lets supplies fall, and what lies there for the bastion, where the ground is seen through the console's ring. Shakes
/// and glances of the camera don't count: what they are like depends on the frames, and the fight must not.
/// </summary>
internal sealed unsafe class SupplySpot(CombatMapMainSystem level)
{
    /// <summary>The distance between places of the supply. What shakes leave over in the last digits is lost in it.</summary>
    private const float Step = 0.125f;

    private readonly EntityQuery _boxes =
        level.World.EntitySystem.ActiveQueryRO<WeightedSpawnCountElement, WeightedSpawnEntityElement>();

    private Entity _box;

    /// <summary>Moves them to the ring. Returns whether a supply lies there, or null if no ground is seen or the box is gone.</summary>
    public bool? Follow(Transform ring)
    {
        if (_box == Entity.Null)
            _box = FindBox();
        if (!level.Nodes.TryGet(_box, out var box, EntityRequireLevel.NotDispose) || FindGround(ring) is not { } place)
            return null;
        level.Accessor.GetTranslation(box)->Value = place;
        if (!level.Nodes.TryGet(level.MainPlayer, out var player, EntityRequireLevel.NotDispose))
            return null;
        var isFilled = false;
        foreach (EntityNode* drop in player->Children)
        {
            if (!CommonFilterUtil.DropFilter.Have(drop->Classify) || drop->Group != level.Bastion
                || !level.Nodes.TryGet(drop->Entity, out _, EntityRequireLevel.MustAlive)
                || !level.Accessor.Get<EntityTarget>(drop)->Value.IsNull)
                continue;
            level.Accessor.GetTranslation(drop)->Value = place;
            isFilled = true;
        }
        return isFilled;
    }

    /// <summary>The place on the ground behind the ring.</summary>
    private static float3? FindGround(Transform ring)
    {
        var view = CameraManager.Instance!;
        var point = view.Camera.WorldToScreen(ring.Position);
        var sight = view.Camera.RayThrough(new(point.X, point.Y));
        if (sight.Direction.Y >= 0)
            return null;
        var eye = sight.Origin - view.Camera.Transform.Position + view.Position;
        var place = eye - sight.Direction * (eye.Y / sight.Direction.Y);
        return new(Snap(place.X), 0, Snap(place.Z));

        static float Snap(float value) => MathF.Round(value / Step) * Step;
    }

    private Entity FindBox()
    {
        foreach (var entity in new FoundEntities(_boxes))
        {
            var box = level.Nodes[entity];
            if (level.PropRefreshFilter.Pass_Simple(box->Classify, box->Id, box->TypeId, EntityCamp.Neutral))
                return entity;
        }
        return Entity.Null;
    }
}
