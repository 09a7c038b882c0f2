/*
 * Drives an entity towards a direction and speed, one step for each update call. The wrapper holds
 * the settings, and the native action reads them anew in each update, so they may change while it
 * runs. By default it only adds to the entity's acceleration; a forced move writes the position
 * directly.
 */
using System.Numerics;
using Engine.Maths;
using Framework.Actions;
using Framework.World;

namespace Framework.Combat;

[Flags]
public enum ManipulationOptions
{
    None,
    /// <summary>The action moves the entity itself, regardless of its limits and resistance.</summary>
    ForceManipulate = 1,
    /// <summary>This option and the next two have no effect yet.</summary>
    IgnoreMask = 2,
    SyncRotation = 4,
    DynamicCalculate = 8,
}

/// <summary>Accelerates a mover towards a velocity while the action lasts.</summary>
public unsafe struct MovementAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public ManipulationOptions Options;
    public Variable<float3> Forward;
    public Variable<float> Speed;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (call.Intent != NativeActionUpdateIntent.Update)
            return NativeActionNodeReturn.Succeed;
        ref readonly var accessor = ref call.Context->Accessor;
        var entity = call.GetEntity(Entity);
        // An entity without a velocity ends the action at once, even a forced one, which otherwise
        // uses the velocity for nothing.
        var velocity = accessor.GetVelocity(entity, safety: true);
        if (velocity == null)
            return NativeActionNodeReturn.Succeed;

        var ideal = new float4(call.Get(Forward), call.Get(Speed));
        var way = ideal.AsVector3() * ideal.W;
        // The dot product stops being finite if any component is NaN or infinite, so one test
        // keeps such values out of position and acceleration.
        if (!float.IsFinite(Mathematics.Dot(way, way)))
            throw new ArgumentException("move input can't be Nan");
        // With speed 5 and a tick of 0.02 s, a forced step is 0.1 units along Forward.
        if ((Options & ManipulationOptions.ForceManipulate) != 0)
            accessor.GetTranslation(entity)->Value += way * call.Tick.Delta;
        else
            accessor.GetAcceleration(entity)->Value +=
                accessor.GetMovement(entity)->CalculateIdealAcc(ideal, call.Tick.Delta, velocity->Value, call.Tick);
        return NativeActionNodeReturn.Running;
    }
}

public partial class SkillMoveAction : NativeIntervalWrapper<MovementAction>
{
    public ManipulationOptions Options;
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;

    /// <summary>The direction, with a length of 1.</summary>
    public VariableInfo<float3> Forward = float3.Zero;
    public VariableInfo<float> Speed = 0;
}
