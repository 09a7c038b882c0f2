/*
 * Holds the values that the tracks of a common action work with. CommonActionInstance creates one
 * root context with a slot for each track, and a track's context is made when it is first asked
 * for. Variables are read and written by scope: on the track's own board, on the root's board that
 * the tracks share, or from the root's input. The instance keeps the same root, boards included,
 * from one run to the next.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>The data that one run of a common action works on.</summary>
public class CommonRootContext(int trackCount) : IActionRootContext
{
    private readonly IActionTrackContext?[] _tracks = new IActionTrackContext?[trackCount];
    private Blackboard? _input;
    private Blackboard? _blackboard;

    public virtual Blackboard Input => _input ??= new();

    public virtual Blackboard Blackboard => _blackboard ??= new();

    public virtual IActionTrackContext GetTrackContext(int track) => _tracks[track] ??= createTrackContext(track);

    public virtual void Abort() => throw new NotImplementedException();

    protected virtual IActionTrackContext createTrackContext(int track) => new CommonTrackContext(this);
}

public class CommonTrackContext(IActionRootContext root) : IActionTrackContext
{
    private Blackboard? _blackboard;

    public virtual IActionRootContext Root { get; } = root;

    public virtual Blackboard Blackboard => _blackboard ??= new();

    public virtual T? GetVariable<T>(VariableInfoObject<T> variable) where T : class => variable.Scope switch
    {
        // Without a scope the variable carries its value itself, and no board is read.
        RoutineScope.None => variable.Value,
        RoutineScope.Track => Blackboard.Read<T>(variable.Index),
        RoutineScope.Routine => Root.Blackboard.Read<T>(variable.Index),
        RoutineScope.RoutineInput => Root.Input.Read<T>(variable.Index),
        _ => throw new NotSupportedException($"A common action can't read from {variable.Scope}"),
    };

    /// <summary>
    /// Input can be read but not written: RoutineInput falls to the default case and throws. Scope
    /// None drops the value, as it names no board.
    /// </summary>
    public virtual void SetBlackboard<T>(BlackboardAccessor accessor, T value)
    {
        switch (accessor.Scope)
        {
            case RoutineScope.None:
                break;
            case RoutineScope.Track:
                Blackboard.Set(accessor.Index, value);
                break;
            case RoutineScope.Routine:
                Root.Blackboard.Set(accessor.Index, value);
                break;
            default:
                throw new NotSupportedException($"A common action can't write to {accessor.Scope}");
        }
    }

    public virtual void Abort() => throw new NotImplementedException();
}
