using Engine.Entities;
using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the position of a new entity.</summary>
public struct EntityPositionPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float3> Position;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.Write(new Translation { Value = call.Get(Position) });
}

public partial class EntityPositionPostprocessorAction : SpawnEntityPostprocessWrapper<EntityPositionPostprocessor>
{
    public VariableInfo<float3> Position = float3.Zero;
}
