/*
 * Lets main-thread trees find, count, read and change the entities of a world. The tasks override
 * OnWorldUpdate, or OnNodeUpdate where they take no world, and work in one of two ways. Some copy
 * their fields into an action and return what call.Run answers. The others reach components
 * through call.Native and answer Success or Failure at once, never Running. Numbers and positions
 * pass between tasks through shared variables, which are read or written during the update, while
 * found entities go to the blackboard index in Write.
 */
using Engine.Content;
using Engine.Maths;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

// Tasks with which trees on the main thread work with a world's entities. Most run the action that skills use, with the variables of the
// tree.

/// <summary>A task that works with one entity.</summary>
public abstract class EntityTask : WorldTask
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Finds the first entity of a kind.</summary>
public class GetEntityByAssetNode : WorldTask, IAssetCollector
{
    public EntityDataAssetReference? EntityAsset;
    public BlackboardIndexEntityAbbr Write;

    /// <summary>
    /// Only the references listed here are passed on, so a new asset field of this task must be
    /// added to the list.
    /// </summary>
    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [EntityAsset]);

    /// <summary>
    /// The asset is reduced to its id, so this runs the same action as GetEntityByIdNode. Only the
    /// source of the id differs.
    /// </summary>
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SkillGetEntityById { Id = EntityAsset.GetAssetIdentity(), Write = Write });
}

/// <summary>Finds the first entity of a kind by the id of its config.</summary>
public class GetEntityByIdNode : WorldTask
{
    public SharedInt ID = new();
    public BlackboardIndexEntityAbbr Write;

    /// <summary>
    /// The id is read anew in each update, so a tree can look for another kind by changing the
    /// variable first.
    /// </summary>
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SkillGetEntityById { Id = ID.Value, Write = Write });
}

/// <summary>Finds the first entity that passes a filter, as another entity sees it.</summary>
public class GetEntityByFilterNode : MonoBehaviorNode, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityFilterCombinationAssetReference? Filter;
    public BlackboardIndexEntityAbbr Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call) =>
        call.Run(new GetEntityAction { Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write });
}

/// <summary>Does something with all entities that pass a filter, as another entity sees them.</summary>
public abstract unsafe class EachEntityTask : MonoBehaviorNode, IAssetCollector
{
    /// <summary>
    /// This is null unless a subclass or the authored tree sets it. SetEntityActorStatusNode does
    /// so in its constructor.
    /// </summary>
    public VariableEntitySelector? Entity;
    public EntityFilterCombinationAssetReference? Filter;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        // The filter and the viewing entity are fetched once per update, so all entities are
        // judged by the same filter and from the same viewpoint.
        var filter = EntityFilterCombinationAssetHelper.Get(Filter);
        var master = call.Native.GetEntity(Entity);
        var nodes = call.Native.Context->Nodes;
        for (var i = 0; i < nodes.Max; i++)
        {
            // An entity is tested right before its own visit, not together with all others
            // beforehand. What a visit changes can therefore affect whether later entities pass.
            if (nodes.TryIterate(i, out var node, EntityRequireLevel.NotDispose) && filter.Pass(master, node))
                Visit(call.Native.Accessor, node);
        }
        // The result is Success even if no entity passed. A tree that needs at least one must
        // check for that itself, for example with the number from GetEntityNumByFilterNode.
        return TaskReturn.Success;
    }

    protected abstract void Visit(EntityAccessor accessor, EntityNode* node);
}

public unsafe class GetEntityNumByFilterNode : EachEntityTask
{
    public SharedInt EntityNum = new();

    /// <summary>
    /// Visit only adds to the variable, so it must be cleared at each start. Otherwise a second run
    /// over the same 3 entities would give 6.
    /// </summary>
    public override void OnStart() => EntityNum.Value = 0;

    protected override void Visit(EntityAccessor accessor, EntityNode* node)
    {
        // Passing the filter isn't enough to be counted. If 5 entities pass and 2 of them have no
        // EntityClassify, the number is 3.
        if (accessor.Get<EntityClassify>(node, safety: true) != null)
            EntityNum.Value++;
    }
}

public unsafe class SetEntityActorStatusNode : EachEntityTask
{
    public ActorStatusType Status;
    public bool StatusValue;

    /// <summary>
    /// This is only the starting value; the field can still be set to another entity. It chooses
    /// who views the others through the filter, not whose status is set.
    /// </summary>
    public SetEntityActorStatusNode() => Entity = VariableEntitySelector.ConstantMySelf;

    protected override void Visit(EntityAccessor accessor, EntityNode* node)
    {
        var statuses = accessor.GetStatus(node, safety: true);
        // Entities without statuses are passed over and don't affect the result, whereas
        // SetSingleEntityActorStatusNode fails in that case.
        if (statuses != null)
            statuses->Set(Status, StatusValue);
    }
}

public unsafe class SetSingleEntityActorStatusNode : MonoBehaviorNode
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ActorStatusType Status;
    public bool StatusValue;

    protected override TaskReturn OnNodeUpdate(in BehaviorCall call)
    {
        var statuses = call.Native.Accessor.GetStatus(call.Native.GetEntity(Entity), safety: true);
        if (statuses == null)
            return TaskReturn.Failure;
        statuses->Set(Status, StatusValue);
        return TaskReturn.Success;
    }
}

/// <summary>Finds the first matching child or member of an entity. Children come first.</summary>
public abstract class AbstractSelectSubEntityNode : EntityTask, IAssetCollector
{
    public EntitySubTypeIncludes Includes = EntitySubTypeIncludes.Children | EntitySubTypeIncludes.Members;
    public BlackboardIndexEntityAbbr Write;

    /// <summary>The filter for the entity to find.</summary>
    protected abstract EntityFilterCombination Pass { get; }

    public abstract void CollectAssets(List<AssetReference> assets);

    /// <summary>
    /// Pass is evaluated in each update, so a subclass that builds its filter there always works
    /// with the current values of its fields.
    /// </summary>
    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SelectSubEntityAction { Entity = Entity, Includes = Includes, Filter = Pass, Write = Write });
}

public class SelectSubEntityNode : AbstractSelectSubEntityNode
{
    public EntityFilterCombinationAssetReference? Filter;

    protected override EntityFilterCombination Pass => EntityFilterCombinationAssetHelper.Get(Filter);

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);
}

public class SelectSubEntityByAssetNode : AbstractSelectSubEntityNode
{
    public EntityDataAssetReference? EntityAsset;

    /// <summary>
    /// The filter has a single entry, which compares the id of an entity with that of the asset.
    /// This lets a search by kind use the same action as a search by filter.
    /// </summary>
    protected override EntityFilterCombination Pass =>
        new(0, new EntityFilterEntry(EntityMatchType.Id, EntityAsset.GetAssetIdentity()));

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [EntityAsset]);
}

/// <summary>Reads a fighter's number and combines it with a constant. The type MAX_NONE gives 0.</summary>
public unsafe class GetEntityNumberNode : EntityTask
{
    public EntityNumberTypes Type;
    public NumberCalculationType Calculator;
    public float Value;
    public SharedFloat EntityNumber = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var entity = call.Native.GetEntity(Entity);
        // The calculation is called directly instead of through call.Run, because its result goes
        // into a variable of the tree.
        EntityNumber.Value = GetEntityNumberAction.Calculate(call.Native.Accessor, entity, Type, Calculator, Value);
        return TaskReturn.Success;
    }
}

public class SetEntityNumberNode : EntityTask
{
    public EntityNumberTypes Type;
    public SharedFloat NumberValue = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SetEntityNumberAction { Entity = Entity, Type = Type, Value = NumberValue.Value });
}

public unsafe class GetEntityPosNode : EntityTask
{
    public SharedVector3 Pos = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var place = call.Native.Accessor.GetTranslation(call.Native.GetEntity(Entity), safety: true);
        // On failure Pos keeps its former value, so a later task should rely on it only after a
        // success.
        if (place == null)
            return TaskReturn.Failure;
        // This is the position at the time of the update. Pos doesn't follow the entity when it
        // moves on; the task must run again for that.
        Pos.Value = place->Value;
        return TaskReturn.Success;
    }
}

public unsafe class SetEntityPosNode : EntityTask
{
    public SharedVector3 Pos = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        var place = call.Native.Accessor.GetTranslation(call.Native.GetEntity(Entity), safety: true);
        if (place == null)
            return TaskReturn.Failure;
        // The position is written through the pointer into the entity's own component, so it is in
        // effect as soon as the task returns.
        place->Value = Pos.Value;
        return TaskReturn.Success;
    }
}

public class SetEntityResourceNode : EntityTask
{
    public EntityResourceType Type;
    public SharedInt ResourceValue = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world)
    {
        // The value replaces the old one, while SpawnEntityResourceNode adds to it. With 30 in the
        // resource and a value of 20, this task assigns 20 and the other aims at 50.
        call.Native.GetComponent<EntityResources>(Entity)[Type] = ResourceValue.Value;
        return TaskReturn.Success;
    }
}

public class ConsumeEntityResourceNode : EntityTask
{
    public EntityResourceType Type;
    public ConsumeFailedOption FailedOption;
    public SharedInt ResourceValue = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) => call.Run(new ConsumeResourceAction
    {
        Entity = Entity,
        FailedOption = FailedOption,
        Consume = Type,
        Value = ResourceValue.Value,
    });
}

/// <summary>Adds to one of a fighter's resources. Health and mana don't rise above their maximum.</summary>
public class SpawnEntityResourceNode : EntityTask
{
    public EntityResourceType Type;
    public SharedInt ResourceValue = new();

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SpawnResourceAction { Entity = Entity, Type = Type, Value = ResourceValue.Value });
}

public class SetEntityAiStatusNode : EntityTask
{
    public AiStateType State;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Run(new SetAiStateAction { Entity = Entity, State = State });
}

/// <summary>Succeeds if the studies of an institute are in a certain state.</summary>
public class TechnologyStatusStateCondition : WorldTask
{
    /// <summary>
    /// The default is ConstantMaster here, unlike the ConstantMySelf of EntityTask.
    /// </summary>
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    /// <summary>
    /// Despite its name this is compared for equality and not bit by bit. If it combined the values
    /// 1 and 2 to 3, a State of 1 would fail.
    /// </summary>
    public CityWorkState StatusMask;

    protected override TaskReturn OnWorldUpdate(in BehaviorCall call, CombatWorld world) =>
        call.Native.GetComponent<TechnologyTreeEntity>(Entity).State == StatusMask ? TaskReturn.Success : TaskReturn.Failure;
}
