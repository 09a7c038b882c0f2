using Engine.Entities;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the velocity of a new entity. With a zero vector it stands still.</summary>
public struct EntityVelocityPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float3> Vector;
    public Variable<float> Speed;
    public bool Normalize;
    public bool SyncRotation;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer)
    {
        var way = call.Get(Vector);
        if (Normalize)
            way = way == default ? default : Mathematics.Normalise(way);
        writer.Write(new Velocity(new float4(way, call.Get(Speed))));
        if (SyncRotation && CombatUtility.TryLook(way, out var look))
            writer.Write(new Rotation { Value = look });
    }
}

public partial class EntityVelocityPostprocessorAction : SpawnEntityPostprocessWrapper<EntityVelocityPostprocessor>
{
    public VariableInfo<float3> Vector = float3.Zero;

    /// <summary>Whether the vector is normalised. If not, its length must be 1.</summary>
    public bool Normalize;
    public VariableInfo<float> Speed = 0;

    /// <summary>Whether the entity looks in the direction of its flight.</summary>
    public bool SyncRotation = true;
}
