/*
 * Reports entities and skills that wait for events which can't reach them, namely timers without a
 * time and contacts without a usable trigger. A kind is checked against its own trigger, and the
 * skills that ShownSteps finds for it against the trigger of that kind, their parent.
 */
using Framework.Combat;
using Framework.World;

namespace Tools;

/// <summary>
/// A skill that begins by itself hears what it waits for: who waits for contacts has a trigger that reaches somebody, and a timer runs.
/// </summary>
public sealed class DeafSkills : IContentCheck
{
    private const EntityEventMask Contacts =
        EntityEventMask.ON_COLLISION_ENTER | EntityEventMask.ON_COLLISION_UPDATE | EntityEventMask.ON_COLLISION_EXIT;

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        // The problems are gathered in a list instead of being yielded, so that the whole search
        // is done before the configs are disposed of.
        using var configs = new LoadedConfigs(content);
        var problems = new List<string>();
        foreach (var (record, place) in content.Records)
        {
            if (record is not EntityData kind)
                continue;
            if (kind.Read<LauncherEventListenerWrapper>() is { Timer: <= 0 } timer && timer.Events.HasFlag(EntityEventMask.ON_TIMER))
                problems.Add(place.Error($"{kind.Name} waits for ON_TIMER, but has no Timer").Message);
            if (IsDeaf(kind, EventSourcesType.Self, kind))
                problems.Add(place.Error($"{kind.Name} waits for contacts, but its trigger is missing or has no size").Message);
            // Only the first deaf skill of a kind is reported; the next one shows up once that is
            // mended.
            if (ShownSteps.FindSkills(kind).FirstOrDefault(skill => IsDeaf(skill, EventSourcesType.Parent, kind)) is { } skill)
            {
                problems.Add(place.Error(
                    $"{skill.Name} waits for the contacts of {kind.Name}, whose trigger is missing or has no size").Message);
            }
        }
        return problems;
    }

    /// <summary>
    /// Deaf means listening to the given source for at least one kind of contact, while the heard
    /// entity has no physics trigger, or a cylinder with a diameter of zero or less, and no
    /// TargetTriggerWrapper either. Triggers of other shapes pass without a look at their size.
    /// </summary>
    private static bool IsDeaf(EntityData skill, EventSourcesType listen, EntityData heard) =>
        skill.Read<LauncherEventListenerWrapper>() is { } ear && ear.Listen == listen && (ear.Events & Contacts) != 0
            && heard.Read<PhysicsTriggerWrapper>() is null or PhysicsTriggerCylinderWrapper { Diameter: <= 0 }
            && heard.Read<TargetTriggerWrapper>() == null;
}
