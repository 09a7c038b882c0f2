using Game.Data;

namespace Tools;

/// <summary>Whoever has numbers as an enemy comes in a level, or with somebody who does, and that level has numbers for him.</summary>
public sealed class UnmetEnemies : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var tables = new TableRows(content);
        // Others tell what is wrong with the tables themselves.
        tables.Problems.Clear();
        var monsters = tables.All<MonsterBaseInfoEntityGen>().ToList();
        var reach = new Reach(content);
        var met = new HashSet<int>();
        foreach (var levels in tables.All<ChapterSectionLevelEntityGen>().ToLookup(level => level.MapId))
        {
            var ids = reach.From(content.Assets.Where(source => source.Id == levels.Key)).Select(source => source.Id).ToHashSet();
            var coming = monsters.FindAll(monster => ids.Contains(monster.Id));
            met.UnionWith(coming.Select(monster => monster.Id));
            foreach (var level in levels)
            {
                foreach (var monster in coming.ExceptBy(level.GetMonsterBaseInfoIDList(), monster => monster.Id))
                {
                    tables.Refuse(level, nameof(level.MonsterNumberIndex),
                        $"{monster.Name} comes here, but this names none of its numbers, such as {UnitNumberIds.At(monster.Id, 1)}");
                }
            }
        }
        foreach (var monster in monsters)
            tables.Hold(met.Contains(monster.Id), monster, monster.Id, "no level has this enemy, and none of its enemies brings it");
        return tables.Problems;
    }
}
