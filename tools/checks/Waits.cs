/*
 * Looks up each wait in the tracks of its own asset and reports it if it is in none of them, or if
 * another wait precedes it with no lasting action between.
 */
using Framework.Actions;

namespace Tools;

/// <summary>Only a track waits, and only once after another action that lasts: all other waits would be left out, or end it.</summary>
public sealed class Waits : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        foreach (var source in content.Assets.Where(source => source.Asset != null))
        {
            var tracks = source.Records.Select(one => one.Record).OfType<NativeActionSequence>().ToList();
            foreach (var (record, place) in source.Records)
            {
                if (record is SkillWaitingActionWrapper wait && FindProblem(wait, tracks) is { } problem)
                    yield return place.Error(problem).Message;
            }
        }
    }

    private static string? FindProblem(SkillWaitingActionWrapper wait, List<NativeActionSequence> tracks)
    {
        if (tracks.Find(track => track.Actions?.Contains(wait) == true)?.Actions is not { } actions)
            return "a wait inside another action ends the track: it belongs among the actions of that";
        // Goes back from the wait to the nearest action that lasts. If only A and C last, the
        // second wait in A, wait, B, wait is refused, but in A, wait, C, wait it isn't, since the
        // search stops at C.
        var since = actions.TakeWhile(action => action != wait).Reverse().TakeWhile(action => !LateSteps.Lasts(action));
        return since.OfType<SkillWaitingActionWrapper>().Any()
            ? "a second wait has no effect: the first one must be as long as both, or the next action have an m_Time"
            : null;
    }
}
