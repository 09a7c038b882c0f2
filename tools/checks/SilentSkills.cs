using Engine.Content;
using Engine.Drawing;
using Framework.Combat;
using Framework.Presentation;
using Game.Data;

namespace Tools;

/// <summary>A skill that is seen in a fight is also heard: it plays an effect that has a sound, or what it spawns does.</summary>
public sealed class SilentSkills : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var reach = new Reach(content);
        var sounds = new TableRows(content).All<AudioInfoEntityGen>().Select(sound => sound.Name).ToHashSet();
        var unknown = from source in content.Assets
                      where sounds.Count > 0 && source.Asset is Effect { Sound.Length: > 0 } effect && !sounds.Contains(effect.Sound)
                      select $"{source}: Sound: there is no AudioInfo {((Effect)source.Asset!).Sound}";
        var silent = from source in content.Assets
                     from skill in source.Records
                     where skill.Record is LauncherWrapper && IsSeen(source, skill.Place)
                     where !reach.From(reach.Named(skill.Place)).Any(named => named.Asset is Effect { Sound.Length: > 0 })
                     select skill.Place.Error("nobody hears this skill: none of its effects has a sound").Message;
        return unknown.Concat(silent);
    }

    private static bool IsSeen(AssetSource source, AuthoredValue skill)
    {
        var inside = skill.Path + ".";
        return source.Records.Exists(one => one.Record is RpAnimator { trigger: "Attack" or "Skill" }
            && one.Place.Path.StartsWith(inside, StringComparison.Ordinal));
    }
}
