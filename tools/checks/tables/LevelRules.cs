/*
 * Checks the tables of levels, sections, awards, stars and enemies against each other and against
 * the authored level files, and notes each mismatch in the TableRows that it is given. Check is
 * the way in: it has the waves read first, because the units found there decide later which
 * enemies must be able to walk. Then it goes through the tables row by row, with CheckLevel,
 * CheckWays and CheckSection for the longer rules. A failed rule doesn't stop the run, so one pass
 * can note many problems.
 */
using Engine.Content;
using Game.Data;
using Game.Modes;
using Level = Game.Data.ChapterSectionLevelEntityGen;
using Section = Game.Data.ChapterSectionEntityGen;

namespace Tools;

/// <summary>Levels, what is met there and what they give.</summary>
internal static class LevelRules
{
    /// <summary>
    /// CheckWays needs a row with this key. Its search for ways starts from the rows with
    /// DefaultUnLock instead.
    /// </summary>
    private const int FirstLevel = 50000000;
    /// <summary>
    /// The unit whose hit points CheckLevel looks up among a level's MonsterNumberIndex, to compare
    /// them with what the stars ask for.
    /// </summary>
    private const int Bastion = 3800;

    /// <summary>Seconds that a fight lasts at most behind its last enemy, and by which it may differ from that.</summary>
    private const float LastWalk = 8, Slack = 2;

    public static void Check(TableRows tables, ContentFolder content)
    {
        var levels = tables.All<Level>().ToList();
        // This must come before the loop over the enemies' numbers, which looks up there whether a
        // unit comes through a gate.
        var coming = CheckWaves(tables, levels, content);
        foreach (var level in levels)
            CheckLevel(tables, level);
        CheckWays(tables, levels);
        foreach (var section in tables.All<Section>())
            CheckSection(tables, section, levels);
        foreach (var award in tables.All<AwardEntityGen>())
        {
            tables.ReferDashed(award, award.FirstAwardList);
            tables.ReferDashed(award, award.AwardList);
            // These three columns take three numbers an entry, as in 30003-60-10, where the two
            // above take two. An entry with another count is refused.
            tables.ReferDashed(award, award.ExpendAwardList01, 3);
            tables.ReferDashed(award, award.ExpendAwardList02, 3);
            tables.ReferDashed(award, award.ExpendAwardList03, 3);
        }
        foreach (var star in tables.All<ConditionEntityGen>())
        {
            var isKnown = ConditionDBModelGen.GetConditionType(star.Type) != ConditionDBModelGen.ConditionType.None;
            tables.Hold(isKnown, star, star.Type, "1 asks for hit points of the bastion, and 2 for more than a share of them");
        }
        foreach (var numbers in tables.All<MonsterNumberEntityGen>())
        {
            // The column is named here because the text of the argument ends in "Id)", which
            // matches no cell, so the problem would be noted at the row's first cell.
            tables.Refer<MonsterBaseInfoEntityGen>(numbers, UnitNumberIds.UnitOf(numbers.Id), nameof(numbers.Id));
            tables.Hold(numbers.MAX_HP > 0, numbers, numbers.MAX_HP, "nobody lives without hit points");
            // A speed of 0 is accepted only for units that no wave brings, such as one that is
            // placed and stays there.
            var walks = numbers.Speed > 0 || !coming.Contains(UnitNumberIds.UnitOf(numbers.Id));
            tables.Hold(walks, numbers, numbers.Speed, "an enemy that stays at its gate would never let a fight end");
            tables.Hold(numbers.Attack >= 0, numbers, numbers.Attack, "no damage is below 0");
            // Who does no damage needs no pause, so an AttackTime of 0 passes together with an
            // Attack of 0.
            var rests = numbers.AttackTime > 0 || numbers.Attack <= 0;
            tables.Hold(rests, numbers, numbers.AttackTime, "nobody strikes without a pause");
        }
        foreach (var page in tables.All<MonsterWikiEntityGen>())
        {
            page.CounterCards.ForEach(card => tables.Refer<CardBaseInfoEntityGen>(page, card, nameof(page.Counter)));
            // Finds a card that is written out by name in the text. Cards without a name are left
            // out, since every text contains an empty one and each page would be refused.
            var named = tables.All<CardBaseInfoEntityGen>()
                .FirstOrDefault(card => card.Name.Length > 0 && page.Counter.Contains(card.Name));
            // The message is built even if the rule holds, hence the "?." on a card that may be
            // null. The tripled braces print the id within braces, as the text should have it.
            tables.Hold(named == null, page, page.Counter, $"{{{named?.Id}}} stands for {named?.Name}");
        }
        foreach (var monster in tables.All<MonsterBaseInfoEntityGen>())
        {
            tables.ReferConfig(monster, monster.Id);
            // A number of 0 or below means that the monster has no page, so nothing about pages is
            // checked for it.
            if (monster.WikiId <= 0)
                continue;
            tables.Refer<MonsterWikiEntityGen>(monster, monster.WikiId);
            // Refer has noted a missing page already. The page is compared only if it exists.
            if (tables.Find<MonsterWikiEntityGen>(monster.WikiId) is { } page)
            {
                var isBoss = TableRows.Is(monster.Id, CommonFilterUtil.BossFilter);
                tables.Hold(page.Name == monster.Name, page, page.Name, $"this page is about {monster.Name}");
                tables.Hold(page.IsBoss == isBoss, page, page.IsBoss, $"{monster.Name} is {(isBoss ? "a" : "no")} boss");
                tables.ReferModel(page, nameof(page.ModelAsset), monster.Id);
            }
            // Only monsters before this one are searched, so of two that share a page the later is
            // noted, and a monster never finds itself.
            var twin = tables.All<MonsterBaseInfoEntityGen>().TakeWhile(other => other != monster)
                .FirstOrDefault(other => other.WikiId == monster.WikiId);
            tables.Hold(twin == null, monster, monster.WikiId, $"{twin?.Name} has the same");
        }
    }

    /// <summary>
    /// Checks one level's cells. Where levels are compared, only those before this one in the table
    /// are searched, so a clash is noted once for the later level and names the earlier one.
    /// </summary>
    private static void CheckLevel(TableRows tables, Level level)
    {
        tables.Refer<Section>(level, level.ChapterId);
        tables.Refer<AwardEntityGen>(level, level.AwardId);
        tables.Hold(level.LevelDifficulty is >= 1 and <= 3, level, level.LevelDifficulty, "there are the difficulties 1, 2 and 3");
        tables.Hold(level.LevelType is 1 or 2, level, level.LevelType, "a level is of type 1, or 2 in the breach");
        tables.ReferConfig(level, level.MapId);
        tables.ReferAll<Level>(level, level.NextChapterId);
        // The keys come back even if their rows are missing, so a card given twice is found in
        // either case.
        var cards = tables.ReferAll<CardBaseInfoEntityGen>(level, level.UnlockHero);
        var giver = tables.All<Level>().TakeWhile(other => other != level)
            .FirstOrDefault(other => other.GetUnlockHeroIds().Intersect(cards).Any());
        tables.Hold(giver == null, level, level.UnlockHero, $"{giver?.Name} gives this card, too");
        tables.ReferDashed(level, level.FailedRecovery);
        var price = tables.ReferDashed(level, level.NeedResource);
        // An empty cell reads as no entry and is refused, so a free level must say so with an
        // amount of 0.
        tables.Hold(price.Count == 1, level, level.NeedResource, "entering costs one item; 30000-0 is free");
        tables.Hold(tables.ReadLists(level, level.UIPosSer, "|", ',', 2).Count == 1, level, level.UIPosSer, "the button has one place");
        var hidden = tables.All<Level>().TakeWhile(other => other != level).FirstOrDefault(other =>
            (other.ChapterId, other.LevelDifficulty, other.UIPosSer) == (level.ChapterId, level.LevelDifficulty, level.UIPosSer));
        tables.Hold(hidden == null, level, level.UIPosSer, $"the button of {hidden?.Name} is there, too");
        // Levels may share a name as long as they share the map, too, as one level in several
        // difficulties does.
        var namesake = tables.All<Level>().TakeWhile(other => other != level)
            .FirstOrDefault(other => other.Name == level.Name && other.MapId != level.MapId);
        tables.Hold(namesake == null, level, level.Name, $"the level with the map {namesake?.MapId} has the same name");
        tables.ReferShared(level, "CombatAsset", level.DefaultDropAssetsSer);
        tables.ReferShared(level, "CombatAsset", level.DefaultSpawnAssetsSer);
        var numbers = tables.ReferAll<MonsterNumberEntityGen>(level, level.MonsterNumberIndex);
        var twice = numbers.GroupBy(UnitNumberIds.UnitOf).FirstOrDefault(unit => unit.Count() > 1);
        tables.Hold(twice == null, level, level.MonsterNumberIndex, $"there are two threats for {twice?.Key}");
        // The hit points are nullable, so that a level without a bastion, or with a missing row,
        // gives 0 here instead of an exception from Max.
        var bastion = numbers.Where(number => UnitNumberIds.UnitOf(number) == Bastion)
            .Max(number => tables.Find<MonsterNumberEntityGen>(number)?.MAX_HP) ?? 0;
        var stars = tables.ReferAll<ConditionEntityGen>(level, level.Conditions);
        tables.Hold(stars.Count > 0, level, level.Conditions, "a victory brings stars");
        foreach (var star in stars.Select(tables.Find<ConditionEntityGen>))
        {
            // A star whose row is missing is null and passes, because ReferAll has dealt with it.
            // With a bastion of 400, a star of this type that asks for 500 fails, and one for 400
            // passes.
            var canBeMet = star is not { Type: (int)ConditionDBModelGen.ConditionType.BaseHpGreaterOrEqual } || star.Value <= bastion;
            tables.Hold(canBeMet, level, level.Conditions, $"a star asks for {star?.Value}, but the bastion has {bastion}");
        }
    }

    /// <summary>
    /// The bar that shows how much of a level is left ends with the fight, and shows when bosses come. Returns the numbers of all who come
    /// through gates.
    /// </summary>
    private static HashSet<int> CheckWaves(TableRows tables, List<Level> levels, ContentFolder content)
    {
        var coming = new HashSet<int>();
        foreach (var file in Directory.EnumerateFiles(content.Root, $"*{LevelConverter.Extension}", SearchOption.AllDirectories))
        {
            var level = AuthoredValue.Parse(File.ReadAllBytes(file), Path.GetRelativePath(content.Root, file));
            // Others tell what a level lacks.
            var waves = (level["Gates"]?.Items ?? []).SelectMany(gate => gate["Waves"]?.Items ?? []).ToList();
            coming.UnionWith(waves.Select(FindUnit));
            // The problem points at the Monster field, or at the whole wave if it has none.
            foreach (var wave in waves.Where(wave => !TableRows.Is(FindUnit(wave), CommonFilterUtil.MonsterFilter)))
                tables.Problems.Add((wave["Monster"] ?? wave).Error("this is no enemy").Message);
            // Builds the text that BossTimer must equal: the starts of the boss waves, cut to
            // whole seconds and sorted. Bosses at 95.5 and 40 give 40|95.
            var bosses = string.Join('|', waves.Where(wave => TableRows.Is(FindUnit(wave), CommonFilterUtil.BossFilter))
                .Select(wave => (int)Read(wave, "At")).Order());
            // The first enemy of a wave comes at At, so the pause counts once less than the
            // enemies: At 10, Count 5 and Every 3 give 10 + 4 * 3 = 22. ChapterAllTime should then
            // be 30, and 28 to 32 pass. Without waves the nullable maximum is null and counts as
            // 0.
            var last = waves.Max(wave => (float?)(Read(wave, "At") + (Read(wave, "Count") - 1) * Read(wave, "Every"))) ?? 0;
            // Several rows may use one map, and each must fit its waves.
            foreach (var row in levels.Where(row => row.MapId == Read(level, "Map")))
            {
                var isFitting = MathF.Abs(row.ChapterAllTime - last - LastWalk) <= Slack;
                tables.Hold(isFitting, row, row.ChapterAllTime, $"the last enemy comes after {last:0} s, so {last + LastWalk:0} are right");
                tables.Hold(row.BossTimer == bosses, row, row.BossTimer,
                    bosses.Length == 0 ? "no boss comes here" : $"here a boss comes after {bosses} s");
            }
        }

        return coming;

        // Gives 0 if the wave names no monster, or one that isn't found or has no number.
        int FindUnit(AuthoredValue wave) => content.Find(wave["Monster"]?.Text ?? "")?.Id ?? 0;
    }

    private static float Read(AuthoredValue record, string field) => record[field]?.AsNumber<float>() ?? 0;

    /// <summary>The first level is open, and ways lead from there to all others.</summary>
    private static void CheckWays(TableRows tables, List<Level> levels)
    {
        tables.Need<Level>([FirstLevel]);
        var open = levels.FindAll(level => level.DefaultUnLock);
        // The list grows while it is walked, so Count must be read anew each time. Levels that are
        // in it already aren't added again, which ends the loop even where ways lead in a circle.
        for (var i = 0; i < open.Count; i++)
        {
            // Keys without a row become null here and are dropped below. CheckLevel notes them.
            var next = open[i].GetNextChapterIds().ConvertAll(tables.Find<Level>);
            open.AddRange(next.OfType<Level>().Except(open).ToList());
        }
        var closed = levels.Except(open).ToList();
        var behind = closed.SelectMany(level => level.GetNextChapterIds()).ToHashSet();
        // Names only where a closed chain begins: if A leads to B and B to C, A alone is refused,
        // as opening it opens the rest. If each closed level is behind another, as in a circle,
        // the first one stands for them. If none is closed, the null is dropped and nothing is
        // noted.
        foreach (var level in closed.Where(level => !behind.Contains(level.Id)).DefaultIfEmpty(closed.FirstOrDefault()).OfType<Level>())
            tables.Refuse(level, nameof(level.Id), "no way leads to this level: another one names it as its NextChapterId");
    }

    private static void CheckSection(TableRows tables, Section section, List<Level> levels)
    {
        tables.Refer<MapChapterEntityGen>(section, section.ChapterId);
        tables.Hold(section.MapPosSer.Split(',').Length == 3, section, section.MapPosSer, "a place on the map has three numbers");
        if (levels.Exists(level => level.ChapterId == section.Id && level.IsRogue))
        {
            tables.Hold(section.StarAward.Length == 0, section, section.StarAward, "nobody can open boxes in the breach");
            return;
        }
        for (var difficulty = 1; difficulty <= 3; difficulty++)
        {
            // The cell has one entry per difficulty with commas between, such as
            // 1=15-5011,2=15-5012.
            var boxes = section.StarAward.Split(',').Where(box => box.StartsWith($"{difficulty}=", StringComparison.Ordinal)).ToList();
            // Cuts off "1=" and reads 15-5011 as 15 stars and award 5011. No entry, or two for one
            // difficulty, leave the list empty, which the next check refuses.
            var box = boxes.Count == 1 ? tables.ReadLists(section, boxes[0][2..], "|", '-', 2, nameof(section.StarAward)) : [];
            tables.Hold(box.Count == 1, section, section.StarAward, $"there is one box such as {difficulty}=15-5011");
            if (box is not [[var stars, var award]])
                continue;
            tables.Refer<AwardEntityGen>(section, award, nameof(section.StarAward));
            // Each condition of a level counts as one star: five levels with three each make 15
            // possible.
            var possible = levels.Where(level => level.ChapterId == section.Id && level.LevelDifficulty == difficulty)
                .Sum(level => level.Conditions.Split('|').Length);
            // The sum is 0 only if the section has no level of this difficulty, and then any
            // number of stars passes.
            var isEnough = stars <= possible || possible == 0;
            tables.Hold(isEnough, section, section.StarAward, $"the box asks for {stars} stars, but there are {possible}");
        }
    }
}
