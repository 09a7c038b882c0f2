/*
 * Runs four separate queries over the content and joins their messages: effects and audio steps
 * that name a sound without an AudioInfo row, skills from which no effect with a sound can be
 * reached, and audio clips that aren't named. The first two and the last lean on the set of
 * AudioInfo names, the third on a Reach. The queries are lazy, so they do their work while the
 * caller enumerates the result.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Sound;
using Framework.Combat;
using Framework.Presentation;
using Game.Data;

namespace Tools;

/// <summary>
/// A skill that is seen in a fight is also heard: it plays an effect that has a sound, or what it spawns does. And each sound is played.
/// </summary>
public sealed class SilentSkills : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var reach = new Reach(content);
        // As long as this set is empty, the queries that ask for its count report nothing, so a
        // missing table doesn't turn each sound into a problem.
        var sounds = new TableRows(content).All<AudioInfoEntityGen>().Select(sound => sound.Name).ToHashSet();
        var unknown = from source in content.Assets
                      let effect = source.Asset as Effect
                      where sounds.Count > 0 && effect is { Sound.Length: > 0 } && !sounds.Contains(effect.Sound)
                      select $"{source}: Sound: {Miss(effect.Sound)}";
        var unheard = from source in content.Assets
                      from step in source.Records
                      let sound = step.Place[nameof(RpPlayAudioByEvent.AudioEvent)]
                      where sounds.Count > 0 && sound is { Text.Length: > 0 } && !sounds.Contains(sound.Text)
                      select sound.Error(Miss(sound.Text)).Message;
        var silent = from source in content.Assets
                     from skill in source.Records
                     where skill.Record is LauncherWrapper && IsSeen(source, skill.Place)
                     where !reach.From(reach.Named(skill.Place)).Any(named => named.Asset is Effect { Sound.Length: > 0 })
                     select skill.Place.Error("nobody hears this skill: none of its effects has a sound").Message;
        var idle = from source in content.Assets
                   where sounds.Count > 0 && source.AssetType == typeof(AudioClip) && !source.IsNamed
                   select $"{source}: nothing plays this sound before AudioInfo has a row with the Asset {source.Address}";
        return unknown.Concat(unheard).Concat(silent).Concat(idle);

        string Miss(string sound) => $"there is no AudioInfo {sound}{Spelling.Suggest(sound, sounds)}";
    }

    private static bool IsSeen(AssetSource source, AuthoredValue skill)
    {
        // The dot keeps neighbours apart: a trigger below "Skills.10" starts with "Skills.1", but
        // not with "Skills.1.".
        var inside = skill.Path + ".";
        return source.Records.Exists(one => one.Record is RpAnimator { trigger: "Attack" or "Skill" }
            && one.Place.Path.StartsWith(inside, StringComparison.Ordinal));
    }
}
