using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

public enum RotateActionType { Body, Head }

[Flags]
public enum RotationActionOption
{
    /// <summary>The action rotates the entity itself, regardless of its rotation speed.</summary>
    ForceRotate = 1,
}

/// <summary>Rotates an entity by some angles while the action lasts, with an equal part in each frame.</summary>
public unsafe struct RotateByAction : INativeAction
{
    public RotateActionType Type;
    public Variable<EntitySelector> Entity;
    public Variable<float3> Angles;
    public RotationActionOption Option;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (call.Intent == NativeActionUpdateIntent.Enter)
            call.KeepData(GetStep(call));
        if (call.Intent != NativeActionUpdateIntent.Update)
            return NativeActionNodeReturn.Succeed;
        // The action is also called in its last frame, which would be one step too many.
        if (call.Action->End > call.Action->Begin && call.Track->GetActionProgress(call.Action) >= 1)
            return NativeActionNodeReturn.Running;

        var step = call.ReadData<Quaternion>();
        // An action that is reached after its first frame gets no Enter call.
        if (step == default)
            call.KeepData(step = GetStep(call));
        var entity = call.GetEntity(Entity);
        Turning.Turn(call, entity, Type, Option, Mathematics.Multiply(step, Turning.Get(call, entity, Type)));
        return NativeActionNodeReturn.Running;
    }

    private readonly Quaternion GetStep(in NativeActionCall call) =>
        Mathematics.FromEuler(call.Get(Angles) / Math.Max(call.Action->End - call.Action->Begin, 1));
}

/// <summary>Rotates an entity to a rotation while the action lasts, in the shorter direction.</summary>
public unsafe struct RotateToAction : INativeAction
{
    public RotateActionType Type;
    public Variable<EntitySelector> Entity;
    public Variable<Quaternion> Rotation;
    public RotationActionOption Option;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity, EntityRequireLevel.Nullable);
        if (call.Intent == NativeActionUpdateIntent.Exit)
            return entity == null ? NativeActionNodeReturn.Failed : NativeActionNodeReturn.Succeed;
        if (entity == null)
            throw new NullReferenceException("There is nobody to turn.");
        if (call.Intent == NativeActionUpdateIntent.Enter)
        {
            call.KeepData(Turning.Get(call, entity, Type));
            return NativeActionNodeReturn.Succeed;
        }

        var start = call.ReadData<Quaternion>();
        // The action got no Enter call.
        if (start == default)
            call.KeepData(start = Turning.Get(call, entity, Type));
        var to = call.Get(Rotation);
        // A blackboard slot that wasn't written yet contains no valid rotation.
        if (RotationJob.IsRotation(start) && RotationJob.IsRotation(to))
            Turning.Turn(call, entity, Type, Option, Mathematics.Slerp(start, to, call.Track->GetActionProgress(call.Action)));
        return NativeActionNodeReturn.Running;
    }
}

/// <summary>Reads and writes the rotation of the body or the head, for both actions.</summary>
internal static unsafe class Turning
{
    public static Quaternion Get(in NativeActionCall call, EntityNode* entity, RotateActionType type) => type == RotateActionType.Head
        ? call.Context->Accessor.GetFacing(entity)->Value
        : call.Context->Accessor.GetRotation(entity)->Value;

    public static void Turn(
        in NativeActionCall call, EntityNode* entity, RotateActionType type, RotationActionOption option, Quaternion rotation)
    {
        ref readonly var accessor = ref call.Context->Accessor;
        var isForced = (option & RotationActionOption.ForceRotate) != 0;
        var forward = Mathematics.Rotate(rotation, float3.UnitZ);
        if (type == RotateActionType.Body)
        {
            if (isForced)
                accessor.GetRotation(entity)->Value = rotation;
            else
                GetSteering(accessor, entity)->Move(forward, 0, call.Time.Frame, MotionInstructor.Skill);
        }
        else if (type == RotateActionType.Head)
        {
            if (isForced)
                accessor.GetFacing(entity)->Value = rotation;
            else
                GetSteering(accessor, entity)->Aim(forward, call.Time.Frame, MotionInstructor.Skill);
        }
    }

    private static MotionSteering* GetSteering(in EntityAccessor accessor, EntityNode* entity) =>
        accessor.Get<MotionSteering>(entity, FastAccessorIndex.Steering);
}

public partial class SkillRotateByAction : NativeIntervalWrapper<RotateByAction>
{
    public RotateActionType Type;
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The angles in degrees.</summary>
    public VariableInfo<float3> Angles = float3.Zero;
    public RotationActionOption Option;
}

public partial class SkillRotateAction : NativeIntervalWrapper<RotateToAction>
{
    public RotateActionType Type;
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public VariableInfo<Quaternion> Rotation = Quaternion.Identity;
    public RotationActionOption Option;
}
