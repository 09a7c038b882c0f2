using Engine.Objects;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>An authored behaviour tree. Each run needs its own copy, since tasks and variables hold state.</summary>
public class BehaviorTreeAsset : ConfigAsset
{
    public List<SharedVariable> Variables = [];
    public BehaviorTask? Root;

    [NonSerialized] private BehaviourAssetData? _data;

    public override IIdentityData Data => _data ??= new() { Behavior = this };
}

/// <summary>Runs a behaviour tree. Its owner decides about the updates. The run ends with the object at the latest.</summary>
public sealed class BehaviorTree : Behaviour
{
    /// <summary>This run's own copy of the tree.</summary>
    public BehaviorTreeAsset? Source { get; set; }

    /// <summary>The result of the last run, or Running.</summary>
    public TaskReturn Status { get; private set; }

    /// <summary>The world that the run has paused. It goes on when the run ends: after a failure nobody else would see to that.</summary>
    public CombatWorld? PausedWorld { get; set; }

    /// <summary>The first variable with this name, or null.</summary>
    public SharedVariable? GetVariable(string name)
    {
        // Tasks call this in every tick, so nothing may be allocated.
        foreach (var variable in Source?.Variables ?? [])
        {
            if (variable.Name == name)
                return variable;
        }
        return null;
    }

    /// <summary>
    /// Replaces the variable with this name, so that several trees can share it. Tasks that refer to the old variable directly keep it;
    /// for them, change its value instead.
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

    /// <summary>Starts a run, which is updated from the next tick on. A running one is ended first.</summary>
    public void Begin()
    {
        End();
        Status = TaskReturn.Running;
    }

    /// <summary>Updates the run. If a task throws, the run fails.</summary>
    public void Tick()
    {
        if (Status != TaskReturn.Running)
            return;
        try
        {
            var answer = Source?.Root is { IsLeftOut: false } root ? root.Tick(this) : TaskReturn.Success;
            // A task may have ended the run.
            if (Status == TaskReturn.Running && answer != TaskReturn.Running)
                Finish(answer);
        }
        catch (Exception exception)
        {
            Log.Exception(exception);
            End();
            Finish(TaskReturn.Failure);
        }
    }

    /// <summary>Interrupts the run.</summary>
    public void End()
    {
        if (Status != TaskReturn.Running)
            return;
        Finish(TaskReturn.Inactive);
        try { Source?.Root?.Interrupt(); }
        catch (Exception exception) { Log.Exception(exception); }
    }

    protected override void OnDisabled() => End();

    private void Finish(TaskReturn status)
    {
        Status = status;
        PausedWorld?.Resume(this);
        PausedWorld = null;
    }
}
