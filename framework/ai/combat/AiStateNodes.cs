using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

// The nodes for a unit's state and target.

/// <summary>Succeeds if a unit is in one of some states, or in none of them.</summary>
public struct IsAiStateAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public MaskHaveType HaveType;
    public AiStateTypeMask Mask;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var state = (AiStateTypeMask)(1 << (int)call.GetComponent<AiStateComponent>(Entity).State);
        // A unit has only one state, so Any and All mean the same.
        var mustHave = HaveType is MaskHaveType.Any or MaskHaveType.All;
        return (Mask & state) != 0 == mustHave ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class IsAiStateNode : NativeBehaviorNode<IsAiStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public MaskHaveType HaveType;
    public AiStateTypeMask Mask;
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

public partial class SetAiStateNode : NativeBehaviorNode<SetAiStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public AiStateType State;
}

/// <summary>Whether a unit patrols.</summary>
public enum PatrolState { Enabled, Disabled }

/// <summary>Makes a unit patrol or stand idle.</summary>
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

public partial class SetEntityPatrolStateNode : NativeBehaviorNode<SetEntityPatrolStateAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
    public PatrolState State;
}

/// <summary>The activities that keep a unit from being idle.</summary>
[Flags]
public enum BusyOptions
{
    DoingSkill = 1,
    /// <summary>The unit is about to launch a skill.</summary>
    AiLaunching = 2,
}

/// <summary>Succeeds if a unit is neither running a solo skill nor about to launch one.</summary>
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

    /// <summary>Whether a running solo skill counts as busy.</summary>
    public bool IncludeLaunching = true;

    /// <summary>Whether a skill that is about to be launched counts as busy.</summary>
    public bool IncludeAiLaunching = true;

    protected override void InitializeNativeData(ref IsIdleAction data, in NativeActionCreateEssential essential) => data = new()
    {
        Entity = Entity,
        Options = (IncludeLaunching ? BusyOptions.DoingSkill : 0) | (IncludeAiLaunching ? BusyOptions.AiLaunching : 0),
    };
}

/// <summary>Sets or clears the target of a unit.</summary>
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

    /// <summary>The new target. Without one the target is cleared.</summary>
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

public partial class ClearEntityTargetNode : NativeBehaviorNode<ClearEntityTargetAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMaster;
}
