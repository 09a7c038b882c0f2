using System.Globalization;
using System.Text.RegularExpressions;
using Framework.Combat;
using Framework.World;
using Game.Data;
using Game.Screens;
using Bond = Game.Data.FettersEntityGen;
using Card = Game.Data.CardBaseInfoEntityGen;
using CardLevel = Game.Data.CardNumberEntityGen;
using Hero = Game.Data.HeroInfoEntityGen;
using Level = Game.Data.ChapterSectionLevelEntityGen;
using Mark = Game.Data.BuffSkillInfoEntityGen;
using Skill = Game.Data.CardSkillEntityGen;
using SkillLevel = Game.Data.SkillNumberEntityGen;
using SkillStep = Game.Data.CommonSkillLevelNeedsEntityGen;

namespace Tools;

/// <summary>Cards, their levels, skills and bonds, and the heroes that walk in the city.</summary>
internal static partial class CardRules
{
    private const int MarksToChooseFrom = 3;

    public static void Check(TableRows tables)
    {
        foreach (var card in tables.All<Card>())
            CheckCard(tables, card);
        foreach (var skill in tables.All<Skill>())
            CheckSkill(tables, skill);
        foreach (var need in tables.All<SkillStep>())
            tables.Hold(tables.ReferDashed(need, need.Material).Count > 0, need, need.Material, "a step costs something");
        foreach (var bond in tables.All<Bond>())
            CheckBond(tables, bond);
        foreach (var hero in tables.All<Hero>())
        {
            tables.ReferAll<HeroSkillEntityGen>(hero, hero.SkillIds);
            tables.ReferAsset(hero, hero.HeroIconAsset);
            tables.ReferAsset(hero, hero.ModelAsset);
            tables.ReferAsset(hero, hero.RoleAsset);
        }
        foreach (var skill in tables.All<HeroSkillEntityGen>())
        {
            tables.ReferAsset(skill, skill.IconAssets);
            tables.ReferAsset(skill, skill.CardAsset);
        }
        var marks = tables.All<Mark>().ToList();
        foreach (var mark in marks)
        {
            tables.ReferConfig(mark, mark.Id);
            var isChoice = marks.Count(other => other.SkillType == 1) >= MarksToChooseFrom;
            tables.Hold(isChoice, mark, mark.SkillType, "there are too few marks of type 1 to choose from");
        }
    }

    private static void CheckCard(TableRows tables, Card card)
    {
        tables.ReferConfig(card, card.Id);
        tables.ReferConfig(card, card.PropId);
        tables.Hold(card.PropId == CardPartIds.PropOf(card.Id), card, card.PropId, "the prop has the card's number and one digit more");
        foreach (var kind in (int[])[card.Id, card.PropId])
        {
            var type = tables.FindConfig<EntityData>(kind)?.Read<EntityStaticWrapper>()?.TypeId ?? card.Id;
            tables.Hold(type == card.Id, card, card.Id, $"the TypeId of {kind} is {type}");
        }
        tables.Hold(card.Cost > 0, card, card.Cost, "a card costs some energy");
        tables.Refer<ItemEntityGen>(card, card.MoneyID);
        tables.Refer<ItemEntityGen>(card, card.ExpID);
        var isItsOwn = card.ExpID != ItemIds.SharedExperience && tables.All<Card>().Count(other => other.ExpID == card.ExpID) == 1;
        tables.Hold(isItsOwn, card, card.ExpID, "each card has an experience of its own");
        tables.Refer<CardFeatureEntityGen>(card, card.Feature);
        tables.ReferAll<Bond>(card, card.FettersIndex);
        tables.ReferAll<Card>(card, card.Childrens);
        var levels = tables.All<CardLevel>().Count(level => UnitNumberIds.UnitOf(level.Id) == card.Id);
        for (var level = 1; level <= Math.Max(levels, 1); level++)
            tables.Refer<CardLevel>(card, UnitNumberIds.At(card.Id, level), nameof(card.Id));
        var canStandThere = card.Formation != 2 || card.DefaultUnlock;
        tables.Hold(canStandThere, card, card.DefaultUnlock, "a card of the first formation is owned from the start");
        var isGiven = card.DefaultUnlock || tables.All<Level>().Any(level => level.GetUnlockHeroIds().Contains(card.Id));
        tables.Hold(isGiven, card, card.DefaultUnlock, "no level gives this card, so it must be owned from the start");
        CheckHero(tables, card);
        CheckReach(tables, card);
        var skills = tables.ReferAll<Skill>(card, card.Skills);
        for (var place = 0; place < skills.Count; place++)
        {
            var isItsSkill = CardPartIds.CardOf(skills[place]) == card.Id;
            tables.Hold(isItsSkill, card, card.Skills, "a skill has the card's number and one digit more");
            var steps = Enumerable.Range(1, 99).TakeWhile(level => tables.Find<SkillLevel>(skills[place] * 100 + level) != null).Count();
            for (var level = 2; level <= steps; level++)
                tables.Refer<SkillStep>(card, card.Quality * 1000 + (place + 1) * 100 + level, nameof(card.Skills));
        }
    }

    /// <summary>Checks that a unit's trigger is as wide as its card's range, where no fight sets it by the card's level.</summary>
    private static void CheckReach(TableRows tables, Card card)
    {
        if (tables.Find<CardLevel>(UnitNumberIds.At(card.Id, 1)) is not { Attackmode: > 0 } numbers
            || tables.FindConfig<EntityData>(card.Id)?.Read<PhysicsTriggerCylinderWrapper>() is not { } trigger)
            return;
        tables.Hold(trigger.Diameter == 2 * numbers.Range, numbers, numbers.Range, $"the unit {card.Id} reaches {trigger.Diameter / 2}");
    }

    /// <summary>Checks that a card's hero in the city has the name of the card, and what its first level shows.</summary>
    private static void CheckHero(TableRows tables, Card card)
    {
        if (card.HomeHeroId == -1)
            return;
        tables.ReferConfig(card, card.HomeHeroId);
        tables.Refer<Hero>(card, card.HomeHeroId);
        if (tables.Find<Hero>(card.HomeHeroId) is not { } hero || tables.Find<CardLevel>(UnitNumberIds.At(card.Id, 1)) is not { } numbers)
            return;
        tables.Hold(hero.Name == card.Name, hero, hero.Name, $"the card {card.Id} has {card.Name}");
        tables.Hold(hero.Hp == numbers.MAX_HP_1, hero, hero.Hp, $"the card {card.Id} has {numbers.MAX_HP_1}");
        tables.Hold(hero.Attack == numbers.Attack_1, hero, hero.Attack, $"the card {card.Id} has {numbers.Attack_1}");
        tables.Hold(hero.Defence == numbers.Defence, hero, hero.Defence, $"the card {card.Id} has {numbers.Defence}");
        var speed = string.Create(CultureInfo.InvariantCulture, $"{numbers.AttackTime:0.0}秒");
        tables.Hold(hero.AttackSpeed == speed, hero, hero.AttackSpeed, $"the card {card.Id} has {speed}");
        var range = CardProperties.NameRange(numbers.Range);
        tables.Hold(hero.AttackType == range, hero, hero.AttackType, $"the card {card.Id} has {range}");
        tables.Hold(hero.RespawnTime == numbers.RebornTime, hero, hero.RespawnTime, $"the card {card.Id} has {numbers.RebornTime}");
    }

    private static void CheckSkill(TableRows tables, Skill skill)
    {
        var read = new HashSet<int>();
        var unit = tables.FindConfig<EntityData>(CardPartIds.CardOf(skill.Id));
        foreach (var entity in tables.ReadLists(skill, skill.EntityID, "|", ' ', 1))
        {
            tables.ReferConfig(skill, entity[0], nameof(skill.EntityID));
            var isItsOwn = unit == null || unit.NestedChildren.Any(child => child.Id == entity[0]);
            tables.Hold(isItsOwn, skill, skill.EntityID, $"{unit?.Name} has no skill {entity[0]}");
            read.UnionWith(tables.FindReads(entity[0]));
        }
        var levels = tables.All<SkillLevel>().Where(level => level.Id / 100 == skill.Id).ToList();
        for (var level = 1; level <= Math.Max(levels.Count, 1); level++)
            tables.Refer<SkillLevel>(skill, skill.Id * 100 + level, nameof(skill.Id));
        foreach (Match slot in Slot().Matches(skill.Des))
        {
            foreach (var place in slot.Value.Trim('{', '}', '[', ']').Split(',').Select(int.Parse))
            {
                var isThere = levels.TrueForAll(level => level.GetNumbers().ElementAtOrDefault(place) != 0);
                tables.Hold(isThere, skill, skill.Des, $"the text shows the number {place}, which is 0");
                tables.Hold(read.Contains(place), skill, skill.Des, $"the text shows the number {place}, which {Unread(skill)}");
            }
        }
        foreach (var level in levels.Skip(1))
        {
            var numbers = level.GetNumbers();
            for (var place = 0; place < numbers.Length; place++)
            {
                var counts = numbers[place] == levels[0].GetNumbers()[place] || read.Contains(place);
                tables.Hold(counts, level, null, $"it differs from level 1, but {Unread(skill)}", $"Number{place}");
            }
        }
        foreach (Match share in Share().Matches(skill.Des))
        {
            var place = int.Parse(share.Groups[1].Value);
            var shown = levels.ConvertAll(level => 100 * level.GetNumbers().ElementAtOrDefault(place));
            var steps = shown.Zip(shown.Skip(1), (one, next) => next - one);
            var isWhole = shown.Concat(steps).All(percent => Math.Abs((int)percent - percent) <= 0.1f);
            tables.Hold(isWhole, skill, skill.Des, $"number {place} isn't shown whole, but without parts of a per cent");
        }
    }

    private static string Unread(Skill skill) => $"neither {skill.EntityID} nor what that spawns with its numbers reads it";

    private static void CheckBond(TableRows tables, Bond bond)
    {
        var isNamedFirst = false;
        foreach (var member in tables.ReferAll<Card>(bond, bond.ActiveList))
        {
            if (tables.Find<Card>(member) is not { } card)
                continue;
            tables.Hold(card.GetFetters().Contains(bond.Id), bond, bond.ActiveList, $"the card {member} doesn't name this bond");
            isNamedFirst |= card.GetFetters().FirstOrDefault() == bond.Id;
        }
        tables.Hold(isNamedFirst, bond, bond.Id, "no card names this bond first: the search for bonds in force would miss it");
        var effects = tables.ReadLists(bond, bond.Effects, "|", ' ', 1);
        tables.Hold(effects.Count == bond.ActiveList.Split('|').Length, bond, bond.Effects, "each card of the bond has an effect, or 0");
        foreach (var effect in effects.Where(effect => effect[0] != 0))
            tables.ReferConfig(bond, effect[0], nameof(bond.Effects));
        var places = Slot().Matches(bond.Desc).Select(slot => int.Parse(slot.Value.Trim('{', '}'))).Distinct().Order();
        var areFilled = places.SequenceEqual(Enumerable.Range(0, bond.ColorTip.Split('|').Length));
        tables.Hold(areFilled, bond, bond.ColorTip, "the text has other places than these fill");
    }

    /// <summary>The places of a text where numbers of its skill are filled in.</summary>
    [GeneratedRegex(@"\{[\d,]+\}|\[\d+\]")]
    private static partial Regex Slot();

    /// <summary>The places where a number is filled in as a percentage.</summary>
    [GeneratedRegex(@"\[(\d+)\]")]
    private static partial Regex Share();
}
