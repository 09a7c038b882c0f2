using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>How a new entity is turned.</summary>
public struct EntityRotationPostprocessor : ISpawnEntityPostprocess
{
    public Variable<Quaternion> Quaternion;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.Write(new Rotation { Value = call.Get(Quaternion) });
}

public class EntityRotationPostprocessorAction : SpawnEntityPostprocessWrapper<EntityRotationPostprocessor>
{
    public VariableInfo<Quaternion> Quaternion = System.Numerics.Quaternion.Identity;

    protected override EntityRotationPostprocessor Data => new() { Quaternion = Quaternion };
}

/// <summary>The direction in which a new entity looks. Without one it is turned as its kind is.</summary>
public struct EntityRotationByForwardPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float3> Vector;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer)
    {
        if (CombatUtility.TryLook(call.Get(Vector), out var look))
            writer.Write(new Rotation { Value = look });
    }
}

public class EntityRotationByForwardPostprocessorAction : SpawnEntityPostprocessWrapper<EntityRotationByForwardPostprocessor>
{
    /// <summary>It has a length of 1.</summary>
    public VariableInfo<float3> Vector = float3.UnitZ;

    protected override EntityRotationByForwardPostprocessor Data => new() { Vector = Vector };
}
