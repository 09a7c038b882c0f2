using Engine.Machine;

namespace Framework.Ai;

/// <summary>A task that decides when others run. Without one that is switched on below it, it is left out itself.</summary>
public abstract class ControlTask : BehaviorTask
{
    public List<BehaviorTask?> Children = [];

    internal override bool IsLeftOut => Disabled || !Children.Exists(child => child is { Disabled: false });

    internal override void Interrupt()
    {
        foreach (var child in Children)
        {
            try { child?.Interrupt(); }
            catch (Exception exception) { ConsoleLog.Exception(exception); }
        }
        base.Interrupt();
    }
}

/// <summary>Runs several tasks.</summary>
public abstract class Composite : ControlTask;

/// <summary>Runs the first task below it that is switched on, and changes what comes of it.</summary>
public abstract class Decorator : ControlTask
{
    protected BehaviorTask Child => Children.Find(child => child is { Disabled: false })!;
}

/// <summary>Runs one after another, until one of them answers in the way that ends it early.</summary>
public abstract class OrderedTask(TaskReturn interruption, TaskReturn passed) : Composite
{
    [NonSerialized] private int _current;

    internal TaskReturn Interruption => interruption;

    internal TaskReturn Passed => passed;

    public override void OnStart() => _current = 0;

    public override TaskReturn OnUpdate()
    {
        for (; _current < Children.Count; _current++)
        {
            if (Children[_current] is not { IsLeftOut: false } child)
                continue;
            var answer = child.Tick(Tree);
            if (answer == TaskReturn.Running || answer == interruption)
                return answer;
        }
        return passed;
    }
}

/// <summary>Fails with the first that fails.</summary>
public class SequenceTask() : OrderedTask(TaskReturn.Failure, TaskReturn.Success);

/// <summary>Succeeds with the first that succeeds.</summary>
public class SelectorTask() : OrderedTask(TaskReturn.Success, TaskReturn.Failure);

/// <summary>Runs all at once. The first that fails interrupts the others.</summary>
public class ParallelTask : Composite
{
    [NonSerialized] private readonly HashSet<BehaviorTask> _done = [];

    public override void OnStart() => _done.Clear();

    public override TaskReturn OnUpdate()
    {
        var answer = TaskReturn.Success;
        foreach (var child in Children)
        {
            if (child is not { IsLeftOut: false } || _done.Contains(child))
                continue;
            switch (child.Tick(Tree))
            {
                case TaskReturn.Failure:
                    Children.ForEach(other => other?.Interrupt());
                    return TaskReturn.Failure;
                case TaskReturn.Running:
                    answer = TaskReturn.Running;
                    break;
                default:
                    _done.Add(child);
                    break;
            }
        }
        return answer;
    }
}

/// <summary>Runs a task again and again, but begins it only once a tick.</summary>
public abstract class LoopTask : Decorator
{
    public override TaskReturn OnUpdate()
    {
        while (true)
        {
            var begins = !Child.IsRunning;
            var answer = Child.Tick(Tree);
            if (answer == TaskReturn.Running)
                return answer;
            if (IsEnough(answer))
                return TaskReturn.Success;
            if (begins)
                return TaskReturn.Running;
        }
    }

    protected abstract bool IsEnough(TaskReturn answer);
}

/// <summary>Runs a task several times, whatever comes of it.</summary>
public class RepeaterTask : LoopTask
{
    public SharedInt Count = new() { Value = 1 };
    public SharedBool RepeatForever = new();

    [NonSerialized] private int _runs;

    public override void OnStart() => _runs = 0;

    protected override bool IsEnough(TaskReturn answer) => !RepeatForever.Value && ++_runs >= Count.Value;
}

/// <summary>Runs a task until it answers in this way.</summary>
public abstract class UntilTask(TaskReturn until) : LoopTask
{
    internal TaskReturn Until => until;

    protected override bool IsEnough(TaskReturn answer) => answer == until;
}

public class UntilSuccessTask() : UntilTask(TaskReturn.Success);

public class UntilFailureTask() : UntilTask(TaskReturn.Failure);

/// <summary>Answers something else than the task does. What is no success counts as a failure.</summary>
public abstract class ReturnTask(TaskReturn afterSuccess, TaskReturn afterFailure) : Decorator
{
    internal TaskReturn AfterSuccess => afterSuccess;

    internal TaskReturn AfterFailure => afterFailure;

    public override TaskReturn OnUpdate() => Child.Tick(Tree) switch
    {
        TaskReturn.Running => TaskReturn.Running,
        TaskReturn.Success => afterSuccess,
        _ => afterFailure,
    };
}

public class ReturnSuccessTask() : ReturnTask(TaskReturn.Success, TaskReturn.Success);

public class ReturnFailureTask() : ReturnTask(TaskReturn.Failure, TaskReturn.Failure);

public class InverterTask() : ReturnTask(TaskReturn.Failure, TaskReturn.Success);
