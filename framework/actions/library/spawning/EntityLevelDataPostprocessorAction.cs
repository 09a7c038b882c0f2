using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the level of a new entity.</summary>
public struct EntityLevelDataPostprocessor : ISpawnEntityPostprocess
{
    public Variable<int> Value;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) => writer.Write(new EntityLevel(call.Get(Value)));
}

public partial class EntityLevelDataPostprocessorAction : SpawnEntityPostprocessWrapper<EntityLevelDataPostprocessor>
{
    public VariableInfo<int> Value = 0;
}
