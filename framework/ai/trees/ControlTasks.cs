using Framework.Base;

namespace Framework.Ai;

/// <summary>A task that controls the tasks below it. If none of them is enabled, it is skipped itself.</summary>
public abstract class ControlTask : BehaviorTask
{
    public List<BehaviorTask?> Children = [];

    internal override bool IsLeftOut => Disabled || !Children.Exists(child => child is { Disabled: false });

    internal override void Interrupt()
    {
        foreach (var child in Children)
        {
            try { child?.Interrupt(); }
            catch (Exception exception) { Log.Exception(exception); }
        }
        base.Interrupt();
    }
}

/// <summary>A task with several children.</summary>
public abstract class Composite : ControlTask;

/// <summary>A task that runs only its first enabled child, and changes its result.</summary>
public abstract class Decorator : ControlTask
{
    protected BehaviorTask Child => Children.Find(child => child is { Disabled: false })!;
}

/// <summary>Runs its children one after another, until one of them returns the result that ends the task early.</summary>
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

/// <summary>Runs its children until one fails.</summary>
public class SequenceTask() : OrderedTask(TaskReturn.Failure, TaskReturn.Success);

/// <summary>Runs its children until one succeeds.</summary>
public class SelectorTask() : OrderedTask(TaskReturn.Success, TaskReturn.Failure);

/// <summary>Runs its children side by side. The first failure interrupts the others.</summary>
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

/// <summary>Repeats its child, but starts it only once in a tick.</summary>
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

/// <summary>Repeats its child a number of times, whatever the result.</summary>
public class RepeaterTask : LoopTask
{
    public SharedInt Count = new() { Value = 1 };
    public SharedBool RepeatForever = new();

    [NonSerialized] private int _runs;

    public override void OnStart() => _runs = 0;

    protected override bool IsEnough(TaskReturn answer) => !RepeatForever.Value && ++_runs >= Count.Value;
}

/// <summary>Repeats its child until it returns a certain result.</summary>
public abstract class UntilTask(TaskReturn until) : LoopTask
{
    internal TaskReturn Until => until;

    protected override bool IsEnough(TaskReturn answer) => answer == until;
}

public class UntilSuccessTask() : UntilTask(TaskReturn.Success);

public class UntilFailureTask() : UntilTask(TaskReturn.Failure);

/// <summary>Replaces the result of its child. Anything but a success counts as a failure.</summary>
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
