using Framework.Actions;
using Framework.Combat;
using Framework.World;

namespace Tools;

/// <summary>
/// Nobody strikes himself because his skill doesn't say whom it is for: a track runs on its owner unless it names others.
/// </summary>
public sealed class OwnBlows : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        using var configs = new LoadedConfigs(content);
        var actions = new CalledActions(content);
        foreach (var (track, place) in content.Records)
        {
            if (track is NativeActionSequence && place[nameof(NativeActionSequence.Apply2)] == null
                && actions.In(track).OfType<HitActionWrapper>().Any(IsOwn))
                yield return place.Error("whoever has this skill would strike himself: \"Apply2\": \"Target\" is missing").Message;
        }
    }

    private static bool IsOwn(HitActionWrapper blow) => blow is
    {
        Function: HitFunctionType.MinusResources,
        Hit.Value: TrackTargetType.Master,
        To: { Value: TrackTargetType.My, Scope: 0, Relation: EntityRelation.Self },
    };
}
