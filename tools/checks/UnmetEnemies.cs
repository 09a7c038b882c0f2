using Game.Data;

namespace Tools;

/// <summary>Whoever has numbers as an enemy comes in a level, or is brought by somebody who does.</summary>
public sealed class UnmetEnemies : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        // A broken level brings nobody, but that is no news.
        if (content.Assets.Exists(source => source.Asset == null))
            return [];
        var tables = new TableRows(content);
        // Others tell what is wrong with the tables themselves.
        tables.Problems.Clear();
        var maps = tables.All<ChapterSectionLevelEntityGen>().Select(level => level.MapId).ToHashSet();
        var met = new Reach(content).From(content.Assets.Where(source => source.Id is { } id && maps.Contains(id)));
        var ids = met.Select(source => source.Id).ToHashSet();
        foreach (var monster in tables.All<MonsterBaseInfoEntityGen>())
            tables.Hold(ids.Contains(monster.Id), monster, monster.Id, "no level has this enemy, and none of its enemies brings it");
        return tables.Problems;
    }
}
