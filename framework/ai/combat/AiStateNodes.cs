using Framework.Actions;
using Framework.World;

namespace Framework.Ai;

// At whom a unit aims and what it is about.

/// <summary>Succeeds when a unit is in one of some states, or in none of them.</summary>
public struct IsAiStateAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public MaskHaveType HaveType;
    public AiStateTypeMask Mask;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var state = (AiStateTypeMask)(1 << (int)call.GetComponent<AiStateComponent>(Entity).State);
        // A unit has one state, so any and all are the same.
        var mustHave = HaveType is MaskHaveType.Any or MaskHaveType.All;
        return (Mask & state) != 0 == mustHave ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public class IsAiStateNode : NativeBehaviorNode<IsAiStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public MaskHaveType HaveType;
    public AiStateTypeMask Mask;

    protected override void InitializeNativeData(ref IsAiStateAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, HaveType = HaveType, Mask = Mask };
}

public struct SetAiStateAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public AiStateType State;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<AiStateComponent>(Entity).State = State;
        return NativeActionNodeReturn.Succeed;
    }
}

public class SetAiStateNode : NativeBehaviorNode<SetAiStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public AiStateType State;

    protected override void InitializeNativeData(ref SetAiStateAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, State = State };
}

/// <summary>Whether units walk along their ways, or across their tiles.</summary>
public enum PatrolState { Enabled, Disabled }

/// <summary>Sends a unit on patrol, or lets it rest.</summary>
public struct SetEntityPatrolStateAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public PatrolState State;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.GetComponent<AiStateComponent>(Entity).State = State == PatrolState.Enabled ? AiStateType.Patrol : AiStateType.Idle;
        return NativeActionNodeReturn.Succeed;
    }
}

public class SetEntityPatrolStateNode : NativeBehaviorNode<SetEntityPatrolStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public PatrolState State;

    protected override void InitializeNativeData(ref SetEntityPatrolStateAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, State = State };
}

/// <summary>What keeps a unit from being idle.</summary>
[Flags]
public enum BusyOptions
{
    DoingSkill = 1,
    /// <summary>It is about to launch one.</summary>
    AiLaunching = 2,
}

/// <summary>Succeeds when a unit has no skill under way.</summary>
public unsafe struct IsIdleAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public BusyOptions Options;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var isBusy = (Options & BusyOptions.DoingSkill) != 0 && !call.Accessor.GetSolo(entity)->IsIdle
            || (Options & BusyOptions.AiLaunching) != 0 && call.Accessor.Get<AiLaunchComponent>(entity)->Status != AiLaunchStatus.None;
        return isBusy ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed;
    }
}

public class IsIdleNode : NativeBehaviorNode<IsIdleAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;

    /// <summary>Whether a skill that it runs alone counts.</summary>
    public bool IncludeLaunching = true;

    /// <summary>Whether one counts that it is about to launch.</summary>
    public bool IncludeAiLaunching = true;

    protected override void InitializeNativeData(ref IsIdleAction data, in NativeActionCreateEssential essential) => data = new()
    {
        Entity = Entity,
        Options = (IncludeLaunching ? BusyOptions.DoingSkill : 0) | (IncludeAiLaunching ? BusyOptions.AiLaunching : 0),
    };
}

/// <summary>Lets a unit aim at somebody, or at nobody.</summary>
public unsafe struct SetEntityTargetAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public Variable<EntitySelector> Target;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Accessor.GetTarget(call.GetEntity(Entity))->Value = call.GetEntity(Target);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SetEntityTargetNode : NativeBehaviorNode<SetEntityTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;

    /// <summary>Without one the unit aims at nobody.</summary>
    public VariableEntitySelector? Read;

    protected override void InitializeNativeData(ref SetEntityTargetAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Target = Read };
}

public unsafe struct ClearEntityTargetAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        call.Accessor.GetTarget(call.GetEntity(Entity))->Value = default;
        return NativeActionNodeReturn.Succeed;
    }
}

public class ClearEntityTargetNode : NativeBehaviorNode<ClearEntityTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;

    protected override void InitializeNativeData(ref ClearEntityTargetAction data, in NativeActionCreateEssential essential) =>
        data.Entity = Entity;
}
