using Engine.Drawing;
using Engine.Entities;
using Engine.Memory;
using Engine.Motion;
using Framework.Presentation;
using Framework.World;

namespace Game.Modes;

// This part carries out the player's commands for units.
public unsafe partial class CombatMapMainSystem
{
    /// <summary>The distance up to which units can be selected.</summary>
    private const float PickDistance = 1000;

    /// <summary>How far beside a hero a press still means him, as a part of the window's height: a finger isn't sharp.</summary>
    private const float Blur = 1 / 60f;

    private EntityQuery _classified;

    /// <summary>The system for aiming; null in worlds without a player.</summary>
    public OperationInputSystem? Input { get; private set; }

    /// <summary>The nearest entity of a kind under a point of the screen, or none.</summary>
    /// <param name="point">The point in pixels from the lower left corner.</param>
    /// <param name="kind">The filter for entities that can be picked.</param>
    /// <param name="selectIfHit">Whether to mark the entity as selected.</param>
    public Entity Pick(float2 point, EntityClassifyFilter kind, bool selectIfHit)
    {
        if (World.GetEcsSystem<TargetSelectionSystem>() is not { } selection)
            return Entity.Null;
        var ray = CameraManager.Instance!.Camera.RayThrough(point);
        var filter = EntityFilterCombination.CreateByClassifyFilter(kind);
        return selection.SelectSync(_activeBodies, ray, filter, PickDistance, Nodes[MainPlayer], selectIfHit).Result.Entity;
    }

    /// <summary>The hero under a point of the screen, or else the first one right beside it.</summary>
    public Entity PickHero(float2 point, bool selectIfHit)
    {
        var blur = Blur * Display.Height;
        foreach (var side in new[] { float2.Zero, -float2.UnitY, float2.UnitX, -float2.UnitX, float2.UnitY })
        {
            var hero = Pick(point + side * blur, CommonFilterUtil.HeroFilter, selectIfHit);
            if (hero != Entity.Null)
                return hero;
        }
        return Entity.Null;
    }

    /// <summary>Lets the player choose where a building moves. Null if it can't move.</summary>
    public ISelectionPointer? StartJump(Entity building, float2 point)
    {
        var jump = Nodes.TryGet(building, out var node, EntityRequireLevel.NotDispose)
            ? EntityNode.GetFirstFilterChild(node, CommonFilterUtil.JumpSkillFilter) : default;
        return Nodes.TryGet(jump, out var skill, EntityRequireLevel.NotDispose) ? Request(skill->Entity, point, building) : null;
    }

    /// <summary>Makes the drop under a point of the screen fly to its owner. False if there is none.</summary>
    public bool Collect(float2 point)
    {
        var drop = Pick(point, CommonFilterUtil.DropFilter, selectIfHit: true);
        if (Nodes.TryGet(drop, out var node, EntityRequireLevel.NotDispose)
            && Accessor.Get<EntityTarget>(node, safety: true) is var target && target != null)
            *target = new(node->Group);
        return drop != Entity.Null;
    }

    /// <summary>Launches the skill that a unit has for taps.</summary>
    public bool StartInteractSkill(Entity entity)
    {
        if (!Nodes.TryGet(entity, out var unit, EntityRequireLevel.MustAlive)
            || !Nodes.TryGet(EntityNode.GetFirstFilterChild(unit, CommonFilterUtil.SkillInteractFilter),
            out var skill, EntityRequireLevel.NotDispose))
            return false;
        var mind = Accessor.Get<AiLaunchComponent>(unit, safety: true);
        if (mind == null || !Accessor.Get<RoutineLauncher>(skill)->Active)
            return false;
        var task = Accessor.Get<SoloTaskComponent>(unit, safety: true);
        if (task != null)
            task->Clear();
        Accessor.GetStatus(unit)->Set(ActorStatusType.Selected, false);
        mind->Dispatch(skill);
        return true;
    }

    /// <summary>Lets the player aim a skill or a card. Null if it isn't ready.</summary>
    /// <param name="entity">The skill or the card.</param>
    /// <param name="point">The position of the pointer on the screen.</param>
    /// <param name="master">The entity that launches the skill; by default the player's.</param>
    public ISelectionPointer? Request(Entity entity, float2 point, Entity master = default) =>
        Nodes.TryGet(entity, out var skill, EntityRequireLevel.NotDispose) && IsReady(skill)
            ? Aim(skill, point, master == Entity.Null ? MainPlayer : master, Entity.Null)
            : null;

    /// <summary>Triggers an animation on all of the player's units. It stops at the first one that can't be animated.</summary>
    public void SetSummerAnimatorTrigger(string trigger)
    {
        if (!Nodes.TryGet(MainPlayer, out var player, EntityRequireLevel.NotNull)
            || World.GetEcsSystem<ActorBodySystem>() is not { } bodies)
            return;
        var id = Animator.Id(trigger);
        foreach (EntityNode* unit in player->Children)
        {
            if (!CommonFilterUtil.TargetFilter.Have(unit->Classify))
                continue;
            if (bodies.FindBody(unit->Entity.Index) is not { Animator: { } animator } body)
                return;
            animator.ResetTrigger(id);
            animator.SetTrigger(id);
            body.SetPlaySpeed(1);
        }
    }

    /// <summary>Adds the broken buildings of the map to a list.</summary>
    public void GetBrokenBuildEntity(UnmanagedBuffer<Entity> array) => State.Dispatch(new GetEntityByFilterJob
    {
        Filter = BrokenFilter,
        Nodes = Nodes,
        Master = MainPlayer,
        Found = array,
    }, _classified).Complete();
}

/// <summary>Collects all entities that pass a filter, as another entity sees them.</summary>
public unsafe struct GetEntityByFilterJob : IBatchJob
{
    public EntityFilterCombination Filter;
    public EntityNodeStorage Nodes;
    public Entity Master;
    public UnmanagedBuffer<Entity> Found;

    public readonly void Execute(ChunkView batch, int index)
    {
        var master = Nodes[Master];
        foreach (var entity in batch.Get(default(EntityHandle)))
        {
            if (Filter.Pass(master, Nodes[entity]))
                Found.Add(entity);
        }
    }
}
