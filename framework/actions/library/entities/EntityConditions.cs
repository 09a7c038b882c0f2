/*
 * Tests an entity's existence, statuses, classification, resources or custom numbers and reports
 * the answer as Succeed or Failed. None of the tests writes to the blackboard; the result is only
 * the returned status. The first four have condition wrappers, which let a track wait for them,
 * while the custom number test has an instant wrapper. Two wrappers fill the native data
 * themselves, because their settings differ from the struct in name or in type.
 */
using Engine.Maths;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Checks whether an entity exists. The track can wait for it.</summary>
public unsafe struct EntityExistConditionAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityRequireLevel Require;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Nullable is requested here whatever Require says, because a missing entity is an
        // ordinary answer for this check. Require is applied afterwards, by the switch.
        var entity = call.GetEntity(Entity, EntityRequireLevel.Nullable);
        // The null test must come first, as the switch reads through the pointer. The levels
        // differ for a dead entity that isn't being disposed: it passes NotDispose but not
        // MustAlive. Any other level asks only that the entity exists.
        var holds = entity != null && Require switch
        {
            EntityRequireLevel.MustAlive => entity->LiveState == EntityLiveState.Alive,
            EntityRequireLevel.NotDispose => entity->Disposing == 0,
            _ => true,
        };
        return holds ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillEntityExistConditionAction : SkillNativeConditionWrapper<EntityExistConditionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityRequireLevel Require = EntityRequireLevel.NotDispose;
}

/// <summary>Checks whether an actor has some statuses, or none of them. The track can wait for it.</summary>
public struct StatusConditionAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public MaskHaveType Require;
    public ActorStatusMask StatusMask;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        ref var statuses = ref call.GetComponent<ActorStatusComponent>(Entity);
        // If the mask holds two statuses and the actor has just one of them, Any holds while All
        // and None don't. A value outside these three fails the check.
        var holds = Require switch
        {
            MaskHaveType.Any => statuses.HasAny(StatusMask),
            MaskHaveType.All => statuses.HasAll(StatusMask),
            MaskHaveType.None => !statuses.HasAny(StatusMask),
            _ => false,
        };
        return holds ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public class SkillActorStatusCondition : SkillNativeConditionWrapper<StatusConditionAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public MaskHaveType Have;
    public ActorStatusMask StatusMask;

    /// <summary>
    /// Written by hand because the setting is called Have here but Require in the struct. A field
    /// added to the struct must be added here too, or it keeps its default.
    /// </summary>
    protected override void SetNativeData(ref StatusConditionAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Require = Have, StatusMask = StatusMask };
}

/// <summary>Checks an entity's classification. Camps are absolute, not relative to an observer. The track can wait for it.</summary>
public unsafe struct EntityClassifyCondition : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityClassifyFilter Filter;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call) =>
        Filter.Have(call.GetEntity(Entity)->Classify) ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
}

public class SkillEntityClassifyCondition : SkillNativeConditionWrapper<EntityClassifyCondition>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityClassifyFilterList Filter = [];

    /// <summary>
    /// The list is turned into a filter once, when the native data is filled, so Execute only has
    /// to test the finished filter against the entity.
    /// </summary>
    protected override void SetNativeData(ref EntityClassifyCondition data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Filter = ClassifyHelper.GetClassifyFilter(Filter) };
}

/// <summary>
/// Compares a fighter's resource with a part of one of its numbers, such as half of its maximal health. The track can wait for it.
/// </summary>
public unsafe struct ActorResourcesNumberComparerAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntityResourceType ResourceType;
    public NumberCompareType Compare;
    public EntityNumberTypes NumberType;
    public Variable<float> Times;
    public Variable<float> Plus;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var resource = (*call.Accessor.GetResources(entity))[ResourceType];
        var number = call.Accessor.GetNumber(entity)->Value[NumberType];
        // The sum is converted to an integer only at the end, to be compared with the resource.
        // With Times 0.5, Plus 10 and a number of 200 the threshold is 110. The resource is the
        // left side of the comparison.
        var threshold = Mathematics.ToInt(call.Get(Plus) + call.Get(Times) * number);
        return NumberHelper.Compare(resource, Compare, threshold) ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillActorResourcesNumberComparerAction : SkillNativeConditionWrapper<ActorResourcesNumberComparerAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityResourceType ResourceType;
    public NumberCompareType Compare = NumberCompareType.Equal;
    public EntityNumberTypes NumberType;
    /// <summary>
    /// With the defaults of 1 and 0 the resource is compared with the whole number, so Equal asks
    /// whether the two match.
    /// </summary>
    public VariableInfo<float> Times = 1;
    public VariableInfo<float> Plus = 0;
}

/// <summary>Fails unless one of an entity's custom numbers passes a comparison, or, if inverted, unless none does.</summary>
public unsafe struct GetEntityCustomDataAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public NumberCompareType CompareType;
    public Variable<int> CustomData;
    public bool Inverse;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var numbers = call.Accessor.GetCustomData(call.GetEntity(Entity));
        var sought = call.Get(CustomData);
        var found = false;
        // The sought value is the left operand and the stored number the right one, which matters
        // for comparisons other than Equal. The loop stops at the first match.
        for (var i = 0; i < numbers.Length && !found; i++)
            found = NumberHelper.Compare(sought, CompareType, numbers[i]->Value);
        // With stored numbers 3 and 7, a sought 7 and Equal, this succeeds, or fails if inverted.
        // An entity without custom numbers fails normally and succeeds if inverted.
        return found != Inverse ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillGetEntityCustomDataAction : NativeInstantWrapper<GetEntityCustomDataAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public NumberCompareType CompareType = NumberCompareType.Equal;
    public VariableInfo<int> CustomData = 0;
    public bool Inverse;
}
