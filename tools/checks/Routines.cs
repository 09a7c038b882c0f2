/*
 * Asks each address for its own problem, and compiles enabled actions and routines into a list
 * that is thrown away. Compile clears _logged, which Note fills while the console hook is set, so
 * that an error belongs to the record just compiled.
 */
using Engine.Machine;
using Engine.Memory;
using Framework.Actions;
using Framework.World;

namespace Tools;

/// <summary>Compiles all actions and routines as worlds do, and looks at the addresses of their values.</summary>
public sealed class Routines : IContentCheck
{
    private static readonly CombatTick Tick = new(30);

    private readonly List<string> _logged = [];

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var problems = new List<string>();
        using var configs = new LoadedConfigs(content);
        ConsoleLog.Written += Note;
        foreach (var source in content.Assets.Where(source => source.Asset != null))
        {
            // Starts anew with each asset, so that a path in one file hides nothing in another.
            var broken = new List<string>();
            foreach (var (record, place) in source.Records)
            {
                // With "a.b" broken, "a" is skipped when it comes later. This needs inner records
                // to come before their holders.
                var path = place.Path;
                // What is wrong with an action is no news about those that hold it.
                if (broken.Exists(inner => inner.StartsWith(path, StringComparison.Ordinal)) || FindProblem(record) is not { } problem)
                    continue;
                broken.Add(path);
                problems.Add(place.Error(problem).Message);
            }
        }
        ConsoleLog.Written -= Note;
        return problems;
    }

    /// <summary>
    /// Disabled actions and other records have no problem.
    /// </summary>
    private string? FindProblem(object record) => record switch
    {
        IBlackboardAddress address => address.FindProblem(),
        INativeActionWrapper { Enabled: true } action =>
            Compile(list => NativeActionHelper.Append(list, action, Tick, CombatRuntimeType.Normal)),
        Routine routine => Compile(list => routine.Compile(list, Tick, CombatRuntimeType.Normal)),
        _ => null,
    };

    private string? Compile(Action<UnmanagedList<NativeAction>> compile)
    {
        _logged.Clear();
        // Persistent memory isn't collected, so the list is disposed of even when compiling
        // throws.
        var list = new UnmanagedList<NativeAction>(byte.MaxValue, AllocatorKind.Persistent);
        try { compile(list); }
        catch (Exception exception) { return exception.Message; }
        finally { list.Dispose(); }
        // An exception has already returned its own message; otherwise the first logged error
        // counts, or null if there is none.
        return _logged.FirstOrDefault();
    }

    private void Note(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _logged.Add(text);
    }
}
