/*
 * Walks the records of each asset and gathers two kinds of problems: enabled control tasks with no
 * child or a null one, and trees that fail to convert. Trees that an EntityBehaviorWrapper refers
 * to are converted fully, others only as far as their tasks. The list is complete before the
 * loaded configs are disposed.
 */
using Engine.Content;
using Framework.Ai;
using Framework.World;

namespace Tools;

/// <summary>Looks at the tasks of all behaviour trees, and compiles those that units have, as worlds do.</summary>
public sealed class Trees : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        using var configs = new LoadedConfigs(content);
        var minds = content.Records.Select(record => record.Record).OfType<EntityBehaviorWrapper>()
            .SelectMany(wrapper => wrapper.Assets ?? []).Select(tree => tree.Guid).ToHashSet();
        var problems = new List<string>();
        foreach (var source in content.Assets)
        {
            foreach (var (record, place) in source.Records)
            {
                if (record is ControlTask { Disabled: false } control && (control.Children.Count == 0 || control.Children.Contains(null)))
                    problems.Add(place.Error("a task below it is missing").Message);
                else if (record is BehaviorTreeAsset tree && FindProblem(tree, minds.Contains(source.Guid)) is { } problem)
                    problems.Add((FindPlace(source, problem.Task) ?? place).Error(problem.Message).Message);
            }
        }
        return problems;
    }

    private static BehaviorTaskException? FindProblem(BehaviorTreeAsset tree, bool isMind)
    {
        try
        {
            // The converted result is only wanted for the exception that it may throw, so it is
            // disposed at once.
            if (isMind)
                BehaviorConverter.Convert(tree, new(30), CombatRuntimeType.Normal).Dispose();
            else
                BehaviorConverter.GetTasks(tree);
            return null;
        }
        catch (BehaviorTaskException problem) { return problem; }
    }

    /// <summary>
    /// Finds where the failing task was written. It gives null if no record is that task, and the
    /// message then points at the tree.
    /// </summary>
    private static AuthoredValue? FindPlace(AssetSource source, BehaviorTask? task) =>
        source.Records.Find(record => record.Record == task).Place;
}
