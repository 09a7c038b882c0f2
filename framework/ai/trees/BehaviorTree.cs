using Engine.Machine;
using Engine.Objects;
using Framework.Base;

namespace Framework.Ai;

/// <summary>A tree as it was written. Every run needs a copy of its own, since tasks and variables keep their state.</summary>
public class BehaviorTreeAsset : ConfigAsset
{
    public List<SharedVariable> Variables = [];
    public BehaviorTask? Root;

    [NonSerialized] private BehaviourAssetData? _data;

    public override IIdentityData Data => _data ??= new() { Behavior = this };
}

/// <summary>Runs a tree. It never ticks by itself: its owner decides when, and the run ends with the object at the latest.</summary>
public sealed class BehaviorTree : Behaviour
{
    /// <summary>The copy that belongs to this run.</summary>
    public BehaviorTreeAsset? Source { get; set; }

    /// <summary>What came of the last run, or that one is under way.</summary>
    public TaskReturn Status { get; private set; }

    /// <summary>The first variable of this name.</summary>
    public SharedVariable? GetVariable(string name)
    {
        // Tasks ask in every tick, so nothing may be allocated.
        foreach (var variable in Source?.Variables ?? [])
        {
            if (variable.Name == name)
                return variable;
        }
        return null;
    }

    /// <summary>
    /// Puts a variable in the place of the one with this name, so that several trees can share it. Tasks that were written with the old one
    /// keep that: give it a new value instead.
    /// </summary>
    public void SetVariable(string name, SharedVariable variable)
    {
        var variables = (Source ?? throw new InvalidOperationException($"{this} has no tree.")).Variables;
        variable.Name = name;
        var index = variables.FindIndex(other => other.Name == name);
        if (index < 0)
            variables.Add(variable);
        else
            variables[index] = variable;
    }

    /// <summary>Begins a run with the next tick. One that is under way ends first.</summary>
    public void Begin()
    {
        End();
        Status = TaskReturn.Running;
    }

    /// <summary>A task that throws ends the run with a failure.</summary>
    public void Tick()
    {
        if (Status != TaskReturn.Running)
            return;
        try
        {
            var answer = Source?.Root is { IsLeftOut: false } root ? root.Tick(this) : TaskReturn.Success;
            // A task may have ended the run.
            if (Status == TaskReturn.Running)
                Status = answer;
        }
        catch (Exception exception)
        {
            ConsoleLog.Exception(exception);
            End();
            Status = TaskReturn.Failure;
        }
    }

    /// <summary>Interrupts the run.</summary>
    public void End()
    {
        if (Status != TaskReturn.Running)
            return;
        Status = TaskReturn.Inactive;
        try { Source?.Root?.Interrupt(); }
        catch (Exception exception) { ConsoleLog.Exception(exception); }
    }

    protected override void OnDisabled() => End();
}
