using Framework.World;

namespace Framework.Actions;

/// <summary>How long a new entity lives, and how long it lies dead before it goes or comes back.</summary>
public struct EntityTimeDataPostprocessor : ISpawnEntityPostprocess
{
    public Variable<float> Life;
    public Variable<float> Delay;
    public Variable<float> Resurgence;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) => writer.Write(new EntityTimeData(
        call.Tick.Convert2Frame(call.Get(Life)), call.Tick.Convert2Frame(call.Get(Delay)), call.Tick.Convert2Frame(call.Get(Resurgence))));
}

/// <summary>Times are in seconds. One that isn't authored is over at once, also life.</summary>
public class EntityTimeDataPostprocessorAction : SpawnEntityPostprocessWrapper<EntityTimeDataPostprocessor>
{
    public VariableInfo<float> Life = -1;
    public VariableInfo<float> Delay = -1;
    public VariableInfo<float> Resurgence = -1;

    protected override EntityTimeDataPostprocessor Data => new() { Life = Life, Delay = Delay, Resurgence = Resurgence };
}
