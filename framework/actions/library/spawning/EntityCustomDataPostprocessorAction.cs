using Framework.World;

namespace Framework.Actions;

/// <summary>Gives a new entity a custom number, which other actions can find.</summary>
public struct EntityCustomDataPostprocessor : ISpawnEntityPostprocess
{
    public Variable<int> Value;

    public readonly unsafe void Execute(in NativeActionCall call, EntitySnapWriter writer)
    {
        var value = new EntityCustomData(call.Get(Value));
        writer.WriteBuffer(&value, 1);
    }
}

public partial class EntityCustomDataPostprocessorAction : SpawnEntityPostprocessWrapper<EntityCustomDataPostprocessor>
{
    public VariableInfo<int> Value = 0;
}
