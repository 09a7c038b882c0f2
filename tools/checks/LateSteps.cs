using Framework.Actions;
using Framework.Presentation;

namespace Tools;

/// <summary>
/// An action that lasts begins in the very frame that it names, and only where its track or loop calls it itself. Reached later, or by a
/// group, it would be left out without a word.
/// </summary>
public sealed class LateSteps : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        where source.Asset != null
        let timed = FindTimes(source)
        from action in source.Records
        where Lasts(action.Record)
        let problem = FindProblem((IAction)action.Record, timed)
        where problem != null
        select action.Place.Error(problem).Message;

    internal static bool Lasts(object record) => record is SkillPresentationInstant or INativeActionWrapper and IActionPersistence;

    private static string? FindProblem(IAction action, Dictionary<object, float> earliest)
    {
        if (!earliest.TryGetValue(action, out var time))
            return "it lasts, so a group, a condition or a loop of one frame can't begin it: it belongs among the actions of the track";
        return action.Time < time
            ? FormattableString.Invariant($"it lasts and is only reached after {time} s, when its time is over: m_Time must be {time}")
            : null;
    }

    /// <summary>The time at which the actions of tracks and loops are reached.</summary>
    private static Dictionary<object, float> FindTimes(AssetSource source)
    {
        var earliest = new Dictionary<object, float>(ReferenceEqualityComparer.Instance);
        foreach (var list in source.Records.Select(record => record.Record).OfType<ActionContainer>())
        {
            if (list is IActionParallel)
                continue;
            var time = 0f;
            foreach (var action in list.Actions?.Skip((list as ActionSequence)?.ConditionNodes ?? 0) ?? [])
            {
                earliest[action] = time;
                if (action.Enabled)
                    time = MathF.Max(time, ActionHelper.Rpoint(action));
            }
        }
        return earliest;
    }
}
