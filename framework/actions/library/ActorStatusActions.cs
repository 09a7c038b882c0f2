/*
 * Changes or checks the statuses of an actor on behalf of skills. The structs do the work in
 * Execute, and the classes hold the settings for them. ActorStatusAction takes back on exit what
 * it added on enter, while SetActorStatusAction has no such step and its change stays.
 * HasActorStatusCondition only answers and changes nothing.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Gives an actor some statuses while the action lasts.</summary>
public unsafe struct ActorStatusAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ActorStatusMask Mask;

    /// <summary>
    /// Enter and Exit have to stay a pair: each status in the mask is added with 1 and later
    /// removed with 1, so a change to one side needs the same change on the other.
    /// </summary>
    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        switch (call.Intent)
        {
            case NativeActionUpdateIntent.Enter:
                Add(ref call.GetComponent<ActorStatusComponent>(Entity));
                return NativeActionNodeReturn.Succeed;
            case NativeActionUpdateIntent.Exit:
                return Remove(call);
            default:
                return NativeActionNodeReturn.Running;
        }
    }

    private readonly void Add(ref ActorStatusComponent statuses)
    {
        for (var type = ActorStatusType.Dead; type < ActorStatusType.MAX_NONE; type++)
        {
            if (Has(type))
                statuses.Add(type, 1);
        }
    }

    private readonly NativeActionNodeReturn Remove(in NativeActionCall call)
    {
        // Nothing was added for an empty mask, so this succeeds even if the actor has gone.
        if (Mask == 0)
            return NativeActionNodeReturn.Succeed;
        // The actor may have gone since Enter, so null is allowed here and gives Failed instead of
        // being used.
        var actor = call.GetEntity(Entity, EntityRequireLevel.Nullable);
        if (actor == null)
            return NativeActionNodeReturn.Failed;
        var statuses = call.Context->Accessor.GetStatus(actor);
        for (var type = ActorStatusType.Dead; type < ActorStatusType.MAX_NONE; type++)
        {
            if (Has(type))
                statuses->Remove(actor->Id, type, 1);
        }
        return NativeActionNodeReturn.Succeed;
    }

    /// <summary>
    /// Bit n of the mask stands for the status numbered n: a mask of 5, binary 101, has 0 and 2.
    /// The numbers have to stay below 32, since the shift of an int wraps there and 33 would read
    /// bit 1.
    /// </summary>
    private readonly bool Has(ActorStatusType type) => ((int)Mask & (1 << (int)type)) != 0;
}

public partial class SkillActorStatusAction : NativeIntervalWrapper<ActorStatusAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public ActorStatusMask Mask;
}

public enum SetStatusOperationType { Set, Add, Remove }

/// <summary>Changes the counter of a status permanently.</summary>
public unsafe struct SetActorStatusAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ActorStatusType Type;
    public SetStatusOperationType OperationType;
    public int Value;

    /// <summary>
    /// Doesn't look at the intent, so each call applies the operation again: with Add and a Value
    /// of 2, two calls add 2 twice.
    /// </summary>
    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var actor = call.GetEntity(Entity);
        var statuses = call.Context->Accessor.GetStatus(actor);
        switch (OperationType)
        {
            case SetStatusOperationType.Set:
                statuses->ForceSet(Type, Value);
                break;
            case SetStatusOperationType.Add:
                statuses->Add(Type, Value);
                break;
            case SetStatusOperationType.Remove:
                statuses->Remove(actor->Id, Type, Value);
                break;
        }
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillSetActorStatusAction : NativeInstantWrapper<SetActorStatusAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public SetStatusOperationType OperationType;
    public ActorStatusType Status;
    public int Value;

    protected override void SetNativeData(ref SetActorStatusAction data, in NativeActionCreateEssential essential)
    {
        data.Entity = Entity;
        data.Type = Status;
        data.OperationType = OperationType;
        data.Value = Value;
    }
}

/// <summary>Checks whether an actor has a status, or lacks it. The track can wait for it.</summary>
public struct HasActorStatusCondition : INativeAction
{
    public Variable<EntitySelector> Entity;
    public bool Have;
    public ActorStatusType Status;

    /// <summary>
    /// Have turns the question round: if it is false, an actor without the status gives false ==
    /// false and succeeds. The answer is never Running, so a track that waits has to ask again
    /// after Failed.
    /// </summary>
    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        call.GetComponent<ActorStatusComponent>(Entity).HasStatus(Status) == Have
            ? NativeActionNodeReturn.Succeed
            : NativeActionNodeReturn.Failed;
}

public partial class SkillHasActorStatusConditionWrapper : SkillNativeConditionWrapper<HasActorStatusCondition>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// False unless set, so with only Status filled in the condition asks for an actor that lacks
    /// it.
    /// </summary>
    public bool Have;
    public ActorStatusType Status;
}
