using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the rotation of a new entity.</summary>
public struct EntityRotationPostprocessor : ISpawnEntityPostprocess
{
    public Variable<Quaternion> Quaternion;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.Write(new Rotation { Value = call.Get(Quaternion) });
}

public partial class EntityRotationPostprocessorAction : SpawnEntityPostprocessWrapper<EntityRotationPostprocessor>
{
    public VariableInfo<Quaternion> Quaternion = System.Numerics.Quaternion.Identity;
}

/// <summary>Sets the direction in which a new entity looks. A zero vector keeps the rotation of its kind.</summary>
public struct EntityRotationByForwardPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float3> Vector;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer)
    {
        if (CombatUtility.TryLook(call.Get(Vector), out var look))
            writer.Write(new Rotation { Value = look });
    }
}

public partial class EntityRotationByForwardPostprocessorAction : SpawnEntityPostprocessWrapper<EntityRotationByForwardPostprocessor>
{
    /// <summary>The direction, with a length of 1.</summary>
    public VariableInfo<float3> Vector = float3.UnitZ;
}
