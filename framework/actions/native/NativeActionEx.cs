using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.World;

namespace Framework.Actions;

/// <summary>The world as its actions see it while they run. Each job has a copy.</summary>
public unsafe partial struct NativeActionEx
{
    /// <summary>The world's singleton.</summary>
    public Entity World;
    public EntityBlackboard* SystemBlackboard;
    public CombatTime Time;
    public CombatTick Tick;
    public EntitySpawner Spawner;
    public EntityAccessor Accessor;
    public EntityNodeStorage Nodes;

    /// <summary>All compiled actions of the world.</summary>
    public UnmanagedList<NativeAction> Actions;

    /// <summary>The buffer for the hits of this frame.</summary>
    public UnmanagedBuffer<Hit> HitWriter;

    /// <summary>The hits of the last frame, to which skills react.</summary>
    public UnmanagedBuffer<Hit> HitHistory;

    /// <summary>The last called action, which is named if it throws.</summary>
    public NativeAction* Called;

    /// <summary>
    /// Copies the values that all systems of a world share in a tick. The caller adds the actions and the buffer for hits.
    /// </summary>
    public NativeActionEx(WorldValues* world, Entity singleton)
    {
        World = singleton;
        SystemBlackboard = world->Accessor.GetBlackboard(world->Nodes[singleton]);
        Time = world->Time;
        Tick = world->Tick;
        Spawner = world->Spawner;
        Accessor = world->Accessor;
        Nodes = world->Nodes;
    }

    /// <summary>Calls an action for a frame of its track or container. An action that lasts also gets an Enter and an Exit call.</summary>
    public static NativeActionNodeReturn TickAction(NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, int frame)
    {
        if (!action->HasOptions(NativeActionOptions.PersistentAction))
            return Invoke(action, track, context, NativeActionUpdateIntent.Update);

        if (frame == action->Begin && Invoke(action, track, context, NativeActionUpdateIntent.Enter) != NativeActionNodeReturn.Succeed)
            return NativeActionNodeReturn.Failed;
        var result = Invoke(action, track, context, NativeActionUpdateIntent.Update);
        if (result == NativeActionNodeReturn.Running && frame != action->End)
            return result;
        Invoke(action, track, context, NativeActionUpdateIntent.Exit);
        return result == NativeActionNodeReturn.Running ? NativeActionNodeReturn.Succeed : result;
    }

    /// <summary>Calls an action regardless of the frame.</summary>
    public static NativeActionNodeReturn Invoke(
        NativeAction* action, NativeTrackRuntime* track, NativeActionEx* context, NativeActionUpdateIntent intent)
    {
        if (action->Header.Invoke == 0)
            throw new Exception($"action Invoke is null master = {track->Root->Master} launcher= {track->Root->Launcher}");
        context->Called = action;
        return ((delegate*<NativeAction*, NativeTrackRuntime*, NativeActionEx*, NativeActionUpdateIntent, NativeActionNodeReturn>)
            action->Header.Invoke)(action, track, context, intent);
    }

    /// <summary>Updates a track by the result of its current action.</summary>
    public static void ExecuteActionResult(NativeTrackRuntime* track, NativeAction* action, NativeActionNodeReturn result)
    {
        if (track->Code.Has(NativeActionCode.Exited))
            return;
        if (result == NativeActionNodeReturn.Succeed)
            track->Code = NativeActionCode.Succeed;
        else if (result == NativeActionNodeReturn.Failed)
        {
            track->Code = action->Header.Waiting switch
            {
                NativeActionWaiting.None => NativeActionCode.Failed | NativeActionCode.Exited,
                NativeActionWaiting.Global => NativeActionCode.WaitingGlobally,
                _ => NativeActionCode.WaitingLocally,
            };
        }
    }

    /// <summary>The entity that an action refers to; null for an empty selector, or with the level Nullable if there is none.</summary>
    public readonly EntityNode* GetEntity(NativeTrackRuntime* track, in Variable<EntitySelector> variable, EntityRequireLevel level)
    {
        var entity = EntityAbbr.Null;
        var relation = EntityRelation.Self;
        if (!variable.IsConstant)
            entity = Find(GetBlackboard<EntitySerialized>(track, variable.Accessor));
        else
        {
            relation = variable.Value.Relation;
            switch (variable.Value.Type)
            {
                case TrackTargetType.None: return null;
                case TrackTargetType.My: entity = track->GetBelongs(Nodes); break;
                case TrackTargetType.Master: entity = track->Root->Master; break;
                case TrackTargetType.Launcher: entity = track->Root->Launcher; break;
                default: throw new NotSupportedException($"{variable.Value.Type} is Not Supported");
            }
        }
        if (!Nodes.TryGet(entity, out var node, level))
        {
            return level == EntityRequireLevel.Nullable
                ? null : throw new NullReferenceException($"Get {variable.Accessor} But Get Null Node!!!");
        }
        var related = GetRelated(node, relation);
        if (related == null && level != EntityRequireLevel.Nullable)
            throw new NullReferenceException($"{node->Entity}'s {relation} Is Null");
        return related;
    }

    /// <summary>The random generator, which starts equally for all actions of a launcher in one frame.</summary>
    public readonly XorShift GetRandom(NativeAction* action, NativeTrackRuntime* track) =>
        DeterministicRandom.Create(Time.Frame, Nodes[track->Root->Launcher]->Instance, action->GetUniqueId());

    /// <summary>A new entity is referred to by its instance id until it exists.</summary>
    private readonly EntityAbbr Find(EntitySerialized entity)
    {
        if (!entity.IsInstanceId)
            return entity;
        return Nodes.IdEntities.TryGetValue(entity.InstanceId, out var found) ? found : EntityAbbr.Null;
    }

    private static EntityNode* GetRelated(EntityNode* node, EntityRelation relation)
    {
        if (relation == EntityRelation.Self)
            return node;
        var related = (relation == EntityRelation.Parent ? node->Parent : node->Group).By(node, safety: false);
        return related == null || related->Disposed ? null : related;
    }
}
