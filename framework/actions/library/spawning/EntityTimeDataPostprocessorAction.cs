using Framework.World;

namespace Framework.Actions;

/// <summary>Sets the life time of a new entity, and the times from its death to its disposal or resurrection.</summary>
public struct EntityTimeDataPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float> Life;
    public Variable<float> Delay;
    public Variable<float> Resurgence;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) => writer.Write(new EntityTimeData(
        call.Tick.Convert2Frame(call.Get(Life)), call.Tick.Convert2Frame(call.Get(Delay)), call.Tick.Convert2Frame(call.Get(Resurgence))));
}

/// <summary>Times are in seconds. Those that aren't authored stay as the kind has them.</summary>
public partial class EntityTimeDataPostprocessorAction : SpawnEntityPostprocessWrapper<EntityTimeDataPostprocessor>
{
    public VariableInfo<float> Life = -1;
    public VariableInfo<float> Delay = -1;
    public VariableInfo<float> Resurgence = -1;
}
