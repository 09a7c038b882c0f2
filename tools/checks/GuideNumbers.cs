using Framework.Ui;

namespace Tools;

/// <summary>
/// Each side guide of a scene has a number of its own: under that it notes what it has told, and whoever shared it would fall silent, too.
/// </summary>
public sealed class GuideNumbers : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        foreach (var scene in content.Assets)
        {
            var known = new Dictionary<(int Guide, int Step), string?>();
            foreach (var (record, place) in scene.Records)
            {
                if (record is NoviceGuideStepConfig { GuideId: > NoviceGuideBehaviorManager.MainGuide } step
                    && !known.TryAdd((step.GuideId, step.Step), place["Behavior"]?.Text))
                    yield return place.Error($"{known[(step.GuideId, step.Step)]} has the same GuideId").Message;
            }
        }
    }
}
