/*
 * Checks each technology by itself and then the shape that the NextTechnology links give them
 * together. Check counts how many rows lead to each technology, and goes on only if there is at
 * most one root and no technology has two leaders. From the root it walks step by step, hands each
 * step to CheckStep, and takes what the walk didn't reach for a circle. Problems go to the shared
 * TableRows, so nothing is returned.
 */
using Game.Data;
using Building = Game.Data.CityBuildBaseInfoEntityGen;
using Technology = Game.Data.TechnologyTreeEntityGen;

namespace Tools;

/// <summary>The technologies are one tree, which fits the page that shows it.</summary>
internal static class TechnologyRules
{
    private const int MostInOneStep = 5;

    public static void Check(TableRows tables)
    {
        var all = tables.All<Technology>().ToList();
        // An empty table has to end here, because Max further down throws on an empty sequence.
        if (all.Count == 0)
            return;
        foreach (var technology in all)
            CheckTechnology(tables, technology);
        // If A leads to B and C, and B leads to C as well, the leaders are 0 for A, 1 for B and 2
        // for C, so C is refused.
        var followers = all.ToDictionary(technology => technology, technology => tables.FindAll<Technology>(technology.NextTechnology));
        var leaders = all.ToDictionary(technology => technology, technology => followers.Values.Count(next => next.Contains(technology)));
        foreach (var technology in all.Where(technology => leaders[technology] > 1))
            tables.Refuse(technology, nameof(technology.Id), "more than one technology leads here");
        // The first root in the order of the table counts as the beginning, and the others are
        // refused. If everything lies in circles there is no root, and the loop doesn't touch
        // roots[0].
        var roots = all.FindAll(technology => leaders[technology] == 0);
        foreach (var technology in roots.Skip(1))
        {
            tables.Refuse(technology, nameof(technology.Id),
                $"no technology names this one as its NextTechnology, and the tree begins with {roots[0].Id}");
        }
        // Steps mean something only in a single tree; with two roots or two leaders the walk would
        // report faults that follow from those already refused.
        if (roots.Count > 1 || leaders.Values.Max() > 1)
            return;
        var reached = new HashSet<Technology>();
        for (var step = roots; step.Count > 0;)
        {
            reached.UnionWith(step);
            CheckStep(tables, step);
            step = [.. step.SelectMany(technology => followers[technology]).Distinct().Except(reached)];
        }
        // Each technology left has exactly one leader, and going back from leader to leader
        // doesn't get to the root, so it must end in a circle.
        foreach (var technology in all.Except(reached))
            tables.Refuse(technology, nameof(technology.NextTechnology), "these technologies lead round in a circle");
    }

    /// <summary>Technologies that are equally far from the first one stand side by side.</summary>
    private static void CheckStep(TableRows tables, List<Technology> step)
    {
        var first = step[0];
        // The others follow from the same fault.
        if (step.Find(technology => technology.InstituteLv != first.InstituteLv) is { } technology)
            tables.Refuse(technology, nameof(technology.InstituteLv), $"{first.Id} in the same step of the tree has {first.InstituteLv}");
        // Of seven technologies in one step, the sixth and the seventh are refused.
        foreach (var surplus in step.Skip(MostInOneStep))
            tables.Refuse(surplus, nameof(surplus.Id), $"one step of the tree has room for {MostInOneStep} technologies");
    }

    private static void CheckTechnology(TableRows tables, Technology technology)
    {
        tables.ReferAll<Technology>(technology, technology.NextTechnology);
        // A technology without followers passes, since TrueForAll holds for an empty list. Equal
        // levels pass too.
        var rises = tables.FindAll<Technology>(technology.NextTechnology).TrueForAll(next => next.InstituteLv >= technology.InstituteLv);
        tables.Hold(rises, technology, technology.NextTechnology, "the institute's levels rise along the tree");
        tables.ReferItems(technology, technology.ItemList);
        foreach (var award in tables.ReferItems(technology, technology.StudiedAward))
            tables.Hold(technology.Desc.Contains($"×{award[1]}"), technology, technology.Desc, $"StudiedAward gives ×{award[1]}");
        tables.Hold(technology.StudyTime > 0, technology, technology.StudyTime, "studying takes some time");
        if (technology.NewHouse)
            tables.Refer<Building>(technology, technology.NewHouseId);
        // A new house goes before an upgraded one. If the table has no such building, the check of
        // its name passes.
        var building = tables.Find<Building>(technology.NewHouse ? technology.NewHouseId : technology.UpgradeHouseID);
        var isNamed = building == null || technology.Desc.Contains(building.Name);
        tables.Hold(isNamed, technology, technology.Desc, $"this technology is for {building?.Name}");
        if (!technology.Upgrade)
            return;
        var level = BuildingIds.At(technology.UpgradeHouseID, technology.UnlockLevel);
        tables.Refer<CityBuildingConfigEntityGen>(technology, level, nameof(technology.UnlockLevel));
        // With a limit of 3, an UnlockLevel of 3 is refused and 4 passes. A building that isn't
        // found counts as 0.
        var open = tables.Find<Building>(technology.UpgradeHouseID)?.InitBuildLevelLimit ?? 0;
        var isTold = technology.Desc.Contains($"{technology.UnlockLevel}级");
        tables.Hold(isTold, technology, technology.Desc, $"UnlockLevel is {technology.UnlockLevel}");
        tables.Hold(technology.UnlockLevel > open, technology, technology.UnlockLevel, "this level is open from the start");
    }
}
